/*
 * Runs whole sessions against a simulated broker to pin when stops fire, what becomes of their
 * lots and what is on disk afterwards. A typical test gives the broker a position, logs in, stores
 * stops and moves the price, then reads the orders sent, the lots held, the stops left and the
 * notices. When a stop fires, its lots leave the list for an order and come back if that order
 * fails. Automatic stop settings are preset before the login, and Settle or PassSeconds lets
 * pending answers and timers run.
 */
#include <gmock/gmock.h>

#include "core/no_value.h"
#include "marketdata/market/live_quotes.h"
#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "support/platform/allocations.h"
#include "support/tradesession/trade_rig.h"
#include "tradegw/account_folder.h"
#include "tradesession/stops/stop_files.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

constexpr auto kLong = PositionDirection::kLong;
constexpr auto kShort = PositionDirection::kShort;

class Stops : public testing::Test {
 protected:
  // The position is created at the broker, and the terminal learns of it at the next login.
  void Hold(const Gbk& code, int volume, PositionDirection side = kLong) {
    rig_.broker().Hold(kTraderAccount,
                       {.code = code, .side = side, .volume = volume, .open_price = 3000});
  }
  // Long rebar, in another terminal.
  void TradeElsewhere(OffsetFlag offset, int volume) {
    const bool opens = offset == OffsetFlag::kOpen;
    const OrderRequest order{.exchange_id = GbkView("SHFE"),
                             .instrument_id = GbkView("rb2605"),
                             .direction = opens ? TradeDirection::kBuy : TradeDirection::kSell,
                             .offset = offset,
                             .price_type = OrderPriceType::kAnyPrice,
                             .volume = volume};
    // Placed on the broker's desk directly, past the session under test, which sends nothing
    // itself.
    ASSERT_FALSE(rig_.broker().desk().Place(rig_.broker().Account(kTraderAccount), order).refusal);
  }
  // Refers into the position's own list, so take a copy of an entry before a call that changes the
  // list.
  const std::vector<StopOrder>& StopsOf(const Gbk& code, PositionDirection side = kLong) {
    return rig_.Position(code, side)->stops.entries;
  }
  // ApplySettings takes the whole set, so the present one is copied first and the other settings
  // stay as they are.
  void Change(const std::function<void(TradeSettings&)>& change) {
    TradeSettings settings = rig_.account().settings();
    change(settings);
    ASSERT_TRUE(rig_.account().ApplySettings(settings));
  }

  TradeRig rig_;
  // The digits after the contract code give side and purpose: 21 is long and speculative, while a
  // test further down uses 33 for a short hedge.
  const Path rebar_file_ = StopOrderFolder("8801") / "rb260521.sto";
};

TEST_F(Stops, FireAtTheirOwnPriceOnceAndAreSavedFirst) {
  Hold("IF2603", 3);
  ASSERT_TRUE(rig_.LogIn());
  // The stop price is written as a difference so that rounding error gets into it; a last price of
  // 4099.6 must reach it all the same.
  rig_.SetStops("IF2603", kLong,
                {{.volume = 2, .stop_price = 4100.2 - 3 * 0.2}, {.volume = 1, .stop_price = 4000}});
  rig_.Quote("IF2603", 4099.8);
  // A missing last price reaches no stop. The quote after it fires none either, and watching the
  // stops must then cost no allocation.
  GetQuoteRecord(rig_.StockOf("IF2603"))->last = kNoValue;
  rig_.session().MonitorStopsAndConditions(rig_.StockOf("IF2603"));
  EXPECT_THAT(rig_.Inserts(), IsEmpty());
  EXPECT_EQ(CountAllocations([&, stock = rig_.StockOf("IF2603")] {
              StoreQuote(stock, 4100, 4100, 4100.2);
              rig_.session().MonitorStopsAndConditions(stock);
            }),
            0u);

  // 4099.6 fires the two lots. 4099.4 is lower still but finds them gone, so there is one order.
  rig_.Quote("IF2603", 4099.6, 4099.4, 4099.8);
  rig_.Quote("IF2603", 4099.4);
  ASSERT_THAT(rig_.Inserts(), SizeIs(1));
  EXPECT_EQ(rig_.Inserts()[0].volume, 2);
  EXPECT_EQ(rig_.Inserts()[0].price_type, OrderPriceType::kAnyPrice);
  const QString log = ReadText(TradeLogPath("8801", 20260311)).ToQString();
  EXPECT_LT(log.lastIndexOf(" 3006 "), log.indexOf(" 3011 "));
  EXPECT_TRUE(
      log.contains("3003 IF2603|40.9960|40.9940|1|40.9980|1|41.0000|41.0000|41.0020|0.0000"));
  EXPECT_TRUE(
      log.contains("3009 7|自动|IF2603|2|1|0|2|4099.6000|0.0000|0.0000|2000-00-00 00:00:00"));
  EXPECT_TRUE(log.contains(
      "3015 0|1|0|对 IF2603(买,投) 执行止损（止损触发: 4099.6000，浮动: 0.0000，方式: 2,0）"));
}

TEST_F(Stops, FireOnAFullDiskAndAreSavedOnceThereIsRoom) {
  Hold("rb2605", 3);
  Hold("IF2603", 1);
  ASSERT_TRUE(rig_.LogIn());
  rig_.SetStops("rb2605", kLong,
                {{.volume = 1, .stop_price = 3190},
                 {.volume = 1, .stop_price = 3180},
                 {.volume = 1, .stop_price = 3100}});
  {
    // 3189 and 3179 fire one lot each although the writes fail, and the failures yield a single
    // notice. The fault ends with the block, so the change can still be saved before the next
    // login.
    const FileFault full_disk(1, FileFault::Lasting::kFromThenOn);
    for (const double price : {3189, 3185, 3179}) rig_.Trade("rb2605", price);
  }
  EXPECT_THAT(rig_.Inserts(), SizeIs(2));
  EXPECT_THAT(
      rig_.events().TakeNotices(),
      ElementsAre(
          "写文件失败，止损止盈的改动未能保存：退出程序前有效，重新启动后恢复为原设置。  "));

  // Of another position, and not to be read at this login.
  const Path unread = StopOrderFolder("8801") / "IF260321.sto";
  WriteText(unread, "its stops");
  rig_.Restart();
  // Saving the changed position must not touch the file of another one.
  EXPECT_EQ(ReadText(unread), "its stops");
  ASSERT_TRUE(rig_.LogIn());
  ASSERT_THAT(StopsOf("rb2605"), SizeIs(1));
  EXPECT_EQ(StopsOf("rb2605")[0].stop_price, 3100);
}

TEST_F(Stops, AnUnreadableFileIsKeptAndItsPositionNamed) {
  Hold("rb2605", 3);
  // Seven characters and 57 zeros make 64 bytes: the header of 8 and one record of 56. The size is
  // right, so the content has to give the damage away.
  const Gbk zeroed_by_the_disk = Gbk::FromBytes("vxstop2" + std::string(57, 0));
  for (const Gbk& content :
       {Gbk("vxstop9 of a later version"), Gbk("vxstop2"), Gbk(), zeroed_by_the_disk}) {
    WriteText(rebar_file_, content);
    rig_.Restart();
    ASSERT_TRUE(rig_.LogIn());
    const QStringList notices = rig_.events().TakeNotices();
    ASSERT_EQ(notices.size(), 1);
    EXPECT_TRUE(notices[0].contains("rb2605"));
    // The bytes are kept under another name, where a later save of the position cannot overwrite
    // them. Removing the copy lets the next round expect the same name.
    EXPECT_EQ(ReadText(rebar_file_ + ".bad1"), content);
    RemoveFile(rebar_file_ + ".bad1");
  }
}

TEST_F(Stops, AContractThatANewNameTableLacksIsNamed) {
  Hold("rb2605", 1);
  ASSERT_TRUE(rig_.LogIn());
  rig_.SetStops("rb2605", kLong, {{.volume = 1, .stop_price = 3100}});
  // Two name tables in a row lack the contract, yet it is named once.
  for (int strangers = 0; strangers < 2; ++strangers) {
    ReplaceTradeNames(kTradeShfe, strangers, false);
    rig_.session().RebuildContractInfoList(kTradeShfe);
  }
  rig_.Settle();
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("以下合约的行情已中断，其止损止盈和条件单不会触发：rb2605  "));
}

