/*
 * Moves simulated markets through chosen hours and checks the quotes, trading days and minute bars
 * they make. The usual test builds a world from a seed and a Beijing time, makes a stock live,
 * advances the world and reads the quote or the history. Shared checks judge a single quote, while
 * the auditor listens to the changes and compares a quote with the one before. Where the clock
 * runs by itself, the test goes through a simulator and waits.
 */
#include "sim/market/world.h"

#include <gmock/gmock.h>

#include "sim/market/history.h"
#include "support/platform/temp_home.h"
#include "support/platform/waiting.h"
#include "support/sim/test_simulator.h"

namespace vexa {
namespace {

using namespace std::chrono;
using namespace sim_stock;
using testing::ElementsAre;

// Neither lookup is checked, so the stock must be listed in this world. Some tests call this
// before advancing, so that the instrument is watched while time passes.
SimInstrument& Live(SimWorld& world, const SimStock& stock) {
  SimMarket& market = *world.FindMarket(stock.market_code);
  return market.Live(*market.Find(stock.code));
}

// A listing that mirrors another is shown by the mirrored code, which makes the main contract
// stand out: for 0401 on 11 March 2026 the list ends with 040103.
std::vector<Gbk> ContractsOf(SimDate today, GbkView variety) {
  std::vector<Gbk> names;
  for (const SimListing& listing : ListFutures(today)) {
    if (!listing.code.view().StartsWith(variety)) continue;
    names.push_back(listing.mirrors.empty() ? listing.extended_name : listing.mirrors);
  }
  return names;
}

// A limit_up of 0 means that there are no limits.
void ExpectTradable(const SimInstrument& instrument, int32_t price) {
  const SimQuote& quote = instrument.quote();
  EXPECT_EQ(price % instrument.tick(), 0);
  EXPECT_GT(price, 0);
  EXPECT_TRUE(quote.limit_up == 0 || (quote.limit_down <= price && price <= quote.limit_up));
}

// Levels must be one tick apart without gaps, bids downwards (direction -1) and asks upwards. With
// a best bid of 100 and a tick of 5 the next are 95 and 90. The first price of 0 ends the book, so
// an empty side passes.
void ExpectSaneBook(const SimInstrument& instrument, const SimQuote::Book& book, int direction) {
  for (int i = 0; i < SimQuote::kMaxDepth && book[i].price != 0; ++i) {
    EXPECT_LT(i, instrument.group().depth);
    ExpectTradable(instrument, book[i].price);
    EXPECT_EQ(book[i].price, book[0].price + i * direction * instrument.tick());
    EXPECT_GT(book[i].volume, 0u);
  }
}

void ExpectSane(const SimInstrument& instrument) {
  SCOPED_TRACE(testing::PrintToString(instrument.listing().name));
  const SimQuote& quote = instrument.quote();
  for (const int32_t price : {quote.open, quote.last, quote.high, quote.low}) {
    ExpectTradable(instrument, price);
  }
  // The average is held to the day's range but not to the tick, since a mean may fall between two
  // ticks.
  for (const int32_t price : {quote.open, quote.last, quote.average}) {
    EXPECT_TRUE(quote.low <= price && price <= quote.high) << price;
  }
  ExpectSaneBook(instrument, quote.bids, -1);
  ExpectSaneBook(instrument, quote.asks, 1);
  EXPECT_TRUE(quote.asks[0].price == 0 || quote.bids[0].price < quote.asks[0].price);
}

// Checks each quote against the one before, and counts the trades of each trading day.
struct Auditor : SimMarketListener {
  void OnClock(const SimMarket&, bool) override {}
  void OnQuote(const SimMarket& market, SimInstrument& instrument, Change change) override {
    const SimQuote& quote = instrument.quote();
    // Stores the new quote and gets the old one in one step. An instrument not seen before yields
    // an empty quote, so a test must fill seen first.
    const SimQuote before = std::exchange(seen[&instrument], quote);
    ExpectSane(instrument);
    if (quote.volume == before.volume) return;
    EXPECT_TRUE(market.IsTrading(instrument.group()));
    ++trades[&instrument][market.calendar().TradingDate(market.day())];
    // Volume starts again from 0 each day, so the total equals the last trade on the first trade
    // of a day. The old quote then still holds the closing values of the day before.
    if (quote.volume == quote.last_volume) {
      EXPECT_EQ(change, Change::kQuoteAndStatics);
      EXPECT_EQ(quote.prev_close, before.last);
      EXPECT_EQ(quote.prev_settlement, before.settlement);
      EXPECT_EQ(quote.prev_open_interest, before.open_interest);
    } else {
      EXPECT_EQ(quote.volume, before.volume + quote.last_volume);
    }
    EXPECT_LE(std::abs(int64_t{quote.open_interest} - before.open_interest), quote.last_volume);
  }

