// Presses that follow one another, with fills, stops and late answers between them.
#include "marketdata/market/live_quotes.h"
#include "orderentry/kinds/embedded_order_panel.h"
#include "panel_fixture.h"
#include "platform/gui/modal.h"
#include "support/orderentry/input_clock.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

using std::chrono::milliseconds;
using testing::ElementsAre;
using testing::IsEmpty;

class QuickPresses : public PanelFixture {
 protected:
  using PanelFixture::PanelFixture;

  void SetUp() override {
    PanelFixture::SetUp();
    Set(&TradeSettings::express_order, true);
  }

  // The order is filled before the next.
  void PressAfter(milliseconds gap, QWidget& button, bool settles = true) {
    Wait(gap);
    Click(button);
    QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
    if (settles) Settle();
  }
  QStringList Sent() { return TakeOrders().replaceInStrings("rb2605 ", ""); }
  TOrderPanel& DockToClose(const char* volume) {
    TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
    if (Find<QAbstractButton>(panel, "XPCheckBox3").isChecked()) Press(panel, "XPCheckBox3");
    Press(panel, "XPRadioButton4");
    TypeOver(panel, "XPEditVol", volume);
    return panel;
  }
  // Ten of 螺纹.
  void LogInWithHedgedLots() {
    broker().Hold(kTraderAccount,
                  {.code = kRebar, .hedge = HedgeFlag::kHedge, .volume = 10, .open_price = 3150});
    QuickPresses::SetUp();
  }
  int Net() { return Held(kRebar) - Held(kRebar, PositionDirection::kShort); }
  void Flatten() {
    for (const auto side : {PositionDirection::kLong, PositionDirection::kShort}) {
      if (const int left = Held(kRebar, side)) {
        Order(kRebar, ClosingDirection(side), OffsetFlag::kClose, left);
      }
    }
    EndSeries();
    TakeOrders();
  }
};

struct SeriesCase {
  const char* name;
  PanelKind kind;
  const char* button;
  int longs;
  const char* volume;
  bool sets_close;
  int presses;
  std::vector<int> gaps;
  // Of longs less shorts.
  int left;
};

const SeriesCase kSeriesCases[] = {
    {"ClosesInParts", PanelKind::kVexa, "XPButton6", 6, "2", true, 3, {100, 500, 1500}, 0},
    {"AndWhatIsLeft", PanelKind::kVexa, "XPButton6", 5, "2", true, 4, {100, 700, 900}, 0},
    {"ClosesInPartsByItself", PanelKind::kVexa, "XPButton6", 6, "2", false, 3, {100, 500, 1500}, 0},
    {"TheLastLot", PanelKind::kVexa, "XPButton6", 1, "1", false, 2, {100, 500, 900}, 0},
    {"OpensTheRestOnce", PanelKind::kVexa, "XPButton6", 3, "5", false, 2, {100, 500, 900}, -2},
    {"TheThirdKey", PanelKind::kTriple, "XPButtonClose", 4, "2", false, 3, {100, 700}, 0},
    {"Opens", PanelKind::kVexa, "XPButton2", 0, "2", false, 3, {100, 300, 900}, 6},
};

class QuickPressCases : public QuickPresses, public testing::WithParamInterface<SeriesCase> {};

TEST_P(QuickPressCases, MeanWhatTheFirstOneMeant) {
  const SeriesCase& c = GetParam();
  for (const bool asks : {false, true}) {
    Set(&TradeSettings::express_order, !asks);
    Set(&TradeSettings::reset_to_open, !asks);
    for (const int gap : c.gaps) {
      SCOPED_TRACE(testing::Message() << gap << " ms" << (asks ? ", with questions" : ""));
      if (c.longs > 0) Open(kBuy, c.longs);
      EndSeries();
      TOrderPanel& panel = Dock(c.kind, kRebar);
      if (c.sets_close) {
        auto& automatic = Find<QAbstractButton>(panel, "XPCheckBox3");
        if (automatic.isChecked()) Press(panel, "XPCheckBox3");
        Press(panel, "XPRadioButton4");
      }
      TypeOver(panel, "XPEditVol", c.volume);
      for (int press = 0; press < c.presses; ++press) {
        PressAfter(milliseconds(press > 0 ? gap : 1000), Find<QWidget>(panel, c.button));
      }
      EXPECT_EQ(Net(), c.left);
      Flatten();
    }
  }
}

INSTANTIATE_TEST_SUITE_P(, QuickPressCases, testing::ValuesIn(kSeriesCases),
                         [](const auto& info) { return info.param.name; });

TEST_F(QuickPresses, OnceTheLastLotHasGoneAPauseOpensAgain) {
  Open(kBuy, 1);
  EndSeries();
  auto& sell = Find<QWidget>(Dock(PanelKind::kVexa, kRebar), "XPButton6");
  PressAfter(milliseconds(0), sell);
  PressAfter(milliseconds(900), sell);
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 1 @3200"));
  EXPECT_FALSE(frame().findChildren<QWidget*>("PressNote").isEmpty());
  PressAfter(milliseconds(1100), sell);
  EXPECT_THAT(Sent(), ElementsAre("卖出 开仓 1 @3200"));
}

TEST_F(QuickPresses, AreHeldBackForNoMoreThanASecondWhereAQuestionSaysWhatTheyDo) {
  Set(&TradeSettings::express_order, false);
  for (const auto& [kind, button] :
       {std::pair(PanelKind::kVexa, "XPButton6"), {PanelKind::kClassic, "XPButton2"}}) {
    SCOPED_TRACE(OrderPanelCaption(kind).toStdString());
    Open(kBuy, 1);
    EndSeries();
    TOrderPanel& panel = Dock(kind, kRebar);
    PrepareClose(1);
    for (const char* action : {"卖出 平仓 1手", "卖出 开仓 1手"}) {
      PressAfter(milliseconds(1500), Find<QWidget>(panel, button));
      EXPECT_THAT(TakeBoxes().value(0).toStdString(), testing::HasSubstr(action));
    }
    Flatten();
  }
}

TEST_F(QuickPresses, TheOtherButtonClosesNothingThatIsNotHeldAndOpensOnceNothingIs) {
  Open(kBuy, 4);
  EndSeries();
  TOrderPanel& panel = DockToClose("2");
  PressAfter(milliseconds(1000), Find<QWidget>(panel, "XPButton6"));
  PressAfter(milliseconds(700), Find<QWidget>(panel, "XPButton2"));
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 2 @3200"));
  EXPECT_FALSE(frame().findChildren<QWidget*>("PressNote").isEmpty());
  PressAfter(milliseconds(100), Find<QWidget>(panel, "XPButton6"));
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 2 @3200"));
  PressAfter(milliseconds(700), Find<QWidget>(panel, "XPButton2"));
  EXPECT_TRUE(Sent().value(0).startsWith("买入 开仓"));
}

