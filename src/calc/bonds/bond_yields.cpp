// BondsCalculator: prices, yields and durations.
#include <algorithm>
#include <cmath>

#include "calc/bonds/bonds_calculator.h"
#include "core/percent.h"

namespace vexa {
namespace {

// A price, a yield or a present value below this is as good as none.
constexpr double kNegligible = 0.00001;
constexpr double kLeastCoupon = 0.0001;

// Yields are fractions, so this is a hundredth of a basis point.
constexpr double kYieldTolerance = 0.000001;
constexpr int kMaxMidpoints = 101;
// The search goes no lower, so a price above all the flows together yields about nothing.
constexpr double kLeastYield = 0.000001;
constexpr double kLeastNotionalYield = 0.0001;

// Also the size of the array in CashFlows. Callers of Add must stay within it, and the two
// functions that fill it clamp their counts.
constexpr int kMaxFlows = 120;

double FiniteOrZero(double value) { return std::isfinite(value) ? value : 0; }

// By bisection, from a bracket that is widened from the coupon rate.
double SolveYield(const auto& price_at, double price, double coupon, double least_yield) {
  // The coupon is in percent, so 3 starts the search at 0.03. The price falls as the yield rises:
  // high doubles until its price is no longer above the one sought, and low halves until its price
  // is no longer below. The coupon must be above 0, as doubling 0 would not widen the bracket.
  double high = coupon * kOnePercent;
  double low = high;
  while (price_at(high) > price) high *= 2;
  while (low >= least_yield && price_at(low) < price) low /= 2;
  double last = 0;
  // A midpoint priced at or above the target becomes the new low, any other the new high. For a
  // notional bond of five years at 95, the bracket from 0.03 to 0.06 gives 0.045, which prices at
  // about 93.4, so high drops to 0.045 and 0.0375 comes next.
  for (int midpoints = 1;; ++midpoints) {
    const double yield = (low + high) / 2;
    if (std::abs(yield - last) < kYieldTolerance || midpoints == kMaxMidpoints) {
      return FiniteOrZero(yield);
    }
    (price_at(yield) >= price ? low : high) = last = yield;
  }
}

// Of the principal and the coupon that runs until then, paid together.
double SingleFlowYield(double par, double coupon, int days, double price) {
  if (days < 0) return 0;
  // Simple interest up to the payment, with the result then put on a yearly basis: par 100, coupon
  // 3, price 100 and a full year give a growth of 1.03 and a yield of 0.03. With 0 days left the
  // exponent is that of one day, which avoids a division by zero.
  const double growth = (par + coupon * days / kBondYearDays) / price;
  return FiniteOrZero(std::pow(growth, kBondYearDays / std::max(days, 1)) - 1);
}

int NotionalYears(const BondData& bond) {
  return static_cast<int>(std::clamp<double>(bond.term_years, 0, kMaxFlows));
}

// A bond's payments, discounted once a year however often it pays.
class CashFlows {
 public:
  explicit CashFlows(double yield) : growth_(1 + yield) {}

  void Add(double amount, double years) {
    flows_[count_++] = {amount / std::pow(growth_, years), years};
  }

  std::optional<DurationConvexity> Measure() const {
    double value = 0;
    DurationConvexity sums;
    // Stops only at two negligible flows in a row, because a coupon 0 days away has an amount of 0
    // here and may have larger flows behind it.
    for (int k = 0; k < count_ && (Counts(k) || Counts(k + 1)); ++k) {
      const auto [present_value, years] = flows_[k];
      value += present_value;
      // A single flow of 103 in one year, at a yield of 0.03, is worth 100 and gives a modified
      // duration of 0.971 and a convexity of 1.885.
      sums.modified_duration += present_value * years / growth_;
      sums.convexity += present_value * years * (1 + years) / (growth_ * growth_);
    }
    // Zero, infinite and undefined totals give no result, which covers a bond without flows.
    if (!std::isnormal(value)) return std::nullopt;
    return DurationConvexity{sums.modified_duration / value, sums.convexity / value};
  }

 private:
  struct Flow {
    double present_value;
    double years;
  };

  bool Counts(int k) const { return k < count_ && flows_[k].present_value > kNegligible; }

