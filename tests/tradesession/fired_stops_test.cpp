// Stops from their firing until it is known what has become of their orders.
#include <gmock/gmock.h>

#include "platform/os/files/file.h"
#include "platform/os/files/profile.h"
#include "platform/os/format.h"
#include "support/tradesession/trade_rig.h"
#include "tradegw/account_folder.h"
#include "tradesession/log/trade_time.h"
#include "tradesession/sheets/stop_sheet.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::Field;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

constexpr auto kLong = PositionDirection::kLong;

// Of rebar. Nothing fills unless the test says so.
class StopsUnderWay : public testing::Test {
 protected:
  // The lots lie at the broker before the login, so the login itself lists them. The trade at 3200
  // puts the market above the stops to come. Matching goes off last, and from then on an order
  // rests until the test fills, cancels or rejects it.
  void Hold(int volume) {
    rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = volume, .open_price = 3000});
    ASSERT_TRUE(rig_.LogIn());
    rig_.Trade("rb2605", 3200);
    desk().SetMatching(false);
  }
  void SetStops(std::vector<StopOrder> entries) {
    rig_.SetStops("rb2605", kLong, std::move(entries));
  }
  // Those at 3190. The number of their order.
  int Fire() {
    // Read before the quote, since firing uses up numbers. If several stops fire at once, this is
    // the number of the first order and the others follow it.
    const int number = rig_.broker().next_order_number();
    // One below 3190, so a long position's stops at 3190 and 3191 are met, while those at 3150 or
    // 3100 stay in the list.
    rig_.Quote("rb2605", 3189);
    rig_.Settle();
    return number;
  }
  // Nobody buys, and their orders can only queue.
  int FireAtLimit() {
    const int number = rig_.broker().next_order_number();
    const BrokerContract& rebar = rig_.broker().Contract("rb2605");
    const double limit = rebar.PriceOf(rebar.Quote().limit_down);
    // The limit is also written into the quote record of the contract, so that the program sees
    // the price as the same limit that the broker applies.
    GetQuoteRecord(rig_.StockOf("rb2605"))->limit_down = rebar.Quote().limit_down;
    // A bid of 0 with an ask at the limit is a market without buyers.
    rig_.Quote("rb2605", limit, 0, limit);
    rig_.Settle();
    return number;
  }
  void Set(TradeSettingField field, int value) {
    ASSERT_TRUE(rig_.account().ChangeSetting(field, value));
  }
  void Cancel(int number, int filled = 0) {
    // The fill has to come before the cancel, which ends the order. Of an order for 3,
    // Cancel(number, 1) closes one lot and gives back two.
    if (filled > 0) desk().Fill(number, filled);
    desk().Cancel(number, "交易所撤单");
    rig_.Settle();
  }
  OrderDesk& desk() { return rig_.broker().desk(); }
  int Close(int volume) {
    // 3300 lies above the 3200 at which the market stands, so the order rests and ties up its lots
    // until a test fills or cancels it. Lots tied up in this way are not there for a stop to
    // close.
    return rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, volume, 3300);
  }
  // The lots that are listed, by their prices.
  using Lots = std::map<double, int>;
  // Entries with the same price are added up. One that has only a take profit appears under 0. The
  // position must be listed, as the pointer is used unchecked.
  Lots Listed() {
    Lots listed;
    for (const StopOrder& entry : rig_.Position("rb2605")->stops.entries) {
      listed[entry.stop_price] += entry.volume;
    }
    return listed;
  }
  // Taking the notices also removes them, so a bare call discards what has been told so far, and a
  // second check sees only what is new.
  std::string Notices() { return rig_.events().TakeNotices().join(u'\n').toStdString(); }
  // Matches the requests in the order they were sent and also fixes their number, so one order too
  // many fails the test.
  static auto VolumesAre(auto... lots) {
    return ElementsAre(Field(&OrderRequest::volume, lots)...);
  }

  TradeRig rig_;
};

TEST_F(StopsUnderWay, WhatTheyHaveClosedIsToldOfWhereItGoesFromTheListsWithoutTheUser) {
  // The first case ends the session with a reason that the user did not give. In the second the
  // reason is a null string, and nothing may be told.
  const std::pair<QString, const char*> cases[] = {
      {"交易日已切换，请重新登录",
       "交易已结束，以下持仓此前已由止损止盈平仓：\r\n\r\n"
       "对 rb2605(买,投) 的止损止盈已触发，3手已平仓"},
      {{}, ""}};
  for (const auto& [failure, told] : cases) {
    Hold(5);
    // Two stops fire one after the other, and the notice must add them up: 2 + 1 gives the 3 lots
    // in the text.
    for (const int lots : {2, 1}) {
      // Back above 3190, or the next stop would already be met as it is set.
      rig_.Quote("rb2605", 3200);
      SetStops({{.volume = lots, .stop_price = 3190}});
      desk().Fill(Fire());
      rig_.Settle();
    }
    // Discards what the fills themselves have told, so that only the notice of the closing is
    // compared.
    Notices();
    rig_.session().Close(failure);
    rig_.Settle();
    EXPECT_EQ(Notices(), told);
  }
}

