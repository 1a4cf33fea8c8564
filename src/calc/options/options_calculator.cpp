/*
 * Answers questions about an option from the terms that OptionsDataCenter holds, and derives
 * intrinsic value, time value, leverage and premium from those terms and the latest prices. The
 * centre is fetched anew for each question, because a reload replaces it. Plain getters go through
 * Term, which gives an empty answer for an instrument without a record. The calculations build on
 * one another, with CalcRawIntrinsicValue at the root of most, and a missing or zero input empties
 * the result where a number would mislead.
 */
#include "calc/options/options_calculator.h"

#include "calc/data_center.h"
#include "calc/options/options_data_center.h"
#include "core/percent.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

const OptionsDataCenter& Center() { return DataCenter::Get<OptionsDataCenter>(); }

// Copies the field out, so the answer outlives the centre's record. Empty means that there is no
// record; a term that was not filled in comes back as the field's default.
template <typename T>
std::optional<T> Term(STKPTR option, T OptionsData::* field) {
  const OptionsData* record = Center().GetOptionsData(option);
  return record ? std::optional(record->*field) : std::nullopt;
}

// 0 when there is none.
double PriceOf(const IDS* record) {
  return record ? record->ToPrice(CommonCalculator::GetLastOrRefPriceByRecord(record)) : 0;
}

double OptionPrice(STKPTR option) { return PriceOf(GetNameRecord(option)); }
double UnderlyingPrice(STKPTR option) { return PriceOf(Center().FindUnderlyingRecord(option)); }

}  // namespace

const IDS* OptionsCalculator::GetUnderlyingRecord(STKPTR option) const {
  return Center().FindUnderlyingRecord(option);
}

CallPut OptionsCalculator::GetCallPutSign(STKPTR option) const {
  return Term(option, &OptionsData::call_put).value_or(CallPut::kUnknown);
}

// The strike before its divisor is applied, so two options can be compared by it only if their
// divisors are equal.
int32_t OptionsCalculator::GetStrikeRaw(STKPTR option) const {
  return Term(option, &OptionsData::strike_raw).value_or(0);
}

// 0 for an instrument without a record, which the calculations below take as an unknown strike.
double OptionsCalculator::GetStrikePrice(STKPTR option) const {
  const OptionsData* record = Center().GetOptionsData(option);
  return record ? record->StrikePrice() : 0;
}

bool OptionsCalculator::IsExpiryFromServer(STKPTR option) const {
  return Term(option, &OptionsData::expiry_from_server).value_or(false);
}

std::optional<PackedDateTime> OptionsCalculator::GetExpiryDate(STKPTR option) const {
  return Term(option, &OptionsData::expiry_date);
}

std::optional<PackedDateTime> OptionsCalculator::GetExerciseStartDate(STKPTR option) const {
  return Term(option, &OptionsData::exercise_start_date);
}

std::optional<PackedDateTime> OptionsCalculator::GetExerciseEndDate(STKPTR option) const {
  return Term(option, &OptionsData::exercise_end_date);
}

std::optional<ExerciseStyle> OptionsCalculator::GetExerciseStyle(STKPTR option) const {
  return Term(option, &OptionsData::exercise_style);
}

// The ratio is the record's contract unit. CalcLeverage multiplies the option's price by it, and
// CalcPremiumRate divides by it.
std::optional<int32_t> OptionsCalculator::GetExerciseRatio(STKPTR option) const {
  return Term(option, &OptionsData::contract_unit);
}

Gbk OptionsCalculator::GetSeriesKey(STKPTR option) const {
  return Term(option, &OptionsData::series_key).value_or(Gbk());
}

