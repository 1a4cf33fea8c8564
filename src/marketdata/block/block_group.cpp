// The block table: its slots, and finding and changing blocks.
#include "marketdata/block/block_group.h"

#include <algorithm>
#include <utility>

#include "marketdata/block/ini_blocks.h"
#include "marketdata/user_market/user_market_mgr.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

// The group constructed last, which Blocks() hands out.
TBlockGroup* current_group = nullptr;
std::function<void(TBlockGroup&)> build_bond_blocks;

template <typename Range, typename Predicate>
auto* FindIn(Range&& range, Predicate matches) {
  // The result points into the range itself, so it lasts only until that element is moved or
  // removed.
  const auto found = std::ranges::find_if(range, matches);
  return found == std::ranges::end(range) ? nullptr : &*found;
}

BlockId IdOf(const BLOCK* block) { return block ? block->id : BlockId::kNone; }

void Update(BLOCK& block, const BlockContent& content) {
  // The flag is spent by this call whether or not it saves the name; an empty name is replaced
  // regardless.
  if (!std::exchange(block.keep_name, false) || block.name.empty()) block.name = content.name;
  block.identity = content.identity;
  block.aliases = std::vector(content.aliases.begin(), content.aliases.end());
  block.description = content.description;
  block.layout = content.layout;
  block.kind = content.kind;
  block.SetItems(content.items);
}

}  // namespace

TBlockGroup::TBlockGroup() {
  // Pointers to blocks and types are handed out while more are being added. Reserving the most
  // that AllocBlock and AddBlockType allow keeps the vectors from moving them.
  blocks_.reserve(kMaxBlocks);
  types_.reserve(kMaxBlockTypes);
  // Set before the loading below, so that Blocks() already works during it.
  current_group = this;
  CUserMarketMgr::GetInstance().LoadDefault();
  ReloadAll();
}

TBlockGroup::~TBlockGroup() {
  // A newer group may have taken over, and then the pointer and the market manager are left to it.
  if (current_group != this) return;
  current_group = nullptr;
  CUserMarketMgr::DestroyInstance();
}

// The order matters: slots are given out from the lowest, and most searches return the first match
// by slot. References are resolved last, after the other steps have had their turn at adding
// blocks. Pointers to earlier blocks and types do not survive the call.
void TBlockGroup::ReloadAll() {
  Clear();
  if (build_bond_blocks) build_bond_blocks(*this);
  CUserMarketMgr::GetInstance().BuildAllBlocks(*this);
  LoadFileBlocks();
  CUserMarketMgr::GetInstance().ResolveAllBlockRefs(*this);
}

void TBlockGroup::Clear() {
  blocks_.clear();
  types_.clear();
}

BLOCK* TBlockGroup::FindBlockById(BlockId id) {
  const auto slot = static_cast<size_t>(id);
  // kNone is 65535, far past the 1024 slots at most, so it gives null without a check of its own.
  return slot < blocks_.size() && blocks_[slot].in_use ? &blocks_[slot] : nullptr;
}

BLOCK* TBlockGroup::FindBlockByName(GbkView name) {
  if (name.empty()) return nullptr;
  return FindIn(blocks_, [name](const BLOCK& block) {
    return block.in_use &&
           (block.name.view() == name || std::ranges::count(block.aliases, name, &Gbk::view) > 0);
  });
}

BLOCK* TBlockGroup::FindBlockByIdentity(GbkView identity) {
  if (identity.empty()) return nullptr;
  return FindIn(blocks_, [identity](const BLOCK& block) {
    return block.in_use && block.identity.view() == identity;
  });
}

BlockId TBlockGroup::FindBlockIdByIdentity(GbkView identity) {
  return IdOf(FindBlockByIdentity(identity));
}

// Tries enabled blocks in falling order of preference: a mix that holds the stock, a market that
// does, any holder, and then any block at all. A stock in a user block in slot 2 and a market in
// slot 9 gives slot 9. With nothing enabled the answer is kFirst, which may have no block behind
// it.
BlockId TBlockGroup::FindBlockOfStock(STKPTR stock) const {
  const auto first = [this](auto matches) {
    return FindIn(blocks_, [&](const BLOCK& b) { return b.in_use && b.enabled && matches(b); });
  };
  const auto holder_of_kind = [&](BlockKind kind) {
    return first([&](const BLOCK& block) { return block.kind == kind && block.Contains(stock); });
  };
  const BLOCK* found = holder_of_kind(BlockKind::kMix);
  if (!found) found = holder_of_kind(BlockKind::kMarket);
  if (!found) found = first([stock](const BLOCK& block) { return block.Contains(stock); });
  if (!found) found = first([](const BLOCK&) { return true; });
  return found ? found->id : BlockId::kFirst;
}

