/*
 * Builds a trading day as a row of minute bars, either by sorting recorded trades into empty
 * minutes or by reading prices off the instrument's past curve. The constructor fixes the range of
 * days first and then, for A-shares, lists the payouts, on which the made-up prices depend. Day
 * picks the source, and both ways end in CarryPricesOn, which fills the minutes without trades.
 * Random draws are seeded by code and by year or date, so that asking again repeats them.
 */
#include "sim/market/history.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace vexa {
namespace {

using namespace std::chrono;

constexpr years kDepth{5};

// A company pays once a year, in the 60 days from 1 June, and in some years adds bonus shares.
constexpr uint64_t kPayingSeasonDays = 60;
constexpr double kDividendYield = 0.02;
constexpr uint64_t kYearsPerBonus = 4;
constexpr double kBonus = 0.3;

// How far a made-up minute may reach beyond its open and close, as a share of a day's move.
constexpr double kWickReach = 0.04;
constexpr double kOpenInterestVolatility = 0.02;
constexpr uint32_t kMadeUpTradesPerMinute = 4;

// A trade out of session counts for the minute before it.
size_t MinuteIndexOf(const SimGroup& group, seconds time) {
  // Counts the minutes begun by `time`; clamping lets a session still to come add 0 and a finished
  // one its full length. With sessions of 9:30-11:30 and 13:00-15:00, 9:30:20 gives index 0, 12:10
  // gives 119 and 13:00 gives 120.
  minutes begun{};
  for (const SimHours session : group.sessions) {
    const minutes open = MinutesOf(session.open);
    begun += std::clamp(floor<minutes>(time) + 1min, open, MinutesOf(session.close)) - open;
  }
  return std::max<size_t>(begun.count(), 1) - 1;
}

SimBar BarOf(const SimTrade& trade, const SimInstrument& instrument, SimTime end) {
  return {.end = end,
          .open = trade.price,
          .high = trade.price,
          .low = trade.price,
          .close = trade.price,
          .volume = trade.volume,
          .bought_volume = trade.bought ? trade.volume : 0,
          .amount = instrument.AmountOf(trade.volume, trade.price),
          .open_interest = trade.open_interest};
}

void CarryPricesOn(SimDay& day) {
  // The close starts at 0, so minutes ahead of the first trade keep price 0, though their open
  // interest is already that of the day before.
  SimBar before{.open_interest = day.prev_open_interest};
  for (SimBar& minute : day.minutes) {
    if (minute.volume == 0) {
      minute.open = minute.high = minute.low = minute.close = before.close;
      minute.open_interest = before.open_interest;
    }
    before = minute;
  }
}

}  // namespace

void SimBar::Extend(const SimBar& later) {
  // The later bar is taken over whole, so that end, close and open interest are its own, and the
  // earlier one is merged back in. An open of 0 marks a bar without trades, whose low of 0 would
  // otherwise become the merged low.
  const SimBar earlier = std::exchange(*this, later);
  if (earlier.open == 0) return;
  open = earlier.open;
  high = std::max(high, earlier.high);
  low = std::min(low, earlier.low);
  volume += earlier.volume;
  bought_volume += earlier.bought_volume;
  amount += earlier.amount;
}

SimHistory::SimHistory(const SimMarket& market, const SimInstrument& instrument)
    : market_(market), instrument_(instrument) {
  const auto& played = instrument.played_days();
  last_made_up_day_ =
      market.calendar().DayBefore(played.empty() ? market.day() : played.begin()->first);
  const year first_year = year_month_day(last_made_up_day_).year() - kDepth;
  first_day_ = market.calendar().DayAfter(first_year / January / 1);
  if (instrument.group().kind == kAShareKind) ListExRights();
}

