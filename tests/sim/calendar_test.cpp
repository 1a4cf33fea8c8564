/*
 * Checks how Beijing time maps to an exchange's own date and clock, and which morning a simulation
 * starts on. A market with a night session keeps the date of the evening it opened on, with hours
 * running past 24, until the next session begins. Both tests create a temporary home before any
 * calendar.
 */
#include "sim/market/calendar.h"

#include <gtest/gtest.h>

#include "sim/market/world.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

using namespace std::chrono;
using namespace market_code;

// The 13th is a Friday.
SimTime March2026(int day, seconds time) { return BeijingTime(2026y / March / day, time); }

// On the 11th at 09:35 the SHFE clock still has the 10th and reads 9 + 24 = 33:35. Over the
// weekend it stays where Friday's night session stopped, at 26:30, until Monday morning takes it
// on to 33:00.
TEST(SimCalendarTest, NightClocksKeepTheEveningsDate) {
  const struct {
    uint16_t market;
    SimTime time;
    uint32_t date;
    uint32_t hhmmss;
    bool running;
  } cases[] = {
      {kShfe, March2026(11, 9h + 35min), 20260310, 333500, true},
      {kShfe, March2026(11, 15h), 20260310, 390000, false},
      {kShfe, March2026(11, 21h), 20260311, 210000, true},
      {kShfe, March2026(14, 1h + 5s), 20260313, 250005, true},
      {kShfe, March2026(14, 22h), 20260313, 263000, true},
      {kDce, March2026(15, 22h), 20260313, 240000, true},
      {kShfe, March2026(16, 9h), 20260313, 330000, true},
      {kCffex, March2026(14, 10h), 20260314, 100000, false},
      {kComex, March2026(16, 9h), 20260315, 200000, true},
      {kComex, March2026(14, 9h), 20260313, 200000, false},
  };
  const TempHome home;
  for (const auto& [market, time, date, hhmmss, running] : cases) {
    SCOPED_TRACE(testing::Message() << market << " at " << date << " " << hhmmss);
    const SimCalendar calendar(SimExchangeOf(market));
    const SimClock clock = calendar.ClockAt(time);
    EXPECT_EQ(Yyyymmdd(clock.date), date);
    EXPECT_EQ(clock.Hhmmss(), hhmmss);
    EXPECT_EQ(calendar.IsRunning(clock), running);
    // The trip starts from the clock, not the time: many moments of a weekend share one stopped
    // clock.
    EXPECT_EQ(calendar.ClockAt(calendar.TimeOf(clock)), clock);
  }
}

TEST(SimCalendarTest, StartsOnTheLatestDayThatIsNeitherWeekendNorHoliday) {
  const TempHome home;
  WriteText("..\\cfg\\holiday.ini", "[SHSE-2026]\n03=12,13\n[SHFE-2026]\n03=11\n");
  // Sunday and Saturday fall away, then the 13th and 12th as SHSE holidays. The SHFE holiday on
  // the 11th does not count here.
  EXPECT_EQ(LatestOpenMorning(March2026(15, 20h)), March2026(11, 9h + 35min));
  // The result may lie ahead of the time given, here by more than six hours.
  EXPECT_EQ(LatestOpenMorning(March2026(16, 3h)), March2026(16, 9h + 35min));
  // The session that opens on the evening of the 10th belongs to the 11th, which is a holiday.
  EXPECT_FALSE(SimCalendar(SimExchangeOf(kShfe)).OpensOn(2026y / March / 10));
}

}  // namespace
}  // namespace vexa
