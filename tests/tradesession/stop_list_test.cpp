/*
 * Checks the list of a position's stop entries, its file form and the default stop prices, without
 * a broker or a session. Entries go in through AddEntry or an initialiser, and Sort, TrimToVolume
 * and FillIn then change the list in place, so the steps of a test build on one another. Stop-loss
 * and take-profit lots are counted separately, since an entry may carry either price or both. The
 * file tests compare exact bytes, so a change of the record layout shows up here.
 */
#include <gmock/gmock.h>

#include "support/platform/temp_home.h"
#include "tradesession/stops/default_stops.h"
#include "tradesession/stops/stop_files.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;

auto VolumesAre(auto... volumes) { return ElementsAre(Field(&StopOrder::volume, volumes)...); }

TEST(StopList, MergesEqualSettingsUpToAHundredLots) {
  StopOrderPointer stops;
  // 150 lots with one setting end as a full entry of 100 and one of 50. The expiry day alone keeps
  // the next lot apart.
  for (const int volume : {60, 50, 40}) stops.AddEntry({.volume = volume, .stop_price = 95}, 100);
  stops.AddEntry({.volume = 1, .stop_price = 95, .expiry_day = 20260311}, 100);
  EXPECT_THAT(stops.entries, VolumesAre(100, 50, 1));

  // The second argument is the base for an entry that trails without one of its own. With 0 there
  // is nothing to trail from, and the step is dropped to 0.
  stops.AddEntry({.volume = 1, .stop_price = 90, .float_step = 2}, 100);
  EXPECT_EQ(stops.entries.back().float_base, 100);
  stops.AddEntry({.volume = 1, .stop_price = 80, .float_step = 2}, 0);
  EXPECT_EQ(stops.entries.back().float_step, 0);

  // The one that was bought lower trails from there.
  StopOrderPointer trailing;
  for (const double bought_at : {100, 99, 100}) {
    trailing.AddEntry({.volume = 1, .stop_price = 90, .float_step = 2, .float_base = bought_at}, 0);
  }
  EXPECT_THAT(trailing.entries, VolumesAre(2, 1));
}

TEST(StopList, SortsAndTrimsTheNearestFirst) {
  StopOrderPointer stops{{{.volume = 2, .take_profit_price = 120},
                          {.volume = 3, .stop_price = 90, .take_profit_price = 110},
                          {.volume = 4, .take_profit_price = 110},
                          {.volume = 5, .stop_price = 95}}};
  // Entries with a stop-loss come first, then the rest by take-profit, the nearest in front. A
  // short is stopped by a rise, so 90 precedes 95 and 120 precedes 110; a long reverses both.
  stops.Sort(PositionDirection::kShort);
  EXPECT_THAT(stops.entries, VolumesAre(3, 5, 2, 4));
  stops.Sort(PositionDirection::kLong);
  EXPECT_THAT(stops.entries, VolumesAre(5, 3, 4, 2));
  EXPECT_EQ(stops.Nearest(PositionDirection::kLong), (NearestStops{95, 5, 110, 7}));

  // Stop-losses cover 8 lots and take-profits 9, so nothing exceeds 9. At 4, the 5 lots at 95
  // shrink to 1, the 4 at 110 go and the 2 at 120 shrink to 1, while the entry with both prices
  // keeps its 3.
  EXPECT_FALSE(stops.TrimToVolume(9));
  EXPECT_TRUE(stops.TrimToVolume(4));
  EXPECT_THAT(stops.entries, VolumesAre(1, 3, 1));
  EXPECT_EQ(stops.entries[2].take_profit_price, 120);
}

TEST(StopList, FillsInOnlyWhatItsLotsLack) {
  const StopOrder both{.volume = 5, .stop_price = 95, .take_profit_price = 110};
  StopOrderPointer stops{{{.volume = 2, .take_profit_price = 120}}};
  // Two lots lack just a stop-loss and three lack both prices, so the 5 are split into a stop-only
  // entry of 2 and a full one of 3.
  EXPECT_TRUE(stops.FillIn(both, 100, 5));
  EXPECT_THAT(stops.entries, VolumesAre(2, 2, 3));
  EXPECT_FALSE(stops.entries[1].HasTakeProfit());
  EXPECT_EQ(stops.StopLossVolume(), 5);
  EXPECT_EQ(stops.TakeProfitVolume(), 5);
  EXPECT_FALSE(stops.FillIn({.volume = 1, .stop_price = 99}, 100, 5));
  EXPECT_THAT(stops.entries, VolumesAre(2, 2, 3));
}

