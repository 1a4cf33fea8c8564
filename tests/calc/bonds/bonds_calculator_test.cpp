// The figures were worked out separately, by summing each bond's flows.
#include "calc/bonds/bonds_calculator.h"

#include <gtest/gtest.h>

#include "calc/bonds/bonds_data_center.h"
#include "calc/data_center.h"
#include "core/no_value.h"
#include "support/calc/bond_store.h"

namespace vexa {
namespace {

using enum PaymentType;
using Calculator = BondsCalculator;

// The day counts expected of Bond() run from this date, so moving it changes nearly every figure
// below.
constexpr PackedDateTime kToday(2026, 10, 13);
// Yields are fractions, 0.02 for 2 percent, so this allows 0.0002 of a percentage point.
constexpr double kYieldError = 2e-6;

BondData Bond(PaymentType type, double coupon, int payments, uint32_t from, uint32_t to) {
  BondData bond{.value_date = from,
                .maturity_date = to,
                .par = 100,
                .coupon_rate = coupon,
                .payment_type = type,
                .payments_per_year = payments};
  // Fills the derived fields, such as the coupon dates, day counts and accrued interest. A
  // BondData built without this call has only its terms.
  Calculator::InitBondData(bond, kToday, BondRole::kReal);
  return bond;
}

class BondsCalculatorTest : public testing::Test {
 protected:
  BondStore store_;
};

// 29 February is never counted: 1 January to 31 December 2020 gives 364, and 29 February to 1
// March gives 0. Dates in reverse order give 0 rather than a negative count.
TEST(BondCalendar, CountsDaysWithoutLeapDays) {
  const std::tuple<PackedDateTime, PackedDateTime, int> cases[] = {
      {{2020, 3, 15}, {2021, 1, 10}, 301}, {{2020, 1, 1}, {2020, 12, 31}, 364},
      {{2019, 12, 31}, {2020, 1, 1}, 1},   {{2020, 2, 29}, {2020, 3, 1}, 0},
      {{2020, 1, 31}, {2020, 3, 31}, 59},  {{2021, 1, 1}, {2020, 1, 1}, 0}};
  for (const auto& [from, to, days] : cases) EXPECT_EQ(Calculator::DayCount365(from, to), days);
}

// A coupon day still belongs to the period that it ends: on 15 July 2019 the previous coupon is
// that of 15 January. The day is taken from the value date each time, so a bond of 31 January pays
// on 30 April and then on 31 July again. The step is 12 / payments in whole months, two for 5 a
// year, and at least one, as for 52. A date before the value date, or a value date that does not
// exist, gives 0.
TEST(BondCalendar, CouponsKeepTheValueDatesDayAndNeverLieAhead) {
  const struct {
    uint32_t value_date;
    int payments;
    PackedDateTime date;
    uint32_t prev, next;
  } cases[] = {
      {20190115, 2, {2019, 1, 15}, 20190115, 20190715},
      {20190115, 2, {2019, 7, 15}, 20190115, 20190715},
      {20190115, 2, {2019, 7, 16}, 20190715, 20200115},
      {20190131, 2, {2019, 7, 31}, 20190131, 20190731},
      {20190131, 4, {2019, 4, 29}, 20190131, 20190430},
      {20190131, 4, {2019, 5, 15}, 20190430, 20190731},
      {20200229, 1, {2023, 6, 1}, 20230228, 20240229},
      {20190115, 5, {2019, 4, 1}, 20190315, 20190515},
      {20190115, 52, {2019, 4, 1}, 20190315, 20190415},
      {20190115, 2, {2019, 1, 14}, 0, 0},
      {20190230, 2, {2020, 1, 1}, 0, 0},
      {0, 2, {2020, 1, 1}, 0, 0},
  };
  for (const auto& [value_date, payments, date, prev, next] : cases) {
    SCOPED_TRACE(testing::PrintToString(date));
    const BondData bond{.value_date = value_date, .payments_per_year = payments};
    EXPECT_EQ(Calculator::PrevCouponDate(bond, date), prev);
    // The next date is derived from the previous one, so a 0 there must give 0 here too.
    EXPECT_EQ(Calculator::NextCouponDate(bond, prev), next);
  }
}

// A periodic bond with 0 payments counts as yearly. From 15 March to 13 October is 212 days, which
// leaves 153 to the next coupon and 4 * 365 + 153 = 1613 to maturity. When today is a coupon day,
// the full 365 days have accrued and 0 remain. A bond paying at maturity has its value date and
// maturity as its coupon dates, and a bad value date costs it only the accrued days.
TEST(BondCalendar, CompletesEachKindOfBond) {
  const struct {
    const char* what;
    BondData bond;
    uint32_t prev, next;
    int accrued_days, to_next, to_maturity;
  } cases[] = {
      {"yearly", Bond(kPeriodic, 2.5, 0, 20240315, 20310315), 20260315, 20270315, 212, 153, 1613},
      {"coupon day", Bond(kPeriodic, 3, 1, 20241013, 20281013), 20251013, 20261013, 365, 0, 730},
      {"not yet running", Bond(kPeriodic, 3, 1, 20261101, 20271101), 0, 0, 0, 0, 384},
      {"matured", Bond(kPeriodic, 3, 1, 20230901, 20260901), 20260901, 0, 0, 0, 0},
      {"at maturity", Bond(kAtMaturity, 2, 0, 20251013, 20281013), 20251013, 20281013, 365, 730,
       730},
      {"bad value date", Bond(kAtMaturity, 2, 0, 20250231, 20281013), 20250231, 20281013, 0, 730,
       730},
      {"discount", Bond(kDiscount, 0, 0, 20260413, 20270413), 0, 0, 0, 0, 182},
  };
  for (const auto& [what, bond, prev, next, accrued_days, to_next, to_maturity] : cases) {
    SCOPED_TRACE(what);
    EXPECT_EQ(std::tie(bond.prev_coupon_date, bond.next_coupon_date), std::tie(prev, next));
    EXPECT_EQ(std::tie(bond.accrued_days, bond.days_to_next_coupon, bond.days_to_maturity),
              std::tie(accrued_days, to_next, to_maturity));
    // Interest accrues evenly over 365 days, whatever the coupon period: 2.5 * 212 / 365 =
    // 1.4520548 in the first case.
    EXPECT_NEAR(bond.accrued_interest, bond.coupon_rate * accrued_days / 365, 1e-12);
  }
  EXPECT_NEAR(cases[0].bond.coupon_yield_price, 100.0074324, 1e-6);
}

// The bond with a broken last period must give the same figures as the yearly one: the days from
// 15 March to 1 June 2031 add nothing. The bond paying at maturity has a single flow two years
// ahead, so its modified duration is 2 / 1.0147428 = 1.97094 and its convexity 2 * 3 / 1.0147428^2
// = 5.8269.
TEST_F(BondsCalculatorTest, GivesYieldDurationAndConvexity) {
  const struct {
    const char* what;
    BondData bond;
    double price, yield, duration, convexity;
  } cases[] = {
      {"yearly", Bond(kPeriodic, 2.5, 1, 20240315, 20310315), 102, 0.0202377, 4.15332, 21.7635},
      {"twice", Bond(kPeriodic, 2.8, 2, 20240515, 20340515), 98.5, 0.0302287, 6.68203, 53.9853},
      {"broken last period", Bond(kPeriodic, 2.5, 1, 20240315, 20310601), 102, 0.0202377, 4.15332,
       21.7635},
      {"one left", Bond(kPeriodic, 3, 1, 20240413, 20270413), 100.5, 0.0199722, 0.48887, 0.7183},
      {"at maturity", Bond(kAtMaturity, 2, 0, 20251013, 20281013), 101, 0.0147428, 1.97094, 5.8269},
  };
  for (const auto& [what, bond, price, yield, duration, convexity] : cases) {
    SCOPED_TRACE(what);
    EXPECT_NEAR(Calculator::CalcYieldToMaturity(bond, price), yield, kYieldError);
    const auto risk = Calculator::CalcDurationConvexity(bond, price, BondRole::kReal);
    ASSERT_TRUE(risk);
    EXPECT_NEAR(risk->modified_duration, duration, 1e-4);
    EXPECT_NEAR(risk->convexity, convexity, 1e-3);
  }
  const BondData bill = Bond(kDiscount, 0, 0, 20260413, 20270413);
  // The bill repays 100 in 182 days, and its yield is compounded: (100 / 99)^(365 / 182) - 1 =
  // 0.0203604.
  EXPECT_NEAR(Calculator::CalcYieldToMaturity(bill, 99), 0.0203604, kYieldError);
  // A discount bond has a yield but no risk figures.
  EXPECT_FALSE(Calculator::CalcDurationConvexity(bill, 99, BondRole::kReal));
}

TEST_F(BondsCalculatorTest, PricesANotionalBondOverItsOwnTerm) {
  const std::array<double, 4> cases[] = {{5, 0.0194102, 4.63504, 26.7566},
                                         {10, 0.0243075, 8.61169, 88.4904},
                                         {3, 0.0129014, 2.87860, 11.2585}};
  for (const auto& [term, yield, duration, convexity] : cases) {
    // No dates are set and InitBondData is not called: a notional bond is priced over term_years
    // alone, with yearly coupons.
    const BondData bond{.term_years = term, .coupon_rate = kNotionalCoupon};
    // At par the yield equals the coupon, whatever the term.
    EXPECT_NEAR(Calculator::CalcNotionalBondYield(bond, 100), 0.03, kYieldError);
    EXPECT_NEAR(Calculator::CalcNotionalBondYield(bond, 105), yield, kYieldError);
    const auto risk = Calculator::CalcDurationConvexity(bond, 105, BondRole::kNotional);
    ASSERT_TRUE(risk);
    EXPECT_NEAR(risk->modified_duration, duration, 1e-4);
    EXPECT_NEAR(risk->convexity, convexity, 1e-3);
  }
}

TEST_F(BondsCalculatorTest, YieldInvertsPrice) {
  for (const int payments : {1, 2, 4, 12}) {
    for (const int years : {2, 30}) {
      // Adding 10000 to a yyyymmdd number moves it by one year, so 2 gives 20281012. The last
      // coupon fell the day before kToday, which leaves exactly years * payments coupons to come.
      const BondData bond = Bond(kPeriodic, 2.6, payments, 20161012, 20261012 + years * 10000);
      for (const double yield : {0.0005, 0.026, 0.31}) {
        const double price = Calculator::PriceFromYield(100, 2.6, yield, bond.days_to_next_coupon,
                                                        payments, years * payments);
        EXPECT_NEAR(Calculator::CalcYieldToMaturity(bond, price), yield, kYieldError)
            << payments << " a year for " << years;
      }
    }
  }
}

// A yield of 0 is the answer for "none". The rows are, in order: no price, no coupon, a bond not
// yet running, a matured one, two maturities that are no dates, a matured discount bond and an
// unknown payment type.
TEST_F(BondsCalculatorTest, GivesNothingWhereThereIsNoYield) {
  const std::pair<BondData, double> cases[] = {
      {Bond(kPeriodic, 2.5, 1, 20240315, 20310315), 0},
      {Bond(kPeriodic, 0, 1, 20240315, 20310315), 100},
      {Bond(kPeriodic, 3, 1, 20261101, 20311101), 99},
      {Bond(kPeriodic, 3, 1, 20230901, 20260901), 99},
      {Bond(kPeriodic, 3, 1, 20230901, 4'000'000'101), 99},
      {Bond(kAtMaturity, 3, 0, 20230901, 20280231), 99},
      {Bond(kDiscount, 0, 0, 20230901, 20260901), 1},
      {Bond(PaymentType{7}, 3, 1, 20240315, 20310315), 99},
  };
  for (const auto& [bond, price] : cases) {
    EXPECT_EQ(Calculator::CalcYieldToMaturity(bond, price), 0) << bond.maturity_date;
    EXPECT_FALSE(Calculator::CalcDurationConvexity(bond, price, BondRole::kReal));
  }
  // More than twelve payments a year are still accepted.
  const BondData weekly = Bond(kPeriodic, 3, 52, 20240315, 20510315);
  EXPECT_TRUE(Calculator::CalcDurationConvexity(weekly, 99, BondRole::kReal));
}

TEST_F(BondsCalculatorTest, MeasuresTheBasisFromTheQuoteOrFromGivenPrices) {
  // Each bond lacks something different: 240002 has terms but no factor, and 019701 has a factor
  // but no terms. The files must be written before LoadAll reads them.
  store_.WriteTerms({store_.Terms("240001"), store_.Terms("240002")});
  WriteText(kConversionFactorPath, "合约代码,转换因子,银行间,上海\nTF2612,0.96,240001,019701\n");
  DataCenter::GetInstance().LoadAll();
  const STKPTR bond = store_.Stock("240001");
  const STKPTR future = store_.Stock("040212");
  for (const GbkView code : {GbkView("240001"), GbkView("240002"), GbkView("019701")}) {
    store_.Quote(code).last = 102'000;
  }
  EXPECT_EQ(Calculator::CalcNetBasis(bond, future), 0) << "the future has no price";

  // The future ends on 11 December, which makes 60 days of coupon.
  store_.Quote("040212").prev_settlement = 105'000;
  // The future has no last price, so its settlement of 105 is used: 102 - 105 * 0.96 - 2.5 * 60 /
  // 365 = 0.7890411.
  EXPECT_NEAR(Calculator::CalcNetBasis(bond, future), 0.7890411, 1e-6);
  // The net basis with its sign turned, brought to a year: -0.7890411 * 365 / 60 = -4.8.
  EXPECT_NEAR(Calculator::CalcBasisReturn(bond, future), -4.8, 1e-6);
  // The third argument replaces the bond's price, and the fourth has no effect beside it. The
  // future stays at 105: 101 - 100.8 - 0.4109589 = -0.2109589.
  EXPECT_NEAR(Calculator::CalcNetBasis(bond, future, 101'000, 50'000), -0.2109589, 1e-6);
  // With kNoValue as the third argument, the fourth serves as the bond's price: 0.2109589 * 365 /
  // 60 = 1.2833333.
  EXPECT_NEAR(Calculator::CalcBasisReturn(bond, future, kNoValue, 101'000), 1.2833333, 1e-6);

  EXPECT_EQ(Calculator::CalcNetBasis(store_.Stock("240002"), future), 0) << "no factor";
  EXPECT_EQ(Calculator::CalcNetBasis(store_.Stock("019701"), future), 0) << "no terms";
  EXPECT_EQ(Calculator::CalcBasisReturn(bond, STKPTR()), 0);
}

}  // namespace
}  // namespace vexa
