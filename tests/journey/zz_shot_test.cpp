#include <QApplication>

#include "platform/gui/web_view.h"
#include "support/platform/waiting.h"
#include "support/shell/trade_user.h"
#include "support/tradesession/trade_rig.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "tradewindow/login/verification_code.h"
namespace vexa {
TEST(Shot, All) {
  WithoutWebEngine no;
  Terminal t;
  ASSERT_TRUE(t.Start());
  t.frame().showNormal();
  t.frame().resize(1100, 620);
  DrainEvents();
  int n = 0;
  auto shot = [&](bool whole = false) {
    DrainEvents();
    QWidget& w =
        whole || TradeDockOf(t).floating() ? static_cast<QWidget&>(t.frame()) : TradeDockOf(t);
    w.grab().save(QString("/tmp/wshot/%1.png").arg(n++, 2, 10, QChar('0')));
  };
  t.simulator().WithBroker([](SimBroker& b) {
    b.AddStatement(kTraderAccount, 20260310);
    b.Account(kTraderAccount).statement_to_confirm = true;
    b.notices() = {"你好 http://a.example/x"};
    b.Hold(kTraderAccount, {.code = GbkView("rb2605"), .volume = 3, .open_price = 3000});
  });
  PressKey(Qt::Key_F12);
  shot(true);
  Click(Shown(t, "ImageSoftKey"));
  shot();
  TypeTradeLogin(t, "8801", "secret", "x");
  shot();
  TypeTradeLogin(t);
  auto& s = SessionOf(t);
  while (s.stage() != TradeStage::kTrading) {
    ASSERT_TRUE(
        WaitUntil([&] { return WaitsForUser(s.stage()) || s.stage() == TradeStage::kTrading; }));
    if (s.stage() == TradeStage::kTrading) break;
    shot();
    PressKey(Qt::Key_Return);
  }
  shot(true);
  SetPositionStops(AccountOf(t), {GbkView("rb2605")},
                   {{.volume = 1, .stop_price = 100, .take_profit_price = 90000},
                    {.volume = 2, .stop_price = 200}});
  ChooseTradePage(t, TradePage::kQuery);
  Click(Shown(t, "XPButton27"));
  std::ignore = WaitUntil([&] { return !Shown<QLabel>(t, "Label22").text().startsWith("正在"); });
  shot();
  Click(Shown(t, "XPTabControl2"), QPoint(100, 10));
  Click(Shown(t, "XPButton27"));
  std::ignore = WaitUntil([&] { return !Shown<QLabel>(t, "Label22").text().startsWith("正在"); });
  shot();
  for (auto p : {TradePage::kHelp, TradePage::kBank, TradePage::kPassword}) {
    ChooseTradePage(t, p);
    shot();
  }
  Click(Shown(t, "XPButtonCmdLock"));
  shot();
  TypeText("secret");
  PressKey(Qt::Key_Return);
  Click(Shown(t, "XPButtonCmdFloat"));
  shot();
  t.simulator().WithBroker([](SimBroker& b) {
    b.links().SetReachable(false);
    b.links().Drop();
  });
  std::ignore = WaitUntil([&] { return !s.link_up(); });
  Click(Shown(t, "XPButtonCmdLock"));
  shot();
  t.simulator().WithBroker([](SimBroker& b) { b.links().SetReachable(true); });
  Click(Shown(t, "XPButton6"));
  ASSERT_TRUE(LogInThroughWindow(t, TradeStage::kReview));
  shot();
}
}  // namespace vexa
#include "tradesession/statement_test.cpp"
