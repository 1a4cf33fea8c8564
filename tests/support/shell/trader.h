// Trading in the real frame, over TLS, without going through the trade window.
//
//   Terminal terminal;
//   ASSERT_TRUE(terminal.Start());
//   ASSERT_TRUE(LogInToTrade(terminal));
//   ASSERT_TRUE(TradeAndWait(terminal, "rb2605", 3200));
#pragma once

#include "support/shell/terminal.h"
#include "support/tradesession/trade_aids.h"

namespace vexa {

TradeSession& SessionOf(Terminal& terminal);
inline TradeAccount& AccountOf(Terminal& terminal) { return *SessionOf(terminal).account(); }

// Confirms every page on the way to that stage, or to kTrading if there is nothing to review.
[[nodiscard]] testing::AssertionResult LogInToTrade(Terminal& terminal,
                                                    TradeStage until = TradeStage::kTrading,
                                                    const Gbk& account = kTraderAccount);

// The market trades there, in yuan, with a deep book at that bid and an ask one tick above. Waits
// until the terminal has it, so something must be subscribing the contract.
[[nodiscard]] testing::AssertionResult TradeAndWait(Terminal& terminal, const Gbk& code,
                                                    double price);

// Until the book holds so many lots of speculation.
[[nodiscard]] bool WaitForPosition(Terminal& terminal, const Gbk& code, PositionDirection side,
                                   int volume);

// What has reached the broker, who may take so long to answer.
std::vector<OrderRequest> InsertsAtBroker(
    Terminal& terminal, std::chrono::milliseconds patience = std::chrono::milliseconds(300));

}  // namespace vexa
