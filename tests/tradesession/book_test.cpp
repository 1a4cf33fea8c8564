/*
 * Checks how the trade book keeps orders, fills, positions and funds in agreement while reports
 * come late, twice or not at all. The first tests drive a TradeBook directly, with made-up records
 * and a clock they can advance. The later ones use a rig in which a session trades with a
 * simulated broker that can delay, refuse or repeat its messages. These start from the same four
 * lots, act through the rig or the broker's desk, let the messages settle and then read the book.
 */
#include <gmock/gmock.h>

#include "support/tradesession/trade_rig.h"
#include "tradesession/book/trade_texts.h"
#include "tradesession/sheets/chart_marks.h"

namespace vexa {
namespace {

using testing::SizeIs;

TEST(OrderStatus, HasItsTextAndSaysWhetherItCanBeCancelled) {
  // The submit status changes the text, and can change whether the order still works: status 4 is
  // dead with submit status 4 but alive with 3. Status 5 has two texts, depending on whether
  // something was traded. An unknown status counts as working, so that the order can still be
  // cancelled.
  const struct {
    char status, submit_status;
    int traded;
    const char* text;
    bool working;
  } cases[] = {{'1', '1', 1, "部分成交，申请撤单", true},
               {'1', '3', 1, "部分成交", true},
               {'2', '3', 1, "部分成交 (NQ)", true},
               {'3', '0', 0, "正在申报", true},
               {'3', '3', 0, "已申报，未成交", true},
               {'3', '5', 0, "未成交，拒绝撤单", true},
               {'3', '4', 0, "未成交 (Q)", true},
               {'4', '4', 0, "拒绝申报", false},
               {'4', '3', 0, "未成交 (NQ)", true},
               {'0', '3', 3, "已成交", false},
               {'5', '3', 3, "部分成交，已撤单", false},
               {'5', '3', 0, "未成交，已撤单", false},
               {'a', '0', 0, "正在申报", true},
               {'b', '3', 0, "未触发", true},
               {'c', '3', 0, "已触发", false},
               {'z', '3', 0, "未知", true}};
  for (const auto& [status, submit_status, traded, text, working] : cases) {
    const CVexaOrderField order{.submit_status = SubmitStatus{submit_status},
                                .status = OrderStatus{status},
                                .traded_volume = traded};
    EXPECT_EQ(OrderStatusText(order), text);
    EXPECT_EQ(IsOrderWorking(order), working) << text;
  }
}

TEST(TradeTexts, TrimTrailingZeros) {
  // A zero loses its minus sign, and 100 keeps its zeros because it has no decimal point.
  for (const auto& [number, trimmed] : {std::pair("12.5000", "12.5"),
                                        {"30.0000", "30"},
                                        {"-0.0000", "0"},
                                        {"-0.0500", "-0.05"},
                                        {"100", "100"}}) {
    EXPECT_EQ(TrimTrailingZeros(number), trimmed);
  }
}

TEST(TradeBook, ListedFillsStandInTheOrderOfTheirIdsWithinAContract) {
  const auto fill = [](GbkView code, GbkView id, GbkView time, int volume, double price) {
    return Trade_Lite{.instrument_id = code,
                      .trade_id = id,
                      .trade_time = time,
                      .order_number = 7,
                      .volume = volume,
                      .price = price};
  };
  const TradeEvents events;
  TradeBook book(events);
  // The later fill comes first in the list, and one fill comes twice. Sorting by time would put
  // 00:10 before 23:50, although the night's trading runs past midnight.
  book.ReplaceFills({fill("au", "2", "00:10:00", 3, 12), fill("rb", "5", "22:00:00", 0, 0),
                     fill("au", "1", "23:50:00", 2, 10), fill("au", "1", "23:50:00", 2, 10)});
  // The repeated fill is kept once.
  EXPECT_THAT(book.fills(), SizeIs(3));
  // The cost is counted back from the newest fill: two lots fit into the three bought at 12. Asked
  // for nine, the book answers for the five it knows.
  EXPECT_EQ(book.CalcOpenCostFromTrades({GbkView("au")}, 2).price, 12);
  EXPECT_EQ(book.CalcOpenCostFromTrades({GbkView("au")}, 9).volume, 5);
  // (2 * 10 + 3 * 12) / 5 = 11.2, from fills that came before their order. The rb fill has no
  // volume and adds nothing.
  EXPECT_DOUBLE_EQ(book.StoreOrder({.order_number = 7}).average_fill_price, 11.2);
}

// As a panel that is only told of changes.
struct ShownClosable : TradeObserver {
  explicit ShownClosable(const InvestorPosition_Lite& held)
      : position(held), lots(held.ClosableVolume()) {}
  // The count is refreshed nowhere else, so a right number in it also proves that the book
  // announced the change.
  void OnPositionChanged(const PositionKey&, RowChange) override {
    lots = position.ClosableVolume();
  }

