/*
 * Trades through the session itself, without the window, and compares what the terminal knows with
 * what the simulated broker holds. The waits poll the session's stage, the account's contracts and
 * its positions, while the broker is reached only inside WithBroker.
 */
#include "support/shell/trader.h"

#include "shell/trading/frame_trading.h"
#include "support/platform/waiting.h"
#include "support/tradesession/trade_rig.h"

namespace vexa {

TradeSession& SessionOf(Terminal& terminal) { return terminal.frame().trading().session(); }

testing::AssertionResult LogInToTrade(Terminal& terminal, TradeStage until, const Gbk& account) {
  TradeSession& session = SessionOf(terminal);
  TradeRecorder recorder;
  // A refusal at once is kept here, and later ones reach the recorder as an observer. Both end the
  // wait below.
  recorder.failure = session.LogIn({.account = account, .password = kTraderPassword});
  session.AddObserver(recorder);
  const bool ended = WaitUntil([&] {
    if (session.stage() < until) session.ConfirmStage();
    return session.stage() >= until || recorder.failure;
  });
  // The recorder is a local, so it must be taken off the session before the function returns.
  session.RemoveObserver(recorder);
  if (ended && !recorder.failure) return testing::AssertionSuccess();
  return testing::AssertionFailure() << "stage " << CodeOf(session.stage()) << ": "
                                     << recorder.failure.value_or("").toStdString();
}

// The price is both the last and the bid, while the ask is whatever the deep book returned. All
// three must have arrived, so a half updated quote does not pass.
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
    // A missing position counts as 0, so waiting for volume 0 also covers one that has vanished.
    return (position ? position->volume : 0) == volume;
  });
}

// An order is there once it is answered, and so is one that waits for the answer to another. Where
// the broker takes his time, what has left is there when a last order is.
std::vector<OrderRequest> InsertsAtBroker(Terminal& terminal, std::chrono::milliseconds patience) {
  constexpr GbkView kLastOrder = "last";
  TradeSession& session = SessionOf(terminal);
  const auto all_answered = [&] {
    const TradeAccount* account = session.account();
    // Without an account nothing can be outstanding, which counts as answered.
    return !account || std::ranges::none_of(account->contracts().all(), [&](const auto& contract) {
      return account->orders().AwaitsAnswer(contract.instrument_id);
    });
  };
  if (!WaitUntil(all_answered, patience)) {
    // After the patience has run out, a marker order is sent behind the others. When it reaches
    // the broker, what left before it is there as well.
    session.gateway().TradeSendOrder({.instrument_id = kLastOrder, .volume = 1});
    std::ignore = WaitUntil([&] {
      return !session.gateway().TradeIsLinkUp() ||
             terminal.simulator().WithBroker([&](SimBroker& broker) {
               // Finding the marker also removes it, so it never shows among the inserts returned.
               // If the link is down it cannot arrive, and the wait ends for that reason instead.
               return std::erase_if(broker.requests(), [&](const gateway::Operation& request) {
                 const auto* insert = std::get_if<gateway::InsertOrder>(&request);
                 return insert && insert->order.instrument_id.view() == kLastOrder;
               });
             }) > 0;
    });
    std::ignore = WaitUntil(all_answered, patience);
  }
  return terminal.simulator().WithBroker(InsertsAt);
}

}  // namespace vexa
