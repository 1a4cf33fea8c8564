// A whole trading day, from the simulator's trades to the bars that the charts are given.
#include <gmock/gmock.h>

#include <deque>

#include "marketdata/market/market_table.h"
#include "net/info/request_queue.h"
#include "platform/os/clock.h"
#include "platform/os/files/folder.h"
#include "shell/frame/frame_timer.h"
#include "shell/quotes/subscription_planner.h"
#include "support/marketdata/history_aids.h"
#include "support/platform/waiting.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"

namespace vexa {
namespace {

using namespace std::chrono;
using enum AgentKind;
using Bars = std::vector<ShownBar>;

constexpr SimDate kFriday13 = 2026y / March / 13;
constexpr SimDate kMonday16 = 2026y / March / 16;
constexpr PackedDateTime kTradingDate(2026, 3, 16);
constexpr AgentPeriod kPeriods[] = {{kDays, 1},     {kDays, 7},      {kWeek, 1},     {kMonth, 1},
                                    {kQuarter, 1},  {kMinutes, 1},   {kMinutes, 3},  {kMinutes, 5},
                                    {kMinutes, 7},  {kMinutes, 10},  {kMinutes, 15}, {kMinutes, 30},
                                    {kMinutes, 60}, {kMinutes, 120}, {kMinutes, 240}};

DateTimeFields InBeijing(SimTime time) {
  return DateTimeFields::FromCalendarTime(ToCalendar(time, kChinaZone));
}

// Neighbours for whose positions `group_of` gives the same number become one bar.
Bars Aggregated(const Bars& parts, const std::function<size_t(size_t)>& group_of) {
  Bars bars;
  for (size_t i = 0; i < parts.size(); ++i) {
    ShownBar bar = parts[i];
    if (i > 0 && group_of(i) == group_of(i - 1)) {
      const ShownBar earlier = bars.back();
      bars.pop_back();
      bar = {bar.time,
             earlier.open,
             std::max(bar.high, earlier.high),
             std::min(bar.low, earlier.low),
             bar.close,
             earlier.volume + bar.volume,
             bar.open_interest};
    }
    bars.push_back(bar);
  }
  return bars;
}

Bars MinutesOf(const std::vector<SimTrade>& trades) {
  Bars singles;
  for (const auto& [time, volume, price, open_interest, bought] : trades) {
    singles.push_back(
        {InBeijing(time + 1min).ToPacked(), price, price, price, price, volume, open_interest});
  }
  return Aggregated(singles, [&](size_t i) { return singles[i].time.value(); });
}

// For a day and longer, they reach back over the `days` before. Of the first, older days may be
// missing, so that is left out.
Bars PlainBars(AgentPeriod series, const Bars& minutes, Bars days) {
  if (series.kind == kMinutes)
    return Aggregated(minutes, [&](size_t i) { return i / series.period; });
  days.push_back(Aggregated(minutes, [](size_t) { return 0; }).front());
  days.back().time = kTradingDate;
  Bars bars = Aggregated(days, [&](size_t i) -> size_t {
    const PackedDateTime date = days[i].time;
    const SimDate day = year(date.year()) / date.month() / date.day();
    const SimDate sunday = day - std::chrono::days(PackedDayOfWeek(date));
    if (series.kind == kWeek) return sunday.time_since_epoch().count();
    if (series.kind == kMonth) return date.month();
    if (series.kind == kQuarter) return (date.month() - 1) / 3;
    const size_t weeks = (sunday - SimDate(1899y / December / 31)).count() / kDaysPerWeek;
    return (weeks * 5 + PackedDayOfWeek(date) - 1) / series.period;
  });
  bars.erase(bars.begin());
  return bars;
}

Bars Last(size_t count, const Bars& bars) {
  return {bars.end() - static_cast<ptrdiff_t>(std::min(count, bars.size())), bars.end()};
}

struct Play {
  uint64_t seed;
  SimStock stock;
};

void PrintTo(const Play& play, std::ostream* out) { *out << "seed " << play.seed; }

class TradingDay : public testing::TestWithParam<Play> {
 protected:
  void Start() {
    windows_.clear();
    clock_.SetNow(simulator_.Now());
    ASSERT_TRUE(std::exchange(started_, true) ? terminal_.Restart() : terminal_.Start());
    terminal_.frame().timer().Stop();
    ASSERT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
    for (const AgentPeriod series : kPeriods) windows_.emplace_back(StoredStock(stock_), series);
    windows_.emplace_back(StoredStock(stock_), AgentPeriod{kTicks});
    terminal_.frame().subscriptions().RefreshSubscriptions(true);
    CatchUp();
  }