TEST_F(QuickPresses, OnlyAButtonThatWillOpenPromisesIt) {
  const auto note_after_the_last_lot = [this](PanelKind kind) {
    Open(kBuy, 1);
    EndSeries();
    TOrderPanel& panel = kind == PanelKind::kVexa ? DockToClose("1") : Dock(kind, kRebar);
    TypeOver(panel, "XPEditVol", "1");
    for (const int gap : {1000, 500}) {
      PressAfter(milliseconds(gap), Find<QWidget>(panel, "XPButton6"));
    }
    EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 1 @3200"));
    const auto* note = frame().findChild<EToolTip*>("PressNote");
    return note ? note->lines().join(" ") : QString();
  };
  EXPECT_EQ(note_after_the_last_lot(PanelKind::kLong), "已无可平，操作未执行");
  EXPECT_EQ(note_after_the_last_lot(PanelKind::kVexa), "已无可平，稍停再按才开仓");
  Set(&TradeSettings::reset_to_open, false);
  EXPECT_EQ(note_after_the_last_lot(PanelKind::kVexa), "已无可平，开仓请先选择“开仓”");
}

TEST_F(QuickPresses, APressThatWaitsForItsQuoteSaysWhyItSendsNothing) {
  TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
  const auto sell = [&](const char* volume, const std::function<void()>& meanwhile) {
    TypeOver(panel, "XPEditVol", volume);
    session().SetQuoteLink(true);
    EndLiveQuotes(kTradeShfe);
    Wait(milliseconds(1000));
    Click(Find<QWidget>(panel, "XPButton6"));
    meanwhile();
    Market(kRebar, 3200);
    DrainEvents();
    return Sent();
  };
  Open(kBuy, 2);
  EXPECT_THAT(sell("2", [&] { CloseElsewhere(2); }), IsEmpty());
  const auto* note = frame().findChild<EToolTip*>("PressNote");
  ASSERT_TRUE(note);
  EXPECT_THAT(note->lines(), ElementsAre("已无可平，稍停再按才开仓"));
  TakeBoxes();
  EXPECT_THAT(sell("0", [] {}), IsEmpty());
  EXPECT_THAT(TakeBoxes(), ElementsAre("下单数量不能小于1"));
}

TEST_F(QuickPresses, GoOnClosingThoughTheFirstWaitedForItsQuoteUnderTheUsersHand) {
  const InputClock input_clock;
  Open(kBuy, 10);
  EndSeries();
  TOrderPanel& panel = DockToClose("2");
  session().SetQuoteLink(true);
  EndLiveQuotes(kTradeShfe);
  PressAfter(milliseconds(0), Find<QWidget>(panel, "XPButton6"));
  ClickControl(panel, "XPEditVol");
  Market(kRebar, 3200);
  DrainEvents();
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 2 @3200"));
  EXPECT_TRUE(Find<QAbstractButton>(panel, "XPRadioButton4").isChecked());
}

TEST_F(QuickPresses, ASeriesLastsUntilItsOrderIsAnswered) {
  for (const BrokerMishap mishap : {BrokerMishap::kAnswerLate, BrokerMishap::kIgnore}) {
    Open(kBuy, 1);
    EndSeries();
    auto& sell = Find<QWidget>(Dock(PanelKind::kVexa, kRebar), "XPButton6");
    broker().faults().Add<gateway::InsertOrder>({mishap});
    PressAfter(milliseconds(0), sell);
    PressAfter(milliseconds(3500), sell);
    broker().links().ReleaseAnswers();
    Settle();
    PressAfter(milliseconds(500), sell);
    EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 1 @3200"));
    PassSeconds(12);
    Flatten();
  }
}

TEST_F(QuickPresses, ItsPlaceSaysThatAnOrderHasNoAnswer) {
  auto& buy = Find<QWidget>(Dock(PanelKind::kVexa, kRebar), "XPButton2");
  const auto says_so = [this] { return frame().findChild<QWidget*>("PressNote") != nullptr; };
  broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  PressAfter(milliseconds(0), buy);
  EXPECT_FALSE(says_so());
  EXPECT_TRUE(WaitUntil(says_so, std::chrono::seconds(5)));
  broker().links().ReleaseAnswers();
  Settle();
  EXPECT_TRUE(WaitUntil([&] { return !says_so(); }, std::chrono::seconds(5)));
}

TEST_F(QuickPresses, LotsThatAStopHasClosedAreMissedForASecond) {
  for (const int delay : {100, 500, 900}) {
    Open(kBuy, 1);
    EndSeries();
    auto& sell = Find<QWidget>(Dock(PanelKind::kVexa, kRebar), "XPButton6");
    SetStops(kRebar, PositionDirection::kLong, {{.volume = 1, .stop_price = 3190}});
    Quote(kRebar, 3190);
    Settle();
    ASSERT_EQ(Held(kRebar), 0);
    TakeOrders();
    PressAfter(milliseconds(delay), sell);
    EXPECT_THAT(Sent(), IsEmpty()) << delay;
    EXPECT_FALSE(frame().findChildren<QWidget*>("PressNote").isEmpty());
    PressAfter(milliseconds(1100), sell);
    EXPECT_THAT(Sent(), testing::SizeIs(1));
    Flatten();
    Market(kRebar, 3200);
  }
}

TEST_F(QuickPresses, ThatAreAllMadeForLotsWhichOthersHaveClosedOpenNothing) {
  const InputClock input_clock;
  for (const auto& [kind, button, on_new_lots] :
       {std::tuple(PanelKind::kVexa, "XPButton6", QStringList("卖出 平仓 1 @3200")),
        {PanelKind::kTriple, "XPButtonSell", {}}}) {
    SCOPED_TRACE(OrderPanelCaption(kind).toStdString());
    Open(kBuy, 10);
    EndSeries();
    TOrderPanel& panel = Dock(kind, kRebar);
    TypeOver(panel, "XPEditVol", "10");
    CloseElsewhere(10);
    auto& sell = Find<QWidget>(panel, button);
    for (int press = 0; press < 8; ++press) PressAfter(milliseconds(400), sell);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_TRUE(HasNote());
    Open(kBuy, 1);
    PressAfter(milliseconds(400), sell);
    EXPECT_EQ(Sent(), on_new_lots) << "锁仓 closes none";
    Flatten();
    PressAfter(milliseconds(1100), sell);
    EXPECT_THAT(Sent(), ElementsAre("卖出 开仓 10 @3200"));
    Flatten();
  }
}

