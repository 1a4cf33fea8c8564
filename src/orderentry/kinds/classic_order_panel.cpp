#include "orderentry/kinds/classic_order_panel.h"

#include "orderentry/inputs/choice_pair.h"
#include "orderentry/inputs/price_button.h"
#include "orderentry/inputs/volume_input.h"
#include "orderentry/inputs/volume_label.h"
#include "orderentry/panel_look.h"
#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "tradesession/context/trade_numbers.h"
#include "ui/controls/edits/field_keyboard.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr ConfirmWording kClassicWording{
    .box_key = "传统下单确认", .hedge_in_question = true, .names_market = false};

// A new subscription is answered at once. A later quote is the market moving.
constexpr uint32_t kFirstQuoteMs = 3000;

constexpr int kClassicCaptionHeight = 24;
constexpr int kClassicButtonWidth = 116;
constexpr Color kClassicBuyFace = Rgb(217, 3, 3);
constexpr Color kClassicSellFace = Rgb(29, 160, 34);

}  // namespace

TClassicOrderPanel::TClassicOrderPanel(OrderPanelMgr& manager, QWidget* owner, PanelHostMode mode)
    : TOrderPanel(manager, PanelKind::kClassic, owner, mode),
      direction_(new ChoicePair(MakeRadioButton("XPRadioButton1", u"买入"),
                                MakeRadioButton("XPRadioButton2", u"卖出"))),
      offset_(new ChoicePair(MakeRadioButton("XPRadioButton3", u"开仓"),
                             MakeRadioButton("XPRadioButton4", u"平仓"))),
      price_(new StepInput(new TXPPriceEdit, "XPPriceEdit1", "XPUpDown1")),
      order_button_(new OrderButton("XPButton2", "下 单", kClassicCaptionHeight)),
      max_open_label_(new VolumeLabel("Label4")),
      closable_label_(new VolumeLabel("Label5")) {
  price_->setFixedHeight(kPanelFieldHeight);
  price_->edit().setFont(BoldPanelFont(kPanelNumberHeight));
  SetTextColor(price_->edit(), kPanelInk);
  SetTextColor(*order_button_, Color::kWhite);
  order_button_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Expanding);
  ConnectControls();

  QLayout* contract = MakeContractRow("XPComboBox1", "XPComboBox2");
  QLayout* form = Column({
      Row({u"方向", direction_}),
      Row({u"开平", offset_}),
      Row({u"数量", Grow(volume())}),
      Row({u"价格", Grow(price_)}),
  });
  SetBody(Column({
              Row({u"合约", Grow(contract), hedge_box()}),
              Grow(Row({Grow(form), Gap(4), Sized(order_button_, kClassicButtonWidth)})),
              Row({Grow(max_open_label_), Grow(closable_label_)}),
              MakeCommandRow(u"条件", [this] { OpenCondition(); }),
          }),
          kOrderPanelSize, kPanelMargin);
}

void TClassicOrderPanel::ConnectControls() {
  connect(direction_, &ChoicePair::Chosen, this, [this] {
    FillCounterpartyPrice();
    UpdateLabels();
  });
  connect(offset_, &ChoicePair::Chosen, this, [this] { TakeOffset(GetOffset(), GetDirection()); });
  connect(&price_->edit(), &TXPEdit::textEdited, this, &TClassicOrderPanel::OnPriceSet);
  connect(price_, &StepInput::Stepped, this, &TClassicOrderPanel::StepOwnPrice);
  PlaceOnPress(*order_button_, kClassicWording, [this] { return TypedOrder(); });
  connect(max_open_label_, &VolumeLabel::OnDblClick, this,
          [this] { FillWithAll(OffsetFlag::kOpen, GetDirection()); });
  connect(closable_label_, &VolumeLabel::OnDblClick, this,
          [this] { FillWithAll(OffsetFlag::kClose, GetDirection()); });
}

TradeDirection TClassicOrderPanel::GetDirection() const {
  return direction_->choice() == ChoicePair::kSecond ? TradeDirection::kSell : TradeDirection::kBuy;
}

void TClassicOrderPanel::SetDirection(TradeDirection direction) {
  direction_->SetChoice(direction == TradeDirection::kBuy ? ChoicePair::kFirst
                                                          : ChoicePair::kSecond);
}

OffsetFlag TClassicOrderPanel::GetOffset() const {
  return offset_->choice() == ChoicePair::kSecond ? OffsetFlag::kClose : OffsetFlag::kOpen;
}

void TClassicOrderPanel::SetToClose() { offset_->SetChoice(ChoicePair::kSecond); }

void TClassicOrderPanel::TurnTo(TradeDirection direction) {
  if (direction == GetDirection()) return;
  SetDirection(direction);
  FillCounterpartyPrice();
  UpdateLabels();
}

