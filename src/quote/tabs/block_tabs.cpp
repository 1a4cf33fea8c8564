/*
 * Answers questions about blocks for the tabs of a quote table, and picks the tab that suits an
 * instrument. Groups come from the order of the block table and from the block types, while
 * captions add the group mark or drop an ending. EnsureTabOfCurrentStock builds on FindTabOfStock
 * and changes the view's attributes only when it finds or adds a tab.
 */
#include "quote/tabs/block_tabs.h"

#include <algorithm>

#include "core/settings/shared_settings.h"
#include "marketdata/block/block_group.h"
#include "quote/tabs/tab_strip_look.h"
#include "views/records/stored_names.h"

namespace vexa {
namespace {

constexpr QStringView kDroppedEnding = u"市场";

bool ShownAsNormalBlock(const BLOCK& block) {
  return setting::kShownAsNormalBlocks.Lists(block.identity);
}

bool Holds(BlockId id, STKPTR stock) {
  const BLOCK* block = Blocks().FindBlockById(id);
  return block && block->Contains(stock);
}

}  // namespace

BlockId GroupHeadOf(BlockId id) {
  const std::span<const BLOCK> table = Blocks().BlockTable();
  // Walks back over server blocks to the first of another kind: with a header in slot 5 and server
  // blocks in 6 and 7, id 7 gives 5. An id beyond the table comes back unchanged.
  auto slot = static_cast<size_t>(id);
  while (slot > 0 && slot < table.size() && table[slot].kind == BlockKind::kServer) --slot;
  return static_cast<BlockId>(slot);
}

bool IsOfServerType(const BLOCK& block) {
  const std::span<const BlockTypeInfo> types = Blocks().BlockTypeTable();
  return block.type_index < types.size() && types[block.type_index].kind == BlockTypeKind::kServer;
}

std::vector<const BLOCK*> SubBlocksBeside(const BLOCK& block) {
  if (!IsOfServerType(block) || ShownAsNormalBlock(block)) return {};
  std::vector<const BLOCK*> members;
  for (const BlockId id : Blocks().BlockTypeTable()[block.type_index].blocks) {
    const BLOCK* member = Blocks().FindBlockById(id);
    if (member && member->kind == BlockKind::kServer) members.push_back(member);
  }
  return members;
}

QString TabCaption(const BLOCK& block) {
  QString caption = SubBlockCaption(block);
  // A caption that is nothing but the ending keeps it, as the tab would otherwise be blank.
  if (caption.endsWith(kDroppedEnding) && caption != kDroppedEnding) {
    caption.chop(kDroppedEnding.size());
  }
  return caption;
}

QString SubBlockCaption(const BLOCK& block) {
  const bool marked = block.kind == BlockKind::kServer && !ShownAsNormalBlock(block);
  return marked ? QChar(kGroupMark) + block.name.ToQString() : block.name.ToQString();
}

std::optional<BlockId> FindTabOfStock(const VIEW_ATTR_15& attr, STKPTR stock) {
  const auto holds = [stock](BlockId id) { return Holds(id, stock); };
  auto tab = std::ranges::find(attr.blocks, attr.current_block);
  if (tab == attr.blocks.end() || !holds(*tab)) tab = std::ranges::find_if(attr.blocks, holds);
  return tab == attr.blocks.end() ? std::nullopt : std::optional(*tab);
}

void EnsureTabOfCurrentStock(VIEW_ATTR_15& attr) {
  if (const std::optional<BlockId> tab = FindTabOfStock(attr, attr.stock)) {
    attr.current_block = *tab;
    return;
  }
  // A contract that has expired since the page was saved is in no block, and the block that was
  // shown may be one that this start lacks.
  const BlockId id = Blocks().FindBlockOfStock(attr.stock);
  // True when at least one tab still names a block that exists.
  const bool shows_any = std::ranges::any_of(
      attr.blocks, [](BlockId listed) { return Blocks().FindBlockById(listed); });
  if (shows_any && (IsStandIn(attr.current_block) || !Holds(id, attr.stock))) return;
  // Makes room by dropping from the right, so the list ends at exactly kMaxViewBlocks after the
  // push.
  if (attr.blocks.size() >= kMaxViewBlocks) attr.blocks.resize(kMaxViewBlocks - 1);
  attr.blocks.push_back(id);
  attr.current_block = id;
}

}  // namespace vexa
