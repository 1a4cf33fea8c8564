/*
 * Checks how chart bars are put together from stored bar files, the day's minutes and live quotes.
 * A test sets the market clock and writes files, opens a HistoryWindow, which gives the grouped
 * bars, and may then change the quote and call ApplyQuoteUpdate, or reload the agent. The clock
 * and the market status decide whether the file or the running day supplies the last bar, so the
 * order of these steps is part of what is tested. Volumes in quotes and trend records are running
 * totals of the day, while a bar has only its own share.
 */
#include <gmock/gmock.h>

#include <random>

#include "core/no_value.h"
#include "core/settings/configure_mgr.h"
#include "core/settings/frame_options.h"
#include "marketdata/history/kline_convert.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using enum AgentKind;
using testing::ElementsAre;
using testing::ElementsAreArray;

PackedDateTime October(int day, int hour = 0, int minute = 0) {
  return {2026, 10, day, hour, minute};
}

// One lot, closing at `price`.
ShownBar Bar(PackedDateTime time, int32_t price) {
  // The four prices differ, so a merge that takes the wrong one is noticed. A price of 30 gives
  // open 29, high 32, low 28, close 30, volume 1 and open interest 30.
  return {time, price - 1, price + 2, price - 2, price, 1, static_cast<uint32_t>(price)};
}

std::vector<PackedDateTime> TimesOf(const HistoryWindow& window) {
  std::vector<PackedDateTime> times;
  for (const ShownBar& bar : Shown(window.bars())) times.push_back(bar.time);
  return times;
}

class KLines : public testing::Test {
 protected:
  // Tuesday the 13th at 10:00, which the night market counts from Monday evening.
  KLines() { SetMarketClock(copper_, {2026, 10, 12, 34, 0}); }
  // The options are global, so a test that sets them would otherwise change the tests run after
  // it.
  ~KLines() override { FrameOptions::Current() = {}; }

  TestStore store_;
  const STKPTR copper_ = store_.Stock("010101");
  // A reference into the store: writing here changes the quote itself, and ApplyQuoteUpdate then
  // makes the open windows take it in.
  QuoteRecord& quote_ = store_.Quote("010101");
};

TEST(Periods, EachCycleHasItsAgentAndItsFile) {
  using enum ChartCycle;
  using File = KLineFileType;
  // Minutes come from the longest of the 1, 5 and 60 minute files that divides the length: 7 needs
  // single minutes, 10 and 30 are built from fives and 180 from hours. Lengths in days and beyond
  // come from day bars.
  const std::tuple<BarCycle, AgentPeriod, File> cases[] = {
      {{kMinute3}, {kMinutes, 3}, File::kMinute1},
      {{kAnyMinutes, 7}, {kMinutes, 7}, File::kMinute1},
      {{kAnyMinutes, 10}, {kMinutes, 10}, File::kMinute5},
      {{kMinute30}, {kMinutes, 30}, File::kMinute5},
      {{kMinute120}, {kMinutes, 120}, File::kMinute60},
      {{kAnyMinutes, 180}, {kMinutes, 180}, File::kMinute60},
      {{kAnyDays, 5}, {kDays, 5}, File::kDay},
      {{ChartCycle::kQuarter}, {AgentKind::kQuarter, 1}, File::kDay}};
  for (const auto& [cycle, agent, file] : cases) {
    EXPECT_EQ(MapCycleToAgentKind(cycle.cycle, cycle.multiplier), agent);
    EXPECT_EQ(CycleOf(agent), cycle);
    EXPECT_EQ(FileTypeOf(cycle), file);
  }
  // A tick cycle falls back to single days and loses its multiplier. It stands outside the table
  // because the table also checks the way back.
  EXPECT_EQ(MapCycleToAgentKind(kTick, 9), (AgentPeriod{kDays, 1}));
}