  // Afterwards the answers are too old to make a new request needless.
  void CatchUp() {
    const auto caught_up = [this] {
      DrainEvents();
      constexpr FrameType kReplies[] = {FrameType::kKLine, FrameType::kTrend, FrameType::kTicks};
      return std::ranges::none_of(kReplies, FindPendingRequest) &&
             StoreHasQuote(simulator_, stock_);
    };
    ASSERT_TRUE(WaitUntil(caught_up, 5min)) << StoreHasQuote(simulator_, stock_).message();
    clock_.Advance(2s);
  }

  // Every minute begins with a trade, and some have more.
  void PlayUntil(SimDate date, minutes time) {
    simulator_.With([&, end = BeijingTime(date, time)](Simulator& simulator) {
      SimWorld& world = simulator.world();
      SimMarket& market = *world.FindMarket(stock_.market_code);
      while (world.now() < end) {
        const seconds into(random_.Below(60));
        world.Advance(into, Prices::kMove);
        if (random_.Below(4) == 0) {
          for (int i = 0; i < 2; ++i) market.Trade(market.Live(*market.Find(stock_.code)));
        }
        world.Advance(1min - into, Prices::kMove);
      }
    });
  }

  std::vector<SimTrade> Trades() {
    return simulator_.With([this](Simulator& simulator) {
      return simulator.world().FindMarket(stock_.market_code)->Find(stock_.code)->trades();
    });
  }

  std::vector<Bars> ExpectPlainAggregation() {
    const std::vector<SimTrade> trades = Trades();
    const Bars minutes = MinutesOf(trades);
    Bars days = Shown(windows_.front().bars());
    std::erase_if(days, [](const ShownBar& day) { return day.time >= kTradingDate; });
    std::vector<Bars> held;
    for (const AgentPeriod series : kPeriods) {
      held.push_back(Shown(windows_[held.size()].bars()));
      const Bars plain = PlainBars(series, minutes, days);
      EXPECT_THAT(Last(plain.size(), held.back()), testing::Pointwise(testing::Eq(), plain))
          << "kind " << static_cast<int>(series.kind) << ", period " << series.period;
    }
    const auto is_of = [](const TickRecord& tick, const SimTrade& trade) {
      return tick.time.value() == InBeijing(trade.time).ToTickTime().value() &&
             tick.price == trade.price && tick.volume == trade.volume &&
             tick.open_interest == trade.open_interest;
    };
    EXPECT_TRUE(std::ranges::equal(windows_.back().ticks(), trades, is_of));
    return held;
  }

