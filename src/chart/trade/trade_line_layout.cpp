/*
 * Maps prices to lines and label boxes, and a pointer back to the order or position under it.
 * TradeLineAt decides whether a price has a line at all, and the hit tests go through it.
 * PlaceTradeLabel adds each box to the caller's list, so a label's place depends on those placed
 * before it. FindOrderLabelAt repeats that placing from an empty list, and so relies on the
 * painter placing order labels first, in the same sequence and with the same decimals.
 */
#include "chart/trade/trade_line_layout.h"

#include <cmath>
#include <limits>

#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr int kOrderLineReach = 3;
constexpr int kPositionLineReach = 5;
constexpr int kTradeLabelHeight = 16;
constexpr int kTradeLabelPadding = 8;
constexpr int kTradeLabelFontHeight = -12;

// By offset.
constexpr const char* kOrderLineOffsetWords[] = {"开", "平", "平今"};

// A price out of sight gets the largest int, which fails each comparison with a reach.
int DistanceTo(double price, const PricePane& pane, QPoint point) {
  const std::optional<TSimpleLine> line = TradeLineAt(pane, price);
  return line ? line->HitDistance(point) : std::numeric_limits<int>::max();
}

// Of two labels that had to overlap, the one on top.
const OrderLineMark* FindOrderLabelAt(const TradeMarks& marks, const PricePane& pane, QPoint point,
                                      int decimals) {
  const OrderLineMark* found = nullptr;
  std::vector<Rect> labels;
  for (const OrderLineMark& order : marks.orders) {
    const std::optional<TSimpleLine> line = TradeLineAt(pane, order.price);
    if (!line) continue;
    const QString text = TradeLabelOf(order, decimals);
    // The search goes on after a hit, because a later label is painted over an earlier one. Labels
    // that miss must be placed too, as they push the following ones along.
    if (PlaceTradeLabel(pane, line->y, text, labels).Contains(point)) found = &order;
  }
  return found;
}

// The lots are passed in because the label shows the volume ordered and the terms show what is
// pending: 5 ordered with 2 filled reads 5手 in one and 3手 in the other.
QString TermsText(const OrderLineMark& order, int lots) {
  return Format("%s%s%i手", order.buys ? "买" : "卖",
                kOrderLineOffsetWords[static_cast<int>(order.offset)], lots);
}

}  // namespace

std::optional<TSimpleLine> TradeLineAt(const PricePane& pane, double price) {
  if (!pane.Shows(price)) return std::nullopt;
  // Shows() lets through prices a hair outside the range, so the row is clamped to stay within the
  // pane.
  return TSimpleLine{pane.area.left, pane.area.right, pane.ClampRow(pane.y_of(price))};
}

Rect TradeLabelBox(const PricePane& pane, int y, int text_width) {
  const int right = pane.area.left + text_width + kTradeLabelPadding;
  // With the pane's top at 100, a line at 110 has only 10 rows above it and its label takes 110 to
  // 126. A line at 130 gets 114 to 131, which takes in the line's own row.
  if (y - pane.area.top < kTradeLabelHeight)
    return {pane.area.left, y, right, y + kTradeLabelHeight};
  return {pane.area.left, y - kTradeLabelHeight, right, y + 1};
}

Rect FreeTradeLabelBox(const PricePane& pane, const Rect& box, const std::vector<Rect>& others) {
  Rect free = box;
  // Their frames may touch.
  const auto in_the_way = [&free](const Rect& other) { return free.Intersects(other.Inset(1)); };
  // Each pass moves the box to the right edge of one that it hits, so it only ever goes right and
  // the loop ends. The search starts afresh each time, as the new place may hit a box that was
  // clear before.
  while (true) {
    const auto other = std::ranges::find_if(others, in_the_way);
    if (other == others.end()) break;
    free = free.Moved(other->right - free.left, 0);
  }
  // Without room the label goes back to where it began and overlaps, rather than being cut off at
  // the pane's edge.
  return free.right > pane.area.right ? box : free;
}

Font TradeLabelFont() { return {u"Tahoma", kTradeLabelFontHeight}; }

Rect PlaceTradeLabel(const PricePane& pane, int y, const QString& text, std::vector<Rect>& others,
                     int indent) {
  const Rect box = TradeLabelBox(pane, y, TradeLabelFont().Width(text)).Moved(indent, 0);
  return others.emplace_back(FreeTradeLabelBox(pane, box, others));
}

const OrderLineMark* FindOrderLineAt(const TradeMarks& marks, const PricePane& pane, QPoint point,
                                     int decimals) {
  if (const OrderLineMark* named = FindOrderLabelAt(marks, pane, point, decimals)) {
    // The label settles which of several close lines is meant, but it is no handle itself: the
    // pointer must still be within reach of that order's line.
    return DistanceTo(named->price, pane, point) <= kOrderLineReach ? named : nullptr;
  }
  const OrderLineMark* found = nullptr;
  int nearest = kOrderLineReach;
  for (const OrderLineMark& order : marks.orders) {
    const int distance = DistanceTo(order.price, pane, point);
    // An equal distance replaces the earlier find, since later orders are drawn on top. It also
    // lets a line exactly 3 away count.
    if (distance > nearest) continue;
    nearest = distance;
    found = &order;
  }
  return found;
}

const PositionLineMark* FindPositionLineAt(const TradeMarks& marks, const PricePane& pane,
                                           QPoint point) {
  for (const PositionLineMark& position : marks.positions) {
    if (DistanceTo(position.price, pane, point) <= kPositionLineReach) return &position;
  }
  return nullptr;
}

TradeLineKind LineKindOf(const OrderLineMark& order) {
  return order.buys ? TradeLineKind::kBuyOrder : TradeLineKind::kSellOrder;
}

TradeLineKind LineKindOf(const PositionLineMark& position) {
  return position.is_long ? TradeLineKind::kLongPosition : TradeLineKind::kShortPosition;
}

QString TradeLabelOf(const OrderLineMark& order, int decimals) {
  return Format("%.*f %s", decimals, order.price, TermsText(order, order.volume));
}

QString TradeTermsOf(const OrderLineMark& order) { return TermsText(order, order.pending); }

QString TradeLabelOf(const PositionLineMark& position, int decimals) {
  return Format("%.*f %s%i手", decimals, position.price, position.is_long ? "买" : "卖",
                position.volume);
}

// A long position of 3 at 3500 with a multiple of 10 shows 600 at a last price of 3520, and a
// short one -600.
double ShownProfitOf(const PositionLineMark& position, double last_price) {
  if (last_price == 0) return 0;
  const double gain = position.is_long ? last_price - position.price : position.price - last_price;
  // Adding 0 takes the sign off a zero.
  return std::round(gain * position.volume * position.multiple) + 0.0;
}

}  // namespace vexa
