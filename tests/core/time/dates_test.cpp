/*
 * Checks the date and time types against each other and against the standard calendar: the
 * broken-down DateTimeFields, the packed forms, CTime32 and CTime64. Fields is the common meeting
 * point, since values are converted to it to be stepped or compared. Hours may run past 23, as a
 * night session is counted on the day it began; NormalizeNightTime and ToNightTime translate
 * between that count and the calendar.
 */
#include <gmock/gmock.h>

#include "core/compare.h"
#include "core/time/ctime.h"
#include "platform/os/bytes.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

using Fields = DateTimeFields;

TEST(Dates, AreStoredBitForBit) {
  const Fields time(2016, 5, 12, 14, 35, 7);
  // From the top: 12 bits of year, 4 of month, 5 of day, 5 of hour and 6 of minute. 0x7E0 is 2016,
  // the next digit is month 5, and 0x63A3 splits into 12, 14 and 35.
  EXPECT_EQ(time.ToPacked().value(), 0x7E0563A3u);
  // No year is stored, which leaves 6 bits for the hour.
  EXPECT_EQ(time.ToTickTime().value(), 0x02B0E8C7u);
  // The year is counted from 2000 in 6 bits, here 16, and the hour has 5 bits.
  EXPECT_EQ(CTime32::FromDateTime(2016, 5, 12, 14, 35, 7).value(), 0x4158E8C7u);
  EXPECT_EQ(CTime64(time.ToPacked()).value(), 0x7E0563A300000000u);
  EXPECT_EQ(ByteView::Of(time).ToBytes(),
            Hex("07000000 23000000 0e000000 0c000000 05000000 e0070000"));
  EXPECT_EQ(ByteView::Of(PackedMsDateTime{999, 7, time.ToPacked()}).ToBytes(),
            Hex("e71f a363057e"));
  EXPECT_EQ(Fields::FromYmdHms(20160512, 143507), time);
  EXPECT_EQ(time.ToYmd(), 20160512u);
  EXPECT_EQ(time.ToHms(), 143507u);
}

TEST(Dates, StepThroughTwoCenturiesAsTheStandardCalendarDoes) {
  using namespace std::chrono;
  // Starts a day early, because the loop steps before it compares. Hour 25 must come through each
  // step unchanged. The range takes in 1900 and 2100, which are no leap years, and 2000, which is
  // one.
  Fields walker(1899, 12, 25, 25, 30);
  CTime64 day64(walker.ToPacked());
  for (sys_days day = 1899y / 12 / 26; day < sys_days(2101y / 1 / 5); day += days(1)) {
    const year_month_day date(day);
    const Fields yesterday = walker;
    walker.NextDay();
    day64.NextDay();
    ASSERT_EQ(walker,
              Fields(int(date.year()), unsigned(date.month()), unsigned(date.day()), 25, 30));
    ASSERT_EQ(unsigned(walker.DayOfWeek()), weekday(day).c_encoding());
    ASSERT_EQ(Fields::FromPacked(day64.ToPacked()), walker);
    ASSERT_TRUE(walker.IsLater(yesterday) && walker.ToPacked() > yesterday.ToPacked());
    // A week begins on Sunday, so that is the one day that does not share a week with the day
    // before.
    ASSERT_EQ(SamePackedWeek(walker.ToPacked(), yesterday.ToPacked().Date()),
              weekday(day) != Sunday);
    CTime64 back = day64;
    back.PrevDay();
    ASSERT_EQ(back.ToPacked(), yesterday.ToPacked());
  }
}

TEST(Dates, OnlyTickTimesHoldEveryNightHour) {
  for (int hour = 0; hour < 48; ++hour) {
    const Fields time(0, 12, 31, hour, 59, 58);
    EXPECT_EQ(Fields::FromTickTime(time.ToTickTime()), time);
    // Five bits hold hours up to 31, so hour 40 comes back as 8. The tick time's six bits keep it.
    EXPECT_EQ(time.ToPacked(), PackedDateTime(0, 12, 31, hour % 32, 59));
    // Hour 24 stays 24, while 25 becomes 1 and 47 becomes 23.
    EXPECT_EQ(TickTimeToPackedDateTime(time.ToTickTime()).hour(), hour > 24 ? hour - 24 : hour);
    EXPECT_EQ(time.IsValid(), hour < 24);
  }
}

