// Which trades the price profile counts, and how the user's entries become that.
#pragma once

#include <QStringList>

#include "marketdata/history/loaded_stock.h"

namespace vexa {

struct PriceVolumeRange {
  enum class Time { kAll = 0, kLatest = 1, kBetween = 2 };

  static PriceVolumeRange LoadDefault();
  // A failure opens a message box.
  void SaveAsDefault() const;

  bool operator==(const PriceVolumeRange&) const = default;

  int least_lots = 0;
  Time time = Time::kAll;
  // For kLatest, `first` is a number of minutes. For kBetween both are minutes of the trading day,
  // which count on past 1440, and both count whole.
  int first = 0;
  int last = 0;
};

inline constexpr int kMostFilterLots = 32767;

// An instrument's hours, in minutes of the trading day.
struct TradingHours {
  static TradingHours Of(const LoadedStock& stock);

  bool HasNight() const { return market_close >= kMinutesPerDay; }
  // Of a calendar time. What follows the evening comes after it, even over a weekend.
  int SecondOf(PackedTickTime time) const;

  // `entered` has clock times. The faults are in the user's words.
  QStringList FaultsOf(const PriceVolumeRange& entered) const;
  PriceVolumeRange OnTradingDay(PriceVolumeRange entered) const;

  int market_open = 0;
  int market_close = 0;
  int first_open = 0;
  int last_close = 0;
  int total_minutes = 0;
};

}  // namespace vexa
