/*
 * Pins down the text, colour and fill of the cells that MakeCell builds from quotes, finance
 * figures and the context of a table. The fixture fills one future and one share in a TestStore,
 * and the tests alter those live records through references before they ask for cells again. Check
 * takes a list of expected cells, gets the real ones through CellOf and compares all three
 * properties. Prices are stored as whole numbers, so 45501 of a contract with two decimals reads
 * 455.01.
 */
#include "quote/columns/cell.h"

#include <gtest/gtest.h>

#include "core/no_value.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using enum ColumnId;
using C = ThemeColor;

// An empty fill is an expectation too: the cell must leave its background alone.
struct Case {
  ColumnId id;
  const char* text;
  C color = C::kLevel;
  std::optional<C> fill = {};
};

class CellTest : public testing::Test {
 protected:
  CellTest() {
    // The hour of 33 in the time runs past midnight; 24 comes off it, so the cell reads 09:05:09.
    gold = {.prev_close = 45000,
            .prev_settlement = 45050,
            .prev_open_interest = 2000,
            .open = 45050,
            .settlement = 45010,
            .limit_up = 48000,
            .limit_down = 42000,
            .high = 45600,
            .low = 44699,
            .last = 45501,
            .volume = 1234,
            .open_interest = 1500,
            .amount = 123456789,
            .last_volume = 7,
            .fast_change_percent = 0.25,
            .time = {10, 13, 33, 5, 9},
            .bids = {{45000, 30}, {44998, 45}},
            .asks = {{45502, 25}},
            .average = 45200,
            .activity = -1.5};
    *GetRecentTrades(store.Stock("010902")) = {.last = {45501, 45050, 44900, 45100, 0}};

    // The share is up 5% and the index 000001 up 2%, so the strength column shows the difference
    // of 3.00.
    bank = {.prev_close = 1000, .last = 1050, .volume = 50000, .amount = 123456789};
    store.Quote("000001") = {.prev_close = 300000, .last = 306000, .bids = {{1, 1}}};
    *GetFinanceRecord(store.Stock("600000")) = {{5.25, 0.5, 0.75, -0.5, 2e4, 500, 3e8, 8}, 0.0125};
  }

  static Cell CellOf(GbkView code, ColumnId id, const CellContext& context = {}) {
    return MakeCell(*ColumnSource::Of(TestStore::Stock(code)), id, context);
  }

  // The two halves of a pair are joined by a bar, so one string in a case covers both. The pair
  // has a single colour.
  static void Check(GbkView code, std::initializer_list<Case> cases,
                    const CellContext& context = {}) {
    for (const Case& expected : cases) {
      SCOPED_TRACE(static_cast<int>(expected.id));
      const Cell cell = CellOf(code, expected.id, context);
      QString text = cell.text.view().toString();
      if (cell.IsPair()) text += u'|' + cell.second_text.view().toString();
      EXPECT_EQ(text.toStdString(), expected.text);
      EXPECT_EQ(cell.color, expected.color);
      EXPECT_EQ(cell.fill, expected.fill);
    }
  }

  // Static, as it is called while the fixture's first member is still being built.
  static std::vector<TestMarket> MarketsWithAForeignIndex() {
    std::vector<TestMarket> markets = SampleMarkets();
    markets.push_back(MakeMarket(4000, "GLOBAL", MarketKind::kGlobalIndices,
                                 {MakeStockType(StockKind::kGlobalIndex, "HK")},
                                 {{"HSI", "恒生指数"}}));
    return markets;
  }

  // Must stay ahead of gold and bank, whose initialisers take references into it.
  TestStore store{MarketsWithAForeignIndex()};
  QuoteRecord& gold = store.Quote("010902");
  QuoteRecord& bank = store.Quote("600000");
};

