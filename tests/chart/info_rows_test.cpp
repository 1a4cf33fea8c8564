/*
 * Checks that an option's premium rate is written with two places beside an intrinsic value with
 * one.
 */
#include "chart/figures/info_rows.h"

#include <gmock/gmock.h>

#include "support/calc/option_store.h"

namespace vexa {
namespace {

TEST(InfoRows, AnOptionsRateHasTwoPlacesWhateverItsPriceHas) {
  OptionStore store;
  store.Quote("m2701").last = 3000;
  store.Quote("m-call").last = 2500;
  PriceDisplay display;
  display.Load(store.Stock("m-call"));
  const std::vector<InfoRow> rows = InfoRowsOf(store.Stock("m-call"), display);
  // A price of 250.0 is 50 above 200.0, and 50 / 3000 gives 1.67%.
  EXPECT_THAT(rows, testing::IsSupersetOf({InfoRow{"内在价值", "200.0"}, {"溢价率", "1.67"}}));
}

}  // namespace
}  // namespace vexa
