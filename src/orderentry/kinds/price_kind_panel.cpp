#include "orderentry/kinds/price_kind_panel.h"

#include "orderentry/inputs/volume_input.h"
#include "orderentry/panel_look.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kPanelVolumeWidth = 100;

}  // namespace

PriceKindPanel::PriceKindPanel(OrderPanelMgr& manager, PanelKind kind, QWidget* owner,
                               PanelHostMode mode, std::span<const PriceKind> offered)
    : TOrderPanel(manager, kind, owner, mode), price_(new PriceInput(offered)) {
  price_->setFixedHeight(kPanelFieldHeight);
  SetTextColor(price_->edit(), kPanelInk);
  connect(price_, &PriceInput::Changed, this, &PriceKindPanel::OnNewPrice);
  connect(price_, &PriceInput::Changed, this, &PriceKindPanel::UpdateButtonPrices);
  connect(price_, &PriceInput::Stepped, this, &PriceKindPanel::StepOwnPrice);
}

QLayout* PriceKindPanel::MakeVolumeAndPriceRow() {
  return Row({u"数量", Sized(volume(), kPanelVolumeWidth), Gap(4), u"价格", Grow(price_)});
}

OrderPrice PriceKindPanel::GetOrderPrice(TradeDirection direction) const {
  const CContractInfo* contract = GetContract();
  if (!contract) return {};
  return price_->PriceFor(direction, *contract, session().settings().auto_adjust_price);
}

QString PriceKindPanel::ButtonPriceText(TradeDirection direction) const {
  const double value = GetOrderPrice(direction).value;
  return value > 0 ? FormatOrderPrice(value, GetContract()->GetPriceDecimals()) : QString();
}

PanelOrder PriceKindPanel::ButtonOrder(TradeDirection direction, PressKind press) const {
  const OrderTicket ticket{
      .direction = direction, .price = GetOrderPrice(direction), .volume = volume()->Volume()};
  return {ticket, price_->kind(), press, session().settings().auto_adjust_price};
}

void PriceKindPanel::ResetOwnInputs(Typed typed) {
  if (typed == Typed::kStays) return;
  default_kind_ = GetDefaultPriceKind(session().settings());
  price_->SetKind(default_kind_);
}

void PriceKindPanel::TakeNewDefaults() {
  TOrderPanel::TakeNewDefaults();
  const PriceKind now = GetDefaultPriceKind(session().settings());
  const PriceKind before = std::exchange(default_kind_, now);
  if (before != now && price_->kind() == before) price_->SetKind(now);
}

void PriceKindPanel::FillOwnInputs(const OrderFill& fill) {
  if (const CContractInfo* contract = GetContract()) {
    price_->SetPrice(fill.price, contract->GetPriceDecimals());
  }
  OfferField(price_->edit());
}

void PriceKindPanel::OnQuote() {
  UpdateButtonPrices();
  TOrderPanel::OnQuote();
}

void PriceKindPanel::StepOwnPrice(SpinDirection way) {
  const CContractInfo* contract = GetContract();
  if (!contract) return;
  const double base = PanelStepBase(GetOrderPrice(TradeDirection::kBuy).value,
                                    GetOrderPrice(TradeDirection::kSell).value, way);
  price_->SetPrice(StepPrice(base, contract->price_tick, way), contract->GetPriceDecimals());
}

}  // namespace vexa
