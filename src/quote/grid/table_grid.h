// The grid of a quote table: one title row, and a selected row that may be taller than the others.
#pragma once

#include <algorithm>

#include "ui/grid/msg_draw_grid.h"

namespace vexa {

class TableGrid : public TMsgDrawGrid {
  Q_OBJECT

 public:
  // Row 0 holds the titles.
  static constexpr int kFirstRow = 1;

  explicit TableGrid(QWidget* parent = nullptr);

  // At least one column scrolls.
  void SetColumns(int count, int fixed);
  void SetRowHeights(int plain, int selected);
  // An empty table keeps one blank row.
  void SetDataRowCount(int count);

  int LastRow() const { return RowCount() - 1; }
  // No later row shows. This one may be cut off, or pushed out by a taller selected row.
  int LastShownRow() const { return std::min(TopRow() + RoomInRows(), LastRow()); }
  // How many rows fit, the selected one among them.
  int PageRows() const;
  // The top row with which the last row is at the bottom.
  int LastTopRow() const { return std::max(kFirstRow, RowCount() - PageRows()); }

  // Scrolls the selected row to a third of the way down.
  void CenterSelection();
  // Scrolls to that top row, or for as long as there is less room, to the nearest with which the
  // selected row shows.
  void KeepRowInSight(int wanted_top);
  // Scrolls back while there is room to spare at the right or at the bottom.
  void CloseGaps();

  // Of the columns in [begin, end).
  int ColumnsWidth(int begin, int end) const;
  int FixedColumnsWidth() const { return ColumnsWidth(0, FixedCols()); }
  int FixedRowsHeight() const { return FixedRows() * DefaultRowHeight(); }
  int VisibleRowsHeight() const;
  // By how much the selected row is taller.
  int ExtraHeight() const { return selected_height_ - DefaultRowHeight(); }

 Q_SIGNALS:
  // The rows are about to scroll, as the selected one no longer fits.
  void RowsMove();
  void Resized();

 protected:
  void resizeEvent(QResizeEvent* event) override;

 private:
  int RoomInRows() const { return std::max(0, height() - FixedRowsHeight()) / DefaultRowHeight(); }
  void EnlargeRow(int row);
  int NearestTop(int wanted) const;

  // But for what keeps the selected row in sight while there is less room.
  int wanted_top_ = kFirstRow;
  int selected_height_ = DefaultRowHeight();
  int enlarged_row_ = kFirstRow;
};

}  // namespace vexa
