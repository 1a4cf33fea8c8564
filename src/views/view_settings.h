// The display settings that the settings dialog writes and the views read.
#pragma once

#include "core/settings/cycle_order.h"
#include "core/settings/int_setting.h"
#include "core/settings/text_setting.h"
#include "platform/os/msg.h"

namespace vexa {

namespace view_setting {
inline constexpr IntSetting kProperties{ConfigFile::kDefUi, "UI", "Property", 0};

inline constexpr IntSetting kSelectedRowLook{ConfigFile::kDefUi, "UI", "SelectedRowParam", 1};
// By how many pixels the best bid and ask are larger: in a table's selected row, beside a chart.
inline constexpr IntSetting kSelectedRowZoom{ConfigFile::kDefUi, "UI", "BSZoom2", 0};
inline constexpr IntSetting kPanelZoom{ConfigFile::kDefUi, "UI", "BSZoom1", 6};

inline constexpr IntSetting kDefaultCycle{ConfigFile::kDefUi, "UI", "DefCycle",
                                          static_cast<int>(ChartCycle::kDay)};
// The formulas of a new K-line chart: its main one with the overlays, and those of its sub-charts.
inline constexpr TextSetting kMainFormulas{ConfigFile::kDefUi, "UI", "MainGraph", "K,MA"};
inline constexpr TextSetting kSubFormulas{ConfigFile::kDefUi, "UI", "SubGraph", "VOL,MACD"};
inline constexpr IntSetting kDaySplitter{ConfigFile::kDefUi, "UI", "ShowSplitter", 1};
inline constexpr IntSetting kHollowCandles{ConfigFile::kChart, "Parameter", "KLineMode", 1};
inline constexpr IntSetting kSmoothLines{ConfigFile::kChart, "Parameter", "AntiAlias", 1};
// Both count from 0, the narrowest.
inline constexpr IntSetting kKLineZoom{ConfigFile::kChart, "Parameter", "ZoomLevel", 16};
inline constexpr IntSetting kTickZoom{ConfigFile::kChart, "Parameter", "TickZoomLevel", 3};
}  // namespace view_setting

// The bits of kProperties, which a view holds as its property flags. Each is named for its 1.
// Two only repeat a setting of their own, for others who read the stored word.
inline constexpr uint32_t kTicksUpwardProperty = 0x1;
inline constexpr uint32_t kPanelAtLeftProperty = 0x4;
inline constexpr uint32_t kTrendNotCentredProperty = 0x8;
inline constexpr uint32_t kTodayMinutesOnlyCopy = 0x10;
inline constexpr uint32_t kNoAxisProperty = 0x20;
inline constexpr uint32_t kAxisAtRightProperty = 0x40;
// Paging by variety makes the wheel page too.
inline constexpr uint32_t kWheelTurnsPageProperty = 0x80;
inline constexpr uint32_t kPageByVarietyProperty = 0x100;
inline constexpr uint32_t kEnterDoesNotCycleProperty = 0x200;
inline constexpr uint32_t kNoTickAverageProperty = 0x400;
inline constexpr uint32_t kTintedVolumeProperty = 0x1000;
inline constexpr uint32_t kInterestNotRaisedProperty = 0x2000;
inline constexpr uint32_t kNoTradeLinesProperty = 0x4000;
inline constexpr uint32_t kDaySplitterCopy = 0x10000;
inline constexpr uint32_t kNoTenLevelsProperty = 0x20000;

// The settings that a chart follows without the theme being loaded again.
enum class ChartSetting { kHollowCandles, kKLineZoom, kSmoothLines, kTickZoom, kPanelZoom };

// To the frame, which tells every view.
struct ChartSettingChanged {
  static constexpr Msg kId = Msg::kStyleChanged;
  ChartSetting setting;
};

}  // namespace vexa
