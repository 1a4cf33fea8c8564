// Changes the trading password. The session tells how that ended.
#pragma once

#include "tradewindow/trade_desk.h"

namespace vexa {

class TXPComboBox;
class TXPEdit;

class PasswordPage : public QWidget {
 public:
  explicit PasswordPage(TradeSession& session);

 protected:
  // What was typed is not left for the next person at the desk.
  void hideEvent(QHideEvent* event) override;

 private:
  void Change();
  // What the user is told, if anything.
  QString Send();
  void Clear();

  TradeSession& session_;
  TXPComboBox* kind_;
  TXPEdit* current_;
  TXPEdit* fresh_;
  TXPEdit* again_;
};

}  // namespace vexa