TEST(Dates, StepsCarryAndLeaveAnAbsentDateAlone) {
  // A month step cuts the day to the length of the new month, and 47 o'clock carries into hour 24
  // of the next date. Stepping back from 48:00 changes nothing.
  const struct {
    void (Fields::*step)();
    Fields from, to;
  } cases[] = {
      {&Fields::PrevMonth, {2015, 3, 31}, {2015, 2, 28}},
      {&Fields::PrevMonth, {2016, 1, 15}, {2015, 12, 15}},
      {&Fields::NextHour, {2016, 5, 31, 23, 10}, {2016, 5, 31, 24, 10}},
      {&Fields::NextHour, {2016, 5, 31, 47, 10}, {2016, 6, 1, 24, 10}},
      {&Fields::PrevHour, {2016, 3, 1, 0, 10}, {2016, 2, 29, 23, 10}},
      {&Fields::PrevMinute, {2016, 3, 1, 24, 0}, {2016, 3, 1, 23, 59}},
      {&Fields::PrevMinute, {2016, 3, 1, 48, 0}, {2016, 3, 1, 48, 0}},
  };
  for (const auto& [step, from, to] : cases) {
    Fields time = from, absent;
    (time.*step)();
    (absent.*step)();
    EXPECT_EQ(time, to);
    EXPECT_EQ(absent, Fields());
  }
  EXPECT_FALSE(Fields().IsValid());
  EXPECT_FALSE(Fields(2100, 2, 29).IsValid());
}

TEST(Dates, NightHoursFoldAndUnfoldAroundTheWeekend) {
  // Minutes from the midnight that begins the trading day: the close is 30:00, or 1800, and half
  // past two is 26:30, or 1590.
  constexpr int kClose = 1440 + 6 * 60, kHalfPastTwo = 1590;
  const struct {
    Fields night, calendar;
    // The last minute of Friday's night that still falls on Saturday. With 1590, 26:30 becomes
    // Saturday 02:30, but 26:31 becomes Monday 02:31.
    int friday_minute;
  } cases[] = {
      {{2016, 5, 12, 23, 30}, {2016, 5, 12, 23, 30}, kHalfPastTwo},
      {{2016, 5, 12, 26, 45}, {2016, 5, 13, 2, 45}, kHalfPastTwo},  // Thursday.
      {{2016, 5, 13, 26, 30}, {2016, 5, 14, 2, 30}, kHalfPastTwo},
      {{2016, 5, 13, 26, 31}, {2016, 5, 16, 2, 31}, kHalfPastTwo},
      {{2016, 5, 13, 26, 45}, {2016, 5, 14, 2, 45}, kNoFridayNight},
      {{2015, 12, 31, 24, 0}, {2016, 1, 1, 0, 0}, 0},
  };
  for (const auto& [night, calendar, friday_minute] : cases) {
    EXPECT_EQ(NormalizeNightTime(night, friday_minute), calendar);
    EXPECT_EQ(ToNightTime(calendar, friday_minute, true, kClose), night);
    EXPECT_EQ(ToNightTime(calendar, friday_minute, false, kClose), calendar);
  }
  const Fields at_close(2016, 5, 13, 6, 0);
  // 06:00 is exactly the close, and the close itself no longer belongs to the night before.
  EXPECT_EQ(ToNightTime(at_close, kNoFridayNight, true, kClose), at_close);
}

TEST(Dates, PeriodsAndDatesIgnoreTheTimeOfDay) {
  EXPECT_EQ(ComparePackedDate({2024, 3, 1, 31, 59}, {2024, 3, 1}), 0);
  // The year 2048 sets the top bit of the packed value, so a signed comparison would put it before
  // 2047.
  EXPECT_EQ(ComparePackedDate({2047, 12, 31, 23, 0}, {2048, 1, 1}), -1);
  EXPECT_TRUE(SamePackedQuarter({2024, 1, 1}, {2024, 3, 31, 9, 0}));
  EXPECT_FALSE(SamePackedQuarter({2024, 3, 31}, {2024, 4, 1}));
  EXPECT_FALSE(SamePackedQuarter({2024, 3, 1}, {2025, 3, 1}));
  EXPECT_TRUE(SamePackedMonth({2024, 3, 1}, {2024, 3, 31, 9, 0}));
  EXPECT_FALSE(SamePackedMonth({2024, 3, 1}, {2025, 3, 1}));
}

TEST(Dates, OrderTimesStepBackAndWrapTheirYear) {
  CTime32 time = CTime32::FromSystemTime({2020, 1, 1, 0, 0, 30, 999});
  time.PrevMinute();
  EXPECT_EQ(time.ToFields(), Fields(2019, 12, 31, 23, 59, 30));
  time = CTime32::FromDate(2024, 3, 1);
  time.PrevDay();
  EXPECT_EQ(time.ToFields(), Fields(2024, 2, 29));
  // Six bits of year wrap after 2063, so 2064 reads as 2000.
  EXPECT_EQ(CTime32::FromDate(2064, 1, 1).ToFields().year, 2000);
}

TEST(Ticks, ElapseAcrossTheWrap) {
  // The start lies 256 ticks before the 32-bit counter wraps, and 256 more make 512. Unsigned
  // subtraction gives this without a special case.
  EXPECT_TRUE(TicksElapsed(4294967040, 256, 512));
  EXPECT_FALSE(TicksElapsed(4294967040, 255, 512));
}

}  // namespace
}  // namespace vexa