// Of the minutes 14:51 to 15:00, one has no trade. 01:00 to 09:00 is no time at all.
TEST_F(KLines, ABarsPlaceInItsDaySaysWhichMinutesItTakes) {
  std::vector<ShownBar> minutes;
  for (int minute = 51; minute < 60; ++minute) {
    if (minute != 56) minutes.push_back(Bar(October(9, 14, minute), minute));
  }
  minutes.push_back(Bar(October(9, 15, 0), 60));
  minutes.push_back(Bar(October(9, 21, 1), 61));  // Friday night is Monday's.
  minutes.push_back(Bar(October(10, 0, 59), 62));
  minutes.push_back(Bar(October(10, 1, 0), 63));
  minutes.push_back(Bar(October(12, 9, 1), 64));
  minutes.push_back(Bar(October(12, 9, 2), 65));
  WriteBars(copper_, KLineFileType::kMinute1, minutes);
  // Places are counted from the start of the night. 00:59 and 01:00 are the 239th and 240th
  // minutes and 09:01 is the 241st, so one 7-minute bar, 239 to 245, reaches from the night into
  // Monday and ends at its last trade, 09:02. At lengths 3 and 4 the minute 14:51 closes a bar
  // whose beginning is not in the file, and that bar is left out. At length 7 it opens the bar
  // that ends at 14:57.
  const std::pair<uint32_t, std::vector<PackedDateTime>> cases[] = {
      {3,
       {October(9, 14, 54), October(9, 14, 57), October(9, 15, 0), October(9, 21, 1),
        October(10, 1, 0), October(12, 9, 2)}},
      {4,
       {October(9, 14, 55), October(9, 14, 59), October(9, 15, 0), October(9, 21, 1),
        October(10, 1, 0), October(12, 9, 2)}},
      {7, {October(9, 14, 57), October(9, 15, 0), October(9, 21, 1), October(12, 9, 2)}}};
  for (const auto& [length, ends] : cases) {
    EXPECT_EQ(TimesOf({copper_, {kMinutes, length}}), ends) << length;
  }
}

// Trading days from 1 September on, in which two minutes out of three have no trade.
std::vector<ShownBar> ThinMinutes(STKPTR stock, int days) {
  const StockTypeInfo& type = LoadedStock::Of(stock)->type();
  std::mt19937 dice(3);
  std::vector<ShownBar> minutes;
  for (DateTimeFields evening(2026, 9, 1); days > 0; evening.NextDay()) {
    if (evening.IsWeekend()) continue;
    --days;
    // Steps of 1 to 5 average 3, which leaves a trade in about one minute of three. The fixed seed
    // repeats the same minutes in each run.
    for (uint16_t index = 0; index < type.total_minutes; index += 1 + dice() % 5) {
      DateTimeFields time = evening;
      time.hour = type.IndexToMinute(index) / kMinutesPerHour;
      time.minute = type.IndexToMinute(index) % kMinutesPerHour;
      // The hour may be above 23 here, since the day session is counted from the evening before;
      // this turns it into calendar time. The bar is stamped with the end of its minute, so the
      // one starting at 21:00 gets 21:01.
      const auto start = NormalizeNightTime(time, GetFridayExMinute(*GetMarket(stock.market)));
      minutes.push_back(Bar(MinuteAfter(start.ToPacked()), 100 + dice() % 50));
    }
  }
  return minutes;
}

std::vector<ShownBar> Weekdays(int count) {
  std::vector<ShownBar> days;
  // 280 weekdays are 56 weeks, so the list ends on 29 September 2026, before the day on the
  // fixture's clock.
  for (DateTimeFields date(2025, 9, 3); std::ssize(days) < count; date.NextDay()) {
    if (!date.IsWeekend()) days.push_back(Bar(date.ToPacked(), 100 + count % 7));
  }
  return days;
}

