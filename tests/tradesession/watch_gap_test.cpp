// Stops and conditions that nobody watches.
#include <gmock/gmock.h>

#include "support/tradesession/trade_rig.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// What a user who was away finds, as a notice takes the place of an earlier one on its subject.
struct Unread : TradeObserver {
  void OnNotice(const TradeNotice& notice) override {
    texts[notice.subject] = notice.prompt.text.toStdString();
  }
  std::map<QString, std::string> texts;
};

// From 09:35:00 on.
class WatchGaps : public testing::Test {
 protected:
  void SetUp() override {
    rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 5, .open_price = 3000});
    ASSERT_TRUE(rig_.LogIn());
    rig_.Trade("rb2605", 3200);
    rig_.SetStops("rb2605", PositionDirection::kLong, {{.volume = 5, .stop_price = 3100}});
    rig_.PassSeconds(1);
  }
  void BreakFor(int seconds) {
    rig_.broker().links().SetReachable(false);
    rig_.PassSeconds(seconds);
    rig_.broker().links().SetReachable(true);
  }
  std::vector<std::string> Notices() {
    std::vector<std::string> notices;
    for (const QString& text : rig_.events().TakeNotices()) notices.push_back(text.toStdString());
    return notices;
  }

  TradeRig rig_;
};

TEST_F(WatchGaps, ALostLinkIsToldAfterHalfAMinuteAndAgainWhenItIsBack) {
  BreakFor(20);
  rig_.PassSeconds(11);
  EXPECT_THAT(Notices(), IsEmpty());
  rig_.PassSeconds(600);
  BreakFor(40);
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("起，以下合约的止损止盈和本地条件单没有监控")));
  rig_.PassSeconds(11);
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("现已恢复：rb2605")));
  rig_.PassSeconds(60);
  BreakFor(40);
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("没有监控，不会触发：rb2605")));
  rig_.PassSeconds(11);
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("之间多次中断")));
}

TEST_F(WatchGaps, WhoWasAwayFindsAllBreaks) {
  Unread unread;
  rig_.session().AddObserver(unread);
  const auto expect = [&](const std::vector<std::string>& expected) {
    std::string all;
    for (const auto& [subject, text] : unread.texts) all += text;
    for (const std::string& part : expected) EXPECT_THAT(all, HasSubstr(part));
    EXPECT_EQ(unread.texts.size(), expected.size());
  };
  BreakFor(40);
  rig_.PassSeconds(660);
  expect({"从 09:35:01 到 09:35:4"});
  BreakFor(40);
  rig_.PassSeconds(60);
  expect({"从 09:35:01 到 09:35:4", "从 09:46:41 到 09:47:2"});
  BreakFor(40);
  expect({"从 09:35:01 到 09:35:4", "从 09:46:41 起多次中断"});
  rig_.session().RemoveObserver(unread);
}

TEST_F(WatchGaps, ASessionThatTheBrokerHasEndedLeavesThemUnwatchedUntilTheNextLogin) {
  rig_.broker().ForgetPushes();
  rig_.PassSeconds(40);
  ASSERT_TRUE(rig_.events().failure);
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("没有监控，不会触发：rb2605")));
  ASSERT_TRUE(rig_.LogIn());
  rig_.PassSeconds(1);
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("现已恢复")));

  rig_.session().Close();
  rig_.PassSeconds(40);
  EXPECT_THAT(Notices(), IsEmpty()) << "the user has logged out";
}

TEST_F(WatchGaps, WhatHasExpiredOrWasClosedMeanwhileIsNotNamedAsWatchedAgain) {
  rig_.Trade("m2605", 3000);
  rig_.Order("m2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  rig_.SetStops("m2605", PositionDirection::kLong, {{.volume = 1, .stop_price = 2900}});
  rig_.SetStops("rb2605", PositionDirection::kLong,
                {{.volume = 5, .stop_price = 3100, .expiry_day = rig_.account().trading_day()}});
  rig_.PassSeconds(1);
  const auto lose_session = [this] {
    rig_.broker().ForgetPushes();
    rig_.PassSeconds(40);
  };
  lose_session();
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("不会触发：m2605、rb2605")));
  rig_.model().RollDay();
  ASSERT_TRUE(rig_.LogIn());
  rig_.PassSeconds(1);
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("现已过期"), HasSubstr("现已恢复：m2605  ")));

  lose_session();
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("不会触发：m2605  ")));
  rig_.broker().Account(kTraderAccount).ledger = {};
  ASSERT_TRUE(rig_.LogIn());
  rig_.PassSeconds(1);
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("其止损止盈已删除"),
                                     HasSubstr("，止损止盈和本地条件单没有监控，现已恢复。")));
}

TEST_F(WatchGaps, WhatFiresOnlyAfterABreakIsNamedFirst) {
  const auto fall = [this] { rig_.Quote("rb2605", 3050); };
  const std::pair<std::function<void()>, std::function<void()>> breaks[] = {
      {[&] { rig_.broker().links().SetReachable(false); },
       [&] {
         fall();
         rig_.broker().links().SetReachable(true);
         rig_.PassSeconds(11);
       }},
      {[&] { rig_.session().SetQuoteLink(false); },
       [&] {
         rig_.session().SetQuoteLink(true);
         rig_.PassSeconds(2);
         fall();
       }},
      {[&] { rig_.broker().ForgetPushes(); },
       [&] {
         fall();
         ASSERT_TRUE(rig_.LogIn());
       }},
  };
  rig_.Trade("m2605", 3000);
  rig_.Order("m2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  rig_.SetStops("m2605", PositionDirection::kLong, {{.volume = 1, .stop_price = 2900}});
  for (const auto& [lose, regain] : breaks) {
    rig_.Trade("rb2605", 3200);
    rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
    rig_.SetStops("rb2605", PositionDirection::kLong, {{.volume = 1, .stop_price = 3100}});
    rig_.PassSeconds(601);
    Notices();
    lose();
    rig_.PassSeconds(40);
    regain();
    rig_.PassSeconds(1);
    const std::string latest = Notices().back();
    EXPECT_THAT(latest, testing::StartsWith("监控恢复后才触发，请核对成交：rb2605\r\n"));
    EXPECT_THAT(latest, testing::EndsWith("现已恢复：m2605  "));
  }
}

TEST_F(WatchGaps, AnotherAccountsLoginDoesNotSayThatTheyAreWatchedAgain) {
  rig_.broker().ForgetPushes();
  rig_.PassSeconds(40);
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("没有监控，不会触发：rb2605")));
  ASSERT_TRUE(rig_.LogIn(TradeStage::kTrading, "8802"));
  rig_.PassSeconds(2);
  EXPECT_THAT(Notices(), IsEmpty());
}

TEST_F(WatchGaps, ABreakCountsOnlyWhileTheContractTrades) {
  rig_.clock().SetNow(FromCalendar({2026, 3, 11, 16, 0, 0}, kChinaZone));
  rig_.PassSeconds(1);
  EXPECT_THAT(Notices(), ElementsAre(HasSubstr("从 09:35:01 到 16:00:0"))) << "the machine slept";
  BreakFor(60);
  rig_.PassSeconds(11);
  EXPECT_THAT(Notices(), IsEmpty());
}

}  // namespace
}  // namespace vexa