TEST_F(QuickPresses, OpenNothingForASecondOnceAStopHasClosedTheRestOfTheirPosition) {
  const InputClock input_clock;
  Open(kBuy, 5);
  EndSeries();
  auto& sell = Find<QWidget>(Dock(PanelKind::kVexa, kRebar), "XPButton6");
  SetStops(kRebar, PositionDirection::kLong, {{.volume = 4, .stop_price = 3190}});
  PressAfter(milliseconds(0), sell);
  Wait(milliseconds(1500));
  Quote(kRebar, 3190);
  Settle();
  ASSERT_EQ(Held(kRebar), 0);
  TakeOrders();
  for (const int gap : {500, 800, 800}) PressAfter(milliseconds(gap), sell);
  EXPECT_THAT(Sent(), IsEmpty());
  PressAfter(milliseconds(1100), sell);
  EXPECT_THAT(Sent(), testing::SizeIs(1));
}

TEST_F(QuickPresses, TheOtherButtonActsAtOnce) {
  Open(kBuy, 1);
  EndSeries();
  TOrderPanel& panel = Dock(PanelKind::kTriple, kRebar);
  PressAfter(milliseconds(0), Find<QWidget>(panel, "XPButtonClose"));
  PressAfter(milliseconds(500), Find<QWidget>(panel, "XPButtonSell"));
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 1 @3200", "卖出 开仓 1 @3200"));
  Flatten();

  TOrderPanel& vexa = Dock(PanelKind::kVexa, kRebar);
  for (int press = 0; press < 6; ++press) {
    PressAfter(milliseconds(280), Find<QWidget>(vexa, press % 2 == 0 ? "XPButton2" : "XPButton6"));
  }
  EXPECT_EQ(Sent().size(), 6);
  EXPECT_EQ(Net(), 0);
}

TEST_F(QuickPresses, TurnAPanelOfTheUsersToOpeningOnceTheyFindNothingToClose) {
  const InputClock input_clock;
  Open(kBuy, 2);
  EndSeries();
  TOrderPanel& panel = DockToClose("2");
  auto& sell = Find<QWidget>(panel, "XPButton6");
  PressAfter(milliseconds(0), sell);
  ClickControl(panel, "XPEditVol");
  Sent();
  for (const int gap : {1500, 500}) {
    PressAfter(milliseconds(gap), sell);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_TRUE(HasNote());
    EXPECT_TRUE(Find<QAbstractButton>(panel, "XPRadioButton3").isChecked());
  }
  PressAfter(milliseconds(1100), sell);
  EXPECT_THAT(Sent(), ElementsAre("卖出 开仓 2 @3200"));
}

TEST_F(QuickPresses, CloseWhatIsLeftOfAPositionThatAPanelHasClosedInParts) {
  const InputClock input_clock;
  Open(kBuy, 3);
  EndSeries();
  TOrderPanel& panel = DockToClose("2");
  for (const char* order : {"卖出 平仓 2 @3200", "卖出 平仓 1 @3200"}) {
    PressAfter(milliseconds(0), Find<QWidget>(panel, "XPButton6"));
    EXPECT_THAT(Sent(), ElementsAre(order));
    ClickControl(panel, "XPEditVol");
    Wait(milliseconds(5000));
  }
}

// With lots on the other side, which the third button must not take for them.
TEST_F(QuickPresses, OfTheTriplePanelAreOnlyForThePreparedPosition) {
  const InputClock input_clock;
  for (const bool is_locked : {true, false}) {
    SCOPED_TRACE(is_locked);
    Open(kBuy, 10);
    if (is_locked) Open(kSell, 10);
    EndSeries();
    TOrderPanel& panel = Dock(PanelKind::kTriple, kRebar);
    PrepareClose(10);
    TypeOver(panel, "XPEditPrice", "3250");
    auto& close = Find<QWidget>(panel, "XPButtonClose");
    PressAfter(milliseconds(0), close);
    EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 10 @3250"));
    TypeOver(panel, "XPEditPrice", "3240");
    PressAfter(milliseconds(5000), close);
    EXPECT_THAT(Sent(), IsEmpty()) << "the first one rests";

    account().orders().CancelAllOrders();
    Settle();
    CloseElsewhere(10);
    PressAfter(milliseconds(5000), close);
    EXPECT_THAT(Sent(), IsEmpty());
    for (const char* name : {"XPButtonBuy", "XPButtonSell"}) {
      EXPECT_TRUE(Find<QWidget>(panel, name).isEnabled());
    }
    Flatten();
  }
}

TEST_F(QuickPresses, CloseTheOtherSideOnlyAfterASecond) {
  const InputClock input_clock;
  Open(kBuy, 10);
  Open(kSell, 5);
  EndSeries();
  auto& close = Find<QWidget>(Dock(PanelKind::kTriple, kRebar), "XPButtonClose");
  PrepareClose(10);
  for (const int gap : {0, 400, 800}) PressAfter(milliseconds(gap), close);
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 10 @3200"));
  EXPECT_TRUE(HasNote());
  PressAfter(milliseconds(1100), close);
  EXPECT_THAT(Sent(), ElementsAre("买入 平仓 5 @3201"));
}

TEST_F(QuickPresses, OpenOnceAStopHasClosedThePreparedPosition) {
  TOrderPanel& panel = Dock(PanelKind::kTriple, kRebar);
  Open(kBuy, 10);
  EndSeries();
  PrepareClose(10);
  CloseElsewhere(10);
  PressAfter(milliseconds(2000), Find<QWidget>(panel, "XPButtonBuy"));
  EXPECT_THAT(Sent(), testing::SizeIs(1));
}

TEST_F(QuickPresses, OfAButtonThatWasGreyOpenTheDefaultVolumeOnceItHasBeenOnForAMoment) {
  const InputClock input_clock;
  for (const auto& [kind, button] : {std::pair(PanelKind::kVexa, "XPButton2"),
                                     {PanelKind::kLong, "XPButton2"},
                                     {PanelKind::kTriple, "XPButtonBuy"}}) {
    SCOPED_TRACE(OrderPanelCaption(kind).toStdString());
    Open(kBuy, 10);
    SetStops(kRebar, PositionDirection::kLong, {{.volume = 10, .stop_price = 3190}});
    EndSeries();
    auto& buy = Find<QWidget>(Dock(kind, kRebar), button);
    PrepareClose(10);
    Rest(kBuy, 1, 3100);
    EXPECT_FALSE(buy.isEnabled()) << "another order says nothing about the position";
    Quote(kRebar, 3190);
    Settle();
    ASSERT_EQ(Held(kRebar), 0);
    Sent();
    PressAfter(milliseconds(60), buy);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_TRUE(HasNote());
    PressAfter(milliseconds(250), buy);
    EXPECT_TRUE(Sent().value(0).startsWith("买入 开仓 1 "));
    account().orders().CancelAllOrders();
    Flatten();
    Market(kRebar, 3200);
  }
}

