// Paints the cells of the price ladder.
#pragma once

#include "orderentry/ladder/ladder_model.h"
#include "platform/gui/paint/canvas.h"
#include "ui/grid/draw_grid.h"

namespace vexa {

class LadderPainter {
 public:
  explicit LadderPainter(const LadderModel& model) : model_(model) {}

  // During a drag, the header of the prices is the place to give it up.
  void PaintCell(Canvas& canvas, GridCell cell, const Rect& rect, bool dragging) const;

  Color CellBackground(GridCell cell) const;
  // Of the summary row and the price rows.
  std::string CellText(GridCell cell) const;

 private:
  void PaintBalance(Canvas& canvas, const Rect& rect) const;
  void PaintPrice(Canvas& canvas, int row, const Rect& rect) const;
  void PaintLevelMark(Canvas& canvas, const Rect& rect, TradeDirection side, int level, Color color,
                      Color ground) const;
  std::string BookText(TradeDirection side, int row) const;
  Color PriceColor(Ticks price) const;

  const LadderModel& model_;
  Font header_font_{u"宋体", 14, kFontBold};
  Font volume_font_{u"Arial", 16};
  Font price_font_{u"Arial", 17};
  Font best_price_font_{u"Arial", 20, kFontBold};
  Font mark_font_{u"宋体", 12, kFontBold};
};

}  // namespace vexa
