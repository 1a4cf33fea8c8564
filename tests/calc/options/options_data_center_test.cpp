/*
 * Checks what OptionsDataCenter builds from the name tables, the settings and the exchange's
 * option list: the terms of an option, its variety and series, its underlying and the texts
 * brokers use for it. An OptionStore provides the listings and has the centres loaded once it is
 * built. Changes to settings or files count only after another load, so tests write first, then
 * call Reload or LoadAll, and read the record afterwards. Field setters, by contrast, change the
 * loaded record at once, until the next load replaces it.
 */
#include "calc/options/options_data_center.h"

#include <gmock/gmock.h>

#include "core/time/time_recorder.h"
#include "support/calc/option_store.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using enum CallPut;
using enum ExerciseStyle;

constexpr char kDceList[] = "..\\data\\DCE\\option.xml";

// Looks the centre up on each call, so that a test which reloads or destroys the centres does not
// hold a reference across that step.
OptionsDataCenter& Center() { return DataCenter::Get<OptionsDataCenter>(); }
STKPTR Stock(GbkView code) { return TestStore::Stock(code); }

// Returns a copy. A missing record fails the test but gives default terms, so the remaining checks
// still run without a null dereference.
OptionsData Data(GbkView code) {
  const OptionsData* record = Center().GetOptionsData(Stock(code));
  EXPECT_NE(record, nullptr) << code.bytes();
  return record ? *record : OptionsData();
}

TEST(OptionsDataCenterTest, EveryKindOfOptionGetsItsTerms) {
  OptionStore store;
  // si-call becomes an option only when its market is named under Rule1 and the settings are read
  // again.
  EXPECT_FALSE(Center().IsOption(Stock("si-call")));
  WriteText("..\\cfg\\Setting.ini", "[OptionParseRule]\nRule1=2400\n");
  store.Reload();
  // The strike is kept as an integer and a divisor: 400000 / 100 = 4000 for IO-call, 3200 / 1000 =
  // 3.2 for 50-put. The series key of SR-put keeps the three-digit month of SR701 although its
  // underlying is SR2701.
  const struct {
    GbkView option, underlying;
    Gbk variety, series_key;
    CallPut side;
    int32_t strike_raw, strike_divisor;
    PackedDateTime expiry;
    ExerciseStyle style;
  } cases[] = {
      {"cu-call", "cu2701", "cu", "cu2701-C", kCall, 70000, 1, {2026, 12, 25}, kAmerican},
      {"m-put", "m2701", "m", "m2701-P", kPut, 2800, 1, {2026, 12, 21}, kAmerican},
      {"SR-put", "SR2701", "SR", "SR701-P", kPut, 5800, 1, {2026, 11, 30}, kAmerican},
      {"si-call", "si2701", "si", "si2701-C", kCall, 9000, 1, {2026, 12, 7}, kAmerican},
      {"IO-call", "000300", "IO", "IO2612-C", kCall, 400000, 100, {2026, 12, 18}, kEuropean},
      {"50-put", "510050", "50ETF", "510050-2612-P", kPut, 3200, 1000, {2026, 12, 23}, kEuropean},
      {"300-call",
       "159919",
       "300ETF",
       "159919-2703-C",
       kCall,
       4000,
       1000,
       {2027, 3, 24},
       kEuropean},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.option.bytes());
    const OptionsData data = Data(expected.option);
    EXPECT_EQ(Center().FindUnderlyingRecord(Stock(expected.option)),
              &store.Record(expected.underlying));
    EXPECT_EQ(data.variety, expected.variety);
    EXPECT_EQ(data.series_key, expected.series_key);
    EXPECT_EQ(data.call_put, expected.side);
    EXPECT_EQ(data.strike_raw, expected.strike_raw);
    EXPECT_EQ(data.strike_divisor, expected.strike_divisor);
    EXPECT_EQ(data.exercise_style, expected.style);
    EXPECT_EQ(data.contract_unit, 1);
    EXPECT_EQ(data.expiry_date, expected.expiry);
    EXPECT_EQ(data.exercise_end_date, expected.expiry);
    // An American option has no start date, which stands for exercise at any time up to the end; a
    // European one starts and ends on its expiry.
    EXPECT_EQ(data.exercise_start_date,
              expected.style == kAmerican ? PackedDateTime() : expected.expiry);
  }
}

