// Runs the trade window's three dialogs, for whichever part of it asks: stops, condition orders and
// the settings. None opens unless the session takes orders by hand.
#pragma once

#include <QObject>

#include "orderentry/order_entry_peers.h"
#include "tradesession/conditions/condition_order.h"

namespace vexa {

class TradeWindow;
struct PositionKey;

class TradeDialogs : public QObject {
  Q_OBJECT

 public:
  // It goes with the window. The dialogs lie over `owner`.
  TradeDialogs(TradeWindow& window, QWidget& owner);

  // True when an order has been added.
  bool CreateConditionOrder(const ConditionDraft& draft);

 Q_SIGNALS:
  void SettingsAccepted();

 private:
  void EditConditionOrder(ConditionKey key);
  void EditPositionStops(const PositionKey& key);
  void EditSettings();

  TradeWindow& window_;
  QWidget& owner_;
};

}  // namespace vexa