TEST(StopFile, HasTheseBytesAndReadsTheOlderForm) {
  const Bytes older_record =
      Hex("00000000 c594d668 03000000 00000000"  // 2026-03-11 09:19:05, 3 lots
          "0000000000c05740 0000000000000040"    // Stop 95, step 2
          "0000000000005e40 0000000000005940");  // Take-profit 120, base 100
  StopOrder entry{.created = CTime32::FromDateTime(2026, 3, 11, 9, 19, 5),
                  .volume = 3,
                  .stop_price = 95,
                  .float_step = 2,
                  .take_profit_price = 120,
                  .float_base = 100};
  Bytes older = Hex("76 78 73 74 6f 70 31 00");
  Append(older, older_record);
  // Three bytes are too few for a record and are ignored.
  Append(older, Hex("01 02 03"));
  EXPECT_THAT(DecodeStopFile(older, 20260311).entries, ElementsAre(entry));

  entry.expiry_day = 20260311;
  Bytes newer = Hex("76 78 73 74 6f 70 32 00");
  Append(newer, older_record);
  Append(newer, Hex("d7253501 00000000"));
  // The second entry has no price and is not written.
  EXPECT_EQ(EncodeStopFile({{entry, {.volume = 1}}}), newer);
  EXPECT_THAT(DecodeStopFile(newer, 20260311).entries, ElementsAre(entry));
  // The expiry day itself still counts as valid. A day later the entry moves from one decoder's
  // result to the other's.
  EXPECT_THAT(DecodeExpiredStops(newer, 20260311).entries, IsEmpty());
  EXPECT_THAT(DecodeStopFile(newer, 20260312).entries, IsEmpty());
  EXPECT_THAT(DecodeExpiredStops(newer, 20260312).entries, ElementsAre(entry));
  newer[6] = '3';
  EXPECT_THAT(DecodeStopFile(newer, 20260311).entries, IsEmpty());

  // The slash is escaped, or an instrument name could lead out of the folder.
  EXPECT_EQ(StopFileName("../x", {}), "..%2Fx21.sto");
}

TEST(DefaultStops, LieTicksOrARoundedPercentageFromTheFill) {
  CContractInfo contract;
  contract.price_tick = 0.2;
  contract.auto_stops = {AutoStop{3, 4, 0, 5, 10}, AutoStop{1, 2, 0, 5, 20}};
  // Futures use ticks: a buy at 10.4 is stopped at 10.4 - 3 * 0.2 = 9.8. Options use percentages,
  // rounded to the nearest tick: 5% below 10.3 is 9.785, hence 9.8. For a buy at 1.0 that gives
  // 0.95, which would round back to 1.0, so a whole tick is taken and the stop is 0.8. Buys read
  // the first setting, sells the second.
  const struct {
    bool is_option;
    TradeDirection direction;
    double fill, stop_loss, take_profit;
  } cases[] = {{false, TradeDirection::kBuy, 10.4, 9.8, 11.2},
               {false, TradeDirection::kSell, 10.4, 10.6, 10.0},
               {true, TradeDirection::kBuy, 10.3, 9.8, 11.4},
               {true, TradeDirection::kSell, 10.3, 10.8, 8.2},
               // On the grid already, whatever the rounding error.
               {true, TradeDirection::kBuy, 100, 95, 110},
               // At least a tick away.
               {true, TradeDirection::kBuy, 1.0, 0.8, 1.2},
               {true, TradeDirection::kSell, 1.0, 1.2, 0.8},
               {true, TradeDirection::kBuy, 0.2, 0, 0.4}};
  for (const auto& [is_option, direction, fill, stop_loss, take_profit] : cases) {
    contract.is_option = is_option;
    EXPECT_NEAR(DefaultStopLossPrice(direction, fill, contract), stop_loss, 1e-9);
    EXPECT_NEAR(DefaultTakeProfitPrice(direction, fill, contract), take_profit, 1e-9);
  }
}

}  // namespace
}  // namespace vexa
