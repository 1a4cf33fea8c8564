// The texts that the trader reads and confirms on the way in: who they are, the broker's note, its
// notices and the last statement.
#pragma once

#include "tradewindow/trade_desk.h"

namespace vexa {

class ColumnText;
class ConfirmButton;
class LinkText;
class TXPButton;

class NoticePage : public QWidget, private SessionWatcher {
 public:
  NoticePage(TradeSession& session, std::function<void()> leave);

  static bool Shows(TradeStage stage);
  void ShowStage(TradeStage stage, const QString& text);

 private:
  void OnSessionClosed(const QString& failure) override;

  LinkText* text_;
  ColumnText* columns_;
  ConfirmButton* confirm_;
  TXPButton* leave_;
};

}  // namespace vexa
