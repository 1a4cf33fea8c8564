/*
 * Drives the sheet on which a user edits the stops of one position, against a simulated broker. A
 * test buys lots, stores stops and opens the sheet, then types through SetVolume, SetPrice and
 * SetUnit and reads the rows back as text. Edits stay in the sheet until Save checks them together
 * and hands them to the position. Fills, refusals and quotes may arrive in between, and the tests
 * pin what these may change in rows that the user has touched.
 */
#include "tradesession/sheets/stop_sheet.h"

#include <gmock/gmock.h>

#include "platform/os/files/file.h"
#include "support/tradesession/trade_rig.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using enum StopColumn;

class StopSheetTest : public testing::Test, protected TradeRig {
 protected:
  // The old sheet goes first, so that it is not open while the order and the stored stops change
  // the position. The login is skipped when there is an account, which lets a test call this in a
  // loop.
  void Open(int volume, std::vector<StopOrder> stops = {},
            PositionDirection side = PositionDirection::kLong) {
    if (!session().account()) {
      ASSERT_TRUE(LogIn());
    }
    sheet_.reset();
    Trade("rb2605", 3200);
    Order("rb2605", OpeningDirection(side), OffsetFlag::kOpen, volume);
    SetStops("rb2605", side, std::move(stops));
    sheet_.emplace(account(), PositionKey{GbkView("rb2605"), side}, [this](const QString& remark) {
      if (!remark.isEmpty()) remarks_ << remark.left(4);
    });
  }
  // Bought at 3185, and there has been no trade since.
  void OpenAfterLastPrice(double last, GbkView automatic_stop) {
    // The setting must be in place before the order, whose fill takes its automatic stop from it.
    // The quote then puts an old last price beside a book of 3180 and 3190.
    PresetTradeSetting("AutoBuyStop", "rb", automatic_stop);
    ASSERT_TRUE(LogIn());
    TradeWithDeepBook(broker(), "rb2605", 3184);
    Quote("rb2605", last, 3180, 3190);
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
    sheet_.emplace(account(), PositionKey{GbkView("rb2605")}, [](const QString&) {});
  }
  // A row reads as volume, stop-loss, trailing step and take-profit; an unset price leaves its
  // place empty, as in "5|||".
  QStringList Rows() {
    QStringList rows;
    for (size_t row = 0; row < sheet_->rows().size(); ++row) {
      QStringList cells;
      for (const StopColumn column : {kVolume, kStopLoss, kTrailing, kTakeProfit}) {
        cells << sheet_->CellText(row, column);
      }
      rows << cells.join(u'|');
    }
    return rows;
  }
  void Sell(int volume) { Order("rb2605", TradeDirection::kSell, OffsetFlag::kClose, volume); }

  // Optional because tests reset it before a quote that is to fire a stop, and emplace it anew
  // afterwards.
  std::optional<StopSheet> sheet_;
  QStringList remarks_;
};

TEST_F(StopSheetTest, EmptyRowsCoverTheRestInTheChosenUnit) {
  PresetTradeSetting("DefCloseVol", "rb", "2");
  Open(6, {{.volume = 1, .stop_price = 3150.25, .float_step = 5}});
  EXPECT_THAT(Rows(), ElementsAre("1|3150.25|5|", "5|||"));
  // An entry stored without an expiry day is shown as permanent, while an empty row starts out as
  // valid for the day.
  EXPECT_EQ(sheet_->CellText(0, kValidity), "永久");
  EXPECT_EQ(sheet_->CellText(1, kValidity), "当日");
  sheet_->SetUnit(StopUnit::kOneLot);
  EXPECT_THAT(Rows(), SizeIs(6));
  sheet_->SetUnit(StopUnit::kDefaultLots);
  EXPECT_THAT(Rows(), ElementsAre("1|3150.25|5|", "2|||", "2|||", "1|||"));

  // 99 is cut to the 5 lots that are free beside the first row. A volume of 0 removes a row, and
  // its lot comes back in an empty one at the end.
  sheet_->SetVolume(2, 99);
  EXPECT_THAT(Rows(), ElementsAre("1|3150.25|5|", "5|||"));
  sheet_->SetVolume(0, 0);
  EXPECT_THAT(Rows(), ElementsAre("5|||", "1|||"));
}

