// Changes that views make to the user's own blocks. Each is saved at once.
#pragma once

#include "marketdata/block/block.h"

namespace vexa {

class ViewHost;

// Unless the block has it or is full. Every view is told in any case.
void AddStockToBlock(ViewHost& host, BlockId id, STKPTR stock);

// It neither renumbers nor saves.
void EraseItem(BLOCK& block, STKPTR stock);
// After items were inserted, moved or removed: each gets its position as its order.
void RenumberItems(BLOCK& block);

// A failure opens a message box, so call this last.
void SaveUserBlocksOrTell();

}  // namespace vexa
