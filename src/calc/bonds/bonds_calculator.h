// Coupon dates, yields, durations, and the basis of a bond against a treasury future.
//
// Yields are fractions a year: 0.03 is 3 %. A year has 365 days. Prices are clean and in yuan, so
// the first coupon counts only for the days that are left of it. What cannot be worked out is 0.
#pragma once

#include <optional>

#include "calc/bonds/bond_data.h"
#include "calc/common_calculator.h"
#include "marketdata/market/stock_type.h"

namespace vexa {

inline constexpr double kBondYearDays = 365;

// Whether a record is that of a bond, or of a treasury future.
enum class BondRole { kReal, kNotional };

constexpr BondRole BondRoleOf(StockKind kind) {
  return kind == StockKind::kBondFuture ? BondRole::kNotional : BondRole::kReal;
}

struct DurationConvexity {
  double modified_duration = 0;
  double convexity = 0;
};

class BondsCalculator final : public CommonCalculator {
 public:
  static constexpr CalculatorType kType = CalculatorType::kBonds;

  // In Beijing.
  static PackedDateTime Today();
  // 0 unless `from` is the earlier. 29 February counts as 1 March.
  static int DayCount365(PackedDateTime from, PackedDateTime to);

  // Fills in the coupon dates, the day counts and the accrued interest.
  static void InitBondData(BondData& bond, PackedDateTime today, BondRole role);
  // The last before the date, or the value date; 0 before that. On a coupon date it is still the
  // one before, so a whole period has accrued.
  static uint32_t PrevCouponDate(const BondData& bond, PackedDateTime date);
  static uint32_t NextCouponDate(const BondData& bond, uint32_t prev_coupon_date);

  // Prices at least two flows: the next coupon, and a last one with the principal.
  static double PriceFromYield(double par, double coupon, double yield, int days_to_next_coupon,
                               int payments_per_year, int remaining_coupons);
  // A bond without periodic coupons goes by its days to maturity as they were loaded.
  static double CalcYieldAt(const BondData& bond, double price, PackedDateTime date);
  static double CalcYieldToMaturity(const BondData& bond, double price);

  static double NotionalBondPrice(double par, double coupon, double yield, int years);
  static double CalcNotionalBondYield(const BondData& bond, double price);

  static double CalcYield(const BondData& bond, double price, BondRole role) {
    return role == BondRole::kNotional ? CalcNotionalBondYield(bond, price)
                                       : CalcYieldToMaturity(bond, price);
  }
  // In basis points. Nothing without both prices.
  static std::optional<double> CalcYieldChange(const BondData& bond, double price, double reference,
                                               BondRole role);

  // Nothing for a bond without a coupon or a yield.
  static std::optional<DurationConvexity> CalcDurationConvexity(const BondData& bond, double price,
                                                                BondRole role);

  // The bond's price less the converted future and the coupon earned until delivery, with no cost
  // of financing. The bond's prices are in units of its divisor, and default to its quote.
  static double CalcNetBasis(STKPTR bond, STKPTR future, int32_t last = 0, int32_t reference = 0);
  // What the net basis earns, spread over a year.
  static double CalcBasisReturn(STKPTR bond, STKPTR future, int32_t last = 0,
                                int32_t reference = 0);
  // Empty when the future's name gives no date.
  static PackedDateTime LastTradingDay(STKPTR future);

 private:
  // What is left of a bond's coupons on some date.
  struct Schedule {
    int days_to_next = 0;
    int count = 0;
  };

  // Nothing before interest runs.
  static std::optional<Schedule> ScheduleAt(const BondData& bond, PackedDateTime date);
};

}  // namespace vexa
