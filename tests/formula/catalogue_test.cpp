/*
 * Checks that a formula is found alike by number and by name, and that menus and neighbour steps
 * give the formulas in the expected order. Each test calls ZqCalc_Init first, which fills the
 * catalogue that the lookups read.
 */
#include "formula/catalogue.h"

#include <gtest/gtest.h>

#include "formula/formula.h"

namespace vexa {
namespace {

TEST(FormulaCatalogue, NumbersAndNamesLeadToTheSameFormula) {
  ZqCalc_Init();
  // A second call must not append the formulas again, or the count would be 22.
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
  EXPECT_EQ(ZqCalc_GetIndexByName("MAC"), nullptr);
}

TEST(FormulaCatalogue, MenusListEachVisibleFormulaOnceAndStepsStopAtTheEnds) {
  ZqCalc_Init();
  QStringList menu;
  for (int group = 0; group < ZqCalc_GetGroupCount(); ++group) {
    menu << ZqCalc_GetGroupName(group);
    for (const Formula* formula : ListedFormulasOf(ZqCalc_GetGroupID(group))) {
      menu << formula->name.ToQString();
    }
  }
  EXPECT_EQ(menu.join(u' '), "主图 K BAR TWR OX 趋向 MA MACD DMA 摆动 RSI 量能 VOL AMOUNT");

  const auto steps = [](GbkView start, int direction) {
    QStringList names;
    // The start itself is not listed: from K the first step up already lands on VOL. The loop ends
    // at the null that follows the last neighbour.
    for (const Formula* formula = FormulaByNumber(ZqCalc_GetIndexNo(start));
         (formula = NeighbouringSubFormula(formula->number, direction));) {
      names << formula->name.ToQString();
    }
    return names.join(u' ');
  };
  EXPECT_EQ(steps("K", +1), "VOL AMOUNT MACD RSI DMA");
  EXPECT_EQ(steps("MACD", -1), "AMOUNT VOL");
}

}  // namespace
}  // namespace vexa
