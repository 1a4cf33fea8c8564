// No old price passes for a live one: in the terminal's first seconds, over slow links, through
// breaks, and after a sleep.
#include <gmock/gmock.h>

#include "orderentry/order_panel_mgr.h"
#include "platform/os/format.h"
#include "platform/os/sleep_watch.h"
#include "quote/grid/table_grid.h"
#include "quote/table/quote_table.h"
#include "shell/frame/frame_timer.h"
#include "shell/link/login_flow.h"
#include "shell/trading/frame_order_panels.h"
#include "support/orderentry/panel_user.h"
#include "support/platform/waiting.h"
#include "support/shell/login_user.h"
#include "support/shell/trade_user.h"
#include "support/sim/stored_quotes.h"
#include "support/sim/trade_home.h"
#include "support/tradegw/relay.h"
#include "support/tradesession/trade_rig.h"
#include "support/ui/user.h"
#include "trend/trend_chart.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

class OldPricesJourney : public testing::Test {
 protected:
  static constexpr char kRebarCode[] = "rb2605";

  OldPricesJourney() {
    PresetTradeSetting("Config", "ExpressOrder", "1");
    WritePublicServers({relay_.host()});
    PointHomeAtBroker(relay_.host());
  }

  // The table stands on 螺纹, which is bid at bid_ and asked one above.
  void SetUp() override {
    ASSERT_TRUE(terminal_.Start());
    ASSERT_TRUE(LogInThroughWindow(terminal_));
    bid_ = terminal_.simulator().WithBroker(
        [](SimBroker& broker) { return broker.Contract(kRebarCode).MarkPrice(); });
    auto& table = dynamic_cast<TReport&>(terminal_.active_view());
    table.LocateStock(StoredStock(sim_stock::kRebar));
    table.OnRowChosen();
    ASSERT_TRUE(terminal_.WaitForStream(sim_stock::kRebar));
    ASSERT_TRUE(TradeAndWait(terminal_, kRebarCode, bid_));
  }

  TOrderPanel& panel() { return *terminal_.frame().order_panels().manager().GetActivePanel(); }
  void Buy() { ClickControl(panel(), "XPButton2"); }
  QString BuyPrice() { return ButtonBand(panel(), "XPButton2"); }
  // The ticks above bid_ at which each has reached the broker.
  std::vector<double> Bought() {
    std::vector<double> ticks;
    for (const OrderRequest& order : InsertsAtBroker(terminal_))
      ticks.push_back(order.price - bid_);
    return ticks;
  }
  bool Buys(size_t count) {
    return WaitUntil([&] { return InsertsAtBroker(terminal_).size() == count; });
  }

  void CutMarketLinks(bool cut = true) {
    for (const Relay::Link link : {Relay::kInfo, Relay::kRealTime}) relay_.Set(link, {.cut = cut});
    ASSERT_TRUE(cut ? WaitUntil([] { return GetDataClientMask() == 0; })
                    : terminal_.WaitForLink(LinkState::kNormal));
  }
  // Nothing streams it, and its price moves on.
  void LeaveRebarFor(const SimStock& other, int ticks) {
    ShowFoundStock(terminal_.page(), StoredStock(other));
    ASSERT_TRUE(terminal_.WaitForStream(sim_stock::kRebar, false));
    terminal_.simulator().WithBroker(
        [&](SimBroker& broker) { TradeWithDeepBook(broker, kRebarCode, bid_ + ticks); });
  }
  void ReturnToRebar() {
    TypeOver(panel(), "XPComboBox1", kRebarCode);
    PressKey(Qt::Key_Return);
    QTest::qWait(TimeToSee::kLength.count());
  }

  Terminal terminal_;
  Relay relay_{terminal_.simulator().host()};
  double bid_ = 0;
};

TEST_F(OldPricesJourney, ALostMarketLinkCostsOneQuestion) {
  FakeClock clock(UtcNow());
  CutMarketLinks();
  Buy();
  ASSERT_TRUE(Buys(1));
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());

  clock.Advance(3s);
  Buy();
  terminal_.prompts().WillAnswer(Answer::kYes);
  Buy();
  ASSERT_TRUE(Buys(2));
  Buy();
  ASSERT_TRUE(Buys(3));
  const auto question = testing::Truly([this](const QString& text) {
    return text.startsWith(Format("行情已断开，%g 是 ", bid_ + 1)) &&
           text.endsWith(" 的价格，是否仍以此价格下单？  ");
  });
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre(question, question));

  CutMarketLinks(false);
  ASSERT_TRUE(TradeAndWait(terminal_, kRebarCode, bid_ + 5));
  Buy();
  ASSERT_TRUE(Buys(4));
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());
  EXPECT_THAT(Bought(), ElementsAre(1, 1, 1, 6));
}

// Counts how often a widget is painted.
class PaintWatch : public QObject {
 public:
  explicit PaintWatch(QWidget& watched) { watched.installEventFilter(this); }
  bool eventFilter(QObject*, QEvent* event) override {
    count += event->type() == QEvent::Paint;
    return false;
  }
  int count = 0;
};

