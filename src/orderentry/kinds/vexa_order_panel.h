// 飒翼下单: buy or sell, and the panel or the user says whether that opens or closes.
#pragma once

#include "orderentry/kinds/two_button_panel.h"

namespace vexa {

class ChoicePair;
class TXPCheckBox;
class VolumeLabel;

class TVexaOrderPanel : public TwoButtonPanel {
  Q_OBJECT

 public:
  TVexaOrderPanel(OrderPanelMgr& manager, QWidget* owner, PanelHostMode mode);

 private:
  struct SideLabels {
    TradeDirection direction;
    VolumeLabel* open;
    VolumeLabel* close;
  };

  QLayout* MakeSide(PriceButton* button, const char16_t* caption, const SideLabels& labels);
  bool IsAutoOffset() const;
  void ResetOffset();
  void OnOffsetChosen();
  void OnAutoClicked();

  PanelOrder OrderOf(TradeDirection direction) const override;
  std::optional<OffsetFlag> ChooseOffset(std::optional<TradeDirection> direction) const override;
  void ResetOwnInputs(Typed typed) override;
  void FillOwnInputs(const OrderFill& fill) override;
  bool IsSetToClose() const override;
  void SetToClose() override;
  void UpdateLabels() override;
  void OnOrderChanged() override {
    if (!prepared()) RestrictTo(std::nullopt);
  }

  ChoicePair* offset_;
  TXPCheckBox* auto_offset_;
  SideLabels buy_labels_;
  SideLabels sell_labels_;
};

}  // namespace vexa
