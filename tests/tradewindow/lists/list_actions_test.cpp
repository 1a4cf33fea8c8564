// What the lists' buttons, menus, clicks and editors send.
#include <gmock/gmock.h>

#include <QHeaderView>
#include <QLineEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QTest>

#include "platform/os/format.h"
#include "support/gui/modal_script.h"
#include "support/platform/scripted_prompts.h"
#include "support/tradewindow/list_rig.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr char kFrozen[] = "现有的平仓委托还未成交，持仓被冻结，不可平仓。";

class ListUse : public testing::Test, protected ListRig {
 protected:
  void SetUp() override {
    broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 5, .open_price = 3150});
    ASSERT_TRUE(LogIn());
    Trade("rb2605", 3200);
  }

  int Rest(int volume = 5, double price = 3190) {
    const int number = Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, volume, price);
    broker().requests().clear();
    return number;
  }
  void Set(TradeSettingField field, bool on) { ASSERT_TRUE(account().ChangeSetting(field, on)); }
  // Since the last call.
  QStringList Sent() {
    Settle();
    QStringList lines;
    for (const gateway::Operation& request : std::exchange(broker().requests(), {})) {
      if (const auto* insert = std::get_if<gateway::InsertOrder>(&request)) {
        const OrderRequest& order = insert->order;
        lines.append(Format(
            "%s %s %i at %g", order.direction == TradeDirection::kBuy ? "buy" : "sell",
            order.offset == OffsetFlag::kOpen ? "open" : "close", order.volume, order.price));
      } else if (std::holds_alternative<gateway::CancelOrder>(request)) {
        lines.append("cancel");
      }
    }
    return lines;
  }
  // As the order entry tells the lists.
  void Choose(const Gbk& code) { window().lists().RevealPositionRows(code); }
  QStringList Selected() {
    const QStringList listed = ListedRows(positions(), {"合约"});
    QStringList selected;
    for (const int row : positions().SelectedRows()) selected.append(listed[row]);
    return selected;
  }
  // On both clocks, so that the click may go on with a series.
  void ClickAfter(int ms, QWidget& button, Spot at = {}) {
    clock().Advance(std::chrono::milliseconds(ms));
    QTest::lastMouseTimestamp += ms - QTest::mouseDoubleClickInterval;
    Click(button, at);
  }
  QString Note() {
    const auto* note = window().window()->findChild<EToolTip*>("PressNote");
    return note ? note->lines().join(u' ') : QString();
  }
  // In a month that trades little, until the quick actions are done. None takes so long that the
  // page of the tasks comes.
  void TradeBitByBit(const std::function<void()>& meanwhile = [] {}) {
    Set(&TradeSettings::time_out, 1);
    Settle();
    while (true) {
      const int number = broker().next_order_number() - 1;
      broker().desk().Fill(number, 3);
      broker().desk().Cancel(number, "市价单未成交部分已撤销");
      Settle();
      if (account().tasks().task_count() == 0) return;
      meanwhile();
      PassSeconds(1);
    }
  }
  void ClickSide(const char* side) {
    ClickCell(positions(), ListedRows(positions(), {"方向"}).indexOf(side));
  }
  bool AsksWhich() { return Note().startsWith("请先选中需要"); }
  TXPEdit& PriceEdit() { return Find<TXPEdit>(window(), "XPEditPrice"); }
  ConditionKey AddCondition(double trigger) {
    return *account().conditions().Add({.instrument_id = GbkView("rb2605"),
                                        .confirmations = 1,
                                        .price_mode = TaskPriceKind::kMarket,
                                        .volume = 1,
                                        .trigger_price = trigger});
  }

  ScriptedPrompts prompts_;
};

TEST_F(ListUse, CancellingTellsOnceOfTheOrdersThatWereNotWorking) {
  Rest();
  broker().desk().Cancel(Rest());
  Rest();
  ShowPage(TradePage::kOrders);
  ClickButton("XPButton1");
  EXPECT_EQ(Note(), "请先选择需要撤单的委托。");
  ClickRows(orders(), {0, 1, 2});
  ClickButton("XPButton1");
  EXPECT_THAT(Sent(), ElementsAre("cancel", "cancel"));
  EXPECT_EQ(Note(), "部分委托撤单失败，委托号为空或处于不可撤状态。");
  ClickButton("XPButton1");
  EXPECT_EQ(Note(), "撤单失败，委托号为空或处于不可撤状态。");
}

TEST_F(ListUse, AnOrderOutOfSightIsCancelledByTheSecondPress) {
  ShowPage(TradePage::kOrders);
  auto& button = Find<QWidget>(Find<QWidget>(window(), "Panel4"), "XPButton1");
  const auto push = [this](int orders) {
    for (int i = 0; i < orders; ++i) Rest(1);
    DrainEvents();
  };
  constexpr int kMoreThanShow = 15;
  const int selected = Rest(2);
  ClickCell(orders(), 0);
  push(kMoreThanShow);
  ClickButton("XPButton1");
  EXPECT_THAT(Sent(), IsEmpty());
  EXPECT_FALSE(Note().isEmpty());
  EXPECT_TRUE(orders().IsInSight(orders().SelectedRows().front()));
  ClickAfter(200, button);
  EXPECT_THAT(Sent(), IsEmpty()) << "he has not seen it yet";
  push(kMoreThanShow);
  ClickAfter(100, button);
  EXPECT_THAT(Sent(), ElementsAre("cancel"));
  EXPECT_FALSE(IsOrderWorking(*book().FindOrder(selected)));

  Rest(2);
  ClickCell(orders(), 0);
  DrainEvents();
  clock().Advance(TimeToSee::kLength);
  push(kMoreThanShow);
  ClickAfter(100, button);
  EXPECT_THAT(Sent(), ElementsAre("cancel")) << "he saw it when he took aim";
}

TEST_F(ListUse, APositionOutOfSightIsClosedByTheSecondPressUnlessItsContractIsTraded) {
  auto& button = Find<QWidget>(window(), "XPButton22");
  positions().setFixedHeight(50);
  for (const char* shown : {"cu2604", "IF2603"}) {
    Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
    for (const char* code : {"rb2605", "cu2604"}) Choose(code);
    ClickCell(positions(), positions().SelectedRows().front());
    Choose(shown);
    positions().verticalScrollBar()->setValue(positions().SelectedRows().front() == 0 ? 1 : 0);
    ASSERT_FALSE(positions().IsInSight(positions().SelectedRows().front()));
    Sent();
    const bool is_traded = shown == std::string_view("cu2604");
    ClickAfter(5000, button);
    EXPECT_EQ(Sent().size(), is_traded ? 1 : 0);
    if (is_traded) continue;
    EXPECT_FALSE(Note().isEmpty());
    positions().verticalScrollBar()->setValue(1);
    ClickAfter(400, button);
    EXPECT_THAT(Sent(), ElementsAre("sell close 1 at 0"));
  }
}

// As the page does that unlocks trading.
TEST_F(ListUse, AnImpatientClickPressesNothingThatTheLastOneHasUncovered) {
  Rest();
  for (const char* name : {"XPButton3", "XPButton22"}) {
    auto& button = Find<QWidget>(Find<QWidget>(window(), "Panel4"), name);
    QPushButton cover("解锁", &window());
    cover.setGeometry({button.mapTo(&window(), QPoint()), button.size()});
    cover.show();
    QObject::connect(&cover, &QPushButton::clicked, &cover, &QWidget::hide);
    ClickAfter(5000, cover);
    for (const int ms : {600, 300}) {
      ClickAfter(ms, button);
      EXPECT_THAT(Sent(), IsEmpty()) << name << " after " << ms;
      EXPECT_FALSE(Note().isEmpty());
    }
    ClickAfter(1100, button);
    EXPECT_EQ(Sent().size(), 1) << name;
  }
}

TEST_F(ListUse, ACancelThatCannotBeSentHasItsBoxOnTheTradePageOnly) {
  Rest();
  session().gateway().TradeLogout();
  ClickButton("XPButton3");
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre(testing::Truly([](const QString& text) {
                return text.startsWith("撤单出错 (");
              })));
  ShowPage(TradePage::kOrders);
  ClickButton("XPButton3");
  EXPECT_THAT(prompts_.TakeTexts(), IsEmpty());
}

TEST_F(ListUse, ADoubleClickCancelsOrPreparesAClose) {
  std::vector<int> prepared;
  QObject::connect(&requests(), &TradeListRequests::PrepareClosingOrder,
                   [&](const ClosingOrder& order) { prepared.push_back(order.volume); });
  Rest(2, 3210);
  Rest();
  ShowPage(TradePage::kOrders);
  DoubleClickSeenRow(orders(), 1);
  Set(&TradeSettings::direct_cancel_order, false);
  DoubleClickSeenRow(orders(), 0);
  EXPECT_THAT(Sent(), IsEmpty());
  prompts_.WillAnswer(Answer::kYes);
  DoubleClickSeenRow(orders(), 0);
  EXPECT_THAT(Sent(), ElementsAre("cancel"));

  ShowPage(TradePage::kPositions);
  DoubleClickSeenRow(positions(), 0);
  EXPECT_THAT(prepared, ElementsAre(2, 7));
  Set(&TradeSettings::fast_close_position, true);
  DoubleClickSeenRow(positions(), 0);
  EXPECT_THAT(Sent(), ElementsAre("sell close 7 at 0"));
}

