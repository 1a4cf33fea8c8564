/*
 * Runs one exchange's market: its clock, its list of instruments and the trades that fall due as
 * time moves on. Instruments sleep until Live is asked for one, which makes up its day so far;
 * from then on MoveTo plays it along with the others that are awake. MoveTo compares the state
 * before and after ReadClock, tells the listeners about the clock first and then about each quote
 * that has changed. Trades fall on fixed seconds of each minute, so they are the same whether time
 * moves in small steps or large ones.
 */
#include "sim/market/market.h"

#include <algorithm>
#include <utility>

#include "platform/os/format.h"

namespace vexa {
namespace {

using namespace std::chrono;
using Change = SimMarketListener::Change;

// Earlier than second 0, so that a trade at the very start of the day still counts as later.
constexpr seconds kBeforeTheDay{-1};
constexpr seconds kAfterTheDay = days(2);
constexpr seconds kTradeGap{19};

bool IsDomestic(MarketKind kind) {
  return kind == MarketKind::kDomesticFutures || kind == MarketKind::kDomesticStocks;
}

// The same product's contract for the month after this one's.
SimListing MonthAfter(SimListing contract) {
  constexpr size_t kYymmSize = 4;
  constexpr size_t kVarietySize = 4;
  const auto stem = [](const Gbk& text) { return text.view().Left(text.size() - kYymmSize); };
  // Needs a name that ends in year and month. December 2025 is 2512, which becomes year 25, month
  // 12, and a month later 2601. The year has two digits from the start, so it is printed as it is.
  const int yymm = contract.name.view().Mid(contract.name.size() - kYymmSize).ToInt();
  const year_month next = year(yymm / 100) / (yymm % 100) + months(1);
  const Gbk text = FormatGbk("%02d%02u", int{next.year()}, unsigned{next.month()});
  contract.name = stem(contract.name) + text;
  contract.extended_name = stem(contract.extended_name) + text;
  contract.code = contract.code.view().Left(kVarietySize) + text.view().Mid(kYymmSize / 2);
  return contract;
}

// In the midst of the others, so that later ones move.
void ListOneMore(SimMarket& market) {
  if (market.exchange().kind != MarketKind::kDomesticFutures) return;
  for (size_t i = 0; i < market.instruments().size(); ++i) {
    const SimListing& listing = market.instruments()[i]->listing();
    // Options and main contracts have no next month of their own to list.
    if (listing.option || listing.extended_name.empty()) continue;
    SimListing next = MonthAfter(listing);
    // Adds one contract at most. Codes leave out the year, so a product with all twelve months
    // listed finds each next code taken, and the search goes on to the next product.
    if (!market.Find(next.code)) return market.Add(std::move(next), i + 1);
  }
}

}  // namespace

// Gives seconds 0, 19, 38 and 57 of each minute. After 57 the next multiple would be 76, so the
// minimum takes the start of the next minute instead. The result is later than the time given,
// which the loop in TradesBetween needs to end.
SimTime NextTradeAfter(SimTime time) {
  const SimTime minute = floor<minutes>(time);
  return std::min<SimTime>(minute + ((time - minute) / kTradeGap + 1) * kTradeGap, minute + 1min);
}

SimMarket::SimMarket(const SimExchange& exchange, uint64_t seed, SimTime now, NewDays new_days)
    : exchange_(exchange), calendar_(exchange), seed_(seed), new_days_(new_days), started_(now) {
  ReadClock(now);
}

// Sets all that depends on the time, in an order where each value builds on those before. With
// announced days, the market turns to the next day ahead of its opening: one at 9:30 is rounded
// down to 9:00 and announced at 8:30.
void SimMarket::ReadClock(SimTime now) {
  now_ = now;
  clock_ = calendar_.ClockAt(now);
  day_ = calendar_.LatestDay(clock_);
  running_ = calendar_.IsRunning(clock_);
  const SimDate next = calendar_.DayAfter(day_);
  const seconds announced = floor<hours>(calendar_.OpeningOf(next)) - 30min;
  awaits_opening_ = new_days_ == NewDays::kAnnounced && IsDomestic(exchange_.kind) &&
                    now >= calendar_.TimeOf({next, announced});
  if (!awaits_opening_) return;
  // On its evening, the clock has counted on from the one before.
  if (clock_.date != next) clock_ = {next, clock_.time - days(1)};
  day_ = next;
}

// With announced days, a day that has closed gets its bars only once the next one is announced.
SimDate SimMarket::LastDayWithBars() const {
  return new_days_ == NewDays::kAnnounced ? calendar_.DayBefore(day_) : day_;
}

SimDate SimMarket::LastPastDay() const {
  return running_ ? calendar_.DayBefore(day_) : LastDayWithBars();
}

MarketStatus SimMarket::Status() const {
  const bool running = awaits_opening_ || calendar_.IsServedAsRunning(clock_);
  return running ? MarketStatus::kRunning : MarketStatus::kDormant;
}

bool SimMarket::IsTrading(const SimGroup& group) const {
  return running_ && IsInSession(group, clock_.time);
}

bool SimMarket::IsAnyTrading() const {
  const auto trades = [this](const SimInstrument* awake) { return IsTrading(awake->group()); };
  return std::ranges::any_of(awake_, trades);
}

seconds SimMarket::UntilOpening(const SimGroup& group) const {
  // Looking ahead by the length of the auction makes the day that is about to open the latest one.
  const SimDate day = calendar_.LatestDay(calendar_.ClockAt(now_ + kOpeningAuction));
  // Sessions that close before the day's opening do not take place on that day.
  const auto first = std::ranges::find_if(group.sessions, [&](const SimHours session) {
    return MinutesOf(session.close) > calendar_.OpeningOf(day);
  });
  return calendar_.TimeOf({day, MinutesOf(first->open)}) - now_;
}

uint64_t SimMarket::NameTableStamp() const {
  uint64_t stamp = exchange_.code;
  for (const SimInstrument* instrument : instruments_) {
    const SimListing& listing = instrument->listing();
    stamp = MixText(MixText(stamp, listing.code.bytes()), listing.name.bytes());
  }
  return stamp;
}

SimInstrument* SimMarket::Find(GbkView code) const {
  const auto found = by_code_.find(code.bytes());
  return found == by_code_.end() ? nullptr : found->second;
}

void SimMarket::Add(SimListing listing, size_t position) {
  // The lists and the map hold pointers into ever_listed_, so its elements must stay where they
  // are as it grows.
  SimInstrument* added = &ever_listed_.emplace_back(std::move(listing), exchange_, seed_);
  instruments_.insert(instruments_.begin() + std::min(position, instruments_.size()), added);
  by_code_[added->listing().code.bytes()] = added;
}

// The instrument stays in ever_listed_, so pointers to it that others hold remain valid. An
// unknown code changes nothing.
void SimMarket::Remove(GbkView code) {
  const SimInstrument* removed = Find(code);
  std::erase(instruments_, removed);
  std::erase(awake_, removed);
  by_code_.erase(code.bytes());
}

// Follows a virtual contract to the real one, which is woken and returned in its place. For this,
// no instrument may have an empty code, since most have empty mirrors.
SimInstrument& SimMarket::Live(SimInstrument& instrument) {
  if (SimInstrument* real = Find(instrument.listing().mirrors)) return Live(*real);
  if (!instrument.IsAwake()) {
    BeginDay(instrument);
    MakeUpDaySoFar(instrument);
    if (!running_) instrument.Settle();
    awake_.push_back(&instrument);
  }
  return instrument;
}

void SimMarket::Trade(SimInstrument& instrument) {
  if (!IsTrading(instrument.group())) return;
  // Read before the trade, because an open of 0 means none has taken place today, and the first
  // one changes the statics too.
  const int32_t old_open = instrument.quote().open;
  instrument.Trade(now_);
  Announce(instrument, old_open == 0);
}

void SimMarket::TradeAt(SimInstrument& instrument, int32_t price, uint32_t lots) {
  const int32_t old_open = instrument.quote().open;
  instrument.TradeAt(now_, price, lots);
  Announce(instrument, old_open == 0);
}

void SimMarket::SetBook(SimInstrument& instrument, const SimQuote::Book& bids,
                        const SimQuote::Book& asks) {
  instrument.SetBook(bids, asks);
  Announce(instrument, false);
}

void SimMarket::MoveTo(SimTime now, Prices prices) {
  const MarketStatus old_status = Status();
  const seconds old_time = TimeOfDay();
  // Worked out from the old time, so a move from 10:00:05 to 10:00:12 plays nothing, and the trade
  // at 10:00:19 is left for a later move.
  const SimTime next_trade = NextTradeAfter(now_);
  const SimClock old_clock = clock_;
  const SimDate old_day = day_;
  ReadClock(now);
  if (day_ != old_day) ListOneMore(*this);
  if (clock_ == old_clock) return;
  for (SimMarketListener* listener : listeners_) listener->OnClock(*this, Status() != old_status);
  if (day_ == old_day && (now < next_trade || TimeOfDay() == old_time)) return;
  // Listeners are called from within this loop, so they must not wake or remove instruments of
  // this market, which would change awake_ under it.
  for (SimInstrument* instrument : awake_) Play(*instrument, old_day, old_time, prices);
}

void SimMarket::Play(SimInstrument& instrument, SimDate old_day, seconds old_time, Prices prices) {
  const int32_t old_open = instrument.quote().open;
  const bool new_day = day_ != old_day;
  // The old day must be ended before the new one begins. If several days were skipped, only the
  // latest is played.
  if (new_day) {
    instrument.EndDay(old_day);
    BeginDay(instrument);
  }
  std::vector<SimTime> trades;
  if (prices == Prices::kMove) {
    trades = TradesBetween(instrument.group(), new_day ? kBeforeTheDay : old_time, TimeOfDay());
  }
  for (const SimTime time : trades) instrument.Trade(time);
  if (!running_) instrument.Settle();
  if (new_day || !running_ || !trades.empty())
    Announce(instrument, new_day || !running_ || old_open == 0);
}

void SimMarket::BeginDay(SimInstrument& instrument) {
  const minutes close = MinutesOf(instrument.group().sessions.back().close);
  instrument.BeginDay(calendar_.TimeOf({calendar_.DayBefore(day_), close}));
}

// Leaves out a trade at `after` and includes one at `until`, so adjoining spans neither repeat nor
// lose any. From 9:00:19 to 9:01:00 it gives 9:00:38, 9:00:57 and 9:01:00. A session's closing
// second has no trade.
std::vector<SimTime> SimMarket::TradesBetween(const SimGroup& group, seconds after,
                                              seconds until) const {
  std::vector<SimTime> trades;
  const minutes earliest = std::max(calendar_.OpeningOf(day_), floor<minutes>(after));
  for (const SimHours session : group.sessions) {
    const minutes first = std::max(MinutesOf(session.open), earliest);
    const seconds end = std::min<seconds>(MinutesOf(session.close), until + 1s);
    const SimTime start = calendar_.TimeOf({day_, first});
    for (SimTime time = start; time - start < end - first; time = NextTradeAfter(time)) {
      if (time - start > after - first) trades.push_back(time);
    }
  }
  return trades;
}

// What was over when the simulator started has no books. The rest goes as it would have gone awake.
void SimMarket::MakeUpDaySoFar(SimInstrument& instrument) const {
  const std::vector<SimTime> trades = TradesBetween(instrument.group(), kBeforeTheDay, TimeOfDay());
  for (size_t i = 0; i < trades.size(); ++i) {
    // A trade is over once the next one was due by the start. With a start at 10:00:30, the trade
    // at 10:00:00 is over, but the one at 10:00:19 still stands and gets its books.
    const bool is_over = i + 1 < trades.size() && trades[i + 1] <= started_;
    is_over ? instrument.TradeUnseen(trades[i]) : instrument.Trade(trades[i]);
  }
}

// When the market stops running, the time jumps past all sessions, so that Play still makes the
// trades left before the close.
seconds SimMarket::TimeOfDay() const {
  if (awaits_opening_) return kBeforeTheDay;
  return running_ ? clock_.time : kAfterTheDay;
}

void SimMarket::Announce(SimInstrument& instrument, bool statics_changed) {
  const Change change = statics_changed ? Change::kQuoteAndStatics : Change::kQuote;
  for (SimMarketListener* listener : listeners_) listener->OnQuote(*this, instrument, change);
}

}  // namespace vexa
