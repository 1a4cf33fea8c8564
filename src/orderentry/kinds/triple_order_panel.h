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
  // By the lots that can be closed.
  enum class Held { kNothing, kLong, kShort, kBoth };

  void ConnectSide(PriceButton* button, VolumeLabel* label, TradeDirection direction);
  // Nothing while it is not clear which side the third button closes.
  std::optional<TradeDirection> CloseDirection() const;
  void SetCloseLock(std::optional<TradeDirection> direction);
  void Offer(PriceButton& button, bool is_offered);
  PanelOrder ClosingOrder(TradeDirection direction) const;
  // Each side that the third button might close, also if the user has seen one that has just gone.
  // One that has just come is not meant, unless there was none before.
  PressMeaning MeaningOfClose() const;
  std::optional<QuickSeries::Order> OnClosePressed(const PressTerms& terms);
  void TakeClosableVolume();
  void OpenCondition();

  void UpdateButtonPrices() override;
  void ResetOwnInputs(bool after_order) override;
  void FillOwnInputs(const OrderFill& fill) override;
  void UpdateLabels() override;
  PressMeaning MeaningOf(const PanelOrder& order) const override;
  std::optional<TradeDirection> PreparedDirection() const override { return fixed_close_; }
  bool WouldCloseOthers() const override { return HoldsOthers({}); }

  PriceButton* buy_;
  PriceButton* sell_;
  PriceButton* close_;
  VolumeLabel* buy_label_;
  VolumeLabel* sell_label_;
  VolumeLabel* close_label_;
  Held held_ = Held::kNothing;
  // Set by a fill that closes, until the next reset. The opening buttons are off until that close
  // has been sent.
  std::optional<TradeDirection> fixed_close_;
  PositionKey last_fixed_;
  TimeToSee freed_;
};

}  // namespace vexa