TEST_F(StopSheetTest, RowsThatExceedThePositionNeitherShrinkNorFillWithoutEnd) {
  // A negative default volume is no usable unit, and dividing the lots by it must still end, here
  // with one row for both. The stored entries cover 4 lots of a position of 2, one price each, and
  // typing 9 leaves them as they are.
  PresetTradeSetting("DefCloseVol", "rb", "-3");
  Open(2, {{.volume = 2, .stop_price = 3150}, {.volume = 2, .take_profit_price = 3250}});
  sheet_->SetVolume(0, 9);
  EXPECT_THAT(Rows(), ElementsAre("2|3150||", "2|||3250"));
  sheet_->SetUnit(StopUnit::kDefaultLots);
  sheet_->Clear();
  EXPECT_THAT(Rows(), ElementsAre("2|||"));
}

TEST_F(StopSheetTest, APriceOnTheWrongSideOfTheLastIsRefusedAndTheOldOneStays) {
  const struct {
    PositionDirection side;
    StopColumn column;
    double allowed;
    const char* refusal;
  } cases[] = {
      {PositionDirection::kLong, kStopLoss, 3199, "止损价必须低于该合约的最新价，请重新设置。  "},
      {PositionDirection::kLong, kTakeProfit, 3201, "止盈价必须高于该合约的最新价，请重新设置。  "},
      {PositionDirection::kShort, kStopLoss, 3201, "止损价必须高于该合约的最新价，请重新设置。  "},
      {PositionDirection::kShort, kTakeProfit, 3199,
       "止盈价必须低于该合约的最新价，请重新设置。  "},
  };
  for (const auto& [side, column, allowed, refusal] : cases) {
    Open(1, {}, side);
    // The limit is strict: 3200 equals the last price and is refused on either side, while the
    // value one off it stays in the cell.
    EXPECT_EQ(sheet_->SetPrice(0, column, allowed), std::nullopt);
    EXPECT_EQ(sheet_->SetPrice(0, column, 3200), QString(refusal));
    EXPECT_EQ(sheet_->CellText(0, column), QString::number(allowed));
  }
  // Without a last price there is nothing to compare with, so even 9999 passes, but a trailing
  // stop has nothing to start from and is refused.
  GetQuoteRecord(StockOf("rb2605"))->last = INT32_MIN;
  EXPECT_EQ(sheet_->SetPrice(0, kTakeProfit, 9999), std::nullopt);
  EXPECT_EQ(sheet_->SetPrice(0, kTrailing, 5), QString("最新价为 0 时，浮动止损无效。  "));
}

TEST_F(StopSheetTest, ARefusedSaveChangesNothingAndAnAcceptedOneBeginsOnlyEditedRowsAnew) {
  Open(4, {{.volume = 1, .stop_price = 3150, .float_step = 20, .float_base = 3195}});
  sheet_->SetUnit(StopUnit::kOneLot);
  ASSERT_FALSE(sheet_->SetPrice(2, kStopLoss, 3190));
  ASSERT_FALSE(sheet_->SetPrice(2, kTrailing, 4));
  ASSERT_FALSE(sheet_->SetPrice(3, kTakeProfit, 3300));
  const QStringList before = Rows();
  // At 3140 the stored 3150 and the typed 3190 are both passed. The refusal must leave the rows as
  // typed and, as the sheet is still open, the lots unsold.
  Trade("rb2605", 3140);
  EXPECT_EQ(
      sheet_->Save(),
      QString(
          "止损止盈设置有误：\n\n止损价必须低于该合约的最新价，止盈价必须高于该合约的最新价。  "));
  EXPECT_EQ(Rows(), before);
  EXPECT_EQ(Held("rb2605"), 4);

  Trade("rb2605", 3210);
  // A failed write does not fail Save: the stops hold in memory, and a notice says that a restart
  // will bring the former ones back.
  const FileFault full_disk(1, FileFault::Lasting::kFromThenOn);
  EXPECT_EQ(sheet_->Save(), std::nullopt);
  const std::vector<StopOrder>& saved = Position("rb2605")->stops.entries;
  // The row without prices is dropped and the rest is sorted. The edited 3190 trails from the
  // present 3210. The untouched 3150 keeps its base of 3195, or the 15 points already gained
  // towards its next step of 20 would be lost.
  ASSERT_THAT(saved, SizeIs(3));
  EXPECT_EQ(saved[0].stop_price, 3190);
  EXPECT_EQ(saved[0].float_base, 3210);
  EXPECT_EQ(saved[1].float_base, 3195);
  Settle();
  EXPECT_THAT(
      events().TakeNotices(),
      ElementsAre(
          "写文件失败，止损止盈的改动未能保存：退出程序前有效，重新启动后恢复为原设置。  "));
}

