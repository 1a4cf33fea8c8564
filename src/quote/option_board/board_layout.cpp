/*
 * Keeps the shared layout in one optional, which the first OpTableDef fills and ForgetOpTableDef
 * empties. References handed out before that must not be used afterwards. The order and the
 * scrolled column travel as one int beside the table.
 */
#include "quote/option_board/board_layout.h"

#include <algorithm>
#include <bit>

#include "quote/columns/columns.h"

namespace vexa {
namespace {

// The settings hold it as one number, whose lowest byte is the first.
struct BoardStateWord {
  uint8_t column;
  uint8_t descending;
  uint8_t side;
  uint8_t left_col;
};

std::optional<BoardLayout> shared_board_layout;

BoardLayout ReadBoardLayout() {
  const auto state = std::bit_cast<BoardStateWord>(ReadTableState(kOptionBoardSection));
  // The byte may hold any value, so a side beyond kStrike becomes kStrike. Likewise only a 1 below
  // means descending.
  const BoardSide side = std::min(BoardSide{state.side}, BoardSide::kStrike);
  return {ReadTableDef(kOptionBoardSection, kOptionBoardDefaults),
          {ColumnId{state.column}, side, state.descending == 1},
          state.left_col};
}

}  // namespace

bool BoardLayout::HasColumn(ColumnId id) const {
  return IsKnownColumn(id) && std::ranges::count(table.columns, id, &TableColumn::id) > 0;
}

BoardLayout BoardLayout::MadeSound() const {
  BoardLayout sound = *this;
  if (table.columns.empty()) {
    sound.table = ReadTableDef(kOptionBoardSection, kOptionBoardDefaults, true);
  }
  // This asks the copy, whose table may just have been replaced. Resetting the side is enough,
  // since a sort by strike ignores the column.
  if (!sound.HasColumn(order.column) || !SortsByTitle(order.column)) {
    sound.order.side = BoardSide::kStrike;
  }
  return sound;
}

BoardLayout& OpTableDef() {
  if (!shared_board_layout) shared_board_layout = ReadBoardLayout().MadeSound();
  return *shared_board_layout;
}

bool SaveOpTableDef() {
  // Nothing was read, so there is no change to lose.
  if (!shared_board_layout) return true;
  const auto& [table, order, left_col] = *shared_board_layout;
  // One byte is kept of left_col, so 0 to 255 come back unchanged.
  const BoardStateWord state{ToColumnByte(order.column), order.descending,
                             static_cast<uint8_t>(order.side), static_cast<uint8_t>(left_col)};
  return WriteTableDef(kOptionBoardSection, table, std::bit_cast<int>(state));
}

void ForgetOpTableDef() { shared_board_layout.reset(); }

}  // namespace vexa