TEST_F(Stops, WaitForSoManyPricesOfTheChosenSeries) {
  Hold("rb2605", 1, kShort);
  ASSERT_TRUE(rig_.LogIn());
  Change([](TradeSettings& settings) {
    settings.stop_trigger_l = 3;
    settings.stop_trigger_method_l = TradeSettings::kWatchBidOrAsk;
    settings.stop_l_price = TradeSettings::kStopAtTrigger;
  });
  rig_.SetStops("rb2605", kShort, {{.volume = 1, .stop_price = 3200}});
  // A short is bought back at the ask, so asks are counted: 3200 and 3201 make two, 3199 starts
  // the count anew, and 3200 and 3202 make two again, one short of three. The bid and last price
  // of 3198 do not reach 3200.
  for (const double ask : {3200, 3201, 3199, 3200, 3202}) {
    rig_.Quote("rb2605", 3198, 3198, ask, 1);
  }
  EXPECT_THAT(rig_.Inserts(), IsEmpty());
  // The third in a row comes from a quote without a book, whose last price of 3200 reaches the
  // stop.
  rig_.Quote("rb2605", 3200, 0, 0);
  EXPECT_THAT(rig_.Inserts(), SizeIs(1));
}

TEST_F(Stops, TrailInWholeStepsAndNeverBack) {
  Hold("IF2603", 1);
  Hold("rb2605", 1, kShort);
  ASSERT_TRUE(rig_.LogIn());
  rig_.SetStops("IF2603", kLong,
                {{.volume = 1, .stop_price = 4090, .float_step = 0.2, .float_base = 4100.2}});
  rig_.SetStops("rb2605", kShort, {{.volume = 1, .stop_price = 3205, .float_step = 2}});
  // 4100.8 is three steps of 0.2 above the base of 4100.2, whatever the rounding error, so 4090
  // becomes 4090.6, and 4099.0 takes nothing back. The short trails from 3200: 3195 is 5 lower,
  // which is two whole steps of 2, so the stop falls by 4 to 3201 and the base to 3196. The odd
  // point stays open for the next step.
  for (const double last : {4100.8, 4099.0}) rig_.Quote("IF2603", last);
  for (const double last : {3200, 3195, 3197}) rig_.Quote("rb2605", last);

  // Read back after a restart, so the trailed prices and the base must have reached the disk.
  rig_.Restart();
  ASSERT_TRUE(rig_.LogIn());
  EXPECT_NEAR(StopsOf("IF2603")[0].stop_price, 4090.6, 1e-9);
  EXPECT_EQ(StopsOf("rb2605", kShort)[0].stop_price, 3201);
  EXPECT_EQ(StopsOf("rb2605", kShort)[0].float_base, 3196);
}

TEST_F(Stops, TrailAtNoGreaterCostBesideManyThatHaveFired) {
  Hold("IF2603", 1);
  Hold("rb2605", 40);
  ASSERT_TRUE(rig_.LogIn());
  // Orders that are not matched stay open, so the fired stops are still on record while the other
  // one trails.
  rig_.broker().desk().SetMatching(false);
  rig_.SetStops("IF2603", kLong,
                {{.volume = 1, .stop_price = 4000, .float_step = 1, .float_base = 4100}});
  const auto trail_to = [this](double last) {
    StoreQuote(rig_.StockOf("IF2603"), last, last, last + 0.2);
    return CountAllocations(
        [this] { rig_.session().MonitorStopsAndConditions(rig_.StockOf("IF2603")); });
  };
  // The first call may allocate what later ones reuse, so the second is the yardstick.
  trail_to(4101);
  const size_t alone = trail_to(4102);
  constexpr int kMany = 40;
  rig_.SetStops("rb2605", kLong, std::vector<StopOrder>(kMany, {.volume = 1, .stop_price = 3190}));
  rig_.Quote("rb2605", 3189);
  rig_.Settle();
  // Forty fired stops may add fewer than forty allocations, which rules out one for each of them.
  EXPECT_LT(trail_to(4103), alone + kMany) << "none for each of them";
  EXPECT_EQ(StopsOf("IF2603")[0].stop_price, 4003);
}

TEST_F(Stops, PriceTheirOrdersAsTheSettingsSay) {
  Hold("rb2605", 10);
  ASSERT_TRUE(rig_.LogIn());
  rig_.broker().desk().SetMatching(false);
  const double mark = rig_.broker().Contract("rb2605").MarkPrice();
  // A long is closed by selling, so the offset of 2 applies and the 7 does not: the bid gives mark
  // - 1 - 2, the ask mark + 1 - 2. The trigger price takes no offset, but mark - 5.01 is rounded
  // down to the tick, mark - 6. A market order carries the price 0.
  const std::pair<int, double> cases[] = {{TradeSettings::kStopAtOpposite, mark - 1 - 2},
                                          {TradeSettings::kStopAtQueue, mark + 1 - 2},
                                          {TradeSettings::kStopAtAnyPrice, 0},
                                          {TradeSettings::kStopAtTrigger, mark - 6}};
  for (const auto& [choice, price] : cases) {
    Change([choice = choice](TradeSettings& settings) {
      settings.stop_p_price = choice;
      settings.price_offset_s = 7;
      settings.price_offset_s_sell = 2;
    });
    rig_.SetStops("rb2605", kLong, {{.volume = 1, .take_profit_price = mark - 5.01}});
    rig_.Quote("rb2605", mark, mark - 1, mark + 1);
    EXPECT_EQ(rig_.Inserts().back().price, price) << choice;
  }
}

TEST_F(Stops, KeepTheLotsOfARestingCloseAndSaySoOnce) {
  Hold("rb2605", 3);
  ASSERT_TRUE(rig_.LogIn());
  rig_.Trade("rb2605", 3200);
  // This close ties up two of the three lots, so at 3180 just one can be sold. The other two keep
  // their stop, and the second price must not repeat the notice.
  const int number = rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 2, 3250);
  rig_.SetStops("rb2605", kLong,
                {{.volume = 2, .stop_price = 3190}, {.volume = 1, .stop_price = 3190}});
  for (const double price : {3180, 3181}) rig_.Trade("rb2605", price);
  EXPECT_EQ(rig_.Held("rb2605"), 2);
  EXPECT_EQ(rig_.Position("rb2605")->stops.TotalVolume(), 2);
  rig_.PassSeconds(1);
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("对 rb2605(买,投) 的止损止盈已触发，2手没有下单：已有平仓挂单，"
                          "撤单后才能执行\r\n\r\n止损止盈继续有效。  "));
  // Without a new price, it only waits for orders to let go of some.
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  rig_.PassSeconds(2);
  EXPECT_EQ(rig_.Held("rb2605"), 3);
  // Once the cancellation has freed them, two lots are sold without a new price. The stop is then
  // used up and leaves the third: 3 - 2 = 1.
  rig_.account().orders().CancelOrders(std::vector{number});
  rig_.PassSeconds(1);
  EXPECT_EQ(rig_.Held("rb2605"), 1);

  // The stop is reached while this close holds its lot. The close fills before the time for a
  // notice has come, so there is nothing left to tell.
  const int filling = rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 1, 3250);
  rig_.SetStops("rb2605", kLong, {{.volume = 1, .stop_price = 3170}});
  rig_.Trade("rb2605", 3165);
  rig_.broker().desk().Fill(filling, 1);
  rig_.PassSeconds(2);
  EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty()) << "it was about to close them";
}

