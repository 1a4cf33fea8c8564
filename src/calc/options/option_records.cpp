// OptionsDataCenter: fills in each option's terms from its code and its market's option list.
#include <cmath>
#include <utility>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "calc/options/options_data_center.h"
#include "marketdata/market/lookups.h"

namespace vexa {
namespace {

// For what neither a list nor the server has said.
constexpr int32_t kDefaultContractUnit = 1;
constexpr ExerciseStyle kDefaultFutureOptionStyle = ExerciseStyle::kAmerican;

// Takes either case, since some rules pass the letter on as it was written.
CallPut ReadCallPut(GbkView letter) {
  if (EqualsIgnoringCase(letter, "C")) return CallPut::kCall;
  return EqualsIgnoringCase(letter, "P") ? CallPut::kPut : CallPut::kUnknown;
}

// A strike that does not fit stays unknown.
void SetStrike(OptionsData& record, int64_t raw, int64_t divisor) {
  // Both numbers are checked before either is stored, so the record cannot end up with a new
  // strike over an old divisor.
  if (!std::in_range<int32_t>(raw) || !std::in_range<int32_t>(divisor)) return;
  record.strike_raw = static_cast<int32_t>(raw);
  record.strike_divisor = static_cast<int32_t>(divisor);
}

// 0 for more decimals than a divisor can stand for.
int64_t DivisorOfDecimals(int decimals) {
  constexpr int kBase = 10;
  // digits10 is 9 for int32_t, so nine decimals give 1000000000 and ten give 0.
  if (decimals > std::numeric_limits<int32_t>::digits10) return 0;
  // Rounding guards against a power that comes out just below the whole number, which a plain cast
  // would cut to one less.
  return std::llround(std::pow(kBase, decimals));
}

// The record's market_code chooses the exchange's rule, so it must be set first. For an index
// option it is the futures exchange's, not the index's own.
void SetExpiryOfMonth(OptionsData& record, GbkView month_code) {
  record.SetExpiry(
      CommonCalculator::CalcContractExpiry(record.market_code, month_code, ContractClass::kOption));
}

// Splits the name by the rule that found the underlying, as another rule might split it
// differently or not at all. A rule other than 1 and 2 is read as rule 3.
std::optional<OptionCode> ParseFutureOption(STKPTR option, OptionRule rule) {
  const auto& rules = CalcCenter::Get<OptionsCalculator>();
  if (rule == OptionRule::kRule1) return rules.ParseRule1(option);
  return rule == OptionRule::kRule2 ? rules.ParseRule2(option) : rules.ParseRule3(option);
}

}  // namespace

// Runs after BuildOptionTables, since the dereference relies on Register having stored an
// underlying beside each record. The steps called here add to the aliases and the series but must
// not add to records_, which is being walked.
void OptionsDataCenter::CompleteOptionRecords() {
  for (auto& [option, record] : records_) {
    const IDS& underlying = *FindUnderlyingRecord(option);
    if (record.kind == StockKind::kFutureOption) CompleteFutureOption(option, underlying, record);
    if (record.kind == StockKind::kIndexOption) CompleteIndexOption(option, underlying, record);
    if (record.kind == StockKind::kStockOption) CompleteStockOption(option, underlying, record);
  }
}

// Side and strike come from the option's own name; style, unit and expiry hang on the future's
// extended name. A name that cannot be split leaves the record registered with its terms unset.
void OptionsDataCenter::CompleteFutureOption(STKPTR option, const IDS& underlying,
                                             OptionsData& record) {
  const std::optional<OptionCode> code = ParseFutureOption(option, record.rule);
  if (!code) return;
  TakeContractTerms(option, *code, underlying, record);

  // The option's own code may write the year with one digit; the future's extended name does not.
  const STKPTR future = STKPTR::FromNameRecord(&underlying);
  const GbkView future_name = GetExtName(future);
  const OptionsXMLParser* list = GetParserOfMarket(future);
  // T is taken from the fallback, so the same lambda reads the style as an enum and the unit as a
  // number. A missing list and an empty attribute both give the fallback.
  const auto listed = [&]<typename T>(std::string_view tag, T fallback) {
    const Gbk text = list ? list->GetItemAttribute(future_name, tag) : Gbk();
    return text.empty() ? fallback : T{text.view().ToInt()};
  };
  record.exercise_style = listed(OptionsXMLParser::kExerciseStyle, kDefaultFutureOptionStyle);
  record.contract_unit = listed(OptionsXMLParser::kContractUnit, kDefaultContractUnit);
  // DeliveryMonth takes two digits for the year, so a code such as SR405 would be read as month 5
  // of 2040.
  SetExpiryOfMonth(record, future_name);
}

// IO2406-C-3500 joins the series IO2406 of the variety IO. Its expiry is the third Friday of June
// 2024: the first is the 7th, and 7 + 14 = 21. The series is entered here because AddFutureSeries
// covers futures only.
void OptionsDataCenter::CompleteIndexOption(STKPTR option, const IDS& underlying,
                                            OptionsData& record) {
  const std::optional<OptionCode> code = CalcCenter::Get<OptionsCalculator>().ParseRule4(option);
  if (!code) return;
  TakeContractTerms(option, *code, underlying, record);
  AddToSeries(record.variety, code->contract, option);
  record.contract_unit = kDefaultContractUnit;
  SetExpiryOfMonth(record, code->contract);
}

// The variety is the underlying's name and the series is the month, so calls and puts of one month
// share a series, while series_key also holds the letter and keeps them apart.
void OptionsDataCenter::CompleteStockOption(STKPTR option, const IDS& underlying,
                                            OptionsData& record) {
  const auto parsed = CalcCenter::Get<OptionsCalculator>().ParseStockOption(option);
  if (!parsed) return;
  const OptionCode& code = parsed->code;
  record.contract_code = code.contract;
  record.variety = underlying.name.view();
  record.series_key = code.contract + "-" + code.month + "-" + code.letter;
  code_aliases_[option] = {record.series_key + "-" + code.strike};
  AddToSeries(record.variety, code.month, option);
  record.call_put = ReadCallPut(code.letter);
  // The strike is written without a decimal point, in the underlying's smallest unit: 3100 with
  // three decimals is 3100 / 1000 = 3.1. It is therefore not multiplied, unlike in
  // TakeContractTerms.
  SetStrike(record, code.strike.view().ToInt(), DivisorOfDecimals(underlying.decimals));
  record.contract_unit = kDefaultContractUnit;
  // The month has no letters before it. 2306 gives the fourth Wednesday of June 2023: 7 + 21 = 28.
  SetExpiryOfMonth(record, code.month);
}

// The part that future and index options share. Two aliases are kept: the code rebuilt from its
// parts, and the extended name as it came.
void OptionsDataCenter::TakeContractTerms(STKPTR option, const OptionCode& code,
                                          const IDS& underlying, OptionsData& record) {
  record.contract_code = code.contract;
  record.variety = CommonCalculator::GetLetterPrefix(code.contract);
  record.series_key = code.contract + "-" + code.letter;
  code_aliases_[option] = {record.series_key + "-" + code.strike, GetExtName(option)};
  record.call_put = ReadCallPut(code.letter);
  // Here the text is a whole price and is scaled up: 3500 with a divisor of 100 is stored as
  // 350000 over 100. The 64-bit type lets SetStrike see a product that is too large for the
  // record.
  const int64_t divisor = underlying.divisor;
  SetStrike(record, code.strike.view().ToInt() * divisor, divisor);
}

}  // namespace vexa
