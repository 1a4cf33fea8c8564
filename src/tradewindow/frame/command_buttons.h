// Refresh, lock, hide, float and close: at the right of the account's strip, and of the floating
// window's caption.
#pragma once

#include <functional>

#include "platform/os/color.h"
#include "tradewindow/trade_desk.h"

namespace vexa {

struct TradeCommands {
  std::function<void()> toggle_shown;
  std::function<void()> toggle_floating;
  std::function<void()> close;
};

// They hide while the session is locked, and never take the keyboard.
class CommandButtons : public QWidget, private SessionWatcher {
 public:
  CommandButtons(TradeSession& session, const TradeCommands& commands, Color ink, Color backdrop);

 private:
  void OnLockChanged(bool locked) override { setVisible(!locked); }
  void OnSessionClosed(const QString&) override { show(); }
};

}  // namespace vexa
