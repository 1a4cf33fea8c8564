#include "orderentry/kinds/long_order_panel.h"

#include <QBoxLayout>

#include "orderentry/inputs/volume_input.h"
#include "orderentry/inputs/volume_label.h"
#include "orderentry/panel_look.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr ConfirmWording kLongWording{"多头下单确认"};

constexpr OffsetFlag LongOffsetOf(TradeDirection direction) {
  return direction == TradeDirection::kBuy ? OffsetFlag::kOpen : OffsetFlag::kClose;
}

}  // namespace

TLongOrderPanel::TLongOrderPanel(OrderPanelMgr& manager, QWidget* owner, PanelHostMode mode)
    : TwoButtonPanel(manager, PanelKind::kLong, owner, mode, kPanelPriceKinds, kLongWording),
      max_open_label_(new VolumeLabel("LabelBuyOpen", Qt::AlignHCenter)),
      closable_label_(new VolumeLabel("LabelSellClose", Qt::AlignHCenter)) {
  buy_button()->setText("买开");
  sell_button()->setText("卖平");
  connect(max_open_label_, &VolumeLabel::OnDblClick, this, &TLongOrderPanel::TakeMaxOpenVolume);
  connect(closable_label_, &VolumeLabel::OnDblClick, this,
          [this] { FillWithAll(OffsetFlag::kClose, TradeDirection::kSell); });

  QLayout* contract = MakeContractRow("XPComboBox1", "XPComboBox2");
  SetBody(Column({
              Row({u"合约", Grow(contract), hedge_box()}),
              MakeVolumeAndPriceRow(),
              Stretch(),
              Row({Grow(buy_button()), Grow(sell_button())}),
              Row({Grow(max_open_label_), Grow(closable_label_)}),
              Stretch(),
              MakeCommandRow(u"条件", [this] { OpenCondition(); }),
          }),
          kOrderPanelSize, kPanelMargin);
}

FillAnswer TLongOrderPanel::QuickFill(const OrderFill& fill) {
  const bool opens = fill.offset == OffsetFlag::kOpen;
  if (fill.direction == TradeDirection::kSell && opens) return FillAnswer::kCannotOpenShort;
  if (fill.direction == TradeDirection::kBuy && !opens) return FillAnswer::kCannotCloseShort;
  return TwoButtonPanel::QuickFill(fill);
}

void TLongOrderPanel::TakeMaxOpenVolume() {
  TakeOffset(OffsetFlag::kOpen);
  FillVolume(OffsetFlag::kOpen, GetMaxOpenVolume(TradeDirection::kBuy).value_or(0));
  buy_button()->setEnabled(true);
}

PanelOrder TLongOrderPanel::OrderOf(TradeDirection direction) const {
  const bool opens = LongOffsetOf(direction) == OffsetFlag::kOpen;
  PanelOrder order = ButtonOrder(direction, opens ? PressKind::kOpen : PressKind::kClose);
  order.asks_if_short = !opens && volume()->IsUsers();
  return order;
}

std::optional<OffsetFlag> TLongOrderPanel::ChooseOffset(
    std::optional<TradeDirection> direction) const {
  return direction ? std::optional(LongOffsetOf(*direction)) : std::nullopt;
}

void TLongOrderPanel::UpdateLabels() {
  max_open_label_->ShowLots("可开<= %d", GetMaxOpenVolume(TradeDirection::kBuy));
  closable_label_->ShowLots("可平 %d", GetClosableVolume(TradeDirection::kSell));
  UpdateButtonPrices();
}

}  // namespace vexa
