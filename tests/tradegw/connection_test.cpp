/*
 * Tests how the gateway client logs in, notices a lost link, calls again and resumes its session.
 * The test plays the broker: it accepts, says message bodies and lets time pass, then compares
 * what the client sent and what it replied. Replies are compared in outline, where a number tells
 * the kind, "!" and a text mark a failure, and "; " stands between two. A dropped link reads "2
 * -1" and a resumed one "2 1".
 */
#include "hand_played.h"
#include "platform/os/files/folder.h"
#include "platform/os/sleep_watch.h"
#include "tradegw/account_folder.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;

class GatewayConnection : public HandPlayed {
 protected:
  // Up to the client's request to resume, whose id it tells.
  int Reconnect() {
    while (!broker_.called()) broker_.Pass(50ms);
    // The client asks to resume only after the greeting, so the request cannot be heard earlier.
    broker_.AcceptAndGreet();
    resume_ = Heard();
    // Skips "R|" and reads up to the next bar: "R|5|resume|8801" gives 5. The answer must carry
    // this number.
    return std::stoi(resume_.substr(2));
  }

  std::string resume_;
};

TEST_F(GatewayConnection, ThePasswordFollowsTheBrokersGreeting) {
  ASSERT_EQ(broker_.StartLogin(), TradeResult::kOk);
  broker_.Accept();
  // Six seconds without a greeting bring nothing but the client's own opening bytes, so the
  // password is still held back.
  broker_.Pass(6s);
  EXPECT_EQ(ByteView(broker_.all_bytes_heard()).AsText(), "VXTT1");
  EXPECT_EQ(client_.TradeGetSessionInfo().user_id, "");

  broker_.SayBytes(ByteView(GbkView("VXTS")));
  // The bar in the password a|bc goes out as %7C, because a plain bar separates fields.
  EXPECT_EQ(Heard(), "R|1|login|8801|a%7Cbc|");
  broker_.Say("A|1|0|session|../x|张三|20260302|1|7|s1|40|1");
  const std::vector<TradeReply> replies = broker_.TakeReplies();
  ASSERT_EQ(Outline(replies), "9");
  EXPECT_TRUE(replies[0].As<TradeLoginState>()->statement_to_confirm);
  EXPECT_EQ(replies[0].text, "客户名称：张三\r\n客 户 号：../x\r\n");
  EXPECT_EQ(client_.TradeGetTradingDay(), 20260302);
  EXPECT_TRUE(IsFolder(StopOrderFolder(client_.TradeGetSessionInfo().user_id)));
}

TEST_F(GatewayConnection, ALoginThatCannotStartSaysSo) {
  const std::pair<TradeLoginRequest, TradeResult> cases[] = {
      {{1, "8801", "x"}, TradeResult::kInitFailed},
      {{0, "", "x"}, TradeResult::kLoginFailed},
      {{0, "1234567890123456", "x"}, TradeResult::kLoginFailed},
  };
  for (const auto& [login, result] : cases) EXPECT_EQ(client_.TradeLogin({}, login), result);
  // With a file where the account's folder should be, the login fails before the broker is called
  // at all.
  WriteText(AccountFolder("8801"), "a file in the folder's way");
  EXPECT_EQ(broker_.StartLogin(), TradeResult::kInitFailed);
  EXPECT_FALSE(broker_.called());
}

TEST_F(GatewayConnection, AFirstLoginFailsOnceAndForAll) {
  const std::pair<const char*, const char*> cases[] = {
      {"A|1|-1|text|密码错误", "9! 密码错误"},
      {"H", "9! 交易服务器没有应答。"},
      {"nonsense", "9! 交易服务器的应答无法识别。"},
      {"A|1|0", "9! 交易服务器的应答无法识别。"},
      {"A|1|0|session||张三|20260302|1|7|s1|40|0", "9! 交易服务器的应答无法识别。"},
      {"A|1|0|session|1234567890123456|张三|20260302|1|7|s1|40|0", "9! 交易服务器的应答无法识别。"},
      {"P|1|text|early", "9! 交易服务器的回报次序有误。"},
  };
  for (const auto& [answer, failure] : cases) {
    broker_.StartLogin();
    broker_.AcceptAndGreet();
    broker_.Say(answer);
    // Long enough for the case in which just a heartbeat comes to time out, and for a second call
    // to show itself in the others.
    broker_.Pass(12s);
    EXPECT_EQ(Replies(), failure) << answer;
    EXPECT_FALSE(broker_.called() || broker_.connected()) << answer;
  }
}

