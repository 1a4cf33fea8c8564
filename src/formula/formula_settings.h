// What the user has changed in the formulas, as kept in Formula.ini. UI thread only.
#pragma once

#include <map>
#include <optional>

#include "core/settings/cycle_order.h"
#include "formula/formula.h"

namespace vexa {

struct FormulaSettings {
  // As the table has the formula.
  static FormulaSettings InitialFor(const Formula& formula);

  bool operator==(const FormulaSettings&) const = default;

  const ParameterValues& ParametersIn(ChartCycle period) const;
  // A period that is given the defaults follows them from then on.
  void SetParameters(ChartCycle period, const ParameterValues& values);

  ParameterValues defaults{};
  std::map<ChartCycle, ParameterValues> by_period;
  // One for each line; without a value the chart picks a colour.
  std::vector<std::optional<Color>> colors;
};

// Lasts until the next save or load.
const FormulaSettings& SettingsOf(const Formula& formula);
// How many bars before one its figures depend on in that period.
int HistoryOf(const Formula& formula, ChartCycle period);
// A failure changes nothing.
[[nodiscard]] bool SaveFormulaSettings(const Formula& formula, const FormulaSettings& settings);
// The file is read again when it is next needed.
void ForgetFormulaSettings();

}  // namespace vexa