  const InvestorPosition_Lite& position;
  int lots;
};

// Whatever comes between two of these steps must not close the same lots again.
TEST(TradeBook, ACloseTakesItsLotsFromTheMomentItIsSentUntilItsFillsHaveCome) {
  // Stands first so that the tick counts below come from it.
  FakeClock clock(UtcNow());
  TradeEvents events;
  TradeBook book(events);
  const PositionKey key{GbkView("rb")};
  InvestorPosition_Lite& position = book.AddPosition({key, 6});
  ShownClosable shown(position);
  events.Add(shown);
  CVexaOrderField order{.instrument_id = GbkView("rb"),
                        .order_ref = GbkView("1"),
                        .direction = TradeDirection::kSell,
                        .offset = OffsetFlag::kClose,
                        .status = OrderStatus::kUnknown,
                        .order_number = 7,
                        .volume = 2};
  // Reports the same order with a new state and returns what a panel would then show.
  const auto report = [&](OrderStatus status, int traded) {
    order.status = status;
    order.traded_volume = traded;
    book.StoreOrder(order);
    return shown.lots;
  };
  const OrderName name{order.order_ref};
  // Six lots less the two just sent leaves four, before the broker has said anything.
  book.AddSentClose({name, key, 2, TickCount()});
  EXPECT_EQ(shown.lots, 4);
  // The reference ties the report to the close already noted. Counted separately, the two would
  // withhold four lots and show 2.
  EXPECT_EQ(report(OrderStatus::kUnknown, 0), 4);
  EXPECT_EQ(report(OrderStatus::kNoTradeQueueing, 0), 4);
  EXPECT_EQ(report(OrderStatus::kPartTradedQueueing, 1), 4);
  // The order is done, but its fills are not here and the position still has six lots. Releasing
  // the two now would let them be closed again.
  EXPECT_EQ(report(OrderStatus::kAllTraded, 2), 4);
  for (const GbkView id : {GbkView("1"), GbkView("2")}) {
    book.AddFill({.instrument_id = GbkView("rb"),
                  .trade_id = id,
                  .direction = TradeDirection::kSell,
                  .offset = OffsetFlag::kClose,
                  .order_number = 7,
                  .volume = 1});
    EXPECT_EQ(position.ClosableVolume(), 4);
    // Lots held and lots withheld must go down together: 6 - 2, then 5 - 1, then 4 - 0, so four
    // can be closed throughout.
    book.TakeLots(position, 1);
    EXPECT_EQ(position.ClosableVolume(), 4);
  }

  const OrderName refused{GbkView("2")};
  book.AddSentClose({refused, key, 3, TickCount()});
  EXPECT_EQ(shown.lots, 1);
  // A close that was refused gives its three lots back at once.
  book.DropSentClose(refused);
  EXPECT_EQ(shown.lots, 4);

  // The exchange refuses it after its number, and the broker's list leaves it out.
  order.order_ref = GbkView("4");
  order.order_number = 8;
  book.AddSentClose({{order.order_ref}, key, 2, TickCount()});
  EXPECT_EQ(report(OrderStatus::kUnknown, 0), 2);
  EXPECT_EQ(report(OrderStatus::kCancelled, 0), 4);
  // An empty list removes the cancelled order, and its close must not come to life again as one
  // still unanswered.
  book.ReplaceOrders({});
  EXPECT_EQ(shown.lots, 4);

  const OrderName unanswered{GbkView("3")};
  book.AddSentClose({unanswered, key, 3, TickCount()});
  // After five seconds without an answer the three lots are still withheld; after ten they are
  // released.
  for (const int closable : {1, 4}) {
    clock.Advance(std::chrono::seconds(5));
    book.DropLateCloses();
    EXPECT_EQ(shown.lots, closable);
  }
}

// Starts with two lots at 3000 and two at 3100, so an average of 3050, and a last price of 3199.
class Book : public testing::Test {
 protected:
  void SetUp() override {
    for (const double price : {3000, 3100}) {
      rig_.broker().Hold(kTraderAccount, {.code = "rb2605", .volume = 2, .open_price = price});
    }
    ASSERT_TRUE(rig_.LogIn());
    rig_.Trade("rb2605", 3199);
    // Clears what the login asked for, so that CountOf counts only the requests of the test
    // itself.
    rig_.broker().requests().clear();
  }
  OrderDesk& desk() { return rig_.broker().desk(); }
  template <typename Query>
  size_t CountOf() {
    return rig_.broker().Requests<Query>().size();
  }

