/*
 * Tests how history agents load ticks, trends and bars from files, merge live quotes into them and
 * ask the server for what is missing. A HistoryWindow holds an agent and collects the events
 * posted to it, while HistoryServer records the requests. A typical test writes a file, announces
 * it with OnHistoryArrived, sends trades and compares the series. The clock and the quote record
 * are shared state that the agents read, so both must be set before the trade or reply that
 * depends on them.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <deque>

#include "core/process_values.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

using enum AgentKind;
using testing::ElementsAre;
using testing::IsEmpty;

template <typename T>
std::vector<double> VolumesOf(std::span<const T> records) {
  std::vector<double> volumes;
  for (const T& record : records) volumes.push_back(double{record.volume});
  return volumes;
}

class Agents : public testing::Test {
 protected:
  Agents() { SetMinute(0); }

  // Of Monday's night session.
  void SetMinute(int minute) { SetMarketClock(copper_, {2026, 10, 12, 21, minute}); }

  // Volume and amount are running totals for the day, while last_volume is this trade alone. The
  // record must be complete before ApplyQuoteUpdate is called. A test that raises quote_.volume by
  // itself first plays a trade that the stream has missed.
  void Trade(int32_t price, float lots, QuoteChanges side = {}) {
    quote_.last = price;
    quote_.last_volume = lots;
    quote_.volume += lots;
    quote_.amount += 5 * lots * static_cast<double>(price);
    CDataAgent::ApplyQuoteUpdate(copper_, side | QuoteChange::kNewTrade | QuoteChange::kLast);
  }

  TestStore store_;
  HistoryServer server_;
  const STKPTR copper_ = store_.Stock("010101");
  QuoteRecord& quote_ = store_.Quote("010101");
};

TEST_F(Agents, AreSharedUntilFullAndFreedWithTheirLastUser) {
  std::deque<HistoryWindow> windows;
  // One agent serves up to 64 windows, so the 65th is given a second agent.
  for (int i = 0; i < 65; ++i) windows.emplace_back(copper_, AgentPeriod{kMinutes, 5});
  const AgentId first = windows.front().id();
  EXPECT_EQ(windows[63].id(), first);
  EXPECT_NE(windows[64].id(), first);
  EXPECT_EQ(CDataAgent::InstrumentsInUse().size(), 3u) << "both draw on one trend";
  // A release with a handle that holds no place must change nothing, or the agent would be lost to
  // the window still using it.
  CDataAgent::Release(windows[64].id(), Handle::kNone);
  EXPECT_EQ(CDataAgent::InstrumentsInUse().size(), 3u);

  windows.clear();
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), IsEmpty());
  // The first slot is free again and is taken even though the new window wants ticks, not bars.
  EXPECT_EQ(HistoryWindow(copper_, {kTicks}).id(), first);
  EXPECT_THAT(CDataAgent::At(AgentId::kNone).GetBuffer<KLineBar>(), IsEmpty());
}

TEST_F(Agents, PostWhatAQuoteHasChangedAndOutOfHoursLeaveTheSeriesAlone) {
  HistoryWindow trend(copper_, {kTrend}), bars(copper_, {kMinutes, 1}), ticks(copper_, {kTicks});
  const HistoryWindow other(store_.Stock("010102"), {kTrend});
  Trade(100, 1);
  CDataAgent::EndBatchAll();
  // Changes are posted as events, so a window hears nothing until the queue is drained.
  EXPECT_THAT(trend.changes, IsEmpty());
  DrainEvents();
  EXPECT_THAT(bars.changes, ElementsAre(HistoryChanged{.agent = bars.id(), .live = true}));
  EXPECT_EQ(bars.batch_ends, 2);
  EXPECT_EQ(ticks.batch_ends, 1);
  EXPECT_THAT(other.changes, IsEmpty());
  EXPECT_NE(HistoryWindow(copper_, {kTicks}).id(), ticks.id()) << "it has a live tick";

  // Hours run on from the date of the night session: 39:01 is 15:01 on the next day, after the
  // close. The trade then leaves the trend at its two records.
  SetMarketClock(copper_, {2026, 10, 12, 39, 1});
  Trade(101, 1);
  DrainEvents();
  EXPECT_EQ(trend.changes.size(), 2u);
  EXPECT_EQ(bars.changes.size() + ticks.changes.size(), 2u);
  EXPECT_THAT(VolumesOf(trend.trend()), ElementsAre(0, 1));
}

TEST_F(Agents, AReplyReloadsThoseThatItsFileServesAndOnlyMoreBarsWaitingAsksAgain) {
  // Ten-minute bars are built from the five-minute file and weeks from the daily one. Seven is no
  // multiple of five, and the hour is served by neither file, so those two windows get no event.
  HistoryWindow seven(copper_, {kMinutes, 7}), ten(copper_, {kMinutes, 10});
  HistoryWindow hour(copper_, {kMinutes, 60}), week(copper_, {kWeek, 1});
  server_.bars.clear();
  WriteBars(copper_, KLineFileType::kMinute5, {{{2026, 10, 12, 15, 0}, 1, 2, 1, 2, 3}});
  // A code of 50 reports progress only: the window is told, but the file is not loaded yet. The
  // reply without a code, which arrives as 100, loads it.
  CDataAgent::OnHistoryArrived({copper_, {kMinutes, 5}, 50});
  EXPECT_THAT(ten.bars(), IsEmpty());
  CDataAgent::OnHistoryArrived({copper_, {kMinutes, 5}});
  EXPECT_EQ(ten.bars().size(), 1u);
  EXPECT_THAT(server_.bars, IsEmpty());

  // This code makes the agent ask for newer bars, while RequestHistory on the next line asks for
  // older ones. The ordinary replies above led to no request.
  CDataAgent::OnHistoryArrived({copper_, {kDays, 1}, history_code::kMoreBarsWaiting});
  hour.agent().RequestHistory();
  DrainEvents();
  EXPECT_THAT(server_.bars, ElementsAre(BarsWanted::kNewer, BarsWanted::kOlder));
  EXPECT_THAT(ten.changes,
              ElementsAre(HistoryChanged{ten.id(), 50}, HistoryChanged{ten.id(), 100}));
  EXPECT_THAT(week.changes, ElementsAre(HistoryChanged{week.id(), 0}));
  EXPECT_EQ(seven.changes.size() + hour.changes.size(), 0u);
}

TEST_F(Agents, TicksGetTheirOwnVolumesCalendarTimesAndMissingPrices) {
  quote_ = {.prev_settlement = 90, .high = 101, .low = 99};
  // Volumes in the file are running totals, and the series holds the differences, as in 10 - 4 =
  // 6. The total that falls from 10 to 7 gives 0 in the day's ticks but counts as a fresh 7 in the
  // recent ones.
  const std::vector<TickRecord> stored = {{.volume = 4},
                                          {.time = {10, 9, 25, 0, 1}, .price = 105, .volume = 10},
                                          {.time = {10, 9, 33, 0, 2}, .volume = 7}};
  WriteTicks(copper_, HistoryFileKind::kTicks, stored);
  WriteTicks(copper_, HistoryFileKind::kRecentTicks, stored);
  const HistoryWindow day(copper_, {kTicks}), recent(copper_, {kRecentTicks});
  EXPECT_THAT(VolumesOf(day.ticks()), ElementsAre(4, 6, 0));
  EXPECT_THAT(VolumesOf(recent.ticks()), ElementsAre(4, 6, 7));
  // A missing price is taken from the tick before, or from the previous settlement for the first
  // tick. Adding 0 passes a temporary, because EXPECT_EQ would otherwise bind a reference to the
  // field itself.
  EXPECT_EQ(day.ticks()[0].price + 0, 90);
  EXPECT_EQ(day.ticks()[2].price + 0, 105);
  // 9 October 2026 is a Friday: its hour 25 is 01:00 on Saturday, and its hour 33 is 09:00 on
  // Monday the 12th.
  EXPECT_EQ(day.ticks()[1].time.value(), PackedTickTime(10, 10, 1, 0, 1).value());
  EXPECT_EQ(day.ticks()[2].time.value(), PackedTickTime(10, 12, 9, 0, 2).value());
  // A stored price of 105 raises the day's high from 101. The 90 filled in for a missing price
  // does not lower the low.
  EXPECT_EQ(quote_.high + 0, 105);
  EXPECT_EQ(quote_.low + 0, 99);
}

TEST_F(Agents, TheFirstOfTheRecentTicksHasAVolumeOnlyIfItIsTheDaysFirst) {
  // A full file may begin in the middle of the day, so the 500 of its first tick includes earlier
  // trades and is shown as 0. A shorter file holds the day from its start, and 500 stands. The
  // second tick is 501 - 500 = 1 either way.
  for (const size_t count : {size_t{TickSeries::kRecentTickCount}, size_t{3}}) {
    std::vector<TickRecord> stored;
    for (size_t i = 0; i < count; ++i) stored.push_back({.price = 100, .volume = 500.0 + i});
    WriteTicks(copper_, HistoryFileKind::kRecentTicks, stored);
    const HistoryWindow recent(copper_, {kRecentTicks});
    EXPECT_EQ(VolumesOf(recent.ticks())[0], count < TickSeries::kRecentTickCount ? 500 : 0);
    EXPECT_EQ(VolumesOf(recent.ticks())[1], 1);
  }
}

TEST_F(Agents, LiveTicksThatTheFileLacksSurviveAReload) {
  const HistoryWindow day(copper_, {kTicks}), recent(copper_, {kRecentTicks});
  std::vector<TickRecord> stored;
  for (int i = 1; i <= 80; ++i) {
    Trade(100 + i, static_cast<float>(i), QuoteChange::kSellerInitiated);
    if (i <= 75) stored.push_back({.price = 100 + i, .volume = quote_.volume});
  }
  const std::vector<double> volumes = VolumesOf(day.ticks());
  // The recent series keeps the last 50 of the 80 ticks, so it begins at the 31st.
  EXPECT_EQ(VolumesOf(recent.ticks()), std::vector(volumes.begin() + 30, volumes.end()));

  WriteTicks(copper_, HistoryFileKind::kTicks, stored);
  CDataAgent::OnHistoryArrived({copper_, {kTicks}});
  EXPECT_EQ(VolumesOf(day.ticks()), volumes);
  // The file ends at the 75th trade, and here period counts the live ticks kept after it: 80 - 75
  // = 5.
  EXPECT_EQ(day.agent().series().period, 5u);
  TickRecord last[6];
  EXPECT_EQ(day.agent().CopyLastRecords<TickRecord>(last), 6u);
  // Of the last six ticks the first is the 75th, which now comes from the file, where no side was
  // stored. The five live ones keep theirs.
  EXPECT_EQ(last[0].side, TickSide::kUnknown);
  EXPECT_EQ(last[1].side, TickSide::kSeller);
}

TEST_F(Agents, ATradeStandsOnceWhicheverOfTheStreamAndTheHistoryComesFirst) {
  WriteTicks(copper_, HistoryFileKind::kTicks,
             {{.price = 100, .volume = 40}, {.price = 101, .volume = 43}});
  quote_ = {.last = 100, .volume = 40};
  const HistoryWindow day(copper_, {kTicks});
  // This brings the running total to 43, which the last tick in the file already has, so nothing
  // is added. The next trade reaches 48 and is new.
  Trade(101, 3);
  EXPECT_THAT(VolumesOf(day.ticks()), ElementsAre(40, 3));
  Trade(102, 5);
  EXPECT_THAT(VolumesOf(day.ticks()), ElementsAre(40, 3, 5));
  // Now the file catches up with the live tick: its total of 48 matches, and the trade must not
  // appear twice.
  WriteTicks(copper_, HistoryFileKind::kTicks,
             {{.price = 100, .volume = 40}, {.price = 101, .volume = 43}, {.volume = 48}});
  CDataAgent::OnHistoryArrived({copper_, {kTicks}});
  EXPECT_THAT(VolumesOf(day.ticks()), ElementsAre(40, 3, 5));
}

TEST(Offline, TheDayThatWasWatchedStaysWhateverTheDate) {
  TestStore store;
  const STKPTR copper = store.Stock("010101");
  // The optional lets the test take the server away and bring it back later.
  std::optional<HistoryServer> server(std::in_place);
  SetMarketClock(copper, {2026, 10, 12, 38, 0});
  store.Quote("010101") = {.last = 41, .volume = 9, .time = {10, 12, 38, 0, 0}};
  WriteTrend(copper, {{.price = 40, .volume = 2, .open = 40}, {.price = 41, .volume = 9}});
  server.reset();
  // There is no server during these turns, so the reloaded store has only what is on disk. Hour 38
  // of Monday the 12th is 14:00 on the 13th, the trading day that the daily bar is dated by.
  for (const int day : {14, 20}) {
    SetSystemNow({2026, 10, day, 6, 0});
    store.Reload();
    const HistoryWindow trend(copper, {kTrend}), days(copper, {kDays, 1}),
        minutes(copper, {kMinutes, 1});
    ASSERT_EQ(trend.trend().size(), 2u) << day;
    EXPECT_EQ(Shown(days.bars()).back().time, PackedDateTime(2026, 10, 13));
    EXPECT_EQ(Shown(minutes.bars()).back().time, PackedDateTime(2026, 10, 12, 21, 1));
  }
  server.emplace();
  // With a server present and a later day on the clock, the old trend is dropped and its file is
  // deleted.
  SetMarketClock(copper, {2026, 10, 20, 38, 0});
  EXPECT_TRUE(HistoryWindow(copper, {kTrend}).trend().empty()) << "the server has the new day";
  EXPECT_FALSE(PathExists(FileOf(copper, HistoryFileKind::kTrend).path()));
}

TEST_F(Agents, ALiveTickHasTheSideThatTookTheInitiative) {
  const HistoryWindow window(copper_, {kTicks});
  Trade(100, 1);
  const std::pair<QuoteChanges, TickSide> cases[] = {
      {QuoteChange::kBuyerInitiated, TickSide::kBuyer},
      {QuoteChange::kSellerInitiated, TickSide::kSeller},
      {{}, TickSide::kNeither}};
  for (const auto& [changes, side] : cases) {
    Trade(100, 1, changes);
    EXPECT_EQ(window.ticks().back().side, side);
  }
}

TEST_F(Agents, OpenInterestThatMovesByMoreThanTheTradeAsksForWhatWasMissed) {
  const HistoryWindow ticks(copper_, {kTicks}), trend(copper_, {kTrend});
  // Counting starts again here, so that requests made while the windows opened are left out.
  server_.ticks = server_.trends = 0;
  // Open interest rises by 2, 2 and then 7, with 2 lots traded each time. A rise of 7 cannot come
  // from 2 lots, so the third tick is given 7, and ticks and trend are asked for once each.
  for (const uint32_t open_interest : {2, 4, 11}) {
    quote_.open_interest = open_interest;
    Trade(100, 2);
  }
  EXPECT_THAT(VolumesOf(ticks.ticks()), ElementsAre(2, 2, 7));
  EXPECT_EQ(server_.ticks, 1);
  EXPECT_EQ(server_.trends, 1);
}

TEST_F(Agents, VolumeThatGrewOverSkippedMinutesByMoreThanTheTradeAsksForThem) {
  const HistoryWindow trend(copper_, {kTrend});
  Trade(100, 2);
  // A request needs both a skipped minute and more volume than the trade explains. The second row
  // skips minute 2 without extra volume, and the third skips minute 4 with 5 lots too many. The
  // last row stays in the same minute and does not ask again.
  const struct {
    const char* what;
    int minute;
    double missed;
    int asked;
  } kCases[] = {{"the next minute", 1, 5, 0},
                {"an idle minute", 3, 0, 0},
                {"a gap", 5, 5, 1},
                {"once a minute", 5, 5, 0}};
  for (const auto& [what, minute, missed, asked] : kCases) {
    server_.trends = 0;
    SetMinute(minute);
    quote_.volume += missed;
    Trade(100, 2);
    EXPECT_EQ(server_.trends, asked) << what;
  }
}

TEST_F(Agents, ATrendIsCutToTheClockAndItsGapsAreFilled) {
  SetMinute(2);
  WriteTrend(copper_, {{.price = 10, .volume = 1, .open = 10},
                       {.price = 12, .volume = 3, .open_interest = 8, .amount = 30},
                       {},
                       {.price = 11, .volume = 4, .amount = NAN},
                       {.price = 99, .volume = 9}});
  const HistoryWindow window(copper_, {kTrend});
  // At 21:02 the trend has the opening record and three minutes, the last still running. The fifth
  // record lies ahead of the clock and is cut. The empty minute repeats the total of 3.
  EXPECT_THAT(VolumesOf(window.trend()), ElementsAre(1, 3, 3, 4));
  const auto figures = [&](size_t index) {
    const TrendRecord& m = window.trend()[index];
    return std::vector<double>{1.0 * m.open,    1.0 * m.high,          1.0 * m.low, 1.0 * m.price,
                               1.0 * m.average, 1.0 * m.open_interest, m.amount};
  };
  // A minute without an open starts at the price before it, so 10 is its open and low. The empty
  // minute after it stays flat at 12 and carries the other figures on.
  EXPECT_THAT(figures(1), ElementsAre(10, 12, 10, 12, 10, 8, 30));
  EXPECT_THAT(figures(2), ElementsAre(12, 12, 12, 12, 10, 8, 30));
  // The running minute has no open, high, low or open interest filled in. Its NaN amount gives way
  // to the 30 before it.
  EXPECT_THAT(figures(3), ElementsAre(0, 0, 0, 11, 10, 0, 30));
  EXPECT_EQ(quote_.last + 0, 11);
}

// The stream can lag behind a reply: by a moment at the turn of a minute, by more on a bad line.
TEST_F(Agents, MinutesCutToTheClockAreThereWithTheFirstTradeAfterIt) {
  // This is the minute of the first trade after the reply, which itself is handled at minute 0.
  for (const int reached : {1, 3}) {
    SetMinute(0);
    const HistoryWindow trend(copper_, {kTrend}), bars(copper_, {kMinutes, 1});
    std::vector<TrendRecord> served = {{.price = 100, .volume = 5, .open = 100}};
    std::vector<ShownBar> expected;
    for (int number = 1; number <= reached + 1; ++number) {
      const int close = 100 + number;
      const double lots = number == 1 ? 15 : 10;  // The first has the auction's, too.
      served.push_back(
          {.price = close, .volume = 5 + 10.0 * number, .open = 100, .high = 120, .low = 90});
      expected.push_back({{2026, 10, 12, 21, number}, 100, 120, 90, close, lots});
    }
    WriteTrend(copper_, served);
    CDataAgent::OnHistoryArrived({copper_, {kTrend}});
    EXPECT_EQ(trend.trend().size(), 2u);

    SetMinute(reached);
    // The total equals the server's last one, so the trade's 2 lots are the only volume beyond
    // what was served. They go to the last bar, where 110 becomes the close within the served high
    // of 120 and low of 90.
    quote_ = {.prev_settlement = 100, .volume = served.back().volume};
    Trade(110, 2);
    expected.back().close = 110;
    expected.back().volume += 2;
    EXPECT_EQ(Shown(bars.bars()), expected);
  }
}

TEST_F(Agents, ADayMarketKeepsItsLastDayUnderThatDateUntilTheNextIsBegun) {
  constexpr int kMinutesOfDay = 240;
  const STKPTR future = store_.Stock("040112");
  SetMarketClock(future, {2026, 10, 13, 15, 0});
  std::vector<TrendRecord> day;
  // The loop makes 241 records, the opening one and 240 minutes. The opening record has no bar of
  // its own, hence 240 bars.
  for (int minute = 0; minute <= kMinutesOfDay; ++minute) {
    day.push_back({.price = 4000 + minute, .volume = minute + 1.0});
  }
  WriteTrend(future, day, 1);
  const HistoryWindow trend(future, {kTrend});
  const HistoryWindow bars(future, {kMinutes, 1});
  const auto shown = [&] {
    // Reloading first makes the comparison test what is loaded again, not what was still in
    // memory.
    CDataAgent::ReloadMarket(future.market);
    return std::pair(CDataAgent::At(trend.id()).GetBuffer<TrendRecord>().size(),
                     Shown(CDataAgent::At(bars.id()).GetBuffer<KLineBar>()));
  };
  const auto at_close = shown();
  EXPECT_EQ(at_close.second.size(), kMinutesOfDay);
  for (const auto& [hour, minute] : {std::pair(0, 0), {0, 10}, {9, 29}}) {
    SetMarketClock(future, {2026, 10, 14, hour, minute});
    GetMarket(future.market)->set_status(MarketStatus::kDormant);
    EXPECT_EQ(shown(), at_close) << hour << ':' << minute;
  }
  // At 09:29 the old day was kept above, where the test had set the market to dormant. Without
  // that step the new day has begun, and the trend is empty.
  for (const int minute : {29, 30}) {
    SetMarketClock(future, {2026, 10, 14, 9, minute});
    EXPECT_EQ(shown().first, 0U) << minute;
  }
}

// The chart was opened within the second minute, whose first lots only the server has.
TEST_F(Agents, TradesDuringAReplyStayInTheirMinutes) {
  const HistoryWindow trend(copper_, {kTrend}), bars(copper_, {kMinutes, 1});
  SetMinute(1);
  quote_ = {.prev_settlement = 100, .last = 105, .volume = 30};
  Trade(104, 1);
  SetMinute(2);
  Trade(106, 2);
  const std::vector<TrendRecord> served = {
      {.price = 100, .volume = 5, .open = 100},
      {.price = 101, .volume = 10, .open = 100, .high = 101, .low = 100},
      {.price = 105, .volume = 30, .open = 102, .high = 109, .low = 102}};
  const auto minute = [](int number, int open, int high, int low, int close, double volume) {
    return ShownBar{{2026, 10, 12, 21, number}, open, high, low, close, volume};
  };
  WriteTrend(copper_, served);
  CDataAgent::OnHistoryArrived({copper_, {kTrend}});
  // The served second minute ends at 30 lots, while the quotes had reached 31 in it. It takes the
  // server's open, high and low but the live close of 104, and its volume is 31 - 10 = 21.
  EXPECT_THAT(Shown(bars.bars()),
              ElementsAre(minute(1, 100, 101, 100, 101, 10), minute(2, 102, 109, 102, 104, 21),
                          minute(3, 106, 106, 106, 106, 2)));

  // It has come as far as the quotes.
  WriteTrend(copper_, {served[0], served[1], served[2], {.price = 107, .volume = 33, .open = 107}});
  // The served total of 33 equals that of the quote, so the server's split is taken over: the
  // second minute ends at 30, no longer at 31.
  CDataAgent::OnHistoryArrived({copper_, {kTrend}});
  EXPECT_THAT(VolumesOf(trend.trend()), ElementsAre(5, 10, 30, 33));

  WriteTrend(copper_, {});
  CDataAgent::OnHistoryArrived({copper_, {kTrend}});
  EXPECT_EQ(trend.trend().size(), 4u) << "the server had nothing";
  CDataAgent::ReloadMarket(copper_.market);
  EXPECT_THAT(trend.trend(), IsEmpty()) << "a reset";
}

TEST_F(Agents, MinutesThatAreOnTheirWayFromTheServerAreNotKnown) {
  const HistoryWindow trend(copper_, {kTrend});
  const auto known = [&] { return trend.agent().KnownMinutes().size(); };
  const auto answer = [&] { CDataAgent::OnHistoryArrived({copper_, {kTrend}}); };
  SetMinute(30);
  quote_ = {.prev_settlement = 100, .volume = 30};
  Trade(105, 2);
  // At 21:30 there are 30 + 2 records, counting the opening one and the running minute. The 30
  // lots traded earlier cannot be placed among them, so none is known until the server has
  // answered, even with nothing.
  EXPECT_EQ(trend.trend().size(), 32U);
  EXPECT_EQ(known(), 0U);
  answer();
  EXPECT_EQ(known(), 32U) << "the server had nothing";

  SetMinute(33);
  Trade(106, 2);
  EXPECT_EQ(known(), 35U) << "nobody traded";
  SetMinute(36);
  // Five lots fell somewhere in the skipped minutes, so the known part stops at the 35 records
  // from before the gap. The reply extends it to 38.
  quote_.volume += 5;
  Trade(106, 2);
  EXPECT_EQ(known(), 35U);
  answer();
  EXPECT_EQ(known(), 38U);
}

TEST_F(Agents, ATrendCarriesIdleMinutesOnAndItsVolumeNeverFalls) {
  const STKPTR euro = store_.Stock("EURUSD");
  const HistoryWindow window(euro, {kTrend});
  const auto quote = [&](int minute, double volume) {
    SetMarketClock(euro, {2026, 10, 13, 0, minute});
    store_.Quote("EURUSD") = {.last = 100 + minute, .volume = volume};
    CDataAgent::ApplyQuoteUpdate(euro, QuoteChange::kNewTrade);
    return VolumesOf(window.trend());
  };
  EXPECT_THAT(quote(0, 5), ElementsAre(0, 5));
  EXPECT_THAT(quote(2, 20), ElementsAre(0, 5, 5, 20));
  // An idle minute stays at the last price, the 100 of minute 0, and not at the 102 that ends the
  // gap.
  EXPECT_EQ(window.trend()[2].low + 0, 100);
  EXPECT_THAT(quote(1, 30), ElementsAre(0, 5, 5, 20)) << "the clock is behind";
  // The total drops from 20 to 9, so the minute that had 20 is brought down to 5. In the next step
  // a total of 1 leaves the series alone, and the new minute repeats 9.
  EXPECT_THAT(quote(3, 9), ElementsAre(0, 5, 5, 5, 9));
  EXPECT_THAT(quote(4, 1), ElementsAre(0, 5, 5, 5, 9, 9));
}

TEST(TrendAverage, FollowsTheMarketsMode) {
  // On top of 2 lots for 1,200 in 4 trades, whose average the server gave as 100: 6 lots at 200.
  const std::pair<const char*, double> cases[] = {{"1", 180}, {"2", 175}, {"0", 120}};
  TestStore store;
  // Mode 1 divides amount by volume and by the factor 5 that Trade also uses: 7200 / 8 / 5 = 180.
  // Mode 2 weighs prices by lots: (2 * 100 + 6 * 200) / 8 = 175. Mode 0 weighs them by trades: (4
  // * 100 + 200) / 5 = 120.
  for (const auto& [mode, average] : cases) {
    WriteText("..\\cfg\\mktcfgEx.ini", Gbk("[AVGSET]\nSHFE=") + Gbk(mode));
    // The mode takes effect with the reload, so the file is written before it and the stock is
    // looked up after it.
    store.Reload();
    const STKPTR copper = store.Stock("010101");
    SetMarketClock(copper, {2026, 10, 12, 21, 0});
    WriteTrend(copper, {{.price = 100, .volume = 2, .amount = 1200, .open = 100, .average = 100}},
               4);
    const HistoryWindow window(copper, {kTrend});
    store.Quote("010101") = {.last = 200, .volume = 8, .amount = 7200};
    CDataAgent::ApplyQuoteUpdate(copper, QuoteChange::kNewTrade);
    EXPECT_EQ(window.trend().back().average + 0, average);
    EXPECT_EQ(window.agent().GetAveragePrice(10), average / 10);
  }
}

}  // namespace
}  // namespace vexa
