// What the lists show.
#include <gmock/gmock.h>

#include <QHeaderView>
#include <QScrollBar>

#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "platform/gui/paint/image.h"
#include "support/platform/scripted_prompts.h"
#include "support/tradewindow/list_rig.h"
#include "tradewindow/lists/rows/condition_rows.h"
#include "tradewindow/lists/rows/position_rows.h"
#include "tradewindow/lists/table/list_export.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Starts from a short position of 2 lots of rb2605 opened at 3200, with the last price at 3190.
// Several tests count on these numbers.
class ListRows : public testing::Test, protected ListRig {
 protected:
  void SetUp() override {
    broker().Hold(
        kTraderAccount,
        {.code = "rb2605", .side = PositionDirection::kShort, .volume = 2, .open_price = 3200});
    ASSERT_TRUE(LogIn());
    Trade("rb2605", 3190);
    // From here orders rest until a test calls Fill, which fixes the lots and the price of a fill.
    broker().desk().SetMatching(false);
  }

  int Buy(int volume, double price, OffsetFlag offset = OffsetFlag::kOpen) {
    return Order("rb2605", TradeDirection::kBuy, offset, volume, price);
  }
  void Fill(int number, int lots, double price) {
    ASSERT_TRUE(broker().desk().Fill(number, lots, price));
    Settle();
  }
  // The colour of the cell's text, which is the one that differs most from its background.
  static Color InkOf(TradeListView& list, int row, const QString& caption) {
    const QImage cell =
        list.viewport()->grab(list.CellRect(row, ColumnIdOf(list, caption))).toImage();
    // The top left pixel stands for the background, and the distance is the sum of the differences
    // in red, green and blue.
    const auto distance = [paper = PixelAt(cell, {})](Color color) {
      return std::abs(Red(color) - Red(paper)) + std::abs(Green(color) - Green(paper)) +
             std::abs(Blue(color) - Blue(paper));
    };
    // Starting from the background means that an empty cell gives the background colour back.
    Color ink = PixelAt(cell, {});
    for (int y = 0; y < cell.height(); ++y) {
      for (int x = 0; x < cell.width(); ++x)
        ink = std::ranges::max(ink, PixelAt(cell, {x, y}), {}, distance);
    }
    return ink;
  }

  ScriptedPrompts prompts_;
};

TEST_F(ListRows, OrdersComeAtTheTopAndEachPageKeepsItsOwnFilter) {
  const int first = Buy(3, 3100);
  // A price of 0 makes a market order, which the price column shows as 市价 further down.
  Fill(Buy(1, 0, OffsetFlag::kClose), 1, 3191);
  Order("IF2603", TradeDirection::kSell, OffsetFlag::kOpen, 2,
        broker().Contract("IF2603").MarkPrice());
  Fill(first, 1, 3100);
  const QStringList columns = {"合约", "买卖", "开平", "委手", "成手", "状态"};
  const QString index = "IF2603|　卖|开　|2|0|已申报，未成交";
  const QString rebar = "rb2605|买　|开　|3|1|部分成交";
  // The trade page starts with working orders alone, so the filled close is missing here but is
  // listed on the orders page below.
  EXPECT_THAT(ListedRows(orders(), columns), ElementsAre(index, rebar));

  ShowPage(TradePage::kOrders);
  EXPECT_THAT(ListedRows(orders(), columns),
              ElementsAre(index, "rb2605|买　|　平|1|1|已成交", rebar));
  EXPECT_EQ(ListedRows(orders(), {"委托价格"}).mid(1), QStringList({"市价", "3100"}));
  ClickButton("XPPushRadioButton3");
  // The last 2 of the 3 lots are filled while the orders page shows working orders, so the row has
  // to leave the list.
  Fill(first, 2, 3100);
  EXPECT_THAT(ListedRows(orders(), columns), ElementsAre(index));

  ShowPage(TradePage::kTrade);
  ClickButton("XPPushRadioButton4");
  ASSERT_TRUE(LogIn());
  // The filters outlast a new login: the trade page now shows the 3 orders, while the orders page
  // keeps to the one still working.
  EXPECT_EQ(orders().rows().rowCount(), 3);
  ShowPage(TradePage::kOrders);
  EXPECT_EQ(orders().rows().rowCount(), 1);
}