  std::map<SimInstrument*, SimQuote> seen;
  std::map<SimInstrument*, std::map<SimDate, int>> trades;
};

class SimWorldTest : public testing::Test {
  TempHome home_;
};

TEST_F(SimWorldTest, ListsTheMonthsThatTradeTodayAndTheMainContract) {
  EXPECT_THAT(ContractsOf(2026y / March / 11, "0401"),
              ElementsAre("IF2603", "IF2604", "IF2606", "IF2609", "040103"));
  EXPECT_THAT(ContractsOf(2026y / December / 26, "0401"),
              ElementsAre("IF2701", "IF2702", "IF2703", "IF2706", "040101"));
  EXPECT_THAT(ContractsOf(2026y / September / 1, "0301"),
              ElementsAre("SR2611", "SR2701", "SR2703", "SR2705", "SR2707", "SR2709", "030101"));
}

TEST_F(SimWorldTest, EveryInstrumentHasItsOwnCodeAndASaneQuoteAtTheStart) {
  SimWorld world(1, TestStartTime(), 2000);
  size_t count = 0;
  for (SimMarket& market : world.markets()) {
    for (SimInstrument* instrument : market.instruments()) {
      // Finding the same object again proves the code unique, as a shared code would lead one of
      // its owners to the other.
      EXPECT_EQ(market.Find(instrument->listing().code), instrument);
      EXPECT_TRUE(market.IsTrading(instrument->group()));
      ExpectSane(market.Live(*instrument));
      ++count;
    }
  }
  EXPECT_EQ(count, 2000u);
}

TEST_F(SimWorldTest, TradesFourTimesInEverySessionMinuteThroughNightsAndAWeekend) {
  for (const uint64_t seed : {1, 2}) {
    SCOPED_TRACE(seed);
    SimWorld world(seed, BeijingTime(2026y / March / 13, 14h), 0);
    Auditor auditor;
    for (SimMarket& market : world.markets()) market.AddListener(auditor);
    const std::map<SimStock, int> minutes_a_day = {
        {kCopper, 465}, {kGold, 555}, {kSugar, 345}, {kIndexFuture, 240}, {kPingAnBank, 240}};
    for (const auto& [stock, minutes] : minutes_a_day) {
      auditor.seen[&Live(world, stock)] = Live(world, stock).quote();
    }
    // From Friday 14:00 to Monday 16:00, which touches two trading dates: the rest of the 13th,
    // and the 16th with its night session on Friday evening. Copper's 465 minutes make 1,860
    // trades.
    world.Advance(days(3) + 2h, Prices::kMove);
    for (const auto& [stock, minutes] : minutes_a_day) {
      auto& trades = auditor.trades[&Live(world, stock)];
      EXPECT_EQ(trades.size(), 2u);
      EXPECT_EQ(trades[2026y / March / 16], 4 * minutes) << testing::PrintToString(stock);
    }
  }
}

TEST_F(SimWorldTest, AnAnnouncedDayHasNoTradesUntilItOpensAndCompletesTheBarsOfTheLast) {
  const SimDate evening = 2026y / March / 9;  // A Monday.
  SimWorld world(1, BeijingTime(evening, 14h), 0, NewDays::kAnnounced);
  // One world serves both cases, so they stand in order of time: copper's ends at 21:30 on Monday,
  // and the index future's starts by advancing to 8:29 on Tuesday.
  for (const auto& [stock, announced] :
       {std::pair(kCopper, BeijingTime(evening, 20h + 30min)),
        {kIndexFuture, BeijingTime(evening + days(1), 8h + 30min)}}) {
    SCOPED_TRACE(testing::PrintToString(stock));
    const SimMarket& market = *world.FindMarket(stock.market_code);
    const SimInstrument& instrument = Live(world, stock);
    world.Advance(announced - 1min - world.now(), Prices::kMove);
    const SimDate last_day = market.day();
    const int32_t settlement = instrument.quote().settlement;
    EXPECT_LT(market.LastDayWithBars(), last_day);
    EXPECT_EQ(market.Status(), MarketStatus::kDormant);

    world.Advance(1min, Prices::kMove);
    EXPECT_EQ(market.LastDayWithBars(), last_day);
    EXPECT_EQ(market.Status(), MarketStatus::kRunning);
    EXPECT_EQ(market.clock().date, market.day());
    EXPECT_EQ(market.calendar().TimeOf(market.clock()), world.now());
    EXPECT_EQ(instrument.quote().prev_settlement, settlement);
    // Brings copper to 20:59 and the index future to 8:59, when the new day is known but nothing
    // has traded.
    world.Advance(29min, Prices::kMove);
    EXPECT_EQ(instrument.quote().volume, 0);
    world.Advance(31min, Prices::kMove);
    EXPECT_GT(instrument.quote().volume, 0);
    EXPECT_GT(market.day(), last_day);
  }
}

TEST_F(SimWorldTest, HoldsNoNightSessionOnEitherEveningOfAHoliday) {
  const SimDate monday = 2026y / March / 16;
  // Makes Monday 16 March a holiday for SHFE, and is in place before either world is made.
  WriteText("..\\cfg\\holiday.ini", "[SHFE-2026]\n03=16\n");
  SimWorld played(1, BeijingTime(monday - days(3), 14h), 0);
  const SimMarket& market = *played.FindMarket(kCopper.market_code);
  Live(played, kCopper);
  for (const SimTime evening : {BeijingTime(monday - days(3), 22h), BeijingTime(monday, 22h)}) {
    played.Advance(evening - played.now(), Prices::kMove);
    EXPECT_FALSE(market.IsRunning());
    // A day is named after the evening that opens it: Friday's trading belongs to Thursday the
    // 12th, and with both night sessions gone that day stays current.
    EXPECT_EQ(market.day(), monday - days(4));
  }
  played.Advance(days(1), Prices::kMove);

  // Starts where the other world has got to, so its bars for the same days are made up rather than
  // played, and both histories must agree about the holiday.
  SimWorld made_up(1, played.now(), 0);
  for (SimWorld* world : {&played, &made_up}) {
    const SimHistory history(*world->FindMarket(kCopper.market_code), Live(*world, kCopper));
    EXPECT_FALSE(history.Day(monday - days(3)));
    std::vector<SimBar> traded = history.Day(monday).value().minutes;
    std::erase_if(traded, [](const SimBar& minute) { return minute.volume == 0; });
    ASSERT_EQ(traded.size(), 225u);
    EXPECT_EQ(traded.front().end, monday + days(1) + 9h + 1min);
  }
}

TEST_F(SimWorldTest, AQuoteDependsOnTheSeedButNotOnWhenItIsFirstLookedAt) {
  SimWorld early(1, TestStartTime(), 0), late(1, TestStartTime(), 0), other(2, TestStartTime(), 0);
  Live(early, kRebar);
  for (SimWorld* world : {&early, &late, &other}) world->Advance(2h, Prices::kMove);
  EXPECT_EQ(Live(early, kRebar).quote().amount, Live(late, kRebar).quote().amount);
  EXPECT_NE(Live(early, kRebar).quote().amount, Live(other, kRebar).quote().amount);
}

TEST_F(SimWorldTest, MinutesThatNobodyHasWatchedHaveBarsLikeThoseBeforeTheStart) {
  SimWorld world(1, TestStartTime(), 0);
  world.Advance(35min, Prices::kMove);
  const SimMarket& market = *world.FindMarket(kCopper.market_code);
  const SimHistory history(market, Live(world, kCopper));
  const std::vector<SimBar> minutes = history.Day(market.day()).value().minutes;
  const auto moving = [](std::span<const SimBar> bars) {
    return std::ranges::count_if(bars, [](const SimBar& bar) { return bar.high > bar.low; });
  };
  // The newest bar is left out. Of the 71 bars at the end, the 35 before the newest are those
  // since the start, and the first 35 come before it. With 30 moving bars earlier, at least 24 are
  // needed now.
  const std::span since_start = std::span(minutes).last(36).first(35);
  EXPECT_GE(moving(since_start), moving(std::span(minutes).last(36 + 35).first(35)) * 0.8);
}

TEST_F(SimWorldTest, ARunawayPriceLocksAtTheLimit) {
  SimWorld world(1, TestStartTime(), 0);
  SimMarket& market = *world.FindMarket(kCopper.market_code);
  SimInstrument& copper = Live(world, kCopper);
  // Aims 100 ticks past the limit. The price must be held at the limit, with buyers waiting there
  // and no seller left.
  market.TradeAt(copper, copper.quote().limit_up + 100 * copper.tick(), 1);
  market.Trade(copper);
  EXPECT_EQ(copper.quote().last, copper.quote().limit_up);
  EXPECT_EQ(copper.quote().bids[0].price, copper.quote().limit_up);
  EXPECT_EQ(copper.quote().asks[0].price, 0);
}

TEST_F(SimWorldTest, AStartedClockLeapsOverNoHoursAndCanBeHurriedThrough) {
  TestSimulator simulator({.start = BeijingTime(2026y / March / 11, 20h)});
  const SimTime morning = BeijingTime(2026y / March / 12, 8h + 25min);
  simulator.With([=](Simulator& server) {
    server.walk().SetLeaps(false);
    server.walk().HurryTo(morning);
  });
  simulator.StartWalk();
  ASSERT_TRUE(WaitUntil([&] { return simulator.Now() > morning; }));
  // The hurry must end at 8:25, so the clock may be less than a minute past it here.
  EXPECT_LT(simulator.Now(), morning + 1min);
}

TEST_F(SimWorldTest, KnowsWhenTheFuturesTradeAgain) {
  const SimWorld world(1, BeijingTime(2026y / March / 14, 2h + 30min), 0);
  // 14 March is a Saturday, so the next session is Monday's at 9:00, with no night session before
  // it.
  EXPECT_EQ(world.NextFuturesSession(), BeijingTime(2026y / March / 16, 9h));
}

}  // namespace
}  // namespace vexa