// Two of the five lots have an order of their own, so their part of the stop stays in the list.
TEST_F(StopsUnderWay, ALateRefusalBringsBackNoneThatTheUserHasEnded) {
  // What the user does between the firing and the refusal, and what must be listed after it. Three
  // lots have fired and two are still listed. Left alone, the three return and make 5. After a
  // dismissal or an emptied list they stay away. If the entry has been moved to 3150 they return
  // at that price, and an added take profit does not keep them from coming back.
  const std::pair<std::function<void()>, Lots> cases[] = {
      {[this] { rig_.account().tasks().Dismiss(); }, {{3190, 2}}},
      {[] {}, {{3190, 5}}},
      {[this] { SetStops({}); }, {}},
      {[this] {
         StopOrder moved = rig_.Position("rb2605")->stops.entries[0];
         moved.stop_price = 3150;
         SetStops({moved});
       },
       {{3150, 5}}},
      {[this] {
         std::vector<StopOrder> entries = rig_.Position("rb2605")->stops.entries;
         entries.push_back({.volume = 1, .take_profit_price = 3500});
         SetStops(entries);
       },
       {{3190, 5}, {0, 1}}}};
  Hold(5);
  const int resting = Close(2);
  for (const auto& [decide, listed] : cases) {
    SCOPED_TRACE(testing::PrintToString(listed));
    rig_.Quote("rb2605", 3200);
    // Gives the stop of this case another creation time than that of the case before.
    rig_.PassSeconds(60);
    SetStops({{.created = TradeTimeNow(), .volume = 5, .stop_price = 3190}});
    // Keeps the order unsettled, so that the refusal can still come after the user has decided.
    rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kWithholdExchangeId});
    const int number = Fire();
    // 5 held less 2 in the resting close leaves 3 for the order. The other 2 of the stop must
    // still be listed before the user acts.
    ASSERT_EQ(Listed(), (Lots{{3190, 2}}));
    decide();
    desk().Reject(number, "已闭市");
    rig_.Settle();
    EXPECT_EQ(Listed(), listed);
  }
  // The resting close must have outlasted all cases, or the later ones would not have begun with
  // two lots tied up.
  EXPECT_TRUE(rig_.book().FindOrder(resting));
}

// In the list of stops there is none, as all lots have an order.
TEST_F(StopsUnderWay, WhatTheUserSavesWhileTheListIsEmptyAlsoDecidesAboutThoseThatHaveFired) {
  // Fills in the first row of the sheet, the volume before the price. A price that the sheet
  // objects to would fail here and not first at the save.
  const auto set = [](int volume, double stop_price) {
    return [=](StopSheet& sheet) {
      sheet.SetVolume(0, volume);
      EXPECT_EQ(sheet.SetPrice(0, StopColumn::kStopLoss, stop_price), std::nullopt);
    };
  };
  const auto edit = [this](const std::function<void(StopSheet&)>& change) {
    // The market has to leave 3189 before the sheet is filled in, because a stop at 3195 would be
    // met there at once.
    rig_.Quote("rb2605", 3200);
    StopSheet sheet(rig_.account(), {GbkView("rb2605"), kLong}, [](const QString&) {});
    change(sheet);
    EXPECT_EQ(sheet.Save(), std::nullopt);
  };
  // All 5 lots have fired, and the sheet decides how many come back after the refusal. A cleared
  // sheet brings back none, an untouched one all 5. A new stop for 2 lots leaves 3 to return at
  // 3190, whether it lies below or above the old price, and one for all 5 leaves none. The notice
  // that the stop remains in force is due only where lots do return.
  const struct {
    std::function<void(StopSheet&)> change;
    Lots listed;
    const char* told;
  } cases[] = {{[](StopSheet& sheet) { sheet.Clear(); }, {}, nullptr},
               {[](StopSheet&) {}, {{3190, 5}}, "止损止盈继续有效"},
               {set(2, 3100), {{3190, 3}, {3100, 2}}, "止损止盈继续有效"},
               {set(2, 3195), {{3195, 2}, {3190, 3}}, "止损止盈继续有效"},
               {set(5, 3100), {{3100, 5}}, nullptr}};
  Hold(5);
  for (const auto& [change, listed, told] : cases) {
    SCOPED_TRACE(testing::PrintToString(listed));
    rig_.Quote("rb2605", 3200);
    rig_.PassSeconds(60);
    SetStops({{.volume = 5, .stop_price = 3190}});
    rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kWithholdExchangeId});
    const int number = Fire();
    ASSERT_THAT(Listed(), IsEmpty());
    // The save falls between the firing and the refusal, while the order is still open and the
    // list is empty.
    edit(change);
    // Each reason is told once.
    desk().Reject(number, FormatGbk("已闭市%i", number));
    rig_.Settle();
    EXPECT_EQ(Listed(), listed);
    EXPECT_THAT(Notices(), told ? testing::Matcher<std::string>(HasSubstr(told)) : IsEmpty());
  }
}

// Both were made in the same second.
TEST_F(StopsUnderWay, ARemovedOneIsNotTakenForAnotherThatTheSameSaveHasChanged) {
  // Of 7 lots 4 are in a resting close, which leaves 3 for the stop at 3190. Its other 2 stay
  // listed beside the 2 at 3150.
  Hold(7);
  Close(4);
  SetStops({{.created = TradeTimeNow(), .volume = 5, .stop_price = 3190},
            {.created = TradeTimeNow(), .volume = 2, .stop_price = 3150}});
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kWithholdExchangeId});
  const int number = Fire();
  ASSERT_EQ(Listed(), (Lots{{3190, 2}, {3150, 2}}));
  // The last entry is the one at 3150. Saving it alone, with a new price, removes the 3190 entry
  // in the same step.
  StopOrder kept = rig_.Position("rb2605")->stops.entries.back();
  kept.stop_price = 3140;
  SetStops({kept});
  desk().Reject(number, "已闭市");
  rig_.Settle();
  // The 3 refused lots belonged to the removed entry and must not return. Had they been taken for
  // lots of the changed one, 3140 would show more than its own 2.
  EXPECT_EQ(Listed(), (Lots{{3140, 2}}));
}

