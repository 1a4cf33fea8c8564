// The bars of a K-line chart as a table, oldest first.
#pragma once

#include "chart/kline/model/kline_data.h"
#include "ui/grid/draw_grid.h"

namespace vexa {

class KLineBarList : public TDrawGrid {
 public:
  struct Cell {
    QString text;
    ThemeColor color = ThemeColor::kLabel;
  };

  KLineBarList(const KLineData& data, QWidget& parent);

  void Show(bool shown);
  // The newest bar becomes the current one when their number has changed.
  void Refresh();
  void ApplyStyle();

  // Row 0 holds the titles.
  Cell CellAt(int column, int row) const;

 protected:
  void LayoutChanged() override;

 private:
  void DrawBarCell(Canvas& canvas, int column, int row, const Rect& rect) const;

  const KLineData& data_;
  // The grid's own would glare beside a dark theme.
  TScrollBar* scroll_bar_;
};

}  // namespace vexa