TEST_F(ListRows, FillsAreSummedFromThemselvesWhicheverColumnsShow) {
  const int first = Buy(5, 3100);
  const int second = Buy(5, 3100);
  Fill(first, 2, 3000);
  Fill(second, 5, 3010);
  ShowPage(TradePage::kFills);
  ClickButton("XPRadioButton4");
  Fill(Buy(1, 3100, OffsetFlag::kClose), 1, 3020);
  // A later fill of the first order, which must join its row without moving it to the top. The row
  // becomes (2 × 3000 + 3 × 3001) / 5 = 3000.6.
  Fill(first, 3, 3001);
  const QStringList columns = {"开平", "成交价格", "手数", "成交号"};
  EXPECT_THAT(ListedRows(fills(), columns),
              ElementsAre("　平|3020|1|", "开　|3010|5|", "开　|3000.6|5|"));

  // By contract, the opening fills make one row: (5 × 3000.6 + 5 × 3010) / 10 = 3005.3. The close
  // stays apart, and the order and system numbers are blank, as a sum has no single one.
  ClickButton("XPRadioButton5");
  EXPECT_THAT(ListedRows(fills(), {"成交价格", "手数", "委托号", "系统号"}),
              ElementsAre("3020|1||", "3005.3|10||"));
  // Leaves the price as the one column. The next close must still give (3020 + 3021) / 2 = 3020.5,
  // so neither the lots nor the sums may be read from the cells that show.
  ASSERT_TRUE(window().lists().columns().StoreLayout(TradeListId::kFills, {{4, true, 80}}));
  window().lists().columns().LoadAndApply();
  Fill(Buy(1, 3100, OffsetFlag::kClose), 1, 3021);
  EXPECT_THAT(ListedRows(fills()), ElementsAre("3020.5", "3005.3"));
  ClickButton("XPRadioButton3");
  EXPECT_THAT(ListedRows(fills()), ElementsAre("3021", "3001", "3020", "3010", "3000"));
}

TEST_F(ListRows, FillsOfSilverAndSiliconAreNotAddedUp) {
  // The two codes differ in case alone, so a grouping that ignores case would show one row of 2
  // lots.
  for (const char* code : {"si2605", "SI2605"}) {
    const double price = broker().Contract(code).MarkPrice();
    Fill(Order(code, TradeDirection::kBuy, OffsetFlag::kOpen, 1, price), 1, price);
  }
  ShowPage(TradePage::kFills);
  ClickButton("XPRadioButton5");
  EXPECT_THAT(ListedRows(fills(), {"合约", "手数"}), ElementsAre("SI2605|1", "si2605|1"));
}

TEST_F(ListRows, AProfitGoesByTheLastPriceOrElseThePreviousSettlement) {
  struct Case {
    int32_t last;
    int32_t settlement;
    const char* profit;
  };
  // The position is short 2 lots from 3200, and a point is worth 10 a lot: at 3190 the profit is
  // 10 × 2 × 10 = 200, at 3210 it is -200. Both 0 and kNoValue count as no price. With neither
  // price the cell is blank, which is not the same as the "0" of an unchanged price.
  const Case cases[] = {{3190, 3210, "200"}, {0, 3210, "-200"}, {kNoValue, 3210, "-200"},
                        {3200, 0, "0"},      {0, 0, ""},        {kNoValue, kNoValue, ""}};
  QuoteRecord& quote = *GetQuoteRecord(StockOf("rb2605"));
  // A price that must not be used: taking it for the missing last price would give 4000.
  quote.prev_close = 3000;
  for (const auto& [last, settlement, profit] : cases) {
    quote.last = last;
    quote.prev_settlement = settlement;
    EXPECT_THAT(ListedRows(positions(), {"浮动盈亏"}), ElementsAre(profit)) << last;
  }
}

