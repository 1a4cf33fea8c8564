// Paints the cells of a quote table. What they say, and in which colours, is up to quote/columns.
#pragma once

#include "marketdata/column_id.h"
#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"
#include "quote/grid/table_style.h"

namespace vexa {

class Canvas;
class TReport;

class ReportPainter {
 public:
  explicit ReportPainter(const TReport& table) : table_(table) {}

  const TableStyle& style() const { return style_; }
  // From the theme, the settings and the table's font step.
  void LoadStyle();

  void DrawCell(Canvas& canvas, int col, int row, const Rect& rect) const;

 private:
  Color Background(int row, bool selected) const;
  void DrawTitleCell(Canvas& canvas, ColumnId id, const Rect& rect) const;
  void DrawDataCell(Canvas& canvas, ColumnId id, int row, const Rect& rect, bool selected) const;
  void DrawSelectionFrame(Canvas& canvas, int col, const Rect& rect, bool chosen) const;

  const TReport& table_;
  TableStyle style_;
  bool invert_display_ = false;
};

}  // namespace vexa
