/*
 * Reads the look of new lines and the level percentages from the settings, with fallbacks and
 * limits applied.
 */
#include "drawing/model/line_defaults.h"

#include "core/settings/theme.h"
#include "core/text.h"

namespace vexa {

Color NewLineColor() {
  constexpr int kHexadecimal = 16;
  bool chosen = false;
  const uint stored = kNewLineColor.Get().ToQString().toUInt(&chosen, kHexadecimal);
  if (chosen) return ToColor(stored);
  // Reached when the setting does not parse as a base 16 number.
  return ThemeColors[ThemeColor::kDrawnLineMask] ^ ThemeColors[ThemeColor::kBackground];
}

// The byte is taken as signed: 257 becomes 1, and 255 becomes -1.
int NewLineStyle() { return static_cast<int8_t>(kNewLineStyle.Get()); }

std::vector<double> GetRatioList(DrawingKind kind) {
  if (kind != DrawingKind::kGoldenSection && kind != DrawingKind::kPercentLevels) return {};
  std::vector<double> ratios =
      ParseDoubleList((kind == DrawingKind::kGoldenSection ? kGoldRatios : kPercentRatios).Get());
  // Only ever shortens: without the min, a shorter list would be padded with zero levels.
  ratios.resize(std::min(ratios.size(), kMaxLineLevels));
  return ratios;
}

}  // namespace vexa