TEST_F(ListRows, APositionShowsWhatIsFreeAndItsNearestStops) {
  // The resting close holds 1 of the 2 lots, which is why 1 is shown as free.
  Buy(1, 3100, OffsetFlag::kClose);
  // The stops of a short lie above the price. With the last at 3190, 3250 is nearer than 3300, so
  // the cell shows 3250 with its 1 lot, though it was given second.
  SetStops("rb2605", PositionDirection::kShort,
           {{.volume = 1, .stop_price = 3300}, {.volume = 1, .stop_price = 3250}});
  EXPECT_THAT(ListedRows(positions()),
              ElementsAre("rb2605|　卖|-|2|1|3200|200|3250/1||投机|螺纹钢2605"));
}

TEST_F(ListRows, RecordsOfAnUnknownContractAreShownWithoutPrices) {
  broker().Hold(kTraderAccount, {.code = "wr2605", .open_price = 3000});
  broker().desk().Place(broker().Account(kTraderAccount), {.exchange_id = GbkView("SHFE"),
                                                           .instrument_id = GbkView("wr2605"),
                                                           .price = 3000,
                                                           .volume = 1});
  ASSERT_TRUE(LogIn());
  // The prices, profit and name that need the contract's terms stay blank, while the record keeps
  // its code, side and lots.
  EXPECT_EQ(ListedRows(positions()).last(), "wr2605|买　|-|1|1|||||投机|");
  EXPECT_THAT(ListedRows(orders(), {"合约", "名称"}), ElementsAre("wr2605|"));

  ClickCell(positions(), 1, "止损/数量");
  ClickCell(orders(), 0, "委托价格");
  PressKey(Qt::Key_Up);
  TypeText("3001");
  PressKey(Qt::Key_Return);
  EXPECT_THAT(prompts_.TakeTexts(), ElementsAre("该合约不存在或不可交易。  ", "非可交易品种"));
}

TEST_F(ListRows, CellsAreTintedButInTheSelectedRowsOfAFocusedList) {
  Buy(1, 3100, OffsetFlag::kClose);
  Buy(1, 3100);
  Buy(1, 3100);
  ShowPage(TradePage::kOrders);
  const auto is_reddish = [](Color ink) { return Red(ink) > 200 && Green(ink) < 100; };
  EXPECT_PRED1(is_reddish, InkOf(orders(), 0, "买卖"));
  EXPECT_GT(Blue(InkOf(orders(), 2, "开平")), 200) << "purple";

  // Rows 0 and 2 are selected and row 1 between them is not, so one look at the backgrounds tells
  // both kinds apart. The sampling below counts on rows 20 pixels high.
  ClickRows(orders(), {0, 2});
  const auto paper = [&](int row) { return ColorAt(*orders().viewport(), 1, row * 20 + 1); };
  EXPECT_THAT((std::vector{paper(0), paper(1), paper(2)}),
              ElementsAre(Color::kHighlight, Rgb(245, 245, 245), Color::kHighlight));
  EXPECT_GT(Green(InkOf(orders(), 0, "买卖")), 200) << "white";
  // Without focus the selection must still be visible on the background, but the text gets its own
  // colours back.
  orders().clearFocus();
  EXPECT_NE(paper(0), Color::kWhite);
  EXPECT_PRED1(is_reddish, InkOf(orders(), 0, "买卖"));

  ShowPage(TradePage::kPositions);
  positions().clearSelection();
  EXPECT_PRED1(is_reddish, InkOf(positions(), 0, "浮动盈亏"));
  // The short position turns from a profit of 200 into a loss of 200, and its colour from red to
  // green.
  Quote("rb2605", 3210);
  EXPECT_LT(Red(InkOf(positions(), 0, "浮动盈亏")), 100) << "green";
}

TEST_F(ListRows, AQuoteRepaintsOnlyItsProfitCell) {
  struct PaintWatch : QObject {
    bool eventFilter(QObject*, QEvent* event) override {
      if (event->type() == QEvent::Paint) painted += static_cast<QPaintEvent*>(event)->region();
      // False lets the event go on, so the list is painted as usual while the regions add up.
      return false;
    }
    QRegion painted;
  } watch;
  // Paints still waiting from the login have to be done before the filter goes in, or they would
  // be counted as the quote's.
  DrainEvents();
  positions().viewport()->installEventFilter(&watch);
  // No position is held in this contract, so its quote must add nothing to the region.
  Quote("cu2604", 70000);
  Quote("rb2605", 3191);
  // A quote merely schedules the repaint; the painting comes once the event loop runs.
  EXPECT_TRUE(watch.painted.isEmpty());
  ASSERT_TRUE(WaitUntil([&] { return !watch.painted.isEmpty(); }));
  EXPECT_EQ(Rect(watch.painted.boundingRect()),
            positions().CellRect(0, PositionRows::kFloatingProfit));
}

