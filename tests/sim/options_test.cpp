/*
 * Checks the option model by itself, then the options that a simulated world lists and trades. The
 * model turns a spot price and a time into a premium and its sensitivities, and the listings carry
 * such a model with strike and expiry. The worlds are built without a server, each on a chosen
 * start time and with a temporary home in place.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "sim/market/listings/options_listing.h"
#include "sim/market/world.h"
#include "support/platform/temp_home.h"
#include "support/sim/test_simulator.h"

namespace vexa {
namespace {

using namespace std::chrono;

TEST(SimOptionsTest, TheGreeksAreTheSlopesOfThePremium) {
  const SimTime now = TestStartTime();
  // A call on a spot price, struck at 100 with a year to run and a volatility of 0.2, gives a
  // figure that doesn't depend on the code's own slopes.
  const OptionModel textbook{true, false, 100, now + days(365), 0.2};
  EXPECT_NEAR(textbook.At(100, now).premium, 8.6728, 1e-4);
  for (const bool is_call : {true, false}) {
    for (const bool on_future : {true, false}) {
      const OptionModel model{is_call, on_future, 100, now + days(90), 0.2};
      OptionModel livelier = model;
      livelier.volatility += 0.01;
      const OptionValue value = model.At(103, now);
      const OptionValue higher = model.At(103.01, now);
      // Each slope is compared with a small step: 0.01 in price for delta and gamma, one day for
      // theta and 0.01 of volatility for vega. Delta and gamma are divided by their step, while
      // theta and vega are the change over a whole one.
      EXPECT_NEAR(value.delta, (higher.premium - value.premium) / 0.01, 1e-3);
      EXPECT_NEAR(value.gamma, (higher.delta - value.delta) / 0.01, 1e-4);
      EXPECT_NEAR(value.theta, model.At(103, now + days(1)).premium - value.premium, 1e-4);
      EXPECT_NEAR(value.vega, livelier.At(103, now).premium - value.premium, 1e-3);
      // Rho is positive just for a call that is not on a future.
      EXPECT_EQ(value.rho > 0, is_call && !on_future);
    }
  }
}

TEST(SimOptionsTest, AnOptionTradesAtWhatItsFutureAndItsVolatilityMakeIt) {
  const TempHome home;
  SimWorld world(1, TestStartTime(), 0);
  int checked = 0;
  for (SimMarket& market : world.markets()) {
    for (SimInstrument* option : market.instruments()) {
      const SimListing& listing = option->listing();
      if (listing.written_on.empty()) continue;
      // The option names its future by extended name. The result is used unchecked, so the future
      // must be in the same market.
      SimInstrument* future = *std::ranges::find(
          market.instruments(), listing.written_on.view(),
          [](const SimInstrument* each) { return each->listing().extended_name.view(); });
      OptionModel model = *listing.option;
      // The tag holds percent and the model wants a fraction: 20 becomes 0.2.
      model.volatility = option->TaggedValues().at(RtTag::kImpliedVolatility) / 100;
      const double spot = future->curve().At(world.now()) / future->divisor();
      // The model works in real prices, quotes in scaled integers, hence the divisor on both ways.
      // Two ticks of leeway cover the rounding.
      EXPECT_NEAR(market.Live(*option).quote().last,
                  model.At(spot, world.now()).premium * option->divisor(), 2 * option->tick())
          << listing.code.bytes();
      ++checked;
    }
  }
  // Without this the test would pass on a world that has no options.
  EXPECT_GT(checked, 0);
}

TEST(SimOptionsTest, AllYearRoundEachProductHasItsMonthsAndNoneHasExpired) {
  const TempHome home;
  const size_t usual_count = [] {
    SimWorld world(1, TestStartTime(), 0);
    return ListOptions(world).size();
  }();
  // Steps of 29 days drift through the month, so the 13 worlds start on varying days of it.
  for (days later{}; later < days(365); later += days(29)) {
    SimWorld world(1, TestStartTime() + later, 0);
    std::set<Gbk> codes;
    for (const SimListing& listing : ListOptions(world)) {
      codes.insert(listing.code);
      EXPECT_GT(listing.option->expiry, world.now()) << listing.code.bytes();
      EXPECT_LT(std::max(listing.name.size(), listing.extended_name.size()), sizeof(StockExtName));
    }
    // Codes go into a set, so a duplicate would also make this count too small.
    EXPECT_EQ(codes.size(), usual_count);
  }
}

}  // namespace
}  // namespace vexa
