/*
 * Turns a kind of price into a number from a contract's quote, and kinds into names and back.
 * QuotePrices::Of reads the stored quote into plain prices with 0 for what is missing; PriceOfKind
 * picks one of them by kind and direction, moves it by ticks, and gives 0 if no usable price
 * results. The texts for the user go through the same choice of field, so a message names the very
 * price that was missing.
 */
#include "tradesession/orders/order_price.h"

#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"
#include "tradesession/context/position_key.h"
#include "tradesession/context/trade_numbers.h"

namespace vexa {
namespace {

// By the kind's number.
constexpr const char* kPriceKindNames[] = {
    "对手价",
    "对手价",
    "",
    "挂单价",
    "最新价",
    "涨停价",
    "跌停价",
    "市价",
    "即时成交剩余撤销",
    "即时成交剩余转限价",
    "一档即成剩撤",
    "一档即成剩转限价",
    "五档即成剩撤",
    "五档即成剩转限价",
    "对手价超一",
    "对手价超二",
};

// Ties a member of QuotePrices to its name for the user, so that PriceOfKind and MissingPriceText
// cannot disagree about the field.
struct QuoteField {
  double QuotePrices::* price;
  const char* name;
};

constexpr QuoteField kAskField{&QuotePrices::ask, "卖一价"};
constexpr QuoteField kBidField{&QuotePrices::bid, "买一价"};

std::optional<QuoteField> QuoteFieldOf(PriceKind kind, TradeDirection direction) {
  const bool buys = direction == TradeDirection::kBuy;
  switch (kind) {
    case PriceKind::kOpposite:
    case PriceKind::kOppositePlusOne:
    case PriceKind::kOppositePlusTwo:
      return buys ? kAskField : kBidField;
    case PriceKind::kQueue:
      return buys ? kBidField : kAskField;
    case PriceKind::kLast:
      return QuoteField{&QuotePrices::last, "最新价"};
    case PriceKind::kLimitUp:
      return QuoteField{&QuotePrices::limit_up, "涨停价"};
    case PriceKind::kLimitDown:
      return QuoteField{&QuotePrices::limit_down, "跌停价"};
    default:
      return std::nullopt;
  }
}

// The two fixed kinds ignore the caller's adjustment, and a daily limit is not moved at all, since
// a step beyond it would leave the allowed range.
int TicksAddedBy(PriceKind kind, int adjustment) {
  if (kind == PriceKind::kOppositePlusOne) return 1;
  if (kind == PriceKind::kOppositePlusTwo) return 2;
  return kind == PriceKind::kLimitUp || kind == PriceKind::kLimitDown ? 0 : adjustment;
}

}  // namespace

// Keeps the result a valid index into the name table: 0, negative numbers and those past its end
// become 1.
PriceKind PriceKindOfCode(int code) {
  return code >= 1 && code < std::ssize(kPriceKindNames) ? static_cast<PriceKind>(code)
                                                         : PriceKind::kOpposite;
}

QString GetPriceTypeName(PriceKind kind) {
  return kPriceKindNames[CodeOf(PriceKindOfCode(CodeOf(kind)))];
}

PriceKind ParsePriceTypeName(const QString& text) {
  // Without this an empty text would match the empty entry in the table and come out as kTyped.
  if (text.isEmpty()) return PriceKind::kOpposite;
  const auto* found =
      std::ranges::find_if(kPriceKindNames, [&](auto name) { return text == name; });
  // A text that is not found gives the table's length, which PriceKindOfCode turns into kOpposite.
  // The first entry, at 0, ends there too.
  return PriceKindOfCode(found - kPriceKindNames);
}

bool OrderPrice::IsValid() const { return is_market() || IsPriceSet(value); }

QuotePrices QuotePrices::Of(const CContractInfo& contract) {
  const IDS* name = contract.NameRecord();
  const QuoteRecord* quote = name ? GetQuoteRecord(contract.stock) : nullptr;
  if (!quote) return {};
  const auto price = [name](int32_t stored) { return name->ToPrice(ValueOrZero(stored)); };
  return {price(quote->last),     price(quote->bids[0].price), price(quote->asks[0].price),
          price(quote->limit_up), price(quote->limit_down),    price(quote->prev_close)};
}

double PriceOfKind(PriceKind kind, TradeDirection direction, const QuotePrices& quote, double tick,
                   PriceRule rule) {
  const std::optional<QuoteField> field = QuoteFieldOf(kind, direction);
  if (!field) return 0;
  double price = quote.*field->price;
  const bool of_the_book = field->price == kBidField.price || field->price == kAskField.price;
  // A bid or an ask alone at 0 is a one-sided market, not a missing quote, so the previous close
  // does not replace it and the result is 0.
  const bool missing = of_the_book ? quote.bid == 0 && quote.ask == 0 : price == 0;
  if (missing && rule.use_last_close) price = quote.prev_close;
  if (!IsPriceSet(price)) return 0;
  // A buy goes up and a sell goes down: with a tick of 0.5 and 2 ticks, a buy at an ask of 100
  // gives 101 and a sell at a bid of 99.5 gives 98.5. A previous close that stands in is moved in
  // the same way.
  price += SignOf(direction) * (TicksAddedBy(kind, rule.adjust_ticks) * tick);
  return IsPriceSet(price) ? price : 0;
}

QString MissingPriceText(PriceKind kind, TradeDirection direction) {
  const std::optional<QuoteField> field = QuoteFieldOf(kind, direction);
  return field ? Format("%s为 0 ，请手工设定下单价格。", field->name) : "请填入正确的下单价格。  ";
}

QString OffTickPriceText(const CContractInfo& contract) {
  return Format("下单价格应为 %.*f 的倍数。  ", contract.GetPriceDecimals(), contract.price_tick);
}

}  // namespace vexa