TEST_F(ListUse, ADoubleClickMissesAnOrderThatCameBetweenItsClicks) {
  Rest();
  QObject::connect(&orders(), &TradeListView::CellClicked, [&] { Rest(); });
  DoubleClickRow(orders(), 0);
  EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(ListUse, ADoubleClickMaySlipOverTheEdgeOfItsRow) {
  Rest();
  const int aimed_at = Rest();
  ShowPage(TradePage::kOrders);
  clock().Advance(TimeToSee::kLength);
  const QPoint edge = orders().visualRect(orders().model()->index(0, 0)).bottomLeft();
  Click(*orders().viewport(), edge);
  ClickAfter(100, *orders().viewport(), edge + QPoint(0, 3));
  EXPECT_THAT(Sent(), ElementsAre("cancel"));
  EXPECT_FALSE(IsOrderWorking(*book().FindOrder(aimed_at)));
}

TEST_F(ListUse, ADoubleClickSparesAnOrderThatHasOnlyJustMovedThere) {
  Rest();
  Rest();
  const int filled = Rest();
  ShowPage(TradePage::kOrders);
  ClickButton("XPPushRadioButton3");
  clock().Advance(TimeToSee::kLength);
  broker().desk().Fill(filled);
  Settle();
  DoubleClickRow(orders(), 1);
  EXPECT_THAT(Sent(), IsEmpty());
  DoubleClickSeenRow(orders(), 1);
  EXPECT_THAT(Sent(), ElementsAre("cancel"));
}

// As the order of a stop does, which is filled at once.
TEST_F(ListUse, ADoubleClickReachesItsOrderWhateverHasComeAndGoneAboveIt) {
  for (int i = 0; i < 3; ++i) Rest();
  ShowPage(TradePage::kOrders);
  ClickButton("XPPushRadioButton3");
  const auto pass = [this](int number) {
    DrainEvents();
    clock().Advance(std::chrono::milliseconds(100));
    broker().desk().Fill(number);
    Settle();
  };
  for (const int ms_later : {0, 250}) {
    DrainEvents();
    clock().Advance(TimeToSee::kLength);
    pass(Rest());
    clock().Advance(std::chrono::milliseconds(ms_later));
    DoubleClickRow(orders(), 0);
    EXPECT_THAT(Sent(), ElementsAre("cancel")) << ms_later;
  }

  clock().Advance(TimeToSee::kLength);
  const int passing = Rest();
  QObject::connect(&orders(), &TradeListView::CellClicked, [&] { pass(passing); });
  DoubleClickRow(orders(), 0);
  EXPECT_THAT(Sent(), ElementsAre("cancel")) << "it has gone between the clicks";
}

TEST_F(ListUse, AClickSelectsTheRecordThatLayThereWhenTheUserTookAim) {
  const auto click_place = [this](int row, const std::function<void()>& change) {
    positions().clearSelection();
    DrainEvents();
    clock().Advance(TimeToSee::kLength);
    const QPoint spot = SpotOfCell(positions(), row);
    change();
    DrainEvents();
    Click(*positions().viewport(), spot);
    return Selected();
  };
  const auto order = [this](TradeDirection way, OffsetFlag offset) {
    return [=, this] { Order("cu2604", way, offset, 1); };
  };
  const auto buy = order(TradeDirection::kBuy, OffsetFlag::kOpen);
  const auto sell = order(TradeDirection::kSell, OffsetFlag::kClose);
  EXPECT_THAT(click_place(0, buy), ElementsAre("rb2605"));
  EXPECT_THAT(click_place(1, sell), ElementsAre("rb2605")) << "nothing lies there any more";
  buy();
  EXPECT_THAT(click_place(0, sell), IsEmpty()) << "it has gone";
  EXPECT_EQ(Note(), "列表已变动，操作未执行");

  buy();
  Order("si2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  const auto close_above_and_below = [&] {
    sell();
    DrainEvents();
    clock().Advance(std::chrono::milliseconds(200));
    Order("si2605", TradeDirection::kSell, OffsetFlag::kClose, 1);
    DrainEvents();
    clock().Advance(std::chrono::milliseconds(150));
  };
  EXPECT_THAT(click_place(0, close_above_and_below), ElementsAre("rb2605")) << "it has stood there";
}

TEST_F(ListUse, AClickIsForTheRecordUnderItWhereverTheListIsScrolled) {
  for (const char* code : {"cu2604", "IF2603", "m2605", "TA605", "si2605"}) {
    Order(code, TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  }
  window().resize(1200, 210);
  DrainEvents();
  const int height = positions().viewport()->height();
  ASSERT_NE(height % TradeListView::kRowHeight, 0);
  QScrollBar& scroll = *positions().verticalScrollBar();
  constexpr int kEnd = 99;
  const auto top_contract = [&] {
    return ListedRows(positions(), {"合约"})[positions().indexAt(QPoint(9, 1)).row()];
  };
  scroll.setValue(kEnd);
  const QString on_top = top_contract();
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 1);
  DrainEvents();
  EXPECT_EQ(top_contract(), on_top) << "one more row moves none";
  EXPECT_EQ(positions().indexAt(QPoint(9, TradeListView::kRowHeight - 1)),
            positions().indexAt(QPoint(9, 1)));
  for (const auto& [from, to] : {std::pair(kEnd, kEnd), {kEnd, 0}, {0, kEnd}}) {
    for (int y = 1; y < height / TradeListView::kRowHeight * TradeListView::kRowHeight; y += 3) {
      scroll.setValue(from);
      DrainEvents();
      clock().Advance(std::chrono::seconds(1));
      const int row = positions().indexAt(QPoint(9, y)).row();
      const QString aimed_at = ListedRows(positions(), {"合约"})[row];
      const bool goes = Held("m2605", PositionDirection::kShort) > 0;
      goes ? Order("m2605", TradeDirection::kBuy, OffsetFlag::kClose, 1)
           : Order("m2605", TradeDirection::kSell, OffsetFlag::kOpen, 1);
      scroll.setValue(to);
      DrainEvents();
      Click(*positions().viewport(), QPoint(9, y));
      EXPECT_THAT(Selected(), ElementsAre(aimed_at))
          << y << " of " << height << ", " << from << " to " << to;
    }
  }
}

TEST_F(ListUse, AButtonThatIsReleasedAboveAListThatHasJustChangedClicksNothing) {
  const QPoint row = positions().visualRect(positions().model()->index(0, 0)).center();
  clock().Advance(TimeToSee::kLength);
  QTest::mousePress(positions().viewport(), Qt::LeftButton, {}, row);
  Order("m2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  testing::MockFunction<void(int, int)> clicked;
  EXPECT_CALL(clicked, Call).Times(0);
  QObject::connect(&positions(), &TradeListView::CellClicked, clicked.AsStdFunction());
  QTest::mouseRelease(positions().viewport(), Qt::LeftButton, {}, {row.x(), -row.y() - 50});
}

// As one is turned, it has gone until its new lots come.
TEST_F(ListUse, AClickIsForNoPositionThatHasOnlyLainThereForAMoment) {
  Choose("rb2605");
  Order("si2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  for (const int seen_again : {100, 200, 290}) {
    clock().Advance(std::chrono::seconds(1));
    const bool is_long = Held("rb2605") > 0;
    const TradeDirection way = is_long ? TradeDirection::kSell : TradeDirection::kBuy;
    for (const auto& [offset, ms] :
         {std::pair(OffsetFlag::kClose, 250), {OffsetFlag::kOpen, seen_again}}) {
      Order("rb2605", way, offset, 5);
      DrainEvents();
      clock().Advance(std::chrono::milliseconds(ms));
    }
    Click(*positions().viewport(), SpotOfCell(positions(), 0));
    EXPECT_THAT(Selected(), ElementsAre("rb2605")) << seen_again;
  }
  Sent();
  ClickButton("XPButton22");
  EXPECT_THAT(Sent(), ElementsAre("buy close 5 at 0"));
}

// They come too quickly for any to be seen in one place.
TEST_F(ListUse, AClickFollowsTheOrdersOfAListThatNeverStandsStill) {
  ShowPage(TradePage::kOrders);
  for (int i = 0; i < 8; ++i) {
    Rest(1);
    DrainEvents();
    clock().Advance(std::chrono::milliseconds(200));
  }
  Click(*orders().viewport(), SpotOfCell(orders(), 1));
  EXPECT_THAT(orders().SelectedRows(), ElementsAre(2)) << "it lay there when he took aim";
}

TEST_F(ListUse, TheClicksOfAQuickSeriesDoNotReachTheOrderThatHasMovedUp) {
  for (int i = 0; i < 3; ++i) Rest();
  ShowPage(TradePage::kOrders);
  ClickButton("XPPushRadioButton3");
  const auto double_click = [this] {
    DoubleClickSeenRow(orders(), 0);
    return Sent();
  };
  EXPECT_THAT(double_click(), ElementsAre("cancel"));
  QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
  EXPECT_THAT(double_click(), IsEmpty()) << "by the third click and the fourth";
  EXPECT_THAT(double_click(), ElementsAre("cancel"));
}

TEST_F(ListUse, QuickActionsTakeALonePositionButAskWhichOfSeveral) {
  const int closing = Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 5, 3210);
  Sent();
  ClickButton("XPButton22");
  prompts_.WillAnswer(Answer::kYes);
  ClickButton("XPButton60");
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre("对所有持仓执行平仓操作，是否确认？  "));
  EXPECT_EQ(Note(), kFrozen);
  ClickButton("XPButton24");
  EXPECT_THAT(Sent(), ElementsAre("sell open 5 at 0"));
  EXPECT_EQ(Note(), "其中 5 手另有平仓委托或止损止盈，成交后锁仓会多出这些手数。");

  broker().desk().Cancel(closing);
  positions().clearSelection();
  ClickButton("XPButton23");
  EXPECT_EQ(Note(), "请先选中需要反手的合约。按住 Ctrl 键可进行多选。");
  EXPECT_THAT(prompts_.TakeTexts(), IsEmpty()) << "a box would take the next contract's code";
  prompts_.WillAnswer(Answer::kYes);
  ClickButton("XPButton60");
  EXPECT_THAT(Sent(), ElementsAre("sell close 5 at 0", "buy close 5 at 0"));
}

TEST_F(ListUse, WhoLocksIsToldOfTheLotsThatAStopMayYetClose) {
  broker().desk().SetMatching(false);
  for (const bool has_fired : {false, true}) {
    SetStops("rb2605", PositionDirection::kLong, {{.volume = 3, .stop_price = 3190}});
    if (has_fired) Quote("rb2605", 3190);
    Settle();
    const PositionKey rebar{GbkView("rb2605")};
    ASSERT_EQ(book().FindPosition(rebar)->stops.entries.empty(), has_fired);
    ClickCell(positions(), 0);
    ClickAfter(1500, Find<QWidget>(window(), "XPButton24"));
    EXPECT_EQ(Note(), "其中 3 手另有平仓委托或止损止盈，成交后锁仓会多出这些手数。") << has_fired;
    std::ignore = account().orders().CancelAllOrders();
    Settle();
  }
}

TEST_F(ListUse, WhoClosesIsNotToldOfALockThatEndsWithThat) {
  Set(&TradeSettings::price_offset, 1);
  broker().desk().SetMatching(false);
  ClickCell(positions(), 0);
  ClickAfter(1500, Find<QWidget>(window(), "XPButton24"));
  Sent();
  ClickAfter(1500, Find<QWidget>(window(), "XPButton22"));
  EXPECT_THAT(Sent(), ElementsAre("cancel", "sell close 5 at 3199"));
  EXPECT_EQ(Note(), "");
}

