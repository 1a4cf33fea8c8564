/*
 * Checks how tick, trend, past-day and bar files are read, cut short, judged stale, merged and
 * deleted on disk. Tests set a market's clock, write a file through the helpers and often move the
 * clock on, so that the same bytes become a file of today, of yesterday or of the future. What the
 * readers return is then compared with what is left on disk. The clock has to be set before the
 * file is written, because the file's age is judged by the market time at which it was written.
 */
#include <gmock/gmock.h>

#include "core/process_values.h"
#include "marketdata/history/files/stale_history.h"
#include "platform/os/files/folder.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using enum HistoryFileKind;

class HistoryFiles : public testing::Test {
 protected:
  HistoryFiles() { SetMarketClock(future_, {2026, 10, 13, 10, 0}); }

  void WritePastTrend(STKPTR stock, const std::vector<HisTrendRecord>& minutes) {
    // The two prices differ so that a test can tell which one was taken as the reference.
    const TrendFileHeader header{.day = {.prev_close = 11, .prev_settlement = 12}};
    ASSERT_TRUE(PastFile(stock).WriteHeader(ByteView::Of(header)));
    ASSERT_TRUE(PastFile(stock).WriteFrom(0, ByteView::OfAll(minutes)));
  }
  RecordFile PastFile(STKPTR stock) {
    return HisTrendFile(*GetMarket(stock.market), GetNameRecord(stock)->code, past_day_);
  }

  // Declaration order matters: future_ is looked up in store_, and loaded_ is made from future_.
  TestStore store_;
  const STKPTR future_ = store_.Stock("040112");
  const LoadedStock loaded_ = *LoadedStock::Of(future_);
  const DateTimeFields past_day_{2026, 10, 9};
};

TEST_F(HistoryFiles, OneOfAnotherDayOrFromBeforeTheOpenIsDeletedOnceAServerCanReplaceIt) {
  const HistoryServer server;
  const std::pair<DateTimeFields, bool> cases[] = {{{2026, 10, 12, 10, 0}, false},
                                                   {{2026, 10, 13, 9, 29}, false},
                                                   {{2026, 10, 13, 9, 30}, true}};
  // At 10:00 on the 13th, yesterday's 10:00 and today's 09:29 are both too old, and 09:30 is the
  // first minute that counts. The path is looked at after both reads, since a stale file must be
  // gone and not merely ignored.
  for (const auto& [written, kept] : cases) {
    SetMarketClock(future_, written);
    WriteTicks(future_, kTicks, {{.price = 1}});
    WriteTrend(future_, {{.price = 1}});
    SetMarketClock(future_, {2026, 10, 13, 10, 0});
    EXPECT_EQ(GetTickFileCountOf(future_), kept ? 1u : 0u);
    EXPECT_EQ(ReadTrendFile(loaded_).has_value(), kept);
    EXPECT_EQ(PathExists(FileOf(future_, kTicks).path()), kept);
  }
}

// Its server has begun the day anew, or another has taken its place.
TEST_F(HistoryFiles, ADayThatIsAheadOfTheServersClockIsDeletedAtItsLogin) {
  const STKPTR copper = store_.Stock("010101");
  // Hours run past 23 here, so 24:10:30 on the 12th is 00:10:30 on the 13th. A file exactly as old
  // as the clock stays, and one a single second ahead goes.
  const std::pair<DateTimeFields, bool> cases[] = {{{2026, 10, 12, 23, 59, 59}, true},
                                                   {{2026, 10, 12, 24, 10, 30}, true},
                                                   {{2026, 10, 12, 24, 10, 31}, false},
                                                   {{2026, 10, 12, 34, 0}, false}};
  for (const auto& [written, kept] : cases) {
    SetMarketClock(copper, written);
    WriteTrend(copper, {{.price = 1}});
    SetMarketClock(copper, {2026, 10, 12, 24, 10, 30});
    DeleteDaysAhead(*GetMarket(copper.market));
    EXPECT_EQ(PathExists(FileOf(copper, kTrend).path()), kept) << written.hour;
  }
}

TEST_F(HistoryFiles, CutAtAnyLengthTheyReadAsTheirWholeRecordsOrAsMissing) {
  WriteTicks(future_, kTicks, {{.price = 1}, {.price = 2}});
  WriteTrend(future_, {{.price = 1}, {.price = 2}});
  WritePastTrend(future_, {{.price = 1}, {.price = 2}});
  WriteBars(future_, KLineFileType::kDay, {{{2026, 10, 8}}, {{2026, 10, 9}}});
  const auto cut = [](const RecordFile& file, size_t header, size_t record, auto count) {
    const Bytes whole = ReadBytes(file.path());
    ASSERT_EQ(whole.size(), header + 2 * record);
    // Each round writes from the copy in memory, as a reader may have removed the file. Of the 70
    // tick bytes (28 + 2 * 21), the first 69 hold (69 - 28) / 21 = 1 whole record.
    for (size_t length = 0; length <= whole.size(); ++length) {
      WriteBytes(file.path(), ByteView(whole.data(), length));
      count(length < header ? 0 : (length - header) / record, length);
    }
  };
  cut(FileOf(future_, kTicks), 28, 21,
      [&](size_t whole, size_t) { EXPECT_EQ(ReadTickFile(loaded_).size(), whole); });
  cut(FileOf(future_, kTrend), 49, 56, [&](size_t whole, size_t) {
    EXPECT_EQ(ReadTrendFile(loaded_).value_or(StoredTrend()).minutes.size(), whole);
  });
  cut(FileOf(future_, KLineFileType::kDay), 0, 48, [&](size_t whole, size_t) {
    EXPECT_EQ(ReadKLineFile(loaded_, KLineFileType::kDay, 1000).size(), whole);
  });
  // A past day is accepted only if it ends on a record boundary, here at 101 or 153 bytes, and a
  // header alone is no day. After a refusal there is nothing left to read on disk.
  cut(PastFile(future_), 49, 52, [&](size_t whole, size_t length) {
    const auto trend = ReadHisTrendFile(loaded_, past_day_);
    ASSERT_EQ(trend.has_value(), whole > 0 && length == 49 + 52 * whole);
    EXPECT_EQ(ReadBytes(PastFile(future_).path()).size(), trend ? length : 0);
  });
}

