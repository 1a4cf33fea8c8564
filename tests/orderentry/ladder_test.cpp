#include "panel_fixture.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Ladder : public PanelFixture {
 protected:
  void SetUp() override {
    PanelFixture::SetUp();
    panel_ = &Float(PanelKind::kMouse, kRebar);
  }

  LadderGrid& grid() { return LadderOf(*panel_); }
  QPoint At(LadderColumn column, double price) { return LadderSpot(grid(), column, price); }
  QPoint AtFixed(LadderColumn column, LadderRow row) {
    return grid().CellRect(column, row).Center();
  }
  QPoint Outside() { return {grid().width() + 40, 300}; }
  void Drop(QPoint point) {
    MoveMouse(grid(), point);
    ReleaseMouse(grid(), point);
  }
  void Drag(QPoint from, QPoint to) {
    PressMouse(grid(), from);
    Drop(to);
  }

  // As "2@3195", by number.
  QStringList Working() {
    Settle();
    QStringList orders;
    for (const CVexaOrderField& order : book().orders()) {
      if (IsOrderWorking(order))
        orders.append(QString("%1@%2").arg(PendingVolume(order)).arg(order.limit_price));
    }
    return orders;
  }

  TOrderPanel* panel_ = nullptr;
};

TEST_F(Ladder, HasARowForEachTickWhateverTheQuote) {
  const struct {
    double tick;
    QuoteRecord quote;
    double top;
    int rows;
  } kCases[] = {
      {1, {.limit_up = 50000, .limit_down = 40000}, 5000, 1001},
      {0.2, {.limit_up = 44002, .limit_down = 36002}, 4400.2, 4001},
      {0.5, {.last = 1000}, 150, 201},
      {0.01, {.prev_settlement = 3000}, 303, 601},
      {0.5, {}, 0, 0},
      {0, {.limit_up = 50000, .limit_down = 40000}, 0, 0},
      {1, {.limit_up = 40000, .limit_down = 50000}, 0, 0},
      {0.1, {.limit_up = INT32_MAX, .limit_down = 1, .last = 1'000'000}, 110'000, 200'000},
  };
  CContractInfo contract = *account().contracts().FindTradableContract("IF2603");
  for (const auto& c : kCases) {
    contract.price_tick = c.tick;
    *GetQuoteRecord(contract.stock) = c.quote;
    const LadderScale scale = LadderScale::Of(contract);
    EXPECT_NEAR(scale.PriceOfRow(kLadderFixedRows), c.top, 1e-6) << &c - kCases;
    EXPECT_EQ(scale.price_rows, c.rows) << &c - kCases;
    grid().ShowBook(&contract, &book(), HedgeFlag::kSpeculation);
    grid().repaint();
  }
}

TEST_F(Ladder, MarksEveryLastPriceAtAFractionalTickAndKeepsItInSight) {
  Market("IF2603", 4000);
  panel_->QuickFill({GbkView("IF2603")});
  for (int tenths = 40002; tenths < 40200; tenths += 14) {
    Book("IF2603", tenths / 10.0, 0, 0);
    const int row = grid().model().scale().RowOfPrice(tenths / 10.0);
    EXPECT_EQ(grid().painter().CellBackground({kLadderPrices, row}), ToColor(0x80EEF2)) << tenths;
    EXPECT_FALSE(grid().RowRect(row).IsEmpty()) << tenths;
  }
  const int top = grid().TopRow();
  Book("IF2603", 4020.4, 0, 0);
  EXPECT_EQ(grid().TopRow(), top);
  Press(*panel_, "XPCheckBoxCenter");
  Book("IF2603", 4100, 0, 0);
  TurnWheel(grid(), -120);
  EXPECT_EQ(grid().TopRow(), top + 1);
}

