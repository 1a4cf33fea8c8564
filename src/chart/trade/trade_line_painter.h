// Paints the lines of orders and positions, and a drag's scale and wheel, over a chart's image.
#pragma once

#include <array>

#include "chart/trade/order_drag.h"
#include "drawing/trade/trade_line_style.h"
#include "platform/gui/paint/canvas.h"

namespace vexa {

struct TradeLineStyles {
  static TradeLineStyles Load();

  const TradeLineStyle& operator[](TradeLineKind kind) const {
    return by_kind[static_cast<size_t>(kind)];
  }

  std::array<TradeLineStyle, 4> by_kind;
};

struct TradeLineScene {
  PricePane pane;
  const TradeLineStyles& styles;
  // All of the chart, with its axes.
  Rect room;
  int decimals = 0;
  double valuation_price = 0;
};

void PaintTradeLines(Canvas& canvas, const TradeLineScene& scene, const TradeMarks& marks,
                     const std::optional<OrderDrag>& drag);
// Its scale and wheel lie over all else in the chart.
void PaintDragPrices(Canvas& canvas, const TradeLineScene& scene, const OrderDrag& drag);

}  // namespace vexa
