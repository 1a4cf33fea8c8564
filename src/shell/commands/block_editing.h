// The dialogs in which the user edits blocks, with the frame following every edit.
#pragma once

#include <optional>

#include "marketdata/block/block.h"

class QWidget;

namespace vexa {

class FramePage;

void EditUserBlocks(QWidget& window, FramePage& page);
// The user may first create or change the block that is to be picked.
std::optional<BlockId> PickOrEditUserBlock(QWidget& window, FramePage& page, const QString& title);

}  // namespace vexa
