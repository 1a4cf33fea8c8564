/*
 * Checks that numbers from 1 to the count and names in either case find the same formula, and that
 * anything else finds null.
 */
#include "formula/zq_calc.h"

#include <gtest/gtest.h>

namespace vexa {
namespace {

TEST(FormulaCatalogue, NumbersAndNamesLeadToTheSameFormula) {
  ZqCalc_Init();
  // Initialising twice must leave 11 formulas, not 22.
  ZqCalc_Init();
  ASSERT_EQ(ZqCalc_GetIndexCount(), 11);
  for (int number = 1; number <= ZqCalc_GetIndexCount(); ++number) {
    const FormulaDescriptor* formula = ZqCalc_GetIndexByNo(number);
    EXPECT_EQ(formula->number, number);
    EXPECT_EQ(ZqCalc_GetIndexByName(formula->name), formula);
  }
  ASSERT_NE(ZqCalc_GetIndexByName("MACD"), nullptr);
  EXPECT_EQ(ZqCalc_GetIndexByName("macd"), ZqCalc_GetIndexByName("MACD"));
  EXPECT_EQ(ZqCalc_GetIndexByNo(0), nullptr);
  EXPECT_EQ(ZqCalc_GetIndexByNo(12), nullptr);
  // The start of a name is not enough for a match.
  EXPECT_EQ(ZqCalc_GetIndexByName("MAC"), nullptr);
}

}  // namespace
}  // namespace vexa