TEST_F(KLines, ABarHasTheSameFiguresWhateverPartOfTheHistoryIsLoaded) {
  const HistoryServer server;
  std::vector<ShownBar> minutes = ThinMinutes(copper_, 12);
  const std::vector<ShownBar> days = Weekdays(280);
  const std::pair<AgentPeriod, const std::vector<ShownBar>*> periods[] = {
      {{kMinutes, 3}, &minutes}, {{kMinutes, 7}, &minutes}, {{kMinutes, 241}, &minutes},
      {{kWeek, 1}, &days},       {{kMonth, 1}, &days},      {{AgentKind::kQuarter, 1}, &days},
      {{kDays, 2}, &days},       {{kDays, 3}, &days},       {{kDays, 20}, &days}};
  for (const auto& [period, stored] : periods) {
    SCOPED_TRACE(testing::Message() << static_cast<int>(period.kind) << ' ' << period.period);
    const KLineFileType type = FileTypeOf(CycleOf(period));
    WriteBars(copper_, type, *stored);
    // The window is opened when the lambda is made, before the notice arrives. Once the notice has
    // said that nothing older exists, the series may begin with the first stored bar, which the
    // assertion on the open checks.
    const auto read_whole = [&, window = std::make_unique<HistoryWindow>(copper_, period)] {
      CDataAgent::OnHistoryArrived(
          {copper_, MapCycleToAgentKind(CycleOf(type).cycle), history_code::kReloaded, true});
      return Shown(window->bars());
    };
    const std::vector<ShownBar> whole = read_whole();
    ASSERT_EQ(whole.front().open, stored->front().open) << "the server has nothing before it";
    for (const size_t start : {1, 2, 3, 4, 5, 17, 64, 99, 150}) {
      WriteBars(copper_, type, {stored->begin() + start, stored->end()});
      // This window gets no such notice, so a first bar that the cut goes through must be left out
      // instead of shown with partial figures. What remains has to equal the tail of the whole.
      const std::vector<ShownBar> part = Shown(HistoryWindow(copper_, period).bars());
      ASSERT_LE(part.size(), whole.size());
      EXPECT_TRUE(std::equal(part.begin(), part.end(), whole.end() - part.size())) << start;
      const auto ends_later = [&](const ShownBar& bar) { return bar.time > (*stored)[start].time; };
      // Only the bar that the cut goes through may be lost. Without this bound an empty result
      // would pass the comparison above.
      EXPECT_GE(part.size() + 1, std::ranges::count_if(whole, ends_later)) << start;
    }
  }
}

TEST_F(KLines, WhileTheDayRunsItsBarsAreBuiltHereAndAfterwardsTheServersStand) {
  quote_ = {.open = 40, .high = 45, .low = 35, .last = 41, .volume = 100, .open_interest = 7};
  WriteTrend(copper_, {{.price = 9, .volume = 2, .open = 9}, {.price = 41, .volume = 100}});
  const ShownBar monday = Bar(October(12), 20), old_minute = Bar(October(12, 15, 0), 20);
  const auto last_closes = [&] {
    return std::pair(Shown(HistoryWindow(copper_, {kDays, 1}).bars()).back().close,
                     Shown(HistoryWindow(copper_, {kMinutes, 1}).bars()).back().close);
  };
  // The server's are as they were at the download, an hour ago and after the close.
  SetMarketClock(copper_, {2026, 10, 12, 33, 0});
  // The first pass writes the files at 09:00 while the day runs, so the 41 of the quote and the
  // minutes wins over the stored 30, even after the close. It leaves the clock at 15:01 and the
  // market dormant, so the second pass writes files fetched after the close, and their 30 stands.
  for (const bool closed : {false, true}) {
    WriteBars(copper_, KLineFileType::kDay, {monday, Bar(October(13), 30)});
    WriteBars(copper_, KLineFileType::kMinute1, {old_minute, Bar(October(12, 21, 5), 30)});
    EXPECT_EQ(last_closes(), std::pair(closed ? 30 : 41, closed ? 30 : 41));
    SetMarketClock(copper_, {2026, 10, 12, 39, 1});
    GetMarket(copper_.market)->set_status(MarketStatus::kDormant);
    EXPECT_EQ(last_closes(), std::pair(closed ? 30 : 41, closed ? 30 : 41)) << "as fetched";
  }
}

TEST_F(KLines, TodayJoinsTheLastBarOnlyWhileThatIsOpen) {
  WriteBars(copper_, KLineFileType::kDay,
            {Bar({2026, 9, 30}, 10), Bar(October(9), 20), Bar(October(12), 30)});
  const ShownBar today{October(13), 40, 45, 35, 41, 100, 7};
  // Today's volume of 100 joins Monday's 1 in the three-day and weekly bars. The month and the
  // quarter also take in Friday, with its open of 19, its low of 18 and one more lot, but not 30
  // September. The two-day bar was full on Monday, so today begins a new one.
  const std::pair<AgentPeriod, ShownBar> cases[] = {
      {{kDays, 1}, today},
      {{kDays, 2}, today},
      {{kDays, 3}, {October(13), 29, 45, 28, 41, 101, 7}},
      {{kWeek, 1}, {October(13), 29, 45, 28, 41, 101, 7}},
      {{kMonth, 1}, {October(13), 19, 45, 18, 41, 102, 7}},
      {{kQuarter, 1}, {October(13), 19, 45, 18, 41, 102, 7}}};
  for (const auto& [series, expected] : cases) {
    quote_ = {.open = 40, .last = 40, .volume = 60};
    // The window already holds today at a volume of 60. The update must replace that share: adding
    // the new 100 to it would give the week 161 instead of 101.
    const HistoryWindow window(copper_, series);
    quote_ = {.open = 40, .high = 45, .low = 35, .last = 41, .volume = 100, .open_interest = 7};
    CDataAgent::ApplyQuoteUpdate(copper_, QuoteChange::kNewTrade);
    EXPECT_EQ(Shown(window.bars()).back(), expected);
  }
  // Volume without a last price must not disturb the week's low, which stays at Monday's 28.
  quote_ = {.last = kNoValue, .volume = 100};
  EXPECT_EQ(Shown(HistoryWindow(copper_, {kWeek, 1}).bars()).back().low, 28);
}

