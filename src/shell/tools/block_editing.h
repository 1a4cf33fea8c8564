// The dialogs in which the user edits blocks, with the frame following every edit.
#pragma once

#include <optional>

#include "marketdata/block/block.h"

namespace vexa {

class TMFrame;

void EditUserBlocks(TMFrame& frame);
// The user may first create or change the block that is to be picked.
std::optional<BlockId> PickOrEditUserBlock(TMFrame& frame, const QString& title);

}  // namespace vexa
