// 三键下单: two buttons that always open, and a third that closes whichever side is held.
#pragma once

#include "orderentry/kinds/price_kind_panel.h"

namespace vexa {

class PriceButton;
class VolumeLabel;

class TTripleOrderPanel : public PriceKindPanel {
  Q_OBJECT

 public:
  TTripleOrderPanel(OrderPanelMgr& manager, QWidget* owner, PanelHostMode mode);

 private:
  // By the lots that are held.
  enum class Held { kNothing, kLong, kShort, kBoth };

  void ConnectSide(PriceButton* button, VolumeLabel* label, TradeDirection direction);
  // Nothing while it is not clear which side the third button closes.
  std::optional<TradeDirection> CloseDirection() const;
  void Offer(PriceButton& button, bool is_offered);
  // Whether an opening button is aimed at the other side's lots.
  bool Locks(TradeDirection direction) const;
  // That the third button closes, and that a press may be for.
  LotCounts SidesHeld() const;
  LotCounts SidesToClose() const;
  void FollowSides();
  void OnClosePressed(const LotCounts& met);
  void TakeClosableVolume();
  void OpenCondition();

  void UpdateButtonPrices() override;
  void FillOwnInputs(const OrderFill& fill) override;
  void OfferAllButtons() override;
  void UpdateLabels() override;

  PriceButton* buy_;
  PriceButton* sell_;
  PriceButton* close_;
  VolumeLabel* buy_label_;
  VolumeLabel* sell_label_;
  VolumeLabel* close_label_;
  Held held_ = Held::kNothing;
  LotCounts sides_;
  LotCounts sides_before_;
  TimeToSee sides_changed_;
  // A fill that closes leaves the opening buttons off until an order has gone out.
  bool offers_all_ = true;
};

}  // namespace vexa