TEST_F(StopSheetTest, OneThatTrailsIsRefusedWithoutAStopPriceAlsoWhereThatHasBeenCleared) {
  for (const double take_profit : {0., 3300.}) {
    Open(1, {});
    ASSERT_FALSE(sheet_->SetPrice(0, kTakeProfit, take_profit));
    ASSERT_FALSE(sheet_->SetPrice(0, kTrailing, 30));
    // The first round saves before a stop price was typed at all, the second after 3150 was typed
    // and cleared again. Both must be refused alike.
    for (const double cleared : {3150.0, 0.0}) {
      EXPECT_EQ(sheet_->Save(), QString("浮动止损必须与止损同时指定，单独使用时浮动止损无效。  "));
      EXPECT_EQ(sheet_->RowWithoutStopLoss(), 0u);
      for (const double price : {cleared, 0.0}) ASSERT_FALSE(sheet_->SetPrice(0, kStopLoss, price));
    }
    ASSERT_FALSE(sheet_->SetPrice(0, kTrailing, 0));
    EXPECT_EQ(sheet_->Save(), std::nullopt);
    // Sold so that the next round starts without lots from this one.
    Sell(1);
  }
}

TEST_F(StopSheetTest, AnotherVolumeMovesNoRow) {
  // The row with 3100 must keep its index. Row 1 therefore takes its second lot from the empty row
  // at the end, and gives it back there when 1 is typed again.
  const struct {
    StopUnit unit;
    size_t row;
    std::vector<int> typed;
    QStringList rows;
  } cases[] = {
      {StopUnit::kOneLot, 1, {2}, {"1|||", "2|||", "1|||", "1|3100|40|"}},
      {StopUnit::kOneLot, 1, {2, 1}, {"1|||", "1|||", "1|||", "1|3100|40|", "1|||"}},
      {StopUnit::kOneLot, 3, {2}, {"1|||", "1|||", "1|||", "2|3100|40|"}},
      {StopUnit::kAutomatic, 0, {3, 2}, {"2|||", "3|||"}},
  };
  Open(5);
  for (const auto& [unit, row, typed, rows] : cases) {
    sheet_.emplace(account(), PositionKey{GbkView("rb2605")}, [](const QString&) {});
    sheet_->SetUnit(unit);
    if (unit == StopUnit::kOneLot) {
      // The step may be typed before the stop price, since the pair is checked in Save.
      ASSERT_FALSE(sheet_->SetPrice(3, kTrailing, 40));
      ASSERT_FALSE(sheet_->SetPrice(3, kStopLoss, 3100));
    }
    for (const int volume : typed) sheet_->SetVolume(row, volume);
    EXPECT_EQ(Rows(), rows);
  }
}

