/*
 * Narrows a list of options down in two stages, each taking the list by value and returning what
 * is left. FilterSeries judges one series by strike, expiry, side and moneyness, and needs at most
 * the underlying's price. FilterByActivityAndPremium compares the options' own figures, so these
 * must have been brought into the quotes before it is called. NextMonth moves a time on by a
 * calendar month, for setting an expiry limit.
 */
#include "quote/screening/screening_filters.h"

#include <algorithm>
#include <set>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "core/no_value.h"
#include "core/percent.h"
#include "marketdata/market/lookups.h"

namespace vexa {
namespace {

const OptionsCalculator& OptionTerms() { return CalcCenter::Get<OptionsCalculator>(); }

// Falls back on the previous settlement when there is no last price. A result of 0 means that no
// price is known, and FilterSeries tests for that.
double SpotPriceOf(STKPTR underlying) {
  const QuoteRecord* quote = GetQuoteRecord(underlying);
  if (!quote) return 0;
  const int32_t last = ValueOrZero(quote->last);
  return GetNameRecord(underlying)->ToPrice(last ? last : ValueOrZero(quote->prev_settlement));
}

// A strike that equals the price is no step away from it.
void KeepStrikesNear(std::vector<STKPTR>& options, double spot, int steps) {
  const auto strike_of = [](STKPTR option) { return OptionTerms().GetStrikePrice(option); };
  // A set holds each strike once, so the call and the put of one strike make a single step.
  std::set<double> strikes;
  for (const STKPTR option : options) strikes.insert(strike_of(option));
  std::erase_if(options, [&](STKPTR option) {
    const double strike = strike_of(option);
    // With strikes 90, 95, 100 and 105, a price of 98 and one step, 95 is 1 away and stays, while
    // 90 is 2 away and goes. Above the price, 100 is 1 away and 105 is 2.
    if (strike < spot)
      return std::distance(strikes.find(strike), strikes.lower_bound(spot)) > steps;
    return std::distance(strikes.upper_bound(spot), strikes.upper_bound(strike)) > steps;
  });
  std::ranges::stable_sort(options, {}, strike_of);
}

bool HasWantedTerms(STKPTR option, const FilterCriteria& criteria) {
  if (criteria.expiry_limit) {
    const PackedDateTime expiry = OptionTerms().GetExpiryDate(option).value_or(PackedDateTime());
    if (expiry.empty() || expiry > *criteria.expiry_limit) return false;
  }
  const CallPut side = OptionTerms().GetCallPutSign(option);
  // Each test lets only the other side through. With both sides off nothing passes, and an option
  // whose side is neither call nor put passes only with both on.
  if (!criteria.calls && side != CallPut::kPut) return false;
  if (!criteria.puts && side != CallPut::kCall) return false;
  return !criteria.in_the_money_only || OptionTerms().GetMoneyness(option) == Moneyness::kIn;
}

// A fund's quote counts single shares.
double LotsTraded(STKPTR stock, const QuoteRecord& quote) {
  return quote.volume / GetNameRecord(stock)->VolumeUnit();
}

bool ExceedsShare(double own, double whole, std::optional<double> percent) {
  // Multiplied out, so a whole of 0 needs no division. With 10 percent of 2000, an own figure of
  // 300 passes as 30000 > 20000, while 200 only equals the share and fails.
  return !percent || own * kPercent > whole * *percent;
}

}  // namespace

PackedDateTime NextMonth(PackedDateTime time) {
  if (time.month() < 1 || time.month() > kMonthsPerYear || time.day() < 1 ||
      time.hour() >= kHoursPerDay || time.minute() >= kMinutesPerHour) {
    return time;
  }
  // December gives 12 / 12 = 1 more year and month 12 % 12 + 1 = 1. May gives no more years and
  // month 6.
  const int year = time.year() + time.month() / kMonthsPerYear;
  const int month = time.month() % kMonthsPerYear + 1;
  return {year, month, std::min(time.day(), DaysInMonth(year, month)), time.hour(), time.minute()};
}

std::vector<STKPTR> FilterSeries(std::vector<STKPTR> options, STKPTR underlying,
                                 const FilterCriteria& criteria) {
  const double spot = SpotPriceOf(underlying);
  // Neither steps nor moneyness can be judged without a price, so the whole series drops out.
  if (criteria.NeedsUnderlyingPrices() && spot == 0) return {};
  // Done before the other tests, so that steps are counted over all strikes of the series and not
  // over those that the other terms leave.
  if (criteria.atm_steps) KeepStrikesNear(options, spot, *criteria.atm_steps);
  std::erase_if(options, [&](STKPTR option) { return !HasWantedTerms(option, criteria); });
  return options;
}

std::vector<STKPTR> FilterByActivityAndPremium(STKPTR underlying, std::vector<STKPTR> options,
                                               const FilterCriteria& criteria) {
  const QuoteRecord* whole = GetQuoteRecord(underlying);
  const auto passes = [&](STKPTR option) {
    const QuoteRecord* own = GetQuoteRecord(option);
    // Without both quotes an option is dropped, even when no criterion of this stage is set.
    if (!whole || !own) return false;
    if (!ExceedsShare(LotsTraded(option, *own), LotsTraded(underlying, *whole),
                      criteria.volume_percent) ||
        !ExceedsShare(own->open_interest, whole->open_interest, criteria.open_interest_percent)) {
      return false;
    }
    if (!criteria.premium_limit) return true;
    const std::optional<double> premium = OptionTerms().CalcPremiumRate(option);
    // An option whose premium cannot be calculated fails a premium limit.
    return premium && *premium < *criteria.premium_limit;
  };
  std::erase_if(options, std::not_fn(passes));
  return options;
}

}  // namespace vexa
