#include "support/shell/trader.h"

#include "shell/trading/frame_trading.h"
#include "support/platform/waiting.h"
#include "support/tradesession/trade_rig.h"

namespace vexa {

TradeSession& SessionOf(Terminal& terminal) { return terminal.frame().trading().session(); }

testing::AssertionResult LogInToTrade(Terminal& terminal, TradeStage until, const Gbk& account) {
  TradeSession& session = SessionOf(terminal);
  TradeRecorder recorder;
  recorder.failure = session.LogIn({.account = account, .password = kTraderPassword});
  session.AddObserver(recorder);
  const bool ended = WaitUntil([&] {
    if (session.stage() < until) session.ConfirmStage();
    return session.stage() >= until || recorder.failure;
  });
  session.RemoveObserver(recorder);
  if (ended && !recorder.failure) return testing::AssertionSuccess();
  return testing::AssertionFailure() << "stage " << CodeOf(session.stage()) << ": "
                                     << recorder.failure.value_or("").toStdString();
}

testing::AssertionResult TradeAndWait(Terminal& terminal, const Gbk& code, double price) {
  const double ask = terminal.simulator().WithBroker(
      [&](SimBroker& broker) { return TradeWithDeepBook(broker, code, price); });
  const bool arrived = WaitUntil([&] {
    const auto* contract = AccountOf(terminal).contracts().FindTradableContract(code);
    const QuotePrices quote = contract ? QuotePrices::Of(*contract) : QuotePrices();
    return SamePrice(quote.last, price) && SamePrice(quote.bid, price) && SamePrice(quote.ask, ask);
  });
  if (arrived) return testing::AssertionSuccess();
  return testing::AssertionFailure() << "no quote of " << code.bytes() << " at " << price;
}

bool WaitForPosition(Terminal& terminal, const Gbk& code, PositionDirection side, int volume) {
  return WaitUntil([&] {
    const auto* position = AccountOf(terminal).book().FindPosition({code.view(), side});
    return (position ? position->volume : 0) == volume;
  });
}

std::vector<OrderRequest> InsertsAtBroker(Terminal& terminal) {
  return terminal.simulator().WithBroker(InsertsAt);
}

}  // namespace vexa
