/*
 * Checks an SNTP client and the start-up check that uses it, with both the time and the server in
 * the test's hands. A fake clock stands at kNow and a datagram socket plays the server: Ask
 * queries it on a second thread while the test reads the request and answers with Reply. The last
 * test runs the whole check from a table, with scripted answers to its prompts and a shell script
 * in place of timedatectl, then compares the prompts shown and the calls recorded.
 */
#include <gtest/gtest.h>

#include <future>
#include <thread>

#include <QDir>

#include "net/clock/clock_check.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "platform/os/scoped_variable.h"
#include "support/net/hand_peer.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/temp_home.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;

const UtcTime kNow = FromCalendar({2000, 1, 1, 0, 0, 0, 500});

TEST(NtpTime, CountsFrom1900AndSurvivesTheWrapOf2036) {
  EXPECT_EQ(CNtpTime::FromSystemTime(kNow), CNtpTime(3155673600, 0x80000000));
  // NTP seconds are 32 bits wide and start again from 0 at 06:28:16 on 7 February 2036. Zero is
  // thus read as that moment, not as 1900, and the full fraction rounds up to 06:28:17.
  EXPECT_EQ(CNtpTime(0, 0xFFFFFFFF).ToSystemTime(), FromCalendar({2036, 2, 7, 6, 28, 17}));

  const UtcTime before = FromCalendar({2036, 2, 7, 6, 28, 0, 999});
  const CNtpTime early = CNtpTime::FromSystemTime(before);
  const CNtpTime late = early.AddSeconds(90.25);
  EXPECT_EQ(late.ToSystemTime(), before + 90250ms);
  EXPECT_EQ(CNtpTime::Difference(early, late), -90.25);
  EXPECT_EQ(late.AddSeconds(-90.25), early);
}

class TimeServerTest : public testing::Test {
 protected:
  // A reply from a stratum 2 server whose clock is ahead of ours.
  static Bytes Reply(const Bytes& request, double received_after, double sent_after) {
    Bytes reply = Hex("1c 02");
    reply.resize(24);
    // A client knows its answer by the transmit time of its own request, the last 8 of 48 bytes,
    // sent back at bytes 24 to 31. The server's receive and transmit times follow, in that order.
    reply.insert(reply.end(), request.end() - 8, request.end());
    for (const double seconds : {received_after, sent_after}) {
      AppendRecord(reply, CNtpTime::FromSystemTime(kNow).AddSeconds(seconds).ToWire());
    }
    return reply;
  }

  auto Ask(std::chrono::milliseconds timeout = 60s) {
    return std::async(std::launch::async, [this, timeout] {
      return CSntpClient(timeout).GetServerTime(server_.host(), server_.port());
    });
  }

  FakeClock clock_{kNow};
  HandPeer server_{0, Socket::Type::kDatagram};
};

// The request leaves at 0 and the reply is read at 0.11 by our clock, while the server stamps
// 10.05 and 10.06. The offset is ((10.05 - 0) + (10.06 - 0.11)) / 2 = 10.0.
TEST_F(TimeServerTest, OffsetLeavesOutTheTimeOnTheWay) {
  auto response = Ask();
  const Bytes request = server_.Read(100);
  Bytes expected = Hex("1b");
  expected.resize(40);
  Append(expected, Hex("bc 17 c2 00 80 00 00 00"));
  ASSERT_EQ(request, expected);

  clock_.Advance(110ms);
  server_.Write(Reply(request, 10.05, 10.06));
  EXPECT_NEAR(response.get().value().clock_offset, 10.0, 1e-6);
}

TEST_F(TimeServerTest, OnlyASynchronisedAnswerToOurRequestCounts) {
  // Byte 31 is the end of the echoed transmit time and byte 1 the stratum, of which 1 to 15 are
  // valid. The top two bits of byte 0, both set, say that the server's clock is not synchronised.
  const std::pair<const char*, void (*)(Bytes&)> faults[] = {
      {"short", [](Bytes& reply) { reply.pop_back(); }},
      {"another request's", [](Bytes& reply) { reply[31] ^= 1; }},
      {"stratum 0", [](Bytes& reply) { reply[1] = 0; }},
      {"stratum 16", [](Bytes& reply) { reply[1] = 16; }},
      {"unsynchronised", [](Bytes& reply) { reply[0] |= 0xC0; }},
  };
  for (const auto& [name, spoil] : faults) {
    auto response = Ask();
    Bytes reply = Reply(server_.Read(100), 1, 1);
    spoil(reply);
    server_.Write(reply);
    EXPECT_FALSE(response.get()) << name;
  }
  EXPECT_FALSE(Ask(20ms).get()) << "silent";
}

