// What comes unasked leaves the order entry, open lists and the pointer alone.
#include <QPlainTextEdit>

#include "dialogs/alarms/fired_alarms_window.h"
#include "journey/trade_window/trade_window_journey.h"
#include "platform/gui/notice_window.h"
#include "shell/alarms/frame_alarms.h"
#include "support/gui/polite_desktop.h"
#include "support/sim/stored_quotes.h"

namespace vexa {
namespace {

class UnaskedJourney : public TradeWindowJourney {
 protected:
  void SetUp() override {
    PresetTradeSetting("Script", "SimpleUI", "0");
    HoldRebar(2);
    StartTrading();
    ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3200));
  }

  bool IsTold(const QString& text) {
    return notices_.findChild<QPlainTextEdit*>()->toPlainText().contains(text) ||
           std::ranges::any_of(notices_.findChildren<QLabel*>(),
                               [&](QLabel* label) { return label->text().contains(text); });
  }

  const PoliteDesktop desktop_;
  const NoticeWindow notices_;
};

TEST_F(UnaskedJourney, WhatIsTypedInTheOrderEntryGoesOn) {
  const auto reach_stop = [this](int lots, double price) {
    SetPositionStops(AccountOf(terminal_), {GbkView("rb2605")},
                     {{.volume = lots, .stop_price = price}});
    ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", price));
  };
  const std::pair<const char*, std::function<void()>> events[] = {
      {"委托（rb2605 买开4手）没有成功：\n保证金不足",  // From another terminal.
       [this] {
         AtBroker([](SimBroker& broker) {
           const PlacedOrder placed = broker.desk().Accept(broker.Account(kTraderAccount),
                                                           {.exchange_id = GbkView("SHFE"),
                                                            .instrument_id = GbkView("rb2605"),
                                                            .price = 3100,
                                                            .volume = 4},
                                                           {});
           broker.desk().Reject(placed.number, "保证金不足");
         });
       }},
      {"合约不存在",  // To a press of a while ago.
       [this] {
         AtBroker([](SimBroker& broker) {
           broker.faults().Add<gateway::InsertCondition>({BrokerMishap::kAnswerLate});
         });
         AccountOf(terminal_).orders().InsertServerCondition(
             {{.instrument_id = GbkView("rb2605"), .price = 3200, .volume = 1}});
         EXPECT_TRUE(WaitUntil([this] {
           return AtBroker([](SimBroker& broker) {
             return !broker.Requests<gateway::InsertCondition>().empty();
           });
         }));
         const FakeClock later(UtcNow(), TickCount() + 2000);
         AtBroker([](SimBroker& broker) { broker.links().ReleaseAnswers(); });
         EXPECT_TRUE(WaitUntil([&] { return IsTold("合约不存在"); }));
       }},
      {"超出涨跌停",
       [&] {
         AtBroker([](SimBroker& broker) {
           broker.faults().Add<gateway::InsertOrder>(
               {BrokerMishap::kRefuseAfterNumber, "超出涨跌停"});
         });
         reach_stop(1, 3195);
       }},
      {"已有平仓挂单", [&] { reach_stop(2, 3185); }},
      {"追加保证金",
       [this] {
         AtBroker([](SimBroker& broker) { broker.PushToAll(gateway::Text{"追加保证金"}); });
       }},
      {"今晚没有夜盘", [this] { terminal_.simulator().SendServerText("今晚没有夜盘。"); }},
      {"客户端必须立刻重启", [this] { terminal_.simulator().DemandRestart(); }},
  };
  AtBroker([](SimBroker& broker) { broker.desk().SetMatching(false); });
  ASSERT_TRUE(AccountOf(terminal_).orders().SendOrder({.instrument_id = GbkView("rb2605"),
                                                       .direction = TradeDirection::kSell,
                                                       .offset = OffsetFlag::kClose,
                                                       .price = OrderPrice::Limit(3300),
                                                       .volume = 1}));
  auto& volume = Shown<QLineEdit>(terminal_, "XPEdit1");
  for (const auto& [text, happen] : events) {
    Click(volume);
    PressKey(Qt::Key_A, Qt::ControlModifier);
    TypeText("1");
    happen();
    EXPECT_TRUE(WaitUntil([&] { return IsTold(text); })) << text;
    DrainEvents();
    TypeText("5");
    PressKey(Qt::Key_Return);
    EXPECT_EQ(volume.text(), "15") << text;
  }
  EXPECT_THAT(terminal_.prompts().TakeTexts(), testing::IsEmpty());

  AtBroker([](SimBroker& broker) {
    broker.faults().Add<gateway::InsertOrder>({BrokerMishap::kRefuseAfterNumber, "超出限仓"});
  });
  ASSERT_TRUE(AccountOf(terminal_).orders().SendOrder(
      {.instrument_id = GbkView("rb2605"), .price = OrderPrice::Limit(3100), .volume = 1}));
  EXPECT_TRUE(WaitUntil([&] { return !terminal_.prompts().shown().empty(); }));
  EXPECT_THAT(terminal_.prompts().TakeTexts(),
              testing::ElementsAre("委托（rb2605 买开1手）没有成功：\r\n超出限仓"))
      << "he has just sent it, whatever became of the stops";
  EXPECT_TRUE(terminal_.frame().isVisible());
}

