#include "orderentry/kinds/vexa_order_panel.h"

#include "core/settings/int_setting.h"
#include "orderentry/inputs/choice_pair.h"
#include "orderentry/inputs/volume_label.h"
#include "orderentry/panel_look.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr IntSetting kAutoOffsetSetting{ConfigFile::kConsign, "UI", "VexaOrderPanelAuto", 1};
constexpr ConfirmWording kVexaWording{"飒翼下单确认"};
// All but the two limits.
constexpr auto kVexaPriceKinds = std::span(kPanelPriceKinds).first<6>();

}  // namespace

TVexaOrderPanel::TVexaOrderPanel(OrderPanelMgr& manager, QWidget* owner, PanelHostMode mode)
    : TwoButtonPanel(manager, PanelKind::kVexa, owner, mode, kVexaPriceKinds, kVexaWording),
      offset_(new ChoicePair(MakeRadioButton("XPRadioButton3", u"开仓"),
                             MakeRadioButton("XPRadioButton4", u"平仓"))),
      auto_offset_(MakeCheckBox("XPCheckBox3", u"自动")),
      buy_labels_{TradeDirection::kBuy, new VolumeLabel("LabelBuyOpen"),
                  new VolumeLabel("LabelBuyClose")},
      sell_labels_{TradeDirection::kSell, new VolumeLabel("LabelSellOpen"),
                   new VolumeLabel("LabelSellClose")} {
  connect(offset_, &ChoicePair::Chosen, this, &TVexaOrderPanel::OnOffsetChosen);
  connect(auto_offset_, &TXPCheckBox::clicked, this, &TVexaOrderPanel::OnAutoClicked);

  QLayout* contract = MakeContractRow("XPComboBox1", "XPComboBox2");
  QLayout* rows = Column({
      Row({u"合约", Grow(contract), hedge_box()}),
      Row({u"开平", offset_, auto_offset_, Stretch()}),
      MakeVolumeAndPriceRow(),
      Row({Grow(MakeSide(buy_button(), u"买:", buy_labels_)),
           Grow(MakeSide(sell_button(), u"卖:", sell_labels_))}),
      MakeCommandRow(u"条件单", [this] { OpenCondition(); }),
  });
  rows->setSpacing(kTightPanelSpacing);
  SetBody(rows, kOrderPanelSize, kPanelMargin);
}

QLayout* TVexaOrderPanel::MakeSide(PriceButton* button, const char16_t* caption,
                                   const SideLabels& labels) {
  connect(labels.open, &VolumeLabel::OnDblClick, this,
          [this, &labels] { FillWithAll(OffsetFlag::kOpen, labels.direction); });
  connect(labels.close, &VolumeLabel::OnDblClick, this,
          [this, &labels] { FillWithAll(OffsetFlag::kClose, labels.direction); });
  QLayout* volumes = Row({caption, Grow(labels.open, 4), Grow(labels.close, 3)});
  volumes->setSpacing(kLabelSpacing);
  QLayout* side = Column({button, volumes});
  side->setSpacing(kLabelSpacing);
  return side;
}

bool TVexaOrderPanel::IsAutoOffset() const { return auto_offset_->isChecked(); }

std::optional<OffsetFlag> TVexaOrderPanel::ChooseOffset(
    std::optional<TradeDirection> direction) const {
  const bool closes =
      IsAutoOffset() ? direction && GetClosableVolume(*direction) > 0 : IsSetToClose();
  return closes ? OffsetFlag::kClose : OffsetFlag::kOpen;
}

PanelOrder TVexaOrderPanel::OrderOf(TradeDirection direction) const {
  if (IsAutoOffset()) return ButtonOrder(direction, PressKind::kAuto);
  return ButtonOrder(direction, IsSetToClose() ? PressKind::kClose : PressKind::kOpen);
}

bool TVexaOrderPanel::IsSetToClose() const { return offset_->choice() == ChoicePair::kSecond; }

void TVexaOrderPanel::SetToClose() {
  if (!IsAutoOffset()) offset_->SetChoice(ChoicePair::kSecond);
}

void TVexaOrderPanel::ResetOffset() {
  offset_->setEnabled(!IsAutoOffset());
  offset_->SetChoice(IsAutoOffset() ? ChoicePair::kNeither : ChoicePair::kFirst);
}

void TVexaOrderPanel::OnOffsetChosen() {
  RestrictTo(std::nullopt);
  TakeOffset(ChooseOffset(std::nullopt).value_or(OffsetFlag::kOpen));
}

void TVexaOrderPanel::OnAutoClicked() {
  ResetOffset();
  OnOffsetChosen();
  kAutoOffsetSetting.SetOrTell(IsAutoOffset());
}

void TVexaOrderPanel::ResetOwnInputs(Typed typed) {
  TwoButtonPanel::ResetOwnInputs(typed);
  auto_offset_->setChecked(kAutoOffsetSetting.IsOn());
  ResetOffset();
}

void TVexaOrderPanel::FillOwnInputs(const OrderFill& fill) {
  TwoButtonPanel::FillOwnInputs(fill);
  if (IsAutoOffset() || !fill.offset || !IsClosing(*fill.offset)) return;
  offset_->SetChoice(ChoicePair::kSecond);
  FillDefaultVolume(OffsetFlag::kClose, fill.direction);
}

void TVexaOrderPanel::UpdateLabels() {
  for (const SideLabels& side : {buy_labels_, sell_labels_}) {
    side.open->ShowLots("可开<=%d", GetMaxOpenVolume(side.direction));
    side.close->ShowLots("可平 %d", GetClosableVolume(side.direction));
  }
  UpdateButtonPrices();
}

}  // namespace vexa
