// Paints the three grids of an option board.
#pragma once

#include <vector>

#include <QObject>

#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"
#include "quote/columns/cell.h"
#include "quote/option_board/board_rows.h"

namespace vexa {

class Canvas;
class TReportTStl;

// As the quote table's cell, but for the few columns that an option shows in its own way.
Cell MakeBoardCell(const ColumnSource& option, ColumnId id, const CellContext& context,
                   int underlying_decimals);

// The selected row's colour, with more blue.
Color CurrentContractColor();
// Those that a quote table does not have.
std::vector<Color> BoardBackgrounds();

class BoardPainter : public QObject {
 public:
  explicit BoardPainter(const TReportTStl& board);

 private:
  // What is the same for all cells of one side of a row.
  struct RowLook {
    BoardPlace place;
    std::optional<ColumnSource> option;
    Color background;
    Color selected_background;
    CellContext context;
  };

  const RowLook& LookOf(BoardPlace place);
  bool IsCurrent(int row) const;
  bool IsSelected(int row) const;
  bool HasLook(int selected_row_flag) const;

  void DrawSideCell(Canvas& canvas, BoardSide side, int col, int grid_row, const Rect& rect);
  void DrawColumnTitle(Canvas& canvas, BoardSide side, ColumnId id, const Rect& rect) const;
  void DrawStrikeCell(Canvas& canvas, int grid_row, const Rect& rect) const;
  void DrawGapAfterCalls(Canvas& canvas);

  const TReportTStl& board_;
  const bool grid_lines_;
  const bool invert_display_;
  // Of the row that is being painted; it does not outlast one paint.
  std::optional<RowLook> row_;
};

}  // namespace vexa