TEST_F(ListUse, WhoClosesIsToldOfHisOrdersThatMayYetOpen) {
  Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 4, 3100);
  ClickCell(positions(), 0);
  ClickAfter(1500, Find<QWidget>(window(), "XPButton22"));
  EXPECT_EQ(Note(), "另有 4 手的开仓委托还未成交，可能继续开仓。");
  Settle();
  ASSERT_EQ(Held("rb2605"), 0);
  for (const char* name : {"XPButton60", "XPButton22"}) {
    ClickAfter(1500, Find<QWidget>(window(), name));
    EXPECT_EQ(Note(), "按下时没有持仓 另有 4 手的开仓委托还未成交，可能继续开仓。") << name;
  }
}

TEST_F(ListUse, AnOrderSelectsItsPositionAgainAfterAClickBelowTheRows) {
  ClickCell(positions(), 0);
  positions().clearSelection();
  const QStringList rows = ListedRows(positions(), {"合约"});
  Order(Gbk(rows.front()), TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  EXPECT_THAT(Selected(), ElementsAre(rows.front()));
}

TEST_F(ListUse, EnterPressesNoButtonOfTheBarThatWasOnlyClicked) {
  Rest();
  for (const char* name : {"XPButton60", "XPButton3"}) {
    ClickButton(name);
    prompts_.TakeTexts();
    Sent();
    Rest();
    Sent();
    PressKey(Qt::Key_Return);
    EXPECT_THAT(prompts_.TakeTexts(), IsEmpty());
    EXPECT_THAT(Sent(), IsEmpty());
  }
}

TEST_F(ListUse, ACloseTellsOfTheLotsThatARestingOneKeeps) {
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 2, 3210);
  const auto close = [&](const char* name) {
    Sent();
    clock().Advance(std::chrono::seconds(5));
    ClickButton(name);
    EXPECT_THAT(Sent(), ElementsAre("sell close 3 at 0")) << name;
    EXPECT_EQ(Note(), "另有 2 手的平仓委托还未成交，没有重复平仓。") << name;
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
  };
  prompts_.WillAnswer(Answer::kYes);
  for (const char* name : {"XPButton22", "XPButton60"}) close(name);
  Set(&TradeSettings::fast_close_position, true);
  DoubleClickSeenRow(positions(), 0);
  EXPECT_EQ(Note(), "另有 2 手的平仓委托还未成交，没有重复平仓。");
}

TEST_F(ListUse, AButtonWithNothingToActOnSaysSo) {
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 5);
  for (const char* name :
       {"XPButton22", "XPButton23", "XPButton24", "XPButton31", "XPButton60", "XPButton3"}) {
    clock().Advance(std::chrono::seconds(5));
    ClickButton(name);
    EXPECT_EQ(Note(), name == std::string_view("XPButton3") ? "没有可撤的委托" : "按下时没有持仓");
  }
}

TEST_F(ListUse, TheOnlyPositionIsNamedFirstIfTheOrderEntryShowsAnotherContract) {
  const auto sell_elsewhere = [this] {
    const BrokerContract& copper = broker().Contract("cu2604");
    broker().desk().Place(broker().Account(kTraderAccount),
                          {.exchange_id = copper.terms.exchange_id,
                           .instrument_id = copper.terms.instrument_id,
                           .direction = TradeDirection::kSell,
                           .offset = OffsetFlag::kClose,
                           .price = copper.MarkPrice() - 2 * copper.terms.price_tick,
                           .volume = 1});
  };
  const auto run_into_stop = [this] {
    SetStops("cu2604", PositionDirection::kLong, {{.volume = 1, .stop_price = 100'000}});
    Quote("cu2604", 70'000);
  };
  const auto close_both_sides = [this] {
    Order("cu2604", TradeDirection::kSell, OffsetFlag::kOpen, 1);
    Order("cu2604", TradeDirection::kSell, OffsetFlag::kClose, 1);
    Order("cu2604", TradeDirection::kBuy, OffsetFlag::kClose, 1);
  };
  struct Case {
    const char* closed;
    std::function<void()> close;
    int first_press = 4000;
    const char* button = "XPButton22";
    const char* action = "平仓";
  };
  const Case cases[] = {
      {"by the button", [this] { ClickButton("XPButton22"); }},
      {"by its first click", [this] { ClickButton("XPButton22"); }, 700},
      {"elsewhere", sell_elsewhere, 4000, "XPButton23", "反手"},
      {"by a stop", run_into_stop, 60'000, "XPButton24", "锁仓"},
      {"after its other side", close_both_sides},
  };
  for (const auto& [closed, close, first_press, button, action] : cases) {
    SCOPED_TRACE(closed);
    Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
    ClickCell(positions(), 0);
    close();
    Settle();
    ASSERT_EQ(Held("cu2604"), 0);
    Sent();
    for (const int gap : {first_press, 900, 900}) {
      ClickAfter(gap, Find<QWidget>(window(), button));
      EXPECT_THAT(Sent(), IsEmpty()) << gap;
      EXPECT_EQ(Note(), Format("cu2604 没有持仓，稍停再按将%s rb2605", action));
    }
    ClickAfter(1000, Find<QWidget>(window(), "XPButton22"));
    EXPECT_THAT(Sent(), ElementsAre("sell close 5 at 0"));
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5);
  }
}

TEST_F(ListUse, ACloseThatFindsNoneOfItsLotsStillEndsAReverse) {
  const auto close_row_of_order = [this] {
    ShowPage(TradePage::kOrders);
    clock().Advance(TimeToSee::kLength);
    ModalScript script;
    script.OnMenu({"快捷平仓"});
    RightClickRow(orders(), ListedRows(orders(), {"买卖"}).indexOf("买　"));
  };
  const std::pair<std::function<void()>, const char*> cases[] = {
      {[this] { ClickAfter(1500, Find<QWidget>(window(), "XPButton22")); },
       "cu2604 没有持仓，稍停再按将平仓 rb2605"},
      {close_row_of_order, "所选委托的持仓已经平仓。"}};
  Choose("cu2604");
  Quote("cu2604", broker().Contract("cu2604").MarkPrice());
  const OrderScript opening{.instrument_id = GbkView("cu2604"),
                            .direction = TradeDirection::kSell,
                            .volume = 1,
                            .price_kind = TaskPriceKind::kLast,
                            .time_out = 60};
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  ClickAfter(1500, Find<QWidget>(window(), "XPButton22"));
  Settle();
  broker().desk().SetMatching(false);
  for (const auto& [close, note] : cases) {
    EXPECT_TRUE(account().tasks().StartByHand({&opening, 1}));
    Settle();
    EXPECT_EQ(account().tasks().task_count(), 1u);
    close();
    EXPECT_EQ(Note(), note);
    Settle();
    EXPECT_EQ(account().tasks().task_count(), 0u);
  }
}

TEST_F(ListUse, TheOnlyPositionIsNamedAnewAfterEachOrderInAnotherContract) {
  struct Case {
    const char* button;
    const char* action;
    bool is_filled = true;
  };
  const Case cases[] = {{"XPButton22", "平仓"},
                        {"XPButton22", "平仓"},
                        {"XPButton23", "反手"},
                        {"XPButton24", "锁仓"},
                        {"XPButton22", "平仓", false}};
  Choose("cu2604");
  for (const auto& [button, action, is_filled] : cases) {
    SCOPED_TRACE(Format("%s %d", action, is_filled).toStdString());
    if (!is_filled) broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kRefuse});
    Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
    Sent();
    if (is_filled) {
      ClickAfter(1500, Find<QWidget>(window(), "XPButton22"));
      EXPECT_THAT(Sent(), ElementsAre("sell close 1 at 0"));
    }
    ClickAfter(1500, Find<QWidget>(window(), button));
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_EQ(Note(), Format("cu2604 没有持仓，稍停再按将%s rb2605", action));
  }
  ClickAfter(1500, Find<QWidget>(window(), "XPButton23"));
  EXPECT_THAT(Sent(), ElementsAre("sell close 5 at 0", "sell open 5 at 0"));
  ClickAfter(1500, Find<QWidget>(window(), "XPButton22"));
  EXPECT_THAT(Sent(), ElementsAre("buy close 5 at 0")) << "he knows it by now";
}

TEST_F(ListUse, TheOnlyPositionIsNamedFirstThoughTheContractThatHasLostItsLotsIsChosenAnew) {
  Choose("cu2604");
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  Order("cu2604", TradeDirection::kSell, OffsetFlag::kClose, 1);
  Sent();
  window().lists().ReturnTo(Gbk("cu2604"));
  ClickAfter(1500, Find<QWidget>(window(), "XPButton24"));
  EXPECT_THAT(Sent(), IsEmpty());
  EXPECT_EQ(Note(), "cu2604 没有持仓，稍停再按将锁仓 rb2605");
}

TEST_F(ListUse, TheRowThatTheUserHasMarkedIsClosedAtOnceAlsoAfterAPressThatWasHeldBack) {
  broker().desk().SetMatching(false);
  Set(&TradeSettings::price_offset, 1);
  ClickRows(positions(), {0});
  ClickAfter(1500, Find<QWidget>(window(), "XPButton24"));
  EXPECT_THAT(Sent(), ElementsAre("sell open 5 at 3199"));
  PassSeconds(2);
  ClickRows(positions(), {0});
  ClickAfter(500, Find<QWidget>(window(), "XPButton23"));
  EXPECT_THAT(Sent(), IsEmpty()) << "the lock still works";
  ClickAfter(500, Find<QWidget>(window(), "XPButton22"));
  EXPECT_THAT(Sent(), testing::Contains("sell close 5 at 3199")) << Note().toStdString();
}

TEST_F(ListUse, WhoGoesOnPressingAfterACloseActsOnNothingElse) {
  // All that is left is of another contract, or on the other side. He may go on before he has seen
  // that.
  for (const auto& [code, first] : {std::pair("cu2604", 500), {"rb2605", 500}, {"rb2605", 250}}) {
    SCOPED_TRACE(Format("%s, %i", code, first).toStdString());
    Order(code, TradeDirection::kSell, OffsetFlag::kOpen, 1);
    ClickSide("　卖");
    ClickAfter(1500, Find<QWidget>(window(), "XPButton22"));
    EXPECT_THAT(Sent(), testing::Contains("buy close 1 at 0"));
    int gap = first;
    for (const char* name : {"XPButton23", "XPButton22", "XPButton22", "XPButton24", "XPButton23",
                             "XPButton22", "XPButton24"}) {
      ClickAfter(std::exchange(gap, 900), Find<QWidget>(window(), name));
      EXPECT_THAT(Sent(), IsEmpty()) << name;
    }
  }
  ClickAfter(1000, Find<QWidget>(window(), "XPButton24"));
  EXPECT_THAT(Sent(), ElementsAre("sell open 5 at 0"));
}

TEST_F(ListUse, TheOnlyPositionIsTakenAtOnceIfAnotherContractIsOnlyLookedAt) {
  for (const char* name : {"XPButton23", "XPButton22"}) {
    for (const char* code : {"rb2605", "IF2603"}) Choose(code);
    ClickAfter(400, Find<QWidget>(window(), name));
    EXPECT_THAT(Sent(), testing::Not(IsEmpty())) << name;
  }
}

TEST_F(ListUse, ALockOpensWhatTheOtherSideLacks) {
  auto& lock = Find<QWidget>(window(), "XPButton24");
  for (const bool is_slow : {true, false}) {
    SCOPED_TRACE(is_slow);
    if (is_slow) broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
    ClickCell(positions(), 0);
    for (int press = 0; press < 4; ++press) ClickAfter(4000, lock);
    EXPECT_THAT(Sent(), ElementsAre("sell open 5 at 0"));
    broker().links().ReleaseAnswers();
    Settle();
    ClickCell(positions(), 0);
    ClickAfter(4000, lock);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_EQ(Note(), "持仓已锁，没有更多手数可锁");

    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kClose, 4);
    Sent();
    ClickAfter(4000, lock);
    EXPECT_THAT(Sent(), ElementsAre("sell open 4 at 0"));
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kClose, 5);
    Sent();
  }
}