TEST_F(QuickPresses, OpenAgainASecondAfterOthersHaveClosedThePreparedPosition) {
  const InputClock input_clock;
  ASSERT_TRUE(account().contracts().SetProductDefaults({{"rb", {.default_open_volume = 5}}}));
  for (const auto& [kind, button, is_locked] : {std::tuple(PanelKind::kVexa, "XPButton6", false),
                                                {PanelKind::kVexa, "XPButton6", true},
                                                {PanelKind::kClassic, "XPButton2", false},
                                                {PanelKind::kTriple, "XPButtonSell", false}}) {
    SCOPED_TRACE(testing::Message() << OrderPanelCaption(kind).toStdString() << is_locked);
    Open(kBuy, 2);
    if (is_locked) Open(kSell, 3);
    EndSeries();
    auto& sell = Find<QWidget>(Dock(kind, kRebar), button);
    PrepareClose(2);
    CloseElsewhere(2);
    PressAfter(milliseconds(500), sell);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_TRUE(HasNote());
    PressAfter(milliseconds(1100), sell);
    EXPECT_THAT(Sent(), ElementsAre("卖出 开仓 5 @3200"));
    EXPECT_THAT(TakeBoxes(), IsEmpty());
    Flatten();
  }
}

TEST_F(QuickPresses, OpenAtOnceOnceTheUserHasGoneOnSinceThePreparedPositionWent) {
  const InputClock input_clock;
  Open(kBuy, 2);
  EndSeries();
  TOrderPanel& panel = DockToClose("2");
  PrepareClose(2);
  CloseElsewhere(2);
  PressAfter(milliseconds(5000), Find<QWidget>(panel, "XPButton2"));
  EXPECT_THAT(Sent(), ElementsAre("买入 开仓 1 @3201"));
  EndSeries();
  CloseElsewhere(1);
  PressAfter(milliseconds(400), Find<QWidget>(panel, "XPButton6"));
  EXPECT_THAT(Sent(), ElementsAre("卖出 开仓 1 @3200"));
}

TEST_F(QuickPresses, CloseTheSideThatTheUserHasTurnedToThoughThePreparedOneGoes) {
  const InputClock input_clock;
  Open(kBuy, 2);
  Open(kSell, 3);
  EndSeries();
  TOrderPanel& panel = Dock(PanelKind::kClassic, kRebar);
  PrepareClose(2);
  Press(panel, "XPRadioButton1");
  TypeOver(panel, "XPEditVol", "3");
  CloseElsewhere(2);
  PressAfter(milliseconds(500), Find<QWidget>(panel, "XPButton2"));
  EXPECT_THAT(Sent(), ElementsAre("买入 平仓 3 @3201"));
}

TEST_F(QuickPresses, OpenTheTypedVolumeThoughOthersCloseWhatWasPreparedBefore) {
  const InputClock input_clock;
  TEmbeddedOrderPanel embedded(manager(), frame(), Handle::kNone);
  ShowActive(frame());
  for (const bool is_embedded : {true, false}) {
    SCOPED_TRACE(is_embedded);
    Open(kBuy, 2);
    EndSeries();
    TOrderPanel& panel = is_embedded ? embedded : Dock(PanelKind::kLong, kRebar);
    embedded.FollowChart(StockOf(kRebar));
    embedded.setVisible(is_embedded);
    for (const char* label : {"LabelSellClose", "LabelBuyOpen"}) {
      DoubleClick(Find<QWidget>(panel, label));
    }
    TypeOver(panel, "XPEditVol", "3");
    CloseElsewhere(2);
    PressAfter(milliseconds(500), Find<QWidget>(panel, is_embedded ? "XPButtonBuy" : "XPButton2"));
    EXPECT_THAT(Sent(), ElementsAre("买入 开仓 3 @3201"));
    Flatten();
  }
}

TEST_F(QuickPresses, SayFirstThatOthersHaveClosedTheLotsForWhichAVolumeWasTyped) {
  const InputClock input_clock;
  for (const auto& [kind, button] :
       {std::pair(PanelKind::kVexa, "XPButton6"), {PanelKind::kClassic, "XPButton2"}}) {
    SCOPED_TRACE(OrderPanelCaption(kind).toStdString());
    Open(kBuy, 20);
    EndSeries();
    TOrderPanel& panel = Dock(kind, kRebar);
    PrepareClose(20);
    TypeOver(panel, "XPEditVol", "1");
    CloseElsewhere(20);
    QTest::keyClicks(&Find<QWidget>(panel, "XPEditVol"), "2");
    EXPECT_EQ(ControlText(panel, "XPEditVol"), "12");
    for (const int gap : {1500, 100}) {
      PressAfter(milliseconds(gap), Find<QWidget>(panel, button));
      EXPECT_THAT(Sent(), IsEmpty()) << gap;
      EXPECT_TRUE(HasNote());
    }
    PressAfter(milliseconds(1100), Find<QWidget>(panel, button));
    EXPECT_THAT(Sent().value(0).toStdString(), testing::HasSubstr("开仓 12 "));
    EXPECT_THAT(TakeBoxes(), IsEmpty());
    Flatten();
  }
}

TEST_F(QuickPresses, SayFirstThatOthersHaveClosedTheLotsForWhichAPriceWasTyped) {
  const InputClock input_clock;
  for (const auto& [kind, field, button] :
       {std::tuple(PanelKind::kVexa, "XPEditPrice", "XPButton6"),
        {PanelKind::kClassic, "XPPriceEdit1", "XPButton2"},
        {PanelKind::kTriple, "XPEditPrice", "XPButtonSell"}}) {
    SCOPED_TRACE(OrderPanelCaption(kind).toStdString());
    Open(kBuy, 2);
    EndSeries();
    TOrderPanel& panel = Dock(kind, kRebar);
    PrepareClose(2);
    TypeOver(panel, field, "3250");
    CloseElsewhere(2);
    PressAfter(milliseconds(1500), Find<QWidget>(panel, button));
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_TRUE(HasNote());
    PressAfter(milliseconds(1100), Find<QWidget>(panel, button));
    EXPECT_THAT(Sent(), ElementsAre("卖出 开仓 1 @3250"));
    Flatten();
  }
}

// As the other kinds do, whose prices follow the quotes.
TEST_F(QuickPresses, OpenAtThePriceOfTheMomentOnceTheClassicPanelHasTurnedUnlessOneWasTyped) {
  const InputClock input_clock;
  for (const auto& [typed, order] :
       {std::pair("", "卖出 开仓 1 @3100"), {"3250", "卖出 开仓 1 @3250"}}) {
    SCOPED_TRACE(typed);
    Open(kBuy, 1);
    TOrderPanel& panel = Dock(PanelKind::kClassic, kRebar);
    auto& sell = Find<QWidget>(panel, "XPButton2");
    Market(kRebar, 3200);
    PrepareClose(1);
    if (*typed) TypeOver(panel, "XPPriceEdit1", typed);
    Market(kRebar, 3100);
    CloseElsewhere(1);
    EndSeries();
    PressAfter(milliseconds(1500), sell);
    EXPECT_THAT(Sent(), IsEmpty());
    PressAfter(milliseconds(1100), sell);
    EXPECT_THAT(Sent(), ElementsAre(order));
    Flatten();
    Market(kRebar, 3200);
  }
}

