// Shows the log of the running order tasks, and lets the user give them up.
#pragma once

#include "tradewindow/trade_desk.h"
#include "ui/window/time_to_see.h"

namespace vexa {

class TXPButton;
class TXPMemo;

class OrderTaskPage : public QWidget, private SessionWatcher {
 public:
  explicit OrderTaskPage(TradeSession& session);

  // It has taken the place of the lists by itself.
  void OnCameUncalled() { came_uncalled_.Begin(); }

 private:
  void Dismiss();
  // From there on it follows what is added.
  void ShowNewest();

  // A click on the log may have been meant for a button of the lists.
  bool eventFilter(QObject* log, QEvent* event) override;
  void resizeEvent(QResizeEvent*) override { ShowNewest(); }
  // By itself the log opens at the line that was clicked last.
  void showEvent(QShowEvent*) override { ShowNewest(); }
  void OnTasksChanged() override;
  void OnSessionClosed(const QString& failure) override;

  TradeSession& session_;
  TXPMemo* log_;
  TXPButton* dismiss_;
  QStringList shown_;
  TimeToSee came_uncalled_;
};

}  // namespace vexa
