// The three grids of an option board and their scroll bars: calls, strikes and puts side by side.
//
// They scroll as one and share the selected row. Rows count from 0 here, as in BoardRows.
#pragma once

#include <array>
#include <memory>

#include "quote/columns/table_defs.h"
#include "quote/grid/table_grid.h"
#include "quote/grid/table_scroller.h"
#include "quote/option_board/board_rows.h"

namespace vexa {

struct TableStyle;

inline constexpr BoardSide kBoardSides[] = {BoardSide::kCall, BoardSide::kStrike, BoardSide::kPut};
inline constexpr QStringView kStrikeTitle = u"购<行权价格>沽";

class BoardGrids : public QObject {
  Q_OBJECT

 public:
  // The widgets belong to `board`.
  explicit BoardGrids(QWidget& board);
  ~BoardGrids() override;

  TableGrid& Of(BoardSide side) const { return *grids_[static_cast<size_t>(side)]; }
  TableScroller& scroller() const { return *scroller_; }

  // Within `area` of the board. Where the columns need less, the rest stays empty.
  void LayoutGrids(const Rect& area, const TableDef& table, int left_col, int row_count,
                   const TableStyle& style);

  // The keyboard follows to that side, if it is in any of the grids.
  void ShowSelection(BoardPlace place, bool reveal);
  // The rows on the screen are those in [first, end), as far as there are any.
  int first_shown_row() const { return lead().TopRow() - TableGrid::kFirstRow; }
  int end_of_shown_rows() const { return lead().LastShownRow(); }

  void RepaintSideRow(BoardPlace place) const;
  void RepaintAll() const;

 Q_SIGNALS:
  // By the user, in either side's grid.
  void ColumnSized(int col, int pixels);
  void ColumnMoved(int from, int to);
  // A grid has moved the selection by itself, as it does for the page keys.
  void PagedTo(vexa::BoardPlace place);
  void LeftColChanged(int col);

 private:
  TableGrid& lead() const { return Of(BoardSide::kCall); }
  void Connect(BoardSide side);
  void Place(const Rect& area, QSize side_content, int strike_width);
  void FollowScrolling(BoardSide side);

  QWidget& board_;
  std::array<TableGrid*, std::size(kBoardSides)> grids_;
  TScrollBar* horizontal_bar_;
  TScrollBar* vertical_bar_;
  std::unique_ptr<TableScroller> scroller_;
  // While the grids are being brought into step, their signals are not the user's.
  bool arranging_ = false;
};

}  // namespace vexa