TEST(OptionsDataCenterTest, OptionsFormVarietiesAndSeries) {
  const OptionStore store;
  const OptionsDataCenter& center = Center();
  // The expected order follows the bytes of the GBK text, not Unicode: 豆 comes before 沪 although
  // its code point is higher. For the same reason 300ETF stands before 50ETF below.
  EXPECT_THAT(center.ListKindVarieties(StockKind::kFutureOption),
              ElementsAre("白糖", "豆粕", "沪铜"));
  EXPECT_THAT(center.ListKindVarieties(StockKind::kIndexOption), ElementsAre("IO"));
  EXPECT_THAT(center.ListKindVarieties(StockKind::kStockOption), ElementsAre("300ETF", "50ETF"));
  EXPECT_THAT(center.ListVarieties(), ElementsAre("300ETF", "50ETF", "IO", "白糖", "豆粕", "沪铜"));
  // A future's option series bears the name of the future, while the series of a stock option is
  // just its month.
  EXPECT_THAT(center.ListSeriesOfVariety("豆粕"_gbk), ElementsAre("豆粕2701", "豆粕2705"));
  EXPECT_THAT(center.ListSeriesOfVariety("50ETF"), ElementsAre("2612"));

  EXPECT_THAT(center.GetSeriesOptions("IO", "IO2612"),
              ElementsAre(Stock("IO-call"), Stock("IO-put")));
  EXPECT_THAT(center.GetOptionsOfUnderlying(Stock("m2701")),
              ElementsAre(Stock("m-call"), Stock("m-put")));
  // The key is the variety and the series with a bar between them. For an instrument that is not
  // an option it is empty, as checked at the end.
  EXPECT_EQ(center.FindSeriesKeyOf(Stock("m-far")), "豆粕|豆粕2705");
  EXPECT_EQ(center.FindSeriesUnderlyingRecord("50ETF", "2612"), &store.Record("510050"));
  EXPECT_TRUE(center.IsUnderlying(Stock("000300")));
  EXPECT_FALSE(center.IsUnderlying(Stock("IF2612")));

  // An unknown series gives an empty list and a null underlying, not an error.
  EXPECT_THAT(center.GetSeriesOptions("IO", "IO2701"), IsEmpty());
  EXPECT_EQ(center.FindSeriesUnderlyingRecord("IO", "IO2701"), nullptr);
  EXPECT_EQ(center.FindSeriesKeyOf(Stock("m2701")), "");
}

TEST(OptionsDataCenterTest, ABrokersCodeFindsAnOptionWhileTheCentreIsLoaded) {
  const OptionStore store;
  // cu-call is found with and without hyphens, and its letter is given in upper case in both;
  // m-put has the hyphenated form alone.
  EXPECT_THAT(Center().ListTextsOf(Stock("cu-call")),
              ElementsAre("cu2701-C-70000", "cu2701C70000"));
  EXPECT_THAT(Center().ListTextsOf(Stock("m-put")), ElementsAre("m2701-P-2800"));

  // The lookup by a broker's code depends on the loaded centre: it finds nothing between
  // DestroyAll and LoadAll, and then the same record as the store's own.
  DataCenter::GetInstance().DestroyAll();
  EXPECT_EQ(FindStockByMappedCode("510050-2612-C-2800", kOptionShop), nullptr);
  DataCenter::GetInstance().LoadAll();
  EXPECT_EQ(FindStockByMappedCode("510050-2612-C-2800", kOptionShop), &store.Record("50-call"));
}

