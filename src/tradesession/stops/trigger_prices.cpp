#include "tradesession/stops/trigger_prices.h"

#include <span>

#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/trading_day.h"
#include "platform/os/format.h"
#include "platform/os/numbers.h"
#include "tradesession/context/position_key.h"
#include "tradesession/context/trade_numbers.h"

namespace vexa {
namespace {

double SnapshotPrice(int32_t stored) { return ValueOrZero(stored) * 0.001; }

// A new trading day begins with yesterday's price, and without a trade.
bool IsOfFill(const StopOrder& stop, int32_t last, double volume) {
  if (last == 0 || last != stop.last_at_fill) return false;
  const auto traded = SaturateCast<uint32_t>(volume);
  return traded == 0 || traded == stop.traded_at_fill;
}

}  // namespace

QString PriceSourceName(PriceSource source) {
  if (source == PriceSource::kLast) return "最新价";
  return source == PriceSource::kBid ? "买一价" : "卖一价";
}

PriceSource StopPriceSource(int trigger_method, PositionDirection side) {
  if (trigger_method != TradeSettings::kWatchBidOrAsk) return PriceSource::kLast;
  return side == PositionDirection::kLong ? PriceSource::kBid : PriceSource::kAsk;
}

double TradedToday(STKPTR stock) {
  const QuoteRecord* quote = stock.IsValid() ? GetQuoteRecord(stock) : nullptr;
  return quote ? quote->volume : 0;
}

void NoteLastAtFill(StopOrder& stop, const QuoteRecord* quote) {
  stop.traded_at_fill = quote ? SaturateCast<uint32_t>(quote->volume) : 0;
  stop.last_at_fill = quote ? ValueOrZero(quote->last) : StopOrder::kNotLive;
}

std::optional<TriggerPrices> TriggerPrices::Of(const CContractInfo& contract) {
  const IDS* name = contract.NameRecord();
  const QuoteRecord* quote = name ? GetQuoteRecord(contract.stock) : nullptr;
  if (!quote || name->ToPrice(ValueOrZero(quote->last)) == 0) return std::nullopt;
  return TriggerPrices(*name, *quote, *GetRecentTrades(contract.stock));
}

bool TriggerPrices::IsLastFromBeforeABreak() const {
  const StockTypeInfo& type = GetMarket(name_->market)->GetTypeInfo(name_->type);
  return !AreOfOneSession(type, quote_->traded_at, quote_->time);
}

int TriggerPrices::TradesSince(const StopOrder& stop) const {
  if (stop.last_at_fill == StopOrder::kNotLive || IsOfFill(stop, quote_->last, quote_->volume)) {
    return 0;
  }
  int trades = 1;
  while (trades <= kRecentTradeCount &&
         !IsOfFill(stop, recent_->last[trades - 1], recent_->volume[trades - 1])) {
    ++trades;
  }
  return trades;
}

bool TriggerPrices::Reached(const PriceTrigger& trigger) const {
  int32_t present = 0;
  std::span earlier = recent_->last;
  if (trigger.source == PriceSource::kBid) {
    present = quote_->bids[0].price;
    earlier = recent_->bid;
  } else if (trigger.source == PriceSource::kAsk) {
    present = quote_->asks[0].price;
    earlier = recent_->ask;
  }
  const auto reaches = [&](int32_t stored) {
    return ValueOrZero(stored) != 0 &&
           trigger.way * (name_->ToPrice(stored) - trigger.price) >= -kPriceTolerance;
  };
  const int earlier_count = std::clamp(trigger.confirmations, 1, kRecentTradeCount + 1) - 1;
  if (!std::ranges::all_of(earlier.first(earlier_count), reaches)) return false;
  const bool by_last = ValueOrZero(present) == 0;
  if (!reaches(by_last ? quote_->last : present)) return false;

  const int trades = earlier_count + by_last;
  const bool is_old = (by_last && IsLastFromBeforeABreak()) ||
                      (trigger.stop && TradesSince(*trigger.stop) < trades);
  const auto& next_to_trade = trigger.way == PriceTrigger::kRising ? quote_->bids : quote_->asks;
  return !is_old || reaches(next_to_trade[0].price);
}

std::optional<StopExit> TriggerPrices::ExitReached(PositionDirection side, const StopOrder& entry,
                                                   const TradeSettings& settings) const {
  if (entry.HasStopLoss() && Reached({entry.stop_price, -SignOf(side),
                                      StopPriceSource(settings.stop_trigger_method_l, side),
                                      settings.stop_trigger_l, &entry})) {
    return StopExit::kStopLoss;
  }
  if (entry.HasTakeProfit() && Reached({entry.take_profit_price, SignOf(side),
                                        StopPriceSource(settings.stop_trigger_method_p, side),
                                        settings.stop_trigger_p, &entry})) {
    return StopExit::kTakeProfit;
  }
  return std::nullopt;
}

void LogStopTriggerQuote(const TradeLog& log, GbkView code, const TriggerPrices& prices) {
  const DepthLevel bid = prices.quote().bids[0];
  const DepthLevel ask = prices.quote().asks[0];
  Gbk text =
      FormatGbk("%s|%.4f|%.4f|%d|%.4f|%d", code, SnapshotPrice(prices.quote().last),
                SnapshotPrice(bid.price), +bid.volume, SnapshotPrice(ask.price), +ask.volume);
  const RecentTrades& recent = prices.recent();
  for (int i = 0; i < kRecentTradeCount; ++i) {
    text += FormatGbk("|%.4f|%.4f|%.4f", SnapshotPrice(recent.last[i]),
                      SnapshotPrice(recent.bid[i]), SnapshotPrice(recent.ask[i]));
  }
  log.WriteTradeLog(TradeLogCode::kTriggerQuote, text);
}

}  // namespace vexa
