/*
 * Checks how a theme's colours and fonts are put together from the program's and the user's
 * clrfont.ini, how a price gets its colour, and whether the shipped themes can be read.
 * ThemeColors and ThemeFonts are shared tables, filled by LoadThemeSettings or SelectTheme, so
 * each test that reads them makes a home first. The legibility test turns colours into contrast
 * ratios and holds them against a minimum for each group.
 */
#include "core/settings/theme.h"

#include <gmock/gmock.h>

#include <cmath>

#include "core/no_value.h"
#include "core/process_values.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "support/core/core_home.h"

namespace vexa {
namespace {

using enum ThemeColor;

TEST(Theme, StartsWithTheLastOneAndTheUsersChanges) {
  const CoreHome home;
  // Only the sections of theme 2 may have an effect. FONT01 cannot be parsed and the size in
  // FONT02 is negative, so defaults must step in for the whole entry or just for the size.
  WriteText("..\\cfg\\clrfont.ini",
            "[Color0]\nCOLOR01=1\n[Color2]\nCOLOR05=255\nCOLOR72=7\n"
            "[Font2]\nFONT01=x\nFONT02=0,-5,方正兰亭超细黑简体\nFONT03=1,14,Arial Black\n");
  // The user's value replaces the 7 from the program's file. The lowest byte of a colour is red,
  // so 16711680, or 0xFF0000, is blue and 255 is red.
  WriteText(UserFolder() / "clrfont.ini", "[Color2]\nCOLOR72=16711680\n");
  WriteText(UserFolder() / "Setting.ini", "[Parameter]\nLastTheme=2\n");
  LoadThemeSettings();

  EXPECT_EQ(CurrentTheme(), 2);
  // A colour that neither file sets stays black.
  EXPECT_EQ(ThemeColors[kBackground], Color::kBlack);
  EXPECT_EQ(ThemeColors[kLine2], Color::kRed);
  EXPECT_EQ(ThemeColors[kOrderPanelVolume], Color::kBlue);
  EXPECT_EQ(ThemeFonts[ThemeFont::kBoardName], (FontEntry{0, 12, "宋体"}));
  EXPECT_EQ(ThemeFonts[ThemeFont::kNews], (FontEntry{0, 12, "方正兰亭超细黑"}));
  EXPECT_EQ(ThemeFonts[ThemeFont::kPanelTitle], (FontEntry{1, 14, "Arial"}));
  EXPECT_EQ(ThemeFonts[ThemeFont::kPanelLabel], (FontEntry{0, 12, "宋体"}));
}

TEST(Theme, ColoursAPriceAgainstItsReference) {
  EXPECT_EQ(PriceColorIndex(1210, 1200), kRising);
  EXPECT_EQ(PriceColorIndex(1190, 1200), kFalling);
  EXPECT_EQ(PriceColorIndex(1200, 1200), kLevel);
  // A price of 0 counts as no price and not as a fall from 1200. A negative price is a real one,
  // and without a reference it falls as it would against 0.
  EXPECT_EQ(PriceColorIndex(0, 1200), kLevel);
  EXPECT_EQ(PriceColorIndex(kNoValue, 1200), kLevel);
  EXPECT_EQ(PriceColorIndex(-5, kNoValue), kFalling);
}

// The relative luminance and the contrast ratio of the accessibility guidelines.
double Luminance(Color color) {
  // A plain power of 2.2 stands in for the exact sRGB curve, which has a short linear part near
  // black.
  const auto linear = [](int channel) { return std::pow(channel / 255.0, 2.2); };
  return 0.2126 * linear(Red(color)) + 0.7152 * linear(Green(color)) + 0.0722 * linear(Blue(color));
}

double Contrast(Color a, Color b) {
  const double ratio = (Luminance(a) + 0.05) / (Luminance(b) + 0.05);
  // Taking the larger of the ratio and its inverse makes the order of the two colours irrelevant.
  // The result runs from 1 for equal colours to 21 for black on white.
  return std::max(ratio, 1 / ratio);
}

class ShippedTheme : public testing::TestWithParam<int> {
 protected:
  // The home is a member, so it is complete before this body runs, and SelectTheme finds the
  // shipped files.
  ShippedTheme() { SelectTheme(GetParam()); }

  CoreHome home_{CoreHome::Content::kShipped};
};

INSTANTIATE_TEST_SUITE_P(DarkAndLight, ShippedTheme, testing::Values(0, 1));

TEST_P(ShippedTheme, SetsEveryEntryAndRisesInRed) {
  const auto file = LoadProfile("..\\cfg\\clrfont.ini");
  EXPECT_EQ(file->Entries(FormatGbk("Font%d", GetParam())).size(), kThemeFontCount);
  // Black is what an unset colour looks like, so no shipped colour may be black, or a forgotten
  // entry could not be told apart.
  EXPECT_THAT(ThemeColors.entries, testing::Not(testing::Contains(Color::kBlack)));
  EXPECT_EQ(ThemeFonts[ThemeFont::kPanelTitle].face, "宋体");
  for (ThemeColor up : {kRising, kCandleUp, kRisingFlash}) {
    EXPECT_GT(Red(ThemeColors[up]), Green(ThemeColors[up]));
  }
  for (ThemeColor down : {kFalling, kCandleDown, kFallingFlash}) {
    EXPECT_GT(Green(ThemeColors[down]), Red(ThemeColors[down]));
  }
}

TEST_P(ShippedTheme, TextIsLegibleOnEveryGroundThatItMeets) {
  const struct {
    std::vector<ThemeColor> texts, grounds;
    double least;
  } cases[] = {
      {{kRising, kLevel, kFalling, kRisingFlash, kLevelFlash, kFallingFlash, kInstrumentName,
        kTableDimText, kVolume, kVolumeFlash, kAmount, kLastVolume},
       {kTableBackground, kEvenRowBackground, kSelectedRowBackground, kInTheMoney, kAtTheMoney,
        kOutOfTheMoney, kBoardBackground},
       4},
      {{kHeaderText, kSortedHeaderText}, {kHeaderBackground, kOptionHeaderBackground}, 4.5},
      {{kLabel, kFigure, kAxisText, kChartText, kInstrumentTitle}, {kBackground}, 4.5},
      {{kLine1, kLine2, kLine3, kLine4, kLine5, kLine6, kLine7, kLine8}, {kBackground}, 3},
      {{kNewsText, kNewsListText, kNewsKindAccent}, {kNewsBackground, kNewsKindBase}, 4.5},
      {{kFlashText}, {kFlashBackground, kRising, kFalling}, 2.8},
  };
  // Each text of a row is measured on each ground of that row, so a colour added to either list
  // multiplies the pairs it has to satisfy.
  for (const auto& [texts, grounds, least] : cases) {
    for (ThemeColor text : texts) {
      for (ThemeColor ground : grounds) {
        EXPECT_GE(Contrast(ThemeColors[text], ThemeColors[ground]), least)
            << "COLOR" << static_cast<int>(text) + 1 << " on " << static_cast<int>(ground) + 1;
      }
    }
  }
  for (ThemeColor mask : {kCrossHairMask, kDrawnLineMask}) {
    // These masks are combined with the ground by XOR, so the result has to stand out and not the
    // mask. On black the result is the mask itself; on white it is the mask's complement.
    EXPECT_GE(Contrast(ThemeColors[mask] ^ ThemeColors[kBackground], ThemeColors[kBackground]), 3);
  }
}

}  // namespace
}  // namespace vexa
