// The whole terminal, large enough for the trade window and the views.
#pragma once

#include <gmock/gmock.h>

#include <QApplication>

#include "platform/os/files/profile_files.h"
#include "sim/broker/broker.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/shell/trade_user.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "tradegw/account_folder.h"
#include "tradewindow/login/confirm_button.h"

namespace vexa {

class TradeWindowJourney : public testing::Test {
 protected:
  void Start() {
    ASSERT_TRUE(terminal_.Start());
    Enlarge();
  }
  void Restart() {
    ASSERT_TRUE(terminal_.Restart());
    Enlarge();
  }
  void StartTrading() {
    Start();
    ASSERT_TRUE(LogInThroughWindow(terminal_));
  }

  TradeSession& session() { return SessionOf(terminal_); }
  TradeDock& dock() { return TradeDockOf(terminal_); }
  TradePage page() { return TradeWindowOf(terminal_).page(); }
  // Once one has lasted a moment.
  bool TasksComeUp() {
    return WaitUntil([this] { return page() == TradePage::kTasks; });
  }
  template <typename Job>
  auto AtBroker(Job job) {
    return terminal_.simulator().WithBroker(job);
  }
  void HoldRebar(int volume) {
    AtBroker([=](SimBroker& broker) {
      broker.Hold(kTraderAccount,
                  {.code = GbkView("rb2605"), .volume = volume, .open_price = 3000});
    });
  }

  void ClickOn(const char* name) {
    Click(Shown(terminal_, name));
    DrainEvents();
  }
  QString TextOf(const char* label) { return Shown<QLabel>(terminal_, label).text(); }
  static QString FocusName() {
    return QApplication::focusWidget() ? QApplication::focusWidget()->objectName() : QString();
  }
  bool ViewsHaveKeyboard() { return terminal_.page().isAncestorOf(QApplication::focusWidget()); }
  static Gbk AccountSetting(GbkView section, GbkView key) {
    return GetProfileString(AccountFolder(Gbk(kTraderAccount)) / "Consign.ini", section, key);
  }

  Terminal terminal_;
  std::optional<QuickReader> reader_{std::in_place};

 private:
  void Enlarge() {
    terminal_.frame().showNormal();
    terminal_.frame().resize(1100, 780);
    DrainEvents();
  }
};

}  // namespace vexa
