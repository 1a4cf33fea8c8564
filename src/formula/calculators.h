// The calculations of the built-in formulas, and how many work columns each of them takes.
#pragma once

#include "formula/formula.h"

namespace vexa {

struct FormulaCalculator {
  void (*calculate)(FormulaCalculation& calculation);
  int work_columns;
};

extern const FormulaCalculator kCandleCalculator;
extern const FormulaCalculator kTowerCalculator;
extern const FormulaCalculator kFigureCalculator;
extern const FormulaCalculator kMaCalculator;
extern const FormulaCalculator kVolumeCalculator;
extern const FormulaCalculator kAmountCalculator;
extern const FormulaCalculator kMacdCalculator;
extern const FormulaCalculator kRsiCalculator;
extern const FormulaCalculator kDmaCalculator;
extern const FormulaCalculator kArbitrageCalculator;

}  // namespace vexa
