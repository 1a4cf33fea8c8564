// The columns whose figures come from the option and bond calculators.
#include <gtest/gtest.h>

#include "calc/bonds/bonds_data_center.h"
#include "calc/options/options_data_center.h"
#include "core/no_value.h"
#include "marketdata/market/lookups.h"
#include "quote/columns/cell.h"
#include "quote/sorting/idle_quotes.h"
#include "quote/sorting/ranking_reply.h"
#include "quote/sorting/row_sorts.h"
#include "support/calc/bond_store.h"
#include "support/calc/option_store.h"

namespace vexa {
namespace {

using enum ColumnId;

// A case without a colour still checks one: it demands kLevel, so a figure that starts to be
// coloured makes it fail.
struct Case {
  ColumnId id;
  const char* text;
  ThemeColor color = ThemeColor::kLevel;
};

// The code must belong to a listed instrument, as the source that Of returns is dereferenced
// untested. The column's number is printed on failure to tell the cases apart.
void Check(GbkView code, std::initializer_list<Case> cases) {
  for (const auto& [id, text, color] : cases) {
    const Cell cell = MakeCell(*ColumnSource::Of(TestStore::Stock(code)), id);
    EXPECT_EQ(cell.text.view().toString().toStdString(), text) << static_cast<int>(id);
    EXPECT_EQ(cell.color, color) << static_cast<int>(id);
  }
}

BLKSTKPTR RowOf(GbkView code) { return BLKSTKPTR::FromStkPtr(TestStore::Stock(code)); }

// Gives the value a row is sorted by when a ranking record brings a price of its own. The record
// is built as raw bytes, run through FillIdleQuotes and read back for a single row, so its last
// price need not equal the one held in the store.
double Ranked(GbkView code, ColumnId column, int32_t last, int32_t reference) {
  const STKPTR stock = TestStore::Stock(code);
  // Three 32-bit numbers: the market's code in the low half of the first with the index above it,
  // then the last price and the reference.
  const int32_t record[] = {GetMarketCode(stock.market) | stock.index << 16, last, reference};
  FillIdleQuotes(ByteView::Of(record), column);
  return ReadRankingValues(ByteView::Of(record), column, std::vector{RowOf(code)}, true)->front();
}

TEST(CalculatedCells, OfAnOption) {
  OptionStore store;
  const STKPTR call = store.Stock("m-call");
  auto& options = DataCenter::Get<OptionsDataCenter>();
  options.SetDateField(call, {2026, 12, 7});
  options.SetOptionsField(call, &OptionsData::delta, 0.5);
  options.SetOptionsField(call, &OptionsData::hist_volatility, 18.5);
  options.SetOptionsField(call, &OptionsData::implied_volatility, 21.25);
  // The underlying has no decimals and the options have one, so this is 3000 against an option
  // price of 250.0.
  store.Quote("m2701").last = 3000;
  store.Quote("m-call").last = 2500;
  store.Quote("m-put").last = 100;

  // With the strike at 2800, the intrinsic value is 3000 - 2800 = 200 and the time value 250 - 200
  // = 50. Leverage is 3000 / 250 = 12, and times the delta of 0.5 it gives 6. The premium rate is
  // (2800 + 250 - 3000) / 3000 = 1.67%. No start of exercise was set, hence its dashes.
  Check("m-call", {{kIntrinsicValue, "200.0"},
                   {kTimeValue, "50.0"},
                   {kExpiryDate, "20261207"},
                   {kExerciseStart, "---"},
                   {kExerciseEnd, "20261207"},
                   {kOptionKind, "美式"},
                   {kExerciseRatio, "1"},
                   {kStrike, "2800.0"},
                   {kLeverage, "12.00"},
                   {kPremiumRate, "1.67"},
                   {kHistVolatility, "18.50"},
                   {kImpliedVolatility, "21.25"},
                   {kMoneyness, "0.50"},
                   {kEffectiveLeverage, "6.00"}});
  Check("m-put", {{kIntrinsicValue, "---"}});

  // The record's price counts here, not the stored 250.0: 210.0 - 200 leaves 10. At 200.0 nothing
  // is left, and a time value of zero ranks as missing.
  EXPECT_EQ(Ranked("m-call", kTimeValue, 2100, 0), 10);
  EXPECT_EQ(Ranked("m-call", kTimeValue, 2000, 0), MissingSortValue(true));
}

TEST(CalculatedCells, StrikesSortByTheirFractionsTooWithOtherInstrumentsLast) {
  std::vector<TestMarket> markets = OptionMarkets();
  markets[kOptionShop].instruments[1] = {"50-put", "510050P2612M02850", "50ETF沽12月2850", 0, 4};
  OptionStore store(markets);
  // The instrument without a strike starts in front, so it ends up last only if the sort moves it
  // there. The second pass flips the direction and must still keep it last.
  std::vector rows = {RowOf("m2701"), RowOf("50-call"), RowOf("50-put")};
  for (const bool descending : {true, false}) {
    SortRowsByComputedColumn(rows, descending, kStrike);
    EXPECT_EQ(rows.front().ToStkPtr(),
              store.Stock(descending ? GbkView("50-put") : GbkView("50-call")));
    EXPECT_EQ(rows.back().ToStkPtr(), store.Stock("m2701"));
  }
}

TEST(CalculatedCells, OfABondAndItsFutures) {
  BondStore store;
  store.WriteTerms({store.Terms("240001")});
  // Has to be on disk before LoadAll. Only the two December contracts get a factor, so the columns
  // of other months show dashes.
  WriteText(kConversionFactorPath,
            "合约代码,转换因子,银行间,上海\nTF2612,0.96,240001,\nT2612,0.98,240001,\n");
  DataCenter::GetInstance().LoadAll();
  store.Quote("240001") = {.prev_close = 101'000, .last = 102'000};
  // The futures get a previous settlement but no last price, so the figures below rest on 105.000
  // for both.
  store.Quote("040212").prev_settlement = store.Quote("040512").prev_settlement = 105'000;

  // The full price is 102.00 + 1.45. Against the futures the bond stands at 102 - 105 x 0.96 = 1.2
  // and 102 - 105 x 0.98 = -0.9; the same 0.411 comes off both and leaves 0.789 and -1.311. The
  // price rose from 101 to 102, so the yield fell.
  Check("240001", {{kYield, "2.0237"},
                   {kAccruedInterest, "1.45"},
                   {kFullPrice, "103.45"},
                   {kYieldChange, "-23.758", ThemeColor::kFalling},
                   {kTf12NetBasis, "+0.789", ThemeColor::kRising},
                   {kTf12Return, "-4.800", ThemeColor::kFalling},
                   {kT12NetBasis, "-1.311", ThemeColor::kFalling},
                   {kT12Return, "+7.975", ThemeColor::kRising},
                   {kTf03NetBasis, "---"},
                   {kT09Return, "---"}});
  // The price is the previous settlement itself, so the yield has not changed. No terms were
  // written for 240002, which leaves it without any figures.
  Check("040512", {{kYield, "2.4308"}, {kYieldChange, "0.000"}});
  Check("240002", {{kYield, "---"}, {kAccruedInterest, "---"}});
  // The record's price is one point below the stored 102.000, which takes the net basis from 0.789
  // to -0.211.
  EXPECT_NEAR(Ranked("240001", kTf12NetBasis, 101'000, 0), -0.211, 1e-3);
  // The yield needs just the current price, but its change needs the previous close as well, and
  // zero counts as none.
  store.Quote("240001").prev_close = 0;
  Check("240001", {{kYield, "2.0237"}, {kYieldChange, "---"}});
}

TEST(CalculatedCells, AShareContributesItsWeightOfTheIndex) {
  TestStore store;
  CalcScope registries;
  DataCenter::GetInstance().LoadAll();
  store.Quote("000300").prev_close = 400'000;
  store.Quote("600000") = {.prev_close = 1000, .last = 1000};
  GetFinanceRecord(store.Stock("600000"))->index_weight = 0.01F;
  // An unchanged price contributes nothing, yet the zero is coloured as rising and not as level.
  Check("600000", {{kContribution, "0.00", ThemeColor::kRising}});
  store.Quote("600000").last = 950;
  // The share fell by 5%, so the index at 4000.00 loses 4000 x 0.01 x 5% = 2.00 points.
  Check("600000", {{kContribution, "-2.00", ThemeColor::kFalling}});
  store.Quote("600000").prev_close = kNoValue;
  Check("600000", {{kContribution, "---"}});
}

}  // namespace
}  // namespace vexa