TEST_F(HistoryFiles, APastDayHasItsReferencePriceAndAFuturesOpenInterestFromTheStart) {
  const STKPTR share = store_.Stock("600000");
  for (const STKPTR stock : {future_, share}) {
    WritePastTrend(stock, {{.price = 5}, {.price = 6, .open_interest = 70, .volume = 1}});
    const PastTrend trend = LoadHisTrend(stock, past_day_, RequestId::kNone).value();
    // The share takes the previous close, 11, and the future the previous settlement, 12. Open
    // interest first appears in the second minute, and the future's first minute must already show
    // that 70.
    EXPECT_EQ(trend.reference_price, stock == share ? 11 : 12);
    EXPECT_EQ(trend.minutes.at(0).ToTrendRecord().open_interest + 0, stock == share ? 0u : 70u);
    EXPECT_TRUE(LoadTrendHeader(stock, past_day_));
  }
  DeleteHisTrendFolder(future_);
  EXPECT_FALSE(LoadTrendHeader(future_, past_day_));
  EXPECT_TRUE(LoadTrendHeader(share, past_day_));
}

TEST(HistoryPaths, NoCodeLeadsOutOfItsFolder) {
  const TestStore store(
      {MakeMarket(1, "FX", MarketKind::kForex, {MakeStockType(StockKind::kCurrency, "ALL")},
                  {{"EUR/USD", "欧元"}, {"..", "上级"}, {"", "无名"}})});
  const Path other = "..\\data\\FX\\htrend\\GBP\\2026-10-09.ot4";
  WriteText(other, "kept");
  // Taken literally, ".." would climb from htrend to FX and an empty code would name htrend
  // itself, and either deletion would take the file of GBP along.
  for (uint16_t index = 0; index < 3; ++index) DeleteHisTrendFolder(STKPTR::FromIndex(0, index));
  EXPECT_TRUE(PathExists(other));
  EXPECT_EQ(FileOf(STKPTR::FromIndex(0, 0), KLineFileType::kDay).path(),
            "..\\data\\FX\\day\\EUR%2FUSD.da2");
  EXPECT_FALSE(FileOf(STKPTR::FromIndex(0, 2), kTicks).WriteFrom(0, {}));
}

TEST_F(HistoryFiles, ADayBarComesWithTheOneBeforeIt) {
  WriteBars(future_, KLineFileType::kDay,
            {{.time = {2026, 10, 8}, .open = 7, .close = 8}, {.time = {2026, 10, 12}, .open = 9}});
  EXPECT_EQ(FindDayBar(future_, {2026, 10, 12}).value().previous.close + 0, 8);
  // The first bar has none before it, so its own open, 7, serves as the previous close and
  // settlement.
  const DayBarPair first = FindDayBar(future_, {2026, 10, 8}).value();
  EXPECT_EQ(first.found.close + 0, 8);
  EXPECT_EQ(first.previous.close + 0, 7);
  EXPECT_EQ(first.previous.settlement + 0, 7);
  for (const int day : {7, 9, 13}) EXPECT_FALSE(FindDayBar(future_, {2026, 10, day}));
}

TEST_F(HistoryFiles, ReadingLeavesRoomForADayAndMergingKeepsOnlyTheNewest) {
  std::vector<ShownBar> bars;
  for (int i = 0; i < MaxDataRecords() + 500; ++i) bars.push_back({PackedDateTime(1'000'000 + i)});
  WriteBars(future_, KLineFileType::kDay, bars);
  // The limit passed to the reader includes these 271 records: a limit of 271 leaves no room for a
  // bar, and 272 leaves room for the newest one.
  const int reserve = 255 + 16;
  EXPECT_THAT(ReadKLineFile(loaded_, KLineFileType::kDay, reserve), testing::IsEmpty());
  EXPECT_THAT(Shown(ReadKLineFile(loaded_, KLineFileType::kDay, reserve + 1)),
              testing::ElementsAre(bars.back()));

  const RecordFile file = FileOf(future_, KLineFileType::kDay);
  const KLineBar newer[] = {{.time = {2026, 10, 12}}};
  EXPECT_EQ(MergeIntoKLineFile(file, newer, loaded_.market), 1u);
  EXPECT_EQ(Shown(file.Read<KLineBar>()).front(), bars[500]);

  const FileFault fault(2);
  // A merge that fails reports no bars and leaves no file, not even the old one.
  EXPECT_EQ(MergeIntoKLineFile(file, newer, loaded_.market), 0u);
  EXPECT_FALSE(PathExists(file.path()));
}

}  // namespace
}  // namespace vexa