TEST_F(StopsUnderWay, OneThatEndsWithoutClosingItsLotsIsToldUnlessTheUserHasCancelledIt) {
  constexpr auto kAtTrigger = TradeSettings::kStopAtTrigger;
  constexpr auto kAtOpposite = 0;
  // The ways in which an order for 3 lots ends. A cancel after one fill leaves 2 to be told, at
  // either price setting. Six seconds without a fill lead to a cancel for time, with all 3 left.
  // An order that the user cancels himself is not told.
  const struct {
    int price;
    std::function<void(int)> end;
    const char* told;
  } cases[] = {{kAtOpposite, [this](int number) { Cancel(number, 1); }, "2手没有成交：交易所撤单"},
               {kAtTrigger, [this](int number) { Cancel(number, 1); }, "2手没有成交：交易所撤单"},
               {kAtOpposite, [this](int) { rig_.PassSeconds(6); }, "3手没有成交：超时撤单"},
               {kAtOpposite,
                [this](int number) {
                  ASSERT_TRUE(rig_.session().Unlock(kTraderPassword));
                  rig_.account().orders().CancelOrders(std::vector{number});
                  rig_.Settle();
                },
                nullptr}};
  Hold(12);
  // Otherwise the rest would be ordered anew, and its end would not be final.
  Set(&TradeSettings::re_input_order_s, false);
  for (const auto& [price, end, told] : cases) {
    SCOPED_TRACE(told ? told : "by hand");
    Set(&TradeSettings::stop_l_price, price);
    rig_.Quote("rb2605", 3200);
    SetStops({{.volume = 3, .stop_price = 3190}});
    const int number = Fire();
    // The orders end while the session is locked, so the notice may not depend on an unlocked one.
    // Only the case by hand has to unlock, in order to cancel.
    rig_.session().Lock();
    end(number);
    rig_.account().refresh().Start();
    rig_.Settle();
    EXPECT_THAT(Notices(), told ? testing::AllOf(HasSubstr(told), HasSubstr("已没有止损止盈"))
                                : testing::Matcher<std::string>(IsEmpty()));
    EXPECT_THAT(Listed(), IsEmpty());
    // The case by hand has unlocked already, so the result of this call does not matter.
    std::ignore = rig_.session().Unlock(kTraderPassword);
  }

  SetStops({{.volume = 3, .stop_price = 3190}});
  // This order gets no answer at all. The 25 seconds outlast the wait for one, and the notice then
  // gives the silence of the counter as the reason.
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kIgnore});
  Fire();
  rig_.session().Lock();
  rig_.PassSeconds(25);
  EXPECT_THAT(Notices(), HasSubstr("3手没有成交：下单超时，柜台没有应答"));
}

// The exchange takes 200 lots at any price.
TEST_F(StopsUnderWay, LotsThatNeverHadAnOrderKeepTheirStopUnlessTheUserHasCancelledIt) {
  Hold(500);
  // The requests are cleared just before the firing, so the later checks count only what this
  // round has sent.
  const auto fire_all = [this] {
    rig_.Quote("rb2605", 3200);
    SetStops({{.volume = 500, .stop_price = 3190}});
    rig_.broker().requests().clear();
    return Fire();
  };
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  const int unanswered = fire_all();
  // While the answer is awaited nothing is listed. The loop ends as soon as the 300 lots that had
  // no order return, and the limit of 25 seconds keeps it from running on if they do not.
  for (int second = 0; second < 25 && Listed().empty(); ++second) rig_.PassSeconds(1);
  EXPECT_EQ(Listed(), (Lots{{3190, 300}}));
  EXPECT_THAT(rig_.Inserts(), VolumesAre(200));
  // Takes the price off the stop, so that the 300 do not fire again before the late answer.
  rig_.Quote("rb2605", 3200);
  desk().Reject(unanswered, "已闭市");
  rig_.broker().links().ReleaseAnswers();
  rig_.PassSeconds(12);
  // With the refusal the 200 lots of the order join the 300 again.
  EXPECT_EQ(Listed(), (Lots{{3190, 500}}));

  Set(&TradeSettings::re_input_order_s, false);
  // Fifty of the 200 are filled and 150 end without a stop, since nothing is ordered anew. The 300
  // that were not part of the order keep theirs.
  Cancel(fire_all(), 50);
  EXPECT_EQ(Listed(), (Lots{{3190, 300}}));
  rig_.PassSeconds(2);
  rig_.Quote("rb2605", 3189);
  rig_.PassSeconds(2);
  // At 3189 the 300 fire again, and as one order takes no more than 200, a hundred still wait. The
  // cancelling of all orders that follows must end the stop of these as well.
  EXPECT_THAT(rig_.Inserts(), VolumesAre(200, 200));
  rig_.account().orders().CancelAllOrders();
  rig_.Settle();
  EXPECT_THAT(Listed(), IsEmpty());

  const int moved = fire_all();
  // The user moves the order to 3180 and it goes out again with its 200 lots, which is the second
  // request. The remaining lots must not follow it, and keep their stop: 450 held less 200 gives
  // 250.
  EXPECT_EQ(rig_.account().orders().ModifyOrder(moved, 3180, 0, {}), OrderError::kNone);
  rig_.Settle();
  EXPECT_THAT(rig_.Inserts(), VolumesAre(200, 200));
  EXPECT_EQ(Listed(), (Lots{{3190, 250}})) << "50 of the 500 have been closed";
}

