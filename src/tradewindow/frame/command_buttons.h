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

// They never take the keyboard.
class CommandButtons : public QWidget {
 public:
  CommandButtons(TradeSession& session, const TradeCommands& commands, Color ink, Color backdrop);
};

}  // namespace vexa
