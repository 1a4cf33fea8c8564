// The base of the panels that have a button for each side, priced by a kind or a typed number.
#pragma once

#include "orderentry/inputs/price_input.h"
#include "orderentry/order_panel.h"

namespace vexa {

class PriceKindPanel : public TOrderPanel {
  Q_OBJECT

 protected:
  PriceKindPanel(OrderPanelMgr& manager, PanelKind kind, QWidget* owner, PanelHostMode mode,
                 std::span<const PriceKind> offered = kPanelPriceKinds);

  // For the kind to lay out, by itself or in the row with the volume.
  PriceInput* price() const { return price_; }
  QLayout* MakeVolumeAndPriceRow();

  OrderPrice GetOrderPrice(TradeDirection direction) const override;
  // Empty for a market order, and where there is no price.
  QString ButtonPriceText(TradeDirection direction) const;
  // At the button's price, with the panel's volume.
  PanelOrder ButtonOrder(TradeDirection direction, PressKind press) const;

  // Whenever GetOrderPrice may have changed. A kind's UpdateLabels calls it too.
  virtual void UpdateButtonPrices() {}

  // A kind that overrides these calls them.
  void ResetOwnInputs(Typed typed) override;
  void FillOwnInputs(const OrderFill& fill) override;
  void OnQuote() override;
  void TakeNewDefaults() override;

 private:
  void StepOwnPrice(SpinDirection way);

  PriceInput* price_;
  // What the settings had when it was last filled in.
  PriceKind default_kind_ = PriceKind::kOpposite;
};

}  // namespace vexa