// They are bought at 3185, where the book stands, and the last trade was long ago.
TEST_F(Stops, OfNewLotsDoNotTakeAnOldPriceForANewOne) {
  PresetTradeSetting("AutoBuyStop", "rb", "20,30,5");
  PresetTradeSetting("AutoSellStop", "rb", "20,30,5");
  ASSERT_TRUE(rig_.LogIn());
  // Filled at 3185, a long has its stop at 3165 and its take-profit at 3215, a short at 3205 and
  // 3155. The old last price counts for nothing until volume is traded or the price itself
  // changes, as from 3100 to 3150 in the last case. The book counts once both its sides have got
  // there: for the long stop the ask must be down to 3165, and a missing bid proves nothing.
  const struct {
    PositionDirection side;
    double old_last, last, bid, ask;
    int traded;
    bool fires;
  } cases[] = {
      {kLong, 3100, 3100, 3180, 3190, 0, false}, {kLong, 3100, 3100, 0, 3190, 0, false},
      {kLong, 3100, 3100, 3160, 3165, 0, true},  {kLong, 3100, 3100, 3160, 3190, 1, true},
      {kLong, 3100, 3185, 3180, 3190, 1, false}, {kLong, 3250, 3250, 3180, 3190, 0, false},
      {kLong, 3250, 3250, 3215, 3220, 0, true},  {kShort, 3270, 3270, 3180, 3190, 0, false},
      {kShort, 3270, 3270, 3205, 3210, 0, true}, {kShort, 3100, 3100, 3180, 3190, 0, false},
      {kShort, 3100, 3100, 3150, 3155, 0, true}, {kShort, 3100, 3150, 3180, 3190, 0, true},
  };
  for (const auto& [side, old_last, last, bid, ask, traded, fires] : cases) {
    SCOPED_TRACE(testing::Message() << old_last << " " << last << " " << bid << " " << ask);
    TradeWithDeepBook(rig_.broker(), "rb2605", side == kLong ? 3184 : 3185);
    rig_.Quote("rb2605", old_last, 3180, 3190);
    rig_.Order("rb2605", OpeningDirection(side), OffsetFlag::kOpen, 3);
    rig_.Quote("rb2605", old_last, 3180, 3190);
    ASSERT_EQ(rig_.Held("rb2605", side), 3);
    EXPECT_EQ(StopsOf("rb2605", side)[0].stop_price, side == kLong ? 3165 : 3205);
    rig_.Quote("rb2605", last, bid, ask, traded);
    rig_.Settle();
    EXPECT_EQ(rig_.Held("rb2605", side), fires ? 0 : 3);
    // Fired or not, the next case begins without lots.
    if (!fires) rig_.Order("rb2605", ClosingDirection(side), OffsetFlag::kClose, 3);
  }
}

// The market moves before the broker tells of the fill, and then stands still.
TEST_F(Stops, ThatAreReachedAsTheirFillIsReportedFireWithoutANewQuoteButByNoOldPrice) {
  PresetTradeSetting("AutoBuyStop", "rb", "20,0,0");
  ASSERT_TRUE(rig_.LogIn());
  // A fill at 3185 has its stop at 3165. The first book lies wholly below that and is enough,
  // though the trade at 3100 is older than the fill. In the second case just the old trade is
  // below. In the third, a trade at 3185 shows that the low book was out of date.
  const struct {
    double last, bid, ask;
    // The quote that has the trade itself comes after the report.
    bool catches_up;
    bool fires;
  } cases[] = {{3100, 3095, 3105, false, true},
               {3100, 3180, 3190, false, false},
               {3100, 3095, 3105, true, false}};
  for (const auto& [last, bid, ask, catches_up, fires] : cases) {
    SCOPED_TRACE(testing::Message() << ask << " " << catches_up);
    rig_.PassSeconds(1);
    rig_.Quote("rb2605", last, bid, ask);
    TradeWithDeepBook(rig_.broker(), "rb2605", 3184);
    // Cleared so that Inserts counts this round alone: three purchases and, if the stops fire, one
    // common close.
    rig_.broker().requests().clear();
    for (int fills = 0; fills < 3; ++fills) {
      rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
    }
    rig_.session().RunTradeTimerTasks();
    rig_.Settle();
    EXPECT_EQ(rig_.Held("rb2605"), 3);
    if (catches_up) rig_.Quote("rb2605", 3185, 3184, 3185);
    rig_.PassSeconds(3);
    EXPECT_EQ(rig_.Held("rb2605"), fires ? 0 : 3);
    EXPECT_THAT(rig_.Inserts(), SizeIs(fires ? 4 : 3));
    if (!fires) rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 3);
  }
}

// The last trades before the purchase, and their books, lay below the stop.
TEST_F(Stops, CountNoPricesInARowFromBeforeTheirLotsWereBought) {
  PresetTradeSetting("AutoBuyStop", "rb", "20,0,0");
  ASSERT_TRUE(rig_.LogIn());
  struct Prices {
    double last, bid, ask;
  };
  // Only the last of them fires.
  const std::pair<bool, std::vector<Prices>> cases[] = {
      {false, {{3160, 3180, 3190}, {3159, 3180, 3190}}},
      {false, {{3160, 3155, 3165}}},
      {true, {{3100, 3160, 3175}, {3170, 3160, 3175}}}};
  for (const auto& [by_book, quotes] : cases) {
    SCOPED_TRACE(quotes[0].bid);
    Change([by_book = by_book](TradeSettings& settings) {
      settings.stop_trigger_l = 2;
      settings.stop_trigger_method_l = by_book ? TradeSettings::kWatchBidOrAsk : 0;
    });
    // Two prices in a row are needed. These three lie below the stop of 3165 too, and if they
    // counted, the first new one would already fire it. The second case does fire on a single
    // quote, one whose whole book, 3155 to 3165, has reached the stop as well.
    for (const double old : {3110, 3105, 3100}) rig_.Quote("rb2605", old);
    rig_.Quote("rb2605", 3100, 3180, 3190);
    TradeWithDeepBook(rig_.broker(), "rb2605", 3184);
    rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
    for (const auto& [last, bid, ask] : quotes) {
      // Checked before each quote, so that none but the last can be the one that fired.
      EXPECT_EQ(rig_.Held("rb2605"), 3);
      rig_.Quote("rb2605", last, bid, ask);
      rig_.Settle();
    }
    EXPECT_EQ(rig_.Held("rb2605"), 0);
  }
}

TEST_F(Stops, ThatAreReachedAreNotPutOffByLotsThatJoinThem) {
  PresetTradeSetting("AutoBuyStop", "rb", "20,0,0");
  ASSERT_TRUE(rig_.LogIn());
  const auto volume_is = [](int lots) { return testing::Field(&StopOrder::volume, lots); };
  const auto buy = [this] {
    TradeWithDeepBook(rig_.broker(), "rb2605", 3184);
    rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  };
  // The last price differs, but each lot is filled at 3185, so the stops are equal and merge into
  // one entry of 3.
  for (const double last : {3185, 3186, 3187}) {
    rig_.Quote("rb2605", last, 3180, 3190);
    buy();
  }
  EXPECT_THAT(StopsOf("rb2605"), ElementsAre(volume_is(3)));
  const int number = rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 3, 3250);
  rig_.Quote("rb2605", 3160, 3155, 3190);
  // Both new lots join a stop that is already reached and waits for three tied lots. The next
  // quote sells the two free ones, 5 - 2 = 3, and the cancellation releases the others.
  for (int times = 0; times < 2; ++times) buy();
  rig_.Quote("rb2605", 3160, 3156, 3190);
  rig_.Settle();
  EXPECT_THAT(StopsOf("rb2605"), ElementsAre(volume_is(3)));
  EXPECT_EQ(rig_.Held("rb2605"), 3);
  rig_.account().orders().CancelOrders(std::vector{number});
  rig_.PassSeconds(1);
  EXPECT_EQ(rig_.Held("rb2605"), 0);
}

TEST_F(Stops, ThatWaitForTheirLotsCloseNewOnesAsSoonAsTheseAreFreeAndNoMoreThanTheirOwn) {
  Hold("rb2605", 2);
  ASSERT_TRUE(rig_.LogIn());
  rig_.Trade("rb2605", 3200);
  const int number = rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 2, 3250);
  rig_.SetStops("rb2605", kLong, {{.volume = 2, .stop_price = 3190}});
  rig_.Trade("rb2605", 3180);
  // The new lot has no stop of its own, but it is free, so the waiting one sells it at 3179. That
  // uses one of its two lots. After the cancellation it sells one more and is spent: 3 - 1 - 1 =
  // 1.
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  rig_.Trade("rb2605", 3179);
  EXPECT_EQ(rig_.Held("rb2605"), 2);
  rig_.account().orders().CancelOrders(std::vector{number});
  rig_.PassSeconds(1);
  EXPECT_EQ(rig_.Held("rb2605"), 1);
}

// Their price is touched once, as a close holds the first lots. It fills after others were bought.
TEST_F(Stops, AreLeftForAllLotsThatAreHeldOnceThoseOfAReachedOneAreClosed) {
  PresetTradeSetting("AutoBuyStop", "rb", "20,0,0");
  PresetTradeSetting("AutoSellStop", "rb", "20,0,0");
  ASSERT_TRUE(rig_.LogIn());
  for (const PositionDirection side : {kLong, kShort}) {
    for (const int lots : {1, 4}) {
      SCOPED_TRACE(testing::Message() << CodeOf(side) << lots);
      const auto gain = [&](int ticks) { rig_.Trade("rb2605", 3200 + SignOf(side) * ticks); };
      gain(0);
      rig_.Order("rb2605", OpeningDirection(side), OffsetFlag::kOpen, lots);
      const int number = rig_.Order("rb2605", ClosingDirection(side), OffsetFlag::kClose, lots,
                                    3200 + SignOf(side) * 50);
      // At -20 the stop is reached while the close holds the lots, and at 30 the price has left it
      // again. As the close fills, the lots of the reached stop go with it, and what remains must
      // cover exactly the lots bought later.
      for (const int ticks : {-20, 30}) gain(ticks);
      rig_.Order("rb2605", OpeningDirection(side), OffsetFlag::kOpen, lots);
      // One lot at a time, so that a partly filled close of 4 is seen as well.
      for (int fills = 0; fills < lots; ++fills) rig_.broker().desk().Fill(number, 1);
      rig_.Settle();
      EXPECT_EQ(rig_.Held("rb2605", side), lots);
      EXPECT_EQ(rig_.Position("rb2605", side)->stops.StopLossVolume(), lots);
      rig_.Order("rb2605", ClosingDirection(side), OffsetFlag::kClose, lots);
    }
  }
}

