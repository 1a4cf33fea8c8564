/*
 * Joins a formula to its calculation, its drawn lines and its reference lines. SetIndex chooses
 * the formula and builds the lines; Calculate then fills the results with the parameters of the
 * data's period and can pass the data on to the next indicator in the chain. Colours are handed
 * out separately, one theme entry after another.
 */
#include "indicator/indicator.h"

#include <algorithm>
#include <cmath>

#include "indicator/chart_math.h"
#include "marketdata/market/lookups.h"

namespace vexa {
namespace {

// Goes round from kLine8 to kLine1, which is also where an entry from outside that range leads.
ThemeColor LineColorAfter(ThemeColor entry) {
  if (entry < ThemeColor::kLine1 || entry >= ThemeColor::kLine8) return ThemeColor::kLine1;
  return static_cast<ThemeColor>(static_cast<int>(entry) + 1);
}

}  // namespace

// An unknown number leaves the indicator without formula, lines or results. The queries then
// answer with empty names, 0 or false, and Calculate skips its own work.
bool CVxIndex2::SetIndex(int number) {
  lines_.clear();
  results_.reset();
  formula_ = FormulaByNumber(number);
  if (!formula_) return false;
  results_ = std::make_unique<FormulaCalculation>(*formula_);
  for (int line = 0; line < std::ssize(formula_->lines); ++line) {
    lines_.emplace_back(*formula_, line, *results_);
  }
  return true;
}

GbkView CVxIndex2::GetFormulaName() const { return formula_ ? formula_->name.view() : GbkView(); }

GbkView CVxIndex2::GetDisplayName() const {
  return formula_ ? formula_->display_name.view() : GbkView();
}

bool CVxIndex2::SupportsPeriod(AgentPeriod period) const {
  return formula_ && ToCalcPeriodCode(period) != ChartCycle::kTick;
}

bool CVxIndex2::ReferencesInstrument(STKPTR stock) const {
  // Most of the work is avoided for a formula that refers to no instrument, as no record has to be
  // looked up.
  if (!formula_ || formula_->references.empty()) return false;
  const IDS* record = GetNameRecord(stock);
  return record && std::ranges::any_of(formula_->references, [&](const auto& reference) {
           return EqualsIgnoringCase(reference.market, GetMarket(stock.market)->folder()) &&
                  EqualsIgnoringCase(reference.code, record->code);
         });
}

int CVxIndex2::GetParamCount() const {
  return formula_ ? static_cast<int>(formula_->parameters.size()) : 0;
}

// An index out of range gives 0, as does an indicator without a formula.
int CVxIndex2::GetParamValue(int index, ChartCycle period) const {
  if (index < 0 || index >= GetParamCount()) return 0;
  return SettingsOf(*formula_).ParametersIn(period)[index];
}

void CVxIndex2::Calculate(const CVxDataReady& data, size_t first_changed, ChainReach reach) {
  if (SupportsPeriod(data.period())) {
    const PackedDateTime first_time = data.bars().empty() ? PackedDateTime() : data.bars()[0].time;
    const Origin origin{data.stock(), data.period(), first_time, data.PriceUnit()};
    // Stores the new origin and compares the old one with it. Earlier results can be kept only if
    // instrument, period, first bar and price unit are the same. If older bars were put in front,
    // the first time differs and the cells no longer match, so the run starts at 0.
    const bool continues = std::exchange(origin_, origin) == origin;
    results_->Run(data, SettingsOf(*formula_).ParametersIn(ToCalcPeriodCode(data.period())),
                  continues ? first_changed : 0);
  }
  // Stands outside the condition, so that the chain goes on even when this indicator can't
  // calculate in the period.
  if (Following(reach)) next->Calculate(data, first_changed, reach);
}

// Lines that aren't curves, or that have the user's colour, use up no entry. From kLine7, three
// automatic curves get kLine7, kLine8 and kLine1, and kLine2 is returned for whatever is coloured
// next.
ThemeColor CVxIndex2::AssignLineColors(ThemeColor first) {
  ThemeColor entry = first;
  for (CVxIndexLine& line : lines_) {
    line.SetColor({});
    if (line.GetDrawKind() != DrawKind::kCurve || line.UserColor()) continue;
    line.SetColor(entry);
    entry = LineColorAfter(entry);
  }
  return entry;
}

void CVxIndex2::SetLineColors(ThemeColor entry) {
  for (CVxIndexLine& line : lines_) line.SetColor(entry);
}

bool CVxIndex2::AddRefLine(double value, int decimals) {
  // Checked before the limit, so a value that is already there succeeds even when the list is
  // full; it keeps its first `decimals`. NaN equals nothing and is turned down below.
  if (std::ranges::count(ref_lines_, value, &IndexRefLine::value) > 0) return true;
  if (RefLineCount() >= kMaxRefLines || !std::isfinite(value)) return false;
  ref_lines_.push_back({value, decimals});
  return true;
}

const IndexRefLine* CVxIndex2::GetRefLine(int index) const {
  return index >= 0 && index < RefLineCount() ? &ref_lines_[index] : nullptr;
}

}  // namespace vexa