TEST_F(Ladder, ShowsPositionsOrdersAndTheBookAtTheirPrices) {
  Open(kBuy, 6);
  Rest(kSell, 2, 3205, OffsetFlag::kClose);
  Rest(kBuy, 3, 3195);
  Rest(kBuy, 4, 3195);
  Book(kRebar, 3203, 3202, 3204);
  EXPECT_EQ(LadderText(grid(), kLadderLongs, 3201), "4/6");
  EXPECT_EQ(LadderText(grid(), kLadderLongs, 3200), "");
  EXPECT_EQ(LadderText(grid(), kLadderBuyOrders, 3195), "7");
  EXPECT_EQ(LadderText(grid(), kLadderSellOrders, 3205), "2");
  EXPECT_EQ(LadderText(grid(), kLadderAsks, 3204), "1");
  EXPECT_EQ(ControlText(*panel_, "LabelLongFPL"), "+120.00");
  EXPECT_EQ(ControlText(*panel_, "LabelShortFPL"), "0.00");
  EXPECT_EQ(ControlText(*panel_, "XPButtonAllCancel"), "全撤(9)  ");

  Press(*panel_, "XPButtonAllCancel");
  EXPECT_THAT(Working(), IsEmpty());
  EXPECT_EQ(ControlText(*panel_, "XPButtonAllCancel"), "全撤     ");
}

TEST_F(Ladder, ADoubleClickOrdersAndCancelsAtItsPrice) {
  Open(kBuy, 6);
  TypeOver(*panel_, "XPEditVol", "10");
  DoubleClick(grid(), At(kLadderAsks, 3204));
  EXPECT_THAT(TakeBoxes(),
              ElementsAre("rb2605 卖出 平仓 6手，开仓 4手 价格: 3204.0000\r\n\r\n投机, 确认吗？"));
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 6 @3204", "rb2605 卖出 开仓 4 @3204"));
  for (const double price : {3196, 3197}) DoubleClick(grid(), At(kLadderBids, price));
  Settle();

  DoubleClick(grid(), At(kLadderPrices, 3196));
  DoubleClick(grid(), AtFixed(kLadderBids, kLadderSummaryRow));
  DoubleClick(grid(), At(kLadderBuyOrders, 3196));
  EXPECT_THAT(Working(), ElementsAre("6@3204", "4@3204", "10@3197"));
  DoubleClick(grid(), AtFixed(kLadderSellOrders, kLadderSummaryRow));
  EXPECT_THAT(Working(), ElementsAre("10@3197"));
}

TEST_F(Ladder, AClickThatSlipsOverTheEdgeOfItsRowIsForThatRow) {
  const auto double_click = [this](QPoint middle, int first, int second) {
    const int row = grid().MouseToCell(middle).row;
    const QPoint top(middle.x(), grid().RowRect(row).top);
    PressMouse(grid(), top + QPoint(0, first));
    Drop(top + QPoint(6, second));
    PressAgain(grid(), top + QPoint(0, second));
  };
  for (const auto& [first, second] : {std::pair(2, -3), {-3, 2}}) {
    Rest(kBuy, 1, first > 0 ? 3195 : 3196);
    double_click(At(kLadderBuyOrders, 3195), first, second);
    EXPECT_THAT(Working(), IsEmpty());
    TakeOrders();
    double_click(At(kLadderBids, 3195), first, second);
    EXPECT_THAT(TakeOrders(),
                ElementsAre(first > 0 ? "rb2605 买入 开仓 1 @3195" : "rb2605 买入 开仓 1 @3196"));
    Press(*panel_, "XPButtonAllCancel");
    EndSeries();
  }
  Rest(kBuy, 1, 3195);
  Rest(kBuy, 2, 3196);
  const Rect all = grid().CellRect(kLadderBuyOrders, kLadderSummaryRow);
  Drag({all.left + 9, all.bottom - 2}, {all.left + 9, all.bottom + 4});
  EXPECT_THAT(Working(), ElementsAre("1@3195", "2@3196"));
}

TEST_F(Ladder, TheWheelScrollsItWhateverFieldHasTheKeyboard) {
  TypeOver(*panel_, "XPEditVol", "2");
  const int top = grid().TopRow();
  TurnWheelOver(grid(), -120);
  EXPECT_EQ(grid().TopRow(), top + 1);
  TurnWheelOver(Find<QWidget>(*panel_, "XPEditVol"), 120);
  EXPECT_EQ(ControlText(*panel_, "XPEditVol"), "3");
}