Gbk OptionsCalculator::FormatShortName(STKPTR option) const {
  constexpr size_t kMonthDigits = 2;
  const OptionsData* record = Center().GetOptionsData(option);
  // An unknown side or strike gives no name at all, rather than one with a wrong letter or a zero.
  if (!record || record->call_put == CallPut::kUnknown || record->StrikePrice() == 0) return {};
  // A stock option goes by the strike that its exchange writes: 2800 for 2.8.
  const bool on_stock = record->kind == StockKind::kStockOption;
  // Integer division drops a fraction: 350000 over 100 is 3500, and 350250 over 100 shows as 3502.
  const int32_t strike = record->strike_raw / (on_stock ? 1 : record->strike_divisor);
  const GbkView contract = record->contract_code;
  // Only an index option shows its month, the last two digits of the contract: the call on IO2406
  // at 3500 becomes 06C3500. Other kinds begin with the letter.
  const GbkView month = record->kind == StockKind::kIndexOption
                            ? contract.Mid(contract.size() - kMonthDigits)
                            : GbkView();
  return FormatGbk(record->call_put == CallPut::kCall ? "%sC%d" : "%sP%d", month, strike);
}

std::optional<double> OptionsCalculator::GetHistoricalVolatility(STKPTR option) const {
  return Term(option, &OptionsData::hist_volatility);
}

std::optional<double> OptionsCalculator::GetImpliedVolatility(STKPTR option) const {
  return Term(option, &OptionsData::implied_volatility);
}

std::optional<double> OptionsCalculator::GetDelta(STKPTR option) const {
  return Term(option, &OptionsData::delta);
}

std::optional<double> OptionsCalculator::GetGamma(STKPTR option) const {
  return Term(option, &OptionsData::gamma);
}

std::optional<double> OptionsCalculator::GetRho(STKPTR option) const {
  return Term(option, &OptionsData::rho);
}

std::optional<double> OptionsCalculator::GetTheta(STKPTR option) const {
  return Term(option, &OptionsData::theta);
}

std::optional<double> OptionsCalculator::GetVega(STKPTR option) const {
  return Term(option, &OptionsData::vega);
}

// Keeps its sign: a call struck at 3.1 with the underlying at 2.9 gives -0.2. GetMoneyness and
// CalcPremiumRate need that distance, which CalcIntrinsicValue cuts off.
std::optional<double> OptionsCalculator::CalcRawIntrinsicValue(STKPTR option) const {
  const double spot = UnderlyingPrice(option);
  const double strike = GetStrikePrice(option);
  const CallPut side = GetCallPutSign(option);
  // A price of 0 stands for a missing one. Taken at face value, it would make a put look worth its
  // whole strike.
  if (spot == 0 || strike == 0 || side == CallPut::kUnknown) return std::nullopt;
  return side == CallPut::kCall ? spot - strike : strike - spot;
}

std::optional<double> OptionsCalculator::CalcIntrinsicValue(STKPTR option) const {
  const std::optional<double> raw = CalcRawIntrinsicValue(option);
  if (!raw) return std::nullopt;
  // Nobody has to exercise at a loss, so the -0.2 of an option out of the money counts as 0.
  return std::max(*raw, 0.0);
}

std::optional<double> OptionsCalculator::CalcTimeValue(STKPTR option) const {
  const std::optional<double> intrinsic = CalcIntrinsicValue(option);
  const double price = OptionPrice(option);
  if (!intrinsic || price == 0) return std::nullopt;
  // A price of 0.25 over an intrinsic value of 0.1 leaves 0.15. An option quoted below its
  // intrinsic value would come out negative and is shown as 0.
  return std::max(price - *intrinsic, 0.0);
}

// How many times the option's cost the underlying is worth: 3.0 against a unit of 1 at 0.1 is 30.
std::optional<double> OptionsCalculator::CalcLeverage(STKPTR option) const {
  const double spot = UnderlyingPrice(option);
  // A missing record makes the unit 0, so the check on the cost below catches it together with a
  // missing price.
  const double cost = GetExerciseRatio(option).value_or(0) * OptionPrice(option);
  if (spot == 0 || cost == 0) return std::nullopt;
  return spot / cost;
}

