// 传统下单: a form with direction, offset, volume and price, and one button.
#pragma once

#include "orderentry/order_panel.h"
#include "ui/controls/buttons/xp_up_down.h"

namespace vexa {

class ChoicePair;
class OrderButton;
class StepInput;
class VolumeLabel;

class TClassicOrderPanel : public TOrderPanel {
  Q_OBJECT

 public:
  TClassicOrderPanel(OrderPanelMgr& manager, QWidget* owner, PanelHostMode mode);

  void ResetToDefaults() override;
  // Also takes the market's price again, unless the user has set one.
  void Refresh() override;

 private:
  // Who wrote what the price field holds.
  enum class PriceSource { kPanel, kUser };

  void ConnectControls();
  TradeDirection GetDirection() const;
  void SetDirection(TradeDirection direction);
  OffsetFlag GetOffset() const;
  // Unless the user has set one that is not spent.
  void FillCounterpartyPrice();
  void SetPrice(double price);
  // By the user.
  void OnPriceSet();
  void StepOwnPrice(SpinDirection way);
  PanelOrder TypedOrder() const;
  void OpenCondition();

  OrderPrice GetOrderPrice(TradeDirection direction) const override;
  void ResetOwnInputs(Typed typed) override;
  void FillOwnInputs(const OrderFill& fill) override;
  bool IsSetToClose() const override { return IsClosing(GetOffset()); }
  void SetToClose() override;
  void TurnTo(TradeDirection direction) override;
  void UpdateLabels() override;
  void OnQuote() override;

  ChoicePair* direction_;
  ChoicePair* offset_;
  StepInput* price_;
  OrderButton* order_button_;
  VolumeLabel* max_open_label_;
  VolumeLabel* closable_label_;
  PriceSource price_source_ = PriceSource::kPanel;
  // Nothing may have been streaming a new contract, so its first price may be hours old.
  ContractCode priced_code_;
  std::optional<uint32_t> awaits_quote_since_;
};

}  // namespace vexa