TEST_F(QuickPresses, CloseTheOtherSideOnAPanelThatStaysAtClosingOnceThePreparedOneHasGone) {
  const InputClock input_clock;
  Set(&TradeSettings::reset_to_open, false);
  Open(kBuy, 2);
  Open(kSell, 3);
  EndSeries();
  TOrderPanel& panel = DockToClose("1");
  PrepareClose(2);
  CloseElsewhere(2);
  PressAfter(milliseconds(500), Find<QWidget>(panel, "XPButton2"));
  EXPECT_THAT(Sent(), ElementsAre("买入 平仓 3 @3201"));
}

TEST_F(QuickPresses, OnTheLadderBuyWhereTheRowLayThoughOthersCloseThePreparedLots) {
  const InputClock input_clock;
  LadderGrid& grid = LadderOf(Float(PanelKind::kMouse, kRebar));
  for (const char* typed : {"", "3"}) {
    Open(kBuy, 2);
    EndSeries();
    PrepareClose(2);
    if (*typed) TypeOver(*grid.window(), "XPEditVol", typed);
    grid.ScrollToPrice(3150);
    const QPoint spot = LadderSpot(grid, kLadderBids, 3150);
    CloseElsewhere(2);
    EndSeries();
    DoubleClick(grid, spot);
    EXPECT_THAT(Sent(), ElementsAre(*typed ? "买入 开仓 3 @3150" : "买入 开仓 1 @3150"));
  }
}

TEST_F(QuickPresses, OpenWhatTheUserHasChosenThoughThePositionGoesThatWasPreparedBefore) {
  const InputClock input_clock;
  Open(kBuy, 10);
  EndSeries();
  TOrderPanel& panel = DockToClose("1");
  PrepareClose(10);
  Press(panel, "XPRadioButton3");
  TypeOver(panel, "XPEditVol", "3");
  CloseElsewhere(10);
  PressAfter(milliseconds(50), Find<QWidget>(panel, "XPButton6"));
  EXPECT_THAT(Sent(), ElementsAre("卖出 开仓 3 @3200"));
}

TEST_F(QuickPresses, OfTheTriplePanelOpenMoreOfWhatIsHeldThoughTheOtherSideGoes) {
  const InputClock input_clock;
  for (const int shorts : {2, 0}) {
    SCOPED_TRACE(shorts);
    Open(kBuy, 1);
    if (shorts > 0) Open(kSell, shorts);
    EndSeries();
    auto& sell = Find<QWidget>(Dock(PanelKind::kTriple, kRebar), "XPButtonSell");
    CloseElsewhere(1);
    PressAfter(milliseconds(50), sell);
    EXPECT_EQ(Sent().size(), shorts > 0 ? 1 : 0) << "one that locks is aimed at the lots";
    Flatten();
  }
}

TEST_F(QuickPresses, OfTheTriplePanelLockTheRestOrAddTheDefaultOnceThePreparedSideHasGone) {
  const InputClock input_clock;
  for (const auto& [button, lots] : {std::pair("XPButtonBuy", 3), {"XPButtonSell", 1}}) {
    SCOPED_TRACE(button);
    Open(kBuy, 5);
    Open(kSell, 3);
    EndSeries();
    auto& opening = Find<QWidget>(Dock(PanelKind::kTriple, kRebar), button);
    PrepareClose(5);
    EXPECT_FALSE(opening.isEnabled());
    CloseElsewhere(5);
    PressAfter(milliseconds(8000), opening);
    ASSERT_THAT(Sent(), testing::SizeIs(1));
    EXPECT_EQ(Held(kRebar) + Held(kRebar, PositionDirection::kShort), 3 + lots);
    Flatten();
  }
}

TEST_F(QuickPresses, OfTheTriplePanelAreToldThatAnotherCloseHoldsThePreparedLotsAndOpenThen) {
  const InputClock input_clock;
  Open(kBuy, 10);
  EndSeries();
  TOrderPanel& panel = Dock(PanelKind::kTriple, kRebar);
  PrepareClose(10);
  Rest(kSell, 10, 3300, OffsetFlag::kClose);
  PressAfter(milliseconds(2000), Find<QWidget>(panel, "XPButtonClose"));
  EXPECT_TRUE(HasNote());
  PressAfter(milliseconds(500), Find<QWidget>(panel, "XPButtonBuy"));
  EXPECT_THAT(Sent(), ElementsAre("买入 开仓 1 @3201"));
}

TEST_F(QuickPresses, CloseNothingElseOnceOthersHaveClosedThePreparedPosition) {
  const InputClock input_clock;
  for (const bool waits : {false, true}) {
    SCOPED_TRACE(waits ? "while the press waits for its quote" : "before the press");
    LogInWithHedgedLots();
    if (!waits) Open(kBuy, 5);
    EndSeries();
    auto& close = Find<QWidget>(Dock(PanelKind::kTriple, kRebar), "XPButtonClose");
    PrepareClose(10, HedgeFlag::kHedge);
    if (waits) EndLiveQuote(StockOf(kRebar));
    if (waits) PressAfter(milliseconds(0), close);
    CloseElsewhere(10, HedgeFlag::kHedge);
    Book(kRebar, 3200, 3200, 3201);
    QTest::qWait(1);
    if (!waits) PressAfter(milliseconds(2000), close);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_TRUE(HasNote());
    Flatten();
  }
}

TEST_F(QuickPresses, CloseWhatOthersHaveLeftAlsoAfterARefusal) {
  const InputClock input_clock;
  for (const auto& [kind, button] : {std::pair(PanelKind::kVexa, "XPButton6"),
                                     {PanelKind::kClassic, "XPButton2"},
                                     {PanelKind::kLong, "XPButton6"},
                                     {PanelKind::kTriple, "XPButtonClose"}}) {
    for (const bool is_refused : {false, true}) {
      SCOPED_TRACE(testing::Message() << OrderPanelCaption(kind).toStdString() << is_refused);
      Open(kBuy, 10);
      EndSeries();
      auto& close = Find<QWidget>(Dock(kind, kRebar), button);
      PrepareClose(10);
      if (is_refused) {
        broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kRefuse});
        PressAfter(milliseconds(0), close);
      }
      CloseElsewhere(4);
      PressAfter(milliseconds(4000), close);
      EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 6 @3200"));
      Flatten();
    }
  }
}

