// The formulas of a shipped home, with parameters that a test may change.
#pragma once

#include <gtest/gtest.h>

#include "formula/formula_settings.h"
#include "support/core/core_home.h"
#include "support/indicator/test_bars.h"

namespace vexa {

class IndicatorFixture : public testing::Test {
 protected:
  IndicatorFixture() { ZqCalc_Init(); }

  static const Formula& FormulaNamed(GbkView name) {
    return *FormulaByNumber(ZqCalc_GetIndexNo(name));
  }
  static void SetDayParameters(GbkView name, const ParameterValues& values) {
    FormulaSettings settings = SettingsOf(FormulaNamed(name));
    settings.SetParameters(ChartCycle::kDay, values);
    ASSERT_TRUE(SaveFormulaSettings(FormulaNamed(name), settings));
  }

  CoreHome home_{TempHome::Content::kShipped};
};

}  // namespace vexa