TEST_F(CellTest, ShowsTheFiguresOfAFuture) {
  // The previous settlement of 450.50 is the reference, not the previous close: the change is
  // 455.01 - 450.50 = 4.51, and the amplitude (456.00 - 446.99) / 450.50 = 2.00%. The order ratio
  // sums all levels: bids of 30 + 45 against asks of 25 give (75 - 25) / 100 = 50%. The interest
  // ratio is 1500 / 2000. A pair takes the colour of its bid, and a trade price of zero shows
  // dashes.
  Check("010902",
        {
            {kRow, "12", C::kTableDimText},
            {kName, "沪金2702", C::kInstrumentName},
            {kCode, "au2702", C::kInstrumentName},
            {kPrevSettlement, "450.50"},
            {kPrevClose, "450.00"},
            {kOpen, "450.50"},
            {kHigh, "456.00", C::kRising},
            {kLow, "446.99", C::kFalling},
            {kLast, "455.01", C::kRising},
            {kVolume, "1234", C::kVolume},
            {kAmount, "123456789", C::kAmount},
            {kChange, "4.51", C::kRising},
            {kChangePercent, "1.00", C::kRising},
            {kAmplitude, "2.00"},
            {kOrderRatio, "+50.00", C::kRising},
            {kFastChange, "+0.25", C::kRising},
            {kLastVolume, "7", C::kLastVolume},
            {kBid, "450.00", C::kFalling},
            {kAsk, "455.02", C::kRising},
            {kSettlement, "450.10", C::kFalling},
            {kBidVolume, "30", C::kVolume},
            {kAskVolume, "25", C::kVolume},
            {kInterestChange, "-500", C::kAmount},
            {kTime, "09:05:09", C::kTableDimText},
            {kBidAndAsk, "450.00|455.02", C::kFalling},
            {kBidAndAskVolume, "30|25", C::kVolume},
            {kTrade1, "455.01", C::kRising},
            {kTrade2, "450.50"},
            {kTrade3, "449.00", C::kFalling},
            {kTrade4, "451.00", C::kRising},
            {kTrade5, "---"},
            {kLimitUp, "480.00", C::kRising},
            {kLimitDown, "420.00", C::kFalling},
            {kOpenInterest, "1500", C::kAmount},
            {kAverage, "452.00", C::kRising},
            {kPrevOpenInterest, "2000", C::kAmount},
            {kInterestChangePercent, "-25.00"},
            {kActivity, "-1.50", C::kFalling},
            {kInterestRatio, "0.75"},
        },
        {.row_number = 12});
}

TEST_F(CellTest, ShowsTheFiguresOfAShare) {
  // Share counts and balance figures are stored in units of ten thousand, so 2e4 shares read 2.00亿
  // and a profit of -0.5 reads -5000.00. Price to earnings uses the expected figure: 10.50 / 0.75
  // = 14.00. Turnover is 50000 of 5 million floating shares, or 1%, and the total value 2亿 x 10.50
  // = 21亿.
  Check("600000", {
                      {kCode, "600000", C::kInstrumentName},
                      {kAmount, "1.23亿", C::kAmount},
                      {kVolumeRatio, "1.00"},
                      {kStrength, "+3.00", C::kRising},
                      {kTurnover, "1.00"},
                      {kPriceEarnings, "14.00"},
                      {kNetAssets, "5.25"},
                      {kEarnings, "0.5000"},
                      {kExpectedEarnings, "0.7500"},
                      {kNetProfit, "-5000.00", C::kAmount},
                      {kTotalShares, "2.00亿", C::kAmount},
                      {kFloatShares, "500.00万", C::kAmount},
                      {kTotalAssets, "3.00万亿", C::kAmount},
                      {kTotalLiabilities, "8.00万", C::kAmount},
                      {kFloatValue, "5250.00万", C::kAmount},
                      {kTotalValue, "21.00亿", C::kAmount},
                      {kPriceBook, "2.00"},
                      {kIndexWeight, "1.25"},
                      {kInterestChange, "---", C::kAmount},
                      {kInterestRatio, "---"},
                  });
  // Without a last price the ratio falls back on the previous close, 10.00 / 0.75 = 13.33. The
  // change and the strength have no such fallback.
  bank.last = 0;
  Check("600000",
        {{kPriceEarnings, "13.33"}, {kLast, "---"}, {kChange, "---"}, {kStrength, "---"}});
  store.Quote("HSI").amount = 1.5e11;
  Check("HSI", {{kAmount, "1500.00亿", C::kAmount}});
  // The index shows no orders, although the fixture stored a bid for it.
  Check(
      "000001",
      {{kBid, "---"}, {kBidVolume, "---", C::kVolume}, {kOrderRatio, "---"}, {kBidAndAsk, "-|-"}});
}

TEST_F(CellTest, ColumnsOfOtherKindsOfInstrumentAndUnknownOnesShowDashes) {
  // Both ends of a run are included. The ids are tried on the future, and each must give dashes.
  const std::pair<int, int> runs[] = {{-1, -1}, {13, 19}, {22, 23}, {41, 44},
                                      {46, 58}, {62, 87}, {91, 100}};
  for (const auto& [first, last] : runs) {
    for (int id = first; id <= last; ++id) {
      EXPECT_EQ(CellOf("010902", ColumnId{id}).text.view(), kNoValueText) << id;
    }
  }
  // 262 is 256 + 6, and 6 is the number of kLast: cutting the id down to its low byte would turn
  // an unknown column into the last price.
  EXPECT_TRUE(ColumnTitle(ColumnId{ToColumnByte(ColumnId{262})}).empty());
  // Of can come back empty, so a caller has to test the result before using it.
  EXPECT_FALSE(ColumnSource::Of({kSampleForex, 0, 1}));
}

