// A colour in the form that settings and stored records hold: 0x00BBGGRR.
#pragma once

#include <algorithm>
#include <cstdint>

namespace vexa {

enum class Color : std::uint32_t {
  kBlack = 0x000000,
  kWhite = 0xFFFFFF,
  kGray = 0x808080,
  kSilver = 0xC0C0C0,
  kRed = 0x0000FF,
  kGreen = 0x008000,
  kLime = 0x00FF00,
  kBlue = 0xFF0000,
  kTeal = 0x808000,
  kYellow = 0x00FFFF,

  // The roles of a desktop scheme. They are fixed, so the terminal looks the same everywhere.
  kButtonFace = 0xF0F0F0,
  kButtonShadow = 0xA0A0A0,
  kButtonText = kBlack,
  kWindow = kWhite,
  kWindowText = kBlack,
  kGrayText = 0x8D8D8D,
  kHighlight = 0xC56A31,
  kHighlightText = kWhite,
  kDesktop = 0x984E00,
};

constexpr Color Rgb(int red, int green, int blue) {
  return static_cast<Color>((red & 0xFF) | (green & 0xFF) << 8 | (blue & 0xFF) << 16);
}

// The colour that a number from a setting or a file stands for.
constexpr Color ToColor(std::int64_t stored) { return static_cast<Color>(stored & 0xFFFFFF); }
constexpr int ToInt(Color color) { return static_cast<int>(color); }

constexpr int Red(Color color) { return ToInt(color) & 0xFF; }
constexpr int Green(Color color) { return ToInt(color) >> 8 & 0xFF; }
constexpr int Blue(Color color) { return ToInt(color) >> 16 & 0xFF; }

constexpr Color operator^(Color a, Color b) { return ToColor(ToInt(a) ^ ToInt(b)); }

// Step `step` of a gradient that reaches `to` at `last_step`. One without length is `from`.
constexpr Color GradientStep(Color from, Color to, int step, int last_step) {
  if (last_step <= 0) return from;
  const auto mix = [&](int a, int b) { return a - (a - b) * step / last_step; };
  return Rgb(mix(Red(from), Red(to)), mix(Green(from), Green(to)), mix(Blue(from), Blue(to)));
}

constexpr Color Lighten(Color color, int percent) {
  return GradientStep(color, Color::kWhite, std::clamp(percent, 0, 100), 100);
}

}  // namespace vexa
