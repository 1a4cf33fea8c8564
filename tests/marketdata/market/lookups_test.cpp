/*
 * Checks how handles and codes resolve against the market table that a TestStore loads. A test
 * that needs markets keeps a store alive for its whole body, because GetMarket and the free lookup
 * functions read global state that the store fills. Names are swapped through ReplaceNames, after
 * which code lookups must answer from the new table. The last test turns to prices, where the
 * stock type found through the same tables decides which of two figures is the reference.
 */
#include <random>

#include "marketdata/history/kline_bar.h"
#include "support/marketdata/test_store.h"
#include "support/platform/allocations.h"

namespace vexa {
namespace {

// SHFE holds four instruments, so index 3 is the last and index 4 has no record to take a type
// from. IsValid still accepts a handle without a type.
TEST(Handles, TakeTheirTypeFromTheTables) {
  const TestStore store;
  EXPECT_EQ(STKPTR::FromIndex(kSampleShfe, 3), (STKPTR{kSampleShfe, 1, 3}));
  EXPECT_EQ(STKPTR::FromIndex(kSampleShfe, 4).type, kNoStockType);
  EXPECT_EQ(STKPTR::CopyConstruct({200, 0, 0}).type, kNoStockType);
  EXPECT_TRUE((STKPTR{kSampleShfe, kNoStockType, 0}).IsValid());
  EXPECT_EQ(GetQuoteRecord({200, 0, 0}), nullptr);
}

// The key holds the market in its lowest byte, the type in the next and the index in the upper
// half. Index 0x8000 therefore sets the sign bit and sorts before 0x7FFF, and index 5 of market 1
// sorts after index 0 of market 2.
TEST(Handles, AreOrderedByTheirSignedKey) {
  EXPECT_EQ(STKPTR::FromNameRecord(nullptr).Key(), -1);
  EXPECT_EQ((STKPTR{1, 2, 3}).Key(), 0x030201);
  EXPECT_LT((STKPTR{1, 0, 0x8000}), (STKPTR{1, 0, 0x7FFF}));
  EXPECT_LT((STKPTR{2, 0, 0}), (STKPTR{1, 0, 5}));
  EXPECT_LT(STKMS(1, 5), STKMS(2, 0));
}

TEST(Handles, StepAroundTheirOwnMarket) {
  const TestStore store;
  const TMarketData& market = *GetMarket(kSampleShfe);
  EXPECT_EQ(NextStockInMarket(market, store.Stock("010120")), store.Stock("010902"));
  EXPECT_EQ(NextStockInMarket(market, store.Stock("010902")), store.Stock("010101"));
  EXPECT_EQ(PrevStockInMarket(market, store.Stock("010101")), store.Stock("010902"));
  // 030101 belongs to another market, so this one has no place to step from and the handle comes
  // back unchanged.
  EXPECT_EQ(PrevStockInMarket(market, store.Stock("030101")), store.Stock("030101"));
}

// For an index without a market, GetMarket answers with market 0, whereas the market code comes
// back as 0 and the group search as -1.
TEST(Lookups, FindMarkets) {
  const TestStore store;
  EXPECT_EQ(GetMarket(200), GetMarket(0));
  EXPECT_EQ(GetMarketCode(200), 0);
  EXPECT_EQ(FindMarketIndexByCode(market_code::kCffex), kSampleCffex);
  EXPECT_EQ(FindMarketIndexByCode(market_code::kDce), kNoMarket);
  EXPECT_EQ(FindMarketByName("CZCE"), GetMarket(kSampleCzce));
  EXPECT_EQ(FindMarketByName(""), nullptr);
  EXPECT_EQ(FindStockTypeByGroupCode(kSampleShfe, "precious"), 1);
  EXPECT_EQ(FindStockTypeByGroupCode(200, "METAL"), -1);
}

// The code now exists in two markets. The flag lets the search go on to other markets after a
// miss, but not when no market was given.
TEST(Lookups, SearchTheGivenMarketFirst) {
  const TestStore store;
  GetMarket(kSampleForex)->ReplaceNames({{MakeNameRecord({"010101"})}});
  EXPECT_EQ(LookupStockCode("010101", kSampleForex, true)->market, kSampleForex);
  EXPECT_EQ(LookupStockCode("010101", kSampleCzce, true)->market, kSampleShfe);
  EXPECT_FALSE(LookupStockCode("010101", kSampleCzce, false));
  EXPECT_FALSE(LookupStockCode("010101", kNoMarket, true));
}

TEST(Lookups, TheIndexAgreesWithAScanThroughEveryReplacement) {
  TestMarket sample = SampleMarkets()[kSampleShfe];
  sample.info.capacity = 300;
  const TestStore store({sample});
  TMarketData& market = *GetMarket(0);
  std::mt19937 random(1);
  // Few letters make many equal codes. 丄 and 乤 differ only in the case bit of their second byte.
  const auto random_code = [&random] {
    // "\x11" is "1" without bit 0x20, so folding case by that bit alone, without asking for a
    // letter, would take the two for equal.
    const Gbk letters[] = {"a", "A", "b", "1", "\x11", "丄", "乤"};
    Gbk code;
    for (int left = 1 + random() % 3; left > 0; --left) code += letters[random() % 7];
    return code;
  };
  // The sizes go from a full table through none and one to a middling one, so entries left over
  // from a larger table would show up as wrong hits.
  for (const size_t count : {300, 0, 1, 64}) {
    std::vector<IDS> records(count);
    for (IDS& record : records) record.code = random_code();
    market.ReplaceNames(records);
    for (int i = 0; i < 500; ++i) {
      const Gbk code = random_code();
      // The plain scan is the reference: of several codes equal but for case, the lowest index
      // wins.
      const auto first = std::ranges::find_if(
          records, [&](const IDS& record) { return EqualsIgnoringCase(record.code, code); });
      ASSERT_EQ(market.FindStockIndexByCode(code),
                first == records.end() ? -1 : first - records.begin());
    }
  }
  EXPECT_EQ(CountAllocations([] { FindStockByCode("Ab1", 0); }), 0u);
}

// The two codes differ in case alone, so here the match has to be exact. "Ab" equals neither and
// must change nothing.
TEST(Lookups, AnExtendedNameGoesToTheExactCode) {
  const TestStore store;
  TMarketData& market = *GetMarket(kSampleShfe);
  market.ReplaceNames({{MakeNameRecord({"ab"}), MakeNameRecord({"AB"})}});
  market.SetExtName("AB", "upper");
  market.SetExtName("Ab", "neither");
  EXPECT_EQ(market.ext_names()[0].view(), "");
  EXPECT_EQ(market.ext_names()[1].view(), "upper");
}

TEST(RefPrice, FollowsTheStockTypeAndFallsBack) {
  struct Case {
    Gbk code;
    int32_t close;
    int32_t settlement;
    int32_t expected;
  };
  const TestStore store;
  // 010101 prefers the settlement and 600000 the close. A zero in the preferred figure counts as
  // absent, so 10 and 0 give 10 for the first, and 0 and 20 give 20 for the second.
  for (const Case& each : {Case{"010101", 10, 20, 20}, Case{"010101", 10, 0, 10},
                           Case{"600000", 10, 20, 10}, Case{"600000", 0, 20, 20}}) {
    store.Quote(each.code) = {.prev_close = each.close, .prev_settlement = each.settlement};
    const KLineBar bar{.close = each.close, .settlement = each.settlement};
    EXPECT_EQ(GetRefPriceOfStock(store.Stock(each.code)), each.expected);
    EXPECT_EQ(GetBarRefPrice(bar, &store.Record(each.code)), each.expected);
  }
  EXPECT_EQ(GetRefPrice(nullptr), 0);
  // These are the edges: 100 and 199 are in, 99 and 200 out, 204 in and 205 out, with 130 an
  // exception between its neighbours.
  for (const uint8_t code : {100, 129, 131, 199, 204})
    EXPECT_TRUE(UsesSettlementRef(StockKind{code}));
  for (const uint8_t code : {99, 130, 200, 205}) EXPECT_FALSE(UsesSettlementRef(StockKind{code}));
}

}  // namespace
}  // namespace vexa
