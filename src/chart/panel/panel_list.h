// What the two lists of the information panel share. A double click freezes one: its selected row
// is then outlined, and keeps its place on the page as the list scrolls.
#pragma once

#include "chart/chart_view.h"
#include "core/settings/theme_roles.h"
#include "ui/grid/draw_grid.h"

namespace vexa {

class PanelList : public TDrawGrid {
 public:
  PanelList(TDrawView& view, QWidget* parent);

  bool frozen() const { return frozen_; }
  void SetFrozen(bool frozen);
  void ApplyStyle();

 protected:
  // Row 0 is the header. The background is there already.
  virtual void PaintRow(Canvas& canvas, int row) = 0;
  virtual void FitColumns() = 0;

  // The rows below the header that have room in full; at least one.
  int PageRows() const { return std::max(1, height() / DefaultRowHeight() - 1); }
  // Without the selection following the scroll.
  void ShowRows(int top, int selected);
  // At the left in the first column and else at the right; stars when the cell is too narrow.
  void DrawCellTextAligned(Canvas& canvas, GridCell cell, QAnyStringView text, const Font& font,
                           ThemeColor color) const;

  void paintEvent(QPaintEvent* event) override;
  void resizeEvent(QResizeEvent* event) override;

  TDrawView& view_;

 private:
  bool frozen_ = false;
  int place_on_page_ = 0;
};

}  // namespace vexa