// Those of an order, too.
TEST_F(ListUse, AMenuActsOnTheLotsThatAreHeldOnceTheUserPicks) {
  const auto pick = [this](TradeListView& list, const QString& item, int bought) {
    ModalScript script;
    script.InspectMenu([&](QMenu& menu) {
      if (bought > 0) Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, bought);
      Sent();
      ChooseMenuItem(menu, {item});
    });
    clock().Advance(std::chrono::seconds(2));
    RightClickRow(list, 0);
    return Sent();
  };
  EXPECT_THAT(pick(positions(), "快捷锁仓", 2), ElementsAre("sell open 7 at 0"));
  EXPECT_THAT(pick(positions(), "快捷锁仓", 0), IsEmpty());
  Order("rb2605", TradeDirection::kBuy, OffsetFlag::kClose, 7);
  EXPECT_THAT(pick(positions(), "快捷反手", 1),
              ElementsAre("sell close 8 at 0", "sell open 8 at 0"));
  Order("rb2605", TradeDirection::kBuy, OffsetFlag::kClose, 8);
  Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
  Sent();
  ShowPage(TradePage::kOrders);
  for (const QStringList& sent : {QStringList("sell open 3 at 0"), QStringList()}) {
    clock().Advance(std::chrono::seconds(2));
    const int row = ListedRows(orders(), {"买卖", "开平", "委手"}).indexOf("买　|开　|3");
    ASSERT_GE(row, 0) << ListedRows(orders(), {"买卖", "开平", "委手"}).join("\n").toStdString();
    ModalScript script;
    script.OnMenu({"快捷锁仓"});
    RightClickRow(orders(), row);
    EXPECT_EQ(Sent(), sent);
  }
  EXPECT_EQ(Note(), "持仓已锁，没有更多手数可锁");
}

TEST_F(ListUse, AnotherLockWaitsForTheOrderOfTheLastOneAndOpensOnlyWhatThatHasNot) {
  auto& lock = Find<QWidget>(window(), "XPButton24");
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  Set(&TradeSettings::price_offset, 1);
  broker().desk().SetMatching(false);
  const auto cancel_all = [this] {
    std::ignore = account().orders().CancelAllOrders();
    Sent();
  };
  ClickRows(positions(), {1});
  Sent();
  const int rebar = broker().next_order_number();
  ClickAfter(1500, lock);
  EXPECT_THAT(Sent(), ElementsAre("sell open 5 at 3199"));
  broker().desk().Fill(rebar, 2);
  Settle();
  constexpr char kRests[] =
      "未执行：上次快捷操作的委托（rb2605 卖开3手，3199）还未成交，可撤单。 "
      "也可按快捷平仓。";
  ClickAfter(1500, lock);
  EXPECT_EQ(Note(), kRests);

  // Copper is locked and rebar held back, which is then locked alone.
  ClickRows(positions(), {0, 1});
  ClickAfter(1500, lock);
  EXPECT_THAT(Sent(), ElementsAre("sell open 1 at 0"));
  EXPECT_EQ(Note(), kRests);
  broker().desk().Fill(rebar + 1);
  cancel_all();
  const int second = broker().next_order_number();
  ClickAfter(1500, lock);
  EXPECT_THAT(Sent(), ElementsAre("sell open 3 at 3199"));
  broker().desk().Fill(second, 1);
  cancel_all();
  ClickAfter(1500, lock);
  EXPECT_THAT(Sent(), ElementsAre("sell open 2 at 3199"));
}

TEST_F(ListUse, ALockWaitsForAnOrderThatMayLockTheSameLots) {
  const auto lock = [this] {
    ClickAfter(1500, Find<QWidget>(window(), "XPButton24"));
    return Sent();
  };
  const auto buy = [this](int lots) {
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, lots);
    Sent();
  };
  Set(&TradeSettings::time_out, 0);
  broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kRefuseAfterNumber});
  ClickRows(positions(), {0});
  EXPECT_THAT(lock(), ElementsAre("sell open 5 at 0"));
  EXPECT_THAT(lock(), ElementsAre("sell open 5 at 0")) << "the first was refused";
  // The broker's list leaves that out.
  account().refresh().StartByHand();
  Settle();
  EXPECT_THAT(lock(), IsEmpty());

  buy(2);
  broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  EXPECT_THAT(lock(), ElementsAre("sell open 2 at 0"));
  account().tasks().Dismiss();
  EXPECT_THAT(lock(), IsEmpty());
  EXPECT_TRUE(Note().startsWith("未执行：rb2605 的上次操作还在等待应答")) << Note().toStdString();
  broker().links().ReleaseAnswers();
  Settle();
  EXPECT_THAT(lock(), IsEmpty());

  // One that rests is named, but an order by hand may be for another price.
  broker().desk().SetMatching(false);
  Set(&TradeSettings::price_offset, 1);
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 3, 3300);
  Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 2, 3200);
  broker().desk().Fill(broker().next_order_number() - 1);
  Sent();
  EXPECT_THAT(lock(), ElementsAre("sell open 2 at 3199"));
  EXPECT_EQ(Note(), "另有 3 手的开仓委托还未成交，可能继续开仓。");
  EXPECT_THAT(lock(), IsEmpty());
  EXPECT_EQ(Note(), "未执行：上次快捷操作的委托（rb2605 卖开2手，3199）还未成交，可撤单。")
      << "no task waits for it";

  const int resting = broker().next_order_number() - 1;
  broker().faults().Add<gateway::CancelOrder>({BrokerMishap::kRefuse});
  std::ignore = account().orders().CancelOrders({&resting, 1});
  Sent();
  EXPECT_THAT(lock(), IsEmpty()) << "its cancel was refused";
  EXPECT_EQ(account().orders().ModifyOrder(resting, 3250), OrderError::kNone);
  EXPECT_THAT(Sent(), ElementsAre("cancel", "sell open 2 at 3250"));
  EXPECT_THAT(lock(), IsEmpty()) << "it has another price";
  broker().desk().Fill(broker().next_order_number() - 1, 1);
  Settle();
  EXPECT_THAT(lock(), IsEmpty()) << "it has filled in part";
  std::ignore = account().orders().CancelAllOrders();
  Sent();
  ClickAfter(400, Find<QWidget>(window(), "XPButton24"));
  EXPECT_THAT(Sent(), ElementsAre("sell open 1 at 3199")) << "it has not filled lately";
}

TEST_F(ListUse, AnOrderThatLocksNothingHoldsNoLockBack) {
  for (const bool is_late : {false, true}) {
    SCOPED_TRACE(is_late);
    if (is_late) broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
    ClickRows(positions(), {0});
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1, 3100);
    Sent();
    ClickAfter(1500, Find<QWidget>(window(), "XPButton24"));
    EXPECT_THAT(Sent(), ElementsAre("sell open 5 at 0")) << Note().toStdString();
    broker().links().ReleaseAnswers();
    Settle();
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kClose, 5);
    Sent();
  }
}

TEST_F(ListUse, ALockIsNotSentAgainBeforeItsReport) {
  Set(&TradeSettings::time_out, 0);
  broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kReportLate});
  ClickRows(positions(), {0});
  auto& lock = Find<QWidget>(window(), "XPButton24");
  ClickAfter(1500, lock);
  EXPECT_THAT(Sent(), ElementsAre("sell open 5 at 0"));
  for (const int gap : {500, 1500}) {
    ClickAfter(gap, lock);
    EXPECT_THAT(Sent(), IsEmpty()) << gap;
  }
  broker().links().ReleaseAnswers();
  Settle();
  EXPECT_EQ(Held("rb2605", PositionDirection::kShort), 5);
}

// By the wheel, which is no press.
TEST_F(ListUse, AQuickButtonIsForThePositionOfAnotherContractThatIsChosenMeanwhile) {
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  Order("m2605", TradeDirection::kBuy, OffsetFlag::kOpen, 2);
  Choose("cu2604");
  ClickButton("XPButton22");
  EXPECT_THAT(Sent(), testing::Contains("sell close 1 at 0"));
  for (const auto& [code, closes] : {std::pair("IF2603", false), {"m2605", true}}) {
    Choose(code);
    ClickAfter(500, Find<QWidget>(window(), "XPButton22"));
    EXPECT_EQ(Sent(), closes ? QStringList("sell close 2 at 0") : QStringList());
  }
}

TEST_F(ListUse, APositionIsTurnedOnceUntilASecondAfterThatIsDone) {
  auto& button = Find<QWidget>(window(), "XPButton23");
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  Choose("rb2605");
  ClickButton("XPButton23");
  EXPECT_THAT(Sent(), testing::Contains("sell open 5 at 0"));
  ClickAfter(900, button);
  EXPECT_THAT(Sent(), IsEmpty());
  ClickAfter(2500, button);
  EXPECT_THAT(Sent(), ElementsAre("buy close 5 at 0", "buy open 5 at 0"));
  for (int press = 0; press < 9; ++press) ClickAfter(800, button);
  EXPECT_THAT(Sent(), IsEmpty()) << "however often he presses";

  broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  ClickAfter(2500, button);
  clock().Advance(std::chrono::milliseconds(2000));
  broker().links().ReleaseAnswers();
  Settle();
  Sent();
  ClickAfter(500, button);
  EXPECT_THAT(Sent(), IsEmpty()) << "it has only just been done";
}