TEST_F(ListRows, SelectionAndScrollStayWithTheRecordsAndOnlyTheUserFillsTheEntry) {
  std::vector<int> numbers;
  for (int i = 0; i < 40; ++i) numbers.push_back(Buy(2, 3100));
  QStringList chosen;
  QObject::connect(&requests(), &TradeListRequests::ChooseContract,
                   [&](const Gbk& code) { chosen.append(code.ToQString()); });
  ClickRows(orders(), {20});
  // Reports two rows, 20 again and 22, which makes three with the first click.
  ClickRows(orders(), {20, 22});
  EXPECT_THAT(std::exchange(chosen, {}), ElementsAre("rb2605", "rb2605", "rb2605"))
      << "also the row that is selected already";
  QScrollBar& scroll = *orders().verticalScrollBar();
  scroll.setValue(19);
  orders().setColumnWidth(1, 99);

  // The newest order is at row 0 and leaves the working orders when filled. The rows below move up
  // by one, so 20 and 22 become 19 and 21, and the scroll goes from 19 to 18.
  Fill(numbers.back(), 2, 3100);
  EXPECT_THAT(orders().SelectedRows(), ElementsAre(19, 21));
  EXPECT_EQ(scroll.value(), 18);
  // Showing the filled order again brings it back to row 0 and moves the records down by one. The
  // refresh that follows must keep the 40 old rows in place until the new ones have come.
  ClickButton("XPPushRadioButton4");
  account().refresh().StartByHand();
  EXPECT_EQ(orders().rows().rowCount(), 40) << "during the refresh";
  PassSeconds(5);
  EXPECT_THAT(orders().SelectedRows(), ElementsAre(20, 22));
  EXPECT_EQ(scroll.value(), 19);
  EXPECT_EQ(orders().columnWidth(1), 99);

  Buy(1, 3100);
  EXPECT_THAT(orders().SelectedRows(), ElementsAre(21, 23));
  EXPECT_EQ(scroll.value(), 20);

  window().resize(window().width(), 1200);
  scroll.setValue(12);
  ShowPage(TradePage::kOrders);
  // With nothing to scroll the bar is forced to 0, so the place on the trade page has to be
  // remembered apart from it. One order is added meanwhile, hence 13 and not 12 on the return.
  EXPECT_EQ(scroll.maximum(), 0) << "all show";
  Buy(1, 3100);
  ShowPage(TradePage::kTrade);
  EXPECT_EQ(scroll.value(), 13);
  // The selection was moved many times by then, but by no click of the user, so no contract may
  // have been reported since the list was emptied.
  EXPECT_THAT(chosen, IsEmpty());
}

TEST_F(ListRows, AFailedListHasABoxIfTheUserHasAskedForItElsewhere) {
  const QLabel& status = Find<QLabel>(window(), "Label15");
  // The same failure on two pages: the status label shows it on both, but the box comes up on the
  // trade page and not on the fills page itself.
  for (const TradePage page : {TradePage::kFills, TradePage::kTrade}) {
    ShowPage(page);
    broker().faults().Add<gateway::QueryFills>({.text = "稍后再试"});
    account().refresh().StartByHand();
    PassSeconds(5);
    EXPECT_EQ(prompts_.TakeTexts().size(), page == TradePage::kFills ? 0 : 1);
    EXPECT_TRUE(status.text().contains("稍后再试"));
  }
  broker().faults().Add<gateway::QueryFills>({.text = "稍后再试"});
  // A refresh that was not started by hand fails without a box, even on the trade page.
  account().refresh().Start();
  PassSeconds(5);
  EXPECT_THAT(prompts_.TakeTexts(), IsEmpty());
  // The fault was used up by the refresh before, so this one succeeds and clears the message.
  account().refresh().StartByHand();
  PassSeconds(5);
  EXPECT_TRUE(status.isHidden());
}