TEST_F(KLines, AfterTheCloseTheDayIsTakenFromALateQuoteUnlessTheFileHasIt) {
  SetMarketClock(copper_, {2026, 10, 12, 40, 0});
  WriteBars(copper_, KLineFileType::kDay, {Bar(October(12), 30)});
  const HistoryWindow week(copper_, {kWeek, 1});
  // The server itself closes a market later than the exchange.
  for (const auto status : {MarketStatus::kRunning, MarketStatus::kDormant}) {
    GetMarket(copper_.market)->set_status(status);
    // The old volume is read before the assignment, so it becomes 100 and then 200, and with
    // Monday's 1 the week shows 101 and then 201. The dormant status does not stop the second
    // update.
    quote_ = {.last = 41, .volume = quote_.volume + 100};
    CDataAgent::ApplyQuoteUpdate(copper_, {});
    EXPECT_EQ(Shown(week.bars()).at(0).volume, quote_.volume + 1);
  }

  WriteBars(copper_, KLineFileType::kDay, {Bar(October(12), 30), Bar(October(13), 41)});
  // The file now has the 13th, so the week is 1 + 1 after the reload. Were the quote still added,
  // the day would count twice.
  week.agent().Reload();
  EXPECT_EQ(Shown(week.bars()).at(0).volume, 2);
}

// The file was fetched in the morning, and neither a quote nor the day's minutes have come yet.
TEST_F(KLines, AfterTheCloseAnUnfinishedDayIsShownOnlyWhileNoServerHasTheRest) {
  SetMarketClock(copper_, {2026, 10, 12, 33, 0});
  WriteBars(copper_, KLineFileType::kDay, {Bar(October(12), 20), Bar(October(13), 30)});
  SetMarketClock(copper_, {2026, 10, 12, 39, 1});
  GetMarket(copper_.market)->set_status(MarketStatus::kDormant);
  const auto last_close = [&] {
    return Shown(HistoryWindow(copper_, {kDays, 1}).bars()).back().close;
  };
  EXPECT_EQ(last_close(), 30);
  // From here on a server could deliver the finished day, so the bar fetched at 09:00 is hidden
  // and Monday's 20 comes last.
  const HistoryServer server;
  EXPECT_EQ(last_close(), 20);
}

TEST_F(KLines, IdleAndDisorderedBarsAreDroppedAndTheRestMended) {
  // The second 23:00 repeats a time and 23:30 has no volume, so both go. 25:00 on the 8th becomes
  // 01:00 on the 9th and stays for its volume, though it has no price. 00:30 then lies before its
  // predecessor and goes too.
  const KLineBar stored[] = {{.time = October(8, 23, 0), .close = 5, .volume = 1},
                             {.time = October(8, 23, 0), .close = 6, .volume = 1},
                             {October(8, 23, 30), 7, 7, 7, 7},
                             {.time = October(8, 25, 0), .close = kNoValue, .volume = 1},
                             {.time = October(9, 0, 30), .close = 9, .volume = 1}};
  WriteBytes(FileOf(copper_, KLineFileType::kMinute1).path(), ByteView::OfAll(stored));
  const HistoryWindow window(copper_, {kMinutes, 1});
  const ShownBar expected[] = {{.time = October(8, 23, 0), .close = 5, .volume = 1},
                               {.time = October(9, 1, 0), .volume = 1}};
  EXPECT_THAT(Shown(window.bars()), ElementsAreArray(expected));
  // A quote without price or volume must neither add a bar for today nor alter the mended ones.
  CDataAgent::ApplyQuoteUpdate(copper_, {});
  EXPECT_THAT(Shown(window.bars()), ElementsAreArray(expected));
}

