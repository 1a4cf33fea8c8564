/*
 * Checks how durations are written and how TimeRecorder logs the time between the steps of a
 * pipeline. Between Start and Stop, Record and Tag collect entries, and WriteFiles puts them into
 * one CSV file for each pipeline that has records. The recorder is a singleton shared by the
 * tests, so each begins with Start, which throws away earlier entries.
 */
#include "core/time/time_recorder.h"

#include <gmock/gmock.h>

#include "platform/os/clock.h"
#include "platform/os/files/folder.h"
#include "platform/os/format.h"
#include "support/core/core_home.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;

TEST(MicroTime, DurationsShowDaysAndFractionsOnlyWhenThereAreAny) {
  EXPECT_EQ(FormatDuration(0us), "00:00:00");
  // A fraction is shown as soon as there is one, even if it rounds down to no milliseconds.
  EXPECT_EQ(FormatDuration(999us), "00:00:00.000");
  EXPECT_EQ(FormatDuration(24h), "1d 00:00:00");
  EXPECT_EQ(FormatDuration(90061500000us), "1d 01:01:01.500");
}

class TimeRecorderTest : public testing::Test {
 protected:
  CoreHome home_;
  FakeClock clock_{UtcTime()};
  TimeRecorder& recorder_ = TimeRecorder::GetInstance();
};

TEST_F(TimeRecorderTest, WritesALinePerSequenceAndALegendOnlyForQuotes) {
  const Gbk start = FormatDuration(GetMicroTime(true));
  recorder_.Start();
  recorder_.Record(Pipeline::kQuote, false, 1);
  recorder_.Record(Pipeline::kFillPush, true, 0);
  recorder_.Tag(Pipeline::kFillPush, "cu2701");
  clock_.Advance(85us);
  recorder_.Record(Pipeline::kFillPush, false, 1);
  clock_.Advance(1410us);
  recorder_.Record(Pipeline::kFillPush, false, 2);
  recorder_.Record(Pipeline::kFillPush, true, 0);

  ASSERT_TRUE(recorder_.WriteFiles(".\\SpeedTest"));
  // The first step of a sequence shows the time itself, later ones the microseconds since the step
  // before, so the last is 1410 and not 1495. The tag goes in front although it was set after the
  // first step.
  EXPECT_EQ(ReadText("SpeedTest/Data_3.csv"), FormatGbk("(S)cu2701, (0)%s, (1)85, (2)1410\r\n(0)%s",
                                                        start, FormatDuration(GetMicroTime(true))));
  const Gbk quotes = ReadText("SpeedTest/Data_0.csv");
  EXPECT_TRUE(quotes.view().StartsWith("节点说明:\r\n"_gbk));
  // The quote step was recorded without opening a sequence, so it too shows the time itself and
  // not a difference.
  EXPECT_TRUE(quotes.view().EndsWith(FormatGbk("。\r\n\r\n(1)%s", start)));
}

TEST_F(TimeRecorderTest, StopKeepsWhatWasRecordedAndStartDiscardsIt) {
  recorder_.Start();
  recorder_.Tag(Pipeline::kQuote, "cu2701");
  recorder_.Record(Pipeline::kOptionIndex, true, 0);
  recorder_.Stop();
  recorder_.Record(Pipeline::kQuote, true, 0);
  ASSERT_TRUE(recorder_.WriteFiles("kept"));
  // The quote pipeline has a tag, and a record made after Stop, which is ignored. Neither is
  // enough to get it a file.
  EXPECT_THAT(ListFolder("kept"),
              testing::ElementsAre(testing::Field(&FolderEntry::name, "Data_5.csv")));

  recorder_.Start();
  ASSERT_TRUE(recorder_.WriteFiles("discarded"));
  EXPECT_THAT(ListFolder("discarded"), testing::IsEmpty());
}

}  // namespace
}  // namespace vexa