TEST(OptionsDataCenterTest, TheOptionListGivesStyleAndUnitIfItIsWellFormed) {
  // Of two items for one code the first wins, so the unit is 10, not 5. An empty T3006 leaves the
  // unit at 1. Items without a code, with M2701 in the wrong case or outside a List change
  // nothing. In the last row the List is never closed, and the values of its sound item are not
  // used.
  const struct {
    Gbk content;
    ExerciseStyle style;
    int32_t unit;
  } cases[] = {
      {"<List><Item Code='m2701' T3003='0' T3006='10'/><Item Code='m2701' T3006='5'/></List>",
       kEuropean, 10},
      {"<Class/><List><Item Code='m2701' T3003='2' T3006=''/></List>", kBermudan, 1},
      {"<List><Item T3003='0'/><Item Code='M2701' T3003='0'/></List>", kAmerican, 1},
      {"<Item Code='m2701' T3003='0'/>", kAmerican, 1},
      {"<List><Item Code='m2701' T3003='0' T3006='10'/>", kAmerican, 1},
  };
  OptionStore store;
  for (const auto& [content, style, unit] : cases) {
    SCOPED_TRACE(content.bytes());
    WriteText(kDceList, "<Root>" + content + "</Root>");
    // Each round loads afresh, so the unit of 10 from the first row can't remain in the second,
    // which expects 1.
    DataCenter::GetInstance().LoadAll();
    EXPECT_EQ(Data("m-call").exercise_style, style);
    EXPECT_EQ(Data("m-call").contract_unit, unit);
    // The list leaves the expiry alone, and an item for m2701 does not touch m-far, whose
    // underlying is the 2705 future.
    EXPECT_EQ(Data("m-call").expiry_date, PackedDateTime(2026, 12, 21));
    EXPECT_EQ(Data("m-far").contract_unit, 1);
  }
}

TEST(OptionsDataCenterTest, AnExpirySetsTheExerciseDatesAsTheStyleHasThem) {
  constexpr PackedDateTime kOld(2026, 12, 18), kNew(2026, 12, 23);
  // kOld is the expiry that IO-call has after loading. A Bermudan option keeps its old start and
  // gets a new end. For a style outside the enum all three dates stay as they were.
  const struct {
    ExerciseStyle style;
    PackedDateTime start, end;
  } cases[] = {{kEuropean, kNew, kNew},
               {kAmerican, {}, kNew},
               {kBermudan, kOld, kNew},
               {ExerciseStyle{7}, kOld, kOld}};
  const OptionStore store;
  for (const auto& [style, start, end] : cases) {
    DataCenter::GetInstance().LoadAll();
    // The style has to be set before the date, because SetDateField decides by the style already
    // in the record.
    Center().SetOptionsField(Stock("IO-call"), &OptionsData::exercise_style, style);
    Center().SetDateField(Stock("IO-call"), kNew);
    EXPECT_EQ(Data("IO-call").exercise_start_date, start);
    EXPECT_EQ(Data("IO-call").exercise_end_date, end);
    EXPECT_EQ(Data("IO-call").expiry_date, end);
  }
  // Setters on an instrument that is not an option must be ignored; they may not create a record
  // for it.
  Center().SetDateField(Stock("IF2612"), kNew);
  Center().SetOptionsField(Stock("IF2612"), &OptionsData::delta, 1);
  EXPECT_FALSE(Center().IsOption(Stock("IF2612")));
}

TEST(OptionsDataCenterTest, OddListingsAreLeftOutOrHaveNoStrike) {
  std::vector<TestMarket> markets = OptionMarkets();
  std::vector<TestInstrument>& dalian = markets[kOptionDce].instruments;
  // There is no y2701 future in the list, so this one does not become an option at all.
  dalian.push_back({"orphan", "", "y2701-C-8000", 1});
  dalian.push_back({"i2701", "铁矿", "i2701", 0, 4});
  // Its future exists, so it stays an option, but a strike of 999999 is not accepted and reads as
  // 0.
  dalian.push_back({"huge", "", "i2701-C-999999", 1});
  const OptionStore store(markets);
  EXPECT_FALSE(Center().IsOption(Stock("orphan")));
  EXPECT_EQ(Data("huge").StrikePrice(), 0);
  // Its future's name has no month.
  EXPECT_EQ(Center().FindSeriesKeyOf(Stock("huge")), "");
}

TEST(OptionsDataCenterTest, TheLatencyLogGetsALineForEachOption) {
  const OptionStore store;
  // The store has loaded the centres already. The recorder is started first and the load repeated,
  // so that this second load is the one that is timed.
  TimeRecorder::GetInstance().Start();
  DataCenter::GetInstance().LoadAll();
  ASSERT_TRUE(TimeRecorder::GetInstance().WriteFiles("log"));
  const Gbk log = ReadText("log\\Data_5.csv");
  const std::vector<GbkView> lines = log.view().Split('\n');
  ASSERT_EQ(lines.size(), 11u);
  EXPECT_THAT(std::string(lines[0].bytes()),
              testing::MatchesRegex(R"(\(S\)cu-call.*\(1\).*\(2\).*)"));
}

}  // namespace
}  // namespace vexa
