#include "sim/broker/link/broker_connection.h"

#include <gmock/gmock.h>

#include "support/platform/temp_home.h"
#include "support/sim/test_simulator.h"
#include "tradegw/wire/codec.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kBuyWireRod[] = "R|2|insert|1|SHFE|wr2605|0|0|1|2|3300|3";
constexpr char kCancelWireRod[] = "R|3|cancel|SHFE|wr2605|1|1|1|X1001";

// A terminal that speaks in bodies. Of an order it hears the lots filled and both statuses.
class BodyTerminal {
 public:
  explicit BodyTerminal(SimBroker& broker) : connection(broker) {
    connection.Receive(ByteView(gateway::kTerminalGreeting));
  }

  QStringList Say(const Gbk& body) {
    Bytes frame;
    AppendRecord(frame, static_cast<uint32_t>(body.size()));
    frame.push_back(0);
    Append(frame, ByteView(body));
    connection.Receive(frame);
    return Hear();
  }

  QStringList Hear() {
    QStringList bodies;
    reader_.Feed(connection.TakeOutput());
    while (const auto packet = reader_.Next()) {
      const QString body = Encode(*packet).ToQString();
      const QString item = body.section('|', 2, 2);
      bodies << (item == "order"  ? body.section('|', 0, 2) + '|' + body.section('|', 16, 18)
                 : item == "fill" ? body.section('|', 0, 2)
                                  : body);
    }
    return bodies;
  }

  BrokerConnection connection;

 private:
  gateway::FrameReader reader_{gateway::kBrokerGreeting};
};

class BrokerConnectionTest : public testing::Test {
 protected:
  BrokerConnectionTest() {
    EXPECT_THAT(terminal_.Say("R|1|login|8801|secret|"),
                ElementsAre("A|1|0|session|8801|模拟客户|20260311|1|1|1001.1|0|0|0|"));
  }

  TempHome home_;
  FakeClock clock_{TestStartTime()};
  SimWorld world_{1, TestStartTime(), 0};
  SimBroker broker_{world_, 1001};
  BodyTerminal terminal_{broker_};
};

TEST_F(BrokerConnectionTest, RefusesWhatItMustNotDo) {
  terminal_.Say(kBuyWireRod);
  EXPECT_THAT(terminal_.Say(kBuyWireRod), ElementsAre("A|2|-1|text|重复的委托引用"));
  EXPECT_THAT(terminal_.Say("R|3|password|1|CNY|secret|other"), ElementsAre("A|3|0"));
  EXPECT_THAT(terminal_.Say("R|4|password|0||other|x"), ElementsAre("A|4|-1|text|原密码错误"));
  EXPECT_THAT(terminal_.Say("R|5|password|0||secret|fresh"), ElementsAre("A|5|0"));
  EXPECT_THAT(terminal_.Say("R|6|insert|2|SHFE"), ElementsAre("A|6|-1|text|请求格式有误"));

  const std::pair<const char*, const char*> of_a_stranger[] = {
      {"funds", "尚未登录"},
      {"login|8801|secret|", "客户号或密码错误"},
      {"resume|8801|secret|20260311|1001.1|0", "客户号或密码错误"},
      {"resume|8802|fresh|20260311|1001.1|0", "客户号或密码错误"},
      {"resume|8801|fresh|20260310|1001.1|0", "交易日已切换，请重新登录"},
      {"resume|8801|fresh|20260311|7.1|0", "无法续传交易数据，请重新登录"},
      {"resume|8801|fresh|20260311|1001.1|3", "无法续传交易数据，请重新登录"},
  };
  BodyTerminal stranger(broker_);
  for (const auto& [request, reason] : of_a_stranger) {
    EXPECT_THAT(stranger.Say("R|1|"_gbk + Gbk(request)),
                ElementsAre(QString("A|1|-1|text|") + reason));
  }
  stranger.Say("R|2|login|8802|any|");
  EXPECT_THAT(stranger.Say(kCancelWireRod), ElementsAre("A|3|-1|text|找不到该委托"));
  broker_.desk().Fill(1001);
  EXPECT_THAT(stranger.Hear(), IsEmpty());
}

