/*
 * Checks the figures worked out from an option's quote, its underlying's quote and its stored
 * terms. The tests write raw integer prices into the store's quotes and change single terms
 * through Set, then ask the calculator, which sees the changes without a reload. Figures that
 * can't be worked out come back as empty optionals, and ExpectValue compares that state as well as
 * the number. The later tests cover short names and the expiry of a series.
 */
#include "calc/options/options_calculator.h"

#include <gmock/gmock.h>

#include "calc/options/options_data_center.h"
#include "support/calc/option_store.h"

namespace vexa {
namespace {

constexpr std::nullopt_t kNone = std::nullopt;

void ExpectValue(const char* name, std::optional<double> actual, std::optional<double> expected) {
  // Presence is compared first because value_or(0) below would let an empty result pass for a real
  // 0.
  EXPECT_EQ(actual.has_value(), expected.has_value()) << name;
  EXPECT_NEAR(actual.value_or(0), expected.value_or(0), 1e-4) << name;
}

class OptionsCalculatorTest : public testing::Test {
 protected:
  // type_identity_t keeps the value out of deduction, so T comes from the field alone and
  // arguments such as 0 or {2026, 12, 24} convert to it.
  template <typename T>
  void Set(GbkView code, T OptionsData::* field, std::type_identity_t<T> value) {
    DataCenter::Get<OptionsDataCenter>().SetOptionsField(store_.Stock(code), field, value);
  }

  OptionStore store_;
  const OptionsCalculator& calc_ = CalcCenter::Get<OptionsCalculator>();
};

// In each of these the option's divisor differs from its underlying's.
TEST_F(OptionsCalculatorTest, WorksOutTheValuesFromBothPrices) {
  using enum Moneyness;
  // For 50-call 1200 means 0.12 and 3000 means 3.0. With a strike of 2.8 the intrinsic value is
  // 0.2, the time value 0.12 - 0.2 is raised to 0, the leverage is 3.0 / 0.12 = 25 and the premium
  // (2.8 + 0.12 - 3.0) / 3.0 = -2.6667 percent. For m-call the unit of 10 brings the leverage from
  // 2800 / 70 = 40 down to 4. A zero unit leaves out leverage and premium, a zero price the time
  // value too, and a zero spot everything.
  const struct {
    GbkView option, underlying;
    int32_t price, spot, unit;
    std::optional<double> raw, intrinsic, time, leverage, premium;
    std::optional<Moneyness> moneyness;
  } cases[] = {
      {"50-call", "510050", 1200, 3000, 1, 0.2, 0.2, 0, 25, -2.6667, kIn},
      {"50-put", "510050", 3500, 3000, 1, 0.2, 0.2, 0.15, 8.5714, 5, kIn},
      {"m-put", "m2701", 255, 3000, 1, -200, 0, 25.5, 117.6471, 7.5167, kOut},
      {"m-call", "m2701", 700, 2800, 10, 0, 0, 70, 4, 0.25, kAt},
      {"IO-call", "000300", 1500, 410000, 1, 100, 100, 50, 27.3333, 1.2195, kIn},
      {"IO-call", "000300", 1500, 410000, 0, 100, 100, 50, kNone, kNone, kIn},
      {"IO-call", "000300", 0, 410000, 1, 100, 100, kNone, kNone, kNone, kIn},
      {"IO-call", "000300", 1500, 0, 1, kNone, kNone, kNone, kNone, kNone, kNone},
      {"IF2612", "000300", 41000, 410000, 1, kNone, kNone, kNone, kNone, kNone, kNone},
  };
  for (const auto& each : cases) {
    // The loop variable is a reference into the array, so this difference is the row's index.
    SCOPED_TRACE(&each - cases);
    const STKPTR option = store_.Stock(each.option);
    store_.Quote(each.option).last = each.price;
    store_.Quote(each.underlying).last = each.spot;
    Set(each.option, &OptionsData::contract_unit, each.unit);
    // Effective leverage is leverage times delta, for example 25 * -0.5 = -12.5, and is empty when
    // the leverage is.
    Set(each.option, &OptionsData::delta, -0.5);
    ExpectValue("raw", calc_.CalcRawIntrinsicValue(option), each.raw);
    ExpectValue("intrinsic", calc_.CalcIntrinsicValue(option), each.intrinsic);
    ExpectValue("time", calc_.CalcTimeValue(option), each.time);
    ExpectValue("leverage", calc_.CalcLeverage(option), each.leverage);
    ExpectValue("effective", calc_.CalcEffectiveLeverage(option),
                each.leverage ? std::optional(*each.leverage * -0.5) : kNone);
    ExpectValue("premium", calc_.CalcPremiumRate(option), each.premium);
    EXPECT_EQ(calc_.GetMoneyness(option), each.moneyness);
  }
}

TEST_F(OptionsCalculatorTest, WithoutASideOrAStrikeOnlyTheLeverageIsLeft) {
  // The test gives the underlying no last price, only this settlement. The option's 1000 stands
  // for 100, so the leverage is 3000 / 100 = 30, which needs neither side nor strike.
  store_.Quote("m2701").prev_settlement = 3000;
  Set("m-call", &OptionsData::call_put, CallPut::kUnknown);
  // A zero divisor leaves the option without a strike, where the line above takes away the side.
  Set("m-put", &OptionsData::strike_divisor, 0);
  for (const GbkView code : {GbkView("m-call"), GbkView("m-put")}) {
    const STKPTR option = store_.Stock(code);
    store_.Quote(code).last = 1000;
    EXPECT_EQ(calc_.CalcLeverage(option), 30);
    EXPECT_FALSE(calc_.CalcTimeValue(option));
    EXPECT_FALSE(calc_.CalcPremiumRate(option));
    EXPECT_EQ(calc_.FormatShortName(option), "");
  }
}

TEST_F(OptionsCalculatorTest, AShortNameHasTheStrikeAsTheExchangeWritesIt) {
  // 50-call is written with 2800, not 2.8, and the index option has its month in front. A future
  // has no short name.
  const std::pair<Gbk, Gbk> cases[] = {
      {"m-put", "P2800"}, {"IO-put", "12P4000"}, {"50-call", "C2800"}, {"m2701", ""}};
  for (const auto& [code, name] : cases) EXPECT_EQ(calc_.FormatShortName(store_.Stock(code)), name);
}

TEST_F(OptionsCalculatorTest, ASeriesExpiresWhenTheServerSaysAnyOfItsOptionsDoes) {
  // Before any word from the server the series has the date set when the centre was loaded. One
  // option with a server date is then enough to move the whole series.
  EXPECT_EQ(calc_.GetSeriesExpiryDate("50ETF", "2612"), PackedDateTime(2026, 12, 23));
  Set("50-put", &OptionsData::expiry_date, {2026, 12, 24});
  Set("50-put", &OptionsData::expiry_from_server, true);
  EXPECT_EQ(calc_.GetSeriesExpiryDate("50ETF", "2612"), PackedDateTime(2026, 12, 24));
  EXPECT_FALSE(calc_.GetSeriesExpiryDate("50ETF", "2701"));
}

}  // namespace
}  // namespace vexa
