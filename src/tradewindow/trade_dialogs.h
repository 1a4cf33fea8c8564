// Runs the trade window's three dialogs, for whichever part of it asks: stops, condition orders and
// the settings. None opens unless the session takes orders by hand. One that a lock puts aside
// comes back after the unlock.
#pragma once

#include <QObject>

#include "orderentry/order_entry_peers.h"
#include "platform/gui/modal.h"
#include "tradesession/conditions/condition_order.h"
#include "tradewindow/trade_desk.h"

namespace vexa {

class AccountDialog;
class TradeWindow;
class TSetConditionOrderDlg;

class TradeDialogs : public QObject, private SessionWatcher {
  Q_OBJECT

 public:
  // It goes with the window. The dialogs lie over `owner`.
  TradeDialogs(TradeWindow& window, QWidget& owner);
  ~TradeDialogs() override;

  // True when an order has been added.
  bool CreateConditionOrder(const ConditionDraft& draft);
  // That of the order which is being written, if any.
  STKPTR ConditionStock() const;

 Q_SIGNALS:
  void SettingsAccepted();

 private:
  struct Aside {
    QPointer<AccountDialog> dialog;
    std::function<void()> accepted;
  };

  // True when it is accepted. `accepted` is called if that is only after a lock.
  bool Run(
      AccountDialog* dialog, std::function<void()> accepted = [] {},
      Opened opened = Opened::kByUser);
  void BringBack();
  void OnLockChanged(bool locked) override;
  void OnSessionClosed(const QString& failure) override;

  TSetConditionOrderDlg& MakeConditionDialog();
  void EditConditionOrder(ConditionKey key);
  void EditPositionStops(const PositionKey& key);
  void EditSettings();

  TradeWindow& window_;
  QWidget& owner_;
  Aside aside_;
  QPointer<TSetConditionOrderDlg> condition_;
  Mailbox mailbox_;
};

}  // namespace vexa
