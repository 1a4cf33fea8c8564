// What reaches the broker from each panel.
#include <QClipboard>

#include "marketdata/market/live_quotes.h"
#include "marketdata/market/lookups.h"
#include "orderentry/kinds/embedded_order_panel.h"
#include "panel_fixture.h"
#include "support/orderentry/input_clock.h"
#include "ui/window/user_watch.h"

namespace vexa {
namespace {

using enum PanelKind;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using PanelOrders = PanelFixture;

struct OrderCase {
  const char* name;
  PanelKind kind;
  int longs;
  // Pressed before anything is typed.
  std::vector<const char*> choices;
  // Null leaves the field alone.
  const char* volume;
  const char* price;
  const char* button;
  QStringList orders;
  QStringList boxes;
};

const OrderCase kOrderCases[] = {
    {"ClassicBuysAtTheAsk",
     kClassic,
     0,
     {},
     "2",
     nullptr,
     "XPButton2",
     {"rb2605 买入 开仓 2 @3201"},
     {"rb2605 买入 开仓 2手 价格: 3201.0000\r\n\r\n投机, 确认吗？"}},
    {"ClassicClosesWhatIsHeld",
     kClassic,
     3,
     {"XPRadioButton2", "XPRadioButton4"},
     nullptr,
     nullptr,
     "XPButton2",
     {"rb2605 卖出 平仓 3 @3200"},
     {"rb2605 卖出 平仓 3手 价格: 3200.0000\r\n\r\n投机, 确认吗？"}},
    {"ClassicRefusesToCloseMoreThanThereIs",
     kClassic,
     3,
     {"XPRadioButton2", "XPRadioButton4"},
     "8",
     nullptr,
     "XPButton2",
     {},
     {"平仓数量超过可平手数！"}},
    {"ClassicTakesATypedZeroForTheMarket",
     kClassic,
     0,
     {},
     nullptr,
     "0",
     "XPButton2",
     {"rb2605 买入 开仓 1 市价"},
     {"rb2605 买入 开仓 1手 价格: 0.0000\r\n\r\n投机, 确认吗？"}},
    {"ClassicNeedsAPrice",
     kClassic,
     0,
     {},
     nullptr,
     "",
     "XPButton2",
     {},
     {"请填入正确的下单价格。  "}},
    {"AutoOpens",
     kVexa,
     3,
     {},
     nullptr,
     nullptr,
     "XPButton2",
     {"rb2605 买入 开仓 1 @3201"},
     {"rb2605 买入 开仓 1手 价格: 3201.0000, 投机\r\n\r\n确认吗？"}},
    {"AutoClosesAndOpensTheRest",
     kVexa,
     3,
     {},
     "5",
     nullptr,
     "XPButton6",
     {"rb2605 卖出 平仓 3 @3200", "rb2605 卖出 开仓 2 @3200"},
     {"rb2605 卖出 平仓 3手，开仓 2手 价格: 3200.0000, 投机\r\n\r\n确认吗？"}},
    {"AManualCloseIsForWhatThereIs",
     kVexa,
     3,
     {"XPCheckBox3", "XPRadioButton4"},
     "5",
     "3210",
     "XPButton6",
     {"rb2605 卖出 平仓 3 @3210"},
     {"rb2605 卖出 平仓 3手 价格: 3210.0000, 投机\r\n\r\n确认吗？"}},
    {"AManualOpenLocks",
     kVexa,
     3,
     {"XPCheckBox3"},
     nullptr,
     nullptr,
     "XPButton6",
     {"rb2605 卖出 开仓 1 @3200"},
     {"rb2605 卖出 开仓 1手 价格: 3200.0000, 投机\r\n\r\n确认吗？"}},
    {"ATypedZeroIsNoMarketOrder",
     kVexa,
     0,
     {},
     nullptr,
     "0",
     "XPButton2",
     {},
     {"请填入正确的下单价格。  "}},
    {"AnOffTickPrice",
     kVexa,
     0,
     {},
     nullptr,
     "3200.5",
     "XPButton2",
     {},
     {"下单价格不符合该合约的最小变动价位"}},
    {"AnEmptyVolume", kTriple, 0, {}, "", nullptr, "XPButtonBuy", {}, {"下单数量不能小于1"}},
    {"ABrokenVolume", kVexa, 0, {}, "1.5", nullptr, "XPButton2", {}, {"下单数量不能小于1"}},
    {"ABrokenVolumeForACondition",
     kVexa,
     0,
     {},
     "5+3",
     nullptr,
     "XPButton5",
     {},
     {"下单数量不能小于1"}},
    {"TripleSellsToOpen",
     kTriple,
     3,
     {},
     nullptr,
     nullptr,
     "XPButtonSell",
     {"rb2605 卖出 开仓 1 @3200"},
     {"rb2605 卖出 开仓 1手 价格: 3200.0000, 投机\r\n\r\n确认吗？"}},
    {"TripleClosesWhatThereIs",
     kTriple,
     3,
     {},
     "5",
     nullptr,
     "XPButtonClose",
     {"rb2605 卖出 平仓 3 @3200"},
     {"rb2605 卖出 平仓 3手 价格: 3200.0000, 投机\r\n\r\n确认吗？"}},
    {"LongBuysToOpen",
     kLong,
     0,
     {},
     "4",
     nullptr,
     "XPButton2",
     {"rb2605 买入 开仓 4 @3201"},
     {"rb2605 买入 开仓 4手 价格: 3201.0000, 投机\r\n\r\n确认吗？"}},
    {"LongSellsToClose",
     kLong,
     3,
     {},
     "2",
     nullptr,
     "XPButton6",
     {"rb2605 卖出 平仓 2 @3200"},
     {"rb2605 卖出 平仓 2手 价格: 3200.0000, 投机\r\n\r\n确认吗？"}},
};

class PanelOrderCases : public PanelFixture, public testing::WithParamInterface<OrderCase> {};

TEST_P(PanelOrderCases, Sends) {
  const OrderCase& c = GetParam();
  if (c.longs > 0) Open(kBuy, c.longs);
  clock().Advance(TimeToSee::kLength);
  TOrderPanel& panel = Dock(c.kind, kRebar);
  for (const char* choice : c.choices) Press(panel, choice);
  if (c.volume) TypeOver(panel, "XPEditVol", c.volume);
  if (c.price) TypeOver(panel, c.kind == kClassic ? "XPPriceEdit1" : "XPEditPrice", c.price);
  ClickControl(panel, c.button);
  EXPECT_EQ(TakeOrders(), c.orders);
  EXPECT_EQ(TakeBoxes(), c.boxes);
}

INSTANTIATE_TEST_SUITE_P(, PanelOrderCases, testing::ValuesIn(kOrderCases),
                         [](const auto& info) { return info.param.name; });

TEST_F(PanelOrders, NoPriceOfNothingGoesOutAsAMarketOrder) {
  Set(&TradeSettings::express_order, true);
  Book(kRebar, 3200, 3200, 0);
  for (const auto& [kind, button] : {std::pair(kClassic, "XPButton2"),
                                     {kVexa, "XPButton2"},
                                     {kLong, "XPButton2"},
                                     {kTriple, "XPButtonBuy"}}) {
    Press(Dock(kind, kRebar), button);
    EXPECT_THAT(TakeBoxes(), ElementsAre("卖一价为 0 ，请手工设定下单价格。"));
  }
  Set(&TradeSettings::auto_adjust_price, 2);
  Book(kMealCall, 0.5, 0.5, 1);
  Press(Dock(kVexa, kMealCall), "XPButton6");
  EXPECT_THAT(TakeBoxes(), ElementsAre("买一价为 0 ，请手工设定下单价格。"));
  EXPECT_THAT(TakeOrders(), IsEmpty());
}

TEST_F(PanelOrders, APriceFromBeforeABreakIsNamedInTheQuestionOrAskedAboutOnce) {
  const QString warning = "行情已断开，3201 是 09:41:20 的价格";
  // The hours of a market with a night session count on past midnight.
  GetQuoteRecord(StockOf(kRebar))->time = {3, 10, 24 + 9, 41, 20};
  TOrderPanel& panel = Dock(kVexa, kRebar);
  const auto buy = [&] {
    Press(panel, "XPButton2");
    TakeOrders();
    return TakeBoxes().value(0);
  };
  const QString question = buy();
  session().SetQuoteLink(true);
  session().SetQuoteLink(false);
  clock().Advance(std::chrono::milliseconds(2999));
  EXPECT_EQ(buy(), question);
  clock().Advance(std::chrono::milliseconds(1));
  EXPECT_EQ(buy(), warning + "。\r\n\r\n" + question);

  Set(&TradeSettings::express_order, true);
  EXPECT_EQ(buy(), "") << "he knows";
  session().SetQuoteLink(true);
  session().SetQuoteLink(false);
  clock().Advance(std::chrono::seconds(3));
  TypeOver(panel, "XPEditPrice", "3201");
  EXPECT_EQ(buy(), "");
  panel.ResetToDefaults();
  OnBox([](const Prompt&) { return Answer::kNo; });
  EXPECT_EQ(buy(), warning + "，是否仍以此价格下单？  ");
  EXPECT_THAT(Inserts(), SizeIs(5));
  OnBox(AgreeTo);
  EXPECT_EQ(buy(), warning + "，是否仍以此价格下单？  ");
  EXPECT_EQ(buy(), "");
  EXPECT_THAT(Inserts(), SizeIs(7));
}

TEST_F(PanelOrders, WhileTheQuoteIsOnItsWayEveryOtherOrderWaitsBesideTheFirst) {
  Open(kSell, 3);
  TOrderPanel& panel = Dock(kTriple, kRebar);
  EndLiveQuote(StockOf(kRebar));
  session().SetQuoteLink(true);
  for (const char* button : {"XPButtonBuy", "XPButtonBuy", "XPButtonClose"}) Press(panel, button);
  EXPECT_THAT(TakeBoxes(), IsEmpty());
  MarkQuoteLive(StockOf(kRebar));
  Book(kRebar, 3200, 3200, 3201);
  QStringList orders;
  EXPECT_TRUE(WaitUntil([&] { return (orders += TakeOrders()).size() == 2; }));
  EXPECT_THAT(orders, ElementsAre("rb2605 买入 开仓 1 @3201", "rb2605 买入 平仓 1 @3201"));
}

TEST_F(PanelOrders, PastedLettersAndUnknownCodesSendNothing) {
  TOrderPanel& panel = Dock(kVexa, kRebar);
  Set(&TradeSettings::express_order, true);
  for (const char* field : {"XPEditVol", "XPEditPrice", "XPComboBox1"}) {
    panel.QuickFill({GbkView(kRebar)});
    TypeOver(panel, field, "");
    QApplication::clipboard()->setText("3200x");
    PressKey(Qt::Key_V, Qt::ControlModifier);
    Press(panel, "XPButton2");
    EXPECT_THAT(TakeOrders(), IsEmpty()) << field;
  }
}

struct ShippedPanelOrders : PanelFixture {
  ShippedPanelOrders() : PanelFixture(TempHome::Content::kShipped) {}
};

TEST_F(ShippedPanelOrders, TheLongPanelAsksBeforeSellingMoreThanIsHeld) {
  TOrderPanel& panel = Dock(kLong, kRebar);
  Set(&TradeSettings::express_order, true);
  const auto sell_five = [&](Answer answer) {
    OnBox([answer](const Prompt&) { return answer; });
    TypeOver(panel, "XPEditVol", "5");
    Press(panel, "XPButton6");
    return TakeOrders();
  };
  EXPECT_THAT(sell_five(Answer::kNo), IsEmpty());
  EXPECT_THAT(TakeBoxes(), ElementsAre("rb2605 在 投机, 买入 方向无持仓，当前下单数量为 5 "
                                       "手，持仓数量可能不足。\r\n\r\n是否仍然以此数量下单？\r\n"
                                       "选“否”则不下单。"));
  Open(kBuy, 3);
  EXPECT_THAT(sell_five(Answer::kCancel), IsEmpty());
  EXPECT_THAT(TakeBoxes().value(0).toStdString(), HasSubstr("方向仅有 3 手持仓，"));
  EXPECT_THAT(sell_five(Answer::kYes), ElementsAre("rb2605 卖出 平仓 5 @3200"));
  EXPECT_THAT(sell_five(Answer::kNo), ElementsAre("rb2605 卖出 平仓 3 @3200"));
}

TEST_F(PanelOrders, WhatHappensUnderTheQuestionDoesNotChangeTheOrder) {
  Open(kBuy, 3);
  Market(kMeal, 3000);
  const QPointer<TOrderPanel> panel = &Float(kVexa, kRebar);
  TypeOver(*panel, "XPEditVol", "5");
  UnderNextBox([&] {
    Book(kRebar, 3150, 3150, 3151);
    Choose(kMeal);
    panel->close();
    delete panel.data();
  });
  ClickControl(*panel, "XPButton6");
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 3 @3200", "rb2605 卖出 开仓 2 @3200"));
}

TEST_F(PanelOrders, ACloseThatAFillHasOvertakenOpensNothing) {
  Open(kBuy, 3);
  TOrderPanel& panel = Dock(kTriple, kRebar);
  PrepareClose(5);
  const OrderScript reopening{.instrument_id = GbkView(kRebar),
                              .direction = kSell,
                              .volume = 3,
                              .price_kind = TaskPriceKind::kLast,
                              .time_out = 60};
  UnderNextBox([&] {
    Order(kRebar, kSell, OffsetFlag::kClose, 3);
    broker().desk().SetMatching(false);
    EXPECT_TRUE(account().tasks().StartByHand({&reopening, 1}));
    EXPECT_EQ(account().tasks().task_count(), 1u);
  });
  Press(panel, "XPButtonClose");
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 3 市价", "rb2605 卖出 开仓 3 @3200"));
  EXPECT_EQ(TakeBoxes().back(), "要平的持仓已平，委托没有发出。  ");
  EXPECT_EQ(account().tasks().task_count(), 0u) << "nor does an earlier reverse go on";
  EXPECT_EQ(ControlText(panel, "XPEditVol"), "1");
  EXPECT_EQ(Held(kRebar, PositionDirection::kShort), 0);
}

TEST_F(PanelOrders, APreparedCloseWhoseLotsHaveGoneOpensNothing) {
  Open(kBuy, 4);
  TOrderPanel& panel = Dock(kVexa, kRebar);
  PrepareClose(4);
  Order(kRebar, kSell, OffsetFlag::kClose, 4);
  TakeOrders();
  Press(panel, "XPButton6");
  EXPECT_THAT(TakeBoxes(), IsEmpty());
  EXPECT_THAT(TakeOrders(), IsEmpty());
  EXPECT_EQ(ControlText(panel, "XPEditVol"), "1");
  clock().Advance(std::chrono::seconds(1));
  Press(panel, "XPButton6");
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 开仓 1 @3200"));
}

TEST_F(PanelOrders, ALockOrAnotherLoginUnderTheQuestionStopsTheOrder) {
  TOrderPanel& panel = Dock(kVexa, kRebar);
  UnderNextBox([&] { session().Lock(); });
  Press(panel, "XPButton2");
  Press(panel, "XPButton2");
  EXPECT_EQ(TakeBoxes().size(), 1);

  ASSERT_TRUE(session().Unlock(kTraderPassword));
  UnderNextBox([&] { ASSERT_TRUE(LogIn(TradeStage::kTrading, "8802")); });
  Press(panel, "XPButton2");
  EXPECT_THAT(TakeOrders(), IsEmpty());
  EXPECT_EQ(ControlText(panel, "XPComboBox1"), "");
}

TEST_F(PanelOrders, AHedgedPositionIsClosedWithItsOwnFlag) {
  broker().Hold(kTraderAccount,
                {.code = kRebar, .hedge = HedgeFlag::kHedge, .volume = 4, .open_price = 3150});
  ASSERT_TRUE(LogIn());
  TOrderPanel& panel = Dock(kVexa, kRebar);
  manager().QuickOrder({GbkView(kRebar), OffsetFlag::kClose, kSell, HedgeFlag::kHedge, 3150, 0, 4});
  EXPECT_FALSE(Find<QWidget>(panel, "XPButton2").isEnabled());
  Press(panel, "XPButton6");
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 4 @3200 保值"));
  EXPECT_EQ(Find<QComboBox>(panel, "XPComboBox2").count(), 1);
  EXPECT_EQ(ControlText(panel, "XPComboBox2"), "投机");
}

TEST_F(PanelOrders, TheHedgedLegThatIsChosenIsClosedBesideLotsOfAnotherFlag) {
  broker().Hold(kTraderAccount, {.code = kRebar, .volume = 1, .open_price = 3150});
  for (const auto side : {PositionDirection::kLong, PositionDirection::kShort}) {
    broker().Hold(kTraderAccount, {.code = kRebar,
                                   .side = side,
                                   .hedge = HedgeFlag::kHedge,
                                   .volume = 4,
                                   .open_price = 3150});
  }
  ASSERT_TRUE(LogIn());
  TOrderPanel& panel = Dock(PanelKind::kTriple, kRebar);
  manager().QuickOrder({GbkView(kRebar), OffsetFlag::kClose, kSell, HedgeFlag::kHedge, 3150, 0, 4});
  Press(panel, "XPButtonClose");
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 4 @3200 保值"));
}

TEST_F(PanelOrders, APanelAtClosingStaysThereWithItsPriceUntilNothingIsLeft) {
  Set(&TradeSettings::express_order, true);
  Open(kBuy, 6);
  TOrderPanel& panel = Dock(kClassic, kRebar);
  manager().QuickOrder({GbkView(kRebar), OffsetFlag::kClose, kSell, {}, 0, 3230, 4});
  for (const char* lots : {"4", "2"}) {
    clock().Advance(std::chrono::minutes(1));
    Click(Find<QWidget>(panel, "XPButton2"));
    EXPECT_THAT(TakeOrders(), ElementsAre(QString("rb2605 卖出 平仓 %1 @3230").arg(lots)));
  }
}

TEST_F(PanelOrders, AHeldEnterKeyOrdersOnce) {
  Set(&TradeSettings::express_order, true);
  auto& button = Find<QWidget>(Dock(kVexa, kRebar), "XPButton2");
  button.setFocus(Qt::TabFocusReason);
  for (const bool repeated : {false, true, true}) {
    QKeyEvent enter(QEvent::KeyPress, Qt::Key_Return, {}, {}, repeated);
    QApplication::sendEvent(&button, &enter);
  }
  EXPECT_EQ(TakeOrders().size(), 1);
}

TEST_F(PanelOrders, AKeyOrdersOnlyOnAButtonThatTheUserHasGoneToHimself) {
  Set(&TradeSettings::express_order, true);
  const UserWatch watch;
  TOrderPanel& panel = Dock(kVexa, kRebar);
  auto& button = Find<QWidget>(panel, "XPButton2");
  ClickControl(panel, "XPEditVol");
  TypeText("2");
  PostTask([&] { button.setFocus(); });
  DrainEvents();
  PressKey(Qt::Key_Return);
  PressKey(Qt::Key_Space);
  EXPECT_THAT(TakeOrders(), IsEmpty()) << "meant for the volume";

  PressKey(Qt::Key_Tab);
  PressKey(Qt::Key_Backtab);
  ASSERT_TRUE(button.hasFocus());
  PressKey(Qt::Key_Return);
  PressKey(Qt::Key_Space);
  EXPECT_EQ(TakeOrders().size(), 2);
}

TEST_F(PanelOrders, EachQuickClickOrdersButNotOneThatWasMeantForAVolume) {
  Set(&TradeSettings::express_order, true);
  TOrderPanel& panel = Dock(kVexa, kRebar);
  DoubleClick(Find<QWidget>(panel, "XPButton2"));
  EXPECT_EQ(TakeOrders().size(), 2);

  // The volumes lie over the button until one is picked.
  ClickControl(panel, "XPEditVol");
  auto& picker = Find<QWidget>(frame(), "VolumeSelectLayer");
  constexpr QPoint kFifty(13, 60);
  DoubleClick(picker, kFifty);
  EXPECT_EQ(ControlText(panel, "XPEditVol"), "50");
  PressKey(Qt::Key_Return);
  EXPECT_THAT(TakeOrders(), IsEmpty());

  auto& buy = Find<QWidget>(panel, "XPButton2");
  const QPoint uncovered = buy.mapFromGlobal(picker.mapToGlobal(kFifty));
  ASSERT_TRUE(buy.rect().contains(uncovered));
  Click(buy, uncovered);
  EXPECT_THAT(TakeOrders(), IsEmpty()) << "he may not have seen the picker";
  Wait(std::chrono::seconds(1));
  Click(buy, uncovered);
  EXPECT_EQ(TakeOrders().size(), 1);
}

struct DoubleClickCase {
  const char* name;
  PanelKind kind;
  const char* button;
  int longs;
  int shorts;
  int volume;
  // By a double click on the long position.
  bool prepared;
  QStringList orders;
};

const DoubleClickCase kDoubleClickCases[] = {
    {"Opens", kVexa, "XPButton2", 0, 0, 1, false, {"买入 开仓 1 @3201", "买入 开仓 1 @3201"}},
    {"Closes", kVexa, "XPButton6", 3, 0, 1, false, {"卖出 平仓 1 @3200", "卖出 平仓 1 @3200"}},
    {"ButOpensNothingAfterTheLast", kVexa, "XPButton6", 3, 0, 3, false, {"卖出 平仓 3 @3200"}},
    {"AndClosesWhatIsLeft",
     kVexa,
     "XPButton6",
     3,
     0,
     2,
     false,
     {"卖出 平仓 2 @3200", "卖出 平仓 1 @3200"}},
    {"APreparedCloseToo",
     kVexa,
     "XPButton6",
     3,
     0,
     1,
     true,
     {"卖出 平仓 1 @3200", "卖出 平仓 1 @3200"}},
    {"AndOnTheForm",
     kClassic,
     "XPButton2",
     3,
     0,
     1,
     true,
     {"卖出 平仓 1 @3200", "卖出 平仓 1 @3200"}},
    {"NorForTheOtherSide", kTriple, "XPButtonClose", 2, 2, 2, true, {"卖出 平仓 2 @3200"}},
    {"NorTheRestTwice",
     kVexa,
     "XPButton6",
     3,
     0,
     5,
     false,
     {"卖出 平仓 3 @3200", "卖出 开仓 2 @3200"}},
};

class DoubleClickOrders : public PanelFixture,
                          public testing::WithParamInterface<DoubleClickCase> {};

TEST_P(DoubleClickOrders, OnceMore) {
  const DoubleClickCase& c = GetParam();
  if (c.longs > 0) Open(kBuy, c.longs);
  if (c.shorts > 0) Open(kSell, c.shorts);
  clock().Advance(TimeToSee::kLength);
  Set(&TradeSettings::express_order, true);
  TOrderPanel& panel = Dock(c.kind, kRebar);
  if (c.prepared) {
    PrepareClose(c.volume);
  } else {
    TypeOver(panel, "XPEditVol", QString::number(c.volume));
  }
  auto& button = Find<QWidget>(panel, c.button);
  Click(button);
  Settle();  // The order is filled between the two halves.
  PressAgain(button);
  EXPECT_EQ(TakeOrders().replaceInStrings("rb2605 ", ""), c.orders);
}

INSTANTIATE_TEST_SUITE_P(, DoubleClickOrders, testing::ValuesIn(kDoubleClickCases),
                         [](const auto& info) { return info.param.name; });

TEST_F(PanelOrders, APressRightAfterItsLotsWereClosedElsewhereOpensNothing) {
  Set(&TradeSettings::express_order, true);
  struct Case {
    PanelKind kind;
    const char* name;
    int closed;
    QStringList at_once;
    QStringList later;
  };
  const QStringList rest{"rb2605 卖出 平仓 2 @3200"};
  const QStringList open{"rb2605 卖出 开仓 3 @3200"};
  for (const auto& [kind, name, closed, at_once, later] :
       {Case{kVexa, "XPButton6", 3, {}, open},
        {kVexa, "XPButton6", 1, rest, open},
        {kTriple, "XPButtonClose", 1, rest, {}},
        {kTriple, "XPButtonSell", 3, {}, open}}) {
    Open(kBuy, 3);
    TOrderPanel& panel = Dock(kind, kRebar);
    TypeOver(panel, "XPEditVol", "3");
    auto& button = Find<QWidget>(panel, name);
    button.setFocus(Qt::TabFocusReason);
    CloseElsewhere(closed);
    clock().Advance(std::chrono::milliseconds(280));
    PressKey(Qt::Key_Return);
    Click(button);
    EXPECT_EQ(TakeOrders(), at_once) << name << closed;
    EndSeries();
    Click(button);
    EXPECT_EQ(TakeOrders(), later) << name << closed;
    if (!later.isEmpty()) Order(kRebar, kBuy, OffsetFlag::kClose, 3);
    clock().Advance(TimeToSee::kLength);
  }
}

TEST_F(PanelOrders, APressCountsThoughLotsComeOrGoUnderIt) {
  Set(&TradeSettings::express_order, true);
  struct Case {
    const char* choice;
    int volume;
    // To the three that are held.
    int filled;
    QStringList orders;
  };
  for (const auto& [choice, volume, filled, orders] : {Case{nullptr, 3, 1, {"平仓 3"}},
                                                       {nullptr, 3, -1, {"平仓 2"}},
                                                       {nullptr, 3, -3, {}},
                                                       {nullptr, 5, 1, {"平仓 4", "开仓 1"}},
                                                       {nullptr, 5, -1, {"平仓 2"}},
                                                       {"XPRadioButton4", 3, -1, {"平仓 2"}}}) {
    SCOPED_TRACE(testing::Message() << volume << ' ' << filled);
    Open(kBuy, 3);
    TOrderPanel& panel = Dock(kVexa, kRebar);
    if (choice) {
      Press(panel, "XPCheckBox3");
      Press(panel, choice);
    }
    TypeOver(panel, "XPEditVol", QString::number(volume));
    auto& sell = Find<QWidget>(panel, "XPButton6");
    PressMouse(sell);
    filled > 0 ? Open(kBuy, filled) : CloseElsewhere(-filled);
    ReleaseMouse(sell);
    QStringList sent;
    for (const QString& order : TakeOrders()) sent.append(order.section(' ', 2, 3));
    EXPECT_EQ(sent, orders);
    EXPECT_THAT(TakeBoxes(), IsEmpty());
    for (const auto side : {PositionDirection::kLong, PositionDirection::kShort}) {
      if (const int left = Held(kRebar, side)) {
        Order(kRebar, ClosingDirection(side), OffsetFlag::kClose, left);
      }
    }
    EndSeries();
    TakeOrders();
  }
}

TEST_F(PanelOrders, ACloseStaysWithTheSideThatItMetThoughTheOtherComesUnderIt) {
  Set(&TradeSettings::express_order, true);
  Open(kSell, 3);
  auto& close = Find<QWidget>(Dock(kTriple, kRebar), "XPButtonClose");
  PressMouse(close);
  Open(kBuy, 1);
  ReleaseMouse(close);
  PressAgain(close);
  EXPECT_EQ(TakeOrders(), QStringList(2, "rb2605 买入 平仓 1 @3201"));
  EXPECT_THAT(TakeBoxes(), IsEmpty());
  EndSeries();
  Click(close);
  EXPECT_THAT(TakeOrders(), IsEmpty());
  EXPECT_THAT(TakeBoxes(), ElementsAre("该合约锁仓中，需双击选择一条持仓记录"));
}

TEST_F(PanelOrders, ACloseIsForTheSideThatTheUserHasSeen) {
  Set(&TradeSettings::express_order, true);
  Open(kSell, 3);
  auto& close = Find<QWidget>(Dock(kTriple, kRebar), "XPButtonClose");
  clock().Advance(TimeToSee::kLength);
  Open(kBuy, 1);
  Click(close);
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 买入 平仓 1 @3201"));
  EXPECT_THAT(TakeBoxes(), IsEmpty());

  Order(kRebar, kSell, OffsetFlag::kClose, 1);
  EndSeries();
  Order(kRebar, kBuy, OffsetFlag::kClose, Held(kRebar, PositionDirection::kShort));
  Open(kBuy, 1);
  Click(close);
  EXPECT_THAT(TakeOrders(), IsEmpty()) << "the shorts were meant";
  clock().Advance(TimeToSee::kLength);
  Click(close);
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 1 @3200"));

  Open(kBuy, 1);
  Open(kSell, 1);
  EndSeries();
  Order(kRebar, kSell, OffsetFlag::kClose, 1);
  TakeOrders();
  Click(close);
  EXPECT_THAT(TakeOrders(), IsEmpty()) << "it showed both";
  EXPECT_THAT(TakeBoxes(), testing::SizeIs(1));
  EXPECT_EQ(close.window()->findChild<QWidget*>("PressNote"), nullptr) << "it only asks which";
}

TEST_F(PanelOrders, ACloseOpensNothingBehindALotThatHasOnlyJustCome) {
  Set(&TradeSettings::express_order, true);
  TOrderPanel& panel = Dock(kTriple, kRebar);
  TypeOver(panel, "XPEditVol", "5");
  Open(kBuy, 1);
  TypeOver(panel, "XPEditVol", "5");
  Click(Find<QWidget>(panel, "XPButtonClose"));
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 1 @3200"));
}

// For a moment nothing is held, which greys the button.
TEST_F(PanelOrders, AClosePressOutlivesAPositionThatIsReplacedUnderIt) {
  Set(&TradeSettings::express_order, true);
  Open(kBuy, 2);
  auto& close = Find<QWidget>(Dock(kTriple, kRebar), "XPButtonClose");
  PressMouse(close);
  Order(kRebar, kSell, OffsetFlag::kClose, 2);
  EXPECT_FALSE(close.isEnabled());
  Open(kBuy, 1);
  TakeOrders();
  ReleaseMouse(close);
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 1 @3200"));

  // The keyboard goes elsewhere, and with it the release.
  Open(kBuy, 1);
  clock().Advance(std::chrono::seconds(1));
  close.setFocus(Qt::TabFocusReason);
  QTest::keyPress(&close, Qt::Key_Space);
  Order(kRebar, kSell, OffsetFlag::kClose, Held(kRebar, PositionDirection::kLong));
  EXPECT_NE(close.window()->findChild<QWidget*>("PressNote"), nullptr);
}

TEST_F(PanelOrders, TheChartsPanelClosesAndCancelsAllWhileAnOrderFills) {
  Set(&TradeSettings::express_order, true);
  Open(kBuy, 3);
  const int buying = Rest(kBuy, 50, 3190);
  TEmbeddedOrderPanel panel(manager(), frame(), Handle::kNone);
  panel.FollowChart(StockOf(kRebar));
  ShowActive(frame());
  panel.show();
  const auto press = [&](const char* name) {
    auto& button = Find<QWidget>(panel, name);
    PressMouse(button);
    broker().desk().Fill(buying, 1);
    Settle();
    ReleaseMouse(button);
    Settle();
  };
  press("XPButtonAllClose");
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 4 @3200"));
  EXPECT_EQ(NoteIn(frame()), "另有 49 手的开仓委托还未成交，可能继续开仓。");
  press("XPButtonAllClose");
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 1 @3200"));
  press("XPButtonAllCancel");
  EXPECT_EQ(book().FindOrder(buying)->status, OrderStatus::kCancelled);
}

TEST_F(PanelOrders, ACloseThatMeetsOnlyFrozenLotsSaysSo) {
  Set(&TradeSettings::express_order, true);
  Open(kBuy, 3);
  TEmbeddedOrderPanel panel(manager(), frame(), Handle::kNone);
  panel.FollowChart(StockOf(kRebar));
  ShowActive(frame());
  panel.show();
  TypeOver(panel, "XPEditPrice", "3210");
  ClickControl(panel, "XPButtonAllClose");
  EXPECT_THAT(TakeOrders(), SizeIs(1));
  for (const bool is_of_series : {true, false}) {
    if (!is_of_series) EndSeries();
    ClickControl(panel, "XPButtonAllClose");
    EXPECT_EQ(NoteIn(frame()), "持仓已被平仓挂单冻结，撤单后才能平仓") << is_of_series;
  }

  TOrderPanel& ladder = Float(kMouse, kRebar);
  DoubleClick(LadderOf(ladder),
              LadderOf(ladder).CellRect(kLadderLongs, kLadderSummaryRow).Center());
  EXPECT_EQ(NoteIn(ladder), "持仓已被平仓挂单冻结，撤单后才能平仓");
  EXPECT_THAT(TakeOrders(), IsEmpty());
}

TEST_F(PanelOrders, CancellingAllWithoutAnOrderSaysSo) {
  TEmbeddedOrderPanel beside_chart(manager(), frame(), Handle::kNone);
  beside_chart.FollowChart(StockOf(kRebar));
  ShowActive(frame());
  beside_chart.show();
  for (TOrderPanel* panel : {static_cast<TOrderPanel*>(&beside_chart), &Float(kMouse, kRebar)}) {
    Rest(kBuy, 1, 3190);
    EndSeries();
    ClickControl(*panel, "XPButtonAllCancel");
    EXPECT_EQ(NoteIn(*panel->window()), "");
    Settle();
    EndSeries();
    ClickControl(*panel, "XPButtonAllCancel");
    EXPECT_EQ(NoteIn(*panel->window()), "没有可撤的委托");
  }
}

TEST_F(PanelOrders, AClickOnAGreyButtonDoesNotSayThatThePositionHasChanged) {
  Open(kBuy, 3);
  TOrderPanel& panel = Dock(kTriple, kRebar);
  PrepareClose(3);
  EndSeries();
  ClickControl(panel, "XPButtonBuy");
  EXPECT_EQ(NoteIn(frame()), "该按键当前不可用，操作未执行");
}

TEST_F(PanelOrders, AQuickSecondEnterAfterTheLastCloseOpensNothing) {
  const InputClock input_clock;
  Set(&TradeSettings::express_order, true);
  Open(kBuy, 1);
  Find<QWidget>(Dock(kVexa, kRebar), "XPButton6").setFocus(Qt::TabFocusReason);
  for (int press = 0; press < 2; ++press) {
    PressKey(Qt::Key_Return);
    Settle();
    clock().Advance(TimeToSee::kLength);
  }
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 1 @3200"));
  EndSeries();
  PressKey(Qt::Key_Return);
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 开仓 1 @3200"));
}

TEST_F(PanelOrders, TheEntersThatAnswerBoxesBelongToTheSeries) {
  constexpr std::chrono::milliseconds kBetweenKeys(300);
  const InputClock input_clock;
  const auto press_enter = [&] {
    clock().Advance(kBetweenKeys);
    QTest::lastMouseTimestamp += kBetweenKeys.count();
    PressKey(Qt::Key_Return);
    Settle();
  };
  const auto answer_box = [&] {
    {
      QDialog box(&frame());
      ShowActive(box);
      press_enter();
    }
    ShowActive(frame());
  };
  OnBox([&](const Prompt& prompt) {
    answer_box();
    return AgreeTo(prompt);
  });
  Open(kBuy, 1);
  Find<QWidget>(Dock(kVexa, kRebar), "XPButton6").setFocus(Qt::TabFocusReason);
  press_enter();
  answer_box();  // As of a refusal, which comes once the press is over.
  press_enter();
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 卖出 平仓 1 @3200"));
}

TEST_F(PanelOrders, TheTriplePanelFollowsWhatIsHeld) {
  TOrderPanel& panel = Dock(kTriple, kRebar);
  const auto face = [&] {
    return QStringList{ControlText(panel, "XPButtonBuy"), ControlText(panel, "XPButtonSell"),
                       ButtonBand(panel, "XPButtonClose"), ControlText(panel, "LabelClose")};
  };
  EXPECT_THAT(face(), ElementsAre("买入", "卖出", "无持仓", ""));
  EXPECT_FALSE(Find<QWidget>(panel, "XPButtonClose").isEnabled());
  Open(kSell, 2);
  EXPECT_THAT(face(), ElementsAre("锁仓", "加空", "3201", "可平 2"));
  Open(kBuy, 3);
  EXPECT_THAT(face(), ElementsAre("买入", "卖出", "锁仓中", ""));
  Press(panel, "XPButtonClose");
  EXPECT_THAT(TakeBoxes(), ElementsAre("该合约锁仓中，需双击选择一条持仓记录"));

  manager().QuickOrder({GbkView(kRebar), OffsetFlag::kClose, kBuy, {}, 0, 0, 2});
  EXPECT_FALSE(Find<QWidget>(panel, "XPButtonSell").isEnabled());
  Press(panel, "XPButtonClose");
  EXPECT_THAT(TakeOrders(), ElementsAre("rb2605 买入 平仓 2 @3201"));
  EXPECT_THAT(face(), ElementsAre("加多", "锁仓", "3200", "可平 3"));
  EXPECT_EQ(ControlText(panel, "XPEditVol"), "3") << "it goes on closing";
  EXPECT_TRUE(Find<QWidget>(panel, "XPButtonSell").isEnabled());

  DoubleClick(Find<QWidget>(panel, "LabelClose"));
  EXPECT_EQ(ControlText(panel, "XPEditVol"), "3");
}

TEST_F(PanelOrders, TheLongPanelRefusesToBeFilledForTheShortSide) {
  TOrderPanel& panel = Dock(kLong, kRebar);
  manager().QuickOrder({GbkView(kMeal), OffsetFlag::kOpen, kSell});
  EXPECT_THAT(TakeBoxes(), IsEmpty());
  manager().QuickOrder({GbkView(kMeal), OffsetFlag::kClose, kBuy});
  EXPECT_THAT(TakeBoxes().value(0).toStdString(), HasSubstr("此下单板仅支持平多"));
  EXPECT_EQ(ControlText(panel, "XPComboBox1"), kRebar);
  panel.SetShown(false);
  manager().QuickOrder({GbkView(kMeal), OffsetFlag::kClose, kBuy});
  EXPECT_THAT(TakeBoxes(), IsEmpty()) << "what shows in its place may close them";
  panel.SetShown(true);

  // An order's report brings back only 买开.
  manager().QuickOrder({GbkView(kRebar), OffsetFlag::kOpen, kBuy});
  Open(kBuy, 1);
  EXPECT_FALSE(Find<QWidget>(panel, "XPButton6").isEnabled());
  manager().QuickOrder({GbkView(kRebar), OffsetFlag::kClose, kSell});
  Open(kBuy, 1);
  EXPECT_FALSE(Find<QWidget>(panel, "XPButton2").isEnabled()) << "the volume is for a close";
}

TEST_F(PanelOrders, AConditionStartsFromWhatThePanelHolds) {
  const auto draft_of = [&](PanelKind kind) {
    TOrderPanel& panel = kind == kMouse ? Float(kind, kRebar) : Dock(kind, kRebar);
    Press(panel, "XPButton5");
    const ConditionDraft draft = peers().drafts.back();
    return std::tuple(draft.direction, draft.offset, draft.price_text);
  };
  constexpr OffsetFlag kOpen = OffsetFlag::kOpen;
  EXPECT_EQ(draft_of(kClassic), std::tuple(kBuy, kOpen, "3201.000000"));
  EXPECT_EQ(draft_of(kVexa), std::tuple(std::optional<TradeDirection>(), kOpen, "对手价"));
  EXPECT_EQ(std::get<1>(draft_of(kLong)), std::nullopt);
  EXPECT_EQ(draft_of(kMouse), std::tuple(kBuy, kOpen, "3200"));

  TOrderPanel& triple = Dock(kTriple, kRebar);
  TypeOver(triple, "XPEditPrice", "3200.5");
  Press(triple, "XPButton5");
  EXPECT_THAT(TakeBoxes(), ElementsAre("价格不合规"));
}

}  // namespace
}  // namespace vexa