TEST_F(StopsUnderWay, TheRestEndsWithTheLotsThatItWasToCloseAndLeavesNewOnesAlone) {
  Hold(5);
  // The same task as that of a stop, but started by hand: all held lots at the market price. Like
  // Fire(), it gives the number of its order.
  const auto close_all = [this] {
    const int number = rig_.broker().next_order_number();
    const OrderScript task{.instrument_id = GbkView("rb2605"),
                           .direction = TradeDirection::kSell,
                           .offset = OffsetFlag::kClose,
                           .volume = rig_.Held("rb2605"),
                           .price_kind = TaskPriceKind::kMarket};
    EXPECT_TRUE(rig_.account().tasks().StartByHand({&task, 1}));
    rig_.Settle();
    return number;
  };
  // In both rounds 5 lots are to be closed and one is filled. Three more are closed elsewhere, so
  // one old lot remains when 4 new ones are bought. The rest may close that one only, although 5
  // are held.
  for (const bool of_stop : {true, false}) {
    SCOPED_TRACE(of_stop);
    if (of_stop) SetStops({{.volume = 5, .stop_price = 3190}});
    const int number = of_stop ? Fire() : close_all();
    Cancel(number, 1);
    desk().Fill(Close(3));
    rig_.Settle();
    rig_.broker().requests().clear();
    desk().Fill(rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 4));
    rig_.PassSeconds(6);
    EXPECT_THAT(rig_.Inserts(), VolumesAre(4, 1)) << "one of the old lots was left";
    // The order of the rest: number is the task's first order, number + 1 the close of 3 and
    // number + 2 the purchase.
    desk().Fill(number + 3);
    rig_.Settle();

    // Now with none left.
    Cancel(close_all(), 1);
    desk().Fill(Close(3));
    desk().Fill(rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5));
    // Cleared after the purchase this time, so that even a single request would show.
    rig_.broker().requests().clear();
    rig_.PassSeconds(6);
    EXPECT_THAT(rig_.Inserts(), IsEmpty());
    EXPECT_EQ(rig_.account().tasks().state(), OrderTaskRunner::State::kIdle);
  }
}

// Of the 300 others, 200 fit into one order, and what that has left goes out in the same second.
TEST_F(StopsUnderWay, ThoseThatLackLotsGetWhatAnOrderHasLetGoOfAlsoAsTheRestTakesAsMany) {
  Hold(400);
  const int close = Close(100);
  SetStops({{.volume = 400, .stop_price = 3190}});
  const int number = Fire();
  rig_.PassSeconds(4);
  // Drops the first order from the count, which leaves the orders that follow the cancels.
  rig_.broker().requests().clear();
  Cancel(number, 100);
  Cancel(close);
  rig_.PassSeconds(1);
  // 400 lots less 100 filled leaves 300, all free once both orders are gone. At 200 an order that
  // makes 200 and 100, both within the one second that passed.
  EXPECT_THAT(rig_.Inserts(), VolumesAre(200, 100));
}

// The exchange takes 500 lots at a limit. The other hundred are closed elsewhere before its
// answer, with which the link goes down.
TEST_F(StopsUnderWay, TheRestGetsBackNoLotsThatAnEarlierOrderIsClosing) {
  Hold(600);
  Set(&TradeSettings::stop_l_price, TradeSettings::kStopAtTrigger);
  SetStops({{.volume = 600, .stop_price = 3190}});
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  const int number = Fire();
  // A copy of the program's own request, cut to 100 lots. It is placed at the desk directly, so
  // Inserts() does not show it, but it takes the next order number.
  OrderRequest elsewhere = rig_.Inserts()[0];
  elsewhere.volume = 100;
  ASSERT_FALSE(desk().Place(rig_.broker().Account(kTraderAccount), elsewhere).refusal);
  desk().Fill(number + 1);
  rig_.broker().links().Drop();
  rig_.PassSeconds(25);
  // 600 less the 100 closed elsewhere leaves 500, and the first order is for just these. An order
  // for the other hundred would close lots that are already being closed.
  EXPECT_EQ(rig_.Held("rb2605"), 500);
  EXPECT_THAT(rig_.Inserts(), VolumesAre(500));
  EXPECT_THAT(Listed(), IsEmpty());
}

// Of twenty lots five are in a close by hand, and ten never had a stop but for the last case. There
// the list still covers five, whichever they are.
TEST_F(StopsUnderWay, AfterTheProgramHasDiedTheNextLoginNamesTheLotsThatTheyHaveNotClosed) {
  // An order for 10 with 4 filled leaves 6 to be named, and none if these fill before the next
  // login. Fills of the close by hand change nothing. With a stop for 20 only 15 lots are free, so
  // 5 stay listed. After the close by hand 15 are held, and 15 less the 5 that are covered gives
  // 10.
  const struct {
    int stopped;
    bool is_answered;
    int filled_before;
    int filled_since;
    int by_hand;
    const char* named;
  } cases[] = {{10, true, 4, 0, 0, "买持仓6手"},   {10, true, 4, 6, 0, nullptr},
               {10, true, 4, 0, 5, "买持仓6手"},   {10, true, 4, 6, 5, nullptr},
               {10, false, 0, 0, 5, "买持仓10手"}, {10, false, 0, 10, 5, nullptr},
               {20, true, 0, 0, 5, "买持仓10手"}};
  Hold(20);
  for (const auto& [stopped, is_answered, filled_before, filled_since, by_hand, named] : cases) {
    SCOPED_TRACE(testing::Message() << stopped << is_answered << filled_since << by_hand);
    const int close = Close(5);
    SetStops({{.volume = stopped, .stop_price = 3190}});
    const int number = rig_.broker().next_order_number();
    rig_.Quote("rb2605", 3189);
    // Without this step the program ends before it has seen an answer to its order.
    if (is_answered) rig_.Settle();
    if (filled_before > 0) desk().Fill(number, filled_before);
    if (is_answered) rig_.Settle();
    rig_.Quote("rb2605", 3200);
    rig_.Restart();
    // These fills happen while the program is not running, so it can learn of them only at the
    // login.
    if (filled_since > 0) desk().Fill(number, filled_since);
    if (by_hand > 0) desk().Fill(close, by_hand);
    ASSERT_TRUE(rig_.LogIn());
    rig_.Settle();
    EXPECT_THAT(Notices(), named ? testing::AllOf(HasSubstr("止损止盈已触发，但尚未全部平仓"),
                                                  HasSubstr(named))
                                 : testing::Matcher<std::string>(IsEmpty()));
    // The close by hand and the stop's own order. A third request would mean that the login had
    // sent an order by itself.
    EXPECT_THAT(rig_.Inserts(), SizeIs(2)) << "it only tells";
    // A second login must be silent, as the lots are named once.
    rig_.Restart();
    ASSERT_TRUE(rig_.LogIn());
    EXPECT_THAT(Notices(), IsEmpty());
    rig_.broker().requests().clear();
    for (const int order : {number, close}) desk().Cancel(order);
    rig_.Quote("rb2605", 3200);
    // Makes up the position to 20 lots again for the next case.
    const int closed = 20 - rig_.Held("rb2605");
    if (closed > 0) {
      rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = closed, .open_price = 3000});
    }
    rig_.account().refresh().Start();
    rig_.Settle();
  }
}