TEST_F(Ladder, RowsThatMoveBetweenTwoClicksOrderNothing) {
  const QPoint spot = At(kLadderBids, 3198);
  Click(grid(), spot);
  Book(kRebar, 3210, 3210, 3211);
  PressAgain(grid(), spot);
  EXPECT_THAT(TakeOrders(), IsEmpty());
}

TEST_F(Ladder, APressRightAfterTheRowsHaveJumpedOrdersNothing) {
  const QPoint spot = At(kLadderBids, 3198);
  MoveMouse(grid(), spot);
  Book(kRebar, 3210, 3210, 3211);
  DoubleClick(grid(), spot);
  EXPECT_THAT(TakeOrders(), IsEmpty());
  clock().Advance(TimeToSee::kLength);
  DoubleClick(grid(), spot);
  EXPECT_THAT(TakeOrders(), testing::SizeIs(1));
}

TEST_F(Ladder, RowsThatHaveJumpedHoldBackNoCloseOfThePosition) {
  for (const bool between_clicks : {false, true}) {
    Open(kBuy, 2);
    clock().Advance(TimeToSee::kLength);
    const QPoint spot = At(kLadderLongs, grid().model().side(kBuy).open_price);
    const double price = grid().model().current_price() - 10;
    if (between_clicks) Click(grid(), spot);
    Book(kRebar, price, price, price + 1);
    between_clicks ? PressAgain(grid(), spot) : DoubleClick(grid(), spot);
    EXPECT_THAT(TakeOrders(), ElementsAre(QString("rb2605 卖出 平仓 2 @%1").arg(price)));
  }
}

TEST_F(Ladder, RowsThatHaveJumpedHoldBackNoCancelUnlessAnotherOrderHasComeThere) {
  constexpr int kJump = 6;
  const auto cancel_as_rows_jump = [this](double price, bool between_clicks) {
    clock().Advance(TimeToSee::kLength);
    const QPoint spot = At(kLadderBuyOrders, price);
    const double last = grid().model().current_price() - kJump;
    if (between_clicks) Click(grid(), spot);
    Book(kRebar, last, last, last + 1);
    between_clicks ? PressAgain(grid(), spot) : DoubleClick(grid(), spot);
    return Working();
  };
  Rest(kBuy, 1, 3198);
  Rest(kBuy, 2, 3198 - kJump);
  EXPECT_THAT(cancel_as_rows_jump(3198, false), ElementsAre("1@3198", "2@3192"));
  EXPECT_THAT(cancel_as_rows_jump(3192, false), ElementsAre("1@3198"));
  Rest(kBuy, 3, 3188);
  EXPECT_THAT(cancel_as_rows_jump(3188, true), ElementsAre("1@3198"));
}

TEST_F(Ladder, ADoubleClickRightAfterThePositionWasClosedElsewhereOpensNothing) {
  Set(&TradeSettings::express_order, true);
  const QPoint spot = At(kLadderAsks, 3204);
  Open(kBuy, 1);
  CloseElsewhere(1);
  DoubleClick(grid(), spot);
  Open(kBuy, 1);
  clock().Advance(TimeToSee::kLength);
  Click(grid(), spot);
  CloseElsewhere(1);
  PressAgain(grid(), spot);
  EXPECT_THAT(TakeOrders(), IsEmpty());
  Click(grid(), spot);
  clock().Advance(TimeToSee::kLength);
  PressAgain(grid(), spot);
  EXPECT_THAT(TakeOrders(), IsEmpty()) << "both presses were one double click";
  clock().Advance(std::chrono::seconds(1));
  DoubleClick(grid(), spot);
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 开仓 1 @3204"));
}

TEST_F(Ladder, AQuickSeriesThatHasClosedTheLastLotsOpensNothing) {
  Open(kBuy, 1);
  const QPoint spot = At(kLadderAsks, 3199);
  for (int order = 0; order < 3; ++order) {
    DoubleClick(grid(), spot);
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
    if (order > 0) clock().Advance(TimeToSee::kLength);
  }
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 1 @3199"));
  EndSeries();
  DoubleClick(grid(), spot);
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 开仓 1 @3199"));
}