  const SimStock stock_ = GetParam().stock;
  const SimTime start_ = BeijingTime(kFriday13, 14h + 55min);
  SimRandom random_{GetParam().seed};
  FakeClock clock_{start_};
  Terminal terminal_{{.seed = GetParam().seed, .start = start_}};
  TestSimulator& simulator_ = terminal_.simulator();
  bool started_ = false;
  // One for each of kPeriods, and then the ticks.
  std::deque<HistoryWindow> windows_;
};

TEST_P(TradingDay, BarsBuiltLiveAgreeWithTheTradesAndWithThoseLoadedLater) {
  ASSERT_NO_FATAL_FAILURE(Start());
  PlayUntil(kFriday13, 21h);
  ASSERT_NO_FATAL_FAILURE(CatchUp());
  PlayUntil(kMonday16, 9h + minutes(random_.Below(120)));
  ASSERT_NO_FATAL_FAILURE(CatchUp());

  simulator_.Stop();
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kOffline));
  PlayUntil(kMonday16, 11h + 10min);
  simulator_.Return();
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
  ASSERT_NO_FATAL_FAILURE(CatchUp());
  const size_t requests = simulator_.RequestCount(Port::kInfo, FrameType::kTrend);
  PlayUntil(kMonday16, 15h + 30min);
  ASSERT_NO_FATAL_FAILURE(CatchUp());
  EXPECT_EQ(simulator_.RequestCount(Port::kInfo, FrameType::kTrend), requests);
  EXPECT_GT(windows_.front().batch_ends, 0);
  const std::vector<Bars> live = ExpectPlainAggregation();

  ASSERT_NO_FATAL_FAILURE(Start());
  const std::vector<Bars> restarted = ExpectPlainAggregation();
  for (size_t i = 0; i < live.size(); ++i) {
    // One-minute bars do not outlast a start, so fewer of them are held.
    EXPECT_EQ(Last(restarted[i].size(), live[i]), restarted[i]) << i;
  }

  // Without its files, the terminal has the whole day from the server's bars.
  for (const char* folder : {"min5", "min60", "day"}) {
    ASSERT_TRUE(RemoveTree(GetMarket(StoredStock(stock_).market)->DataFolder() / folder));
  }
  CDataAgent::ReloadMarket(kNoMarket);
  ASSERT_NO_FATAL_FAILURE(CatchUp());
  ExpectPlainAggregation();
}

// The bars that a terminal's charts hold after each stretch of five trading days. They are first
// opened between two days, and closed for others. Unless all goes well, the server adds a day to
// its bars only when it announces the next, and the link drops within a reply in every stretch.
std::vector<std::vector<Bars>> PlayWeek(const SimStock& stock, bool all_goes_well) {
  const struct {
    SimDate date;
    minutes time;
    bool charted;
  } kStretches[] = {{2026y / March / 11, 16h, true}, {2026y / March / 11, 20h + 40min, true},
                    {2026y / March / 11, 22h, true}, {2026y / March / 12, 9h + 28min, true},
                    {2026y / March / 12, 10h, true}, {2026y / March / 12, 16h, false},
                    {2026y / March / 17, 10h, true}, {2026y / March / 17, 16h, true},
                    {2026y / March / 17, 21h, true}, {2026y / March / 18, 11h, true}};
  const SimTime start = BeijingTime(kStretches[0].date, kStretches[0].time);
  FakeClock clock(start);
  Terminal terminal(
      {.start = start, .new_days = all_goes_well ? NewDays::kAtTheOpen : NewDays::kAnnounced});
  TestSimulator& simulator = terminal.simulator();
  simulator.With([=](Simulator& server) {
    SimMarket& market = *server.world().FindMarket(stock.market_code);
    market.Live(*market.Find(stock.code));
  });
  EXPECT_TRUE(terminal.Start());
  terminal.frame().timer().Stop();

  SimRandom random{1};
  std::deque<HistoryWindow> charts;
  std::vector<std::vector<Bars>> held;
  const auto is_settled = [&] {
    terminal.PassSeconds(1);
    DrainEvents();
    constexpr FrameType kReplies[] = {FrameType::kKLine, FrameType::kTrend};
    return terminal.frame().links().state() == LinkState::kNormal &&
           std::ranges::none_of(kReplies, FindPendingRequest) &&
           (charts.empty() || StoreHasQuote(simulator, stock));
  };
  for (const auto& [date, time, charted] : kStretches) {
    if (!all_goes_well) {
      simulator.Spoil(Port::kInfo, FrameType::kKLine, Mishap::kCloseHalfway, random.Below(6));
    }
    simulator.With([end = BeijingTime(date, time)](Simulator& server) {
      server.world().Advance(end - server.world().now(), Prices::kMove);
    });
    if (!charted) charts.clear();
    for (size_t i = 0; charted && charts.size() < std::size(kPeriods); ++i) {
      charts.emplace_back(StoredStock(stock), kPeriods[i]);
    }
    terminal.frame().subscriptions().RefreshSubscriptions(true);
    // A quote may still have the terminal ask for the minutes before it.
    for (int look = 0; look < 3; ++look) EXPECT_TRUE(WaitUntil(is_settled, 1min));
    clock.Advance(2s);
    held.emplace_back();
    for (const HistoryWindow& chart : charts) held.back().push_back(Shown(chart.bars()));
  }
  return held;
}