TEST_F(ListRows, TheExportHasTheColumnsThatShowAndNoStrayCommas) {
  // Column 5 is switched off and column 11 has a width of 0; neither shows, so neither is
  // exported. The columns left come in the stored order: 2, 3, 10.
  ASSERT_TRUE(window().lists().columns().StoreLayout(
      TradeListId::kOrders,
      {{2, true, 40}, {11, true, 0}, {3, true, 40}, {5, false, 9}, {10, true, 90}}));
  window().lists().columns().LoadAndApply();
  EXPECT_EQ(ListAsCsv(orders()), "买卖,开平,备注\r\n");
  ShowPage(TradePage::kOrders);
  // The comma in the broker's text comes out full-width, so the row keeps three fields without
  // quoting.
  broker().desk().Cancel(Buy(1, 3100), "a,b");
  Settle();
  EXPECT_EQ(ListAsCsv(orders()), "买卖,开平,备注\r\n买　,开,a，b\r\n");
}

TEST(ConditionCells, TellTheTriggerThePriceAndTheTerms) {
  struct Case {
    int column;
    std::function<void(ConditionOrder&)> change;
    const char* text;
  };
  const auto on_server = [](ConditionOrder& order) { order.kind = ConditionKind::kServerFalling; };
  // The cast lets a case pass a code such as 14, which has to read like code 0.
  const auto mode = [](int code, int ticks) {
    return [=](ConditionOrder& order) {
      order.price_mode = static_cast<TaskPriceKind>(code);
      order.price_adjustment = ticks;
    };
  };
  // Each case changes one base order and names the column to read. Some expect a value to be
  // passed over: the adjustment of 1 leaves 3499.8 as it is, a reorder count without a time-out
  // shows nothing, and the time of firing stays blank until the state is fired, although fired_at
  // is set from the start.
  const Case cases[] = {
      {0, [](auto& order) { order.state = ConditionState::kFiredByHand; }, "手动触发"},
      {0, on_server, "已触发"},
      {1, [](auto&) {}, "(本地) IF2603 买一价 连续3笔 >= 3500.2"},
      {1, on_server, "(服务器) IF2603 买一价<= 3500.2"},
      {1, [](auto& order) { order.kind = ConditionKind::kPreset; }, "(本地) IF2603 预设，手动发出"},
      {1,
       [](auto& order) {
         order.kind = ConditionKind::kAtTime;
         order.SetTriggerTime(CTime32::FromDateTime(2026, 1, 1, 9, 5, 0));
       },
       "(本地) IF2603 时间到达 09:05:00"},
      {2, mode(0, 0), "对手价"},
      {2, mode(2, 1), "3499.8"},
      {2, mode(3, 2), "挂单价 向下调整2个价位"},
      {2, mode(6, 2), "跌停价"},
      {2, mode(14, 0), "对手价"},
      {3, [](auto& order) { order.offset = OffsetFlag::kClose; }, "卖平 4手"},
      {4, [](auto& order) { order.trailing_distance = 2; }, ""},
      {4, [](auto& order) { order.stop_loss = 3510; }, "3510 / 0 / 0"},
      {6, [](auto& order) { order.reorder = 1; }, ""},
      {6, [](auto& order) { order.time_out = 5; }, "×"},
      {9, [](auto&) {}, ""},
      {9, [](auto& order) { order.state = ConditionState::kFired; }, "2026-03-02 09:30:15"},
  };
  for (const Case& one : cases) {
    // Built anew for each case, so that a change cannot carry over to the next.
    ConditionOrder order{.instrument_id = GbkView("IF2603"),
                         .direction = TradeDirection::kSell,
                         .price_source = PriceSource::kBid,
                         .confirmations = 3,
                         .volume = 4,
                         .trigger_price = 3500.2,
                         .order_price = 3499.8,
                         .fired_at = CTime32::FromDateTime(2026, 3, 2, 9, 30, 15),
                         .server_message = "[09:30:15]已触发"_gbk.view()};
    one.change(order);
    EXPECT_EQ(ConditionRows::TextOf({order, nullptr}, one.column), one.text);
  }
}

}  // namespace
}  // namespace vexa
