// The line above the docked window, which stays when that is hidden: who is logged in, with what
// funds, or that the link is lost.
#pragma once

#include "tradewindow/frame/command_buttons.h"

namespace vexa {

class AccountStrip : public QWidget, private SessionWatcher {
 public:
  static constexpr int kHeight = 27;

  AccountStrip(TradeSession& session, const TradeCommands& commands,
               std::function<bool()> window_shown);

  QString Text() const;

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

 private:
  void AskToHide();

  void OnLinkChanged(bool) override { update(); }
  void OnQuoteLinkChanged(bool) override { update(); }
  void OnStopsChanged(const PositionKey&) override { update(); }
  void OnConditionsChanged() override { update(); }
  void OnLockChanged(bool) override { update(); }
  void OnSettingsChanged() override { update(); }
  void OnFundsChanged() override { update(); }

  TradeSession& session_;
  std::function<bool()> window_shown_;
  CommandButtons* buttons_;
};

}  // namespace vexa