// The close is moved while the price is back above the stop, and cancelled after five were bought.
TEST_F(Stops, ThatHaveWaitedForTheirLotsFireOnceAMovedCloseHasLetGoOfThem) {
  Hold("rb2605", 4);
  ASSERT_TRUE(rig_.LogIn());
  rig_.Trade("rb2605", 3200);
  const auto close_at = [this](double price) {
    return rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 4, price);
  };
  const auto cancel = [this](int number) {
    rig_.account().orders().CancelOrders(std::vector{number});
    rig_.Settle();
  };
  const int first = close_at(3250);
  rig_.SetStops("rb2605", kLong, {{.volume = 4, .stop_price = 3190}});
  for (const double last : {3180, 3200}) rig_.Trade("rb2605", last);
  // The lots are free for a moment here, at 3200, before the moved close takes them again.
  cancel(first);
  const int moved = close_at(3260);
  rig_.PassSeconds(1);
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 5);
  cancel(moved);
  rig_.PassSeconds(1);
  // 4 + 5 - 4 = 5: the waiting stop sells its own four lots once, and neither this close nor the
  // return to 3180 makes it sell a fifth.
  close_at(3300);
  rig_.Trade("rb2605", 3180);
  EXPECT_EQ(rig_.Held("rb2605"), 5);
}

// The price comes back to where the first was bought, and then falls again.
TEST_F(Stops, ThatWaitForTheirLotsAlsoProtectNewOnesThatWereBoughtWithTheSame) {
  PresetTradeSetting("AutoBuyStop", "rb", "20,0,0");
  ASSERT_TRUE(rig_.LogIn());
  // The first lot stays tied to the close at 3250, so its stop waits from the first fall on. The
  // second lot has the same stop price, and the second fall must still sell it: 2 - 1 = 1.
  for (const int held : {1, 2}) {
    rig_.Trade("rb2605", 3185);
    rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
    if (held == 1) rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 1, 3250);
    EXPECT_EQ(rig_.Held("rb2605"), held);
    rig_.Trade("rb2605", 3160);
    EXPECT_EQ(rig_.Held("rb2605"), 1);
  }
}

// One more is bought before the refusal comes. What follows is only a change of the book.
TEST_F(Stops, ThatComeBackAfterARefusalKeepTheFillOfTheirOwnLots) {
  PresetTradeSetting("AutoBuyStop", "rb", "20,0,0");
  ASSERT_TRUE(rig_.LogIn());
  const auto buy = [this](int lots) {
    TradeWithDeepBook(rig_.broker(), "rb2605", 3184);
    rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, lots);
  };
  OrderDesk& desk = rig_.broker().desk();
  // In the first case 3160 is a new price after the first two lots were bought, so these are sold
  // after the refusal and the later one stays: 3 - 2 = 1. In the second, 3100 is older than the
  // lots and the stop was reached by the book alone. The book has recovered by then, so all 3 are
  // kept.
  const struct {
    double old_last, last, bid, ask;
    int held;
  } cases[] = {{3185, 3160, 3155, 3190, 1}, {3100, 3100, 3160, 3165, 3}};
  for (const auto& [old_last, last, bid, ask, held] : cases) {
    SCOPED_TRACE(last);
    rig_.Quote("rb2605", old_last, 3180, 3190);
    buy(2);
    rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kWithholdExchangeId});
    // Read before the quote, because the order that the stop sends takes this number and is
    // rejected by it later. Matching is off so that the order is still open when the third lot is
    // bought.
    const int number = rig_.broker().next_order_number();
    desk.SetMatching(false);
    rig_.Quote("rb2605", last, bid, ask);
    rig_.Settle();
    desk.SetMatching(true);
    buy(1);
    desk.Reject(number, "拒绝");
    rig_.Settle();
    rig_.Quote("rb2605", last, 3180, 3190);
    rig_.PassSeconds(2);
    EXPECT_EQ(rig_.Held("rb2605"), held);
    rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, held);
  }
}

TEST_F(Stops, OfNewLotsKnowOldPricesAlsoWithoutALiveQuoteAndAfterARestart) {
  PresetTradeSetting("AutoBuyStop", "rb", "20,0,0");
  ASSERT_TRUE(rig_.LogIn());
  TradeWithDeepBook(rig_.broker(), "rb2605", 3184);
  // No live quote is there at the fill to compare with, yet the 3100 that follows has to count as
  // older than the lots, also after the restart.
  EndLiveQuote(rig_.StockOf("rb2605"));
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
  for (int times = 0; times < 2; ++times) rig_.Quote("rb2605", 3100, 3180, 3190);
  rig_.Restart();
  ASSERT_TRUE(rig_.LogIn());
  rig_.Quote("rb2605", 3100, 3180, 3190);
  rig_.Settle();
  EXPECT_EQ(rig_.Held("rb2605"), 3);

  // The session's end has left it to be reached out of sight.
  rig_.Restart();
  // One more lot traded since the fill turns the same 3100 into a price from after the purchase,
  // so the stop fires after the login without a new quote.
  GetQuoteRecord(rig_.StockOf("rb2605"))->volume += 1;
  ASSERT_TRUE(rig_.LogIn());
  rig_.Settle();
  EXPECT_EQ(rig_.Held("rb2605"), 0);
}

TEST_F(Stops, ThatAreReachedFireWithoutANewQuoteOnlyByOneOfThePresentSession) {
  Hold("rb2605", 3);
  ASSERT_TRUE(rig_.LogIn());
  rig_.SetStops("rb2605", kLong, {{.volume = 3, .stop_price = 3190}});
  rig_.session().Close();
  rig_.Trade("rb2605", 3180);
  // This refers to the live record. Moving its time to 22:30 makes 3180 a price of another
  // session, which must not fire the stop; putting the old time back makes the same price count.
  QuoteRecord& quote = *GetQuoteRecord(rig_.StockOf("rb2605"));
  const PackedTickTime now =
      std::exchange(quote.time, PackedTickTime(quote.time.month(), quote.time.day(), 22, 30, 0));
  ASSERT_TRUE(rig_.LogIn());
  rig_.PassSeconds(2);
  EXPECT_EQ(rig_.Held("rb2605"), 3);

  rig_.session().Close();
  quote.time = now;
  ASSERT_TRUE(rig_.LogIn());
  rig_.Settle();
  EXPECT_EQ(rig_.Held("rb2605"), 0);
}

// Its lots have an order until the break, or the exchange refuses them one.
TEST_F(Stops, ThatWereReachedBeforeABreakWaitAfterItForATradeOrTheBook) {
  Hold("rb2605", 3);
  TMarketData& market = *GetMarket(kTradeShfe);
  const DateTimeFields morning = market.clock();
  DateTimeFields night = morning;
  night.hour = 22;
  // The 3180 from the night no longer counts by itself. The stop needs a changed last price such
  // as 3100, or a book whose ask has come down to 3190. Where the book is watched, a bid of 3190
  // is enough.
  const struct {
    bool by_book;
    double last, bid, ask;
    bool fires;
  } cases[] = {{false, 3180, 3195, 3205, false},
               {false, 3180, 3170, 3190, true},
               {false, 3100, 3195, 3205, true},
               {true, 3180, 3195, 3205, false},
               {true, 3180, 3190, 3205, true}};
  for (const bool refused : {false, true}) {
    for (const auto& [by_book, last, bid, ask, fires] : cases) {
      SCOPED_TRACE(testing::Message() << refused << " " << last << " " << bid << " " << ask);
      market.SetServerTime(night);
      ASSERT_TRUE(rig_.LogIn());
      Change([by_book = by_book](TradeSettings& settings) {
        settings.stop_trigger_method_l = by_book ? TradeSettings::kWatchBidOrAsk : 0;
      });
      rig_.Trade("rb2605", 3200);
      const int number =
          refused ? 0 : rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 3, 3250);
      // Either way the stop is reached at night and keeps its lots: the resting close holds them,
      // or the exchange takes no order.
      rig_.SetStops("rb2605", kLong, {{.volume = 3, .stop_price = 3190}});
      rig_.broker().SetPhase("rb2605", gateway::ExchangePhase::kNoTrading);
      rig_.Quote("rb2605", 3180);
      rig_.Settle();

      market.SetServerTime(morning);
      rig_.broker().SetPhase("rb2605", std::nullopt);
      if (!refused) rig_.account().orders().CancelOrders(std::vector{number});
      rig_.PassSeconds(2);
      // Two seconds with free lots and an open exchange must not be enough without a new quote.
      EXPECT_EQ(rig_.Held("rb2605"), 3);
      rig_.Quote("rb2605", last, bid, ask);
      rig_.Settle();
      EXPECT_EQ(rig_.Held("rb2605"), fires ? 0 : 3);
      // Brings the position back to 3 lots for the next case.
      if (fires) rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
      rig_.session().Close();
    }
  }
}