TEST_F(GatewayConnection, HeartbeatsGoOutAndSilenceIsADrop) {
  broker_.LogIn();
  broker_.silent = true;
  // The limit is 15 seconds of silence: at 14950 ms nothing is reported yet, and the next 50 ms
  // bring the drop.
  broker_.Pass(14950ms);
  EXPECT_THAT(broker_.TakeHeard(), testing::ElementsAre("H", "H"));
  EXPECT_EQ(Replies(), "");
  broker_.Pass(50ms);
  EXPECT_EQ(Replies(), "2 -1");
}

TEST_F(GatewayConnection, TriesAgainAfterGrowingPauses) {
  broker_.LogIn();
  std::vector<uint32_t> pauses;
  for (int i = 0; i < 9; ++i) {
    broker_.HangUp();
    const uint32_t start = TickCount();
    while (!broker_.called()) broker_.Pass(50ms);
    pauses.push_back(TickCount() - start);
  }
  // Time passes in steps of 50 ms, so 50 means at once. From 250 the pause doubles up to 8000,
  // then stays at 10000. One drop is reported, since the later calls are cut before a session is
  // resumed.
  EXPECT_THAT(pauses, testing::ElementsAre(50, 250, 500, 1000, 2000, 4000, 8000, 10000, 10000));
  EXPECT_EQ(Replies(), "2 -1");
}

TEST_F(GatewayConnection, OnlyALinkThatHasHeldForAWhileIsTriedAgainAtOnce) {
  broker_.LogIn();
  std::vector<uint32_t> pauses;
  // Each link is held this long before it is cut. After 1950 ms the pauses go on growing to 1000;
  // after 2000 ms they begin again at 50, and the next short link gets 250.
  for (const auto held : {0ms, 0ms, 0ms, 1950ms, 2000ms, 0ms}) {
    broker_.Pass(held);
    broker_.HangUp();
    const uint32_t start = TickCount();
    const int id = Reconnect();
    pauses.push_back(TickCount() - start);
    broker_.Say(FormatGbk("A|%i|0|session|8801|张三|20260302|1|8|s1|40|0", id));
  }
  EXPECT_THAT(pauses, testing::ElementsAre(50, 250, 500, 1000, 50, 250));
}

// The broker may have given it up meanwhile, and its silence could not be counted.
TEST_F(GatewayConnection, ALinkIsMadeAnewAfterTheMachineHasSlept) {
  broker_.LogIn();
  PretendSleep();
  broker_.Pass(50ms);
  EXPECT_EQ(Replies(), "2 -1");
  // Reconnect runs while the argument is formed, so the resume request has been heard before the
  // answer is said.
  broker_.Say(FormatGbk("A|%i|0|session|8801|张三|20260302|1|8|s1|40|0", Reconnect()));
  broker_.Pass(1s);
  EXPECT_EQ(Replies(), "2 1");
}

TEST_F(GatewayConnection, ResumesWithTheCurrentPasswordAndGetsEachPushOnce) {
  broker_.LogIn();
  client_.TradeUpdatePassword(PasswordKind::kTrading, "a|bc", "second");
  client_.TradeUpdatePassword(PasswordKind::kFunds, "a|bc", "funds");
  // This change is refused below, so the resume request must carry "second" and not "third".
  client_.TradeUpdatePassword(PasswordKind::kTrading, "wrong", "third");
  EXPECT_THAT(Heard(), testing::HasSubstr("R|3|password|1|CNY|a%7Cbc|funds"));
  // Push 41 comes twice and is reported once. Push 43 follows with 42 missing, which the client
  // takes for a drop instead of passing it on.
  for (const Gbk& body : {"A|2|0"_gbk, "A|3|0"_gbk, "A|4|-1|text|原密码不符"_gbk, FillPush(41),
                          FillPush(41), FillPush(43)}) {
    broker_.Say(body);
  }
  EXPECT_EQ(Replies(), "14; 14; 14! 原密码不符; 22; 2 -1");

  const int id = Reconnect();
  // The request names 41 as the last push received, so the broker repeats from there.
  EXPECT_EQ(resume_, "R|5|resume|8801|second|20260302|s1|41|1|7");
  // The repeated 41 is ignored, and 42 and 43 come through before the resumption is reported.
  for (int number : {41, 42, 43}) broker_.Say(FillPush(number));
  broker_.Say(FormatGbk("A|%i|0|session|8801|张三|20260302|1|8|s1|43|0", id));
  EXPECT_EQ(Replies(), "22; 22; 2 1");

  broker_.HangUp();
  // The extra 1 at the end makes the reply "2 2" instead of "2 1".
  broker_.Say(FormatGbk("A|%i|0|session|8801|张三|20260302|1|9|s1|43|0|1", Reconnect()));
  EXPECT_EQ(Replies(), "2 -1; 2 2");
  EXPECT_EQ(resume_, "R|6|resume|8801|second|20260302|s1|43|1|8");
}

