// Plays the trader at the trade window of the real frame, by keys and mouse.
//
//   Terminal terminal;
//   ASSERT_TRUE(terminal.Start());
//   ASSERT_TRUE(LogInThroughWindow(terminal));
//   ChooseTradePage(terminal, TradePage::kOrders);
//   Click(Shown<QAbstractButton>(terminal, "XPButtonCmdLock"));
#pragma once

#include "support/shell/trader.h"
#include "tradewindow/trade_dock.h"
#include "tradewindow/trade_window.h"

namespace vexa {

TradeDock& TradeDockOf(Terminal& terminal);
inline TradeWindow& TradeWindowOf(Terminal& terminal) {
  return TradeDockOf(terminal).trade_window();
}

// The frame's visible control of that name. Ends the test program when there is none.
template <typename Control = QWidget>
Control& Shown(Terminal& terminal, const char* name) {
  for (Control* control : terminal.frame().findChildren<Control*>(name)) {
    if (control->isVisible()) return *control;
  }
  qFatal("no control %s is shown", name);
}

// Opens the window if it is hidden, fills the login page in and presses Enter. The code is the one
// of the picture unless another is given.
void TypeTradeLogin(Terminal& terminal, const QString& account = kTraderAccount,
                    const QString& password = kTraderPassword, const QString& code = {});

// Then presses Enter on every page on the way to that stage, or to kTrading if nothing is reviewed.
[[nodiscard]] testing::AssertionResult LogInThroughWindow(
    Terminal& terminal, TradeStage until = TradeStage::kTrading,
    const QString& account = kTraderAccount, const QString& password = kTraderPassword);

// By a click in the tree, or on a tab while the window floats.
void ChooseTradePage(Terminal& terminal, TradePage page);

}  // namespace vexa
