#include "shell/trading/open_popups.h"

namespace vexa {

OpenPopups::OpenPopups(Mailbox& frame, TradeSession& session) : SessionWatcher(session) {
  frame.On<PopupOpened>([this](const PopupOpened& opened) { open_[opened.id] = opened.dialog; });
  frame.On<PopupClosed>([this](const PopupClosed& closed) {
    open_.erase(closed.id);
    RunPending();
  });
}

void OpenPopups::CloseAllThen(std::function<void()> then) {
  pending_ = std::move(then);
  CloseAll();
  RunPending();
}

// Later, as a dialog may ask a question when it is closed.
void OpenPopups::CloseAll() {
  for (const auto& [id, dialog] : open_) {
    PostTask(id, [dialog = dialog] {
      if (dialog) dialog->reject();  // Also one that a lock has put aside.
    });
  }
}

void OpenPopups::RunPending() {
  if (open_.empty() && pending_) std::exchange(pending_, {})();
}

void OpenPopups::OnSessionClosed(const QString&) {
  pending_ = {};
  CloseAll();
}

}  // namespace vexa