TEST_F(KLines, TheAuctionFoldsIntoTheFirstMinuteIfItTookPlace) {
  SetMarketClock(copper_, {2026, 10, 12, 21, 2});
  const TrendRecord first{.price = 12, .volume = 5, .open = 11, .high = 13, .low = 11};
  const TrendRecord second{.price = 14, .volume = 9, .open = 14};
  const ShownBar second_bar{October(12, 21, 2), 14, 14, 14, 14, 4};
  // The first record is the auction, and its volume of 2 is already contained in the 5 of the
  // next. The first bar therefore has volume 5 and takes its open and low from the auction's 9,
  // and the second has 9 - 5 = 4.
  WriteTrend(copper_, {{.price = 9, .volume = 2, .open = 9}, first, second});
  const HistoryWindow window(copper_, {kMinutes, 1});
  EXPECT_THAT(Shown(window.bars()),
              ElementsAre(ShownBar{October(12, 21, 1), 9, 13, 9, 12, 5}, second_bar));

  // Without volume the auction's 9 is no trade, so open and low come from the first minute's 11.
  WriteTrend(copper_, {{.price = 9}, first, second});
  window.agent().Reload();
  EXPECT_THAT(Shown(window.bars()),
              ElementsAre(ShownBar{October(12, 21, 1), 11, 13, 11, 12, 5}, second_bar));
}

TEST_F(KLines, OnlyTradesGiveABarItsPrices) {
  SetMarketClock(copper_, {2026, 10, 12, 21, 3});
  quote_ = {.prev_settlement = 50000};
  const TrendRecord first_trade{.price = 50300, .volume = 1, .amount = 7};
  const TrendRecord later{.price = 50310, .volume = 3, .amount = 20, .open = 50310};
  // All these days must give the same bar. The auction record and four minutes end it at 21:04,
  // and its volume of 3 and amount of 20 are the last running totals. The untraded 50000 of the
  // second day must not become the open or the low, and the missing price in the third must leave
  // no mark.
  const std::vector<TrendRecord> days[] = {
      {{}, {}, {}, first_trade, later},
      {{.price = 50000, .open = 50000}, first_trade, first_trade, first_trade, later},
      {{}, first_trade, {.price = kNoValue}, first_trade, later},
      // Like an index, it moves before it has a volume.
      {{.price = 50300, .open = 50300},
       {.price = 50310},
       {.price = 50310, .open = 50310},
       first_trade,
       later}};
  for (const auto& day : days) {
    WriteTrend(copper_, day);
    const HistoryWindow window(copper_, {kMinutes, 5});
    EXPECT_THAT(Shown(window.bars()),
                ElementsAre(ShownBar{October(12, 21, 4), 50300, 50310, 50300, 50310, 3}))
        << &day - days;
    EXPECT_EQ(window.bars().back().amount + 0, 20);
  }

  WriteTrend(copper_, {});
  // This window is open before the first trade, so the bar must open at the quote's 50300 and not
  // at the settlement of 50000.
  const HistoryWindow live(copper_, {kMinutes, 5});
  quote_ = {.prev_settlement = 50000, .last = 50300, .volume = 1};
  CDataAgent::ApplyQuoteUpdate(copper_, QuoteChange::kNewTrade);
  EXPECT_EQ(Shown(live.bars()).back().open, 50300);
}

TEST_F(KLines, BarsKeptUpByQuotesEqualThoseBuiltAtOnce) {
  WriteBars(copper_, KLineFileType::kMinute1, {Bar(October(12, 15, 0), 10)});
  const StockTypeInfo& type = LoadedStock::Of(copper_)->type();
  const HistoryWindow one(copper_, {kMinutes, 1}), seven(copper_, {kMinutes, 7});
  std::mt19937 dice(1);
  // A step of 0 brings another quote in the same minute, 1 moves to the next and 2 leaves one out,
  // so bars are extended, begun and skipped.
  for (uint16_t index = 3; index < type.total_minutes; index += dice() % 3) {
    const int minute = type.IndexToMinute(index);
    SetMarketClock(copper_, {2026, 10, 12, minute / 60, minute % 60});
    quote_.last = 100 + dice() % 20;
    quote_.volume += 1;
    CDataAgent::ApplyQuoteUpdate(copper_, QuoteChange::kNewTrade);
  }
  const HistoryWindow trend(copper_, {kTrend});
  for (const HistoryWindow* window : {&one, &seven}) {
    // The comparison series is built in one go, from the stored bars and the trend that the same
    // quotes produced.
    KLineSeries afresh(CycleOf(window->agent().series()));
    afresh.LoadKLineHistory(*LoadedStock::Of(copper_), BarsWanted::kMissing, RequestId::kNone);
    afresh.BuildToday(*LoadedStock::Of(copper_), *trend.agent().trend());
    EXPECT_EQ(Shown(window->bars()), Shown(afresh.records()));
    double volume = 0;
    for (const KLineBar& bar : window->bars()) {
      // The stored bar of 15:00 is from the day before. The bars after it must add up to the
      // quote's running total, with nothing lost or counted twice.
      if (bar.time > October(12, 15, 0)) volume += bar.volume;
    }
    EXPECT_EQ(volume, quote_.volume + 0);
  }
}