TEST_F(Ladder, AnotherContractIsOrderedOnceTheUserHasHadTheTimeToSeeIt) {
  Market(kMeal, 3000);
  Open(kBuy, 2);
  DoubleClick(grid(), At(kLadderAsks, 3199));
  Choose(kMeal);
  clock().Advance(TimeToSee::kLength);
  QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
  DoubleClick(grid(), At(kLadderAsks, 3001));
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 1 @3199", "m2605 卖出 开仓 1 @3001"));
}

TEST_F(Ladder, RightAfterTheLastLotsAreClosedAnOrderIsStillCancelledAndMoved) {
  Rest(kBuy, 1, 3195);
  Rest(kBuy, 2, 3196);
  Open(kBuy, 1);
  DoubleClick(grid(), At(kLadderAsks, 3199));
  QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
  DoubleClick(grid(), At(kLadderBuyOrders, 3195));
  QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
  Drag(At(kLadderBuyOrders, 3196), At(kLadderBuyOrders, 3194));
  EXPECT_THAT(Working(), ElementsAre("2@3194"));
}

TEST_F(Ladder, AFillBetweenTheClicksHoldsBackNeitherTheCloseNorTheCancel) {
  const int number = Rest(kBuy, 5, 3195);
  const auto fill_between = [&](QPoint spot) {
    Click(grid(), spot);
    broker().desk().Fill(number, 1);
    Settle();
    PressAgain(grid(), spot);
  };
  Open(kBuy, 1);
  fill_between(At(kLadderAsks, 3199));
  Settle();
  fill_between(At(kLadderLongs, grid().model().side(kBuy).open_price));
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 1 @3199", "rb2605 卖出 平仓 2 @3200"));
  fill_between(At(kLadderBuyOrders, 3195));
  EXPECT_THAT(Working(), IsEmpty());
}

TEST_F(Ladder, WithoutLimitsRowsAreOnlyAddedAndOrdersKeepTheirs) {
  QuoteRecord& quote = *GetQuoteRecord(StockOf(kRebar));
  quote.limit_up = quote.limit_down = 0;
  panel_->QuickFill({GbkView(kMeal)});
  panel_->QuickFill({GbkView(kRebar)});
  Press(*panel_, "XPCheckBoxCenter");
  Rest(kBuy, 2, 3090);
  const QPoint spot = At(kLadderBids, 3198);
  for (const double price : {3205, 3150, 3400, 3100}) {
    Book(kRebar, price, price, price + 1);
    EXPECT_EQ(grid().CellRect(kLadderBids, grid().model().scale().RowOfPrice(3198)).Center(), spot);
    EXPECT_EQ(LadderText(grid(), kLadderBuyOrders, 3090), "2");
  }
}

TEST_F(Ladder, QuickDoubleClicksAllOrderAtThePriceThatTheyAimAt) {
  Open(kBuy, 6);
  Press(*panel_, "XPCheckBoxCenter");
  const QPoint spot = At(kLadderAsks, 3225);
  for (int order = 0; order < 3; ++order) DoubleClick(grid(), spot);
  EXPECT_EQ(TakeOrders(), QStringList(3, "rb2605 卖出 平仓 1 @3225"));
  Press(*panel_, "XPButton4");
  EXPECT_EQ(At(kLadderAsks, 3225), spot);
}

TEST_F(Ladder, ClosingGesturesLeaveFrozenLotsAlone) {
  Open(kBuy, 6);
  Rest(kSell, 2, 3205, OffsetFlag::kClose);
  DoubleClick(grid(), At(kLadderLongs, 3199));
  DoubleClick(grid(), At(kLadderLongs, 3201));
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 4 @3200"));
  DoubleClick(grid(), AtFixed(kLadderLongs, kLadderSummaryRow));
  EXPECT_THAT(TakeOrders(), IsEmpty());

  Open(kSell, 3);
  UnderNextBox([&] { Order(kRebar, kBuy, OffsetFlag::kClose, 1); });
  DoubleClick(Find<QWidget>(*panel_, "LabelShortClose"));
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 买入 平仓 1 市价", "rb2605 买入 平仓 2 @3201"));
}

