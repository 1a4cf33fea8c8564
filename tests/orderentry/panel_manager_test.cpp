// How the panels follow the views, the session and each other.
#include "orderentry/rules/contract_lists.h"
#include "panel_fixture.h"
#include "platform/gui/modal.h"
#include "support/platform/allocations.h"
#include "support/tradesession/hand_session.h"

namespace vexa {
namespace {

using enum PanelKind;
using testing::ElementsAre;
using testing::IsEmpty;

class PanelManager : public PanelFixture {
 protected:
  // Since the last call, as "rb2605 0" for the buy side.
  QStringList TakeQueries() {
    Settle();
    QStringList queries;
    for (const auto& query : broker().Requests<MaxVolumeRequest>()) {
      queries.append(query.instrument_id.ToQString() + ' ' + CodeOf(query.direction));
    }
    broker().requests().clear();
    return queries;
  }

  std::vector<PanelKind> ShownKinds() {
    std::vector<PanelKind> kinds;
    for (const TOrderPanel* panel : manager().panels()) {
      if (panel->isVisible()) kinds.push_back(panel->GetKind());
    }
    return kinds;
  }
};

TEST_F(PanelManager, ABroadcastAsksOnceForEachSideAndSparesAPinnedPanel) {
  Market(kMeal, 3000);
  TOrderPanel& pinned = Float(kTriple, kRebar);
  Press(pinned, "XPButtonLock");
  TOrderPanel& other = Dock(kClassic, kRebar);
  TOrderPanel& active = Dock(kVexa, kRebar);
  TakeQueries();

  Choose(kMeal);
  EXPECT_THAT(TakeQueries(), ElementsAre("m2605 0", "m2605 1"));
  EXPECT_TRUE(ControlText(active, "LabelSellOpen").startsWith("可开<="));
  EXPECT_TRUE(ControlText(other, "Label4").startsWith("可开手数：<= "));
  EXPECT_THAT(manager().GetPanelContracts(),
              ElementsAre(StockOf(kRebar), StockOf(kMeal), StockOf(kMeal)));
  EXPECT_THAT(peers().shown, IsEmpty());

  Q_EMIT peers().InstrumentChosen({});
  EXPECT_EQ(ControlText(active, "XPComboBox1"), "");
  EXPECT_EQ(ControlText(active, "LabelSellOpen"), "");
  EXPECT_EQ(ControlText(pinned, "XPComboBox1"), kRebar);
}

TEST_F(PanelManager, OnlyTheNewestQueryWaitsAndALostOneBlocksNothing) {
  Market(kMeal, 3000);
  Market("cu2604", 70000);
  TOrderPanel& panel = Dock(kVexa, kRebar);
  TakeQueries();
  for (const char* code : {kMeal, kRebar, "cu2604"}) panel.SetContract(Gbk(code), true);
  EXPECT_THAT(TakeQueries(), ElementsAre("m2605 0"));
  manager().OnQueryFinished();
  EXPECT_THAT(TakeQueries(), ElementsAre("cu2604 0", "cu2604 1"));

  // The logout takes this one's reply with it.
  panel.Refresh();
  ASSERT_TRUE(LogIn());
  TakeQueries();
  Choose(kRebar);
  EXPECT_THAT(TakeQueries(), ElementsAre("rb2605 0", "rb2605 1"));
}

// The answer is lost with the link, or the question cannot be sent.
TEST_F(PanelManager, WhatCouldNotBeAskedForWantOfALinkIsAskedOnceItIsBack) {
  TOrderPanel& panel = Dock(kVexa, kRebar);
  for (const bool is_asked_before : {true, false}) {
    SCOPED_TRACE(is_asked_before);
    broker().links().SetStalled(true);
    if (is_asked_before) panel.Refresh();
    broker().links().SetReachable(false);
    broker().links().Drop();
    Settle();
    if (!is_asked_before) panel.Refresh();
    const auto pass_seconds = [this] {
      for (int second = 0; second < 12; ++second) {
        PassSeconds(1);
        manager().OnQueryFinished();
      }
    };
    pass_seconds();
    EXPECT_EQ(ControlText(panel, "LabelBuyOpen"), "");
    broker().links().SetStalled(false);
    broker().links().SetReachable(true);
    pass_seconds();
    EXPECT_TRUE(ControlText(panel, "LabelBuyOpen").startsWith("可开<="));
    EXPECT_TRUE(ControlText(panel, "LabelSellOpen").startsWith("可开<="));
  }
}

TEST_F(PanelManager, WhatCanBeOpenedIsAskedAnewOnceASecondAfterFills) {
  Market(kMeal, 3000);
  TOrderPanel& hidden = Dock(kClassic, kMeal);
  hidden.SetShown(false);
  broker()
      .Account(kTraderAccount)
      .ledger.Deposit(kBaseCurrency, 200'000 - BrokerLedger::kOpeningYuan);
  TOrderPanel& panel = Dock(kVexa, kRebar);
  const auto shown = [&] { return ControlText(panel, "LabelSellOpen").section('=', 1).toInt(); };
  const int before = shown();
  TakeQueries();
  for (int i = 0; i < 3; ++i) Open(kBuy, 5);
  EXPECT_THAT(TakeQueries(), IsEmpty());
  manager().OnQueryFinished();
  EXPECT_THAT(TakeQueries(), ElementsAre("rb2605 0", "rb2605 1"));
  EXPECT_LT(shown(), before);
  EXPECT_GT(shown(), 0);
  manager().OnQueryFinished();
  EXPECT_THAT(TakeQueries(), IsEmpty());

  hidden.SetShown(true);
  EXPECT_THAT(TakeQueries(), ElementsAre("m2605 0", "m2605 1"));
}

TEST_F(PanelManager, AfterFillsEachShownPanelAsksInTurnAndAFailureLeavesNoOldNumber) {
  Market(kMeal, 3000);
  Market("cu2604", 70000);
  broker()
      .Account(kTraderAccount)
      .ledger.Deposit(kBaseCurrency, 500'000 - BrokerLedger::kOpeningYuan);
  const auto pass_seconds = [&] {
    for (int second = 0; second < 6; ++second) {
      Settle();
      manager().OnQueryFinished();
    }
  };
  std::vector<TOrderPanel*> panels;
  for (const char* code : {kRebar, kMeal, "cu2604"}) {
    panels.push_back(&Float(kVexa, code));
    pass_seconds();
  }
  const auto shown = [](TOrderPanel* panel) {
    return ControlText(*panel, "LabelBuyOpen").section('=', 1).toInt();
  };
  std::vector<int> before;
  std::ranges::transform(panels, std::back_inserter(before), shown);
  Open(kBuy, 50);
  pass_seconds();
  for (size_t i = 0; i < panels.size(); ++i) EXPECT_LT(shown(panels[i]), before[i]) << i;

  broker().faults().Add<MaxVolumeRequest>({.text = "柜台繁忙"});
  Open(kBuy, 5);
  pass_seconds();
  EXPECT_EQ(ControlText(*panels[0], "LabelBuyOpen"), "");
}

TEST_F(PanelManager, TheQueryOfAContractWithoutAPriceWaitsForItsQuote) {
  Dock(kVexa, kMeal);
  EXPECT_THAT(TakeQueries(), IsEmpty());
  Market(kMeal, 3000);
  Market(kMeal, 3001);
  EXPECT_THAT(TakeQueries(), ElementsAre("m2605 0", "m2605 1"));
}

TEST_F(PanelManager, AQuoteOnlyMarksThePanel) {
  TOrderPanel& panel = Dock(kVexa, kRebar);
  Float(kMouse, kRebar);
  const STKPTR rebar = StockOf(kRebar);
  StoreQuote(rebar, 3210, 3210, 3211);
  EXPECT_EQ(CountAllocations([&] { manager().DispatchQuote(rebar); }), 0U);
  EXPECT_EQ(ButtonBand(panel, "XPButton2"), "3201");
  manager().ShowMarkedQuotes();
  EXPECT_EQ(ButtonBand(panel, "XPButton2"), "3211");
}

TEST_F(PanelManager, NewDefaultsReachEveryPanelButNothingThatWasTypedOrChosen) {
  const auto set_volume = [this](int lots) {
    EXPECT_TRUE(account().contracts().SetProductDefaults({{"rb", {.default_open_volume = lots}}}));
  };
  set_volume(8);
  TOrderPanel& untouched = Float(kTriple, kRebar);
  TOrderPanel& typed = Float(kVexa, kRebar);
  TypeOver(typed, "XPEditVol", "5");
  TypeOver(typed, "XPEditPrice", "3190");
  Dock(kClassic, kRebar);
  set_volume(2);
  Set(&TradeSettings::default_price, CodeOf(PriceKind::kQueue));
  EXPECT_EQ(ControlText(untouched, "XPEditVol"), "2");
  EXPECT_EQ(ControlText(untouched, "XPEditPrice"), "挂单价");
  EXPECT_EQ(ControlText(typed, "XPEditVol"), "5");
  EXPECT_EQ(ControlText(typed, "XPEditPrice"), "3190");
}

TEST_F(PanelManager, APressWithoutAContractSaysSo) {
  TOrderPanel& panel = Float(kVexa, kRebar);
  TypeOver(panel, "XPComboBox1", "rb");
  Press(panel, "XPButton2");
  EXPECT_NE(panel.findChild<QWidget*>("PressNote"), nullptr);
  EXPECT_THAT(TakeOrders(), IsEmpty());
  EXPECT_EQ(MissingContractText("rb", true), "请先选择合约");
  EXPECT_EQ(MissingContractText("", true), "主连不能交易，请选择具体月份");
}

TEST_F(PanelManager, AFreshListOfPositionsReachesEveryPanel) {
  TOrderPanel& panel = Dock(kLong, kRebar);
  broker().Hold(kTraderAccount, {.code = kRebar, .volume = 4, .open_price = 3150});
  account().refresh().StartByHand();
  Settle();
  EXPECT_EQ(ControlText(panel, "LabelSellClose"), "可平 4");
  Choose(kMeal);
  EXPECT_EQ(ControlText(panel, "LabelSellClose"), "可平 0");
}

TEST_F(PanelManager, AFloatingPanelHandsOptionsToOneLongPanelAndGetsTheNextFutureBack) {
  TOrderPanel& first = Float(kTriple, kRebar);
  Choose(kMealCall);
  Q_EMIT peers().InstrumentChosen({});
  Choose(kMealCall);
  EXPECT_THAT(ShownKinds(), ElementsAre(kLong));
  EXPECT_EQ(ControlText(*manager().GetActivePanel(), "XPComboBox1"), kMealCall);

  Choose(kMeal);
  EXPECT_THAT(ShownKinds(), ElementsAre(kTriple));
  EXPECT_EQ(manager().GetActivePanel(), &first);
  EXPECT_EQ(ControlText(first, "XPComboBox1"), kMeal);
  EXPECT_EQ(peers().expansions, 0);

  Choose(kMealCall);
  manager().GetActivePanel()->close();
  EXPECT_THAT(manager().panels(), IsEmpty());
  EXPECT_EQ(manager().GetActivePanel(), nullptr);
  EXPECT_EQ(peers().expansions, 1);
}

TEST_F(PanelManager, ADockedPanelAsksForTheLongPanelsTabAndBack) {
  TOrderPanel& first = Dock(kVexa, kRebar);
  TOrderPanel* long_panel = manager().CreateDockedPanel(kLong, frame());
  Float(kMouse, kRebar);
  frame_mailbox().On<ShowPanelTab>([&](const ShowPanelTab& tab) {
    tab.panel->TakeOverFrom(tab.panel == &first ? *long_panel : first);
  });
  QWidget table(&frame());
  table.show();
  ShowActive(frame());
  table.setFocus();
  Choose(kMealCall);
  EXPECT_THAT(ShownKinds(), ElementsAre(kLong, kMouse));
  EXPECT_TRUE(table.hasFocus());

  Market(kMeal, 3000);
  TypeOver(*long_panel, "XPComboBox1", kMeal);
  EXPECT_THAT(ShownKinds(), ElementsAre(kLong, kMouse));
  Settle();
  PressKey(Qt::Key_Tab);
  Settle();
  EXPECT_TRUE(ControlText(first, "LabelBuyOpen").startsWith("可开<=")) << "answered before the Tab";
  EXPECT_THAT(ShownKinds(), ElementsAre(kVexa, kMouse));
  TypeText("3");
  EXPECT_EQ(ControlText(first, "XPEditVol"), "3");
  EXPECT_THAT(ShownKinds(), ElementsAre(kVexa, kMouse));

  Set(&TradeSettings::auto_long_order_panel, false);
  Choose(kMealCall);
  EXPECT_THAT(ShownKinds(), ElementsAre(kVexa, kMouse));
}

TEST_F(PanelManager, TheActivePanelIsTheOneLastUsedAndThenAFloatingOne) {
  TOrderPanel& docked = Dock(kVexa, kRebar);
  TOrderPanel& floating = Float(kClassic, kRebar);
  Find<QWidget>(floating, "XPEditVol").setFocus();
  ShowActive(frame());
  ShowActive(floating);
  EXPECT_TRUE(Find<QWidget>(floating, "XPEditVol").hasFocus());
  ShowActive(frame());
  EXPECT_EQ(manager().GetActivePanel(), &floating);
  ClickControl(docked, "XPEditVol");
  EXPECT_EQ(manager().GetActivePanel(), &docked);
  auto& buy = Find<QWidget>(floating, "XPButton2");
  QuestionTakenBack taken_back(buy);
  QApplication::sendEvent(&buy, &taken_back);
  EXPECT_EQ(manager().GetActivePanel(), &floating);
  ClickControl(docked, "XPEditVol");

  Float(kLong, kRebar).close();
  EXPECT_EQ(manager().GetActivePanel(), &floating);
  session().Close();
  EXPECT_THAT(manager().panels(), ElementsAre(&docked));
}

TEST_F(PanelManager, ATypedContractIsSubscribedAndShown) {
  TOrderPanel& panel = Dock(kVexa, kRebar);
  int refreshes = 0;
  frame_mailbox().On(Msg::kRefreshSubscriptions, [&] { ++refreshes; });
  TypeOver(panel, "XPComboBox1", "cu260");
  DrainEvents();
  refreshes = 0;
  TypeText("4");
  DrainEvents();
  EXPECT_EQ(refreshes, 1);
  EXPECT_THAT(peers().followed, ElementsAre("cu2604"));
  EXPECT_THAT(peers().shown, ElementsAre(StockOf("cu2604")));
}

TEST(PanelContracts, OneWithoutAQuoteIsTradedAtATypedPrice) {
  const OptionStore store(TradeMarkets());
  HandSession hand;
  const GbkView later = "GC2704";
  hand.LogIn({{.instrument_id = later, .expiry_date = 20270428, .price_tick = 0.1},
              {.instrument_id = GbkView("GC2604"), .expiry_date = 20260428, .price_tick = 0.1}},
             {});
  ASSERT_TRUE(hand.session().account()->ChangeSetting(&TradeSettings::express_order, true));
  PanelPeers peers;
  QWidget frame;
  OrderPanelMgr manager(hand.session(), peers, &frame);
  TOrderPanel& panel = *manager.CreateFloatingPanel(kVexa, "GC2604");
  ShowActive(panel);
  FakeClock clock(UtcNow());
  manager.BroadcastContract(later);
  clock.Advance(TimeToSee::kLength);
  TypeOver(panel, "XPEditPrice", "2010.5");
  Press(panel, "XPButton2");
  EXPECT_THAT(DescribeOrders(hand.inserts), ElementsAre("GC2704 买入 开仓 1 @2010.5"));
}

}  // namespace
}  // namespace vexa