TEST_F(ListUse, WhateverIsPressedTurnsOrLocksNothingUntilASecondAfterTheLastFillThere) {
  const auto press = [this](const char* name) {
    return [this, name](int gap) { ClickAfter(gap, Find<QWidget>(window(), name)); };
  };
  const auto pick = [this](int gap) {
    clock().Advance(std::chrono::milliseconds(gap));
    ModalScript script;
    script.OnMenu({"快捷反手"});
    RightClickRow(positions(), 0);
  };
  const struct {
    const char* first;
    std::function<void(int gap)> then;
    bool clicks_row = false;
  } cases[] = {{"XPButton23", press("XPButton23")},
               {"XPButton23", press("XPButton23"), true},
               {"XPButton23", pick},
               {"XPButton23", press("XPButton24")},
               {"XPButton22", press("XPButton23")},
               {"XPButton22", press("XPButton24"), true}};
  for (size_t i = 0; const auto& [first, then, clicks_row] : cases) {
    SCOPED_TRACE(i++);
    broker().desk().SetMatching(true);
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5 - Held("rb2605"));
    Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 3);
    ClickSide("买　");
    broker().desk().SetMatching(false);
    ClickAfter(1500, Find<QWidget>(window(), first));
    TradeBitByBit([&] { then(300); });
    Sent();
    for (const int gap : {400, 500, 600}) {
      if (clicks_row) ClickSide("　卖");
      then(gap);
      EXPECT_THAT(Sent(), IsEmpty()) << gap;
    }
    EXPECT_TRUE(Note().startsWith("未执行：刚成交，请稍后再")) << Note().toStdString();
    then(1100);
    EXPECT_THAT(Sent(), testing::SizeIs(1));
    std::ignore = account().orders().CancelAllOrders();
    Settle();
    broker().desk().SetMatching(true);
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kClose,
          Held("rb2605", PositionDirection::kShort));
  }
}

TEST_F(ListUse, WhileAQuickActionWorksTheNextOneOnlySaysWhatItWaitsForAndTurnsTheOtherRows) {
  auto& button = Find<QWidget>(window(), "XPButton23");
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  Set(&TradeSettings::price_offset, 1);
  Choose("rb2605");
  broker().desk().SetMatching(false);
  Sent();
  ClickButton("XPButton23");
  EXPECT_THAT(Sent(), ElementsAre("sell close 5 at 3199"));
  for (const int gap : {500, 1500}) {
    ClickAfter(gap, button);
    EXPECT_THAT(Sent(), IsEmpty());
  }
  constexpr char kRests[] =
      "未执行：上次快捷操作的委托（rb2605 卖平5手，3199）还未成交，可撤单。 "
      "也可按快捷平仓。";
  EXPECT_EQ(Note(), kRests);
  ClickRows(positions(), {0, 1});
  ClickAfter(1500, button);
  EXPECT_THAT(Sent(), ElementsAre("sell close 1 at 0"));
  EXPECT_EQ(Note(), kRests);
  ClickAfter(1500, Find<QWidget>(window(), "XPButton22"));
  EXPECT_EQ(Note(), "反手的平仓委托继续有效，不再反向开仓。");
}

TEST_F(ListUse, PositionsThatAreTurnedTogetherAreNotTurnedBackOneByOne) {
  auto& button = Find<QWidget>(window(), "XPButton23");
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  ClickRows(positions(), {0, 1});
  broker().desk().SetMatching(false);
  ClickAfter(1500, button);
  Settle();
  const int copper = broker().next_order_number() - 2;
  for (const int number : {copper, copper + 2}) {
    broker().desk().Fill(number);
    Settle();
  }
  ASSERT_EQ(Held("cu2604", PositionDirection::kShort), 1);
  TradeBitByBit();
  EXPECT_THAT(Selected(), ElementsAre("cu2604", "rb2605"));
  Sent();
  ClickAfter(400, button);
  EXPECT_THAT(Sent(), IsEmpty());
  ClickAfter(1100, button);
  EXPECT_THAT(Sent(), testing::SizeIs(2));
}

class WhileAnotherPositionWaitsToBeClosed : public ListUse,
                                            public testing::WithParamInterface<bool> {};

TEST_P(WhileAnotherPositionWaitsToBeClosed, OneIsTurnedBack) {
  const bool by_stop = GetParam();
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  if (!by_stop) {
    Choose("cu2604");
    broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kWithholdExchangeId});
    ClickButton("XPButton22");
  }
  Choose("rb2605");
  ClickButton("XPButton23");
  Sent();
  if (by_stop) {
    SetStops("cu2604", PositionDirection::kLong, {{.volume = 1, .stop_price = 100'000}});
    broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kWithholdExchangeId});
    Quote("cu2604", 70'000);
    Sent();
  }
  EXPECT_EQ(Held("cu2604"), 1);
  for (const bool turns : {false, true}) {
    ClickAfter(turns ? 1500 : 900, Find<QWidget>(window(), "XPButton23"));
    EXPECT_EQ(Sent().size(), turns ? 2 : 0);
  }
}

INSTANTIATE_TEST_SUITE_P(, WhileAnotherPositionWaitsToBeClosed, testing::Bool(),
                         [](const auto& info) { return info.param ? "ByAStop" : "ByHand"; });

TEST_F(ListUse, APositionThatIsSelectedByItselfIsLeftWithItsContract) {
  Order("m2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  // The code of an option begins with that of its future.
  for (const char* code : {"rb2605", "m2605"}) {
    Choose(code);
    EXPECT_THAT(Selected(), ElementsAre(code));
  }
  Choose("m2605-C-3000");
  EXPECT_THAT(Selected(), IsEmpty());
  Sent();
  ClickButton("XPButton22");
  EXPECT_THAT(Sent(), IsEmpty());
  EXPECT_TRUE(AsksWhich());
}

TEST_F(ListUse, APositionThatIsSelectedByItselfIsLeftAlsoOnceItIsTurned) {
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  Choose("rb2605");
  ClickButton("XPButton23");
  EXPECT_THAT(Selected(), ElementsAre("rb2605"));
  Choose("IF2603");
  EXPECT_THAT(Selected(), IsEmpty());
}

TEST_F(ListUse, WhoHasClosedOneSideOfAContractClosesTheOtherNext) {
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 1);
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  ClickCell(positions(), 1);
  auto& button = Find<QWidget>(window(), "XPButton22");
  Sent();
  for (const int gap : {400, 600, 1100}) {
    ClickAfter(gap, button);
    Settle();
  }
  EXPECT_THAT(Sent(), ElementsAre("sell close 5 at 0", "buy close 1 at 0"));
}

TEST_F(ListUse,
       ACloseThatIsPressedAgainSparesTheOtherSideUntilASecondAfterItsEndUnlessThatIsMarked) {
  auto& close = Find<QWidget>(window(), "XPButton22");
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 3);
  for (const bool is_impatient : {false, true}) {
    ClickSide("买　");
    broker().desk().SetMatching(false);
    ClickAfter(1500, close);
    TradeBitByBit([&] {
      if (is_impatient) ClickAfter(700, close);
    });
    Sent();
    ClickAfter(550, close);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_EQ(Note(), "稍停再按将平仓 rb2605 空仓");
    broker().desk().SetMatching(true);
    ClickSide("　卖");
    ClickAfter(100, close);
    EXPECT_THAT(Sent(), ElementsAre("buy close 3 at 0"));
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5);
    Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 3);
  }
}

TEST_F(ListUse, TheProgramSelectsNoneOfTwoSides) {
  Choose("rb2605");
  EXPECT_THAT(Selected(), ElementsAre("rb2605"));
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 3);
  Sent();
  for (const char* name : {"XPButton22", "XPButton23", "XPButton24"}) {
    ClickAfter(1000, Find<QWidget>(window(), name));
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_TRUE(AsksWhich());
  }
}

TEST_F(ListUse, TheOtherSideIsNamedFirstOnceTheChosenOneHasGoneWithoutTheUser) {
  const auto run_into_stop = [this] {
    SetStops("rb2605", PositionDirection::kLong, {{.volume = 5, .stop_price = 3190}});
    Quote("rb2605", 3190);
  };
  const auto take_profit = [this] {
    const int number = Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 5, 3300);
    clock().Advance(std::chrono::seconds(9));
    broker().desk().Fill(number, 5);
  };
  const auto close = [this] { Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 5); };
  struct Case {
    std::function<void()> close;
    bool names_it;
    bool is_only = true;
  };
  for (const auto& [close, names_it, is_only] : {Case{run_into_stop, true},
                                                 {take_profit, true},
                                                 {close, false},
                                                 {run_into_stop, true, false},
                                                 {close, false, false}}) {
    Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 3);
    if (!is_only && Held("cu2604") == 0) {
      Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
    }
    ClickCell(positions(), ListedRows(positions(), {"合约", "方向"}).indexOf("rb2605|买　"));
    close();
    Settle();
    ASSERT_EQ(Held("rb2605"), 0);
    Sent();
    if (names_it) {
      ClickAfter(700, Find<QWidget>(window(), "XPButton22"));
      EXPECT_THAT(Sent(), IsEmpty());
      EXPECT_EQ(Note(), "rb2605 多仓已平，稍停再按将平仓 rb2605 空仓");
    }
    ClickAfter(1000, Find<QWidget>(window(), "XPButton22"));
    EXPECT_THAT(Sent(), ElementsAre("buy close 3 at 0"));
    Trade("rb2605", 3200);
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5);
  }
}

TEST_F(ListUse, ASideThatTheUserHasNotMarkedIsNamedThoughHeHasClosedOtherRowsSince) {
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 3);
  const QStringList sides = ListedRows(positions(), {"合约", "方向"});
  ClickRows(positions(), {static_cast<int>(sides.indexOf("cu2604|买　")),
                          static_cast<int>(sides.indexOf("rb2605|　卖"))});
  SetStops("rb2605", PositionDirection::kShort, {{.volume = 3, .stop_price = 3210}});
  Quote("rb2605", 3210);
  Sent();
  auto& close = Find<QWidget>(window(), "XPButton22");
  ClickAfter(1500, close);
  EXPECT_THAT(Sent(), ElementsAre("sell close 1 at 0"));
  ClickAfter(1500, close);
  EXPECT_THAT(Sent(), IsEmpty());
  EXPECT_EQ(Note(), "rb2605 空仓已平，稍停再按将平仓 rb2605 多仓");
  ClickAfter(1500, close);
  EXPECT_THAT(Sent(), ElementsAre("sell close 5 at 0"));
}

