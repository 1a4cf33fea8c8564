/*
 * Saves the log as CSV under a fixed clock and checks the file's name, its text and that a second
 * save overwrites it.
 */
#include "net/realtime/data_log.h"

#include <gtest/gtest.h>

#include "platform/os/clock.h"
#include "platform/os/files/file.h"
#include "support/platform/temp_home.h"

namespace vexa {
namespace {

TEST(DataLog, IsSavedUnderBeijingsDateAndReplacesTheDaysFile) {
  const TempHome home;
  // At UTC+8 this hour is 01:00 on the 5th.
  const FakeClock clock(FromCalendar({2024, 1, 4, 17}));
  DataLog().push_back({93005123, 93005250, 12, -3});
  ASSERT_TRUE(SaveDataLogCsv());
  EXPECT_EQ(ReadText("Lt20240105.csv"), "09, 30, 05, 250, 0012, -003, 09, 30, 05, 123\r\n");

  ClearDataLog();
  ASSERT_TRUE(SaveDataLogCsv());
  EXPECT_EQ(ReadWholeFile("Lt20240105.csv"), Bytes());
}

}  // namespace
}  // namespace vexa