// At each save in turn, which takes three steps. Their orders get no answer, or are refused and
// they come back. Two of the seven lots never had a stop.
TEST_F(StopsUnderWay, WhereverTheProgramDiesAsTheyAndAConditionFireEachIsStillThereOrNamed) {
  Hold(7);
  for (const BrokerMishap mishap : {BrokerMishap::kIgnore, BrokerMishap::kRefuse}) {
    bool has_died = true;
    // Each round lets the writing fail three steps later, which is one save further on. The round
    // in which the fault no longer strikes has written everything and is the last.
    for (int write = 1; has_died; write += 3) {
      SCOPED_TRACE(testing::Message() << CodeOf(mishap) << ", " << write);
      const auto condition = rig_.account().conditions().Add({.instrument_id = GbkView("rb2605"),
                                                              .confirmations = 1,
                                                              .kind = ConditionKind::kFalling,
                                                              .volume = 1,
                                                              .trigger_price = 3190,
                                                              .created = TradeTimeNow()});
      SetStops({{.volume = 3, .stop_price = 3190}, {.volume = 2, .stop_price = 3191}});
      // Three times, for the orders of the two stops and of the condition, which the same quote
      // sets off.
      rig_.broker().faults().Add<gateway::InsertOrder>({.mishap = mishap, .times = 3});
      {
        // The fault lasts until after the restart, so nothing can be saved on the way out either.
        const FileFault dead(write, FileFault::Lasting::kFromThenOn);
        rig_.Quote("rb2605", 3189);
        // The refusal has to arrive before the program dies, so that the return of the stops is
        // among the saves that are cut off.
        if (mishap == BrokerMishap::kRefuse) rig_.Settle();
        has_died = dead.struck();
        rig_.Restart();
      }
      rig_.broker().faults().Clear();
      rig_.Quote("rb2605", 3200);
      Notices();
      ASSERT_TRUE(rig_.LogIn());
      const QString told = rig_.events().TakeNotices().join(u'\n');
      // The stops covered 5 of the 7 lots. What the list no longer covers must be named: with 2
      // lots still listed that is 3, and with all 5 there must be no such text.
      const int bare = 5 - rig_.Position("rb2605")->stops.TotalVolume();
      // Takes the one digit that follows the words for a long position. One is enough, as no more
      // than 5 can be bare.
      EXPECT_EQ(told.section("买持仓", 1).left(1), bare > 0 ? QString::number(bare) : QString());
      ConditionOrderBook& conditions = rig_.account().conditions();
      // A condition that counts as finished must have been named, and one that was named must not
      // be still waiting.
      EXPECT_EQ(told.contains("1手没有下单"), conditions.Find(*condition)->IsFinished());
      conditions.Delete({{*condition}});
    }
  }
}

// Two of the five lots are on their way out as he gives the others a stop.
TEST_F(StopsUnderWay, WhereverTheProgramDiesAsTheUserSetsAnotherThoseThatHaveFiredAreNamed) {
  Hold(5);
  bool has_died = true;
  // Goes through the user's save three steps at a time, until one round gets by without the fault.
  for (int write = 1; has_died; write += 3) {
    SCOPED_TRACE(write);
    SetStops({{.volume = 2, .stop_price = 3190}});
    const int number = Fire();
    rig_.Quote("rb2605", 3200);
    {
      const FileFault dead(write, FileFault::Lasting::kFromThenOn);
      SetStops({{.volume = 3, .stop_price = 3100}});
      has_died = dead.struck();
      rig_.Restart();
    }
    Notices();
    ASSERT_TRUE(rig_.LogIn());
    // The 2 fired lots are named whether or not the new stop for the other 3 was written.
    EXPECT_THAT(Notices(), HasSubstr("买持仓2手"));
    desk().Cancel(number);
    rig_.Settle();
    SetStops({});
    Notices();
  }
}

TEST_F(StopsUnderWay, WhatIsKeptForTheNextLoginNamesEachPositionsOwnOrders) {
  // Held before Hold(), whose login then lists both positions.
  rig_.broker().Hold(kTraderAccount, {.code = "IF2603", .volume = 1, .open_price = 4000});
  Hold(2);
  SetStops({{.volume = 2, .stop_price = 3190}});
  rig_.SetStops("IF2603", kLong, {{.volume = 1, .stop_price = 4090}});
  Fire();
  rig_.Quote("IF2603", 4089);
  rig_.PassSeconds(1);
  const Profile state(ReadBytes(AccountFolder("8801") / "stopstate.ini"));
  const std::vector<Profile::Entry> fired = state.Entries("Fired");
  ASSERT_THAT(fired, SizeIs(2));
  // Two parts for either position. If one had taken in the order of the other as well, its value
  // would be longer.
  for (const Profile::Entry& position : fired) EXPECT_EQ(position.value.Split(' ').size(), 2u);
}

