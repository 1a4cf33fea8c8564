/*
 * Pins the dates PlanetCycleDate returns when its day count runs past a month or year end.
 */
#include "chart/planet_table.h"

namespace vexa {
namespace {

TEST(PlanetTable, CountsDaysAcrossMonthsAndYears) {
  EXPECT_EQ(PlanetCycleDate({2012, 3, 15}, 0, 1), "12-04-13");
  EXPECT_EQ(PlanetCycleDate({2012, 12, 20}, 8, 2), "14-10-03");
  EXPECT_EQ(PlanetCycleDate({2000, 2, 15}, 0, 0), "00-03-11");
}

}  // namespace
}  // namespace vexa
