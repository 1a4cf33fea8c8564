// The user's own blocks, and the changes that views make to them. Each is saved at once.
#pragma once

#include <vector>

#include "marketdata/block/block.h"

namespace vexa {

class ViewHost;

// In the order of their ids.
std::vector<const BLOCK*> UserBlocks();
// What a user who has no block gets when he asks for one.
inline constexpr char kFirstUserBlockName[] = "我的板块";
// The first of them. One that is new is not saved yet. kNone only when the block table is full.
BlockId FindOrCreateUserBlock();

// Unless the block has it or is full. Every view is told in any case.
void AddStockToBlock(ViewHost& host, BlockId id, STKPTR stock);

// CommitUserBlock must follow.
void EraseItem(BLOCK& block, STKPTR stock);
// After items were inserted, moved or removed: every view is told, and the blocks are saved. A
// failure opens a message box, so call this last.
void CommitUserBlock(ViewHost& host, BLOCK& block);

// A failure opens a message box, so call this last.
void SaveUserBlocksOrTell();

}  // namespace vexa
