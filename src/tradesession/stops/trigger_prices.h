// The prices of one instrument that stops and conditions are tested against.
#pragma once

#include <optional>

#include "marketdata/market/quote_record.h"
#include "tradesession/book/stop_order.h"
#include "tradesession/contracts/contract_info.h"
#include "tradesession/log/trade_log.h"
#include "tradesession/settings/trade_settings.h"

namespace vexa {

enum class PriceSource : uint8_t { kLast = 0, kBid = 1, kAsk = 2 };

// "最新价", "买一价" or "卖一价".
QString PriceSourceName(PriceSource source);
// Which price a stop of that side watches, by the setting stop_trigger_method_l or _p.
PriceSource StopPriceSource(int trigger_method, PositionDirection side);

enum class StopExit { kStopLoss, kTakeProfit };

struct PriceTrigger {
  static constexpr int kRising = 1;
  static constexpr int kFalling = -1;

  double price = 0;
  int way = kRising;
  PriceSource source = PriceSource::kLast;
  // How many prices in a row must have reached it: the present one and those of the last trades.
  int confirmations = 1;
  // Null for a condition's.
  const StopOrder* stop = nullptr;
};

// The volume of the day; 0 without a quote.
double TradedToday(STKPTR stock);

// For a stop that comes with a fill right now. Null for a quote that is not live.
void NoteLastAtFill(StopOrder& stop, const QuoteRecord* quote);

// A view of the market's records, for the length of one quote.
class TriggerPrices {
 public:
  // Nothing without a last price.
  static std::optional<TriggerPrices> Of(const CContractInfo& contract);

  double last() const { return name_->ToPrice(quote_->last); }
  // Whether nothing has been traded since the fill that the stop has come with.
  bool IsLastOldFor(const StopOrder& stop) const { return TradesSince(stop) == 0; }
  // The last price stands in for a missing bid or ask. If it is from before a break, or any that
  // counts from before the stop's fill, a bid must be as high as the trigger, too, or for a falling
  // price an ask as low.
  bool Reached(const PriceTrigger& trigger) const;
  std::optional<StopExit> ExitReached(PositionDirection side, const StopOrder& entry,
                                      const TradeSettings& settings) const;

  const QuoteRecord& quote() const { return *quote_; }
  const RecentTrades& recent() const { return *recent_; }

 private:
  TriggerPrices(const IDS& name, const QuoteRecord& quote, const RecentTrades& recent)
      : name_(&name), quote_(&quote), recent_(&recent) {}

  bool IsLastFromBeforeABreak() const;
  // Of those that are known, the present price's among them.
  int TradesSince(const StopOrder& stop) const;

  const IDS* name_;
  const QuoteRecord* quote_;
  const RecentTrades* recent_;
};

// Its prices are the stored numbers times 0.001, whatever the instrument's divisor.
void LogStopTriggerQuote(const TradeLog& log, GbkView code, const TriggerPrices& prices);

}  // namespace vexa
