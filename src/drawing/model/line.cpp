/*
 * Builds new lines from a kind code and the current settings, measures a line's text, and picks
 * the colour to draw with. The stored colour is left alone: contrast is worked out against the
 * background at each call, so a change of theme needs no change to the lines.
 */
#include "drawing/model/line.h"

#include "core/settings/theme.h"
#include "drawing/model/line_defaults.h"
#include "ui/style/luminance.h"

namespace vexa {
namespace {

constexpr int kLeastContrast = 24000;

Color ChartBackground() { return ThemeColors[ThemeColor::kBackground]; }

}  // namespace

QSize TLine::TextExtent() const {
  // Half the font size leaves room for the slant: an italic size of 15 adds 7.
  const int overhang = font.flags & kFontItalic ? std::abs(font.size / 2) : 0;
  return font.ToFont().Extent(text.ToQString()) + QSize(overhang, 0);
}

std::optional<TLine> CreateLine(int code) {
  const DrawingKindInfo* info = FindDrawingKind(code);
  if (!info) return std::nullopt;
  return TLine{.kind = info->kind,
               .color = NewLineColor(),
               .pen_width = kNewLineWidth.Get(),
               .pen_style = NewLineStyle()};
}

Color ContrastToChart() { return IsDark(ChartBackground()) ? Color::kWhite : Color::kBlack; }

Color GetDrawColour(const TLine& line) {
  const bool lost = std::abs(Luminance(line.color) - Luminance(ChartBackground())) < kLeastContrast;
  return lost ? ContrastToChart() : line.color;
}

}  // namespace vexa