  TradeRig rig_;
};

TEST_F(Book, OlderLotsAreAskedForAgainOnceSomeAreClosed) {
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  // The new lot costs 3200: (4 * 3050 + 3200) / 5 = 3080.
  EXPECT_DOUBLE_EQ(rig_.Position("rb2605")->open_price, 3080);
  rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 2);
  // Only an estimate, as the client knows the older lots by their average: (2 * 3050 + 3200) / 3 =
  // 3100. In truth the two at 3000 were closed, which the client must ask the broker about.
  EXPECT_DOUBLE_EQ(rig_.Position("rb2605")->open_price, 3100);

  rig_.broker().faults().Add<SinglePositionRequest>({BrokerMishap::kAnswerLate});
  rig_.PassSeconds(7);
  // The answer is held back for these seconds, and no second request may go out meanwhile. Nor may
  // one follow after the answer has come.
  EXPECT_EQ(CountOf<SinglePositionRequest>(), 1u);
  rig_.broker().links().ReleaseAnswers();
  rig_.PassSeconds(4);
  EXPECT_EQ(CountOf<SinglePositionRequest>(), 1u);
  EXPECT_DOUBLE_EQ(rig_.Position("rb2605")->old_open_price, 3100);
  const auto marks = CollectChartOrderMarks(&rig_.account(), rig_.StockOf("rb2605"));
  ASSERT_THAT(marks.positions, SizeIs(1));
  // The corrected average: two older lots at 3100 and one at 3200 make 9400 over three.
  EXPECT_DOUBLE_EQ(marks.positions[0].open_price, 9400.0 / 3);
  EXPECT_EQ(marks.positions[0].volume_multiple, 10);
}

TEST_F(Book, LotsOfTodayThatAnotherTerminalClosesLeaveTheOlderOnesAtTheirPrice) {
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 4);
  // Placed at the broker's desk and not by the client, which has no order of its own for these
  // fills.
  desk().Place(rig_.broker().Account(kTraderAccount), {.exchange_id = GbkView("SHFE"),
                                                       .instrument_id = GbkView("rb2605"),
                                                       .direction = TradeDirection::kSell,
                                                       .offset = OffsetFlag::kCloseToday,
                                                       .price = 3190,
                                                       .volume = 4});
  rig_.PassSeconds(4);
  EXPECT_EQ(rig_.Held("rb2605"), 4);
  // The lots of today are gone, so the price is again the average of 3000 and 3100.
  EXPECT_DOUBLE_EQ(rig_.Position("rb2605")->open_price, 3050);
}

