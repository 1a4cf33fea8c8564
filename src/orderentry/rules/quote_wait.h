// Holds an order by hand for the moment that its contract's first quote is on its way: after a
// reconnect, and where the contract has only just come into view. All else goes on meanwhile.
#pragma once

#include <chrono>
#include <functional>

#include <QObject>
#include <QTimer>

#include "orderentry/rules/press_plan.h"
#include "tradesession/session/trade_session.h"

namespace vexa {

class QuoteWait : public QObject, private TradeObserver {
 public:
  // A new subscription is answered well within it.
  static constexpr std::chrono::milliseconds kLongest{500};

  struct Order {
    bool operator==(const Order&) const = default;

    STKPTR stock;
    TradeDirection direction;
    PressKind press;
  };

  // Runs `place` once, with that quote or without it after half a second. Not at all if the account
  // takes no orders by then, or `owner` has gone. After a cancel of all orders the user is told
  // that it stays unsent. Where orders are asked about, the owner's next one of the same kind is
  // dropped meanwhile: the question would have kept its press from the button.
  static void Begin(QObject& owner, TradeSession& session, const Order& order,
                    std::function<void()> place);
  ~QuoteWait() override;

 private:
  QuoteWait(QObject& owner, TradeSession& session, const Order& order, std::function<void()> place);

  void OnTradeQuote(STKPTR stock) override;
  void End();

  TradeSession& session_;
  Handle login_;
  int sweep_count_;
  Order order_;
  std::function<void()> place_;
  QTimer timer_;
};

}  // namespace vexa