TEST_F(CellTest, NeverDividesByAMissingPrice) {
  bank.prev_close = kNoValue;
  // In its own column the missing price reads 0.00, while the figures that would be divided by it
  // turn to dashes.
  Check("600000", {{kChangePercent, "---"}, {kStrength, "---"}, {kPrevClose, "0.00"}});
}

TEST_F(CellTest, ADaysPaceStaysUntilTheNextDayIsAnnounced) {
  // The rows build on each other, as one market passes through them from Friday to Monday. The
  // volume equals its base, so the pace is the day's 240 trading minutes over those elapsed: 240 /
  // 60 = 4.00 at 10:29 and 240 / 240 = 1.00 after the close. The dormant weekend clocks keep
  // Friday's full day, and the auction counts as one minute, which gives 240.00.
  const struct {
    DateTimeFields clock;
    MarketStatus status;
    const char* pace;
  } cases[] = {{{2026, 10, 16, 10, 29}, MarketStatus::kRunning, "4.00"},
               {{2026, 10, 16, 15, 30}, MarketStatus::kDormant, "1.00"},
               {{2026, 10, 17, 0, 30}, MarketStatus::kDormant, "1.00"},
               {{2026, 10, 18, 10, 29}, MarketStatus::kDormant, "1.00"},
               // Of the auction.
               {{2026, 10, 19, 9, 25}, MarketStatus::kRunning, "240.00"}};
  bank.volume_ratio_base = 50000;
  TMarketData& market = *GetMarket(kSampleShse);
  for (const auto& [clock, status, pace] : cases) {
    market.set_status(status);
    market.SetServerTime(clock);
    market.ComputeTradingDay();
    Check("600000", {{kVolumeRatio, pace}});
  }
}

TEST_F(CellTest, ARiseFromANegativePriceIsARise) {
  // From -100.00 to -50.00 is a rise of 50.00. Divided by the reference with its sign it would
  // come out as -50%, so the size of the reference is what counts.
  gold.prev_settlement = -10000;
  gold.last = -5000;
  Check("010902", {{kChange, "50.00", C::kRising}, {kChangePercent, "50.00", C::kRising}});
}

TEST_F(CellTest, SmallChangesCountAsFallingButNotAsRising) {
  // Both values round to zero, but the negative one keeps its sign and the colour of a fall, while
  // the positive one stays level.
  gold.fast_change_percent = -0.004F;
  gold.activity = 0.004;
  Check("010902", {{kFastChange, "-0.00", C::kFalling}, {kActivity, "+0.00"}});
}

TEST_F(CellTest, VolumesAreInLotsAndOutlandishOnesAreStars) {
  // The unit lives in the instrument's record, which is handed out as const, hence the cast. 1234
  // at 100 to the lot shows as 12.
  const_cast<IDS&>(store.Record("010902")).volume_unit = 100;
  gold.amount = 1e300;
  Check("010902", {{kVolume, "12", C::kVolume}, {kAmount, "***", C::kAmount}});
}

TEST_F(CellTest, AnIndexFutureSettlesAtItsIndexsPrecision) {
  // A stored 40123 is 4012.3 and is shown with a second decimal, while 40100 keeps to one.
  store.Quote("040112").settlement = 40123;
  Check("040112", {{kSettlement, "4012.30", C::kRising}});
  store.Quote("040112").settlement = 40100;
  Check("040112", {{kSettlement, "4010.0", C::kRising}});
}

TEST_F(CellTest, FreshChangesFlashUnlessTheLimitIsMarked) {
  // A fresh last price becomes flash text on a filled background, whereas a fresh bid or volume
  // just changes the colour of its text. The ask is not among the fresh fields and stays plain.
  CellContext context{.fresh = QuoteChange::kLast | QuoteChange::kBidPrice | QuoteChange::kVolume};
  Check("010902",
        {{kLast, "455.01", C::kFlashText, C::kFlashBackground},
         {kBid, "450.00", C::kFallingFlash},
         {kAsk, "455.02", C::kRising},
         {kVolume, "1234", C::kVolumeFlash}},
        context);

  // The last price is fresh and at its limit, and the limit's fill wins over the flash. The low is
  // marked likewise, but the high at the same price is not. Inverted display gives the fresh bid a
  // filled background, though not the pair of bid and ask.
  context.invert_display = context.mark_limits = true;
  gold.last = gold.low = gold.high = gold.limit_down;
  Check("010902",
        {{kLast, "420.00", C::kFlashText, C::kFalling},
         {kLow, "420.00", C::kFlashText, C::kFalling},
         {kHigh, "420.00", C::kFalling},
         {kBid, "450.00", C::kFlashText, C::kFlashBackground},
         {kBidAndAsk, "450.00|455.02", C::kFallingFlash}},
        context);
}

}  // namespace
}  // namespace vexa
