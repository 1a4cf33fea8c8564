// Which of the ticket's orders are on offer, and sending them.
#include "orderentry/rules/contract_lists.h"
#include "orderentry/rules/press_plan.h"
#include "orderentry/rules/press_texts.h"
#include "orderentry/rules/quote_wait.h"
#include "tradesession/context/price_field.h"
#include "tradesession/context/trade_numbers.h"
#include "tradewindow/entry/entry_ticket.h"

namespace vexa {

void EntryTicket::EnterMode(EntryMode mode) {
  TurnTo(mode);
  mode_is_rows_ = false;
  aim_.OnOffset(IsClosing(OffsetOfMode()));
}

void EntryTicket::TurnTo(EntryMode mode) {
  mode_ = mode;
  FollowLots();
  IsClosing(OffsetOfMode()) ? ShowClosableVolumes() : WarnOfExpressOrders();
  OfferAllButtons();
}

void EntryTicket::SetMode(EntryMode mode) {
  EnterMode(mode);
  if (!volume_is_users_) ApplyDefaultOrderVolume();
}

OffsetFlag EntryTicket::OffsetOfMode() const {
  if (mode_ == EntryMode::kCloseToday) return OffsetFlag::kCloseToday;
  return mode_ == EntryMode::kClose ? OffsetFlag::kClose : OffsetFlag::kOpen;
}

void EntryTicket::Reset() {
  at_market_ = false;
  RestoreDefaultPriceKind();
  SetHedge(DefaultHedge());
  TurnTo(EntryMode::kOpen);
  aim_.OnDefaults();
  ApplyDefaultOrderVolume();
}

bool EntryTicket::Offers(TradeDirection direction, OffsetFlag offset) const {
  return !closing_only_ || (direction == closing_only_ && offset == OffsetFlag::kClose);
}

bool EntryTicket::Offers(TradeDirection direction) const {
  return OnlyButtonOffered().value_or(direction) == direction;
}

std::optional<TradeDirection> EntryTicket::OnlyButtonOffered() const {
  if (mode_ == EntryMode::kBuyOpen) return TradeDirection::kBuy;
  if (mode_ == EntryMode::kSellOpen) return TradeDirection::kSell;
  return IsClassic() || IsClosing(OffsetOfMode()) ? closing_only_ : std::nullopt;
}

void EntryTicket::OfferAllButtons() {
  closing_only_.reset();
  Q_EMIT Changed();
}

void EntryTicket::PrepareClose(const PositionKey& position, bool one_button) {
  ChooseCode(position.instrument_id, position.hedge);
  if (!contract()) return;
  if (!IsClassic()) {
    EnterMode(EntryMode::kClose);
    mode_is_rows_ = true;
  }
  if (one_button) closing_only_ = ClosingDirection(position.direction);
  at_market_ = false;
  ShowKindName();
  SetCloseVolume(position);
  aim_.OnFilledIn(position);
}

void EntryTicket::PrepareCloseOfOrder(const PositionKey& opened) {
  ChooseCode(opened.instrument_id, opened.hedge);
  if (!contract()) return;
  if (IsClassic()) {
    at_market_ = false;
    ShowKindName();
  }
  const bool closes = IsClassic() ? ClosableOfPosition(opened) > 0 : IsClosing(OffsetOfMode());
  closes ? SetCloseVolume(opened) : ApplyDefaultOrderVolume();
  closes ? aim_.OnFilledIn(opened) : aim_.EndFill();
}

LotCounts EntryTicket::PressTarget() const { return {{{code_, {}, hedge_}, 0}}; }

QString EntryTicket::HoldBack(TradeDirection direction, OffsetFlag offset) {
  OnPressed();
  if (changed_.IsRunning()) return kHasChangedText;
  if (!contract()) return MissingContractText(code_text_, view_shows_main_);
  const int volume = VolumeToSend();
  const PositionKey position{code_, SideClosedBy(direction), hedge_};
  if (!IsClosing(offset) || volume == 0 || LotsToSend(position, volume) > 0) return {};
  session_.account()->orders().EndOpenings(code_);
  const InvestorPosition_Lite* held = FindPosition(position);
  if (!held) return TextWithoutLots(kNoneToCloseText);
  return held->closing_volume > 0 ? kCloseUnansweredText : kLotsAreFrozenText;
}

int EntryTicket::LotsKeptFrom(TradeDirection direction, OffsetFlag offset) const {
  const InvestorPosition_Lite* held = FindPosition({code_, SideClosedBy(direction), hedge_});
  if (!held || !IsClosing(offset)) return 0;
  return LotsHeld{held->volume, held->ClosableVolume()}.KeptOf(VolumeToSend());
}

QString EntryTicket::HoldBackInMode(TradeDirection direction) {
  if (mode_turned_.IsRunning()) return kHasChangedText;
  const OffsetFlag offset = OffsetOfMode();
  const PanelOrder order{{code_, direction, offset, hedge_}};
  const bool is_held = FindPosition(PositionMetBy(order.ticket));
  if (contract() && IsClosing(offset) && !is_held) return TextWithoutLots(kChooseOpeningText);
  const bool opens = contract() && !IsClosing(offset);
  if (!opens || !aim_.PlanOf(*this, order).says_first) return HoldBack(direction, offset);
  OnPressed();
  aim_.OnPressed(*this, order, {.says_first = true});
  return aim_.OpensNextText(order);
}

QString EntryTicket::TextWithoutLots(const char* text) const {
  return NoneToCloseText(session_.account()->book(), code_, hedge_, text);
}

ManualTicket EntryTicket::TakeTicket(TradeDirection direction, OffsetFlag offset) {
  WarnOfExpressOrders();
  // The list of positions may have followed a ladder meanwhile.
  Q_EMIT ContractShown(stock_);
  if (!IsClosing(offset)) FillInToOpen();
  SetVolume(VolumeToSend());
  return {code_text_, direction, offset, hedge_, at_market_, price_text_, volume_text_.toInt()};
}

// No more lots than have shown, and with the hedge flag that shows. The panels' style has no box.
void EntryTicket::FillInToOpen() {
  const int shown = VolumeToSend();
  if (!IsClassic()) EndHedgeOfRow();
  aim_.EndFill();
  if (volume_is_users_ || !contract()) return;
  OfferVolume(std::min(shown, contract()->default_open_volume));
}

bool EntryTicket::PlaceOrder(TradeDirection direction, OffsetFlag offset) {
  TradeAccount* account = session_.AccountForOrders();
  if (!account || RefusesVolume()) return false;
  const auto before = std::tuple(volume_text_, hedge_, hedge_is_rows_);
  const std::optional<PositionKey> filled_in = aim_.filled_in();
  const ManualTicket order = TakeTicket(direction, offset);
  const PositionKey position{code_, SideClosedBy(direction), order.hedge};
  // While it waits for its quote, an earlier one may take what it was to close.
  const auto place = [=, this](OrderService& service) {
    ManualTicket fitted = order;
    if (IsClosing(offset)) fitted.volume = LotsToSend(position, order.volume);
    if (fitted.volume > 0) return service.PlaceManualOrder(fitted);
    service.EndOpenings(position.instrument_id);
    ShowWarning(kLotsAreClosedText);
    return false;
  };
  if (!Send(order, place)) {
    // A close has changed nothing, but its position may have gone meanwhile.
    const bool is_back = !IsClosing(offset) && code_text_ == order.instrument_id;
    if (is_back) std::tie(volume_text_, hedge_, hedge_is_rows_) = before;
    if (is_back && filled_in) aim_.OnFilledIn(*filled_in);
    Q_EMIT Changed();
    return false;
  }
  price_is_spent_ = true;
  OnPressed();
  OfferAllButtons();
  Q_EMIT OrderSent();
  return true;
}

bool EntryTicket::PlaceOrderInMode(TradeDirection direction) {
  const PanelOrder order{{code_, direction, OffsetOfMode(), hedge_}};
  if (!PlaceOrder(direction, order.ticket.offset)) return false;
  if (!IsClosing(order.ticket.offset)) aim_.OnPressed(*this, order, {.opens = 1});
  const bool is_for_one_order = mode_ == EntryMode::kBuyOpen || mode_ == EntryMode::kSellOpen;
  if (is_for_one_order && session_.settings().reset_to_open) TurnTo(EntryMode::kOpen);
  return true;
}

void EntryTicket::PlaceAutoOffsetOrder(TradeDirection direction) {
  TradeAccount* account = session_.AccountForOrders();
  if (!account || RefusesVolume()) return;
  const ManualTicket order = TakeTicket(direction, OffsetFlag::kOpen);
  Send(order, [order](OrderService& service) { return service.PlaceAutoOffsetOrder(order); });
}

bool EntryTicket::Send(const ManualTicket& order, std::function<bool(OrderService&)> place) {
  OrderService& service = session_.account()->orders();
  const bool has_price = order.at_market || PriceInField(order.price_text) != 0;
  if (has_price || !contract() || !service.old_prices().AwaitsQuote(*contract())) {
    return place(service);
  }
  const PressKind press = IsClosing(order.offset) ? PressKind::kClose : PressKind::kOpen;
  QuoteWait::Begin(*this, session_, {stock_, order.direction, press},
                   [this, place = std::move(place)] { place(session_.account()->orders()); });
  return true;
}

std::optional<ConditionDraft> EntryTicket::DraftConditionOrder() {
  if (!session_.AccountForOrders() || RefusesVolume()) return std::nullopt;
  const CContractInfo* typed = contract();
  // The last price is what most conditions watch, and no price to order at.
  const bool names_kind =
      price_kind_ != PriceKind::kLast && price_text_ == GetPriceTypeName(price_kind_);

  QString refusal;
  if (code_text_.isEmpty()) {
    refusal = "请先选择合约。  ";
  } else if (TypedPrice() == 0 && !names_kind) {
    refusal = "请填入正确的下单价格。  ";
  } else if (!typed) {
    refusal = "指定的合约不存在或不可交易。  ";
  } else if (!IsPriceOnTick(TypedPrice(), typed->price_tick)) {
    refusal = OffTickPriceText(*typed);
  } else {
    std::optional offset = OffsetOfMode();
    if (IsClassic()) offset = closing_only_ ? std::optional(OffsetFlag::kClose) : std::nullopt;
    return ConditionDraft{typed->instrument_id,
                          OnlyButtonOffered(),
                          offset,
                          price_text_,
                          ParseOrderVolume(volume_text_),
                          hedge()};
  }
  ShowWarning(refusal, "提示");
  Q_EMIT PriceRefused();
  return std::nullopt;
}

void EntryTicket::ResetAfterConditionOrder() {
  OfferAllButtons();
  if (session_.settings().reset_to_now && !at_market_) RestoreDefaultPriceKind();
}

}  // namespace vexa