TEST_F(QuickPresses, CloseNothingElseRightAfterTheyWereToldThatThePreparedPositionHasGone) {
  const InputClock input_clock;
  LogInWithHedgedLots();
  Open(kBuy, 5);
  EndSeries();
  auto& sell = Find<QWidget>(Dock(PanelKind::kVexa, kRebar), "XPButton6");
  PrepareClose(10, HedgeFlag::kHedge);
  CloseElsewhere(10, HedgeFlag::kHedge);
  for (const int gap : {2000, 600}) PressAfter(milliseconds(gap), sell);
  EXPECT_THAT(Sent(), IsEmpty());
  EXPECT_TRUE(HasNote());
  PressAfter(milliseconds(1100), sell);
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 1 @3200"));
}

TEST_F(QuickPresses, ThatFindNothingToCloseAreToldOfLotsWithAnotherHedgeFlag) {
  LogInWithHedgedLots();
  EndSeries();
  TOrderPanel& form = Dock(PanelKind::kClassic, kRebar);
  Press(form, "XPRadioButton2");
  Press(form, "XPRadioButton4");
  for (TOrderPanel* panel : {&form, &Dock(PanelKind::kLong, kRebar)}) {
    const char* close = panel == &form ? "XPButton2" : "XPButton6";
    PressAfter(milliseconds(0), Find<QWidget>(*panel, close));
    const auto* note = frame().findChild<EToolTip*>("PressNote");
    ASSERT_TRUE(note);
    EXPECT_EQ(note->lines().join(" "), "持有保值多仓10手，平仓请双击该持仓");
  }
  EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(QuickPresses, OpenWithTheHedgeFlagThatShowsAndNothingBehindACloseOfIt) {
  const InputClock input_clock;
  LogInWithHedgedLots();
  EndSeries();
  TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
  auto& buy = Find<QWidget>(panel, "XPButton2");
  panel.PointAt({GbkView(kRebar), PositionDirection::kLong, HedgeFlag::kHedge});
  EXPECT_EQ(ControlText(panel, "XPComboBox2"), "保值");
  PressAfter(milliseconds(0), buy);
  EXPECT_THAT(Sent(), ElementsAre("买入 开仓 1 @3201 保值"));
  EndSeries();

  PrepareClose(11, HedgeFlag::kHedge);
  for (int press = 0; press < 3; ++press) {
    PressAfter(milliseconds(800), Find<QWidget>(panel, "XPButton6"));
  }
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 11 @3200 保值"));
  EndSeries();
  EXPECT_EQ(ControlText(panel, "XPComboBox2"), "投机");
  PressAfter(milliseconds(0), buy);
  EXPECT_THAT(Sent(), ElementsAre("买入 开仓 1 @3201"));
}

TEST_F(QuickPresses, OfAPanelThatHasTurnedHedgedLotsCloseTheNewOnes) {
  const InputClock input_clock;
  LogInWithHedgedLots();
  EndSeries();
  TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
  panel.PointAt({GbkView(kRebar), PositionDirection::kLong, HedgeFlag::kHedge});
  TypeOver(panel, "XPEditVol", "13");
  PressAfter(milliseconds(0), Find<QWidget>(panel, "XPButton6"));
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 10 @3200 保值", "卖出 开仓 3 @3200 保值"));
  EndSeries();
  TypeOver(panel, "XPEditVol", "3");
  PressAfter(milliseconds(2000), Find<QWidget>(panel, "XPButton2"));
  EXPECT_THAT(Sent(), ElementsAre("买入 平仓 3 @3201 保值"));
}

// As of an order that has not filled, which the user cancels to place another.
TEST_F(QuickPresses, KeepAHedgeFlagThatHasComeWithoutLots) {
  TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
  panel.PointAt({GbkView(kRebar), PositionDirection::kLong, HedgeFlag::kHedge});
  Open(kBuy, 5);
  EndSeries();
  PressAfter(milliseconds(0), Find<QWidget>(panel, "XPButton2"));
  EXPECT_THAT(Sent(), ElementsAre("买入 开仓 1 @3201 保值"));
}

TEST_F(QuickPresses, CloseTheOtherLotsOnceTheMarkedHedgedOnesHaveGone) {
  const InputClock input_clock;
  for (const bool by_panel : {false, true}) {
    SCOPED_TRACE(by_panel ? "closed by the panel" : "closed by a stop");
    LogInWithHedgedLots();
    Open(kBuy, 5);
    EndSeries();
    TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
    auto& sell = Find<QWidget>(panel, "XPButton6");
    panel.MarkPosition({GbkView(kRebar), PositionDirection::kLong, HedgeFlag::kHedge});
    TypeOver(panel, "XPEditVol", "10");
    by_panel ? PressAfter(milliseconds(0), sell) : CloseElsewhere(10, HedgeFlag::kHedge);
    EndSeries();
    TakeOrders();
    PressAfter(milliseconds(4000), sell);
    EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 5 @3200"));
    Flatten();
  }
}

TEST_F(QuickPresses, OfTheChartsPanelOpenNothingRightAfterItHasClosedAll) {
  const InputClock input_clock;
  TEmbeddedOrderPanel panel(manager(), frame(), Handle::kNone);
  ShowActive(frame());
  panel.FollowChart(StockOf(kRebar));
  panel.show();
  Open(kBuy, 2);
  Open(kSell, 1);
  EndSeries();
  PressAfter(milliseconds(0), Find<QWidget>(panel, "XPButtonAllClose"));
  EXPECT_EQ(Sent().size(), 2);
  for (const char* button : {"XPButtonSell", "XPButtonBuy"}) {
    PressAfter(milliseconds(600), Find<QWidget>(panel, button));
    EXPECT_THAT(Sent(), IsEmpty()) << button;
    EXPECT_TRUE(HasNote());
  }
  PressAfter(milliseconds(1100), Find<QWidget>(panel, "XPButtonBuy"));
  EXPECT_THAT(Sent(), ElementsAre("买入 开仓 1 @3201"));
}

TEST_F(QuickPresses, OfAFormThatClosesTheWrongSideAreToldTheRightOne) {
  const InputClock input_clock;
  Open(kSell, 2);
  EndSeries();
  TOrderPanel& panel = Dock(PanelKind::kClassic, kRebar);
  for (const char* choice : {"XPRadioButton4", "XPRadioButton2"}) Press(panel, choice);
  PressAfter(milliseconds(0), Find<QWidget>(panel, "XPButton2"));
  const auto* note = frame().findChild<EToolTip*>("PressNote");
  ASSERT_TRUE(note);
  EXPECT_THAT(note->lines(), ElementsAre("持有空仓2手，平仓请选“买入”"));
}

TEST_F(QuickPresses, LeaveAFloatingPanelReadyForTheNextCode) {
  const InputClock input_clock;
  Open(kBuy, 1);
  EndSeries();
  TOrderPanel& panel = Float(PanelKind::kTriple, kRebar);
  PressAfter(milliseconds(0), Find<QWidget>(panel, "XPButtonClose"));
  for (const Qt::Key key : {Qt::Key_M, Qt::Key_2, Qt::Key_6, Qt::Key_0, Qt::Key_5}) PressKey(key);
  EXPECT_EQ(ControlText(panel, "XPComboBox1").toLower(), kMeal);
}

TEST_F(QuickPresses, OpenNothingWhileACloseRestsWhosePriceTheUserChanges) {
  const InputClock input_clock;
  Open(kBuy, 10);
  EndSeries();
  TOrderPanel& panel = DockToClose("10");
  for (const char* price : {"3250", "3240"}) {
    TypeOver(panel, "XPEditPrice", price);
    PressAfter(milliseconds(1000), Find<QWidget>(panel, "XPButton6"));
  }
  for (const QString& order : Sent()) EXPECT_THAT(order.toStdString(), testing::HasSubstr("平仓"));
}

TEST_F(QuickPresses, GoOnClosingThatPositionAfterAnInputInThePanel) {
  const InputClock input_clock;
  LogInWithHedgedLots();
  Open(kBuy, 10);
  Open(kSell, 10);
  for (const auto& [kind, button, hedge] :
       {std::tuple(PanelKind::kVexa, "XPButton6", HedgeFlag::kHedge),
        {PanelKind::kTriple, "XPButtonClose", HedgeFlag::kSpeculation}}) {
    EndSeries();
    TOrderPanel& panel = Dock(kind, kRebar);
    PrepareClose(10, hedge);
    for (const char* volume : {"2", "3"}) {
      TypeOver(panel, "XPEditVol", volume);
      PressAfter(milliseconds(500), Find<QWidget>(panel, button));
    }
    const char* flag = hedge == HedgeFlag::kHedge ? " 保值" : "";
    EXPECT_EQ(Sent(), QStringList({QString("卖出 平仓 2 @3200") + flag,
                                   QString("卖出 平仓 3 @3200") + flag}));
  }
}

TEST_F(QuickPresses, ByAKeyNeedTheTabKeyUntilTheUserClicksOrTypesSomethingElse) {
  const InputClock input_clock;
  for (const bool asks : {false, true}) {
    SCOPED_TRACE(asks);
    Set(&TradeSettings::express_order, !asks);
    EndSeries();
    auto& sell = Find<QWidget>(Dock(PanelKind::kTriple, kRebar), "XPButtonSell");
    sell.setFocus();
    PressKey(Qt::Key_Return);
    EXPECT_TRUE(HasNote());
    PressAfter(milliseconds(0), sell);
    EXPECT_TRUE(sell.hasFocus());
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Space}) {
      PressKey(key);
      EXPECT_TRUE(HasNote());
    }
    for (const Qt::Key key : {Qt::Key_Left, Qt::Key_Return}) PressKey(key);
    PressAfter(milliseconds(500), sell);
    EXPECT_THAT(Sent(), testing::SizeIs(2));
    for (const Qt::Key other : {Qt::Key_Shift, Qt::Key_F1}) {
      for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Backtab, Qt::Key_Return}) PressKey(key);
      EXPECT_THAT(Sent(), testing::SizeIs(1));
      for (const Qt::Key key : {other, Qt::Key_Return}) PressKey(key);
      EXPECT_THAT(Sent(), testing::SizeIs(other == Qt::Key_Shift ? 1 : 0));
    }
    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Backtab}) PressKey(key);
    QuestionTakenBack taken_back(sell);
    QApplication::sendEvent(&sell, &taken_back);
    PressKey(Qt::Key_Return);
    EXPECT_THAT(Sent(), IsEmpty());
    ClickControl(*sell.window(), "XPButton4");
    for (const Qt::Key key : {Qt::Key_Up, Qt::Key_Return}) PressKey(key);
    EXPECT_THAT(Sent(), IsEmpty());
    Flatten();
  }
}