// Ignored as old ones, its first pushes would leave an order out of the book.
TEST_F(GatewayConnection, PushesThatBeginAgainAreADrop) {
  broker_.LogIn();
  // The login left the count at 40, so 41 would be the next.
  broker_.Say(FillPush(1));
  EXPECT_EQ(Replies(), "2 -1");
}

TEST_F(GatewayConnection, ARefusedOrForeignResumptionEndsTheTrying) {
  // After the refused password come another trading day, another stream name, and a last number of
  // 41 although the client has seen no push after 40.
  const std::pair<const char*, const char*> cases[] = {
      {"-1|text|密码错误", "密码错误"},
      {"0|session|8801|张三|20260303|1|8|s1|40|0", "交易日已切换，请重新登录。"},
      {"0|session|8801|张三|20260302|1|8|s2|40|0", "无法取回断线期间的回报，请重新登录。"},
      {"0|session|8801|张三|20260302|1|8|s1|41|0", "无法取回断线期间的回报，请重新登录。"},
  };
  for (const auto& [answer, text] : cases) {
    broker_.LogIn();
    broker_.HangUp();
    broker_.Say(FormatGbk("A|%i|%s", Reconnect(), answer));
    // Longer than the longest pause between calls, 10 seconds, so a further try would have shown.
    broker_.Pass(11s);
    EXPECT_EQ(Replies(), std::string("2 -1; 9! ") + text);
    EXPECT_FALSE(broker_.called());
  }
}

TEST_F(GatewayConnection, NeitherAPushInsideAListNorAnUnreadableOneGetsThrough) {
  broker_.LogIn();
  client_.TradeQueryPositions({});
  broker_.Say("A|2|1|position|rb2605|2|1|2|1|1");
  // The list for request 2 is still open, so this push breaks the order of messages: the link is
  // dropped and the waiting query fails.
  broker_.Say(FillPush(41));
  EXPECT_EQ(Replies(), "2 -1; 11! 与服务器的连接已断开。");

  Reconnect();
  // The volume is -1. Here the failure ends the login instead of leading to another try.
  broker_.Say("P|41|fill|1|1|rb2605||0|0|1|3500|-1|0|0|");
  EXPECT_EQ(Replies(), "9! 交易服务器的应答无法识别。");
}

TEST_F(GatewayConnection, TheLogMovesToTheTradingDayAndHoldsNoSecret) {
  broker_.LogIn();
  broker_.while_waiting = [&] { broker_.Say("A|2|0|accepted|5"); };
  ASSERT_TRUE(broker_.Place(Rebar(3500.00000004)).ok());
  broker_.Say("P|41|token|0001|8801|3|opensesame");

  const auto log_of = [](int32_t day) { return ReadText(TradeLogPath("8801", day)).ToQString(); };
  // The trading day is known only from the login's answer, so the request itself stands in the
  // file of the calendar day, with account password masked.
  EXPECT_TRUE(log_of(20260301).contains(" 3042 R|1|login|8801|***|***\r\n"));
  // The time is the same on each line and is cut out. The price is sent as 3500, while the log
  // also keeps the original with ten decimals.
  EXPECT_EQ(log_of(20260302).remove("2026-03-01 21:00:00.000 "),
            "3042 R|2|insert|1|SHFE|rb2605|0|0|1|2|3500|2\r\n3052 0|原始价格|3500.0000000400\r\n"
            "3043 A|2|0|accepted|5\r\n3043 P|41|token|0001|8801|3|***\r\n");
}

}  // namespace
}  // namespace vexa
