// 多头下单: only opens and closes long positions, as the buyer of an option does.
#pragma once

#include "orderentry/kinds/two_button_panel.h"

namespace vexa {

class VolumeLabel;

class TLongOrderPanel : public TwoButtonPanel {
  Q_OBJECT

 public:
  TLongOrderPanel(OrderPanelMgr& manager, QWidget* owner, PanelHostMode mode);

  FillAnswer QuickFill(const OrderFill& fill) override;

 private:
  void TakeMaxOpenVolume();

  PanelOrder OrderOf(TradeDirection direction) const override;
  std::optional<OffsetFlag> ChooseOffset(std::optional<TradeDirection> direction) const override;
  void UpdateLabels() override;
  void OnOrderChanged() override {
    if (!prepared()) buy_button()->setEnabled(true);
  }

  VolumeLabel* max_open_label_;
  VolumeLabel* closable_label_;
};

}  // namespace vexa