// Another stop is saved in the same second.
TEST_F(StopsUnderWay, OneWhoseOrderHasFilledIsNotNamedAfterTheProgramHasDied) {
  Hold(5);
  Set(&TradeSettings::stop_l_price, TradeSettings::kStopAtTrigger);
  SetStops({{.volume = 2, .stop_price = 3190}});
  desk().Fill(Fire());
  rig_.Settle();
  // This save comes after the fill and must not carry the filled order along as one still open.
  SetStops({{.volume = 1, .stop_price = 3100}});
  rig_.Restart();
  ASSERT_TRUE(rig_.LogIn());
  EXPECT_THAT(Notices(), IsEmpty());
}

// As while it settles, which may go on into the next trading day.
TEST_F(StopsUnderWay, LotsThatTheBrokerDoesNotListAtThatLoginAreNamedOnceItDoes) {
  // How often the trading day changes before the positions are listed again. Up to one change the
  // lots are still named, after two no longer. Lots whose order has filled are not named at all.
  const struct {
    bool is_filled;
    int days;
    const char* named;
  } cases[] = {
      {false, 0, "买持仓10手"}, {false, 1, "买持仓10手"}, {false, 2, nullptr}, {true, 0, nullptr}};
  for (const auto& [is_filled, days, named] : cases) {
    SCOPED_TRACE(testing::Message() << is_filled << days);
    Hold(10);
    SetStops({{.volume = 10, .stop_price = 3190}});
    const int number = Fire();
    rig_.Restart();
    if (is_filled) desk().Fill(number);
    BrokerLedger& ledger = rig_.broker().Account(kTraderAccount).ledger;
    // The broker now lists no positions, while the old ledger is kept to be put back later. If the
    // order was to fill, it has done so already.
    const BrokerLedger held = std::exchange(ledger, {});
    for (int day = 0; day <= days; ++day) {
      if (day > 0) rig_.model().RollDay();
      rig_.Restart();
      ASSERT_TRUE(rig_.LogIn());
      EXPECT_THAT(Notices(), IsEmpty());
    }
    ledger = held;
    // The fill has emptied the old ledger. These are 10 other lots of the same contract, which
    // must not be mistaken for unclosed ones.
    if (is_filled)
      rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 10, .open_price = 3000});
    // The second pass expects silence, since the lots are named only at the first listing.
    for (const char* told : {named, static_cast<const char*>(nullptr)}) {
      rig_.account().refresh().Start();
      rig_.Settle();
      EXPECT_THAT(Notices(), told ? testing::Matcher<std::string>(HasSubstr(told)) : IsEmpty());
    }
    desk().Cancel(number);
    ledger = {};
    rig_.session().Close();
  }
}

// After some refusals the next try is half a minute away.
TEST_F(StopsUnderWay, WhatAMarketAtRestHasRefusedGoesOutAsItOpens) {
  constexpr auto kAuction = gateway::ExchangePhase::kAuctionMatching;
  // Quotes at the stop's price for 20 seconds, so that tries are refused and the next one moves
  // far off. The stop must still be listed whole afterwards.
  const auto refuse_for_long = [this] {
    SetStops({{.volume = 5, .stop_price = 3190}});
    Fire();
    for (int second = 0; second < 20; ++second) {
      rig_.Quote("rb2605", 3189);
      rig_.PassSeconds(1);
    }
    EXPECT_EQ(Listed(), (Lots{{3190, 5}}));
    rig_.broker().requests().clear();
  };
  Hold(5);
  rig_.broker().SetPhase("rb2605", kAuction);
  refuse_for_long();
  rig_.broker().SetPhase("rb2605", gateway::ExchangePhase::kContinuous);
  // No second passes here, so the order that follows is due to the opening and not to the next
  // timed try.
  rig_.Settle();
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5));
  rig_.account().tasks().Dismiss();
  desk().Cancel(rig_.broker().next_order_number() - 1);
  rig_.Settle();

  rig_.broker().faults().Add<gateway::InsertOrder>({.text = "未开市", .times = 5});
  refuse_for_long();
  rig_.broker().faults().Clear();
  // This time the phase does not change. A quote with both a bid and an ask is the sign that the
  // market has opened.
  rig_.Quote("rb2605", 3189, 3189, 3190, 1);
  rig_.Settle();
  EXPECT_THAT(rig_.Inserts(), VolumesAre(5));
}

