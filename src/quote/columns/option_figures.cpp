/*
 * Fills the option columns of a table row by asking the shared options calculator about the row's
 * stock. Most functions hand on its answer as it comes. Dates, the exercise style and the strike
 * are first turned into a plain number, or into an empty Value where the calculator has none.
 */
#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "quote/columns/figures.h"

namespace vexa::figure {
namespace {

const OptionsCalculator& Options() { return CalcCenter::Get<OptionsCalculator>(); }

// The date goes out as its packed number, not as text.
Value Packed(std::optional<PackedDateTime> date) {
  return date ? Value(date->value()) : std::nullopt;
}

}  // namespace

Value IntrinsicValue(const ColumnSource& s) { return Options().CalcIntrinsicValue(s.stock); }
Value TimeValue(const ColumnSource& s) { return Options().CalcTimeValue(s.stock); }
Value ExpiryDate(const ColumnSource& s) { return Packed(Options().GetExpiryDate(s.stock)); }
Value ExerciseStart(const ColumnSource& s) {
  return Packed(Options().GetExerciseStartDate(s.stock));
}
Value ExerciseEnd(const ColumnSource& s) { return Packed(Options().GetExerciseEndDate(s.stock)); }
Value ExerciseRatio(const ColumnSource& s) { return Options().GetExerciseRatio(s.stock); }
Value Leverage(const ColumnSource& s) { return Options().CalcLeverage(s.stock); }
Value EffectiveLeverage(const ColumnSource& s) { return Options().CalcEffectiveLeverage(s.stock); }
Value PremiumRate(const ColumnSource& s) { return Options().CalcPremiumRate(s.stock); }
Value HistVolatility(const ColumnSource& s) { return Options().GetHistoricalVolatility(s.stock); }
Value ImpliedVolatility(const ColumnSource& s) { return Options().GetImpliedVolatility(s.stock); }
Value Delta(const ColumnSource& s) { return Options().GetDelta(s.stock); }

// The test is on the optional and not on the number, so a style whose enum value is 0 still gives
// 0 and not an empty Value.
Value OptionKind(const ColumnSource& source) {
  const auto style = Options().GetExerciseStyle(source.stock);
  return style ? Value(static_cast<int>(*style)) : std::nullopt;
}

// The strike comes as a bare double, so 0 is the one sign that there is none.
Value Strike(const ColumnSource& source) {
  const double strike = Options().GetStrikePrice(source.stock);
  return strike != 0 ? Value(strike) : std::nullopt;
}

}  // namespace vexa::figure
