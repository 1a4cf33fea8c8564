// The kinds of price on offer, against a price field.
#pragma once

#include <span>

#include "orderentry/popups/hover_layer.h"
#include "tradesession/orders/order_price.h"

namespace vexa {

class TXPListBox;

class PriceKindList : public HoverLayer {
  Q_OBJECT

 public:
  PriceKindList(QWidget& owner, std::span<const PriceKind> kinds, const char* name = "XPListBox1");

  void SetKinds(std::span<const PriceKind> kinds);
  // As wide as the control, with the kind in use marked.
  void ShowUnder(QWidget& control, PriceKind current);
  // So many kinds below the one of that name. Without one comes the first.
  void PickFrom(const QString& name, int steps);

 Q_SIGNALS:
  // The list has closed by then.
  void Picked(vexa::PriceKind kind);

 private:
  TXPListBox* list_;
};

}  // namespace vexa