TEST_F(Stops, GetTheirLotsBackWhenTheOrderIsRefusedAndTryAgainAfterAPause) {
  for (const BrokerMishap refusal : {BrokerMishap::kRefuse, BrokerMishap::kRefuseAfterNumber}) {
    for (const int choice : {TradeSettings::kStopAtAnyPrice, TradeSettings::kStopAtTrigger}) {
      SCOPED_TRACE(CodeOf(refusal) * 10 + choice);
      Hold("rb2605", 3);
      ASSERT_TRUE(rig_.LogIn());
      Change([&](TradeSettings& settings) { settings.stop_l_price = choice; });
      rig_.Trade("rb2605", 3200);
      rig_.SetStops("rb2605", kLong,
                    {{.volume = 2, .stop_price = 3190}, {.volume = 1, .stop_price = 3100}});
      rig_.broker().requests().clear();
      const int started_before = rig_.account().tasks().started_count();
      // Three refusals, so the fourth order is the one that goes through.
      rig_.broker().faults().Add<gateway::InsertOrder>(
          {.mishap = refusal, .text = "已闭市", .times = 3});
      rig_.Trade("rb2605", 3189);
      EXPECT_THAT(StopsOf("rb2605"), SizeIs(2));
      // Both entries are in the file again: 8 bytes of header and two records.
      EXPECT_EQ(ReadBytes(rebar_file_).size(), 8 + 2 * sizeof(StopOrder));
      // Without a new price there is no new try.
      rig_.PassSeconds(30);
      EXPECT_THAT(rig_.Inserts(), SizeIs(1));

      // A new price brings the next try. The 3189 that follows at once has to wait out a pause,
      // which is not over after one second but is after two.
      rig_.Trade("rb2605", 3190);
      EXPECT_THAT(rig_.Inserts(), SizeIs(2));
      rig_.Trade("rb2605", 3189);
      rig_.PassSeconds(1);
      EXPECT_THAT(rig_.Inserts(), SizeIs(2));
      // One that came during the pause is not lost.
      rig_.PassSeconds(1);
      EXPECT_THAT(rig_.Inserts(), SizeIs(3));
      // The repeated tries belong to one task, which does not count as failed, and the user is
      // told once.
      EXPECT_EQ(rig_.account().tasks().started_count(), started_before + 1);
      rig_.Trade("rb2605", 3190);
      rig_.PassSeconds(4);
      EXPECT_EQ(rig_.Held("rb2605"), 1);
      EXPECT_THAT(StopsOf("rb2605"), SizeIs(1));
      EXPECT_EQ(rig_.account().tasks().failure_count(), 0);
      EXPECT_THAT(rig_.events().TakeNotices(),
                  ElementsAre("对 rb2605(买,投) 的止损止盈已触发，2手没有下单：已闭市\r\n\r\n"
                              "止损止盈继续有效。  "));
      rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 1);
    }
  }
}

TEST_F(Stops, WaitForABuyerButJoinTheQueueOfAMarketAtItsLimit) {
  Hold("rb2605", 3);
  ASSERT_TRUE(rig_.LogIn());
  rig_.broker().desk().SetMatching(false);
  rig_.SetStops("rb2605", kLong,
                {{.volume = 2, .stop_price = 3190}, {.volume = 1, .stop_price = 3100}});
  // Without a bid there is nobody to sell to, so no order is sent and the stop is kept. Two such
  // quotes give one notice.
  for (const double ask : {3189, 3188}) rig_.Quote("rb2605", 3189, 0, ask);
  EXPECT_THAT(StopsOf("rb2605"), SizeIs(2));
  rig_.Settle();
  EXPECT_THAT(rig_.events().TakeNotices(),
              ElementsAre("对 rb2605(买,投) 的止损止盈已触发，2手没有下单：没有买盘\r\n\r\n"
                          "止损止盈继续有效。  "));
  // The stop's order will take this number, and with matching off the test has to fill it by hand.
  const int number = rig_.broker().next_order_number();
  rig_.Quote("rb2605", 3189);
  rig_.broker().desk().Fill(number);
  rig_.Settle();
  EXPECT_EQ(rig_.Held("rb2605"), 1);

  const BrokerContract& contract = rig_.broker().Contract("rb2605");
  const double limit = contract.PriceOf(contract.Quote().limit_down);
  // The session needs the limit in its own record to tell this market from one that merely lacks
  // buyers. At the limit a missing bid does not hold the order back: it is sent at that price to
  // queue, and ten seconds bring no second one.
  GetQuoteRecord(rig_.StockOf("rb2605"))->limit_down = contract.Quote().limit_down;
  rig_.Quote("rb2605", limit, 0, limit);
  rig_.PassSeconds(10);
  ASSERT_THAT(rig_.Inserts(), SizeIs(2));
  EXPECT_EQ(rig_.Inserts()[1].price, limit);
}

TEST_F(Stops, GetTheirLotsBackWhenTheOrderIsRefusedLongAfterItsAnswerWasDue) {
  Hold("rb2605", 2);
  ASSERT_TRUE(rig_.LogIn());
  rig_.SetStops("rb2605", kLong, {{.volume = 2, .stop_price = 3190}});
  rig_.broker().SetPhase("rb2605", gateway::ExchangePhase::kAuctionMatching);
  rig_.broker().desk().RefuseAfterNumber(true);
  rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kAnswerLate});
  rig_.Trade("rb2605", 3189);
  // After 25 seconds without an answer the task counts as failed. The refusal that is released
  // afterwards must still bring the stop back.
  rig_.PassSeconds(25);
  EXPECT_EQ(rig_.account().tasks().failure_count(), 1);
  rig_.broker().links().ReleaseAnswers();
  rig_.Settle();
  EXPECT_THAT(StopsOf("rb2605"), SizeIs(1));
}

TEST_F(Stops, LeaveTheLotsOfATaskThatHasWaitedLongerAndKeepWatchingTheOthers) {
  Hold("rb2605", 5);
  ASSERT_TRUE(rig_.LogIn());
  rig_.Trade("rb2605", 3200);
  rig_.broker().desk().SetMatching(false);
  const int number = rig_.broker().next_order_number();
  const OrderScript closing{.instrument_id = GbkView("rb2605"),
                            .direction = TradeDirection::kSell,
                            .offset = OffsetFlag::kClose,
                            .volume = 3,
                            .price_kind = TaskPriceKind::kMarket};
  rig_.account().tasks().StartByHand({&closing, 1});
  rig_.Settle();
  // Its order cancelled, the task waits to send the three lots again. When the quote reaches the
  // stop, that wait is over and the task goes first with its 3. The stop sends just the other 2
  // and keeps an entry for the 3, without a notice.
  rig_.broker().desk().Cancel(number, "市价单未成交部分已撤销");
  rig_.Settle();
  rig_.SetStops("rb2605", kLong, {{.volume = 5, .stop_price = 3190}});
  rig_.model().Advance(std::chrono::seconds(5));
  rig_.Quote("rb2605", 3189);
  rig_.Settle();
  EXPECT_THAT(rig_.Inserts(), ElementsAre(testing::Field(&OrderRequest::volume, 3),
                                          testing::Field(&OrderRequest::volume, 3),
                                          testing::Field(&OrderRequest::volume, 2)));
  EXPECT_THAT(StopsOf("rb2605"), ElementsAre(testing::Field(&StopOrder::volume, 3)));
  EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty());
}

