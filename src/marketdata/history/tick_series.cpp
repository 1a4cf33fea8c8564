/*
 * Builds a list of trades from a file and keeps it going with quotes. The file's ticks carry the
 * day's running total, the live ones their own volume, so a reload repairs the file's ticks,
 * rejoins the live ones as totals, and only then splits everything into single volumes and sums
 * them. A live tick is appended with its own volume at once. Both paths share the count of live
 * ticks at the end and the capacity, and an append that nearly fills the room starts a reload.
 */
#include "marketdata/history/tick_series.h"

#include <bit>
#include <cmath>

#include "core/no_value.h"
#include "marketdata/history/files/history_files.h"
#include "marketdata/market/lookups.h"

namespace vexa {
namespace {

constexpr size_t kLiveRoom = 49'932;
// So few places are left when the series is reloaded.
constexpr size_t kDayReloadMargin = 256;
constexpr size_t kRecentReloadMargin = 64;

PackedTickTime InCalendarTime(PackedTickTime time, int year, int friday_end) {
  DateTimeFields fields = DateTimeFields::FromTickTime(time);
  fields.year = year;
  return NormalizeNightTime(fields, friday_end).ToTickTime();
}

// Without a reference price the divisor stands in, which is a price of one in the instrument's
// units.
int32_t PriceBeforeFirstTick(const LoadedStock& stock) {
  return FirstGiven({GetRefPrice(&stock.name), static_cast<int32_t>(stock.name.divisor)});
}

// In a stock market this field holds the bits of a float, a running total, so it must be
// reinterpreted and not converted.
float RunningTotalOf(const TickRecord& tick) {
  return std::bit_cast<float>(uint32_t{tick.open_interest});
}

void RepairTicks(std::span<TickRecord> ticks, const LoadedStock& stock) {
  const int friday_end = GetFridayExMinute(stock.market);
  const TickRecord* before = nullptr;
  for (TickRecord& tick : ticks) {
    tick.time = InCalendarTime(tick.time, stock.market.clock().year, friday_end);
    // Done before a missing price is filled in, so that a borrowed price does not widen the range.
    stock.WidenQuoteRange(tick.price);
    // The tick before is already repaired, so a price carries through a run of gaps: 1010, 0, 0
    // becomes 1010 three times.
    if (tick.price == 0) tick.price = before ? before->price : PriceBeforeFirstTick(stock);
    tick.price = ValueOrZero(tick.price);
    if (before && stock.InStockMarket() && RunningTotalOf(tick) < RunningTotalOf(*before)) {
      tick.open_interest = before->open_interest;
    }
    before = &tick;
  }
}

TickRecord TickOfQuote(const LoadedStock& stock) {
  const TMarketData& market = stock.market;
  return {.time = NormalizeNightTime(market.clock(), GetFridayExMinute(market)).ToTickTime(),
          .price = stock.quote.last,
          .volume = stock.quote.last_volume,
          .open_interest = stock.quote.open_interest};
}

TickSide SideOf(QuoteChanges changes) {
  if (changes.testFlag(QuoteChange::kBuyerInitiated)) return TickSide::kBuyer;
  return changes.testFlag(QuoteChange::kSellerInitiated) ? TickSide::kSeller : TickSide::kNeither;
}

}  // namespace

std::span<const TickRecord> TickSeries::records() const {
  if (whole_day()) return ticks_;
  return std::span(ticks_).last(std::min<size_t>(ticks_.size(), kRecentTickCount));
}

const TickRecord* TickSeries::TickBeforeRecords() const {
  // With 53 recent ticks held, 3 are hidden and the third is returned. A whole day hides none.
  const size_t hidden = ticks_.size() - records().size();
  return hidden > 0 ? &ticks_[hidden - 1] : nullptr;
}

void TickSeries::ReloadTicks(const LoadedStock& stock, RequestId asker) {
  ++load_count_;
  // Copied before the file's ticks replace them; these have their own volumes, not totals.
  const std::vector<TickRecord> live(ticks_.end() - live_count_, ticks_.end());
  ticks_ = whole_day() ? ReadTickFile(stock) : ReadTickHistoryFile(stock);
  // The room never shrinks. A whole day of 10,000 ticks gets at least 59,932 places, the recent
  // ticks at least 49,982.
  capacity_ = std::max({capacity_, ticks_.size(),
                        kLiveRoom + (whole_day() ? ticks_.size() : size_t{kRecentTickCount})});
  ticks_.reserve(capacity_);
  AskServer(stock.stock, asker);

  RepairTicks(ticks_, stock);
  RejoinLiveTicks(live, stock.quote);
  // Must be read while the last tick still has the day's total, which SplitVolumes replaces.
  day_volume_ = ticks_.empty() ? 0 : ticks_.back().volume;
  SplitVolumes();
  sums_ = {};
  if (stock.quote.volume > 0) {
    for (const TickRecord& tick : ticks_) AddToSums(tick, stock);
  }
}

void TickSeries::AskServer(STKPTR stock, RequestId asker) const {
  HistoryRequester* server = RequesterFor(asker);
  if (!server) return;
  whole_day() ? server->RequestTicks(stock, asker)
              : server->RequestTickHistory(stock, kRecentTickCount, asker);
}

// The file lacks as many of the newest live ticks as make up the quote's volume.
void TickSeries::RejoinLiveTicks(std::span<const TickRecord> live, const QuoteRecord& quote) {
  double total = ticks_.empty() ? 0 : ticks_.back().volume;
  live_count_ = 0;
  if (quote.last == 0 || total >= quote.volume) return;
  for (double reached = total; live_count_ < live.size(); ++live_count_) {
    // Counts back from the newest: with 100 in the file, a quote of 130 and live volumes 20, 10,
    // 15, 5, the last three fit exactly.
    reached += live[live.size() - 1 - live_count_].volume;
    if (reached > quote.volume) break;
  }
  for (TickRecord tick : live.last(live_count_)) {
    // Turned back into a total, as SplitVolumes expects of each tick.
    tick.volume = total += tick.volume;
    ticks_.push_back(tick);
  }
}

// A tick has the day's total. What stood before the recent ones is unknown, unless they are all.
void TickSeries::SplitVolumes() {
  // Fewer than 50 ticks in the file are all there were, so counting starts at 0. Otherwise the
  // first tick ends up with volume 0.
  const bool from_open = whole_day() || ticks_.size() - live_count_ < kRecentTickCount;
  double total_before = from_open ? 0 : double{ticks_.front().volume};
  for (TickRecord& tick : ticks_) {
    const double total = tick.volume;
    // After 500, a total of 30 gives 0 over the whole day, but 30 among the recent ticks.
    tick.volume = total >= total_before ? total - total_before : whole_day() ? 0 : total;
    total_before = total;
  }
}

void TickSeries::AddToSums(const TickRecord& tick, const LoadedStock& stock) {
  if (!whole_day() || stock.InStockMarket()) return;
  sums_.amount += tick.price * tick.volume;
  sums_.volume += tick.volume;
}

void TickSeries::AppendLiveTick(const LoadedStock& stock, QuoteChanges changes, RequestId asker) {
  // Before the first reload the capacity is 0, so no live tick is taken until then.
  if (!changes.testFlag(QuoteChange::kNewTrade) || ticks_.size() >= capacity_) return;
  TickRecord tick = TickOfQuote(stock);
  if (!ticks_.empty()) {
    // A day's volume that has not grown means the trade is already counted.
    if (day_volume_ >= stock.quote.volume && !stock.IsVolumeTickType()) return;
    const TickRecord& before = ticks_.back();
    const double moved = std::abs(static_cast<double>(tick.open_interest) - before.open_interest);
    // Open interest that moved by 12 on a trade of 4 shows that trades were missed: the tick gets
    // 12, and the server is asked for the rest.
    if (stock.InFuturesMarket() && moved > tick.volume) {
      tick.volume = moved;
      AskServer(stock.stock, asker);
    }
    if (tick.volume > 0) {
      tick.side = SideOf(changes);
      AddToSums(tick, stock);
    }
  }
  ticks_.push_back(tick);
  ++live_count_;
  day_volume_ = stock.quote.volume;
  const size_t margin = whole_day() ? kDayReloadMargin : kRecentReloadMargin;
  if (ticks_.size() + margin >= capacity_) ReloadTicks(stock, asker);
}

}  // namespace vexa