// One lot waits behind a close at a better price, or the broker keeps refusing its order. Then four
// are bought at the same price.
TEST_F(StopsUnderWay, OneThatMoreLotsHaveJoinedIsToldOfAndTriedAnew) {
  // Gives bought lots a stop by themselves. Hold() is not used in this test, so matching stays on
  // and the purchases fill at once.
  PresetTradeSetting("AutoBuyStop", "rb", "10,0,0");
  for (const bool is_refused : {false, true}) {
    SCOPED_TRACE(is_refused);
    rig_.broker().Account(kTraderAccount).ledger = {};
    ASSERT_TRUE(rig_.LogIn());
    for (const int bought : {1, 4}) {
      rig_.Trade("rb2605", 3200);
      rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, bought);
      const int held = rig_.Held("rb2605");
      // A close of all held lots leaves none free, so the stop fires but cannot place an order.
      const int close = is_refused ? 0 : Close(held);
      if (is_refused)
        rig_.broker().faults().Add<gateway::InsertOrder>({.text = "资金不足", .times = 9});
      rig_.broker().requests().clear();
      Fire();
      // The flag serves as the count: one request if the broker refuses it, none if the lots are
      // tied up.
      EXPECT_THAT(rig_.Inserts(), SizeIs(is_refused));
      for (int second = 0; second < 9; ++second) {
        rig_.Quote("rb2605", 3189);
        rig_.PassSeconds(1);
      }
      // The first time one lot is named and the second time all 5, so the joined stop is reported
      // again with its new volume.
      EXPECT_THAT(Notices(), HasSubstr(Format("%i手没有下单", held).toStdString()));
      rig_.broker().faults().Clear();
      if (!is_refused) Cancel(close);
    }
  }
}

// The broker reads nothing more from the link on which it went.
TEST_F(StopsUnderWay, OneWhoseOrderWasLostWithTheLinkFiresAgainIfItsPriceStillHolds) {
  Hold(5);
  for (const double price : {3189, 3195}) {
    SCOPED_TRACE(price);
    SetStops({{.volume = 5, .stop_price = 3190}});
    rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kDropBefore});
    const int number = rig_.broker().next_order_number();
    rig_.Quote("rb2605", 3189);
    rig_.model().Carry();
    // The price after the loss decides: at 3189 the stop is still met, at 3195 it is not.
    rig_.Quote("rb2605", price);
    rig_.PassSeconds(2);
    // The lost order did not reach the desk and used no number. A step of one is therefore the
    // second firing alone.
    EXPECT_EQ(rig_.broker().next_order_number() - number, price < 3190 ? 1 : 0);
    EXPECT_EQ(Listed(), price < 3190 ? Lots() : (Lots{{3190, 5}}));
    EXPECT_THAT(Notices(), testing::Not(HasSubstr("已没有止损止盈")));
    if (price < 3190) desk().Cancel(number);
    rig_.Settle();
    rig_.Quote("rb2605", 3200);
    Notices();
  }
}

TEST_F(StopsUnderWay, WhatBecomesOfAnOrderWhoseTaskTheUserHasGivenUpIsTold) {
  const struct {
    BrokerFault fault;
    const char* told;
  } cases[] = {{{.text = "资金不足"}, "]没有下单，请检查持仓和委托：\r\n资金不足"},
               {{BrokerMishap::kIgnore}, "]没有得到应答，请检查持仓和委托：\r\n下单超时"}};
  Hold(5);
  for (const auto& [fault, told] : cases) {
    rig_.Quote("rb2605", 3200);
    SetStops({{.volume = 5, .stop_price = 3190}});
    rig_.broker().faults().Add<gateway::InsertOrder>(fault);
    rig_.Quote("rb2605", 3189);
    // The task is given up without settling first, so the outcome of its order is still unknown at
    // this point.
    rig_.account().tasks().Dismiss();
    rig_.PassSeconds(30);
    EXPECT_THAT(Notices(), testing::AllOf(HasSubstr("执行止损"), HasSubstr(told)));
  }
}

TEST_F(StopsUnderWay, AnOrderAtTheStopsOwnPriceIsNamedOnceTheMarketHasLeftItBehind) {
  Hold(5);
  Set(&TradeSettings::stop_l_price, TradeSettings::kStopAtTrigger);
  SetStops({{.volume = 5, .stop_price = 3190}});
  const int number = Fire();
  desk().Fill(number, 2);
  // One second short of the time out nothing may be told. Two seconds later the 5 less 2 filled
  // are named as 3, and after that no more.
  rig_.PassSeconds(rig_.account().settings().time_out_s - 1);
  EXPECT_THAT(Notices(), IsEmpty());
  rig_.PassSeconds(2);
  EXPECT_THAT(Notices(), HasSubstr("还有3手没有成交"));
  rig_.PassSeconds(20);
  EXPECT_THAT(Notices(), IsEmpty());
}

TEST_F(StopsUnderWay, AnOrderThatQueuesAtALimitIsNamedWhateverTheTimeOut) {
  // With 0 the notice must come as well, here after one second.
  for (const int time_out : {5, 0}) {
    Hold(6);
    Set(&TradeSettings::time_out_s, time_out);
    SetStops({{.volume = 6, .stop_price = 3190}});
    const int number = FireAtLimit();
    rig_.PassSeconds(time_out + 1);
    EXPECT_THAT(Notices(), testing::AllOf(HasSubstr("在跌停价排队，还有6手没有成交"),
                                          testing::Not(HasSubstr("挂单"))));
    rig_.PassSeconds(20);
    EXPECT_THAT(Notices(), IsEmpty());
    desk().Cancel(number);
    rig_.Settle();
    // Empties the account, so that the next Hold() again makes 6 lots and not more.
    rig_.broker().Account(kTraderAccount).ledger = {};
  }
}