TEST_F(OldPricesJourney, AfterAReconnectNoPriceShowsUntilItHasComeAndAnOrderWaitsForIt) {
  ASSERT_EQ(BuyPrice(), QString::number(bid_ + 1));
  terminal_.frame().timer().Stop();
  PaintWatch table(*terminal_.frame().findChild<TableGrid*>());
  const int connections = relay_.ConnectionCount(Relay::kRealTime);
  relay_.Set(Relay::kRealTime, {.held = true});
  relay_.Break(Relay::kInfo);
  ASSERT_TRUE(WaitUntil([&] {
    terminal_.PassSeconds(1);
    return relay_.ConnectionCount(Relay::kRealTime) > connections;
  }));
  ASSERT_TRUE(WaitUntil([&] { return BuyPrice().isEmpty(); }));
  EXPECT_TRUE(WaitUntil([&] { return table.count > 0; }, 5s));

  terminal_.PassSeconds(1);
  Buy();
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());
  relay_.Set(Relay::kRealTime, {});
  ASSERT_TRUE(Buys(1));
  EXPECT_THAT(Bought(), ElementsAre(1));
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());
}

TEST_F(OldPricesJourney, OnAReturnAnOrderTakesTheNewPriceAndAsksOnlyIfThatDoesNotCome) {
  LeaveRebarFor(sim_stock::kCopper, 20);
  relay_.Set(Relay::kRealTime, {.held = true});
  ReturnToRebar();
  Buy();
  ASSERT_TRUE(WaitUntil([this] { return !terminal_.prompts().shown().empty(); }));
  EXPECT_THAT(terminal_.prompts().TakeTexts(),
              ElementsAre(testing::Truly([this](const QString& text) {
                return text.startsWith(Format("行情尚未更新，%g 是 ", bid_ + 1));
              })));
  relay_.Set(Relay::kRealTime, {});
  // Still on its way, it would pass for the next return's.
  ASSERT_TRUE(WaitUntil([this] { return BuyPrice() == QString::number(bid_ + 21); }));

  LeaveRebarFor(sim_stock::kGold, 30);
  relay_.Set(Relay::kRealTime, {.delay = 300ms});
  ReturnToRebar();
  Buy();
  ASSERT_TRUE(Buys(1));
  EXPECT_THAT(Bought(), ElementsAre(31));
  EXPECT_THAT(terminal_.prompts().TakeTexts(), IsEmpty());
}

TEST_F(OldPricesJourney, AConditionByTheClockWaitsForTheMarketLinkAndItsQuote) {
  FakeClock clock(TestStartTime());
  ConditionOrder order{.instrument_id = GbkView(kRebarCode),
                       .kind = ConditionKind::kAtTime,
                       .price_mode = TaskPriceKind::kOpposite,
                       .volume = 1};
  order.SetTriggerTime(CTime32::FromDateTime(2020, 1, 1, 9, 35, 2));
  ASSERT_TRUE(AccountOf(terminal_).conditions().Add(order));
  terminal_.frame().timer().Stop();
  CutMarketLinks();
  terminal_.simulator().WithBroker(
      [&](SimBroker& broker) { TradeWithDeepBook(broker, kRebarCode, bid_ + 9); });
  for (int second = 0; second < 10; ++second) {
    clock.Advance(1s);
    terminal_.PassSeconds(1);
  }
  EXPECT_THAT(InsertsAtBroker(terminal_), IsEmpty());
  CutMarketLinks(false);
  ASSERT_TRUE(WaitUntil([&] {
    terminal_.PassSeconds(1);
    return !InsertsAtBroker(terminal_).empty();
  }));
  EXPECT_THAT(Bought(), ElementsAre(10));
}

TEST_F(OldPricesJourney, AfterASleepAllLinksAreMadeAnew) {
  std::vector<int> before;
  constexpr Relay::Link kLinks[] = {Relay::kInfo, Relay::kRealTime, Relay::kBroker};
  for (const Relay::Link link : kLinks) before.push_back(relay_.ConnectionCount(link));
  PretendSleep();
  terminal_.PassSeconds(1);
  EXPECT_NE(terminal_.frame().links().state(), LinkState::kNormal);
  for (size_t i = 0; i < before.size(); ++i) {
    EXPECT_TRUE(WaitUntil([&] { return relay_.ConnectionCount(kLinks[i]) > before[i]; }, 10s)) << i;
  }
  EXPECT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
  EXPECT_TRUE(TradeAndWait(terminal_, kRebarCode, bid_ + 3));
}

TEST_F(OldPricesJourney, TheMinutesShowNothingUntilTheyHaveCome) {
  relay_.Set(Relay::kInfo, {.held = true});
  ShowFoundStock(terminal_.page(), StoredStock(sim_stock::kGold));
  ASSERT_TRUE(terminal_.WaitForStream(sim_stock::kGold));
  terminal_.simulator().PushPrice(sim_stock::kGold,
                                  terminal_.simulator().Quote(sim_stock::kGold).last + 2, 1);
  ASSERT_TRUE(WaitUntil([&] { return !!StoreHasQuote(terminal_.simulator(), sim_stock::kGold); }));
  const auto& chart = dynamic_cast<TRendForm&>(terminal_.active_view());
  DrainEvents();
  EXPECT_TRUE(chart.scene().plot().empty());

  relay_.Set(Relay::kInfo, {});
  EXPECT_TRUE(WaitUntil([&] { return !chart.scene().plot().empty(); }));
}

}  // namespace
}  // namespace vexa
