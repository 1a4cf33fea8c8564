// How bright a colour looks.
#pragma once

#include "platform/os/color.h"

namespace vexa {

// A thousand times the level of the gray that looks as bright.
constexpr int Luminance(Color color) {
  constexpr int kRedWeight = 299;
  constexpr int kGreenWeight = 587;
  constexpr int kBlueWeight = 114;
  return Red(color) * kRedWeight + Green(color) * kGreenWeight + Blue(color) * kBlueWeight;
}

constexpr bool IsDark(Color color) { return Luminance(color) <= Luminance(Rgb(127, 127, 127)); }

}  // namespace vexa
