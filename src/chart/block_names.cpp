#include "chart/block_names.h"

#include <algorithm>

#include "marketdata/block/block_group.h"
#include "views/panes/multi_view_child.h"
#include "views/records/stored_names.h"

namespace vexa {

void BlockNames::SaveBlockNames(const VIEW_ATTR_15& attr, const PaneState& pane) {
  identities_.clear();
  Note(attr.current_block);
  for (const VIEW_ATTR_15& earlier : pane.history.records()) {
    Note(earlier.current_block);
    for (const BlockId id : earlier.blocks) Note(id);
  }
}

void BlockNames::ReloadBlocksByName(VIEW_ATTR_15& attr, PaneState& pane) const {
  Renumber(attr.current_block);
  for (VIEW_ATTR_15& earlier : pane.history.records()) {
    Renumber(earlier.current_block);
    std::vector<BlockId> blocks;
    for (const BlockId id : earlier.blocks) blocks.push_back(Find(id));
    std::erase(blocks, BlockId::kNone);
    if (!blocks.empty()) earlier.blocks = std::move(blocks);
  }
  if (const VIEW_ATTR_15* table = pane.history.NewestOfType(ViewType::kReport)) {
    pane.data.blocks.Assign(table->blocks, table->current_block);
  }
}

void BlockNames::Note(BlockId id) {
  if (const BLOCK* block = Blocks().FindBlockById(id)) identities_[id] = block->identity;
}

BlockId BlockNames::Find(BlockId id) const {
  if (IsStandIn(id)) return id;
  const auto noted = identities_.find(id);
  return noted == identities_.end() ? BlockId::kNone
                                    : Blocks().FindBlockIdByIdentity(noted->second);
}

void BlockNames::Renumber(BlockId& id) const {
  if (const BlockId found = Find(id); found != BlockId::kNone) id = found;
}

}  // namespace vexa