TEST_F(UnaskedJourney, WhatHappensBehindTheLockIsToldOnceAndStandsWhenTheNextDayHasBegun) {
  const auto add = [this](double trigger) {
    AccountOf(terminal_).conditions().Add({.instrument_id = GbkView("rb2605"),
                                           .offset = OffsetFlag::kClose,
                                           .confirmations = 1,
                                           .price_mode = TaskPriceKind::kMarket,
                                           .volume = 1,
                                           .trigger_price = trigger});
  };
  const auto reach = [this](double trigger) {
    EXPECT_TRUE(TradeAndWait(terminal_, "rb2605", trigger));
    EXPECT_TRUE(TradeAndWait(terminal_, "rb2605", trigger + 1));
  };
  add(3210);
  reach(3210);
  EXPECT_TRUE(TasksComeUp());
  EXPECT_FALSE(IsTold("没有可平的持仓")) << "he sees it there";
  session().Lock();
  EXPECT_TRUE(IsTold("没有可平的持仓")) << "he may have been away";
  ASSERT_TRUE(session().Unlock(kTraderPassword));
  ClickOn("XPButton19");

  add(3220);
  SetPositionStops(AccountOf(terminal_), {GbkView("rb2605")},
                   {{.volume = 2, .take_profit_price = 3220}});
  session().Lock();
  reach(3220);
  EXPECT_TRUE(WaitUntil([this] { return IsTold("3220"); }));
  EXPECT_TRUE(WaitUntil([this] { return AccountOf(terminal_).book().positions().empty(); }));
  terminal_.simulator().RollDay();
  EXPECT_TRUE(WaitUntil([this] { return IsTold("止损止盈已触发，2手已平仓"); }));
  EXPECT_EQ(notices_.findChild<QPlainTextEdit*>()->toPlainText().count("3220"), 1);
}

TEST_F(UnaskedJourney, AConditionThatIsRefusedBehindTheLockIsToldOfAtOnceAndOnce) {
  AtBroker([](SimBroker& broker) {
    broker.faults().Add<gateway::InsertOrder>({BrokerMishap::kRefuse, "资金不足", 99});
  });
  AccountOf(terminal_).conditions().Add({.instrument_id = GbkView("rb2605"),
                                         .confirmations = 1,
                                         .price_mode = TaskPriceKind::kMarket,
                                         .volume = 500,
                                         .trigger_price = 3210});
  session().Lock();
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3210));
  EXPECT_TRUE(WaitUntil([this] { return IsTold("资金不足"); }));
  const FakeClock later(UtcNow(), TickCount() + 121'000);
  const OrderTaskRunner& tasks = AccountOf(terminal_).tasks();
  EXPECT_TRUE(WaitUntil([&] { return tasks.failure_count() == 1; }));
  EXPECT_FALSE(IsTold("没有完成"));
  ASSERT_TRUE(session().Unlock(kTraderPassword));
  EXPECT_TRUE(TasksComeUp());
}

// An alarm's window would close the list, and the click would fall on the order button below it.
TEST_F(UnaskedJourney, AnOpenListStaysOpenAndNoOrderButtonIsCovered) {
  AlarmData alarm = AlarmData::On(StoredStock(sim_stock::kRebar));
  alarm.limits[kUpperPrice] = 1;
  ASSERT_TRUE(terminal_.frame().alarms().desk().engine().AddAlarm(alarm));
  auto& contract = Shown<QComboBox>(terminal_, "ComboBox1");
  Click(contract, QPoint(contract.width() - 5, contract.height() / 2));
  QWidget* list = QApplication::activePopupWidget();
  ASSERT_NE(list, nullptr);

  const auto fired = [] {
    const auto windows = QApplication::topLevelWidgets();
    const auto found = std::ranges::find_if(windows, [](QWidget* window) {
      return window->isVisible() && qobject_cast<TAlarmWin*>(window);
    });
    return found == windows.end() ? nullptr : *found;
  };
  ASSERT_TRUE(TradeAndWait(terminal_, "rb2605", 3210));
  EXPECT_FALSE(WaitUntil([&] { return fired() != nullptr; }, std::chrono::milliseconds(300)));
  EXPECT_EQ(QApplication::activePopupWidget(), list);

  PressKey(Qt::Key_Escape);
  ASSERT_TRUE(WaitUntil([&] { return fired() != nullptr; }));
  const QWidget& entry = TradeWindowOf(terminal_);
  EXPECT_FALSE(fired()->geometry().intersects({entry.mapToGlobal(QPoint()), entry.size()}));
}

}  // namespace
}  // namespace vexa
