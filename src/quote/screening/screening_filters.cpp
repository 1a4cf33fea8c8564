#include "quote/screening/screening_filters.h"

#include <algorithm>
#include <set>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "core/no_value.h"
#include "core/percent.h"
#include "marketdata/market/lookups.h"
#include "net/wire/requests.h"

namespace vexa {
namespace {

#pragma pack(push, 1)

struct ScreenedPrices {
  WireStock stock;
  int32_t last;
  int32_t reference;
};
static_assert(sizeof(ScreenedPrices) == 12);

struct ScreenedVolume {
  WireStock stock;
  double volume;
};
static_assert(sizeof(ScreenedVolume) == 12);

struct ScreenedInterest {
  WireStock stock;
  uint32_t open_interest;
};
static_assert(sizeof(ScreenedInterest) == 8);

#pragma pack(pop)

void StoreScreened(const ScreenedPrices& record, QuoteRecord& quote) {
  if (ValueOrZero(record.last)) quote.last = record.last;
  if (ValueOrZero(record.reference)) quote.prev_settlement = record.reference;
}

void StoreScreened(const ScreenedVolume& record, QuoteRecord& quote) {
  quote.volume = record.volume;
}

void StoreScreened(const ScreenedInterest& record, QuoteRecord& quote) {
  quote.open_interest = record.open_interest;
}

template <typename Figures>
void StoreAllScreened(ByteView reply) {
  if (reply.size() % sizeof(Figures) != 0) return;
  while (const auto record = reply.Read<Figures>()) {
    const uint8_t market = FindMarketIndexByCode(record->stock.market_code);
    QuoteRecord* quote = GetQuoteRecord({.market = market, .index = record->stock.index});
    if (quote) StoreScreened(*record, *quote);
  }
}

const OptionsCalculator& OptionTerms() { return CalcCenter::Get<OptionsCalculator>(); }

double SpotPriceOf(STKPTR underlying) {
  const QuoteRecord* quote = GetQuoteRecord(underlying);
  if (!quote) return 0;
  const int32_t last = ValueOrZero(quote->last);
  return GetNameRecord(underlying)->ToPrice(last ? last : ValueOrZero(quote->prev_settlement));
}

// A strike that equals the price is no step away from it.
void KeepStrikesNear(std::vector<STKPTR>& options, double spot, int steps) {
  const auto strike_of = [](STKPTR option) { return OptionTerms().GetStrikePrice(option); };
  std::set<double> strikes;
  for (const STKPTR option : options) strikes.insert(strike_of(option));
  std::erase_if(options, [&](STKPTR option) {
    const double strike = strike_of(option);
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
  if (!criteria.calls && side != CallPut::kPut) return false;
  if (!criteria.puts && side != CallPut::kCall) return false;
  return !criteria.in_the_money_only || OptionTerms().GetMoneyness(option) == Moneyness::kIn;
}

bool ExceedsShare(double own, double whole, std::optional<double> percent) {
  return !percent || own * kPercent > whole * *percent;
}

}  // namespace

PackedDateTime NextMonth(PackedDateTime time) {
  if (time.month() < 1 || time.month() > kMonthsPerYear || time.day() < 1 ||
      time.hour() >= kHoursPerDay || time.minute() >= kMinutesPerHour) {
    return time;
  }
  const int year = time.year() + time.month() / kMonthsPerYear;
  const int month = time.month() % kMonthsPerYear + 1;
  return {year, month, std::min(time.day(), DaysInMonth(year, month)), time.hour(), time.minute()};
}

std::vector<STKPTR> FilterSeries(std::vector<STKPTR> options, STKPTR underlying,
                                 const FilterCriteria& criteria) {
  const double spot = SpotPriceOf(underlying);
  if (criteria.NeedsUnderlyingPrices() && spot == 0) return {};
  if (criteria.atm_steps) KeepStrikesNear(options, spot, *criteria.atm_steps);
  std::erase_if(options, [&](STKPTR option) { return !HasWantedTerms(option, criteria); });
  return options;
}

std::vector<STKPTR> FilterByActivityAndPremium(STKPTR underlying, std::vector<STKPTR> options,
                                               const FilterCriteria& criteria) {
  const QuoteRecord* whole = GetQuoteRecord(underlying);
  const auto passes = [&](STKPTR option) {
    const QuoteRecord* own = GetQuoteRecord(option);
    if (!whole || !own || !ExceedsShare(own->volume, whole->volume, criteria.volume_percent) ||
        !ExceedsShare(own->open_interest, whole->open_interest, criteria.open_interest_percent)) {
      return false;
    }
    if (!criteria.premium_limit) return true;
    const std::optional<double> premium = OptionTerms().CalcPremiumRate(option);
    return premium && *premium < *criteria.premium_limit;
  };
  std::erase_if(options, std::not_fn(passes));
  return options;
}

void ReadQuoteReply(ColumnId column, ByteView reply) {
  if (column == ColumnId::kChange) StoreAllScreened<ScreenedPrices>(reply);
  if (column == ColumnId::kVolume) StoreAllScreened<ScreenedVolume>(reply);
  if (column == ColumnId::kOpenInterest) StoreAllScreened<ScreenedInterest>(reply);
}

}  // namespace vexa
