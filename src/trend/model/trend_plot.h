// What the intraday chart shows, minutes and ticks alike, before it is given a place on the screen.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include <QString>

#include "marketdata/market/stk_ptr.h"

namespace vexa {

// A minute or a trade. Prices are in units of the divisor, and 0 is "none".
struct TrendPoint {
  bool operator==(const TrendPoint&) const = default;

  int32_t price = 0;
  uint32_t open_interest = 0;
  double average = 0;
  // Its own, in lots.
  double volume = 0;
};

// Points in neighbouring slots, which a line joins. All have a price.
struct TrendRun {
  int end() const { return first + static_cast<int>(points.size()); }
  bool Holds(int slot) const { return first <= slot && slot < end(); }

  int first = 0;
  std::vector<TrendPoint> points;
  // What changes are measured against on its own day, if that is another than the plot's first.
  int32_t reference = 0;
};

// Another instrument over the chart.
struct OverlayRun {
  // Its price as a multiple of its reference; 0 without either.
  double Ratio(const TrendPoint& point) const {
    return reference != 0 ? static_cast<double>(point.price) / reference : 0;
  }

  STKPTR stock;
  int32_t reference = 0;
  TrendRun run;
};

// An upright line with its label. Where labels crowd, the kinds give way from the last.
struct TimeMark {
  enum class Kind { kDay, kEdge, kJoin, kGrid };

  int slot = 0;
  Kind kind = Kind::kGrid;
  QString label;
};

struct TrendPlot {
  bool empty() const { return runs.empty(); }
  // Null where there is none.
  const TrendPoint* At(int slot) const;
  int32_t ReferenceAt(int slot) const;
  // These pass over empty slots, and need a plot that is not empty.
  int LastSlot() const { return runs.back().end() - 1; }
  int NearestSlot(int slot) const;
  int SlotBeside(int slot, int step) const;

  STKPTR stock;
  // 分时图, 闪电图 or the recalled dates.
  QString caption;
  // Pixels from one slot to the next.
  double pitch = 1;
  // What the axis measures changes against; 0 when it is not known.
  int32_t reference = 0;
  // From left to right. None is empty.
  std::vector<TrendRun> runs;
  std::vector<OverlayRun> overlays;
  std::vector<TimeMark> marks;
  std::function<QString(int slot)> time_text;
};

}  // namespace vexa