TEST_F(Stops, DoNotComeBackForLotsThatAreClosedWhileTheRestWaits) {
  Hold("rb2605", 4);
  ASSERT_TRUE(rig_.LogIn());
  rig_.broker().desk().SetMatching(false);
  rig_.SetStops("rb2605", kLong, {{.volume = 4, .stop_price = 3190}});
  const int number = rig_.broker().next_order_number();
  rig_.Trade("rb2605", 3189);
  // Cancelled unfilled, the four lots are to be sent again. Before that happens two are closed by
  // hand, under the next number, so the third order has to be for 2 and not 4, and no stop may
  // return for the lots that are gone.
  rig_.broker().desk().Cancel(number, "市价单未成交部分已撤销");
  rig_.Settle();
  rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 2);
  rig_.broker().desk().Fill(number + 1);
  rig_.Settle();
  rig_.PassSeconds(5);
  ASSERT_THAT(rig_.Inserts(), SizeIs(3));
  EXPECT_EQ(rig_.Inserts()[2].volume, 2);
  EXPECT_THAT(StopsOf("rb2605"), IsEmpty());
}

TEST_F(Stops, WhatIsLeftOfARefusedOneGoesBackToTheFileAtTheEndOfTheSession) {
  Hold("rb2605", 5);
  ASSERT_TRUE(rig_.LogIn());
  rig_.broker().desk().SetMatching(false);
  rig_.SetStops("rb2605", kLong, {{.volume = 5, .stop_price = 3190}});
  const int number = rig_.broker().next_order_number();
  rig_.Trade("rb2605", 3189);
  // Two of five are filled and the rest is cancelled, so three are still to be closed when the
  // session ends. They must go back to the file as a stop, or they would have none at the next
  // login.
  rig_.broker().desk().Fill(number, 2);
  rig_.broker().desk().Cancel(number, "市价单未成交部分已撤销");
  rig_.Settle();
  rig_.session().Close();
  ASSERT_TRUE(rig_.LogIn(TradeStage::kReview));
  EXPECT_THAT(StopsOf("rb2605"), ElementsAre(testing::Field(&StopOrder::volume, 3)));
}

// The first quotes come before the session has heard of the drop.
TEST_F(Stops, ThatAreReachedWithoutALinkFireOnceItIsBackUnlessThePriceHasLeftThem) {
  Hold("rb2605", 6);
  Hold("IF2603", 1);
  ASSERT_TRUE(rig_.LogIn());
  rig_.Trade("rb2605", 3200);
  rig_.SetStops("rb2605", kLong, {{.volume = 6, .stop_price = 3190}});
  // No base is given, so the stop trails from the first 4095. 4089 reaches it while no order can
  // be sent, but at 4100 the price is above it again, so it lives on and has risen by five steps
  // of 1 to 4095.
  rig_.SetStops("IF2603", kLong, {{.volume = 1, .stop_price = 4090, .float_step = 1}});
  rig_.account().conditions().Add({.instrument_id = GbkView("rb2605"),
                                   .confirmations = 1,
                                   .kind = ConditionKind::kFalling,
                                   .price_mode = TaskPriceKind::kMarket,
                                   .volume = 2,
                                   .trigger_price = 3185});
  for (const uint8_t market : {kTradeShfe, kTradeCffex}) GetMarket(market)->ComputeTradingDay();

  rig_.broker().links().SetReachable(false);
  rig_.broker().links().Drop();
  rig_.model().Carry();
  for (int times = 0; times < 2; ++times) {
    rig_.Quote("rb2605", 3189);
    rig_.Quote("IF2603", 4095);
    rig_.Quote("IF2603", 4089);
    rig_.Settle();
  }
  rig_.Quote("IF2603", 4100);
  rig_.Quote("rb2605", 3180);
  rig_.PassSeconds(10);
  EXPECT_THAT(rig_.Inserts(), IsEmpty());

  // The stop closes six lots and the condition opens two, hence two orders and 2 lots held.
  rig_.broker().links().SetReachable(true);
  rig_.PassSeconds(12);
  ASSERT_THAT(rig_.Inserts(), SizeIs(2));
  EXPECT_EQ(rig_.Held("rb2605"), 2);
  ASSERT_THAT(StopsOf("IF2603"), SizeIs(1));
  EXPECT_EQ(StopsOf("IF2603")[0].stop_price, 4095);
  EXPECT_THAT(rig_.events().TakeNotices(), IsEmpty());
}

TEST_F(Stops, CloseNoLotsOfACloseOnItsWayAndKeepThoseUntilItsFateIsKnown) {
  for (const bool refused : {false, true}) {
    SCOPED_TRACE(refused);
    Hold("rb2605", 6);
    ASSERT_TRUE(rig_.LogIn());
    rig_.Trade("rb2605", 3200);
    rig_.SetStops("rb2605", kLong, {{.volume = 6, .stop_price = 3190}});
    if (refused) {
      rig_.broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kRefuseAfterNumber});
    }
    ASSERT_TRUE(rig_.account().orders().SendOrder({.instrument_id = GbkView("rb2605"),
                                                   .direction = TradeDirection::kSell,
                                                   .offset = OffsetFlag::kClose,
                                                   .price = OrderPrice::Market(),
                                                   .volume = 2}));
    // The close of two lots has no answer yet, and lots must not be sold twice, so the stop sends
    // 4 and keeps 2. If the close is refused, the next price sells those; if it fills, they are
    // gone with it.
    rig_.Quote("rb2605", 3189);
    EXPECT_EQ(rig_.Inserts().back().volume, 4);
    rig_.Quote("rb2605", 3188);
    rig_.Settle();
    EXPECT_EQ(rig_.Held("rb2605"), refused ? 2 : 0);
    EXPECT_EQ(rig_.events().TakeNotices().size(), refused ? 1 : 0);
    rig_.Trade("rb2605", 3187);
    EXPECT_EQ(rig_.Held("rb2605"), 0);
  }
}

TEST_F(Stops, TheLotsThatTheyHaveYetToCloseAreKnownWhetherOrNotATaskStillWaits) {
  Hold("rb2605", 5);
  ASSERT_TRUE(rig_.LogIn());
  rig_.broker().desk().SetMatching(false);
  rig_.SetStops("rb2605", kLong,
                {{.volume = 3, .stop_price = 3190}, {.volume = 2, .stop_price = 3180}});
  const int number = rig_.broker().next_order_number();
  rig_.Trade("rb2605", 3190);
  // The first stop went out as a market order, whose task is still there. The second goes out at
  // its trigger price and leaves no task. With one lot filled, 2 + 2 = 4 are still to be closed,
  // and both kinds must be in that sum.
  Change([](TradeSettings& settings) { settings.stop_l_price = TradeSettings::kStopAtTrigger; });
  rig_.Trade("rb2605", 3180);
  rig_.broker().desk().Fill(number, 1);
  rig_.Settle();
  EXPECT_EQ(rig_.account().tasks().task_count(), 1u);
  EXPECT_THAT(rig_.account().tasks().LotsOfFiredStops(),
              ElementsAre(std::pair(PositionKey{GbkView("rb2605")}, 4)));
  rig_.session().Close();
  rig_.Settle();
  const QStringList notices = rig_.events().TakeNotices();
  ASSERT_EQ(notices.size(), 1);
  EXPECT_TRUE(notices[0].contains("对 rb2605(买,投) 的止损止盈已触发，4手还未平仓"));
}

TEST_F(Stops, AreWatchedDuringARefreshAndAfterItsFailure) {
  Hold("rb2605", 2);
  ASSERT_TRUE(rig_.LogIn());
  rig_.SetStops("rb2605", kLong,
                {{.volume = 1, .stop_price = 3190}, {.volume = 1, .stop_price = 3180}});
  // The position query gets no answer, so the refresh is still running when 3190 fires the first
  // stop, and has failed by the time 3180 fires the second.
  rig_.broker().faults().Add<gateway::QueryPositions>({BrokerMishap::kIgnore});
  rig_.account().refresh().StartByHand();
  rig_.Trade("rb2605", 3195);
  rig_.Trade("rb2605", 3190);
  EXPECT_TRUE(rig_.account().refresh().running());
  EXPECT_EQ(rig_.Held("rb2605"), 1);

  rig_.PassSeconds(11);
  EXPECT_THAT(rig_.events().TakeNotices(), SizeIs(1));
  rig_.Trade("rb2605", 3180);
  EXPECT_EQ(rig_.Held("rb2605"), 0);
}

