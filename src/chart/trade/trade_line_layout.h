// Where the lines of orders and positions lie, and what their labels say. A line whose price is
// not in sight is neither drawn nor found.
#pragma once

#include <optional>
#include <vector>

#include <QString>

#include "chart/trade/chart_trading.h"
#include "chart/trade/price_pane.h"
#include "drawing/trade/simple_line.h"
#include "drawing/trade/trade_line_style.h"
#include "platform/gui/paint/font.h"

namespace vexa {

std::optional<TSimpleLine> TradeLineAt(const PricePane& pane, double price);
// Above the line, or below it where there is no room.
Rect TradeLabelBox(const PricePane& pane, int y, int text_width);
// Further along its line, beside the others that it would cover, if the pane has room for it there.
Rect FreeTradeLabelBox(const PricePane& pane, const Rect& box, const std::vector<Rect>& others);
Font TradeLabelFont();
// Places the label of a line among those that are there already, and adds it to them.
Rect PlaceTradeLabel(const PricePane& pane, int y, const QString& text, std::vector<Rect>& others,
                     int indent = 0);

// The nearest order, and at one price the one on top, but on a label only the order that it names.
// Of several positions the first. `decimals` are those of the labels.
const OrderLineMark* FindOrderLineAt(const TradeMarks& marks, const PricePane& pane, QPoint point,
                                     int decimals);
const PositionLineMark* FindPositionLineAt(const TradeMarks& marks, const PricePane& pane,
                                           QPoint point);

TradeLineKind LineKindOf(const OrderLineMark& order);
TradeLineKind LineKindOf(const PositionLineMark& position);

// "3520.00 买开5手" and "3125.0 买3手".
QString TradeLabelOf(const OrderLineMark& order, int decimals);
QString TradeLabelOf(const PositionLineMark& position, int decimals);
// "买开5手": what is left of the order.
QString TradeTermsOf(const OrderLineMark& order);
// In whole units of money; 0 without a last price.
double ShownProfitOf(const PositionLineMark& position, double last_price);

}  // namespace vexa