TEST_F(StopSheetTest, WhatIsTypedStaysInItsRowInWhateverOrder) {
  struct Entry {
    size_t row;
    StopColumn column;
    double typed;
  };
  std::vector<Entry> entries = {{1, kVolume, 3},        {1, kStopLoss, 3150}, {1, kTrailing, 20},
                                {1, kTakeProfit, 3300}, {2, kVolume, 2},      {2, kStopLoss, 3100},
                                {2, kTrailing, 10}};
  const auto place_of = [](const Entry& entry) { return std::pair(entry.row, entry.column); };
  // next_permutation reaches every order only when it starts from the sorted one. After the last
  // it returns to that, so the second unit starts in the right place too.
  std::ranges::sort(entries, {}, place_of);
  Open(7, {{.volume = 1, .stop_price = 3190}});
  for (const StopUnit unit : {StopUnit::kOneLot, StopUnit::kAutomatic}) {
    do {
      // Until that is set, all lots may be in one row.
      const bool divides_first = entries[0].row == 1 && entries[0].column == kVolume;
      // The continue goes to the loop condition, which still moves on to the next order.
      if (unit == StopUnit::kAutomatic && !divides_first) continue;
      sheet_.emplace(account(), PositionKey{GbkView("rb2605")}, [](const QString&) {});
      sheet_->SetUnit(unit);
      for (const auto& [row, column, typed] : entries) {
        const bool refused = column != kVolume && sheet_->SetPrice(row, column, typed);
        EXPECT_FALSE(refused);
        if (column == kVolume) sheet_->SetVolume(row, static_cast<int>(typed));
      }
      ASSERT_THAT(Rows().mid(0, 3), ElementsAre("1|3190||", "3|3150|20|3300", "2|3100|10|"));
    } while (std::ranges::next_permutation(entries, {}, place_of).found);
  }
}

TEST_F(StopSheetTest, AStopThatGotNoOrderComesBackAndIsSavedThoughItsPriceIsPassed) {
  Open(3, {{.volume = 2, .stop_price = 3190, .float_step = 3, .float_base = 3195}});
  sheet_.reset();
  broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kRefuse});
  Quote("rb2605", 3180);
  sheet_.emplace(account(), PositionKey{GbkView("rb2605")},
                 [this](const QString& remark) { remarks_ << remark.left(4); });
  // The stop has fired, so its two lots are shown without one until Settle lets the refusal
  // arrive.
  EXPECT_THAT(Rows(), ElementsAre("3|||"));
  Settle();
  EXPECT_THAT(Rows(), ElementsAre("2|3190|3|", "1|||"));
  EXPECT_THAT(remarks_, ElementsAre("已触发的"));
  // 3190 is already passed at 3180, but the row holds it, so typing it again is accepted and the
  // base stays at 3195. A different price, 3189, is checked and refused.
  EXPECT_FALSE(sheet_->SetPrice(0, kStopLoss, 3190));
  EXPECT_TRUE(sheet_->SetPrice(0, kStopLoss, 3189));
  ASSERT_FALSE(sheet_->SetPrice(1, kStopLoss, 3100));
  EXPECT_EQ(sheet_->Save(), std::nullopt);
  ASSERT_THAT(Position("rb2605")->stops.entries, SizeIs(2));
  EXPECT_EQ(Position("rb2605")->stops.entries[0].float_base, 3195);
}

TEST_F(StopSheetTest, AStopThatComesBackLeavesTheRowsThatTheUserHasSetMeanwhile) {
  Open(3, {{.volume = 3, .stop_price = 3190}});
  sheet_.reset();
  broker().faults().Add<gateway::InsertOrder>({BrokerMishap::kRefuse});
  Quote("rb2605", 3180);
  Quote("rb2605", 3200);
  sheet_.emplace(account(), PositionKey{GbkView("rb2605")}, [](const QString&) {});
  sheet_->SetVolume(0, 2);
  ASSERT_FALSE(sheet_->SetPrice(0, kStopLoss, 3195));
  Settle();
  // The returning stop covers three lots, but the user has set two of them, so it takes just the
  // one that is left.
  EXPECT_THAT(Rows(), ElementsAre("2|3195||", "1|3190||"));
}