TEST_F(Stops, RestWhileEditedAndTheEditHearsOfFills) {
  PresetTradeSetting("AutoBuyStop", "rb", "10,20,0");
  ASSERT_TRUE(rig_.LogIn());
  rig_.Trade("rb2605", 3200);
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1);
  std::vector<double> heard;
  bool interrupted = false;
  // The first callback gets the entry that a purchase adds, or null for a sale, which is noted
  // here as 0. The second tells that the edit has been taken away.
  StopEdit edit(rig_.account().stops(), {GbkView("rb2605")},
                {[&](const StopOrder* added) { heard.push_back(added ? added->stop_price : 0); },
                 [&] { interrupted = true; }});
  // 3180 is below the first lot's stop of 3191, which rests during the edit. The two lots bought
  // at 3181 bring 3171 and 3201, and the sale then takes away the entry at 3191, so 2 lots remain
  // at the new prices.
  rig_.Trade("rb2605", 3180);
  rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 2);
  rig_.Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, 1);
  EXPECT_THAT(heard, ElementsAre(3171, 0));
  EXPECT_EQ(rig_.Position("rb2605")->GetNearestStops(), (NearestStops{3171, 2, 3201, 2}));

  // Locking ends the edit from outside: it can no longer save, and the stops are watched again, so
  // 3171 sells both lots.
  rig_.session().Lock();
  EXPECT_TRUE(interrupted);
  EXPECT_FALSE(edit.Save({}));
  rig_.Trade("rb2605", 3171);
  EXPECT_EQ(rig_.Held("rb2605"), 0);
}

TEST_F(Stops, OneThatWasReachedWhileItWasEditedFiresWithinASecond) {
  Hold("rb2605", 1);
  ASSERT_TRUE(rig_.LogIn());
  rig_.Trade("rb2605", 3200);
  rig_.SetStops("rb2605", kLong, {{.volume = 1, .stop_price = 3190}});
  {
    const StopEdit edit(rig_.account().stops(), {GbkView("rb2605")}, {[](auto*) {}, [] {}});
    rig_.Trade("rb2605", 3180);
    rig_.PassSeconds(1);
    EXPECT_THAT(rig_.Inserts(), IsEmpty());
  }
  // No price follows the end of the edit, so the stop must be found reached by the 3180 that came
  // during it.
  rig_.PassSeconds(1);
  EXPECT_EQ(rig_.Held("rb2605"), 0);
}

TEST_F(Stops, AFillBeforeTheFirstPositionListCountsOnceAndKeepsTheStoredOnes) {
  Hold("rb2605", 2);
  PresetTradeSetting("AutoBuyStop", "rb", "10,0,0");
  ASSERT_TRUE(rig_.LogIn());
  rig_.Trade("rb2605", 3200);
  rig_.SetStops("rb2605", kLong, {{.volume = 2, .stop_price = 3100}});
  const int number = rig_.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 1, 3190);

  rig_.Restart();
  // The note makes the login pause at a stage before the position list, which is where the fill
  // has to arrive.
  WriteText("..\\cfg\\brokernote.txt", "请阅读");
  ASSERT_TRUE(rig_.LogIn(TradeStage::kBrokerNote));
  rig_.broker().desk().Fill(number);
  rig_.Settle();
  while (rig_.session().stage() != TradeStage::kReview) {
    rig_.session().ConfirmStage();
    rig_.Settle();
  }
  // 2 + 1 = 3: the filled lot is also in the position list that follows and must not be added
  // twice. Its automatic stop, 3190 - 10 = 3180, stands beside the stored one.
  EXPECT_EQ(rig_.Held("rb2605"), 3);
  ASSERT_THAT(StopsOf("rb2605"), SizeIs(2));
  EXPECT_EQ(StopsOf("rb2605")[0].stop_price, 3180);

  // A copy is passed because StopsOf refers into the list from which the entry is removed. The
  // file shrinks to one record here, and to its bare header of 8 bytes after the next call.
  rig_.account().stops().RemoveReviewed({GbkView("rb2605")}, StopOrder(StopsOf("rb2605")[0]));
  EXPECT_EQ(ReadBytes(rebar_file_).size(), 8 + sizeof(StopOrder));
  rig_.account().stops().RemoveAllReviewed();
  EXPECT_EQ(ReadBytes(rebar_file_).size(), 8u);
}

TEST_F(Stops, LotsThatCameWhileNobodyCouldArmThemAreNamedOnce) {
  PresetTradeSetting("AutoBuyStop", "rb", "10,0,0");
  ASSERT_TRUE(rig_.LogIn());
  std::vector<int> resting;
  for (const auto& [code, price] : {std::pair("rb2605", 3200), {"rb2605", 3200}, {"m2605", 3000}}) {
    rig_.Trade(code, price);
    resting.push_back(rig_.Order(code, TradeDirection::kBuy, OffsetFlag::kOpen, 2, price - 10));
  }
  // Filled while the terminal runs, these two lots get their stop at 3190 - 10 = 3180. The other
  // orders are filled between the restart and the login, when no stop can be set.
  rig_.broker().desk().Fill(resting[0]);
  rig_.Settle();
  rig_.Restart();
  for (const int number : resting) rig_.broker().desk().Fill(number);
  // m2605 has no automatic stop in the settings, so its new lots are not named. The second login
  // has nothing left to tell.
  for (const QStringList& notices :
       {QStringList("以下持仓是在程序未登录时成交的，没有自动止损止盈，请检查：\r\n\r\n"
                    "rb2605 买持仓2手"),
        QStringList()}) {
    ASSERT_TRUE(rig_.LogIn());
    EXPECT_EQ(rig_.events().TakeNotices(), notices);
    EXPECT_EQ(rig_.Position("rb2605")->GetNearestStops(), (NearestStops{3180, 2}));
    rig_.Restart();
  }
}

// At each save in turn, which takes three steps. The automatic stops of new lots are at 3191.
TEST_F(Stops, WhereverTheProgramDiesAsLotsComeAndGoEachHasItsOwnOrIsNamed) {
  PresetTradeSetting("AutoBuyStop", "rb", "10,0,0");
  // bare counts the lots that had no stop before the trades and are therefore not to be named;
  // still_stopped counts those that are covered at 3100 afterwards.
  const struct {
    const char* name;
    int held;
    int stopped;
    std::vector<int> trades;
    int bare;
    int still_stopped;
  } cases[] = {{"new", 0, 0, {2}, 0, 0},
               {"more", 3, 3, {2}, 0, 3},
               {"more, beside lots without a stop", 3, 0, {2}, 3, 0},
               {"fewer", 3, 3, {-1}, 0, 2},
               {"others", 3, 3, {-3, 2}, 0, 0}};
  const auto lots_by_price = [](const StopOrderPointer& stops) {
    std::map<double, int> lots;
    for (const StopOrder& entry : stops.entries) lots[entry.stop_price] += entry.volume;
    return lots;
  };
  const auto trade = [this](int lots) {
    rig_.Order("rb2605", lots > 0 ? TradeDirection::kBuy : TradeDirection::kSell,
               lots > 0 ? OffsetFlag::kOpen : OffsetFlag::kClose, std::abs(lots));
  };
  for (const auto& [name, held, stopped, trades, bare, still_stopped] : cases) {
    bool has_died = true;
    // Goes on until a run ends without having met the fault, so that the undisturbed course is
    // checked last.
    for (int write = 1; has_died; write += 3) {
      SCOPED_TRACE(testing::Message() << name << ", " << write);
      rig_.broker().Account(kTraderAccount).ledger = {};
      if (held > 0) Hold("rb2605", held);
      ASSERT_TRUE(rig_.LogIn());
      rig_.Trade("rb2605", 3200);
      if (held > 0) rig_.SetStops("rb2605", kLong, {{.volume = stopped, .stop_price = 3100}});
      {
        const FileFault dead(write, FileFault::Lasting::kFromThenOn);
        std::ranges::for_each(trades, trade);
        has_died = dead.struck();
        // Restarted while the fault lasts, or the shutdown could still save what a dead program
        // could not.
        rig_.Restart();
      }
      rig_.events().TakeNotices();
      auto stored = lots_by_price(DecodeStopFile(ReadBytes(rebar_file_), 20260311));
      ASSERT_TRUE(rig_.LogIn());
      auto lots = lots_by_price(rig_.Position("rb2605")->stops);
      EXPECT_EQ(lots[3191], stored[3191]);
      EXPECT_EQ(lots[3100], still_stopped);
      // With three lots at 3100 and two bought whose stop was not saved, this is 5 - 3 - 0 - 0 =
      // 2, and the notice must give that number. At 0 there may be no notice at all.
      const int unprotected = rig_.Held("rb2605") - lots[3100] - lots[3191] - bare;
      const QString told = rig_.events().TakeNotices().join(u'\n');
      EXPECT_EQ(told.section("请检查：\r\n\r\nrb2605 买持仓", 1).left(1),
                unprotected > 0 ? QString::number(unprotected) : QString());
      EXPECT_TRUE(unprotected > 0 || told.isEmpty()) << told.toStdString();
      rig_.session().Close();
    }
  }
}

