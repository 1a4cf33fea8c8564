// Covers a panel while trading is locked, and asks for the trade password.
#pragma once

#include <QWidget>

namespace vexa {

class TradeSession;
class TXPEdit;

class LockMask : public QWidget {
  Q_OBJECT

 public:
  LockMask(TradeSession& session, QWidget* panel);

 protected:
  void hideEvent(QHideEvent* event) override;

 private:
  void UnlockTrade();

  TradeSession& session_;
  TXPEdit* password_;
};

}  // namespace vexa