  double growth_;
  std::array<Flow, kMaxFlows> flows_;
  int count_ = 0;
};

void AddNotionalFlows(CashFlows& flows, int years) {
  for (int year = 1; year <= years; ++year) {
    flows.Add(kNotionalCoupon + (year == years ? kNotionalPar : 0), year);
  }
}

void AddBondFlows(CashFlows& flows, const BondData& bond, int days_to_next, int coupons) {
  const double first = days_to_next / kBondYearDays;
  const int last = std::clamp(coupons, 1, kMaxFlows) - 1;
  const double period = 1.0 / std::max(bond.payments_per_year, 1);
  for (int k = 0; k <= last; ++k) {
    // The next coupon counts only for the time still to run: half a year ahead, at a rate of 3, it
    // is 1.5.
    const double coupon = bond.coupon_rate * (k == 0 ? first : period);
    flows.Add(coupon + (k == last ? bond.par : 0), first + k * period);
  }
}

}  // namespace

double BondsCalculator::PriceFromYield(double par, double coupon, double yield,
                                       int days_to_next_coupon, int payments_per_year,
                                       int remaining_coupons) {
  if (coupon < kLeastCoupon || payments_per_year < 1) return 0;
  const double growth = 1 + yield / payments_per_year;
  const double first = days_to_next_coupon / kBondYearDays;
  // What the later flows are worth at the next coupon, worked back from the last.
  double later = par;
  // Runs at least once, so the principal lies one period or more behind the next coupon. With
  // three coupons left it runs twice.
  for (int k = 1; k < std::max(remaining_coupons, 2); ++k) {
    later = (later + coupon / payments_per_year) / growth;
  }
  // The exponent is the part of a coupon period still to run: 0.5 with two payments a year and a
  // quarter of a year to go.
  return (coupon * first + later) / std::pow(growth, payments_per_year * first);
}

// The date matters only for periodic bonds. The other types use the days_to_maturity stored in the
// bond.
double BondsCalculator::CalcYieldAt(const BondData& bond, double price, PackedDateTime date) {
  const double coupon = bond.coupon_rate;
  if (price < kNegligible) return 0;
  if (bond.payment_type == PaymentType::kDiscount) {
    return SingleFlowYield(bond.par, 0, bond.days_to_maturity, price);
  }
  if (coupon < kLeastCoupon) return 0;
  if (bond.payment_type == PaymentType::kAtMaturity) {
    return SingleFlowYield(bond.par, coupon, bond.days_to_maturity, price);
  }
  if (bond.payment_type != PaymentType::kPeriodic) return 0;

  const Schedule left = ScheduleAt(bond, date).value_or(Schedule{});
  if (left.count == 0) return 0;
  // The last coupon and the principal come together, so no search is needed. PriceFromYield would
  // put the principal one period later.
  if (left.count == 1) return SingleFlowYield(bond.par, coupon, left.days_to_next, price);
  const auto price_at = [&](double yield) {
    return PriceFromYield(bond.par, coupon, yield, left.days_to_next, bond.payments_per_year,
                          left.count);
  };
  return SolveYield(price_at, price, coupon, kLeastYield);
}

double BondsCalculator::CalcYieldToMaturity(const BondData& bond, double price) {
  return CalcYieldAt(bond, price, Today());
}

double BondsCalculator::NotionalBondPrice(double par, double coupon, double yield, int years) {
  double price = par;
  // Works back from the last year: over two years, a coupon of 3 and a yield of 0.05 take 100 to
  // 98.10 and then to 96.28.
  for (int year = 0; year < years; ++year) price = (price + coupon) / (1 + yield);
  return price;
}

double BondsCalculator::CalcNotionalBondYield(const BondData& bond, double price) {
  const int years = NotionalYears(bond);
  if (price < kNegligible || years == 0) return 0;
  const auto price_at = [&](double yield) {
    return NotionalBondPrice(kNotionalPar, kNotionalCoupon, yield, years);
  };
  return SolveYield(price_at, price, kNotionalCoupon, kLeastNotionalYield);
}

std::optional<double> BondsCalculator::CalcYieldChange(const BondData& bond, double price,
                                                       double reference, BondRole role) {
  constexpr double kBasisPoints = 10'000;
  if (price == 0 || reference == 0) return std::nullopt;
  // A rise from 0.030 to 0.031 comes out as 10.
  return (CalcYield(bond, price, role) - CalcYield(bond, reference, role)) * kBasisPoints;
}

std::optional<DurationConvexity> BondsCalculator::CalcDurationConvexity(const BondData& bond,
                                                                        double price,
                                                                        BondRole role) {
  // Read once, so that the yield and the flows of a bond refer to the same day even around
  // midnight.
  const PackedDateTime today = Today();
  const bool notional = role == BondRole::kNotional;
  const double yield =
      notional ? CalcNotionalBondYield(bond, price) : CalcYieldAt(bond, price, today);
  if (bond.coupon_rate == 0 || yield < kNegligible) return std::nullopt;
  CashFlows flows(yield);
  if (notional) {
    AddNotionalFlows(flows, NotionalYears(bond));
  } else if (const std::optional<Schedule> left = ScheduleAt(bond, today)) {
    // Without a schedule no flow is added, and Measure then returns nothing.
    AddBondFlows(flows, bond, left->days_to_next, left->count);
  }
  return flows.Measure();
}

}  // namespace vexa