class TradingWeek : public testing::TestWithParam<SimStock> {};

TEST_P(TradingWeek, LateDaysAndBrokenRepliesLeaveNoHoles) {
  constexpr size_t kLeastBars = 3;
  const auto expected = PlayWeek(GetParam(), true);
  const auto held = PlayWeek(GetParam(), false);
  for (size_t stretch = 0; stretch < held.size(); ++stretch) {
    for (size_t i = 0; i < held[stretch].size(); ++i) {
      const Bars& with = held[stretch][i];
      const Bars& without = expected[stretch][i];
      const size_t common = std::min(with.size(), without.size());
      EXPECT_GE(common, kLeastBars);
      EXPECT_EQ(Last(common, with), Last(common, without))
          << "stretch " << stretch << ", kind " << static_cast<int>(kPeriods[i].kind) << ", period "
          << kPeriods[i].period;
    }
  }
}

INSTANTIATE_TEST_SUITE_P(ByNightAndDay, TradingWeek,
                         testing::Values(sim_stock::kCopper, sim_stock::kIndexFuture));

// Until the server has closed the market, too, it has no bar of the day. The quote comes last.
TEST(LateClose, AStartBeforeItGetsTheDaysWholeCandle) {
  const SimStock stock = sim_stock::kCopper;
  const SimTime start = BeijingTime(2026y / March / 11, 15h + 2min);
  const FakeClock clock(start);
  Terminal terminal({.start = start, .new_days = NewDays::kAnnounced});
  TestSimulator& simulator = terminal.simulator();
  simulator.Stall(Port::kRealtime);
  ASSERT_TRUE(terminal.Start());
  const TMarketData& market = *GetMarket(StoredStock(stock).market);
  const HistoryWindow days(StoredStock(stock), {kDays, 1});
  const auto has_history = [] {
    DrainEvents();
    constexpr FrameType kReplies[] = {FrameType::kKLine, FrameType::kTrend};
    return std::ranges::none_of(kReplies, FindPendingRequest);
  };
  ASSERT_TRUE(WaitUntil(has_history));

  simulator.Stall(Port::kRealtime, false);
  ASSERT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator, stock); }));
  const SimQuote quote = simulator.Quote(stock);
  const ShownBar candle{{2026, 3, 11}, quote.open,   quote.high,         quote.low,
                        quote.last,    quote.volume, quote.open_interest};
  EXPECT_TRUE(market.IsRunning());
  EXPECT_EQ(Shown(days.bars()).back(), candle);
  simulator.AdvanceClock(5min);
  ASSERT_TRUE(WaitUntil([&] { return market.IsDormant(); }));
  EXPECT_EQ(Shown(days.bars()).back(), candle);
}

// Their nights end before midnight, after it, and just when the market rests for the weekend.
INSTANTIATE_TEST_SUITE_P(FromSeeds, TradingDay,
                         testing::Values(Play{1, sim_stock::kSugar}, Play{2, sim_stock::kCopper},
                                         Play{3, sim_stock::kGold}));

}  // namespace
}  // namespace vexa
