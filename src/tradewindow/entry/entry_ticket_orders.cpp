// Which of the ticket's orders are on offer, and sending them.
#include "orderentry/rules/quote_wait.h"
#include "tradesession/context/price_field.h"
#include "tradesession/context/trade_numbers.h"
#include "tradewindow/entry/entry_ticket.h"

namespace vexa {

void EntryTicket::EnterMode(EntryMode mode) {
  mode_ = mode;
  mode_is_rows_ = false;
  IsClosing(OffsetOfMode()) ? ShowClosableVolumes() : WarnOfExpressOrders();
  OfferAllButtons();
}

void EntryTicket::SetMode(EntryMode mode) {
  EnterMode(mode);
  ApplyDefaultOrderVolume();
}

OffsetFlag EntryTicket::OffsetOfMode() const {
  if (mode_ == EntryMode::kCloseToday) return OffsetFlag::kCloseToday;
  return mode_ == EntryMode::kClose ? OffsetFlag::kClose : OffsetFlag::kOpen;
}

void EntryTicket::Reset() {
  at_market_ = false;
  RestoreDefaultPriceKind();
  SetHedge(DefaultHedge());
  SetMode(EntryMode::kOpen);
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
  close_prepared_ = false;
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
  close_prepared_ = true;
  at_market_ = false;
  ShowKindName();
  SetCloseVolume(position);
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
  close_prepared_ = closes;
}

PressMeaning EntryTicket::MeaningOf(TradeDirection direction, OffsetFlag offset) const {
  const int opens = IsClosing(offset) ? 0 : VolumeToSend();
  const PositionKey position{code_, SideClosedBy(direction), hedge_};
  return {{position, {opens, opens, seen_lots_.Now(position).closable, IsClosing(offset)}}};
}

ManualTicket EntryTicket::TakeTicket(TradeDirection direction, OffsetFlag offset) {
  WarnOfExpressOrders();
  SetVolume(VolumeToSend());
  return {code_text_, direction, offset, hedge_, at_market_, price_text_, volume_text_.toInt()};
}

std::optional<QuickSeries::Order> EntryTicket::PlaceOrder(TradeDirection direction,
                                                          OffsetFlag offset,
                                                          const PressTerms& terms) {
  TradeAccount* account = session_.AccountForOrders();
  if (!account || RefusesVolume()) return std::nullopt;
  const ManualTicket order = TakeTicket(direction, offset);
  const PositionKey position{code_, SideClosedBy(direction), hedge_};
  const int lots = terms.lots.value_or(order.volume);
  // While it waits for its quote, an earlier one may take what it was to close.
  const auto place = [=, this](OrderService& service) {
    ManualTicket fitted = order;
    if (terms.lots) {
      fitted.volume = std::min(lots, seen_lots_.Now(position).closable);
    } else {
      fitted.volume = IsClosing(offset) ? seen_lots_.LeftOf(lots, position)
                                        : std::min(lots, LimitFor(position, terms.limits));
    }
    if (fitted.volume > 0) return service.PlaceManualOrder(fitted);
    ShowWarning(kLotsAreClosedText);
    return false;
  };
  if (!Send(order, place)) return std::nullopt;
  OfferAllButtons();
  QuickSeries::Get().WhenOver(*this, [this](QuickSeries::Over) {
    EndPreparedOrder();
    ResetPriceAfterOrder();
  });
  Q_EMIT OrderSent();
  using enum QuickSeries::Rest;
  return QuickSeries::Order{&session_, position, IsClosing(offset) ? kClose : kAnew, lots};
}

std::optional<QuickSeries::Order> EntryTicket::PlaceOrderInMode(TradeDirection direction,
                                                                const PressTerms& terms) {
  const auto sent = PlaceOrder(direction, OffsetOfMode(), terms);
  if (!sent) return std::nullopt;
  QuickSeries::Get().WhenOver(*this, [this](QuickSeries::Over) {
    EndPreparedOrder();
    ResetPriceAfterOrder();
    ResetModeAfterOrder();
  });
  return sent;
}

void EntryTicket::OnOrderRefused(GbkView code) {
  if (SameContract(code_, code)) QuickSeries::Get().DropTask(*this);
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
  QuoteWait::Begin(*this, session_, {stock_, order.direction, order.offset},
                   [this, place = std::move(place)] { place(session_.account()->orders()); });
  return true;
}

void EntryTicket::ResetModeAfterOrder() {
  if (!session_.settings().reset_to_open) return;
  SetHedge(DefaultHedge());
  SetMode(EntryMode::kOpen);
}

void EntryTicket::EndPreparedOrder() {
  OfferAllButtons();
  if (mode_is_rows_ && session_.settings().reset_to_open) {
    EnterMode(EntryMode::kOpen);
    if (!volume_is_users_) ApplyDefaultOrderVolume();
  }
  EndHedgeOfRow();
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
  if (!IsClassic()) ResetModeAfterOrder();
  if (session_.settings().reset_to_now && !at_market_) RestoreDefaultPriceKind();
}

}  // namespace vexa
