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
  // After another series was loaded.
  void ShowNewest();
  // After the bars have changed. The newest stays the current one if it was and is in sight; else
  // the list stays where the user has left it.
  void Refresh();
  void ApplyStyle();

  // Row 0 holds the titles.
  Cell CellAt(int column, int row) const;

 protected:
  void LayoutChanged() override;
  void resizeEvent(QResizeEvent* event) override;

 private:
  void NotePlace();
  void DrawBarCell(Canvas& canvas, int column, int row, const Rect& rect) const;

  const KLineData& data_;
  // Of the current bar, unless the list follows the newest.
  std::optional<PackedDateTime> place_;
  // The grid's own would glare beside a dark theme.
  TScrollBar* scroll_bar_;
};

}  // namespace vexa
