/*
 * Tests how orders and positions are labelled and picked on a price pane, and how a drag or a
 * wheel gives an order a new price. The panes map prices to rows that can be counted by hand.
 * Labels go one by one into a shared list, where each must dodge those before it. Drags run on a
 * fake clock, since both time and distance can start them.
 */
#include <gmock/gmock.h>

#include <cmath>

#include <QApplication>

#include "chart/trade/order_drag.h"
#include "chart/trade/trade_line_layout.h"
#include "platform/os/format.h"
#include "support/printers.h"

namespace vexa {
namespace {

constexpr Rect kRoom(0, 0, 600, 400);

// The area's rows are 17 to 316.
PricePane PaneOver(ScaleRange range, bool reversed = false) {
  // The lambdas copy the scale, so the pane stays valid after this function returns.
  const PlotScale scale({60, 0, 600, 317}, range, reversed);
  return {scale.area(), scale.range(), false, [scale](double price) { return scale.Y(price); },
          [scale](int y) { return scale.ValueAt(y); }};
}

TEST(TradeLines, HitDistanceCountsFromThePensEdge) {
  // A pen of width 5 reaches 2 rows beyond its line, so a point 3 rows off is 1 away. Past either
  // end the distance is 100.
  const struct {
    int width;
    QPoint point;
    int distance;
  } cases[] = {{0, {10, 50}, 0}, {1, {20, 53}, 3},   {5, {20, 47}, 1},
               {8, {90, 52}, 0}, {1, {91, 50}, 100}, {1, {9, 50}, 100}};
  for (const auto& [width, point, distance] : cases) {
    EXPECT_EQ((TSimpleLine{90, 10, 50, width}).HitDistance(point), distance) << width;
  }
}

TEST(TradeLines, TheNearestOrderAndTheFirstPositionInSightAreFound) {
  const PricePane pane = PaneOver({100, 400});  // A row for each unit; 317 is in row 100.
  const TradeMarks marks{.orders = {{.number = 9, .price = 317},
                                    {.number = 4, .price = 315},
                                    {.number = 7, .price = 316},
                                    {.number = 3, .price = 315},
                                    {.number = 1, .price = 401}},
                         .positions = {{.volume = 1, .price = 217}, {.volume = 2, .price = 216}}};
  const auto order_at = [&](int y) {
    const OrderLineMark* order = FindOrderLineAt(marks, pane, {500, y}, 0);
    return order ? order->number : 0;
  };
  const auto lots_at = [&](int y) {
    const PositionLineMark* position = FindPositionLineAt(marks, pane, {300, y});
    return position ? position->volume : 0;
  };
  // The row is 417 - price, and an order is found up to 3 rows away. Of the two in row 102 the
  // later, number 3, wins. The one at 401 falls in row 16, outside the area, so row 17 finds
  // nothing.
  for (const auto& [y, number] :
       {std::pair{17, 0}, {96, 0}, {97, 9}, {100, 9}, {101, 7}, {102, 3}, {105, 3}, {106, 0}}) {
    EXPECT_EQ(order_at(y), number) << y;
  }
  // Positions reach 5 rows and the first match wins, even in row 201, where the second one lies
  // exactly.
  for (const auto& [y, lots] : {std::pair{194, 0}, {195, 1}, {201, 1}, {206, 2}, {207, 0}}) {
    EXPECT_EQ(lots_at(y), lots) << y;
  }
}

TEST(TradeLines, ALabelStandsForItsOwnOrderOnly) {
  const PricePane pane = PaneOver({100, 400});  // A row for each unit; 317 is in row 100.
  const TradeMarks marks{.orders = {{.number = 1, .price = 317},
                                    {.number = 2, .price = 317},
                                    {.number = 3, .price = 325}}};
  std::vector<Rect> labels;
  for (const OrderLineMark& order : marks.orders) {
    PlaceTradeLabel(pane, pane.y_of(order.price), TradeLabelOf(order, 0), labels);
  }
  const auto order_at = [&](int x, int y) {
    const OrderLineMark* order = FindOrderLineAt(marks, pane, {x, y}, 0);
    return order ? order->number : 0;
  };
  EXPECT_EQ(order_at(labels[0].Center().x(), 100), 1);
  EXPECT_EQ(order_at(labels[1].Center().x(), 100), 2);
  // Row 92 is inside the first label but 8 rows from its own line, so neither order is found.
  EXPECT_EQ(order_at(labels[0].Center().x(), 92), 0) << "the third order's line, under the label";
  EXPECT_EQ(order_at(500, 92), 3);
}

TEST(TradeLines, LabelsAndProfits) {
  using Offset = OrderLineMark::Offset;
  EXPECT_EQ(TradeLabelOf({1, true, Offset::kOpen, 5, 3520}, 2), "3520.00 买开5手");
  EXPECT_EQ(TradeLabelOf({1, false, Offset::kCloseToday, 2, 12.5}, 1), "12.5 卖平今2手");
  EXPECT_EQ(TradeLabelOf({1, false, Offset::kClose, 1, 70120}, 0), "70120 卖平1手");
  EXPECT_EQ(TradeLabelOf(PositionLineMark{true, 3, 3125, 10}, 1), "3125.0 买3手");

  // A bought position earns (last - price) * volume * the last field: 5 * 3 * 10 = 150. A last
  // price of 0 gives no profit, and -0.1 must not print as "-0".
  const struct {
    PositionLineMark position;
    double last;
    const char* text;
  } cases[] = {{{true, 3, 3125, 10}, 3130, "+150"},
               {{false, 3, 3125, 10}, 3130, "-150"},
               {{true, 3, 3125, 10}, 0, "+0"},
               {{false, 1, 3125, 10}, 3125.01, "+0"},
               {{true, 2, 60000, 0.1}, 60100, "+20"}};
  for (const auto& [position, last, text] : cases) {
    EXPECT_EQ(Format("%+.0f", ShownProfitOf(position, last)), text);
  }

  const PricePane pane = PaneOver({100, 400});
  // From row 33 a label above its line starts at 17, the area's first row. From row 32 it would
  // start at 16, so it hangs below the line instead.
  EXPECT_EQ(TradeLabelBox(pane, 32, 50), Rect(60, 32, 118, 48));
  EXPECT_EQ(TradeLabelBox(pane, 33, 50), Rect(60, 17, 118, 34));
}

TEST(TradeLines, ALabelStandsBesideThoseThatItWouldCover) {
  const PricePane pane = PaneOver({100, 400});  // To x = 600.
  const std::vector<Rect> others{{60, 100, 160, 117}, {160, 104, 250, 121}};
  // Boxes are 8 wider than their text. The first case starts at 60 to 160, is pushed to 160 by one
  // box and to 250 by the other. Sharing a single row, as from y = 100, is allowed. A width of 343
  // would end at 601, past the pane, so that label stays at 60.
  const struct {
    int y, width, left;
  } cases[] = {{121, 92, 250}, {101, 92, 160}, {100, 92, 60}, {136, 92, 60}, {121, 343, 60}};
  for (const auto& [y, width, left] : cases) {
    const Rect box = TradeLabelBox(pane, y, width);
    EXPECT_EQ(FreeTradeLabelBox(pane, box, others), box.Moved(left - box.left, 0)) << y;
  }
}

TEST(OrderDrag, PricesAreWholeTicks) {
  // Halves round away from zero: 7012.5 ticks become 7013, and -2.5 become -3.
  const struct {
    double price, tick, rounded;
    const char* text;
  } cases[] = {{3600.21, 0.2, 3600.2, "3600.2"}, {70125, 10, 70130, "70130"},
               {-1.25, 0.5, -1.5, "-1.5"},       {-0.1, 0.5, 0, "0.0"},
               {10.6, 0.25, 10.5, "10.5"},       {8.149, 0.05, 8.15, "8.15"},
               {0.123, 0.01, 0.12, "0.12"},      {1.08456, 0.0001, 1.0846, "1.0846"}};
  for (const auto& [price, tick, rounded, text] : cases) {
    EXPECT_EQ(RoundToTick(price, tick), rounded);
    EXPECT_EQ(DragPriceText(RoundToTick(price, tick), tick), text);
  }
}

TEST(OrderDrag, ItStartsAtTheOrdersPriceAndComesBackToIt) {
  FakeClock clock(UtcNow());
  const PricePane pane = PaneOver({3590, 3610});
  // With 300 rows for 20 units a tick is 3 rows, so this point lies one tick above the order's
  // line.
  const QPoint beside(300, pane.y_of(3600.2) - 3);
  OrderDrag drag({.price = 18001 * 0.2}, 0.2, beside);
  for (const int slip : {0, 3, -14}) {
    drag.MoveTo(beside + QPoint(slip, slip), pane);
    EXPECT_FALSE(drag.ChangesPrice()) << slip;
  }
  // The copy starts by distance alone: 15 pixels suffice where 14 did not. After that even the
  // starting point gives the price under it.
  OrderDrag quick = drag;
  quick.MoveTo(beside - QPoint(0, 15), pane);
  quick.MoveTo(beside, pane);
  EXPECT_TRUE(quick.ChangesPrice());
  clock.Advance(std::chrono::milliseconds(QApplication::doubleClickInterval()));
  drag.MoveTo(beside, pane);
  EXPECT_FALSE(drag.ChangesPrice());
  drag.MoveTo(beside + QPoint(1, 0), pane);
  EXPECT_TRUE(drag.ChangesPrice());
  drag.MoveTo({300, pane.y_of(3600.2)}, pane);
  EXPECT_FALSE(drag.ChangesPrice());

  for (const auto& [y, price] : {std::pair{-50, 3610.0}, {390, 3590.0}}) {
    drag.MoveTo({300, y}, pane);
    EXPECT_EQ(drag.order().price, price);
  }
}

TEST(OrderDrag, TheWheelStepsFromThePriceAtWhichItOpened) {
  const PricePane pane = PaneOver({3590, 3610});
  OrderDrag drag({.price = 3600}, 0.2, {});
  drag.ToggleWheel({30, 390}, pane, kRoom);
  // The centre is kept 79 pixels from the room's left and bottom edges: 400 - 79 = 321.
  ASSERT_EQ(drag.wheel()->centre, QPoint(79, 321));
  drag.MoveTo({79, 0}, pane);
  EXPECT_EQ(drag.wheel()->pointer_y, 321 - 69);
  EXPECT_EQ(drag.order().price, 3600);

  // Steps count from the price at opening, not from the last pick, so -34 gives two ticks both
  // times. The first tick down begins at 9 pixels, and even -300 gives no more than three.
  for (const auto& [down, price] : {std::pair{-34, 3600.4},
                                    {-34, 3600.4},
                                    {8, 3600},
                                    {9, 3599.8},
                                    {-300, 3600.6},
                                    {70, 3599.4}}) {
    drag.PickDragPrice(321 + down);
    EXPECT_EQ(drag.order().price, price) << down;
  }
  drag.ToggleWheel({300, pane.y_of(3605)}, pane, kRoom);
  EXPECT_FALSE(drag.wheel());
  EXPECT_EQ(drag.order().price, 3605);
}

}  // namespace
}  // namespace vexa