// Scales the leverage by how much of the underlying's move the option follows: 30 with a delta of
// 0.5 is 15, roughly the option's percentage move for one per cent in the underlying.
std::optional<double> OptionsCalculator::CalcEffectiveLeverage(STKPTR option) const {
  const std::optional<double> leverage = CalcLeverage(option);
  const std::optional<double> delta = GetDelta(option);
  if (!leverage || !delta) return std::nullopt;
  return *leverage * *delta;
}

// How far the underlying must move for the buyer to break even at expiry, relative to its price. A
// call at 0.05 with a unit of 1, struck at 3.1 with the underlying at 3.0, needs (0.05 + 0.1) /
// 3.0, or 5 per cent.
std::optional<double> OptionsCalculator::CalcPremiumRate(STKPTR option) const {
  const std::optional<double> intrinsic = CalcRawIntrinsicValue(option);
  const int32_t unit = GetExerciseRatio(option).value_or(0);
  const double price = OptionPrice(option);
  if (!intrinsic || unit == 0 || price == 0) return std::nullopt;
  // Subtracts the signed value, so that the distance to the strike is counted for an option out of
  // the money. An underlying price of 0 has already emptied that value.
  return (price / unit - *intrinsic) / UnderlyingPrice(option) * kPercent;
}

std::optional<Moneyness> OptionsCalculator::GetMoneyness(STKPTR option) const {
  const std::optional<double> intrinsic = CalcRawIntrinsicValue(option);
  if (!intrinsic) return std::nullopt;
  // At the money means exactly equal, with no band around the strike.
  if (*intrinsic == 0) return Moneyness::kAt;
  return *intrinsic > 0 ? Moneyness::kIn : Moneyness::kOut;
}

bool OptionsCalculator::IsOption(STKPTR stock) const { return Center().IsOption(stock); }

bool OptionsCalculator::IsUnderlying(STKPTR stock) const { return Center().IsUnderlying(stock); }

std::vector<STKPTR> OptionsCalculator::GetOptionsOfUnderlying(STKPTR underlying) const {
  return Center().GetOptionsOfUnderlying(underlying);
}

// What a variety is depends on the kind, as the option tables enter it: letters such as IO for
// index options, the underlying's name for stock options, and the future's name up to its month
// for future options.
std::vector<Gbk> OptionsCalculator::ListKeyTexts(StockKind kind) const {
  return Center().ListKindVarieties(kind);
}

std::vector<Gbk> OptionsCalculator::ListVarieties() const { return Center().ListVarieties(); }

std::vector<Gbk> OptionsCalculator::ListSeriesOfVariety(GbkView variety) const {
  return Center().ListSeriesOfVariety(variety);
}

std::vector<STKPTR> OptionsCalculator::GetSeriesOptions(GbkView variety, GbkView series) const {
  return Center().GetSeriesOptions(variety, series);
}

const IDS* OptionsCalculator::GetSeriesUnderlying(GbkView variety, GbkView series) const {
  return Center().FindSeriesUnderlyingRecord(variety, series);
}

Gbk OptionsCalculator::FindSeriesEntry(STKPTR option) const {
  return Center().FindSeriesKeyOf(option);
}

// The options of a series share a month, so one of them can speak for all. A date from the server
// is preferred to one worked out by CalcContractExpiry, which may differ from it.
std::optional<PackedDateTime> OptionsCalculator::GetSeriesExpiryDate(GbkView variety,
                                                                     GbkView series) const {
  const std::vector<STKPTR> options = GetSeriesOptions(variety, series);
  // Also ensures that front() has an element to return below.
  if (options.empty()) return std::nullopt;
  const auto confirmed =
      std::ranges::find_if(options, [this](STKPTR option) { return IsExpiryFromServer(option); });
  return GetExpiryDate(confirmed != options.end() ? *confirmed : options.front());
}

// Reads the market's types and not its instruments, so true means that options can occur there,
// not that one is listed. An unknown market has none.
bool OptionsCalculator::MarketHasOptions(uint16_t market_code) const {
  const TMarketData* market = FindMarketByCode(market_code);
  return market && std::ranges::any_of(market->types(), IsOptionKind, &StockTypeInfo::kind);
}

}  // namespace vexa
