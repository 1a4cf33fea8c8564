// The images of a skin's toolbar.bmp, from left to right.
#pragma once

namespace vexa {

enum class ToolImage {
  kBack,
  kTrend,
  kKLine,
  kHome,
  kNews,
  kBackgroundInfo,
  kRefresh,
  kZoomIn,
  kZoomOut,
  kTheme,
  kPageCycle,
  kDrawLines,
  kAlarm,
  kMessage,
  kTrade,
  kOptionFilter,
  kSeparator,
  kReport,
  // One for each chart period, in the order of their numbers.
  kTick,
  kMinute1,
  kMinute3,
  kAnyMinutes,
  kMinute5,
  kMinute15,
  kMinute30,
  kMinute60,
  kDay,
  kWeek,
  kMonth,
  kQuarter,
  kAnyDays,
  kMinute120,
  kMinute240,
};

constexpr ToolImage PeriodImage(int period) {
  return static_cast<ToolImage>(static_cast<int>(ToolImage::kTick) + period);
}

}  // namespace vexa
