/*
 * Checks the way of MACD's settings into Formula.ini and back, and what is made of unusable
 * entries.
 */
#include "formula/formula_settings.h"

#include <gtest/gtest.h>

#include "core/process_values.h"
#include "support/core/core_home.h"

namespace vexa {
namespace {

class FormulaSettingsFile : public testing::Test {
 protected:
  FormulaSettingsFile() { ZqCalc_Init(); }

  static const Formula& Macd() { return *FormulaByNumber(ZqCalc_GetIndexNo("MACD")); }

  CoreHome home_;
  Path file_ = UserFolder() + "Formula.ini";
};

TEST_F(FormulaSettingsFile, HoldsOnlyWhatDiffersAndOutlivesARestart) {
  FormulaSettings settings = SettingsOf(Macd());
  // These are MACD's initial values, so the week leaves no line in the file.
  settings.SetParameters(ChartCycle::kWeek, {12, 26, 9});
  settings.SetParameters(ChartCycle::kDay, {6, 13, 5});
  settings.colors[1] = Color::kBlack;
  ASSERT_TRUE(SaveFormulaSettings(Macd(), settings));
  EXPECT_EQ(ReadText(file_), "[MACD]\r\nPeriod8=6,13,5\r\nColor1=0\r\n");
  ZqCalc_Init();
  EXPECT_EQ(SettingsOf(Macd()), settings);
}

TEST_F(FormulaSettingsFile, ABadValueGivesTheDefault) {
  WriteText(file_,
            "[MACD]\nDefaults=0, 30 ,1001,7\nPeriod8=5x,,4294967297\nPeriod9=3\n"
            "Color0=-1\nColor1=red\nColor2=255\n");
  const FormulaSettings& settings = SettingsOf(Macd());
  // 0 and 1001 are out of range and fall back to 12 and 9; the fourth value has no parameter to go
  // to.
  EXPECT_EQ(settings.defaults, (ParameterValues{12, 30, 9}));
  // 4294967297 is 2^32 + 1 and would pass for 1 if it were cut to 32 bits.
  EXPECT_EQ(settings.ParametersIn(ChartCycle::kDay), settings.defaults);
  // Missing values come from the file's own defaults, hence 30 and not 26.
  EXPECT_EQ(settings.ParametersIn(ChartCycle::kWeek), (ParameterValues{3, 30, 9}));
  EXPECT_EQ(settings.colors, FormulaSettings::InitialFor(Macd()).colors);
}

}  // namespace
}  // namespace vexa