TEST_F(QuickPresses, AreForAnotherContractOnceItHasBeenThereForAMoment) {
  Market(kMeal, 3000);
  TEmbeddedOrderPanel embedded(manager(), frame(), Handle::kNone);
  ShowActive(frame());
  for (const auto& [kind, button, pause] :
       {std::tuple(PanelKind::kVexa, "XPButton6", milliseconds(0)),
        {PanelKind::kVexa, "XPButton6", milliseconds(5000)},
        {PanelKind::kTriple, "XPButtonClose", milliseconds(5000)},
        {PanelKind::kEmbedded, "XPButtonSell", milliseconds(0)},
        {PanelKind::kEmbedded, "XPButtonAllClose", milliseconds(0)},
        {PanelKind::kEmbedded, "XPButtonAllClose", milliseconds(5000)}}) {
    SCOPED_TRACE(testing::Message() << button << " after " << pause.count());
    const bool is_embedded = kind == PanelKind::kEmbedded;
    ASSERT_NE(Order(kMeal, kBuy, OffsetFlag::kOpen, 1), 0);
    Open(kBuy, 1);
    EndSeries();
    TOrderPanel& panel = is_embedded ? embedded : Dock(kind, kRebar);
    embedded.FollowChart(StockOf(kRebar));
    embedded.setVisible(is_embedded);
    auto& sell = Find<QWidget>(panel, button);
    PressAfter(TimeToSee::kLength, sell);
    EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 1 @3200"));
    Wait(pause);
    Choose(kMeal);
    embedded.FollowChart(StockOf(kMeal));
    PressAfter(milliseconds(200), sell);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_TRUE(HasNote());
    PressAfter(milliseconds(100), sell);
    EXPECT_THAT(Sent(), ElementsAre("m2605 卖出 平仓 1 @3000"));
    panel.hide();
  }
}

TEST_F(QuickPresses, StayForClosingWhileAnotherChartsPanelIsPressed) {
  const InputClock input_clock;
  Market(kMeal, 3000);
  ASSERT_NE(Order(kMeal, kBuy, OffsetFlag::kOpen, 1), 0);
  Open(kBuy, 1);
  EndSeries();
  TEmbeddedOrderPanel one(manager(), frame(), Handle::kNone);
  TEmbeddedOrderPanel other(manager(), frame(), Handle::kNone);
  ShowActive(frame());
  one.FollowChart(StockOf(kRebar));
  other.FollowChart(StockOf(kMeal));
  other.move(0, one.height());
  for (TOrderPanel* panel : {&one, &other, &one}) {
    panel->show();
    PressAfter(milliseconds(500), Find<QWidget>(*panel, "XPButtonSell"));
  }
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 1 @3200", "m2605 卖出 平仓 1 @3000"));
  EXPECT_TRUE(HasNote());
}

