// Bars, trends, ticks and weights. A virtual contract has the history of the one that it mirrors.
#include <algorithm>
#include <bit>
#include <cmath>

#include "marketdata/history/periods.h"
#include "net/wire/history_replies.h"
#include "sim/info/answers.h"
#include "sim/market/history.h"

namespace vexa {
namespace {

using namespace std::chrono;

// A request can ask for more, but one reply carries no more than this.
constexpr size_t kMostTicksInReply = 20'000;
constexpr size_t kMostBarsInReply = 20'000;

struct Subject {
  TrendForm Form() const {
    return IsIndexKind(instrument.group().kind) ? TrendForm::kIndex : TrendForm::kNormal;
  }

  const SimMarket& market;
  const SimInstrument& instrument;
  // Built from the two references above, so it has to be declared after them.
  SimHistory history{market, instrument};
};

// Nothing comes back for an unreadable request, an unknown market or an unknown code, so callers
// may dereference the request once they have a subject. Reply heads repeat the code from the
// request, because the instrument here can be another one than was named.
template <typename Request>
std::optional<Subject> SubjectOf(InfoContent& content, const std::optional<Request>& request) {
  SimMarket* market = request ? content.world.FindMarket(request->market_code) : nullptr;
  SimInstrument* listed = market ? market->Find(request->code) : nullptr;
  if (!listed) return std::nullopt;
  return Subject{*market, market->Live(*listed)};
}

PackedDateTime Packed(SimTime local) {
  return DateTimeFields::FromCalendarTime(ToCalendar(local)).ToPacked();
}

SimDate DateOf(PackedDateTime time) { return year(time.year()) / time.month() / time.day(); }

// Leaves the settlement unset; BarsOf adds it to day-based bars.
WireBar WireBarOf(const SimBar& bar) {
  return {.time = Packed(bar.end),
          .close = bar.close,
          .open = bar.open,
          .high = bar.high,
          .low = bar.low,
          .volume = bar.volume,
          .open_interest = bar.open_interest,
          .amount = static_cast<float>(bar.amount),
          .side_volume = static_cast<float>(bar.bought_volume)};
}

// Those of one trading day that lie within the request's bounds.
std::vector<WireBar> BarsOf(const Subject& subject, SimDate date, const KLineRequest& request) {
  const auto day = subject.history.Day(date);
  if (!day) return {};
  const BarCycle cycle = CycleOf(KLineFileType{request.file_type});
  // A cycle of 0 minutes makes the whole day one group.
  const size_t size = cycle.Minutes() != 0 ? cycle.Minutes() : day->minutes.size();
  const PackedDateTime from = request.from.date_time;
  const PackedDateTime to = request.to.date_time;
  std::vector<WireBar> bars;
  // Groups are counted along the day's list of minutes and not by the clock. With a cycle of 5, a
  // list of 12 minutes gives groups of 5, 5 and 2.
  for (size_t first = 0; first < day->minutes.size(); first += size) {
    SimBar group;
    for (size_t i = first; i < std::min(first + size, day->minutes.size()); ++i) {
      // Minutes without trades are left out, so that their prices cannot touch the group's open,
      // high, low or close. A group with no trades at all gives no bar.
      if (day->minutes[i].volume > 0) group.Extend(day->minutes[i]);
    }
    if (group.volume == 0) continue;
    // The end is that of the group's last minute, even if nothing traded in it, so bars keep to a
    // regular grid.
    group.end = day->minutes[std::min(first + size, day->minutes.size()) - 1].end;
    // Has to come before the test of the bounds, which then compares a day-based bar by its
    // trading date.
    if (cycle.IsDayBased()) group.end = subject.market.calendar().TradingDate(date);
    const PackedDateTime time = Packed(group.end);
    // An empty upper bound means that there is none, so it is tested for separately.
    if (time < from || (!to.empty() && time > to)) continue;
    bars.push_back(WireBarOf(group));
    if (cycle.IsDayBased()) bars.back().settlement = day->settlement;
  }
  return bars;
}

// As many bars as were asked for, wherever in a day that leaves off: from the start on if the
// request has one, and otherwise the newest.
std::vector<WireBar> PageOfBars(const Subject& subject, const KLineRequest& request) {
  const SimCalendar& calendar = subject.market.calendar();
  const PackedDateTime from = request.from.date_time;
  const PackedDateTime to = request.to.date_time;
  SimDate first = subject.history.first_day();
  SimDate last = subject.market.LastDayWithBars();
  // Starts a day early, because a trading day is named by the evening on which it began. A start
  // at 01:00 on a Wednesday lies in the day named Tuesday. Bars that turn out too early are
  // dropped by BarsOf.
  if (!from.empty()) first = std::max(first, calendar.DayBefore(DateOf(from)));
  if (!to.empty()) last = std::min(last, DateOf(to));
  const size_t count = std::min<size_t>(request.bar_count, kMostBarsInReply);
  std::vector<WireBar> page;
  // Steps through calendar days, and a day without history just adds nothing. Whole days are
  // added, so the page can run past the count. A count of 0, or a last day before the first, ends
  // the loop at once.
  for (days step{}; step <= last - first && page.size() < count; ++step) {
    const auto bars = BarsOf(subject, from.empty() ? last - step : first + step, request);
    // Going backwards, each older day goes in front, which keeps the page in ascending order
    // either way.
    page.insert(from.empty() ? page.begin() : page.end(), bars.begin(), bars.end());
  }
  if (page.size() <= count) return page;
  // Cuts the excess at the far end of the search. For 100 bars from days of 45, three days give
  // 135, and the oldest 35 are dropped.
  if (from.empty()) return {page.end() - count, page.end()};
  page.resize(count);
  return page;
}

// The auction and then each minute, with the day's totals so far.
std::vector<SimBar> RunningMinutes(const SimDay& day) {
  // The auction goes in even on a day without minutes, so the list is not empty and callers may
  // take its last entry.
  std::vector<SimBar> minutes = {day.auction};
  SimBar total;
  for (SimBar minute : day.minutes) {
    // Volume, bought volume and amount run on through the day, while prices and open interest
    // remain those of the minute. The loop variable is a copy, so the day itself is unchanged.
    total.Extend(minute);
    minute.volume = total.volume;
    minute.bought_volume = total.bought_volume;
    minute.amount = total.amount;
    minutes.push_back(minute);
  }
  return minutes;
}

// Divides the amount by what the same volume would cost at a price of 1, which leaves the price
// weighted by volume. With 10 units to a lot, 3 lots at 3500 and 1 at 3520 amount to 140200;
// divided by 40, that is 3505. Without volume the answer is 0.
int32_t AverageOf(const SimBar& total, const SimInstrument& instrument) {
  if (total.volume == 0) return 0;
  return static_cast<int32_t>(std::lround(total.amount / instrument.AmountOf(total.volume, 1)));
}

TrendDayFigures FiguresOf(const SimDay& day, const SimBar& total) {
  // The last two figures are the bought and the sold volume: of 100 lots with 60 bought, 40 count
  // as sold.
  return {day.prev_close, day.prev_settlement, day.prev_open_interest,
          static_cast<float>(total.bought_volume),
          static_cast<float>(total.volume - total.bought_volume)};
}

// Times have night hours, as the market's clock has.
void AddTicks(Reply& reply, const Subject& subject, size_t first, size_t max_count) {
  const std::vector<SimTrade>& trades = subject.instrument.trades();
  const bool shares = subject.market.exchange().kind == MarketKind::kDomesticStocks;
  // Where first lies beyond the trades, the end is their number and nothing is added.
  const size_t end = std::min(trades.size(), first + std::min(max_count, kMostTicksInReply));
  double volume = 0;
  double amount = 0;
  // Starts from the first trade of the day even if earlier ticks are held, since each record
  // carries the running volume and, for shares, the running amount.
  for (size_t i = 0; i < end; ++i) {
    const SimTrade& trade = trades[i];
    volume += trade.volume;
    amount += subject.instrument.AmountOf(trade.volume, trade.price);
    if (i < first) continue;
    const SimClock clock = subject.market.calendar().ClockAt(trade.time);
    // The last field has two uses: for domestic stocks it holds the bits of the running amount as
    // a float, and otherwise the open interest.
    reply.Add(TickRecord{
        DateTimeFields::FromYmdHms(Yyyymmdd(clock.date), clock.Hhmmss()).ToTickTime(),
        trade.bought ? TickSide::kBuyer : TickSide::kSeller, trade.price, volume,
        shares ? std::bit_cast<uint32_t>(static_cast<float>(amount)) : trade.open_interest});
  }
}

}  // namespace

Reply AnswerKLine(InfoContent& content, ByteView body) {
  const auto request = body.Read<KLineRequest>();
  const auto subject = SubjectOf(content, request);
  if (!subject) return NoData();
  // The head repeats the number of bars asked for, which can be more than follow.
  Reply reply{.head = BytesOf(KLineReplyHead{request->file_type, request->market_code,
                                             request->code, request->bar_count})};
  for (const WireBar& bar : PageOfBars(*subject, *request)) reply.Add(bar);
  return reply;
}

Reply AnswerTrend(InfoContent& content, ByteView body) {
  const auto request = body.Read<TrendRequest>();
  const auto subject = SubjectOf(content, request);
  // The subject is tested first, since its history cannot be reached without one. A day that the
  // history does not have ends in NoData too.
  const auto day = subject ? subject->history.Day(subject->market.day()) : std::nullopt;
  if (!day) return NoData();
  const std::vector<SimBar> minutes = RunningMinutes(*day);
  // The last running minute holds the day's totals so far, from which the preface takes the bought
  // and sold volume.
  Reply reply{
      .head = BytesOf(TrendReplyHead{request->market_code, request->code.view(), subject->Form()}),
      .preface = BytesOf(TrendReplyPreface{FiguresOf(*day, minutes.back()), day->trade_count})};
  // Entry 0 is the auction, so minute 10 of the day is entry 10. With 10 as the last held, that
  // entry is sent again with the later ones, and its figures can have changed since.
  for (size_t i = request->last_minute_held; i < minutes.size(); ++i) {
    const SimBar& bar = minutes[i];
    if (subject->Form() == TrendForm::kIndex) {
      reply.Add(WireIndexMinute{.price = bar.close,
                                .volume = bar.volume,
                                .amount = bar.amount,
                                .open = bar.open,
                                .high = bar.high,
                                .low = bar.low});
    } else {
      // The bar holds running totals, so the average is that of the day up to this minute.
      reply.Add(WireMinute{bar.close, bar.open_interest, bar.volume, bar.amount, bar.open, bar.high,
                           bar.low, static_cast<float>(bar.bought_volume),
                           AverageOf(bar, subject->instrument)});
    }
  }
  return reply;
}

// The day is named as the market's clock names it: by the evening on which it began.
Reply AnswerDayTrend(InfoContent& content, ByteView body) {
  const auto request = body.Read<DayTrendRequest>();
  const auto subject = SubjectOf(content, request);
  if (!subject) return NoData();
  const PackedDateTime date(request->day);
  const auto day = subject->history.Day(DateOf(date));
  // Refuses days after the last past one, so the day in progress is left to AnswerTrend.
  if (!day || DateOf(date) > subject->market.LastPastDay()) return NoData();
  const std::vector<SimBar> minutes = RunningMinutes(*day);
  Reply reply{.head = BytesOf(
                  DayTrendReplyHead{request->market_code, request->code, date, subject->Form()}),
              .preface = BytesOf(FiguresOf(*day, minutes.back()))};
  for (const SimBar& bar : minutes) {
    if (subject->Form() == TrendForm::kIndex) {
      reply.Add(
          WirePastIndexMinute{.price = bar.close, .volume = bar.volume, .amount = bar.amount});
    } else {
      reply.Add(WirePastMinute{bar.close, AverageOf(bar, subject->instrument), bar.open_interest,
                               bar.volume, bar.amount, bar.bought_volume});
    }
  }
  return reply;
}

Reply AnswerTicks(InfoContent& content, ByteView body) {
  const auto request = body.Read<TicksRequest>();
  const auto subject = SubjectOf(content, request);
  if (!subject) return NoData();
  // Counts all the day's trades, not those sent. With 500 trades, 480 held and room for 50, the
  // head says 500 and the last 20 follow.
  const auto count = static_cast<uint32_t>(subject->instrument.trades().size());
  Reply reply{.head = BytesOf(TicksReplyHead{request->market_code, request->code.view(), count})};
  AddTicks(reply, *subject, request->ticks_held, request->max_count);
  return reply;
}

Reply AnswerTickHistory(InfoContent& content, ByteView body) {
  const auto request = body.Read<TickHistoryRequest>();
  const auto subject = SubjectOf(content, request);
  if (!subject) return NoData();
  const size_t traded = subject->instrument.trades().size();
  // Limited by what has traded, so the subtraction below cannot go under zero. Asked for 300 of
  // 1000 trades, AddTicks starts at 700 and gives the newest.
  const size_t count = std::min({size_t{request->count}, traded, kMostTicksInReply});
  Reply reply{.head = BytesOf(TickHistoryReplyHead{request->market_code, request->code.view()})};
  AddTicks(reply, *subject, traded - count, count);
  return reply;
}

Reply AnswerWeights(InfoContent& content, ByteView body) {
  constexpr double kSharesHeld = 10;
  const auto request = body.Read<WeightsRequest>();
  const auto subject = SubjectOf(content, request);
  if (!subject) return NoData();
  Reply reply{.head = BytesOf(*request)};
  for (const SimExRights& event : subject->history.ex_rights()) {
    // The record counts by ten shares held, so a bonus of 0.3 for one share becomes 3 times the
    // ratio scale. Rounding matters, because a product that falls just short of a whole number
    // would lose one if it were cut off.
    const double bonus = event.bonus * kSharesHeld * WeightRecord::kRatioScale;
    reply.Add(
        WeightRecord{.date = Packed(event.day),
                     .bonus_shares = static_cast<uint32_t>(std::lround(bonus)),
                     .dividend = static_cast<int32_t>(std::lround(event.dividend * kSharesHeld))});
  }
  return reply;
}

}  // namespace vexa