TEST_F(BrokerConnectionTest, WhatAnExchangeListsOnANewDayIsTradedFromTheNextLogin) {
  world_.JumpTo(world_.SameTimeNextDay(), Prices::kStandStill);
  BodyTerminal next(broker_);
  next.Say("R|1|login|8801|secret|");
  next.Say("R|2|instruments");
  EXPECT_THAT(next.Say("R|3|insert|1|DCE|a2606|0|0|1|2|1|3"),
              ElementsAre("A|3|-1|text|价格超出涨跌停板"));
}

TEST_F(BrokerConnectionTest, AResumptionGetsTheLaterPushesAndThenItsAnswer) {
  terminal_.Say(kBuyWireRod);
  broker_.links().CutAfter(10);
  broker_.desk().Fill(1001, 1);
  EXPECT_EQ(terminal_.connection.TakeOutput().size(), 10u);
  EXPECT_TRUE(terminal_.connection.closed());
  EXPECT_THAT(BodyTerminal(broker_).Say("R|1|resume|8801|secret|20260311|1001.1|2"),
              ElementsAre("P|3|order|1|3|1", "P|4|fill",
                          "A|1|0|session|8801|模拟客户|20260311|1|2|1001.1|4|0|0|"));
}

TEST_F(BrokerConnectionTest, EachMishapOfAnOrderDoesWhatItSays) {
  using enum BrokerMishap;
  const struct {
    BrokerMishap mishap;
    QStringList heard;
    size_t working;
    bool closed = false;
  } cases[] = {
      {kRefuse, {"A|2|-1|text|不行"}, 0},
      {kTooFrequent, {"A|2|-3|text|请求过于频繁"}, 0},
      {kIgnore, {}, 0},
      {kDropBefore, {}, 0, true},
      {kDropAfter, {}, 1, true},
      {kRefuseAfterNumber, {"A|2|0|accepted|1002", "P|1|order|0|4|5", "P|2|rejected|1002|不行"}, 0},
      {kWithholdExchangeId, {"A|2|0|accepted|1003", "P|1|order|0|0|3"}, 1},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(CodeOf(test.mishap));
    const Gbk account(QString::number(CodeOf(test.mishap)));
    BodyTerminal terminal(broker_);
    terminal.Say("R|1|login|" + account + "|secret|");
    broker_.faults().Add<gateway::InsertOrder>({test.mishap, "不行"});
    EXPECT_EQ(terminal.Say(kBuyWireRod), test.heard);
    EXPECT_EQ(broker_.Account(account).working.size(), test.working);
    EXPECT_EQ(terminal.connection.closed(), test.closed);
  }
}

TEST_F(BrokerConnectionTest, AnswersLateFillsAgainstACancelAndRepeatsItself) {
  broker_.faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  EXPECT_THAT(terminal_.Say(kBuyWireRod), IsEmpty());
  clock_.Advance(5s);
  terminal_.connection.Tick();
  broker_.links().ReleaseAnswers();
  EXPECT_THAT(terminal_.Hear(),
              ElementsAre("H", "A|2|0|accepted|1001", "P|1|order|0|0|3", "P|2|order|0|3|3"));
  EXPECT_FALSE(broker_.desk().PushStale(1001)) << "no terminal could tell it from news";

  broker_.faults().Add<gateway::CancelOrder>({.mishap = BrokerMishap::kFillFirst, .lots = 2});
  EXPECT_THAT(terminal_.Say(kCancelWireRod),
              ElementsAre("P|3|order|2|3|1", "P|4|fill", "P|5|order|2|3|5", "A|3|0"));

  broker_.links().SetStalled(true);
  broker_.desk().PushStale(1001);
  broker_.desk().RepeatPush(1001);
  EXPECT_THAT(terminal_.Hear(), IsEmpty());
  broker_.links().SetStalled(false);
  EXPECT_THAT(terminal_.Hear(), ElementsAre("P|6|order|2|3|1", "P|7|order|2|3|5", "P|8|fill"));

  clock_.Advance(15s);
  terminal_.connection.Tick();
  EXPECT_TRUE(terminal_.connection.closed());
}

}  // namespace
}  // namespace vexa