void SimHistory::ListExRights() {
  const PriceCurve& curve = instrument_.past_curve();
  for (year paid = year_month_day(first_day_).year();; ++paid) {
    // The day is drawn before the bonus; swapping the two would change the payouts of every year.
    SimRandom random(MixText(int{paid}, instrument_.listing().code.bytes()));
    const SimDate season = paid / June / 1;
    const SimDate day = market_.calendar().DayAfter(season + days(random.Below(kPayingSeasonDays)));
    if (day > last_made_up_day_) break;
    ex_rights_.push_back({.day = day, .bonus = random.Below(kYearsPerBonus) == 0 ? kBonus : 0});
  }
  // A second pass, because PremiumOn multiplies over the later events and needs their bonuses.
  // Seen from the day before, this event is still to come, so the dividend is 2% of the price made
  // up for that close.
  for (SimExRights& event : ex_rights_) {
    const SimDate before = market_.calendar().DayBefore(event.day);
    event.dividend = curve.At(CloseOf(before)) * PremiumOn(before) * kDividendYield;
  }
}

std::optional<SimDay> SimHistory::Day(SimDate day) const {
  if (day < first_day_ || day > market_.day() || !market_.calendar().OpensOn(day)) return {};
  if (day == market_.day()) return FromTrades(day, instrument_.quote(), instrument_.trades());
  const auto played = instrument_.played_days().find(day);
  if (played == instrument_.played_days().end()) return MakeUp(day);
  return FromTrades(day, played->second.quote, played->second.trades);
}

SimTime SimHistory::CloseOf(SimDate day) const {
  return market_.calendar().TimeOf({day, MinutesOf(instrument_.group().sessions.back().close)});
}

double SimHistory::PremiumOn(SimDate day) const {
  double premium = 1;
  for (const SimExRights& event : ex_rights_) {
    // A payout leaves (1 - yield) / (1 + bonus) of the price, so earlier days stand higher by the
    // inverse: 1 / 0.98 = 1.020, or 1.3 / 0.98 = 1.327 with a bonus. The comparison is strict, as
    // the ex-rights day itself already trades lower.
    if (event.day > day) premium *= (1 + event.bonus) / (1 - kDividendYield);
  }
  return premium;
}

double SimHistory::OpenInterestAfter(SimDate day) const {
  // The level can be 1 because just the ratio of two points counts. On last_made_up_day_ that
  // ratio is 1, which gives the listing's open interest, the figure that SimInstrument::BeginDay
  // starts from.
  const PriceCurve curve{MixBits(instrument_.past_curve().family, 0), 1, kOpenInterestVolatility};
  return instrument_.listing().open_interest *
         (curve.At(CloseOf(day)) / curve.At(CloseOf(last_made_up_day_)));
}

std::vector<SimBar> SimHistory::EmptyMinutes(SimDate day) const {
  std::vector<SimBar> bars;
  for (const SimHours session : instrument_.group().sessions) {
    const minutes open = MinutesOf(session.open);
    const SimTime start = market_.calendar().TimeOf({day, open}) + hours(market_.exchange().zone);
    const minutes length = MinutesOf(session.close) - open;
    for (minutes passed{1}; passed <= length; ++passed) bars.push_back({.end = start + passed});
  }
  return bars;
}

std::optional<SimDay> SimHistory::FromTrades(SimDate date, const SimQuote& quote,
                                             const std::vector<SimTrade>& trades) const {
  if (trades.empty()) return std::nullopt;
  const SimGroup& group = instrument_.group();
  SimDay day{.prev_close = quote.prev_close,
             .prev_settlement = quote.prev_settlement,
             .prev_open_interest = quote.prev_open_interest,
             .settlement = quote.settlement,
             .trade_count = static_cast<uint32_t>(trades.size()),
             .minutes = EmptyMinutes(date)};
  if (date == market_.day() && market_.IsRunning())
    day.minutes.resize(MinuteIndexOf(group, market_.clock().time) + 1);
  for (const SimTrade& trade : trades) {
    const SimClock clock = market_.calendar().ClockAt(trade.time);
    // Counts the time from midnight of `date`: 01:00 on the following date becomes 25:00.
    const size_t index = MinuteIndexOf(group, clock.time + (clock.date - date));
    SimBar& minute = day.minutes[std::min(index, day.minutes.size() - 1)];
    minute.Extend(BarOf(trade, instrument_, minute.end));
    // Right after the first trade the minute holds nothing else, so it has to be copied now,
    // before the next one extends it.
    if (index == 0 && day.auction.open == 0) day.auction = minute;
  }
  // Has to wait for the last trade: Extend tells an empty minute by its open of 0, and a carried
  // price would pass for a trade.
  CarryPricesOn(day);
  return day;
}