TEST_F(Book, StaleAndRepeatedPushesChangeNothing) {
  // The price lies above the market, so the order waits until the desk fills it.
  const int number = rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 3, 3210);
  desk().Fill(number, 1);
  desk().PushStale(number);
  rig_.Settle();
  // One of three lots is filled. The older report must not raise the frozen volume from 2 to 3
  // again.
  EXPECT_EQ(rig_.Position("rb2605")->frozen_volume, 2);

  desk().RepeatPush(number);
  desk().Cancel(number);
  desk().PushStale(number);
  rig_.Settle();
  // Four lots less the one sold. The cancel frees the other two, and neither the repeated nor the
  // outdated push may undo that.
  EXPECT_EQ(rig_.Position("rb2605")->ClosableVolume(), 3);
  EXPECT_EQ(OrderStatusText(*rig_.book().FindOrder(number)), "部分成交，已撤单");
  EXPECT_EQ(rig_.book().FindOrder(number)->average_fill_price, 3210);
}

TEST_F(Book, TheFundsOfAnOrderNeitherEndARefreshNorPileUp) {
  // The order for six lots thereby comes back as six fills.
  desk().SetLargestFill(1);
  const double before = rig_.book().funds().available;
  rig_.broker().faults().Add<gateway::QueryFunds>({BrokerMishap::kRefuse});
  // Keeps the refresh open, so that the second start by hand finds it unfinished and ends in a
  // notice.
  rig_.broker().faults().Add<gateway::QueryFills>({BrokerMishap::kAnswerLate});
  rig_.account().refresh().StartByHand();
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 6);
  rig_.account().refresh().StartByHand();
  rig_.broker().links().ReleaseAnswers();
  rig_.Settle();
  EXPECT_TRUE(rig_.events().TakeNotices().at(0).startsWith("前次查询尚未完成"));
  // The second start must not have begun another round of queries.
  EXPECT_EQ(CountOf<gateway::QueryPositions>(), 1u);
  // Fewer than the six fills, so the fills do not each bring a query of their own.
  EXPECT_EQ(CountOf<gateway::QueryFunds>(), 3u);
  EXPECT_LT(rig_.book().funds().available, before);
  EXPECT_EQ(rig_.Held("rb2605"), 10);
}

TEST_F(Book, FundsInACurrencyGoOnceTheBrokerNoLongerListsIt) {
  // Delivers one list of funds, record by record, and returns what is then available in the base
  // currency and in dollars.
  const auto available_after = [&](const std::vector<CurrencyFunds>& list) {
    for (const CurrencyFunds& funds : list) {
      rig_.session().HandleTradeReply({.code = ReplyCode::kFunds, .data = funds});
    }
    return std::pair(rig_.book().funds().available,
                     rig_.book().funds(CurrencyIndexOfCode("USD")).available);
  };
  const CurrencyFunds base{.currency = kBaseCurrency, .available = 800};
  const CurrencyFunds dollars{.currency = GbkView("USD"), .available = 50};
  EXPECT_EQ(available_after({base, dollars}), std::pair(800.0, 50.0));
  // The second list has only the base currency, and the 50 dollars of the first must not stay
  // behind.
  EXPECT_EQ(available_after({base}), std::pair(800.0, 0.0));
}

TEST_F(Book, AContractThatTheQuotesLackedIsCaughtUpWhenItReturns) {
  const int number = rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 1, 3210);
  ReplaceTradeNames(kTradeShfe, 2, false);
  rig_.session().RebuildContractInfoList(kTradeShfe);
  // The position outlives its contract, but no longer points to a stock.
  EXPECT_FALSE(rig_.Position("rb2605")->stock.IsValid());
  // This fill comes while the contract is missing and must still count later: four lots less one
  // are three.
  desk().Fill(number);
  rig_.Settle();

  ReplaceTradeNames(kTradeShfe, 1);
  rig_.session().RebuildContractInfoList(kTradeShfe);
  rig_.Settle();
  EXPECT_EQ(rig_.Held("rb2605"), 3);
  EXPECT_EQ(rig_.Position("rb2605")->stock, rig_.StockOf("rb2605"));
}

}  // namespace
}  // namespace vexa
