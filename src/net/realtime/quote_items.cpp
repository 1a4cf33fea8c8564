// The items that move an instrument's quote. What has changed is always judged against the record
// as it was before the item.
#include "core/compare.h"
#include "core/no_value.h"
#include "marketdata/codes/virtual_contracts.h"
#include "marketdata/market/live_quotes.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/quote_notice.h"
#include "marketdata/market/trading_day.h"
#include "net/realtime/item_handlers.h"
#include "platform/os/messages.h"
#include "platform/os/numbers.h"

namespace vexa {
namespace {

using enum QuoteChange;

constexpr double kVolumeTolerance = 1e-6;

// The instrument that an item is about.
struct Target {
  TMarketData& market;
  STKPTR stock;
  QuoteRecord& quote;
};

std::optional<Target> FindTarget(uint16_t market_code, GbkView code) {
  TMarketData* market = FindMarketByCode(market_code);
  const IDS* record = market ? market->FindStockByCode(code) : nullptr;
  if (!record) return std::nullopt;
  // Among thousands of instruments both records are cold: wait for them together.
  __builtin_prefetch(&market->recent_trades()[record->index]);
  return Target{*market, STKPTR::FromNameRecord(record), market->quotes()[record->index]};
}

// Without a branch: whether a field has moved is as good as random.
QuoteChanges If(bool condition, QuoteChange change) {
  return QuoteChanges::fromInt(condition * static_cast<uint32_t>(change));
}

bool VolumeChanged(double old_volume, double new_volume) {
  const int64_t old_lots = SaturateCast<int64_t>(old_volume);
  return old_lots != 0 && old_lots != SaturateCast<int64_t>(new_volume);
}

QuoteChanges LevelChanges(DepthLevel old, RtLevel now, QuoteChange price, QuoteChange volume) {
  return If(old.price != now.price, price) |
         If((old.volume != 0) & (old.volume != now.volume), volume);
}

template <typename Item>
QuoteChanges DepthChanges(const QuoteRecord& old, const Item& item) {
  QuoteChanges changes = LevelChanges(old.bids[0], item.bids[0], kBidPrice, kBidVolume) |
                         LevelChanges(old.asks[0], item.asks[0], kAskPrice, kAskVolume);
  for (int i = 1; i < Item::kLevels; ++i) {
    changes |= LevelChanges(old.bids[i], item.bids[i], kDeepBidPrice, kDeepBidVolume) |
               LevelChanges(old.asks[i], item.asks[i], kDeepAskPrice, kDeepAskVolume);
  }
  return changes;
}

// 0 is a side of the book on which nobody stands, as at a price limit.
QuoteChanges TradeSide(int32_t last, int32_t bid, int32_t ask) {
  if (ask != 0 && last >= ask) return kBuyerInitiated;
  if (bid != 0 && last <= bid) return kSellerInitiated;
  if (ask == 0) return If(last != 0, kSellerInitiated);
  if (bid == 0) return If(last != 0, kBuyerInitiated);
  return last > (int64_t{bid} + ask) / 2 ? kBuyerInitiated : kSellerInitiated;
}

template <typename Item>
QuoteChanges TradeSide(const QuoteRecord& old, const Item& item) {
  if (old.bids[0].price == 0 && old.asks[0].price == 0) {
    return TradeSide(item.last, item.bids[0].price, item.asks[0].price);
  }
  return TradeSide(item.last, old.bids[0].price, old.asks[0].price);
}

template <typename Item>
QuoteChanges TradeChanges(const Target& target, const Item& item) {
  const QuoteRecord& old = target.quote;
  const bool price_moved = item.last != old.last;
  const bool traded = item.volume > old.volume ||
                      (price_moved && target.market.IsVolumeTickType(target.stock.type));
  return If(price_moved, kLast) | If(VolumeChanged(old.volume, item.volume), kVolume) |
         If(traded, kNewTrade);
}

template <typename Item>
QuoteChanges QuoteChangesOf(const Target& target, const Item& item) {
  const QuoteRecord& old = target.quote;
  QuoteChanges changes = TradeChanges(target, item) |
                         If(VolumeChanged(old.last_volume, item.last_volume), kLastVolume);
  if constexpr (requires { item.settlement; }) {
    changes |= If(item.settlement != old.settlement, kSettlement);
  }
  if (!target.market.IsIndexType(target.stock.type)) changes |= DepthChanges(old, item);
  if (changes.testFlag(kNewTrade)) changes |= TradeSide(old, item);
  return changes;
}

template <typename T>
void PushFront(T (&series)[kRecentTradeCount], T newest) {
  for (int i = kRecentTradeCount - 1; i > 0; --i) series[i] = series[i - 1];
  series[0] = newest;
}

// The list holds the trades before the current one, each with the book that stood then.
void RememberOldTrade(const Target& target) {
  const QuoteRecord& old = target.quote;
  RecentTrades& recent = target.market.recent_trades()[target.stock.index];
  PushFront(recent.last, old.last);
  PushFront(recent.bid, old.bids[0].price != 0 ? old.bids[0].price : old.last);
  PushFront(recent.ask, old.asks[0].price != 0 ? old.asks[0].price : old.last);
  PushFront(recent.volume, SaturateCast<uint32_t>(old.volume));
}

template <typename Item>
bool PricesDiffer(const QuoteRecord& quote, const Item& item) {
  return item.last != quote.last || item.high != quote.high || item.low != quote.low;
}

// A time that has yet to come today is an earlier day's.
DateTimeFields TradingDayOf(const TMarketData& market, const DateTimeFields& time) {
  const bool has_come = AwaitsNextDay(market) || time.MinuteOfDay() <= market.clock_minute() + 1;
  return has_come ? market.trading_day() : LastTradingDay(market);
}

void StampTime(const Target& target, uint32_t hhmmss) {
  target.market.AdvanceClock(hhmmss);
  const DateTimeFields own =
      hhmmss != 0 ? DateTimeFields::FromYmdHms(0, hhmmss) : target.market.clock();
  const DateTimeFields day = TradingDayOf(target.market, own);
  target.quote.time = {day.month, day.day, own.hour, own.minute, own.second};
}

// Until a price has a value, a server may mark it as missing.
template <typename Item>
std::optional<Item> ReadItem(ByteView body) {
  auto item = body.Read<Item>();
  if (!item) return std::nullopt;
  item->high = ValueOrZero(item->high);
  item->low = ValueOrZero(item->low);
  item->last = ValueOrZero(item->last);
  if constexpr (requires { item->average; }) item->average = ValueOrZero(item->average);
  if constexpr (requires { item->settlement; }) item->settlement = ValueOrZero(item->settlement);
  return item;
}

// Not every server sends the static record again once the day has its open. The first trade tells
// it, if this is the first or all have had the same price.
template <typename Item>
void TakeOpen(QuoteRecord& quote, const Item& item) {
  const bool is_first = quote.volume == 0 && !quote.time.empty();
  if (quote.open == 0 && item.volume > 0 && (is_first || item.high == item.low)) {
    quote.open = item.last;
  }
}

template <typename Item>
void StoreTrade(QuoteRecord& quote, const Item& item) {
  quote.high = item.high;
  quote.low = item.low;
  quote.last = item.last;
  quote.volume = item.volume;
  quote.amount = item.amount;
}

// Levels deeper than the item's keep what they had.
template <typename Item>
void StoreQuote(QuoteRecord& quote, const Item& item) {
  StoreTrade(quote, item);
  quote.open_interest = item.open_interest;
  quote.last_volume = item.last_volume;
  quote.average = item.average;
  if constexpr (requires { item.settlement; }) quote.settlement = item.settlement;
  for (int i = 0; i < Item::kLevels; ++i) {
    quote.bids[i] = {item.bids[i].price, item.bids[i].volume};
    quote.asks[i] = {item.asks[i].price, item.asks[i].volume};
  }
}

void AdvanceClocksOf(std::span<const STKPTR> stocks, uint32_t hhmmss) {
  for (const STKPTR stock : stocks) {
    if (TMarketData* market = FindMarketByIndex(stock.market)) market->AdvanceClock(hhmmss);
  }
}

// Looks the mirrors up afresh after each notice.
void MirrorQuote(const QuoteNotice& real) {
  for (size_t i = 0; i < FindVirtualContracts(real.stock).size(); ++i) {
    const STKPTR mirror = FindVirtualContracts(real.stock)[i];
    if (!mirror.IsValid() || !real.stock.IsValid()) continue;
    QuoteRecord& shown = *GetQuoteRecord(mirror);
    // That comes with the rankings, to each instrument its own.
    const float fast_change = shown.fast_change_percent;
    shown = *GetQuoteRecord(real.stock);
    shown.fast_change_percent = fast_change;
    *GetRecentTrades(mirror) = *GetRecentTrades(real.stock);
    Send(FrameHandle(), QuoteNotice{mirror, real.changes});
  }
}

template <typename Item>
void OnQuote(ByteView body) {
  const auto item = ReadItem<Item>(body);
  if (!item) return;
  const auto target = FindTarget(item->market_code, item->code);
  if (!target) return;

  const std::span<const STKPTR> mirrors = FindVirtualContracts(target->stock);
  const QuoteNotice notice{target->stock, QuoteChangesOf(*target, *item)};
  if (notice.Has(kNewTrade)) RememberOldTrade(*target);
  TakeOpen(target->quote, *item);
  if (notice.changes || PricesDiffer(target->quote, *item)) {
    StampTime(*target, item->time);
    AdvanceClocksOf(mirrors, item->time);
  }
  // Whoever has the volume from the day's history may not know when that was.
  const bool has_no_time = item->volume > 0 && target->quote.traded_at.empty();
  if (notice.Has(kNewTrade) || has_no_time) target->quote.traded_at = target->quote.time;
  StoreQuote(target->quote, *item);
  MarkQuoteLive(target->stock);

  Send(FrameHandle(), notice);
  if (!mirrors.empty()) MirrorQuote(notice);
}

double VolumeSince(const QuoteRecord& old, double volume) {
  const double gain = volume - old.volume;
  return old.volume == 0 || gain < -kVolumeTolerance ? 0 : gain;
}

}  // namespace

void OnQuote1(ByteView body) { OnQuote<RtQuoteItem<1>>(body); }
void OnQuote3(ByteView body) { OnQuote<RtQuoteItem<3>>(body); }
void OnQuote5(ByteView body) { OnQuote<RtQuoteItem<5>>(body); }
void OnQuote10(ByteView body) { OnQuote<RtQuoteItem<10>>(body); }
void OnQuoteSettle1(ByteView body) { OnQuote<RtQuoteSettleItem<1>>(body); }
void OnQuoteSettle5(ByteView body) { OnQuote<RtQuoteSettleItem<5>>(body); }
void OnQuoteSettle10(ByteView body) { OnQuote<RtQuoteSettleItem<10>>(body); }

// Not mirrored, and the last trade's volume has to be worked out.
void OnTradeItem(ByteView body) {
  const auto item = ReadItem<RtTradeItem>(body);
  if (!item) return;
  const auto target = FindTarget(item->market_code, item->code);
  if (!target) return;

  QuoteRecord& quote = target->quote;
  QuoteNotice notice{target->stock, TradeChanges(*target, *item)};
  TakeOpen(quote, *item);
  if (PricesDiffer(quote, *item)) StampTime(*target, item->time);
  if (notice.Has(kNewTrade)) {
    RememberOldTrade(*target);
    quote.traded_at = quote.time;
    const double traded = VolumeSince(quote, item->volume);
    notice.changes |= If(VolumeChanged(quote.last_volume, traded), kLastVolume);
    quote.last_volume = static_cast<float>(traded);
  }
  StoreTrade(quote, *item);
  std::memcpy(quote.index_values, item->values, sizeof quote.index_values);
  MarkQuoteLive(target->stock);
  Send(FrameHandle(), notice);
}

}  // namespace vexa