QString AskClock(const char* time) {
  return Format("系统时间误差大于1分钟，可能无法正常运行。是否自动调整为北京时间%s？  ", time);
}
constexpr char kClockSet[] = "调整系统时间成功，请退出并重新运行本软件。  ";
constexpr char kClockFailed[] = "调整系统时间失败，系统可能无法正常运行。  ";
constexpr char kAskZone[] = "时区设置为东8区（北京）时系统才能正常运行。是否调整时区？  ";
constexpr char kZoneSet[] = "调整时区成功，请退出并重新运行本软件。  ";
constexpr char kZoneFailed[] = "调整时区失败，系统可能无法正常运行。  ";

struct CheckCase {
  const char* name;
  std::chrono::hours zone = kChinaZone;
  std::optional<double> offset;  // None: no time server is set.
  std::vector<Answer> answers = {Answer::kYes, Answer::kYes};
  int tool_result = 0;
  QStringList texts;
  const char* tool_calls = "";
};

// An error of 59 s passes in silence and 60 s leads to the question. At +60 the time becomes
// 00:01:00.500 UTC, which the prompt shows as 08:01 in Beijing. When zone and clock are both
// wrong, the zone is changed first but its result is reported last.
const CheckCase kCheckCases[] = {
    {.name = "no server"},
    {.name = "near enough", .offset = -59},
    {.name = "declined",
     .offset = 60,
     .answers = {Answer::kNo},
     .texts = {AskClock("2000-01-01 08:01")}},
    {.name = "corrected",
     .offset = -60,
     .texts = {AskClock("2000-01-01 07:59"), kClockSet},
     .tool_calls = "set-time|1999-12-31 23:59:00.500 UTC\n"},
    {.name = "clock refused",
     .offset = 60,
     .tool_result = 1,
     .texts = {AskClock("2000-01-01 08:01"), kClockFailed},
     .tool_calls = "set-time|2000-01-01 00:01:00.500 UTC\n"},
    {.name = "zone declined", .zone = 9h, .answers = {Answer::kNo}, .texts = {kAskZone}},
    {.name = "zone refused",
     .zone = 9h,
     .tool_result = 1,
     .texts = {kAskZone, kZoneFailed},
     .tool_calls = "set-timezone|Asia/Shanghai\n"},
    {.name = "zone and clock",
     .zone = 0h,
     .offset = 3600,
     .texts = {kAskZone, AskClock("2000-01-01 09:00"), kClockSet, kZoneSet},
     .tool_calls = "set-timezone|Asia/Shanghai\nset-time|2000-01-01 01:00:00.500 UTC\n"},
    {.name = "zone, but not a false time",
     .zone = 0h,
     .offset = 3600,
     .answers = {Answer::kYes, Answer::kNo},
     .texts = {kAskZone, AskClock("2000-01-01 09:00"), kZoneSet},
     .tool_calls = "set-timezone|Asia/Shanghai\n"},
};

// The only program on the search path, so that the real one is out of reach.
void InstallFakeTool(int result) {
  WriteText("timedatectl", FormatGbk("#!/bin/sh\necho \"$1|$2\" >> calls\nexit %d\n", result));
  QFile::setPermissions("timedatectl", QFile::ReadOwner | QFile::ExeOwner);
}

TEST_F(TimeServerTest, StartUpCheckAsksBeforeItChangesAnythingAndReportsHonestly) {
  for (const CheckCase& test : kCheckCases) {
    SCOPED_TRACE(test.name);
    const TempHome home;
    // Has to come after TempHome, since the current directory is read here once and the script is
    // then written into it.
    const ScopedVariable search_path("PATH", QDir::currentPath().toUtf8());
    InstallFakeTool(test.tool_result);
    clock_.SetHostZone(test.zone);
    ScriptedPrompts prompts;
    for (const Answer answer : test.answers) prompts.WillAnswer(answer);

    // Both server times are equal and the clock stands still, so the client computes exactly the
    // offset of the case.
    const std::jthread serving([&] {
      if (test.offset) server_.Write(Reply(server_.Read(100), *test.offset, *test.offset));
    });
    const auto check = std::async(std::launch::async, ClockCheckThread,
                                  test.offset ? server_.host() : Gbk(), server_.port());
    ASSERT_TRUE(WaitUntil([&] { return check.wait_for(0s) == std::future_status::ready; }));
    DrainEvents();

    // A yes/no question has button 1, 否, as its default and other prompts have button 0, so Enter
    // alone agrees to no change.
    for (const Prompt& prompt : prompts.shown()) {
      EXPECT_EQ(prompt.default_button, prompt.buttons == PromptButtons::kYesNo) << "否";
    }
    EXPECT_EQ(prompts.TakeTexts(), test.texts);
    EXPECT_EQ(ReadText("calls"), test.tool_calls);
  }
}

}  // namespace
}  // namespace vexa
