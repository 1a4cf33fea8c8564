// The calculations of the built-in formulas.
#pragma once

#include "formula/calculation.h"

namespace vexa {

// Serves both K and BAR, which are drawn from the same four prices.
void CalculateCandles(FormulaCalculation& c);
void CalculateTower(FormulaCalculation& c);
// Parameter 0 is the number of boxes that turns a column.
void CalculateFigures(FormulaCalculation& c);
void CalculateMa(FormulaCalculation& c);
void CalculateVolume(FormulaCalculation& c);
void CalculateAmount(FormulaCalculation& c);
void CalculateMacd(FormulaCalculation& c);
void CalculateRsi(FormulaCalculation& c);
void CalculateDma(FormulaCalculation& c);
// Leaves both lines empty from first() on.
void CalculateArbitrage(FormulaCalculation& c);

}  // namespace vexa
