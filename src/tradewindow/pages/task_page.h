// Shows the log of the running order tasks, and lets the user give them up.
#pragma once

#include "tradewindow/trade_desk.h"

namespace vexa {

class TXPButton;
class TXPMemo;

class OrderTaskPage : public QWidget, private SessionWatcher {
 public:
  explicit OrderTaskPage(TradeSession& session);

 private:
  void Dismiss();
  // From there on it follows what is added.
  void ShowNewest();

  void resizeEvent(QResizeEvent*) override { ShowNewest(); }
  // By itself the log opens at the line that was clicked last.
  void showEvent(QShowEvent*) override { ShowNewest(); }
  void OnTasksChanged() override;
  void OnSessionClosed(const QString& failure) override;

  TradeSession& session_;
  TXPMemo* log_;
  TXPButton* dismiss_;
  QStringList shown_;
};

}  // namespace vexa
