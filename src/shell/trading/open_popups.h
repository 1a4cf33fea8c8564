// The trading dialogs that are open. None outlasts the session.
#pragma once

#include <map>

#include "orderentry/popups/popup_dialog.h"
#include "tradewindow/trade_desk.h"

namespace vexa {

class OpenPopups : private SessionWatcher {
 public:
  OpenPopups(Mailbox& frame, TradeSession& session);

  // Closes them, and runs `then` once the last has gone, unless the session has ended by then.
  void CloseAllThen(std::function<void()> then);

 private:
  void CloseAll();
  void RunPending();

  void OnSessionClosed(const QString& failure) override;

  std::map<Handle, QPointer<TPopupDlg>> open_;
  std::function<void()> pending_;
};

}  // namespace vexa