TEST_F(KLines, ATradeStampedWithTheCloseBelongsToTheLastMinute) {
  const HistoryWindow minutes(copper_, {kMinutes, 1}), days(copper_, {kDays, 1});
  // 14:59 is 38 * 60 + 59 = 2339 and 15:00 is 2340, and the number also serves as the price. No
  // minute starts at the close, so the second trade joins the bar stamped 15:00 and opens none for
  // 15:01.
  for (const int minute : {38 * 60 + 59, 39 * 60}) {
    SetMarketClock(copper_, {2026, 10, 12, minute / 60, minute % 60});
    quote_.last = minute;
    quote_.volume += 1;
    CDataAgent::ApplyQuoteUpdate(copper_, QuoteChange::kNewTrade);
  }
  EXPECT_THAT(Shown(minutes.bars()),
              ElementsAre(ShownBar{October(13, 15, 0), 2339, 2340, 2339, 2340, 2}));
  EXPECT_EQ(Shown(days.bars()).back().close, 2340);
}

TEST_F(KLines, TheSwitchesLeaveOutHistoryOrTodayOrHalf) {
  SetMarketClock(copper_, {2026, 10, 12, 21, 0});
  WriteTrend(copper_, {{.price = 9, .volume = 2, .open = 9}});
  const PackedDateTime old = October(12, 15, 0);
  const PackedDateTime live = October(12, 21, 1);
  for (const auto type : {KLineFileType::kMinute5, KLineFileType::kMinute60}) {
    WriteBars(copper_, type, {Bar(old, 10)});
  }
  FrameOptions::Current().history_bars_only = true;
  EXPECT_THAT(TimesOf({copper_, {kMinutes, 5}}), ElementsAre(old));
  // Assigning a new set of options also turns history_bars_only off. Half of the two bars is one,
  // and the older one stays.
  FrameOptions::Current() = {.halve_bar_count = true};
  EXPECT_THAT(TimesOf({copper_, {kMinutes, 5}}), ElementsAre(old));
  FrameOptions::Current() = {};
  // With this setting the 5-minute series loses its stored bar, while the 60-minute series keeps
  // it.
  ConfigureMgr::GetInstance().SetInt(ConfigFile::kDefUi, "UI", "TodayMinOnly", 1);
  EXPECT_THAT(TimesOf({copper_, {kMinutes, 5}}), ElementsAre(live));
  EXPECT_THAT(TimesOf({copper_, {kMinutes, 60}}), ElementsAre(old, live));
  // Nor is history asked for that would not be shown.
  const HistoryServer server;
  HistoryWindow(copper_, {kMinutes, 5}).agent().RequestHistory();
  EXPECT_THAT(server.bars, testing::IsEmpty());
}

TEST_F(KLines, SharesAreCountedInLots) {
  IDS name = store_.Record("600000");
  name.volume_unit = 100;
  GetMarket(kSampleShse)->ReplaceNames({&name, 1});
  // The stock is looked up only after the names are replaced, so that it refers to the new list
  // with its unit of 100.
  const STKPTR share = store_.Stock("600000");
  SetMarketClock(share, {2026, 10, 13, 10, 0});
  // The file's 300 and the quote's 500 are single shares. At 100 to the lot they show as 3 and 5,
  // and the week as 8.
  WriteBars(share, KLineFileType::kDay, {{October(12), 1, 2, 1, 2, 300}});
  store_.Quote("600000") = {.last = 2, .volume = 500};
  const auto days = Shown(HistoryWindow(share, {kDays, 1}).bars());
  EXPECT_EQ(days.at(0).volume, 3);
  EXPECT_EQ(days.at(1).volume, 5);
  EXPECT_EQ(Shown(HistoryWindow(share, {kWeek, 1}).bars()).at(0).volume, 8);
}

}  // namespace
}  // namespace vexa