BlockTypeInfo* TBlockGroup::FindBlockTypeByCode(uint8_t server_code) {
  return FindIn(types_, [server_code](const BlockTypeInfo& type) {
    return type.kind == BlockTypeKind::kServer && type.server_code == server_code;
  });
}

BlockTypeInfo* TBlockGroup::GetUserBlockType() { return FindLastType(BlockTypeKind::kUser); }

// Searches from the back, so the type added last wins.
BlockTypeInfo* TBlockGroup::FindLastType(BlockTypeKind kind) {
  const auto found = std::find_if(types_.rbegin(), types_.rend(),
                                  [kind](const BlockTypeInfo& type) { return type.kind == kind; });
  return found == types_.rend() ? nullptr : &*found;
}

BlockId TBlockGroup::SetBlock(const BlockContent& content) {
  // Converted first to the type in which Update stores it, so that both sides compare in the same
  // form. An empty identity matches nothing, so each such call adds a block.
  BLOCK* block = FindBlockByIdentity(BlockIdentity(content.identity));
  if (!block) {
    BlockTypeInfo* type = AllocBlockType();
    block = type ? AddBlock(*type, content.kind) : nullptr;
  }
  if (block) Update(*block, content);
  return IdOf(block);
}

BlockId TBlockGroup::RenameBlock(GbkView identity, GbkView name) {
  BLOCK* block = FindBlockByIdentity(identity);
  if (block) block->name = name;
  return IdOf(block);
}

BLOCK* TBlockGroup::AddUserBlock(GbkView name) {
  BlockTypeInfo* type = GetUserBlockType();
  BLOCK* block = type ? AddBlock(*type, BlockKind::kUser) : nullptr;
  if (!block) return nullptr;
  block->name = name;
  // Needs the kind and number that AddBlock has set.
  GiveDefaultIdentity(*block);
  return block;
}

void TBlockGroup::RemoveUserBlock(BlockId id) {
  BLOCK* block = FindBlockById(id);
  if (!block || block->kind != BlockKind::kUser) return;
  // Must come before the reset, which wipes type_index. The reset also clears in_use, which frees
  // the slot for AllocBlock.
  std::erase(types_[block->type_index].blocks, id);
  *block = {.id = id};
}

void TBlockGroup::GiveDefaultIdentity(BLOCK& block) {
  const GbkView start = block.kind == BlockKind::kUser ? kUserIdentityStart : "LocalSysBlk_";
  // After a deletion an older block may carry this one's number.
  int number = block.number;
  while (FindBlockByIdentity(FormatGbk("%s%d", start, number))) ++number;
  block.identity = FormatGbk("%s%d", start, number);
}

BLOCK* TBlockGroup::AllocBlock() {
  // Gives the lowest freed slot, or the vector's size if there is none. A freed slot is thus
  // reused before the table grows, and 1024 means that it is full.
  const size_t slot = std::ranges::find(blocks_, false, &BLOCK::in_use) - blocks_.begin();
  if (slot == kMaxBlocks) return nullptr;
  if (slot == blocks_.size()) blocks_.emplace_back();
  blocks_[slot] = {.id = static_cast<BlockId>(slot),
                   .name = FormatGbk("板块%02d", slot).view(),
                   .in_use = true,
                   .enabled = true};
  return &blocks_[slot];
}

BLOCK* TBlockGroup::AddBlock(BlockTypeInfo& type, BlockKind kind) {
  BLOCK* block = AllocBlock();
  if (!block) return nullptr;
  block->kind = kind;
  block->type_index = type.index;
  // Read before the block joins the list, so the first one gets 0.
  block->number = static_cast<uint16_t>(type.blocks.size());
  type.blocks.push_back(block->id);
  return block;
}

BlockTypeInfo* TBlockGroup::AllocBlockType() {
  BlockTypeInfo* shared = FindLastType(BlockTypeKind::kShared);
  return shared ? shared : AddBlockType(BlockTypeKind::kShared, "系统板块"_gbk);
}

BlockTypeInfo* TBlockGroup::AddBlockType(BlockTypeKind kind, GbkView name) {
  if (types_.size() == kMaxBlockTypes) return nullptr;
  // The index is the type's position in types_, by which RemoveUserBlock finds it again.
  types_.push_back({.name = name, .kind = kind, .index = static_cast<uint16_t>(types_.size())});
  return &types_.back();
}

TBlockGroup& Blocks() {
  // qFatal ends the program, so callers need no check.
  if (!current_group) qFatal("There is no block group");
  return *current_group;
}

// Takes effect at the next ReloadAll, so a group's first load includes it only if it is set before
// the group is constructed.
void SetBondBlockBuilder(std::function<void(TBlockGroup&)> builder) {
  build_bond_blocks = std::move(builder);
}

}  // namespace vexa
