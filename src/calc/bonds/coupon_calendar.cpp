// BondsCalculator: coupon dates, day counts and accrued interest.
#include <algorithm>

#include "calc/bonds/bonds_calculator.h"
#include "core/percent.h"
#include "core/time/date_time_fields.h"

namespace vexa {
namespace {

// Any year without a leap day.
constexpr int kCommonYear = 2001;

uint32_t Ymd(PackedDateTime date) { return DateTimeFields::FromPacked(date).ToYmd(); }

// It must also survive the packing that the day counts do.
bool IsDate(uint32_t ymd) {
  const DateTimeFields date = DateTimeFields::FromYmdHms(ymd);
  return date.IsValid() && date.ToPacked().year() == date.year;
}

// 29 February gives 31 + 29 = 60, the same as 1 March with 31 + 28 + 1.
int DayOfCommonYear(PackedDateTime date) {
  int day = date.day();
  for (int month = 1; month < date.month(); ++month) day += DaysInMonth(kCommonYear, month);
  return day;
}

// Months in one running count, so that stepping over a year's end is plain addition: March 2024 is
// 2024 * 12 + 2 = 24290, which CouponInMonth turns back into year and month.
int MonthNumber(uint32_t ymd) {
  const DateTimeFields date = DateTimeFields::FromYmdHms(ymd);
  return date.year * kMonthsPerYear + date.month - 1;
}

// Two payments a year give 6 months. The inner bound prevents a division by 0, and the outer one
// keeps the step from becoming 0 above twelve payments, as WholePeriods divides by it.
int MonthStep(const BondData& bond) {
  return std::max(kMonthsPerYear / std::max(bond.payments_per_year, 1), 1);
}

// Always on the value date's day, so that one short month does not move the coupons after it.
uint32_t CouponInMonth(const BondData& bond, int month_number) {
  const int year = month_number / kMonthsPerYear;
  const int month = month_number % kMonthsPerYear + 1;
  // With a value date of 20230831 and two payments a year, the coupons fall on 20240229 and then
  // on 20240831 again.
  const int day = DateTimeFields::FromYmdHms(bond.value_date).day;
  return DateTimeFields(year, month, std::min(day, DaysInMonth(year, month))).ToYmd();
}

// Only the month of `coupon` is used, and `periods` may be negative to step back.
uint32_t CouponAfter(const BondData& bond, uint32_t coupon, int periods) {
  return CouponInMonth(bond, MonthNumber(coupon) + periods * MonthStep(bond));
}

// From a coupon to the last one that is not after `date`.
int WholePeriods(const BondData& bond, uint32_t coupon, uint32_t date) {
  // Months alone can count one period too many. From 20230615 to 20240610 at two payments a year
  // they give 12 / 6 = 2, but that coupon falls on 20240615, so the answer is 1. Callers pass a
  // date after the coupon.
  const int periods = (MonthNumber(date) - MonthNumber(coupon)) / MonthStep(bond);
  return CouponAfter(bond, coupon, periods) > date ? periods - 1 : periods;
}

// A broken last period counts only when it is all that is left.
int CouponsLeft(const BondData& bond, uint32_t prev_coupon) {
  if (bond.payments_per_year == 0) return 1;
  if (!IsDate(bond.maturity_date) || prev_coupon >= bond.maturity_date) return 0;
  // Annual coupons from 20230615 to a maturity on 20250901 give 2; from 20250615 they give 0,
  // which is raised to 1.
  return std::max(WholePeriods(bond, prev_coupon, bond.maturity_date), 1);
}

// An unreadable date earns no days.
int DaysBetween(uint32_t start, uint32_t end) {
  return std::max(CommonCalculator::DaysBetweenYmd(start, end), 0);
}

void Accrue(BondData& bond, uint32_t until) {
  if (bond.prev_coupon_date == 0) return;
  bond.accrued_days = DaysBetween(bond.prev_coupon_date, until);
  // The rate is in percent: par 100 at 3 earns 100 * 0.03 * 73 / 365 = 0.6 in 73 days.
  bond.accrued_interest =
      bond.par * bond.coupon_rate * kOnePercent * bond.accrued_days / kBondYearDays;
}

void InitPeriodic(BondData& bond, PackedDateTime today) {
  // This comes first because PrevCouponDate and NextCouponDate take 0 payments to mean a bond
  // without periodic coupons.
  bond.payments_per_year = std::max(bond.payments_per_year, 1);
  bond.prev_coupon_date = BondsCalculator::PrevCouponDate(bond, today);
  Accrue(bond, std::min(Ymd(today), bond.maturity_date));

  const uint32_t next = BondsCalculator::NextCouponDate(bond, bond.prev_coupon_date);
  // The fields of the next coupon then stay at the 0 that InitBondData gave them.
  if (next > bond.maturity_date) return;
  bond.next_coupon_date = next;
  bond.days_to_next_coupon = DaysBetween(Ymd(today), next);
  bond.coupon_yield_price = BondsCalculator::PriceFromYield(
      bond.par, bond.coupon_rate, bond.coupon_rate * kOnePercent, bond.days_to_next_coupon,
      bond.payments_per_year, bond.remaining_coupons);
}

// The whole life is one period, from the value date to maturity, with a single payment.
void InitAtMaturity(BondData& bond, PackedDateTime today) {
  bond.prev_coupon_date = bond.value_date;
  Accrue(bond, Ymd(today));
  bond.next_coupon_date = bond.maturity_date;
  // An unreadable maturity date makes the day count negative, hence the bound.
  bond.days_to_next_coupon = std::max(bond.days_to_maturity, 0);
  bond.remaining_coupons = 1;
}

}  // namespace

PackedDateTime BondsCalculator::Today() {
  return DateTimeFields::FromCalendarTime(ChinaNow()).ToPacked().Date();
}

// From 20231231 to 20240301 is 365 + 60 - 365 = 60 days. DaysBetweenYmd treats 29 February as the
// 28th instead, so the two can differ by a day.
int BondsCalculator::DayCount365(PackedDateTime from, PackedDateTime to) {
  if (from >= to) return 0;
  return (to.year() - from.year()) * static_cast<int>(kBondYearDays) + DayOfCommonYear(to) -
         DayOfCommonYear(from);
}

// The derived fields are reset first, so a record can be initialised again. The days to maturity
// must be set before InitAtMaturity reads them. A notional bond gets nothing more.
void BondsCalculator::InitBondData(BondData& bond, PackedDateTime today, BondRole role) {
  bond.prev_coupon_date = bond.next_coupon_date = 0;
  bond.accrued_days = bond.days_to_next_coupon = bond.remaining_coupons = 0;
  bond.accrued_interest = bond.coupon_yield_price = 0;
  bond.days_to_maturity = DaysBetweenYmd(Ymd(today), bond.maturity_date);
  if (role == BondRole::kNotional) return;
  if (bond.payment_type == PaymentType::kPeriodic) InitPeriodic(bond, today);
  if (bond.payment_type == PaymentType::kAtMaturity) InitAtMaturity(bond, today);
}

uint32_t BondsCalculator::PrevCouponDate(const BondData& bond, PackedDateTime date) {
  const uint32_t first = bond.value_date;
  const uint32_t day = Ymd(date);
  // Without this case the value date would step back to a coupon before interest runs.
  if (bond.payments_per_year == 0 || (day == first && IsDate(first))) return first;
  if (day < first || !IsDate(first)) return 0;
  const int periods = WholePeriods(bond, first, day);
  const uint32_t latest = CouponAfter(bond, first, periods);
  // With a value date of 20230615 and two payments a year, 20240615 is itself a coupon date, so
  // the result is 20231215.
  return latest < day ? latest : CouponAfter(bond, first, periods - 1);
}

// The date is not cut off at maturity; InitPeriodic compares the two itself.
uint32_t BondsCalculator::NextCouponDate(const BondData& bond, uint32_t prev_coupon_date) {
  if (bond.payments_per_year == 0) return bond.maturity_date;
  return IsDate(prev_coupon_date) ? CouponAfter(bond, prev_coupon_date, 1) : 0;
}

std::optional<BondsCalculator::Schedule> BondsCalculator::ScheduleAt(const BondData& bond,
                                                                     PackedDateTime date) {
  const uint32_t prev = PrevCouponDate(bond, date);
  if (prev == 0) return std::nullopt;
  return Schedule{DaysBetween(Ymd(date), NextCouponDate(bond, prev)), CouponsLeft(bond, prev)};
}

}  // namespace vexa
