#include "orderentry/kinds/two_button_panel.h"

#include "orderentry/panel_look.h"

namespace vexa {

TwoButtonPanel::TwoButtonPanel(OrderPanelMgr& manager, PanelKind kind, QWidget* owner,
                               PanelHostMode mode, std::span<const PriceKind> offered,
                               const ConfirmWording& wording)
    : PriceKindPanel(manager, kind, owner, mode, offered),
      buy_(new PriceButton("XPButton2", "买入", kBuyCaption)),
      sell_(new PriceButton("XPButton6", "卖出", kSellCaption)) {
  PlaceOnPress(*buy_, wording, [this] { return OrderOf(TradeDirection::kBuy); });
  PlaceOnPress(*sell_, wording, [this] { return OrderOf(TradeDirection::kSell); });
}

std::optional<TradeDirection> TwoButtonPanel::EnabledDirection() const {
  const bool buys = buy_->isEnabledTo(buy_->parentWidget());
  if (buys == sell_->isEnabledTo(sell_->parentWidget())) return std::nullopt;
  return buys ? TradeDirection::kBuy : TradeDirection::kSell;
}

void TwoButtonPanel::RestrictTo(std::optional<TradeDirection> direction) {
  buy_->setEnabled(direction != TradeDirection::kSell);
  sell_->setEnabled(direction != TradeDirection::kBuy);
}

void TwoButtonPanel::UpdateButtonPrices() {
  buy_->SetBand(ButtonPriceText(TradeDirection::kBuy));
  sell_->SetBand(ButtonPriceText(TradeDirection::kSell));
}

void TwoButtonPanel::ResetOwnInputs(Typed typed) {
  PriceKindPanel::ResetOwnInputs(typed);
  RestrictTo(std::nullopt);
}

void TwoButtonPanel::FillOwnInputs(const OrderFill& fill) {
  PriceKindPanel::FillOwnInputs(fill);
  RestrictTo(fill.direction);
}

void TwoButtonPanel::OpenCondition() {
  const std::optional<TradeDirection> direction = EnabledDirection();
  OpenConditionOrder({.direction = direction,
                      .offset = ChooseOffset(direction),
                      .price_text = price()->edit().text()},
                     direction ? GetOrderPrice(*direction).value : 0);
}

}  // namespace vexa