// The user has pressed for other orders. Of what he has picked himself he knows.
TEST_F(StopsUnderWay, WhatASweepTakesOfTheirOrdersIsToldOnceForLotsThatAreStillHeld) {
  const auto sweep = [this](int) { rig_.account().orders().CancelAllOrders(); };
  const auto sweep_contract = [this](int) {
    rig_.account().orders().CancelOrders(OrderFilter{.instrument_id = GbkView("rb2605")});
  };
  const auto pick = [this](int number) {
    rig_.account().orders().CancelOrders(std::vector{number});
  };
  // The two orders hold 4 and 2 lots. A sweep leaves 6 to be told, or 4 if the user then closes 2
  // himself, and nothing if he closes all. Orders that he picks one by one are not told.
  const struct {
    std::function<void(int)> cancel;
    int closed;
    const char* told;
  } cases[] = {{sweep, 0, "6手没有成交"},
               {sweep_contract, 2, "4手没有成交"},
               {sweep, 6, nullptr},
               {pick, 0, nullptr}};
  for (const auto& [cancel, closed, told] : cases) {
    SCOPED_TRACE(told ? told : "-");
    Hold(6);
    SetStops({{.volume = 4, .stop_price = 3190}, {.volume = 2, .stop_price = 3191}});
    const int number = FireAtLimit();
    // Lets the notice about queueing at the limit come first, so that it can be discarded.
    rig_.PassSeconds(6);
    Notices();
    cancel(number);
    // Meant for the picked orders. The sweeps ignore the number and simply run twice, which must
    // not double the notice.
    cancel(number + 1);
    rig_.Settle();
    // Closed before the two seconds pass, so the notice has to count the lots held by then and not
    // those cancelled.
    if (closed > 0) desk().Fill(Close(closed));
    rig_.PassSeconds(2);
    EXPECT_THAT(Notices(), told ? testing::AllOf(HasSubstr(told), HasSubstr("已没有止损止盈"))
                                : testing::Matcher<std::string>(IsEmpty()));
    rig_.PassSeconds(5);
    EXPECT_THAT(Notices(), IsEmpty());
    rig_.broker().Account(kTraderAccount).ledger = {};
  }
}

TEST_F(StopsUnderWay, ASweepLeavesNoLotsBareThatHaveAnotherStopLoss) {
  Hold(6);
  SetStops({{.volume = 4, .stop_price = 3190},
            {.volume = 2, .stop_price = 1000},
            {.volume = 4, .take_profit_price = 3400}});
  FireAtLimit();
  rig_.PassSeconds(6);
  Notices();
  rig_.account().orders().CancelAllOrders();
  rig_.Settle();
  desk().Fill(Close(2));
  rig_.PassSeconds(2);
  // 6 lots less 2 closed leaves 4, and the stop at 1000 covers 2 of these. The other 2 are bare,
  // as a take profit does not stand in for a stop loss.
  EXPECT_THAT(Notices(), HasSubstr("2手没有成交"));
}

TEST_F(StopsUnderWay, WhatIsUnfilledWhenTheProgramEndsIsNamedByTheNextLogin) {
  Hold(5);
  // The take profit is for the same 5 lots and must not keep them from being named.
  SetStops({{.volume = 5, .stop_price = 3190}, {.volume = 5, .take_profit_price = 3400}});
  Fire();
  rig_.session().CloseAtExit();
  rig_.Restart();
  ASSERT_TRUE(rig_.LogIn());
  EXPECT_THAT(Notices(), testing::AllOf(HasSubstr("尚未全部平仓"), HasSubstr("买持仓5手")));
}

TEST_F(StopsUnderWay, ARefusalWhileTheBrokerListsNoPositionsIsTold) {
  Hold(5);
  SetStops({{.volume = 5, .stop_price = 3190}});
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kWithholdExchangeId});
  const int number = Fire();
  rig_.broker().Account(kTraderAccount).ledger = {};
  rig_.account().refresh().Start();
  rig_.Settle();
  // The order is still open but its position is gone, so the refusal has no list to bring the stop
  // back to and can only be told.
  ASSERT_FALSE(rig_.Position("rb2605"));
  desk().Reject(number, "已闭市");
  rig_.Settle();
  EXPECT_THAT(Notices(),
              testing::AllOf(HasSubstr("5手没有成交：已闭市"), HasSubstr("已没有止损止盈")));
}

TEST_F(StopsUnderWay, ThoseOfAPositionThatTheBrokerNoLongerListsAreNamedUnlessFillsHaveClosedIt) {
  const std::string lost = "rb2605 买持仓2手，止损 3150";
  for (const bool at_login : {false, true}) {
    SCOPED_TRACE(at_login);
    // The two ways in which the positions are asked for again: by a new login or by a refresh
    // within the session.
    const auto ask_again = [&] {
      if (at_login) {
        rig_.session().Close();
        ASSERT_TRUE(rig_.LogIn());
      } else {
        rig_.account().refresh().Start();
      }
      rig_.Settle();
    };
    Hold(2);
    SetStops({{.volume = 2, .stop_price = 3150}});
    BrokerLedger& ledger = rig_.broker().Account(kTraderAccount).ledger;
    // The position vanishes without any fill. Its stop must then be named, and is not told of
    // again when the position returns.
    const BrokerLedger held = std::exchange(ledger, {});
    ask_again();
    EXPECT_THAT(Notices(), HasSubstr(lost));
    ledger = held;
    ask_again();
    EXPECT_THAT(Notices(), IsEmpty());

    // Set anew for the second half, in which a fill accounts for the missing position, so nothing
    // may be told.
    SetStops({{.volume = 2, .stop_price = 3150}});
    const int number = Close(2);
    if (at_login) {
      rig_.session().Close();
      desk().Fill(number);
      ASSERT_TRUE(rig_.LogIn());
    } else {
      // Unreachable first and dropped second, so that the program cannot reconnect before the fill
      // and hear of it directly.
      rig_.broker().links().SetReachable(false);
      rig_.broker().links().Drop();
      rig_.Settle();
      desk().Fill(number);
      rig_.broker().links().SetReachable(true);
      rig_.PassSeconds(12);
    }
    EXPECT_EQ(rig_.Held("rb2605"), 0);
    EXPECT_THAT(Notices(), IsEmpty());
    rig_.session().Close();
  }
}

}  // namespace
}  // namespace vexa
