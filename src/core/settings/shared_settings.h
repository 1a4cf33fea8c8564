// The settings that several modules use. One that a single file uses is declared there.
#pragma once

#include "core/settings/int_setting.h"
#include "core/settings/text_setting.h"

namespace vexa::setting {

inline constexpr IntSetting kLastTheme{ConfigFile::kSetting, "Parameter", "LastTheme", 0};
inline constexpr IntSetting kShortNames{ConfigFile::kSetting, "Parameter", "ShowShortStockName", 0};
inline constexpr IntSetting kAntiBlocked{ConfigFile::kSetting, "Parameter", "AntiBlocked", 0};
inline constexpr IntSetting kUpdateCodes{ConfigFile::kSetting, "Parameter", "DownEach", 1};
inline constexpr IntSetting kTodayMinutesOnly{ConfigFile::kDefUi, "UI", "TodayMinOnly", 0};

// Market codes.
inline constexpr TextSetting kFinancialFuturesMarkets{ConfigFile::kSetting, "MarketCollect", "ZJS",
                                                      "2300,2390,21004"};
// The identities of the server's blocks that are offered by themselves, not within their group.
inline constexpr TextSetting kShownAsNormalBlocks{
    ConfigFile::kSetting, "Parameter", "ShowAsNormalBlock", "Special_1000,Special_14000"};

}  // namespace vexa::setting
