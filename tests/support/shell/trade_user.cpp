/*
 * Works the trade window of a running terminal by keys and clicks, and follows the result through
 * the stage of the trade session. The login page is filled in first, then Return confirms the
 * later pages, and after that a trade page can be chosen.
 */
#include "support/shell/trade_user.h"

#include "shell/trading/frame_trade_window.h"
#include "support/platform/waiting.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "tradewindow/login/confirm_button.h"
#include "tradewindow/login/verification_code.h"
#include "ui/controls/lists/xp_tree_view.h"
#include "ui/controls/tabs/xp_tab_control.h"

namespace vexa {

TradeDock& TradeDockOf(Terminal& terminal) { return terminal.frame().trade_window().dock(); }

void TypeTradeLogin(Terminal& terminal, const QString& account, const QString& password,
                    const QString& code) {
  // The window must be up before the controls are looked up, since Shown ends the program when it
  // finds none.
  if (!TradeDockOf(terminal).shown()) PressKey(Qt::Key_F12);
  DrainEvents();
  const auto& picture = static_cast<VerificationCode&>(Shown(terminal, "PanelVerify"));
  Click(Shown(terminal, "XPComboBox1"), QPoint(kFieldHeight, kFieldHeight / 2));
  // The click has put the focus in the account field, and each Return must carry it on. The last
  // one submits the page.
  for (const QString& entry : {account, password, code.isEmpty() ? picture.code() : code}) {
    PressKey(Qt::Key_A, Qt::ControlModifier);
    TypeText(entry);
    PressKey(Qt::Key_Return);
  }
}

testing::AssertionResult LogInThroughWindow(Terminal& terminal, TradeStage until,
                                            const QString& account, const QString& password) {
  const TradeSession& session = SessionOf(terminal);
  const QuickReader reader;
  TypeTradeLogin(terminal, account, password);
  // The result is ignored because the stage is judged below. Falling back to kLoggedOut ends the
  // wait early, so a refused login need not run into the timeout.
  std::ignore = WaitUntil([&] {
    if (session.stage() < until && WaitsForUser(session.stage())) PressKey(Qt::Key_Return);
    return session.stage() >= until || session.stage() == TradeStage::kLoggedOut;
  });
  DrainEvents();
  return testing::AssertionResult(session.stage() >= until)
         << "stage " << CodeOf(session.stage()) << ": "
         << Find<QLabel>(TradeWindowOf(terminal), "Label10").text().toStdString();
}

void ChooseTradePage(Terminal& terminal, TradePage page) {
  const int index = FunctionIndexOf(page);
  if (TradeDockOf(terminal).floating()) {
    auto& tabs = Shown<TXPTabControl>(terminal, "XPTabControl1");
    int tab = 0;
    while (!tabs.TabText(tab).endsWith(kTradeFunctions[index].caption)) ++tab;
    Click(tabs, tabs.TabRect(tab).Center());
  } else {
    auto& tree = Shown<TXPTreeView>(terminal, "XPTreeView1");
    // The tree is addressed by index, so its top items must stand in the order of kTradeFunctions.
    Click(*tree.viewport(), tree.visualItemRect(tree.topLevelItem(index)).center());
  }
  DrainEvents();
}

}  // namespace vexa
