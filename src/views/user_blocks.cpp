#include "views/user_blocks.h"

#include "core/saving.h"
#include "marketdata/block/block_group.h"
#include "views/view_host.h"

namespace vexa {

std::vector<const BLOCK*> UserBlocks() {
  std::vector<const BLOCK*> blocks;
  for (const BLOCK& block : Blocks().BlockTable()) {
    if (block.in_use && block.kind == BlockKind::kUser) blocks.push_back(&block);
  }
  return blocks;
}

BlockId FindOrCreateUserBlock() {
  if (const auto blocks = UserBlocks(); !blocks.empty()) return blocks.front()->id;
  const BLOCK* created = Blocks().AddUserBlock(Gbk(kFirstUserBlockName));
  return created ? created->id : BlockId::kNone;
}

void AddStockToBlock(ViewHost& host, BlockId id, STKPTR stock) {
  BLOCK* block = Blocks().FindBlockById(id);
  if (!block) return;
  if (!block->Contains(stock) && block->Append(stock)) return CommitUserBlock(host, *block);
  host.NotifyViews({.code = NoticeCode::kBlocksChanged, .block = id});
}

void EraseItem(BLOCK& block, STKPTR stock) {
  std::erase_if(block.items,
                [stock](const BLKSTKPTR& item) { return item.ToStkPtr().SameInstrument(stock); });
}

void CommitUserBlock(ViewHost& host, BLOCK& block) {
  uint16_t order = 0;
  for (BLKSTKPTR& item : block.items) item.order = order++;
  host.NotifyViews({.code = NoticeCode::kBlocksChanged, .block = block.id});
  SaveUserBlocksOrTell();
}

void SaveUserBlocksOrTell() {
  SaveOrTell({"保存板块失败。  ", [] { return Blocks().SaveUserBlocks(); }});
}

}  // namespace vexa