TEST_F(Ladder, BesideATakeProfitADoubleClickSaysFirstThatItOpens) {
  Set(&TradeSettings::express_order, true);
  Open(kBuy, 2);
  Rest(kSell, 2, 3205, OffsetFlag::kClose);
  const QPoint spot = At(kLadderAsks, 3206);
  EndSeries();
  DoubleClick(grid(), spot);
  EXPECT_THAT(TakeOrders(), IsEmpty());
  EXPECT_TRUE(panel_->findChild<QWidget*>("PressNote"));
  for (int order = 0; order < 2; ++order) {
    Wait(std::chrono::seconds(1));
    DoubleClick(grid(), spot);
    EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 开仓 1 @3206"));
  }
}

TEST_F(Ladder, WhereAnOrderIsDroppedDecidesWhatBecomesOfIt) {
  const std::pair<QPoint, QStringList> kCases[] = {
      {At(kLadderBuyOrders, 3197), {"2@3197"}},
      {At(kLadderPrices, 3194), {"2@3194"}},
      {At(kLadderLongs, 3195), {"2@3195"}},
      {AtFixed(kLadderPrices, kLadderHeaderRow), {"2@3195"}},
      {AtFixed(kLadderPrices, kLadderSummaryRow), {"2@3195"}},
      {AtFixed(kLadderBuyOrders, kLadderSummaryRow), {"2@3195"}},
      {AtFixed(kLadderLongs, kLadderHeaderRow), {"2@3195"}},
      {At(kLadderAsks, 3197), {}},
      {Outside(), {}},
  };
  for (const auto& [spot, working] : kCases) {
    Rest(kBuy, 2, 3195);
    Drag(At(kLadderBuyOrders, 3195), spot);
    EXPECT_EQ(Working(), working) << spot.x() << ", " << spot.y();
    Press(*panel_, "XPButtonAllCancel");
  }

  Rest(kSell, 1, 3204);
  Rest(kSell, 2, 3205);
  Drag(AtFixed(kLadderSellOrders, kLadderSummaryRow), At(kLadderSellOrders, 3207));
  EXPECT_THAT(Working(), ElementsAre("1@3207", "2@3207"));
}

TEST_F(Ladder, ADoubleClickCancelsWhatHasBeenDroppedThereEvenBeforeItIsReported) {
  Rest(kBuy, 2, 3195);
  broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  Drag(At(kLadderBuyOrders, 3195), At(kLadderBuyOrders, 3197));
  Settle();
  DoubleClick(grid(), At(kLadderBuyOrders, 3197));
  broker().links().ReleaseAnswers();
  EXPECT_THAT(Working(), IsEmpty());
}

TEST_F(Ladder, OnlyTheRestOfAnOrderMoves) {
  const int number = Rest(kBuy, 5, 3195);
  PressMouse(grid(), At(kLadderBuyOrders, 3195));
  broker().desk().Fill(number, 1);
  Settle();
  TurnWheel(grid(), -120);
  broker().faults().Add<gateway::CancelOrder>({.mishap = BrokerMishap::kFillFirst, .lots = 2});
  Drop(At(kLadderBuyOrders, 3197));
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 买入 开仓 2 @3197"));
}

TEST_F(Ladder, ADragThatIsNotDroppedChangesNothing) {
  Market(kMeal, 3000);
  Rest(kBuy, 2, 3195);
  const std::function<void()> kInterruptions[] = {
      [&] { PressKey(Qt::Key_Escape); },
      [&] { ShowActive(frame()); },
      [&] { session().Lock(); },
      [&] { Choose(kMeal); },
  };
  for (const auto& interrupt : kInterruptions) {
    ShowActive(*panel_);
    PressMouse(grid(), At(kLadderBuyOrders, 3195));
    MoveMouse(grid(), Outside());
    interrupt();
    std::ignore = session().Unlock(kTraderPassword);
    Choose(kRebar);
    Drop(Outside());
    EXPECT_THAT(Working(), ElementsAre("2@3195")) << &interrupt - kInterruptions;
  }

  // Nor does a click, when the market runs away under it.
  const QPoint spot = At(kLadderBuyOrders, 3195);
  PressMouse(grid(), spot);
  Book(kRebar, 3230, 3230, 3231);
  Drop(spot);
  EXPECT_THAT(Working(), ElementsAre("2@3195"));
}

}  // namespace
}  // namespace vexa
