// The settings of drawn lines: the look of a new one, and the levels of the two level sets.
#pragma once

#include <vector>

#include "core/settings/int_setting.h"
#include "core/settings/text_setting.h"
#include "drawing/model/line_kinds.h"
#include "platform/os/color.h"

namespace vexa {

inline constexpr GbkView kDrawLineSection = "User Draw Line";

inline constexpr IntSetting kNewLineWidth{ConfigFile::kDefUi, kDrawLineSection, "Width", 1};
inline constexpr IntSetting kNewLineStyle{ConfigFile::kDefUi, kDrawLineSection, "Style", 0};
inline constexpr TextSetting kNewLineColor{ConfigFile::kDefUi, kDrawLineSection, "Color"};
inline constexpr TextSetting kGoldRatios{
    ConfigFile::kDefUi, kDrawLineSection, "Gold Ratio",
    "0,23.6,38.2,50,61.8,80.9,100,138.2,161.8,200,238.2,261.8"};
inline constexpr TextSetting kPercentRatios{ConfigFile::kDefUi, kDrawLineSection, "Percent Ratio",
                                            "0,12.5,25,33.33,50,62.5,66.67,75,87.5,100"};

inline constexpr size_t kMaxLineLevels = 12;

// The user's choice, or else the theme's.
Color NewLineColor();
// Only the low byte of the setting counts.
int NewLineStyle();

// In percent; empty for a kind without levels.
std::vector<double> GetRatioList(DrawingKind kind);

}  // namespace vexa