TEST_F(StopSheetTest, TheRowsFollowFills) {
  PresetTradeSetting("AutoBuyStop", "rb", "31,0,0");
  Open(4, {{.volume = 2, .stop_price = 3190}, {.volume = 1, .stop_price = 3100}});
  ASSERT_FALSE(sheet_->SetPrice(0, kStopLoss, 3050));
  // The fourth lot has no stop, so it goes first and without a remark. The next sale costs the row
  // at 3100 its lot.
  Sell(1);
  EXPECT_THAT(Rows(), ElementsAre("2|3050||", "1|3100||"));
  EXPECT_THAT(remarks_, IsEmpty());
  Sell(1);
  EXPECT_THAT(Rows(), ElementsAre("2|3050||"));
  // Bought at 3201, so the automatic stop lies 31 ticks lower, at 3170.
  Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
  EXPECT_THAT(Rows(), ElementsAre("3|3170||", "2|3050||"));
  Sell(5);
  remarks_.removeDuplicates();
  EXPECT_THAT(remarks_, ElementsAre("平仓成交", "开仓成交", "该持仓已"));
}

// Bought at 3185, while the last trade was long ago at another price.
TEST_F(StopSheetTest, AnotherPriceOfAStopThatHasComeWithAFillMakesNoOldPriceCount) {
  PresetTradeSetting("AutoBuyStop", "rb", "20,0,5");
  ASSERT_TRUE(LogIn());
  // If the old price counted, 3250 would raise the trailing stop and 3100 would fire it at 3165.
  // Saving another take-profit must not make that price look new.
  for (const double old_last : {3250., 3100.}) {
    SCOPED_TRACE(old_last);
    TradeWithDeepBook(broker(), "rb2605", 3184);
    Quote("rb2605", old_last, 3180, 3190);
    Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
    sheet_.emplace(account(), PositionKey{GbkView("rb2605")}, [](const QString&) {});
    EXPECT_EQ(sheet_->SetPrice(0, kTakeProfit, 3300), std::nullopt);
    EXPECT_EQ(sheet_->Save(), std::nullopt);
    sheet_->End();
    PassSeconds(2);
    Quote("rb2605", old_last, 3180, 3190);
    Settle();
    EXPECT_EQ(Held("rb2605"), 3);
    ASSERT_THAT(Position("rb2605")->stops.entries, SizeIs(1));
    EXPECT_EQ(Position("rb2605")->stops.entries[0].stop_price, 3165);
    EXPECT_EQ(Position("rb2605")->stops.entries[0].take_profit_price, 3300);
    Sell(3);
  }
}

TEST_F(StopSheetTest, APriceFromBeforeThePurchaseRefusesNoStop) {
  OpenAfterLastPrice(3100, "20,0,0");
  // 3100 is older than the purchase at 3185, so it may not refuse 3170. Once 3180 has come, the
  // check applies again and 3190 is too high.
  EXPECT_EQ(sheet_->SetPrice(0, kStopLoss, 3170), std::nullopt);
  EXPECT_EQ(sheet_->Save(), std::nullopt);
  Quote("rb2605", 3180);
  EXPECT_NE(sheet_->SetPrice(0, kStopLoss, 3190), std::nullopt);
}

TEST_F(StopSheetTest, ATrailingStopThatIsChangedBeforeATradeFollowsFromItsFill) {
  OpenAfterLastPrice(3250, "20,0,5");
  EXPECT_EQ(sheet_->SetPrice(0, kStopLoss, 3170), std::nullopt);
  EXPECT_EQ(sheet_->SetPrice(0, kTrailing, 10), std::nullopt);
  EXPECT_EQ(sheet_->Save(), std::nullopt);
  sheet_->End();
  // From the fill at 3185 to 3206 is 21, two whole steps of 10, so 3170 becomes 3190. Counted from
  // the old 3250 there would be no step at all.
  Quote("rb2605", 3206);
  EXPECT_EQ(Position("rb2605")->stops.entries[0].stop_price, 3190);
}

}  // namespace
}  // namespace vexa