// In the middle of the login that is to tell of them. What is told after that, nobody reads.
TEST_F(Stops, ThoseThatAreOverAreToldOfWhereverTheProgramDies) {
  // Takes a notice as read if it came before the fault struck. The text of both logins adds up, so
  // being told in either is enough.
  struct Reader : TradeObserver {
    void OnNotice(const TradeNotice& notice) override {
      if (!fault || !fault->struck()) told += notice.prompt.text;
    }
    std::optional<FileFault> fault;
    QString told;
  };
  Hold("rb2605", 5);
  bool has_died = true;
  for (int write = 1; has_died; ++write) {
    SCOPED_TRACE(write);
    // Written anew in each round, as the logins of the round before may have changed or removed
    // the files. The entry for day 1 has expired, and cu2604 has no position.
    WriteBytes(rebar_file_, EncodeStopFile({{{.volume = 2, .stop_price = 3150, .expiry_day = 1},
                                             {.volume = 3, .stop_price = 3100}}}));
    WriteBytes(StopOrderFolder("8801") / "cu260421.sto",
               EncodeStopFile({{{.volume = 1, .stop_price = 60'000}}}));
    Reader reader;
    rig_.session().AddObserver(reader);
    reader.fault.emplace(write, FileFault::Lasting::kFromThenOn);
    // This login may fail on the dead disk, but the one after the restart must not.
    std::ignore = rig_.LogIn();
    has_died = reader.fault->struck();
    rig_.Restart();
    reader.fault.reset();
    rig_.session().AddObserver(reader);
    ASSERT_TRUE(rig_.LogIn());
    EXPECT_TRUE(reader.told.contains("买持仓2手，止损 3150")) << reader.told.toStdString();
    EXPECT_TRUE(reader.told.contains("cu2604 买持仓1手，止损 60000")) << reader.told.toStdString();
    EXPECT_EQ(rig_.Position("rb2605")->stops.TotalVolume(), 3);
    rig_.Restart();
  }
}

TEST_F(Stops, OfTheLotsThatCameAndWentMeanwhileOnlyThoseAreNamedThatAreLeft) {
  Hold("rb2605", 1);
  PresetTradeSetting("AutoBuyStop", "rb", "10,0,0");
  ASSERT_TRUE(rig_.LogIn());
  rig_.Trade("rb2605", 3200);
  rig_.SetStops("rb2605", kLong, {{.volume = 1, .stop_price = 3100}});
  rig_.Restart();
  // 1 + 2 - 2 + 2 = 3 lots are held in the end. One has the stored stop, so the notice must name 2
  // and not the 4 that were bought.
  for (const auto offset : {OffsetFlag::kOpen, OffsetFlag::kClose, OffsetFlag::kOpen}) {
    TradeElsewhere(offset, 2);
  }
  ASSERT_TRUE(rig_.LogIn());
  EXPECT_THAT(rig_.events().TakeNotices().join(u'\n').toStdString(),
              testing::HasSubstr("买持仓2手"));
}

TEST_F(Stops, ThoseThatHaveExpiredAreNamedOnceWithTheLotsThatAreStillHeld) {
  Hold("rb2605", 3);
  Hold("IF2603", 1, kShort);
  ASSERT_TRUE(rig_.LogIn());
  // Taken from the account, so that the entries are valid now and expire when the day rolls.
  const int32_t today = rig_.account().trading_day();
  rig_.SetStops("rb2605", kLong,
                {{.volume = 2, .stop_price = 3150, .float_step = 10, .expiry_day = today},
                 {.volume = 1, .stop_price = 3100}});
  rig_.SetStops("IF2603", kShort,
                {{.volume = 1, .take_profit_price = 4000.2, .expiry_day = today}});

  rig_.model().RollDay();
  // The first login names the expired stops and the second is silent, while the entry without an
  // expiry day stays through both.
  for (const QStringList& notices :
       {QStringList("以下持仓的止损止盈仅当日有效，现已过期，不会再触发：\r\n\r\n"
                    "IF2603 卖持仓1手，止盈 4000.2\r\nrb2605 买持仓2手，止损 3150，浮动 10"),
        QStringList()}) {
    rig_.Restart();
    ASSERT_TRUE(rig_.LogIn());
    EXPECT_EQ(rig_.events().TakeNotices(), notices);
    EXPECT_THAT(StopsOf("rb2605"), ElementsAre(testing::Field(&StopOrder::stop_price, 3100)));
  }
}

// Elsewhere, while the terminal is closed.
TEST_F(Stops, ThoseOfLotsThatHaveBeenClosedDoNotPassToLaterOnes) {
  // Of 10 lots with a stop, closing 7 leaves 3 that keep it. Two opened afterwards are new lots
  // without one, so the notice names 2, although 5 are held and the stored entry covered 10.
  const struct {
    int closed, opened, kept;
    const char* named;
  } cases[] = {
      {10, 8, 0, "买持仓8手，止损 3100"}, {7, 2, 3, "买持仓2手，止损 3100"}, {7, 0, 3, nullptr}};
  for (const auto& [closed, opened, kept, named] : cases) {
    SCOPED_TRACE(testing::Message() << closed << "-" << opened);
    rig_.broker().Account(kTraderAccount).ledger = {};
    Hold("rb2605", 10);
    ASSERT_TRUE(rig_.LogIn());
    rig_.Trade("rb2605", 3200);
    rig_.SetStops("rb2605", kLong, {{.volume = 10, .stop_price = 3100}});
    rig_.session().Close();
    TradeElsewhere(OffsetFlag::kClose, closed);
    if (opened > 0) TradeElsewhere(OffsetFlag::kOpen, opened);
    rig_.events().TakeNotices();
    ASSERT_TRUE(rig_.LogIn());
    rig_.Settle();
    EXPECT_EQ(rig_.Position("rb2605")->stops.TotalVolume(), kept);
    const std::string told = rig_.events().TakeNotices().join(u'\n').toStdString();
    EXPECT_THAT(told, named ? testing::Matcher<std::string>(testing::HasSubstr(named)) : IsEmpty());
    rig_.session().Close();
  }
}

TEST_F(Stops, TheOldIniGoesOnlyAfterAGoodSaveAndOrphanFilesGo) {
  Hold("rb2605", 2);
  const Path legacy = AccountFolder("8801") / "stopordr.ini";
  // No position matches this file, so the login has to delete it and log that.
  const Path orphan = StopOrderFolder("8801") / "cu260433.sto";
  WriteText(legacy, "[Stop]\nrb260521=3100,5,3300,3200,0\n");
  WriteText(orphan, "vxstop2");
  // A file inside makes this path a folder, so the stop file cannot be written. The ini is then
  // the one stored copy and has to stay.
  WriteText(rebar_file_ / "in the way", "");
  ASSERT_TRUE(rig_.LogIn());
  EXPECT_THAT(
      rig_.events().TakeNotices(),
      ElementsAre(
          "写文件失败，止损止盈的改动未能保存：退出程序前有效，重新启动后恢复为原设置。  "));
  EXPECT_TRUE(PathExists(legacy));
  EXPECT_FALSE(PathExists(orphan));
  EXPECT_EQ(TradeLogRecords(TradeLogCode::kMessage)[0], "1|由于没有持仓，删除cu2604卖保值止损设置");

  RemoveTree(rebar_file_);
  ASSERT_TRUE(rig_.LogIn());
  EXPECT_FALSE(PathExists(legacy));
  // With the ini gone, this login has to take the stop from the new file.
  ASSERT_TRUE(rig_.LogIn());
  // The record carries the values of the ini over in their order: stop 3100, step 5, take-profit
  // 3300 and base 3200, now for the 2 lots held.
  EXPECT_EQ(TradeLogRecords(TradeLogCode::kStops).mid(0, 2),
            QStringList({"rb2605|2|1|2|3100.0000|5.0000|3300.0000|3200.0000|0", ""}));
  EXPECT_THAT(StopsOf("rb2605"), SizeIs(1));
}

}  // namespace
}  // namespace vexa
