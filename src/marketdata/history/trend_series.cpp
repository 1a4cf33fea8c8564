/*
 * Keeps an instrument's day as one record a minute, with the auction at index 0 and volume and
 * amount as running totals of the day. A reload reads the file, cuts it at the market's clock,
 * repairs the gaps and sets the sums from which later averages are computed. Each quote then
 * updates the last minute or opens new ones, and the server is asked when trades seem to be
 * missing. After its reply the file is read again, and the live minutes are laid over those that
 * the server had only in part.
 */
#include "marketdata/history/trend_series.h"

#include <algorithm>
#include <cmath>

#include "core/no_value.h"
#include "marketdata/history/files/history_files.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/trading_day.h"
#include "platform/os/numbers.h"

namespace vexa {
namespace {

constexpr double kLeastAmount = 0.000001;

bool HasPrice(const TrendRecord& minute) { return ValueOrZero(minute.price) != 0; }

// The auction has index 0, so a running clock gives its minute plus one. A market that is dormant
// or waits for its next day gives the last index of a full day.
size_t CurrentMinuteIndex(const LoadedStock& stock) {
  const TMarketData& market = stock.market;
  if (market.IsDormant() || AwaitsNextDay(market)) return stock.type().total_minutes;
  if (!market.IsRunning() || market.IsBeforeTypeOpen(stock.name.type)) return 0;
  return stock.type().MinuteToIndex(market.clock_minute()) + 1;
}

// What one unit of volume costs at this price.
double UnitAmount(const IDS& name, int32_t price) { return name.trade_unit * name.ToPrice(price); }

// A minute without trades.
TrendRecord IdleMinuteAfter(TrendRecord minute) {
  minute.open = minute.high = minute.low = minute.price;
  minute.side_volume = minute.opposite_volume = 0;
  return minute;
}

void CopyVolume(const auto& from, TrendRecord& to) {
  to.volume = from.volume;
  to.amount = from.amount;
}

void FillRange(TrendRecord& minute, int32_t price_before) {
  // The open comes first, since the other two are derived from it. With nothing but a price of
  // 1010 after 1000, the open and low become 1000 and the high 1010.
  minute.open = FirstGiven({minute.open, price_before});
  minute.low = FirstGiven({minute.low, std::min({minute.open, minute.price})});
  minute.high = FirstGiven({minute.high, std::max({minute.open, minute.price})});
}

void ClearMissingPrices(TrendRecord& minute) {
  minute.open = ValueOrZero(minute.open);
  minute.high = ValueOrZero(minute.high);
  minute.low = ValueOrZero(minute.low);
  minute.average = ValueOrZero(minute.average);
}

// A minute of which the server had only a part, or nothing. Trades before the first quote are in
// that part alone.
TrendRecord JoinMinute(const TrendRecord& before, const TrendRecord& served, TrendRecord live) {
  // Three cases: live totals below the minute before are discarded, a served part without trades
  // leaves the live minute as it is, and otherwise the served open and range are merged in while
  // price and totals stay live.
  if (live.volume < before.volume) return IdleMinuteAfter(before);
  if (served.volume <= before.volume) return live;
  live.open = FirstGiven({served.open, live.open});
  live.high = std::max(served.high, live.high);
  // A served low of 0 means none and would win the minimum, so the live low takes its place.
  live.low = std::min(FirstGiven({served.low, live.low}), live.low);
  return live;
}

void UpdateQuote(const LoadedStock& stock, std::span<const TrendRecord> minutes) {
  // Decided once before the loop, so each later minute with a price overwrites the earlier one and
  // the latest remains.
  const bool lacks_price = ValueOrZero(stock.quote.last) == 0;
  for (const TrendRecord& minute : minutes) {
    stock.WidenQuoteRange(minute.high);
    stock.WidenQuoteRange(minute.low);
    if (lacks_price && HasPrice(minute)) stock.quote.last = minute.price;
  }
}

// Stands in for the auction when the quotes begin the series at minute `index`.
TrendRecord MadeUpAuction(const LoadedStock& stock, size_t index) {
  const QuoteRecord& quote = stock.quote;
  // At index 1 the quote's open goes before the reference price; at any other index the reference
  // comes first.
  const int32_t reference = index == 1 ? 0 : GetRefPrice(&stock.name);
  const int32_t price = FirstGiven({reference, quote.open, quote.last});
  return {.price = price, .open_interest = quote.prev_open_interest, .average = price};
}

void TakePrice(const QuoteRecord& quote, TrendRecord& minute) {
  minute.price = quote.last;
  // The open is set once, by the first trade. A high or low of 0 means that the minute has no
  // range yet.
  minute.open = FirstGiven({minute.open, quote.last});
  if (minute.high == 0 || quote.last > minute.high) minute.high = quote.last;
  if (minute.low == 0 || quote.last < minute.low) minute.low = quote.last;
  minute.open_interest = quote.open_interest;
  // Only the low 16 bits count, as a signed number: 0xFFFE is -2 and is stored as 0xFFFFFFFE.
  minute.index_value1 = static_cast<uint32_t>(int32_t{static_cast<int16_t>(quote.index_values[0])});
  minute.index_value2 = quote.index_values[1];
  minute.index_value3 = quote.index_values[2];
}

// After minutes without a trade, the day's volume has grown by more than this one.
bool HasMissedMinutes(std::span<const TrendRecord> minutes, size_t index,
                      const QuoteRecord& quote) {
  // With 31 minutes held, index 33 skips two. If the volume went from 1,000 to 1,080 on a trade of
  // 20, the other 60 were missed.
  return !minutes.empty() && index > minutes.size() &&
         quote.volume - minutes.back().volume > quote.last_volume;
}

}  // namespace

void TrendSeries::AskServer(STKPTR stock, RequestId asker) {
  HistoryRequester* server = RequesterFor(asker);
  // This operator does not short-circuit: the request goes out even while another is open, and a
  // refusal does not clear the flag.
  awaits_reply_ |= server && server->RequestTrend(stock, asker);
}

void TrendSeries::ReloadTrend(const LoadedStock& stock, RequestId asker) {
  ++load_count_;
  StoredTrend stored = ReadTrendFile(stock).value_or(StoredTrend());
  AskServer(stock.stock, asker);
  minutes_ = std::move(stored.minutes);
  // Includes the current minute: at index 100, a file of 241 minutes keeps 101. The flag remembers
  // that there was more to read.
  const size_t reached = CurrentMinuteIndex(stock) + 1;
  cut_to_clock_ = minutes_.size() > reached;
  if (cut_to_clock_) minutes_.resize(reached);
  minutes_.reserve(kMaxTrendRecords);
  sums_ = {};
  sides_ = {stored.header.day.side_volume, stored.header.day.opposite_volume};

  // Runs on the minutes as read, so that prices filled in by the repair do not widen the quote's
  // range.
  UpdateQuote(stock, minutes_);
  const bool only_empty_auction = minutes_.size() == 1 && ValueOrZero(minutes_[0].open) == 0;
  // RepairMinutes and StartSums both rely on at least one minute with a price, so a series without
  // any ends here, empty and with its sums at zero.
  if (only_empty_auction || std::ranges::none_of(minutes_, HasPrice)) return minutes_.clear();
  RepairMinutes(stock, stored.header);
  StartSums(stock, stored.header.trade_count);
}

void TrendSeries::TakeReply(const LoadedStock& stock) {
  ReadFileAgain(stock);
  // Reset after the read, because a file without usable minutes brings back the whole former
  // state, these two fields included.
  awaits_reply_ = false;
  known_count_ = kMaxTrendRecords;
}

void TrendSeries::ReadFileAgain(const LoadedStock& stock) {
  // A full copy, so that an empty result can be undone along with sums, sides and load count.
  const TrendSeries live = *this;
  ReloadTrend(stock, RequestId::kNone);
  if (minutes_.empty()) {
    *this = live;
  } else {
    RejoinLiveMinutes(stock, live.minutes_);
  }
}

// The served minutes stand up to the last of which the server had all the trades. Those after it
// are joined with what the quotes have brought.
void TrendSeries::RejoinLiveMinutes(const LoadedStock& stock, std::span<const TrendRecord> live) {
  // Moves back while the live volume is the larger. With 100, 200, 250 served and 100, 200, 280,
  // 300 live, it stops at 2, and the last two minutes are joined.
  size_t first = minutes_.size();
  if (live.size() < first) return;
  while (first > 0 && live[first - 1].volume > minutes_[first - 1].volume) --first;
  std::vector<TrendRecord> served(minutes_.begin() + static_cast<ptrdiff_t>(first), minutes_.end());
  // Pads with empty records for minutes the server did not have; their volume of 0 makes
  // JoinMinute take the live ones.
  served.resize(live.size() - first);
  minutes_.resize(first);
  for (const TrendRecord& part : served) {
    const TrendRecord before = minutes_.empty() ? TrendRecord() : minutes_.back();
    minutes_.push_back(JoinMinute(before, part, live[minutes_.size()]));
    const TrendRecord& minute = minutes_.back();
    // The joined minute is passed as a quote, so the averages go on from the loaded sums as they
    // would with trades.
    UpdateAverage(stock, {.last = minute.price, .volume = minute.volume, .amount = minute.amount});
  }
}

void TrendSeries::RepairMinutes(const LoadedStock& stock, const TrendFileHeader& header) {
  const QuoteRecord& quote = stock.quote;
  const uint32_t announced = header.day.prev_open_interest;
  // An imaginary minute ahead of the auction, with no volume, from which leading gaps take their
  // price.
  TrendRecord before{.price = FirstGiven({quote.open, quote.prev_settlement,
                                          std::ranges::find_if(minutes_, HasPrice)->price}),
                     .open_interest = announced != 0 ? announced : quote.prev_open_interest};
  for (TrendRecord& minute : minutes_) {
    const bool first = &minute == &minutes_.front();
    ClearMissingPrices(minute);
    if (!HasPrice(minute)) {
      minute = IdleMinuteAfter(before);
      // Marks the range as absent. FillRange completes it for the minutes in between, while the
      // first and last keep the zeros.
      minute.open = minute.high = minute.low = 0;
    }
    // A trade may yet give the last minute its range; an auction that has none did not take place.
    if (!first && &minute != &minutes_.back()) {
      // The day's first trade opens at its own price, not at the one carried along before it.
      const bool first_trade = before.volume == 0 && minute.volume > 0;
      FillRange(minute, first_trade ? minute.price : before.price);
    }
    // The amount is a running total, so a broken or falling one repeats the minute before.
    if (!std::isfinite(minute.amount) || minute.amount < before.amount)
      minute.amount = before.amount;
    minute.average = FirstGiven({minute.average, first ? minute.price : before.average});
    before = minute;
  }
}

// Chooses sums that give back the last stored average, so that new trades continue it. With a unit
// of 10, an average worth 12.5 and a weight of 40, the amount is 5,000. By amount, the day's
// totals serve directly.
void TrendSeries::StartSums(const LoadedStock& stock, uint32_t trade_count) {
  const TrendRecord& last = minutes_.back();
  const AverageMode mode = stock.market.GetAvgSet();
  const bool accumulated = mode == AverageMode::kByAccumulatedAmount;
  if (mode == AverageMode::kByAmount) {
    sums_ = {last.amount, last.volume};
    return;
  }
  const double weight = accumulated ? last.volume : trade_count;
  sums_ = {UnitAmount(stock.name, last.average) * weight, weight};
  if (accumulated && stock.quote.volume < last.volume) stock.quote.volume = last.volume;
}

bool TrendSeries::UpdateLiveTrend(const LoadedStock& stock, QuoteChanges changes, RequestId asker) {
  const QuoteRecord& quote = stock.quote;
  const bool needs_no_volume = stock.IsVolumeTickType();
  // The minutes cut off at the clock may be due now, so the file is read before this trade is
  // added.
  const bool reads_on = cut_to_clock_ && changes.testFlag(QuoteChange::kNewTrade) &&
                        CurrentMinuteIndex(stock) >= minutes_.size();
  if (reads_on) ReadFileAgain(stock);
  // A quote whose volume has not grown is already in the last minute, except for types that are
  // counted without volume.
  if (changes.testFlag(QuoteChange::kNewTrade) &&
      (minutes_.empty() || minutes_.back().volume < quote.volume || needs_no_volume)) {
    AddTrade(stock, asker);
  }
  if (changes.testFlag(QuoteChange::kNewTrade)) {
    double& side = changes.testFlag(QuoteChange::kBuyerInitiated) ? sides_.bought : sides_.sold;
    // Takes all that the two sides lack of the day's volume, missed trades included: 300 and 200
    // against 530 add 30.
    side += std::max(quote.volume - sides_.bought - sides_.sold, 0.0);
  }
  const bool has_begun = !minutes_.empty() && HasPrice(minutes_.front());
  const bool should_have = (quote.volume > 0 || needs_no_volume) &&
                           (quote.prev_close != 0 || quote.prev_settlement != 0);
  // Trades without a priced first minute mean that the series never began properly, so the file is
  // tried again.
  if (has_begun || !should_have) return reads_on;
  ReloadTrend(stock, RequestId::kNone);
  return true;
}

void TrendSeries::AddTrade(const LoadedStock& stock, RequestId asker) {
  const QuoteRecord& quote = stock.quote;
  const size_t index = CurrentMinuteIndex(stock);
  if (index + 1 < minutes_.size()) return;  // The clock is behind the file.
  const size_t count = minutes_.size();
  const bool new_minute = index >= count;
  // Judged before OpenMinute fills the gap, after which no minute would seem to be missing.
  const bool lacks_minutes = HasMissedMinutes(minutes_, index, quote);
  if (new_minute) OpenMinute(stock, index);

  TrendRecord& minute = minutes_.back();
  // Taken before TakePrice overwrites the minute's open interest.
  const double moved = std::abs(static_cast<double>(quote.open_interest) - minute.open_interest);
  // A minute that has no amount yet starts from the total of the one before.
  if (index > 0 && minute.amount <= kLeastAmount) minute.amount = minutes_[index - 1].amount;
  TakePrice(quote, minute);
  TakeVolume(quote);
  UpdateAverage(stock, quote);

  const bool lacks_trades = stock.InFuturesMarket() && index > 0 && moved > quote.last_volume;
  if (lacks_minutes || lacks_trades) AskServer(stock.stock, asker);
  // Until the reply comes, minutes filled in across a gap are guesses. From 31 minutes to index
  // 33, only the first 31 count as known.
  if (awaits_reply_ && index > count) known_count_ = std::min(known_count_, count);
  if (new_minute && minutes_.size() >= kMaxTrendRecords) ReloadTrend(stock, asker);
}

// The minutes on the way are idle. The new one has the totals so far, and no range yet.
void TrendSeries::OpenMinute(const LoadedStock& stock, size_t index) {
  TrendRecord idle =
      IdleMinuteAfter(minutes_.empty() ? MadeUpAuction(stock, index) : minutes_.back());
  if (stock.InStockMarket()) idle.open_interest = 0;
  // From 31 minutes to index 33, this adds 31 and 32 as idle copies, and the new minute follows.
  minutes_.resize(index, idle);
  minutes_.push_back(
      {.volume = idle.volume, .open_interest = idle.open_interest, .amount = idle.amount});
}

// The day's volume never falls. Where the quote has less than the minute before, that minute was
// counted too high, and is given up if that is enough.
void TrendSeries::TakeVolume(const QuoteRecord& quote) {
  const size_t index = minutes_.size() - 1;
  if (index == 0 || minutes_[index - 1].volume <= quote.volume) {
    CopyVolume(quote, minutes_[index]);
  } else if (index == 1) {
    CopyVolume(minutes_[0], minutes_[1]);
  } else if (minutes_[index - 2].volume <= quote.volume) {
    // After 100 and 150, a quote of 140 resets the middle minute to 100 and gives the last one
    // 140. If even the minute before that is higher, nothing changes.
    CopyVolume(minutes_[index - 2], minutes_[index - 1]);
    CopyVolume(quote, minutes_[index]);
  }
}

void TrendSeries::UpdateAverage(const LoadedStock& stock, const QuoteRecord& quote) {
  const AverageMode mode = stock.market.GetAvgSet();
  if (mode == AverageMode::kByAmount) {
    sums_ = {quote.amount, quote.volume};
  } else {
    const bool accumulated = mode == AverageMode::kByAccumulatedAmount;
    // The weight is the volume added since the sums were last updated, and 0 for a quote that lags
    // behind; in the remaining mode each trade weighs 1.
    const double weight = accumulated ? std::max(quote.volume - sums_.volume, 0.0) : 1;
    sums_.amount += UnitAmount(stock.name, quote.last) * weight;
    sums_.volume += weight;
  }
  TrendRecord& minute = minutes_.back();
  if (sums_.volume > 0) {
    minute.average = SaturateCast<int32_t>(sums_.Price(stock.name));
  } else {
    // Without any weight there is nothing to divide by, so the average of the minute before goes
    // on.
    minute.average = minutes_.size() > 1 ? minutes_[minutes_.size() - 2].average : minute.price;
  }
}

}  // namespace vexa
