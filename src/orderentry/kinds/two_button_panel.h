// What the panels with one buy and one sell button share: a fill may leave only one of them
// enabled, until the next reset.
#pragma once

#include "orderentry/inputs/price_button.h"
#include "orderentry/kinds/price_kind_panel.h"

namespace vexa {

class TwoButtonPanel : public PriceKindPanel {
  Q_OBJECT

 protected:
  TwoButtonPanel(OrderPanelMgr& manager, PanelKind kind, QWidget* owner, PanelHostMode mode,
                 std::span<const PriceKind> offered, const ConfirmWording& wording);

  PriceButton* buy_button() const { return buy_; }
  PriceButton* sell_button() const { return sell_; }
  void OpenCondition();

  // Nothing stands for both.
  std::optional<TradeDirection> EnabledDirection() const;
  void RestrictTo(std::optional<TradeDirection> direction);

  // What a press of that button places.
  virtual PanelOrder OrderOf(TradeDirection direction) const = 0;
  virtual std::optional<OffsetFlag> ChooseOffset(std::optional<TradeDirection> direction) const = 0;

  void UpdateButtonPrices() override;
  void ResetOwnInputs(Typed typed) override;
  void FillOwnInputs(const OrderFill& fill) override;
  void OfferAllButtons() override { RestrictTo(std::nullopt); }

 private:
  PriceButton* buy_;
  PriceButton* sell_;
};

}  // namespace vexa
