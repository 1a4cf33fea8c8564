// The ticket's price.
#include "core/process_values.h"
#include "tradesession/context/price_field.h"
#include "tradesession/context/trade_numbers.h"
#include "tradewindow/entry/entry_ticket.h"
#include "ui/controls/edits/number_text.h"

namespace vexa {
namespace {

PriceKind PriceKindOfSetting(const TradeSettings& settings) {
  const PriceKind kind = PriceKindOfCode(settings.default_price);
  return std::ranges::count(kEntryPriceKinds, kind) > 0 ? kind : PriceKind::kOpposite;
}

}  // namespace

// Read as it is for sending. 0 for a kind.
double EntryTicket::TypedPrice() const { return PriceInField(price_text_); }

double EntryTicket::BarePrice(PriceKind kind, TradeDirection direction) const {
  if (const double typed = TypedPrice(); typed != 0) return typed;
  return PriceOfKind(kind, direction, *contract(),
                     {.use_last_close = session_.settings().use_last_close});
}

// Nothing is put right yet: "0" may be the start of "0.5".
void EntryTicket::TypePrice(const QString& text) {
  price_text_ = text;
  price_is_spent_ = false;
  Q_EMIT Changed();
}

void EntryTicket::WritePrice(const QString& text) {
  price_text_ = contract() ? text : QString();
  const bool is_number = TypedPrice() != 0 || IsBrokenNumber(price_text_);
  if (contract() && (at_market_ || !is_number)) {
    price_text_ = GetPriceTypeName(at_market_ ? PriceKind::kMarket : price_kind_);
  }
  Q_EMIT Changed();
}

void EntryTicket::SetPrice(double price) {
  if (!contract() || !IsPriceSet(price)) return;
  price_is_spent_ = false;
  WritePrice(FormatOrderPrice(price, contract()->GetPriceDecimals()));
}

void EntryTicket::SetPriceKind(PriceKind kind) {
  price_kind_ = kind;
  ShowKindName();
}

void EntryTicket::RestoreDefaultPriceKind() {
  SetPriceKind(PriceKindOfSetting(session_.settings()));
}

void EntryTicket::TakeNewDefaultPriceKind() {
  price_kind_ = PriceKindOfSetting(session_.settings());
  WritePrice(price_text_);
}

void EntryTicket::SetAtMarket(bool at_market) {
  at_market_ = at_market;
  WritePrice(price_text_);
}

void EntryTicket::StepPrice(SpinDirection way) {
  if (!contract() || at_market_) return;
  const double tick = contract()->price_tick;
  double base = TypedPrice();
  if (base == 0) base = EntryStepBase(price_kind_, QuotePrices::Of(*contract()), tick, way);
  SetPrice(vexa::StepPrice(base, tick, way, OffTickStep::kAWholeTick));
}

bool EntryTicket::SetOrderPriceFromChart(STKPTR stock, double price) {
  // Where a double click orders, the single click before it must leave the button chosen.
  const bool keeps_button = GrapPriceMode() == PriceGrab::kSingleClick && OnlyButtonOffered();
  if (!FillOrderPanelFromView(stock)) return false;
  if (!IsClassic() && !keeps_button) SetAtMarket(false);
  SetPrice(price);
  return true;
}

QString EntryTicket::ButtonPrice(TradeDirection direction) const {
  const bool has_price = TypedPrice() != 0 || price_text_ == GetPriceTypeName(price_kind_);
  if (!contract() || at_market_ || !has_price) return {};
  return FormatOrderPrice(BarePrice(price_kind_, direction), contract()->GetPriceDecimals());
}

QString EntryTicket::ClassicPrice(TradeDirection direction) const {
  if (!contract()) return {};
  const bool shows_book = at_market_ || price_kind_ == PriceKind::kQueue;
  return FormatOrderPrice(BarePrice(shows_book ? PriceKind::kOpposite : price_kind_, direction),
                          contract()->GetPriceDecimals());
}

}  // namespace vexa
