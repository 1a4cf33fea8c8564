// A panel's price: a typed number, or a kind that follows the quotes.
#pragma once

#include <span>

#include "orderentry/inputs/step_input.h"
#include "tradesession/orders/order_price.h"

namespace vexa {

inline constexpr PriceKind kPanelPriceKinds[] = {
    PriceKind::kOpposite,
    PriceKind::kOppositePlusOne,
    PriceKind::kOppositePlusTwo,
    PriceKind::kQueue,
    PriceKind::kLast,
    PriceKind::kMarket,
    PriceKind::kLimitUp,
    PriceKind::kLimitDown,
};

class PriceKindList;

class PriceInput : public StepInput {
  Q_OBJECT

 public:
  explicit PriceInput(std::span<const PriceKind> offered);

  PriceKind kind() const { return kind_; }
  // Also one that the list does not offer.
  void SetKind(PriceKind kind);
  // Makes it a typed price. 0 changes nothing.
  void SetPrice(double price, int decimals);

  // A limit of 0 where the text or the quote gives no price.
  OrderPrice PriceFor(TradeDirection direction, const CContractInfo& contract,
                      int adjust_ticks) const;

 Q_SIGNALS:
  // By the user or from code.
  void Changed();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void ReadText();
  void OpenList();

  PriceKindList* list_;
  PriceKind kind_ = PriceKind::kOpposite;
};

}  // namespace vexa