TEST_F(QuickPresses, OutliveASessionThatEndsUnderTheirSecondQuestion) {
  Set(&TradeSettings::express_order, false);
  Open(kBuy, 1);
  Open(kSell, 1);
  TEmbeddedOrderPanel panel(manager(), frame(), Handle::kNone);
  panel.FollowChart(StockOf(kRebar));
  ShowActive(frame());
  panel.show();
  EndSeries();
  int questions = 0;
  OnBox([&](const Prompt& prompt) {
    if (++questions == 2) session().Close();
    return AgreeTo(prompt);
  });
  ClickControl(panel, "XPButtonAllClose");
  EXPECT_EQ(questions, 2);
  QTest::qWait(600);  // Until the button would say that there is no answer yet.
  EXPECT_FALSE(HasNote());
}

TEST_F(QuickPresses, LotsThatGoUnderAQuestionAreLeftOut) {
  Set(&TradeSettings::express_order, false);
  for (const auto& [gone, orders] : {std::pair(1, QStringList{"卖出 平仓 2 @3200"}), {3, {}}}) {
    Open(kBuy, 3);
    EndSeries();
    TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
    TypeOver(panel, "XPEditVol", "3");
    UnderNextBox([&, lots = gone] {
      Order(kRebar, kSell, OffsetFlag::kClose, lots);
      TakeOrders();
    });
    Click(Find<QWidget>(panel, "XPButton6"));
    EXPECT_EQ(Sent(), orders);
    EXPECT_EQ(TakeBoxes().size(), orders.isEmpty() ? 2 : 1);
    Flatten();
  }
}

TEST_F(QuickPresses, AreOneSeriesAlsoIfTheOrderWaitsForItsQuote) {
  const auto quote_comes = [this] {
    Book(kRebar, 3200, 3200, 3201);
    QTest::qWait(1);
    Settle();
  };
  for (const auto& [longs, volume, left] : {std::tuple(1, "1", 0), {3, "5", -2}}) {
    for (const bool comes_between : {false, true}) {
      SCOPED_TRACE(testing::Message() << volume << (comes_between ? ", between" : ", after both"));
      Open(kBuy, longs);
      TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
      TypeOver(panel, "XPEditVol", volume);
      EndSeries();
      EndLiveQuote(StockOf(kRebar));
      auto& sell = Find<QWidget>(panel, "XPButton6");
      PressAfter(milliseconds(0), sell);
      EXPECT_THAT(Sent(), IsEmpty());
      if (comes_between) quote_comes();
      PressAfter(milliseconds(comes_between ? 600 : 200), sell);
      if (!comes_between) quote_comes();
      EXPECT_EQ(Net(), left);
      Flatten();
    }
  }
}

TEST_F(QuickPresses, ADoubleClickAsksOnceAlsoIfTheOrderWaitsForItsQuote) {
  Set(&TradeSettings::express_order, false);
  TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
  EndSeries();
  EndLiveQuote(StockOf(kRebar));
  for (const char* button : {"XPButton2", "XPButton2", "XPButton6"}) {
    PressAfter(milliseconds(100), Find<QWidget>(panel, button));
  }
  Book(kRebar, 3200, 3200, 3201);
  QTest::qWait(1);
  Settle();
  EXPECT_THAT(TakeBoxes(), testing::SizeIs(2)) << "one for each side";
  EXPECT_THAT(Sent(), testing::SizeIs(2));
}

TEST_F(QuickPresses, TheRestOfADoubleClickThatHasTakenTheQuestionBackAsksNothing) {
  Set(&TradeSettings::express_order, false);
  auto& buy = Find<QWidget>(Dock(PanelKind::kVexa, kRebar), "XPButton2");
  PressAfter(milliseconds(0), buy);
  EXPECT_THAT(TakeBoxes(), testing::SizeIs(1));
  QuestionTakenBack taken_back(buy);
  QApplication::sendEvent(&buy, &taken_back);
  PressAgain(buy);
  EXPECT_THAT(TakeBoxes(), IsEmpty());
}

TEST_F(QuickPresses, NoRepeatedCloseGoesAtAnOldPriceUnasked) {
  Open(kBuy, 3);
  TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
  TypeOver(panel, "XPEditVol", "3");
  EndSeries();
  EndLiveQuote(StockOf(kRebar));
  OnBox([](const Prompt&) { return Answer::kNo; });
  for (const int gap : {0, 200}) {
    PressAfter(milliseconds(gap), Find<QWidget>(panel, "XPButton6"), false);
  }
  QTest::qWait(1500);
  EXPECT_THAT(TakeBoxes(), testing::Not(IsEmpty()));
  EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(QuickPresses, ACancelOfAllReachesAnOrderThatWaitsForItsQuote) {
  TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
  EndSeries();
  EndLiveQuote(StockOf(kRebar));
  PressAfter(milliseconds(0), Find<QWidget>(panel, "XPButton2"));
  account().orders().CancelAllOrders();
  Book(kRebar, 3200, 3200, 3201);
  QTest::qWait(1);
  EXPECT_THAT(Sent(), IsEmpty());
  EXPECT_THAT(TakeBoxes(), ElementsAre("已撤单，等待行情的委托没有发出。  "));
}

TEST_F(QuickPresses, ACancelOfOrdersAtOnePriceLeavesOneAloneThatWaitsForItsQuote) {
  TOrderPanel& panel = Dock(PanelKind::kVexa, kRebar);
  EndSeries();
  EndLiveQuote(StockOf(kRebar));
  PressAfter(milliseconds(0), Find<QWidget>(panel, "XPButton2"));
  account().orders().CancelOrders(OrderFilter{.instrument_id = GbkView(kRebar), .price = 3300});
  Book(kRebar, 3200, 3200, 3201);
  QTest::qWait(1);
  EXPECT_EQ(Sent().size(), 1);
}

TEST_F(QuickPresses, LastAsLongAsTheButtonIsHeld) {
  Open(kBuy, 1);
  EndSeries();
  auto& sell = Find<QWidget>(Dock(PanelKind::kVexa, kRebar), "XPButton6");
  EndSeries();
  PressMouse(sell);
  Wait(milliseconds(700));
  QTest::qWait(100);
  ReleaseMouse(sell);
  Settle();
  PressAfter(milliseconds(500), sell);
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 1 @3200"));
}

struct ShippedQuickPresses : QuickPresses {
  ShippedQuickPresses() : QuickPresses(TempHome::Content::kShipped) {}
};

TEST_F(ShippedQuickPresses, LotsThatGoUnderTheQuestionAboutAShortageAreLeftOut) {
  Open(kBuy, 3);
  TOrderPanel& panel = Dock(PanelKind::kLong, kRebar);
  TypeOver(panel, "XPEditVol", "5");
  EndSeries();
  OnBox([this](const Prompt&) {
    Order(kRebar, kSell, OffsetFlag::kClose, 1);
    TakeOrders();
    return Answer::kNo;
  });
  Click(Find<QWidget>(panel, "XPButton6"));
  EXPECT_THAT(Sent(), ElementsAre("卖出 平仓 2 @3200"));
}

}  // namespace
}  // namespace vexa
