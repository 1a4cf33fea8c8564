// The one layout that all option boards start from, for their calls and their puts alike.
//
// It is read once and changed in memory. Its columns are written back with each change of the
// user's, and its order when the program ends.
#pragma once

#include "quote/columns/table_defs.h"
#include "quote/option_board/board_rows.h"

namespace vexa {

struct BoardOrder {
  bool operator==(const BoardOrder&) const = default;

  // Plays no part in a sort by strike.
  ColumnId column = ColumnId::kRow;
  BoardSide side = BoardSide::kStrike;
  bool descending = false;
};

struct BoardLayout {
  bool HasColumn(ColumnId id) const;
  // With columns, and with a sort by one of them or else by strike.
  BoardLayout MadeSound() const;

  TableDef table;
  BoardOrder order;
  // The first scrolled column.
  int left_col = 0;
};

BoardLayout& OpTableDef();
// Writes nothing if no board has asked for it. False when the settings could not be saved.
[[nodiscard]] bool SaveOpTableDef();
// The next board reads it afresh.
void ForgetOpTableDef();

}  // namespace vexa