// The close and the settlement are those that SimInstrument::BeginDay makes up.
SimDay SimHistory::MakeUp(SimDate date) const {
  const SimListing& listing = instrument_.listing();
  // One premium serves the whole day, its previous close included. On an ex-rights day with a
  // dividend alone, where the curve closed at 1000 the day before, that day closed at 1020, yet
  // prev_close is 1000.
  const double premium = PremiumOn(date);
  const auto price_at = [&](SimTime time) {
    return instrument_.OnTick(instrument_.past_curve().At(time) * premium);
  };
  const auto settlement_of = [&](SimDate day) {
    return instrument_.Settles() ? price_at(CloseOf(day) - 1h) : 0;
  };
  const SimDate before = market_.calendar().DayBefore(date);
  const double interest_before = OpenInterestAfter(before);
  SimDay day{.prev_close = price_at(CloseOf(before)),
             .prev_settlement = settlement_of(before),
             .prev_open_interest = static_cast<uint32_t>(std::lround(interest_before)),
             .settlement = settlement_of(date),
             .minutes = EmptyMinutes(date)};
  // If the day opens later than its first session, the minutes before that stay at price 0 and
  // there is no auction.
  const size_t first = MinuteIndexOf(instrument_.group(), market_.calendar().OpeningOf(date));
  const std::span open_minutes = std::span(day.minutes).subspan(first);
  day.trade_count = static_cast<uint32_t>(open_minutes.size()) * kMadeUpTradesPerMinute;

  SimRandom random(MixText(date.time_since_epoch().count(), listing.code.bytes()));
  const auto count = static_cast<double>(open_minutes.size());
  const double typical_lots = listing.daily_lots * random.Between(0.6, 1.5) / count;
  const double interest_step = (OpenInterestAfter(date) - interest_before) / count;
  const hours zone(market_.exchange().zone);
  double interest = interest_before;
  SimTime last_end;
  int32_t price = 0;
  for (SimBar& minute : open_minutes) {
    // A thin contract has minutes without trades, but opens and closes like the others.
    const bool at_edge = &minute == &open_minutes.front() || &minute == &open_minutes.back();
    // At 0.25 typical lots, an inner minute trades about one time in four. A skipped one leaves
    // last_end behind, so the next to trade reads its open from the curve.
    if (typical_lots < 1 && !at_edge && random.Between(0, 1) > typical_lots) continue;
    const SimTime start = minute.end - 1min;
    // After a break it opens where the price has gone meanwhile.
    if (std::exchange(last_end, minute.end) != start) price = price_at(start - zone);
    // The previous close becomes the open, and `price` moves on to this minute's end. Bar ends are
    // in the market's zone, which is taken off again for the curve.
    minute.open = std::exchange(price, price_at(minute.end - zone));
    minute.close = price;
    const double reach = price * listing.volatility * kWickReach;
    minute.high = instrument_.OnTick(std::max(minute.open, price) + random.Between(0, reach));
    minute.low = instrument_.OnTick(std::min(minute.open, price) - random.Between(0, reach));
    // At least one lot, since CarryPricesOn takes a volume of 0 for a minute without trades.
    const double lots = std::floor(1 + typical_lots * random.Between(0.2, 1.8));
    const double bought_share = price > minute.open ? 0.6 : 0.4;
    minute.volume = lots * listing.lot;
    minute.bought_volume = std::round(lots * bought_share) * listing.lot;
    minute.amount = instrument_.AmountOf(minute.volume, (minute.open + price) / 2.0);
    // The running sum stays a double, as steps below a half would be lost if it were rounded each
    // time.
    minute.open_interest = static_cast<uint32_t>(std::lround(interest += interest_step));
  }
  CarryPricesOn(day);
  if (first > 0) return day;
  const int32_t open = day.minutes.front().open;
  day.auction = BarOf({.volume = static_cast<double>(listing.lot),
                       .price = open,
                       .open_interest = day.prev_open_interest},
                      instrument_, day.minutes.front().end);
  return day;
}

}  // namespace vexa