TEST_F(ListUse, TheOtherSideIsClosedAtOnceIfTheUserHasSelectedOrTurnedToIt) {
  const auto close = [this] {
    ClickAfter(1500, Find<QWidget>(window(), "XPButton22"));
    return Sent();
  };
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 3);
  ClickRows(positions(), {1, 0});
  SetStops("rb2605", PositionDirection::kLong, {{.volume = 5, .stop_price = 3190}});
  Quote("rb2605", 3190);
  Sent();
  EXPECT_THAT(close(), ElementsAre("buy close 3 at 0"));

  Trade("rb2605", 3200);
  Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5);
  ClickCell(positions(), 0);
  broker().desk().SetMatching(false);
  ClickAfter(1500, Find<QWidget>(window(), "XPButton23"));
  clock().Advance(std::chrono::seconds(9));
  broker().desk().SetMatching(true);
  Trade("rb2605", 3200);
  Sent();
  EXPECT_THAT(close(), ElementsAre("buy close 5 at 0")) << "though the reverse was slow";
}

// A shortcut of a contract only counts once its field is left.
TEST_F(ListUse, AClickOnTheListThatEndsTheTypingOfAContractSelectsThatUnlessItChoosesARow) {
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  Order("m2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  QLineEdit field(&window());
  field.show();
  QObject::connect(&field, &QLineEdit::editingFinished, [this] { Choose("cu2604"); });
  const auto click = [&](QWidget& place, QPoint spot) {
    Choose("m2605");
    field.setFocus();
    TypeText("cu");
    clock().Advance(TimeToSee::kLength);
    Click(place, spot);
    return Selected();
  };
  EXPECT_THAT(click(*positions().viewport(), SpotOfCell(positions(), 2)), ElementsAre("rb2605"));
  EXPECT_THAT(click(*positions().horizontalHeader()->viewport(), {5, 5}), ElementsAre("cu2604"));
}

TEST_F(ListUse, ChoosingAContractSelectsItsPosition) {
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  ClickCell(positions(), 1);
  int choices = 0;
  QObject::connect(&requests(), &TradeListRequests::ChooseContract, [&] { ++choices; });
  Choose("cu2604");
  EXPECT_THAT(Selected(), ElementsAre("cu2604"));
  Sent();
  ClickButton("XPButton22");
  EXPECT_THAT(Sent(), ElementsAre("sell close 1 at 0"));
  EXPECT_EQ(choices, 0) << "the program's selection is no choice";

  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  ClickRows(positions(), {0, 1});
  Choose("rb2605");
  EXPECT_THAT(Selected(), ElementsAre("cu2604", "rb2605")) << "his own selection has it";
  Choose("IF2603");
  EXPECT_THAT(Selected(), testing::SizeIs(2)) << "it has no position";
  Choose("rb2605");
  EXPECT_THAT(Selected(), ElementsAre("rb2605")) << "it is chosen alone";
  QObject::connect(&requests(), &TradeListRequests::ChooseContract,
                   [this](const Gbk& code) { Choose(code); });
  positions().setFocus();
  PressKey(Qt::Key_Up, Qt::ShiftModifier);
  EXPECT_THAT(Selected(), testing::SizeIs(2)) << "he selects more here";

  Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 1);
  ClickCell(positions(), 0);
  Choose("rb2605");
  EXPECT_THAT(Selected(), IsEmpty()) << "it has two";
  Sent();
  ClickButton("XPButton22");
  EXPECT_THAT(Sent(), IsEmpty());
  EXPECT_TRUE(AsksWhich());
}

TEST_F(ListUse, ShiftSelectsFromTheRowOfTheChosenContractAndNotFromAnEarlierClick) {
  for (const char* code : {"IF2603", "cu2604"}) {
    Order(code, TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  }
  ClickCell(positions(), 0);
  Choose(Gbk(ListedRows(positions(), {"合约"})[1]));
  clock().Advance(TimeToSee::kLength);
  QTest::mouseClick(
      positions().window()->windowHandle(), Qt::LeftButton, Qt::ShiftModifier,
      positions().viewport()->mapTo(positions().window(), SpotOfCell(positions(), 2, "合约")));
  EXPECT_THAT(positions().SelectedRows(), ElementsAre(1, 2));
}

TEST_F(ListUse, WhatAReversalHasOpenedIsClosedByTheFirstPressFromASecondOn) {
  auto& reverse = Find<QWidget>(window(), "XPButton23");
  auto& close = Find<QWidget>(window(), "XPButton22");
  for (const char* shown : {"", "rb2605", "IF2603"}) {
    SCOPED_TRACE(shown);
    if (*shown) Choose(shown);
    const bool is_named_first = shown == std::string_view("IF2603");
    if (is_named_first) {
      Order(shown, TradeDirection::kBuy, OffsetFlag::kOpen, 1);
      Order(shown, TradeDirection::kSell, OffsetFlag::kClose, 1);
      Sent();
    }
    for (const bool is_told : {true, false}) {
      if (is_told && !is_named_first) continue;
      ClickAfter(1000, reverse);
      EXPECT_EQ(Sent().size(), is_told ? 0 : 2);
    }
    ClickAfter(500, reverse);
    EXPECT_THAT(Sent(), IsEmpty());
    ClickAfter(500, close);
    EXPECT_THAT(Sent(), ElementsAre("buy close 5 at 0"));
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5);
    Sent();
  }
  ClickAfter(1000, reverse);
  EXPECT_EQ(Sent().size(), 2);
  for (const int gap : {400, 500}) {
    ClickAfter(gap, close);
    EXPECT_THAT(Sent(), IsEmpty()) << "he may mean the side that has gone";
    EXPECT_EQ(Note(), "IF2603 没有持仓，稍停再按将平仓 rb2605");
  }
  ClickAfter(100, close);
  EXPECT_THAT(Sent(), ElementsAre("buy close 5 at 0")) << "however often he has pressed";
}

TEST_F(ListUse, WhyAPressIsHeldBackStaysThoughAnEarlierOrderWaitsForItsAnswer) {
  broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kIgnore});
  ClickButton("XPButton24");
  ClickButton("XPButton24");
  QTest::qWait(600);
  EXPECT_TRUE(Note().startsWith("未执行：rb2605 的上次操作还在等待应答"));
}

TEST_F(ListUse, APositionThatIsTurnedStaysSelectedThoughAnotherContractIsChosen) {
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  ClickCell(positions(), 0);
  Choose("IF2603");
  ClickButton("XPButton23");
  Settle();
  EXPECT_THAT(Selected(), ElementsAre("cu2604"));
  Sent();
  clock().Advance(std::chrono::milliseconds(700));
  ClickButton("XPButton22");
  EXPECT_THAT(Sent(), ElementsAre("buy close 1 at 0"));
}

TEST_F(ListUse, APositionThatIsTurnedIntoItsOtherSideStaysSelected) {
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 3);
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  ClickCell(positions(), 1);
  ClickButton("XPButton23");
  Settle();
  EXPECT_THAT(Selected(), ElementsAre("rb2605"));
  Sent();
  clock().Advance(std::chrono::seconds(4));
  ClickButton("XPButton22");
  EXPECT_THAT(Sent(), ElementsAre("buy close 8 at 0"));
}

TEST_F(ListUse, TheFirstPositionInTheChosenContractIsSelectedOnceTheUserCanSeeIt) {
  auto& button = Find<QWidget>(window(), "XPButton22");
  const auto closed_after_buying = [&](const char* code, int delay) {
    ClickCell(positions(), 0);
    Choose(code);
    Order(code, TradeDirection::kBuy, OffsetFlag::kOpen, 1);
    EXPECT_THAT(Selected(), ElementsAre(code));
    Sent();
    ClickAfter(delay, button);
    return Sent();
  };
  EXPECT_THAT(closed_after_buying("cu2604", 200), IsEmpty()) << "either may be meant";
  Order("cu2604", TradeDirection::kSell, OffsetFlag::kClose, 1);
  EXPECT_THAT(closed_after_buying("cu2604", 300), ElementsAre("sell close 1 at 0"));

  positions().setFixedHeight(50);
  EXPECT_THAT(closed_after_buying("si2605", 1000), IsEmpty()) << "it lies below what shows";
  EXPECT_TRUE(positions().IsInSight(positions().SelectedRows().front()));
  ClickAfter(400, button);
  EXPECT_THAT(Sent(), ElementsAre("sell close 1 at 0"));
}

// He may mean the lots that he has ordered, and that have not come.
TEST_F(ListUse, TheOnlyPositionIsNamedFirstThoughItIsSelectedIfAnotherContractIsOrdered) {
  auto& button = Find<QWidget>(window(), "XPButton22");
  using enum BrokerMishap;
  for (const auto& [mishap, is_selected] :
       {std::pair(kRefuse, true), {kWithholdExchangeId, false}, {kAnswerLate, true}}) {
    Choose("rb2605");
    if (!is_selected) positions().clearSelection();
    Choose("cu2604");
    broker().faults().Add<gateway::InsertOrder>({mishap});
    Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
    Sent();
    ClickAfter(5000, button);
    EXPECT_THAT(Sent(), IsEmpty());
    EXPECT_EQ(Note(), "cu2604 没有持仓，稍停再按将平仓 rb2605");
    ClickAfter(500, button);
    EXPECT_THAT(Sent(), IsEmpty()) << "he has not read it yet";
    ClickAfter(1000, button);
    EXPECT_THAT(Sent(), ElementsAre("sell close 5 at 0"));
    broker().links().ReleaseAnswers();
    Settle();
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5);
  }
}

TEST_F(ListUse, TheOtherSideOfAContractIsNotTakenForTheOneThatAStopHasClosed) {
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 1);
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  ClickCell(positions(), 1);
  SetStops("rb2605", PositionDirection::kLong, {{.volume = 5, .stop_price = 3190}});
  Quote("rb2605", 3190);
  Settle();
  ASSERT_EQ(Held("rb2605"), 0);
  Choose("rb2605");
  Sent();
  ClickButton("XPButton22");
  EXPECT_THAT(Sent(), IsEmpty());
  EXPECT_EQ(Note(), "rb2605 多仓已平，稍停再按将平仓 rb2605 空仓");
}

