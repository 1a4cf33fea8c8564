// The border and caption of the floating trade window: a child of the main frame that the user
// moves and sizes by hand.
#pragma once

#include "tradewindow/frame/command_buttons.h"
#include "ui/window/window_drag.h"

namespace vexa {

HitZone FloatZoneAt(QSize window, QPoint point);

class FloatFrame : public QWidget, private SessionWatcher {
 public:
  FloatFrame(QWidget& frame, TradeSession& session, const TradeCommands& commands);

  // It stays until somebody else adopts it.
  void SetContent(QWidget& content);
  // Without the tabs.
  void SetLeastContentSize(QSize size);
  // Moves it so that all of it lies inside the frame, as far as there is room.
  void BringIntoSight();

 protected:
  void paintEvent(QPaintEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent* event) override;

 private:
  void OnLinkChanged(bool) override { update(); }
  void OnQuoteLinkChanged(bool) override { update(); }
  void OnStopsChanged(const PositionKey&) override { update(); }
  void OnConditionsChanged() override { update(); }
  void OnLockChanged(bool locked) override;
  void OnSessionClosed(const QString&) override { OnLockChanged(false); }
  void OnFundsChanged() override { update(); }
  // Some of its caption stays inside the frame.
  void KeepWithinReach();

  TradeSession& session_;
  CommandButtons* buttons_;
  WindowDrag drag_;
  QSize smallest_;
};

}  // namespace vexa
