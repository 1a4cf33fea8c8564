/*
 * Moves one instrument through its days: a trade is priced, usually near the curve, and Record
 * writes it into the quote and the trade list, after which a watched instrument gets a new book.
 * BeginDay has to come first, since it sets the reference prices, the limits and the rate of
 * trading that the rest reads. EndDay moves the trades into the played days but leaves the quote,
 * from which the next BeginDay carries over.
 */
#include "sim/market/instrument.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/os/clock.h"

namespace vexa {
namespace {

using namespace std::chrono;

// How far, in ticks, a book may stand from the curve.
constexpr double kJitter = 0.4;
// A level of the book holds about as much as trades in this many seconds.
constexpr double kSecondsPerLevel = 6;
constexpr double kLeastLevelLots = 12;
// Slightly more trades open a position than close one.
constexpr double kMostClosed = -0.9;

uint8_t GroupIndex(const SimExchange& exchange, std::string_view code) {
  const auto group = std::ranges::find(exchange.groups, code, &SimGroup::code);
  if (group == exchange.groups.end()) qFatal("%s has no group %s", exchange.folder, code.data());
  return static_cast<uint8_t>(group - exchange.groups.begin());
}

int32_t Rounded(double value) { return static_cast<int32_t>(std::lround(value)); }

std::optional<OptionModel> OptionForCurve(const SimListing& listing) {
  std::optional<OptionModel> option = listing.option;
  // The strike becomes a share of the listing's price: 5100 on a price of 5000 turns into 1.02.
  if (option) option->strike /= listing.price;
  return option;
}

}  // namespace

// The parameter is moved from at once, so the other members read listing_, which must stay
// declared before them. Two decimals and a tick of 0.2 give a divisor of 100 and a tick_ of 20.
SimInstrument::SimInstrument(SimListing listing, const SimExchange& exchange, uint64_t seed)
    : listing_(std::move(listing)),
      exchange_(exchange),
      group_index_(GroupIndex(exchange, listing_.group)),
      divisor_(Rounded(std::pow(10.0, listing_.decimals))),
      tick_(Rounded(listing_.tick * divisor_)),
      curve_{MixText(seed, listing_.family.bytes()), listing_.price * divisor_, listing_.volatility,
             OptionForCurve(listing_), hours(exchange.zone) == kChinaZone},
      random_(MixText(seed + exchange.code, listing_.code.bytes())) {}

std::map<RtTag, double> SimInstrument::TaggedValues() const {
  std::map<RtTag, double> values = listing_.tagged_values;
  if (!listing_.option) return values;
  const OptionValue value =
      listing_.option->At(listing_.price * curve_.Drift(last_trade_), last_trade_);
  // insert keeps a tag that is already there, so a value from the listing wins over the computed
  // one.
  values.insert({{RtTag::kDelta, value.delta},
                 {RtTag::kGamma, value.gamma},
                 {RtTag::kRho, value.rho},
                 {RtTag::kTheta, value.theta},
                 {RtTag::kVega, value.vega}});
  return values;
}

void SimInstrument::BeginDay(SimTime previous_close) {
  last_trade_ = previous_close;
  const SimQuote before = std::exchange(quote_, {});
  // A day without trades passes on the close that it began with. If this is still 0, there was no
  // day before, and the curve supplies the prices.
  const int32_t close = before.last != 0 ? before.last : before.prev_close;
  quote_.prev_close = close != 0 ? close : OnTick(curve_.At(previous_close));
  if (Settles()) {
    const int32_t made_up = close != 0 ? close : OnTick(curve_.At(previous_close - 1h));
    quote_.prev_settlement = before.settlement != 0 ? before.settlement : made_up;
  }
  if (listing_.limit > 0) {
    // Cut down to whole ticks: a reference of 1003 with a limit of 0.1 and a tick of 1 gives a
    // reach of 100, so 903 to 1103. Without a limit both ends stay 0, which WithinLimits takes for
    // no limits.
    const auto reach = static_cast<int32_t>(quote_.Reference() * listing_.limit / tick_) * tick_;
    quote_.limit_up = quote_.Reference() + reach;
    quote_.limit_down = quote_.Reference() - reach;
  }
  quote_.prev_open_interest = close != 0 ? before.open_interest : listing_.open_interest;
  quote_.open_interest = quote_.prev_open_interest;
  quote_.volume_ratio_base = std::round(listing_.daily_lots) * listing_.lot;

  const auto trading_seconds = static_cast<double>(seconds(TradingMinutes(group())).count());
  lots_per_second_ = listing_.daily_lots * random_.Between(0.6, 1.5) / trading_seconds;
  minute_closes_.fill(quote_.prev_close);
}

void SimInstrument::Trade(SimTime time) {
  const double value = curve_.At(time) + tick_ * random_.Between(-kJitter, kJitter);
  // Half a tick lower, so that bid and ask enclose the value: with a tick of 10, a value of 1007
  // gives a bid of 1000 and an ask of 1010.
  const int32_t bid = OnTick(value - tick_ / 2.0);
  const int32_t old_bid = quote_.bids[0].price;
  const bool bought = bid == old_bid || group().depth == 0 ? random_.Coin() : bid > old_bid;
  Record(time, WithinLimits(bought ? bid + tick_ : bid), DrawLots(time), bought);
  // At a limit, one side of the book is empty.
  FillBook(quote_.bids, std::min(bid, WithinLimits(bid)), -tick_);
  // With a tick of 10, an upper limit of 1100 and a bid of 1120, the bids start at 1100 but the
  // asks at 1130, where FillBook clears them as out of limits. At the lower limit the bids vanish
  // in the same way.
  FillBook(quote_.asks, std::max(bid + tick_, WithinLimits(bid + tick_)), tick_);
}

void SimInstrument::TradeUnseen(SimTime time) {
  const double value = curve_.At(time);
  const bool bought = random_.Coin();
  const int32_t bid = OnTick(value - tick_ / 2.0);
  Record(time, WithinLimits(bought ? bid + tick_ : bid), DrawLots(time), bought);
}

void SimInstrument::TradeAt(SimTime time, int32_t price, uint32_t lots) {
  // Scales the curve to pass through this price: 1050 where it stood at 1000 raises the level by
  // 5%. past_curve_ keeps the old level.
  curve_.level *= price / curve_.At(time);
  // One that has run into its limit is locked there: nobody takes the other side.
  const bool rose = price > quote_.last ? price != quote_.limit_up : price == quote_.limit_down;
  // After a rise the price is the ask, otherwise the bid. At the upper limit it is the bid, and at
  // the lower one the ask, so that the opposite side falls outside the limits and is left empty.
  const int32_t bid = rose ? price - tick_ : price;
  // Has to precede FillBook, as the side of the trade is judged by the old asks.
  Record(time, price, lots != 0 ? lots : DrawLots(time), price >= quote_.asks[0].price);
  FillBook(quote_.bids, bid, -tick_);
  FillBook(quote_.asks, bid + tick_, tick_);
}

void SimInstrument::SetBook(const SimQuote::Book& bids, const SimQuote::Book& asks) {
  quote_.bids = bids;
  quote_.asks = asks;
}

int32_t SimInstrument::ClosingPrice() const {
  if (quote_.volume == 0) return quote_.prev_close;
  return Settles() ? OnTick(quote_.average) : quote_.last;
}

void SimInstrument::Settle() {
  // Without trades the settlement stays 0, and the next BeginDay falls back on the close.
  if (Settles() && quote_.volume > 0) quote_.settlement = ClosingPrice();
}

void SimInstrument::EndDay(SimDate day) {
  Settle();
  played_days_[day] = {quote_, std::exchange(trades_, {})};
}

int32_t SimInstrument::OnTick(double price) const {
  return std::max(Rounded(price / tick_), 1) * tick_;
}

int32_t SimInstrument::WithinLimits(int32_t price) const {
  if (quote_.limit_up == 0) return std::max(price, tick_);
  return std::clamp(price, quote_.limit_down, quote_.limit_up);
}

// A trade is as large as the wait before it, so that a day's volume does not depend on the rate.
uint32_t SimInstrument::DrawLots(SimTime time) {
  // Capped at a minute, so that the first trade after a break is not huge. At 2 lots a second, a
  // wait of 3 seconds and a size of 1 give 1 + 1 * (1 + 6) = 8 lots.
  const auto waited =
      static_cast<double>(std::clamp<seconds>(time - last_trade_, 0s, 1min).count());
  const double size = -std::log(1 - random_.Fraction());
  return 1 + static_cast<uint32_t>(size * (1 + lots_per_second_ * waited));
}

void SimInstrument::Record(SimTime time, int32_t price, uint32_t lots, bool bought) {
  if (quote_.open == 0) {
    quote_.open = quote_.high = quote_.low = price;
  } else if (floor<minutes>(time) != floor<minutes>(last_trade_)) {
    // Has to happen while quote_.last still holds the price from before this trade.
    std::shift_right(minute_closes_.begin(), minute_closes_.end(), 1);
    minute_closes_.front() = quote_.last;
  }
  last_trade_ = time;
  quote_.last = price;
  quote_.high = std::max(quote_.high, price);
  quote_.low = std::min(quote_.low, price);
  quote_.last_volume = static_cast<double>(lots) * listing_.lot;
  quote_.volume += quote_.last_volume;
  quote_.amount += AmountOf(quote_.last_volume, price);
  // Undoes AmountOf to get the mean price weighted by volume: 100 at 1000 and 300 at 1040 give
  // 1030.
  quote_.average = Rounded(quote_.amount * divisor_ / (quote_.volume * listing_.trade_unit));
  if (listing_.open_interest > 0) MoveOpenInterest(lots);
  trades_.push_back({time, quote_.last_volume, price, quote_.open_interest, bought});
}

// Never by more than the trade's volume: the terminal would take that for missed trades.
void SimInstrument::MoveOpenInterest(uint32_t lots) {
  const int64_t change = Rounded(lots * random_.Between(kMostClosed, 1));
  quote_.open_interest = static_cast<uint32_t>(std::max<int64_t>(quote_.open_interest + change, 1));
}

void SimInstrument::FillBook(SimQuote::Book& book, int32_t best, int32_t step) {
  const double typical = kLeastLevelLots + lots_per_second_ * kSecondsPerLevel;
  for (int i = 0, depth = group().depth; i < depth; ++i) {
    const int32_t price = best + i * step;
    RtLevel& level = book[i];
    // Beyond a limit the level is cleared. One whose price has not changed keeps its size half the
    // time, so that the book does not flicker as a whole, but the best level is redrawn with each
    // trade.
    if (price != WithinLimits(price)) {
      level = {};
    } else if (price != level.price || i == 0 || random_.Coin()) {
      level = {price, (1 + static_cast<uint32_t>(random_.Between(0, 2 * typical))) * listing_.lot};
    }
  }
}

}  // namespace vexa
