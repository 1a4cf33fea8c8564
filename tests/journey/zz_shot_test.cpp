/*
 * Walks a trading terminal through its pages and saves pictures of it for somebody to look at;
 * nothing compares them. Settings are preset before the start and the broker's holdings are made
 * before the login. Orders, stops and a chart follow, then pictures of the docked window, the
 * floating one and the locked one. All prices are offsets from marks read once at the beginning.
 * The TAG environment variable prefixes the file names, and the value "l" adds two clicks before
 * the login.
 */
#include <QApplication>

#include "journey/trade_window/trade_window_journey.h"
#include "platform/gui/web_view.h"
#include "support/gui/input.h"
#include "support/sim/stored_quotes.h"
#include "support/tradesession/trade_rig.h"
#include "views/panes/view_switching.h"
namespace vexa {
using Shot = TradeWindowJourney;
TEST_F(Shot, All) {
  WithoutWebEngine no;
  Terminal& t = terminal_;
  PresetTradeSetting("UI", "WndHeight", "300");
  PresetTradeSetting("UI", "OrderTag", "0");
  Start();
  t.frame().resize(1366, 768);
  DrainEvents();
  int n = 0;
  QString tag = qEnvironmentVariable("TAG");
  // A plain pause that keeps events running: the condition looks at nothing but the time.
  auto wait = [&](int ms) {
    auto s = TickCount();
    std::ignore = WaitUntil([&] { return TickCount() - s > uint32_t(ms); });
  };
  auto shot = [&](bool whole = false) {
    DrainEvents();
    QWidget& w = whole               ? static_cast<QWidget&>(t.frame())
                 : dock().floating() ? Shown(t, "FloatFrame")
                                     : dock();
    // Tag "l" and n = 3 give l03.png. Saving creates no directory, so /tmp/wshot has to exist.
    w.grab().save(QString("/tmp/wshot/%2%1.png").arg(n++, 2, 10, QChar('0')).arg(tag));
  };
  auto mark = [&](const Gbk& c) {
    return AtBroker([&](SimBroker& b) { return b.Contract(c).MarkPrice(); });
  };
  double rb = mark("rb2605"), cu = mark("cu2604"), m = mark("m2605");
  AtBroker([&](SimBroker& b) {
    b.AddStatement(kTraderAccount, 20260310);
    b.Hold(kTraderAccount, {.code = GbkView("rb2605"), .volume = 6, .open_price = rb - 24});
    b.Hold(kTraderAccount, {.code = GbkView("cu2604"), .volume = 1, .open_price = cu + 130});
    b.Hold(kTraderAccount, {.code = GbkView("m2605"), .volume = 10, .open_price = m - 11});
  });
  if (tag == "l") {
    ClickOn("ToolButton17");
    ClickOn("ToolButton17");
  }
  ASSERT_TRUE(LogInThroughWindow(t));
  // The contract found is dereferenced unchecked, so call this after the login and only with
  // contracts the account knows. The pause gives the broker time to react before the next order.
  auto order = [&](const Gbk& c, TradeDirection d, OffsetFlag o, int v, double p) {
    OrderRequest r{.exchange_id = AccountOf(t).contracts().FindTradableContract(c)->exchange_id,
                   .instrument_id = c.view(),
                   .direction = d,
                   .offset = o,
                   .price = p,
                   .volume = v};
    std::ignore = session().gateway().TradeInsertOrder(r);
    wait(300);
  };
  order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 2, rb + 3);
  order("m2605", TradeDirection::kSell, OffsetFlag::kClose, 5, m + 15);
  order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3, rb - 12);
  // 8 is the six lots held plus the two of the first order; the three bid at rb - 12 are not
  // counted.
  SetPositionStops(AccountOf(t), {GbkView("rb2605")},
                   {{.volume = 8, .stop_price = rb - 40, .take_profit_price = rb + 60}});
  auto attr = DefaultViewAttr(ViewType::kKLine);
  attr.stock = StoredStock(sim_stock::kRebar);
  ShowInViewOfItsType(t.page(), attr);
  wait(2500);
  t.simulator().Trade(300);
  wait(2500);
  t.PassSeconds(1);
  shot(true);
  for (auto p : {TradePage::kOrders, TradePage::kConditions, TradePage::kQuery, TradePage::kHelp,
                 TradePage::kPassword}) {
    ChooseTradePage(t, p);
    shot();
  }
  ChooseTradePage(t, TradePage::kTrade);
  // From here on shot() without an argument grabs the floating frame instead of the dock.
  ClickOn("XPButtonCmdFloat");
  shot(true);
  for (auto p : {TradePage::kPositions, TradePage::kQuery, TradePage::kHelp}) {
    ChooseTradePage(t, p);
    shot();
  }
  ChooseTradePage(t, TradePage::kTrade);
  auto& f = Shown(t, "FloatFrame");
  DragMouse(f, f.rect().bottomRight(), QPoint(10, 10));
  shot();
  ClickOn("XPButtonCmdLock");
  shot();
  TypeText("secret");
  PressKey(Qt::Key_Return);
  session().Close();
  shot();
}
}  // namespace vexa
