#include "drawing/model/line.h"

#include "core/settings/theme.h"
#include "drawing/model/line_defaults.h"
#include "ui/style/luminance.h"

namespace vexa {
namespace {

constexpr int kLightBackground = 128000;
constexpr int kLeastContrast = 24000;

int ChartLuminance() { return Luminance(ThemeColors[ThemeColor::kBackground]); }

}  // namespace

QSize TLine::TextExtent() const {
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

Color ContrastToChart() {
  return ChartLuminance() >= kLightBackground ? Color::kBlack : Color::kWhite;
}

Color GetDrawColour(const TLine& line) {
  const bool lost = std::abs(Luminance(line.color) - ChartLuminance()) < kLeastContrast;
  return lost ? ContrastToChart() : line.color;
}

}  // namespace vexa
