/*
 * Checks how ReadRankingValues turns the server's reply into one sort value for each listed
 * instrument. RecordFor builds a record, an instrument followed by its figures, and records are
 * joined with + into a reply; Read then asks for a column and a list of codes. The last test goes
 * through the table's columns, to keep the request and the reply in step.
 */
#include "quote/sorting/ranking_reply.h"

#include <gtest/gtest.h>

#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "net/info/ranking.h"
#include "net/wire/requests.h"
#include "quote/columns/columns.h"
#include "quote/sorting/row_sorts.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using enum ColumnId;

// Read sorts in descending order, so this has to be the missing value of that same direction.
constexpr double kNone = MissingSortValue(true);

// The figures are appended with the types they are passed in, so 12.0 and 12 make different
// records. A case has to use the type that its column reads.
Bytes RecordFor(GbkView code, auto... figures) {
  const STKPTR stock = TestStore::Stock(code);
  Bytes record;
  AppendRecord(record, WireStock{GetMarketCode(stock.market), stock.index});
  (AppendRecord(record, figures), ...);
  return record;
}

Bytes RecordOf(auto... figures) { return RecordFor("010902", figures...); }

Bytes operator+(Bytes head, const Bytes& tail) {
  Append(head, tail);
  return head;
}

auto Read(ByteView reply, ColumnId column, std::initializer_list<GbkView> codes) {
  std::vector<BLKSTKPTR> items;
  for (GbkView code : codes) items.push_back(BLKSTKPTR::FromStkPtr(TestStore::Stock(code)));
  return ReadRankingValues(reply, column, items, true);
}

TEST(RankingReply, EachColumnReadsItsOwnKindOfRecord) {
  TestStore store;
  const StockTypeInfo& hours = *GetStockType(TestStore::Stock("010902"));
  // The volume ratio of 4e8 / 2e8 = 2 is projected from the minutes traded so far to the whole
  // session. The added minute keeps the divisor from being zero at the open.
  const double kPace = 2.0 * hours.total_minutes / (hours.elapsed_minutes + 1);
  // A zero is a missing price for kAsk but a real figure for kOpenInterest. The interest change of
  // 150 against 200 in percent is the fraction -0.25, whereas the price change of 900 against 1000
  // is -10.
  const struct {
    ColumnId column;
    Bytes record;
    double value;
  } cases[] = {
      {kHigh, RecordOf(45050), 450.5},
      {kAsk, RecordOf(0), kNone},
      {kOpenInterest, RecordOf(0), 0},
      {kBidVolume, RecordOf(12.0), 12},
      {kAmount, RecordOf(1e12), 1e12},
      {kChange, RecordOf(900, 1000), -1},
      {kChangePercent, RecordOf(900, 1000), -10},
      {kChangePercent, RecordOf(0, 1000), kNone},
      {kAmplitude, RecordOf(1100, 900, 1000), 20},
      {kAmplitude, RecordOf(1100, 900, kNoValue), kNone},
      {kVolumeRatio, RecordOf(5.0, 0.01), kNone},
      {kVolumeRatio, RecordOf(4e8, 2e8), kPace},
      {kOrderRatio, RecordOf(3.0, 1.0), 50},
      {kFastChange, RecordOf(1010, 1000), 1},
      {kFastChange, RecordOf(1010, kNoValue), 0},
      {kInterestChange, RecordOf(150, 200), -50},
      {kInterestChangePercent, RecordOf(150, 200), -0.25},
      {kInterestRatio, RecordOf(150, 200), 0.75},
      {kInterestRatio, RecordOf(150, 0), kNone},
      {kImpliedVolatility, RecordOf(20.0), kNone},
      {kEffectiveLeverage, RecordOf(5, 6, 0.5), kNone},
  };
  for (const auto& [column, record, value] : cases) {
    SCOPED_TRACE(static_cast<int>(column));
    // 010101 has no record, so its place holds the missing value: results follow the list that was
    // asked for, not the reply.
    EXPECT_EQ(Read(record, column, {"010101", "010902"}), (std::vector{kNone, value}));
    // A record that lacks its last byte must count as none.
    const ByteView cut_short(record.data(), record.size() - 1);
    EXPECT_EQ(Read(cut_short, column, {"010902"}), std::vector{kNone});
  }
  // A column that cannot be read gives no list at all, which differs from a list of missing
  // values.
  EXPECT_EQ(Read(RecordOf(1.0), kTurnover, {"600000"}), std::nullopt);
}

TEST(RankingReply, StrengthIsMeasuredAgainstTheIndicesThatComeFirst) {
  TestStore store;
  // The two leading records count by their place, not by their code, which is the same in both.
  // The first has gained 1.5 %, so 600000 with its 2 % has a strength of 0.5. 010101 has gained as
  // much but comes out as 0, and 600519 lacks its reference price and is missing.
  const Bytes indices = RecordOf(1015, 1000) + RecordOf(900, 1000);
  const Bytes reply = indices + RecordFor("010101", 102, 100) + RecordFor("600000", 102, 100) +
                      RecordFor("600519", 102, kNoValue);
  EXPECT_EQ(Read(reply, kStrength, {"600000", "010101", "600519"}), (std::vector{0.5, 0.0, kNone}));
}

// The request and the reply each have their own table of columns.
TEST(RankingReply, EveryTitleThatSortsByTheServersFiguresHasThem) {
  TestStore store;
  const std::vector stocks = {store.Stock("010902")};
  for (const QuoteColumn& column : AllColumns()) {
    if (column.sort != SortRule::kServer || !SortsByTitle(column.id)) continue;
    SCOPED_TRACE(column.title.toString().toStdString());
    EXPECT_TRUE(BuildSortRequest(ServerColumnOf(column.id), stocks));
    // The list is empty here, so this only asks whether the column is known to the reader.
    EXPECT_TRUE(Read({}, column.id, {}));
  }
}

}  // namespace
}  // namespace vexa