// The 0 of an empty side of the book is no wish for a market order.
OrderPrice TClassicOrderPanel::GetOrderPrice(TradeDirection) const {
  const std::optional<double> price = ParseOrderPrice(price_->edit().text());
  if (price == 0 && price_source_ == PriceSource::kUser) return OrderPrice::Market();
  return OrderPrice::Limit(std::max(price.value_or(0), 0.0));
}

void TClassicOrderPanel::OnPriceSet() {
  price_source_ = PriceSource::kUser;
  OnNewPrice();
}

void TClassicOrderPanel::FillCounterpartyPrice() {
  const bool is_spent = !IsPriceFor(GetDirection());
  if (price_source_ == PriceSource::kUser && !is_spent && !price_->edit().text().isEmpty()) return;
  price_source_ = PriceSource::kPanel;
  const CContractInfo* contract = GetContract();
  if (!contract) return WriteInField(price_->edit(), {});
  const double price = PriceOfKind(PriceKind::kOpposite, GetDirection(), *contract);
  WriteInField(price_->edit(), FormatOrderPrice(price, contract->GetPriceDecimals()));
}

void TClassicOrderPanel::SetPrice(double price) {
  const CContractInfo* contract = GetContract();
  if (!contract) return;
  const QString text = FormatOrderPrice(price, contract->GetPriceDecimals());
  if (!IsPriceSet(text.toDouble())) return;
  OnPriceSet();
  WriteInField(price_->edit(), text);
}

void TClassicOrderPanel::StepOwnPrice(SpinDirection way) {
  if (const CContractInfo* contract = GetContract()) {
    SetPrice(StepPrice(GetOrderPrice(GetDirection()).value, contract->price_tick, way));
  }
}

PanelOrder TClassicOrderPanel::TypedOrder() const {
  const OrderTicket ticket{.direction = GetDirection(),
                           .price = GetOrderPrice(GetDirection()),
                           .volume = volume()->Volume()};
  const bool own_price = price_source_ == PriceSource::kPanel;
  return {ticket, own_price ? PriceKind::kOpposite : PriceKind::kTyped,
          IsSetToClose() ? PressKind::kClose : PressKind::kOpen};
}

void TClassicOrderPanel::OpenCondition() {
  const double price = GetOrderPrice(GetDirection()).value;
  OpenConditionOrder(
      {.direction = GetDirection(), .offset = GetOffset(), .price_text = Format("%lf", price)},
      price);
}

void TClassicOrderPanel::ResetToDefaults() {
  SetDirection(TradeDirection::kBuy);
  TOrderPanel::ResetToDefaults();
}

void TClassicOrderPanel::Refresh() {
  if (price_source_ == PriceSource::kPanel) FillCounterpartyPrice();
  TOrderPanel::Refresh();
}

void TClassicOrderPanel::OnQuote() {
  const std::optional<uint32_t> since = std::exchange(awaits_quote_since_, std::nullopt);
  const bool is_first = since && TickCount() - *since < kFirstQuoteMs;
  if (is_first && price_source_ == PriceSource::kPanel) FillCounterpartyPrice();
  TOrderPanel::OnQuote();
}

void TClassicOrderPanel::ResetOwnInputs(Typed typed) {
  offset_->SetChoice(ChoicePair::kFirst);
  const ContractCode code = HasTradableContract() ? GetContract()->instrument_id : ContractCode();
  if (std::exchange(priced_code_, code) != code) awaits_quote_since_ = TickCount();
  // As on the other panels, only a typed price outlasts an order.
  if (typed == Typed::kGoes) price_source_ = PriceSource::kPanel;
  FillCounterpartyPrice();
}

void TClassicOrderPanel::FillOwnInputs(const OrderFill& fill) {
  if (fill.direction) SetDirection(*fill.direction);
  if (fill.offset && IsClosing(*fill.offset)) offset_->SetChoice(ChoicePair::kSecond);
  FillDefaultVolume(GetOffset(), GetDirection());
  FillCounterpartyPrice();
  SetPrice(fill.price);
  OfferField(price_->edit());
}

void TClassicOrderPanel::UpdateLabels() {
  const TradeDirection direction = GetDirection();
  order_button_->SetFaceColor(direction == TradeDirection::kBuy ? kClassicBuyFace
                                                                : kClassicSellFace);
  closable_label_->ShowLots("可平手数：%-6d", GetClosableVolume(direction));
  max_open_label_->ShowLots("可开手数：<= %-6d", GetMaxOpenVolume(direction));
  if (MaxOpenQueryFailed()) max_open_label_->setText("查询可开数量失败");
  SetTextColor(*max_open_label_, MaxOpenQueryFailed() ? kPanelRise : Color::kWindowText);
}

}  // namespace vexa
