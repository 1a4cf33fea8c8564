#include "platform/os/clock.h"

#include <gtest/gtest.h>

namespace vexa {
namespace {

using namespace std::chrono_literals;

TEST(Clock, ChinaTimeIgnoresTheHostsZone) {
  FakeClock clock(FromCalendar({2024, 2, 28, 16, 30}));
  clock.SetHostZone(-5h);
  EXPECT_EQ(ChinaNow(), (CalendarTime{2024, 2, 29, 0, 30}));
  EXPECT_EQ(FromCalendar(ChinaNow(), kChinaZone).time_since_epoch(), 1'709'137'800s);
}

TEST(Clock, TickCountsWrap) {
  FakeClock clock({}, UINT32_MAX - 9);
  clock.Advance(25ms);
  EXPECT_EQ(TickCount(), 15u);
}

}  // namespace
}  // namespace vexa
