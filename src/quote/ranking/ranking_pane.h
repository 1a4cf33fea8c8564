// How one of the nine rankings looks: a title over rows of name, price and value.
#pragma once

#include <optional>

#include "platform/gui/paint/canvas.h"
#include "quote/columns/cell_text.h"
#include "quote/ranking/ranking_model.h"

namespace vexa {

// The measures that the nine panes share.
struct SortChildShared {
  // The font grows with the view's width, and names get the room of `name_sample`.
  static SortChildShared ForView(QSize view, QStringView name_sample);

  Rect PaneRect(int pane) const;
  // All that RowAt counts as that row.
  Rect RowRect(int pane, int row) const;
  int PaneAt(QPoint point) const;
  // The title counts as the first row, and all that is below the last as the last.
  int RowAt(int y_in_pane) const;
  bool IsInTitle(int y_in_pane) const { return y_in_pane < row_height; }

  Font font;
  QSize pane_size;
  int row_height = 1;
  int rows_per_pane = 0;
  int name_width = 0;
};

CellText RankedValueText(double value, RankingFormat format);

// One pane, for as long as it takes to paint it.
struct InteSortChild {
  void Paint(Canvas& canvas) const;

  const SortChildShared& look;
  Rect rect;
  const SortChildAttr& criterion;
  const std::vector<ISCI>& rows;
  std::optional<int> selected_row;
  // Or else the row is only where the keyboard is.
  bool is_chosen = true;
};

}  // namespace vexa