TEST_F(ListUse, WhatTheUserOpensAfterAStopIsWhatTheNextActionIsFor) {
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  ClickCell(positions(), 0);
  Choose("cu2604");
  SetStops("cu2604", PositionDirection::kLong, {{.volume = 1, .stop_price = 100'000}});
  Quote("cu2604", 70'000);
  Settle();
  ASSERT_EQ(Held("cu2604"), 0);
  Order("cu2604", TradeDirection::kSell, OffsetFlag::kOpen, 1);
  EXPECT_THAT(Selected(), ElementsAre("cu2604"));
  Sent();
  ClickButton("XPButton22");
  EXPECT_THAT(Sent(), ElementsAre("buy close 1 at 0"));
}

TEST_F(ListUse, ADoubleClickOnAQuickButtonActsOnceAndTheNextEnterNotAtAll) {
  const auto double_click = [this](const char* name) {
    clock().Advance(std::chrono::seconds(1));
    auto& button = Find<QWidget>(window(), name);
    Click(button);
    Settle();
    PressKey(Qt::Key_Return);
    Settle();
    ClickAfter(100, button);
    return Sent();
  };
  EXPECT_THAT(double_click("XPButton23"), ElementsAre("sell close 5 at 0", "sell open 5 at 0"));
  EXPECT_THAT(double_click("XPButton24"), ElementsAre("buy open 5 at 0"));
  ClickCell(positions(), 1);
  EXPECT_THAT(double_click("XPButton22"), testing::SizeIs(1));
}

struct FillCase {
  const char* name;
  const char* button;
  // To the five lots, while the button is held.
  int filled;
  QStringList sent;
  const char* code = "rb2605";
};

const FillCase kFillCases[] = {
    {"CloseTakesTheNewLot", "XPButton22", 1, {"sell close 6 at 0"}},
    {"CloseTakesWhatIsLeft", "XPButton22", -2, {"sell close 3 at 0"}},
    {"ReverseOpensNoMoreThanWasShown", "XPButton23", 1, {"sell close 6 at 0", "sell open 5 at 0"}},
    {"ReverseOpensNoMoreThanItCloses", "XPButton23", -2, {"sell close 3 at 0", "sell open 3 at 0"}},
    {"ReverseOfNothingOpensNothing", "XPButton23", -5, {}},
    {"LockOpensNoMoreThanWasShown", "XPButton24", 1, {"sell open 5 at 0"}},
    {"LockOpensNoMoreThanIsHeld", "XPButton24", -2, {"sell open 3 at 0"}},
    {"LockOfNothingOpensNothing", "XPButton24", -5, {}},
    {"CloseSparesANewPosition", "XPButton22", 1, {"sell close 5 at 0"}, "cu2604"},
    {"ReverseSparesANewPosition",
     "XPButton23",
     1,
     {"sell close 5 at 0", "sell open 5 at 0"},
     "cu2604"},
    {"LockSparesANewPosition", "XPButton24", 1, {"sell open 5 at 0"}, "cu2604"},
};

class FillUnderAQuickButton : public ListUse, public testing::WithParamInterface<FillCase> {};

TEST_P(FillUnderAQuickButton, SwallowsNoPress) {
  const FillCase& c = GetParam();
  auto& button = Find<QWidget>(window(), c.button);
  PressMouse(button);
  const bool buys = c.filled > 0;
  Order(c.code, buys ? TradeDirection::kBuy : TradeDirection::kSell,
        buys ? OffsetFlag::kOpen : OffsetFlag::kClose, std::abs(c.filled));
  clock().Advance(TimeToSee::kLength);
  Sent();
  ReleaseMouse(button);
  EXPECT_EQ(Sent(), c.sent);
  EXPECT_THAT(prompts_.TakeTexts(), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(, FillUnderAQuickButton, testing::ValuesIn(kFillCases),
                         [](const auto& info) { return info.param.name; });

TEST_F(ListUse, AQuickPressWaitsUntilTheUserHasSeenWhichPositionsHaveComeAndGone) {
  const auto press_after = [this](TradeDirection way, OffsetFlag offset) {
    clock().Advance(TimeToSee::kLength);
    Order("rb2605", way, offset, 5);
    Sent();
    Click(Find<QWidget>(window(), "XPButton22"));
    EXPECT_THAT(Sent(), IsEmpty());
  };
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 5);
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  Sent();
  Click(Find<QWidget>(window(), "XPButton22"));
  EXPECT_THAT(Sent(), IsEmpty()) << "rb2605 was meant";
  EXPECT_EQ(Note(), "持仓有变，操作未执行");
  press_after(TradeDirection::kBuy, OffsetFlag::kOpen);
  EXPECT_TRUE(AsksWhich());
  press_after(TradeDirection::kSell, OffsetFlag::kClose);
  EXPECT_EQ(Note(), "持仓有变，操作未执行") << "there were two";
  ClickAfter(300, Find<QWidget>(window(), "XPButton22"));
  EXPECT_THAT(Sent(), ElementsAre("sell close 1 at 0"));
}

TEST_F(ListUse, AQuickPressActsOnWhatIsLeftOfTheSelectedPositions) {
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  Order("m2605", TradeDirection::kBuy, OffsetFlag::kOpen, 2);
  ClickRows(positions(), {0, 2});
  auto& button = Find<QWidget>(window(), "XPButton22");
  PressMouse(button);
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 5);
  Sent();
  ReleaseMouse(button);
  EXPECT_THAT(Sent(), ElementsAre("sell close 1 at 0"));
}

TEST_F(ListUse, AQuickPressThatSentNothingBlocksNone) {
  const int closing = Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 5, 3210);
  Sent();
  auto& button = Find<QWidget>(window(), "XPButton22");
  Click(button);
  EXPECT_EQ(Note(), kFrozen);
  broker().desk().Cancel(closing);
  Settle();
  ClickAfter(100, button);
  EXPECT_THAT(Sent(), ElementsAre("sell close 5 at 0"));
}

TEST_F(ListUse, ACloseThatTheBrokerHasNotAnsweredIsNotLookedForInTheList) {
  constexpr char kUnanswered[] = "平仓委托已发出，等待柜台应答";
  auto& button = Find<QWidget>(window(), "XPButton22");
  Click(button);
  ClickAfter(100, button);
  EXPECT_EQ(Note(), kUnanswered);
  DoubleClickSeenRow(positions(), 0);
  EXPECT_EQ(Note(), kUnanswered);
  EXPECT_THAT(Sent(), ElementsAre("sell close 5 at 0"));
}

TEST_F(ListUse, TheNextPositionMayBeClosedRightAfterwardsThoughTheTaskPageCoveredTheButton) {
  Order("cu2604", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  broker().requests().clear();
  auto& button = Find<QWidget>(window(), "XPButton22");
  ClickCell(positions(), 0);
  Click(button);
  for (const bool shown : {false, true}) positions().parentWidget()->setVisible(shown);
  Settle();
  QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
  ClickCell(positions(), 0);
  QTest::lastMouseTimestamp -= QTest::mouseDoubleClickInterval;
  Click(button);
  EXPECT_THAT(Sent(), ElementsAre("sell close 1 at 0", "sell close 5 at 0"));
}

TEST_F(ListUse, AHeldEnterReversesAPositionOnce) {
  auto& reverse = Find<QWidget>(window(), "XPButton23");
  reverse.setFocus(Qt::TabFocusReason);
  PressKey(Qt::Key_Return);
  EXPECT_THAT(Sent(), ElementsAre("sell close 5 at 0", "sell open 5 at 0"));
  ASSERT_TRUE(reverse.hasFocus());
  QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, {}, "\r", true);
  QCoreApplication::sendEvent(&reverse, &held);
  EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(ListUse, AChosenContractScrollsNoPositionAwayFromUnderThePointer) {
  MoveMouse(orders());
  for (const char* code : {"cu2604", "IF2603", "m2605", "TA605", "si2605"}) {
    Choose(code);
    for (const TradeDirection way : {TradeDirection::kBuy, TradeDirection::kSell}) {
      Order(code, way, OffsetFlag::kOpen, 1);
    }
  }
  EXPECT_EQ(positions().verticalScrollBar()->value(), 0) << "nor does a fill, wherever that is";
  const auto scrolled = [this] {
    positions().verticalScrollBar()->setValue(0);
    Choose("si2605");
    return positions().verticalScrollBar()->value() > 0;
  };
  Choose("cu2604");
  MoveMouse(*positions().viewport());
  EXPECT_FALSE(scrolled());
  MoveMouse(orders());
  Choose("cu2604");
  EXPECT_TRUE(scrolled());
  EXPECT_FALSE(scrolled()) << "the order entry has had it, and only comes back with it";
}

TEST_F(ListUse, AMenuDoesNotFallOnThePositionThatIsLeftWhenItsOwnHasGone) {
  Order("rb2605", TradeDirection::kSell, OffsetFlag::kOpen, 1);
  ModalScript script;
  script.InspectMenu([&](QMenu& menu) {
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kClose, 1);
    Sent();
    ChooseMenuItem(menu, {"快捷平仓"});
  });
  RightClickRow(positions(), 1);
  EXPECT_THAT(Sent(), IsEmpty());
}

void PressAndSlipOff(QWidget& button) {
  PressMouse(button);
  DrainEvents();
  ReleaseMouse(button, QPoint(0, -button.height()));
}

TEST_F(ListUse, AnEditorSendsOnlyWhatTheUserHasAccepted) {
  struct Case {
    const char* ending;
    std::function<void()> end;
    bool sends;
  };
  const Case cases[] = {
      {"Enter", [] { PressKey(Qt::Key_Return); }, true},
      {"Tab", [] { PressKey(Qt::Key_Tab); }, true},
      {"a click elsewhere", [&] { ClickCell(positions(), 0); }, true},
      {"a press on 导出", [&] { PressAndSlipOff(Find<QWidget>(window(), "XPButton53")); }, true},
      {"Esc", [] { PressKey(Qt::Key_Escape); }, false},
      {"the wheel", [] { TurnWheel(*QApplication::focusWidget(), -120); }, false},
      {"the scroll bar", [&] { Click(*orders().verticalScrollBar()); }, false},
      {"the program's focus", [&] { positions().setFocus(); }, false},
      {"another page", [&] { ShowPage(TradePage::kFills); }, false},
      {"the lock", [&] { session().Lock(); }, false},
      {"its row's end", [&] { broker().desk().Cancel(book().orders().back().order_number); },
       false},
  };
  Set(&TradeSettings::express_order, true);
  for (int i = 0; i < 12; ++i) Rest();
  for (const Case& one : cases) {
    for (const auto& [column, typed, order] : {std::tuple("委托价格", "3180", "buy open 5 at 3180"),
                                               {"委手", "7", "buy open 7 at 3190"}}) {
      SCOPED_TRACE(Format("%s, %s", one.ending, column).toStdString());
      Rest();
      ClickCell(orders(), 0, column);
      TypeText(typed);
      one.end();
      EXPECT_EQ(Sent(), (one.sends ? QStringList{"cancel", order} : QStringList()));
      EXPECT_FALSE(PriceEdit().isVisible() || Find<TXPEdit>(window(), "XPEditVol").isVisible());
      ASSERT_TRUE(session().Unlock(kTraderPassword));
      ShowPage(TradePage::kTrade);
    }
  }
}

TEST_F(ListUse, AnOrderIsCancelledWhateverItsEditorShows) {
  Set(&TradeSettings::express_order, true);
  for (const auto& [name, is_tap] :
       {std::pair("XPButton1", false), {"XPButton1", true}, {"XPButton3", false}}) {
    Rest();
    ClickCell(orders(), 0, "委托价格");
    TypeText("3180");
    auto& cancel = Find<QWidget>(Find<QWidget>(window(), "Panel4"), name);
    QTest::mousePress(&cancel, Qt::LeftButton);
    if (!is_tap) DrainEvents();
    QTest::mouseRelease(&cancel, Qt::LeftButton);
    DrainEvents();
    ClickCell(positions(), 0);
    EXPECT_THAT(Sent(), ElementsAre("cancel")) << name << (is_tap ? " tapped" : "");
  }
  QPushButton elsewhere("全部撤单", &window());
  QObject::connect(&elsewhere, &QPushButton::clicked,
                   [this] { session().account()->orders().CancelAllOrders(); });
  elsewhere.show();
  Rest();
  ClickCell(orders(), 0, "委托价格");
  TypeText("3180");
  Click(elsewhere);
  DrainEvents();
  EXPECT_THAT(Sent(), ElementsAre("cancel"));
}

TEST_F(ListUse, AnEditorsQuestionWaitsForTheClickThatHasLeftIt) {
  Rest();
  ClickCell(orders(), 0, "委托价格");
  TypeText("3180");
  auto& close_all = Find<QWidget>(Find<QWidget>(window(), "Panel4"), "XPButton60");
  prompts_.WillAnswer(Answer::kCancel);
  prompts_.WillAnswer(Answer::kCancel);
  PressMouse(close_all);
  DrainEvents();
  EXPECT_THAT(prompts_.shown(), IsEmpty());
  ReleaseMouse(close_all);
  DrainEvents();
  const QStringList asked = prompts_.TakeTexts();
  ASSERT_EQ(asked.size(), 2);
  EXPECT_TRUE(asked[0].startsWith("对所有持仓") && asked[1].startsWith("将委托单"));

  Rest();
  ClickCell(orders(), 1, "委托价格");
  TypeText("3170");
  ClickCell(orders(), 0, "委托价格");
  EXPECT_EQ(prompts_.TakeTexts().size(), 1);
  EXPECT_TRUE(PriceEdit().isVisible()) << "the click is on the next order";
}

TEST_F(ListUse, AnEditorMovesWithItsRowAndChecksAndAsksBeforeItSends) {
  const int number = Rest();
  ClickCell(orders(), 0, "委托价格");
  const QPoint before = PriceEdit().mapToGlobal(QPoint());
  Rest(1);
  DrainEvents();
  EXPECT_EQ(PriceEdit().mapToGlobal(QPoint()), before + QPoint(0, TradeListView::kRowHeight));
  auto& spin = Find<TXPUpDown>(window(), "XPUpDownPrice");
  for (int i = 0; i < 2; ++i) Click(spin, QPoint(spin.width() / 2, 2));
  DrainEvents();
  prompts_.WillAnswer(Answer::kCancel);
  PressKey(Qt::Key_Return);
  EXPECT_THAT(prompts_.TakeTexts(),
              ElementsAre("将委托单（rb2605 买开5手）的挂单价由3190.0000改为3192.0000，"
                          "将撤销原委托重新挂单。\r\n\r\n请确认？"));

  GetQuoteRecord(StockOf("rb2605"))->limit_up = 2 * GetQuoteRecord(StockOf("rb2605"))->last;
  for (const char* typed : {"3190.5", "31900", "0", "3190.0"}) {
    ClickCell(orders(), 1, "委托价格");
    TypeText(typed);
    PressKey(Qt::Key_Return);
  }
  ClickCell(orders(), 1, "委托价格");
  PressKey(Qt::Key_Down);
  PressKey(Qt::Key_Return);
  ClickCell(orders(), 1, "委手");
  TypeText("1.5");
  PressKey(Qt::Key_Return);
  // Untouched, the volume must not bring back the lots that were filled meanwhile.
  ClickCell(orders(), 1, "委手");
  broker().desk().Fill(number, 2);
  Settle();
  PressKey(Qt::Key_Return);
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre("下单价格不符合该合约的最小变动价位",
                                                "下单价格超过当日涨停价", kBrokenNumberText));

  ClickCell(orders(), 1, "委手");
  broker().desk().Fill(number, 1);
  Settle();
  TypeText("2");
  prompts_.WillAnswer(Answer::kCancel);
  PressKey(Qt::Key_Return);
  EXPECT_THAT(prompts_.TakeTexts(),
              ElementsAre("将委托单（rb2605 买开2手）的挂单量改为1手，价格仍为3190.0000，"
                          "将撤销原委托重新挂单。\r\n\r\n请确认？"))
      << "what would go out";
  EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(ListUse, OnlyTheMenuOpensAnEditorOnAFinishedOrderAndThatChangesNothing) {
  const int cancelled = Rest(1, 3190);
  broker().desk().Cancel(cancelled);
  Settle();
  Rest(1, 3210);
  Sent();
  ShowPage(TradePage::kOrders);
  for (const auto& [row, price] : {std::pair(0, "3210"), {1, "3190"}}) {
    ClickCell(orders(), row, "委托价格");
    EXPECT_FALSE(PriceEdit().isVisible());
    ModalScript script;
    script.OnMenu({"修改价格"});
    RightClickRow(orders(), row);
    EXPECT_TRUE(PriceEdit().isVisible());
    EXPECT_EQ(PriceEdit().text(), price);
    ShowActive(window());
    TypeText("3180");
    PressKey(Qt::Key_Return);
    EXPECT_THAT(prompts_.TakeTexts(), ElementsAre("委托已成交或已撤，未改单"));
  }
  EXPECT_THAT(Sent(), IsEmpty());
}

TEST_F(ListUse, ConditionsArePausedResumedFiredAndDeleted) {
  for (const double trigger : {3300, 3310, 3320}) AddCondition(trigger);
  ShowPage(TradePage::kConditions);
  const auto states = [&] { return ListedRows(conditions(), {"状态"}).join(u' '); };
  const auto& pause = Find<TXPButton>(window(), "XPButtonCOPause");
  ClickRows(conditions(), {0});
  ClickButton("XPButtonCOPause");
  EXPECT_EQ(pause.text(), "启用");
  ClickRows(conditions(), {0, 1});
  EXPECT_EQ(pause.text(), "暂停");
  ClickButton("XPButtonCOPause");
  EXPECT_EQ(states(), "暂停 暂停 未触发");
  ClickRows(conditions(), {1});
  ClickButton("XPButtonCOPause");
  EXPECT_EQ(states(), "暂停 未触发 未触发");

  Sent();
  prompts_.WillAnswer(Answer::kYes);
  ClickButton("XPButton29");
  EXPECT_THAT(Sent(), ElementsAre("buy open 1 at 0"));
  ShowPage(TradePage::kConditions);
  prompts_.TakeTexts();
  ClickButton("Button6");
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre("已触发或过期的条件单不能修改。  "));
  ClickRows(conditions(), {0, 2});
  prompts_.WillAnswer(Answer::kYes);
  ClickButton("Button5");
  EXPECT_EQ(states(), "手动触发");
}

TEST_F(ListUse, AConditionOutOfSightIsForTheSecondPress) {
  ShowPage(TradePage::kConditions);
  for (const char* button : {"XPButton29", "Button5", "XPButtonCOPause"}) {
    SCOPED_TRACE(button);
    const ConditionKey chosen = AddCondition(3300);
    ClickRows(conditions(), {0});
    constexpr int kMoreThanShow = 15;
    for (int i = 0; i < kMoreThanShow; ++i) AddCondition(3310);
    const auto has_acted = [&] {
      return !prompts_.TakeTexts().empty() ||
             account().conditions().Find(chosen)->state == ConditionState::kPaused;
    };
    ClickButton(button);
    EXPECT_FALSE(has_acted());
    EXPECT_FALSE(Note().isEmpty());
    EXPECT_TRUE(conditions().IsInSight(conditions().SelectedRows().front()));
    ClickButton(button);
    EXPECT_TRUE(has_acted());
  }
}

TEST_F(ListUse, ANewConditionIsInSight) {
  ShowPage(TradePage::kConditions);
  for (int i = 0; i < 15; ++i) AddCondition(3300);
  ClickRows(conditions(), {14});
  conditions().verticalScrollBar()->setValue(99);
  ShowPage(TradePage::kTrade);
  AddCondition(3310);
  window().lists().ShowNewCondition();
  EXPECT_TRUE(conditions().IsInSight(0));
  EXPECT_THAT(conditions().SelectedRows(), IsEmpty()) << "an older one would look like it";
}

TEST_F(ListUse, TheQuestionWhetherToDeleteAConditionSaysThatItsRefusedOrderEnds) {
  for (const bool goes_out_meanwhile : {false, true}) {
    SCOPED_TRACE(goes_out_meanwhile);
    AddCondition(3205);
    broker().faults().Add<gateway::InsertOrder>({.times = 99});
    Trade("rb2605", 3210);
    Trade("rb2605", 3210);
    broker().faults().Clear();
    ShowPage(TradePage::kConditions);
    ClickRows(conditions(), {0});
    Sent();
    QStringList told;
    PromptPresenter before = SetPromptPresenter([&](const Prompt& prompt) {
      told += prompt.text;
      if (goes_out_meanwhile) PassSeconds(2);
      return Answer::kYes;
    });
    ClickButton("Button5");
    SetPromptPresenter(std::move(before));
    QStringList expected{
        "其中 1个已触发、还可能下单，删除后不再下单。\r\n\r\n删除选中的条件单？  "};
    if (goes_out_meanwhile) expected += "刚刚触发的条件单没有删除，请检查其委托。  ";
    EXPECT_EQ(told, expected);
    PassSeconds(10);
    EXPECT_EQ(Sent().size(), goes_out_meanwhile ? 1 : 0);
    EXPECT_EQ(conditions().rows().rowCount(), goes_out_meanwhile ? 1 : 0);
  }
}

TEST_F(ListUse, AConditionRestsWhileItIsEditedAndKeepsItsState) {
  const ConditionKey key = AddCondition(3205);
  ShowPage(TradePage::kConditions);
  std::optional<ConditionState> meanwhile;
  QObject::connect(&requests(), &TradeListRequests::EditConditionOrder, [&](ConditionKey edited) {
    const ConditionEdit as_in_the_dialog(account().conditions(), edited);
    Trade("rb2605", 3210);
    meanwhile = account().conditions().Find(edited)->state;
  });
  ClickRows(conditions(), {0});
  ClickButton("Button6");
  EXPECT_EQ(meanwhile, ConditionState::kArmed);
  Trade("rb2605", 3211);
  EXPECT_EQ(account().conditions().Find(key)->state, ConditionState::kFired);
}

}  // namespace
}  // namespace vexa
