// The days that the minute chart shows, and the instruments over them.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "trend/model/minute_points.h"
#include "trend/model/past_days.h"
#include "trend/model/trend_overlays.h"

namespace vexa {

// So many trading days, up to and including a last one.
struct RecallRange {
  static constexpr int kMaxDays = 10;

  bool operator==(const RecallRange&) const = default;

  int days = 1;
  // Nothing is today, also when the next one begins.
  std::optional<DateTimeFields> last;
};

class CMultiTrend {
 public:
  // Overlays report to `window`, and past days are asked for under `asker`.
  CMultiTrend(Handle window, RequestId asker) : past_(window, asker), overlays_(window) {}

  // Both load what is missing. Call Load again when the market's day has changed.
  void Load(STKPTR stock);
  // A day on which nothing trades stands for the one before, and a future one for today.
  void Recall(RecallRange range);
  // As many days as before any look at a past one. Load follows.
  void EndWithToday() { range_ = {.days = usual_days_}; }
  // Up to today, as the user has chosen it.
  int usual_days() const { return usual_days_; }
  // The single trading day before the last shown one, or after it up to today.
  RecallRange DayBeside(int step) const;

  const RecallRange& range() const { return range_; }
  bool recalled() const { return range_ != RecallRange(); }
  bool ShowsToday() const { return !range_.last; }
  // Whether the market has gone on to another trading day since Load.
  bool IsOutdated() const;

  // Only while today is shown alone; recalling other days ends the overlays.
  [[nodiscard]] OverlayAnswer AddOverlay(STKPTR stock);
  TrendOverlays& overlays() { return overlays_; }
  const TrendOverlays& overlays() const { return overlays_; }
  PastDays& past_days() { return past_; }

  // One for each shown day, oldest first. None without an instrument.
  std::vector<TrendAxis> Axes() const;
  // For an area `width` pixels wide. `today` is what the instrument's trend agent holds.
  TrendPlot Plot(std::span<const TrendRecord> today, int width, AverageRule rule) const;

 private:
  QString Caption() const;

  STKPTR stock_;
  RecallRange range_;
  int usual_days_ = 1;
  DateTimeFields today_;
  // Without the overlays' sessions.
  std::vector<TrendAxis> days_;
  PastDays past_;
  TrendOverlays overlays_;
};

}  // namespace vexa
