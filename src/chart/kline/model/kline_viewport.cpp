/*
 * Turns a plot width, a zoom level and a number of positions into the range of bars to show and
 * their pixel offsets. The state is small: an empty first_bar_ means that the chart follows the
 * newest bar, a value means that it is pinned there. The visible range is worked out anew on each
 * request, so a change of width or zoom needs no further update, while a new count may drop the
 * pin. At 1000 pixels and a pitch of 8 there are 125 slots, of which 116 are filled while
 * following; with 300 positions the first one shown is then 184.
 */
#include "chart/kline/model/kline_viewport.h"

#include <iterator>

namespace vexa {
namespace {

// Ordered by rising pitch, which ZoomTo relies on when it walks down from the widest level.
constexpr struct {
  double width;
  double gap;
} kZoomLevels[] = {
    {0.5, 0},         {0.533333333, 0},
    {0.571428571, 0}, {0.61538461, 0},
    {0.666666667, 0}, {0.727272727, 0},
    {0.8, 0},         {0.888888889, 0},
    {1, 0},           {1.142857, 0},
    {1.333333333, 0}, {1.5, 0.1},
    {1.5, 0.5},       {2.166666667, 0.5},
    {2.4, 0.8},       {3, 1},
    {5, 1},           {5.5, 1.5},
    {6, 2},           {7, 2},
    {9, 2},           {11, 2},
    {13, 2},          {15, 2},
    {17, 3},          {19, 3},
    {21, 3},          {23, 3},
    {25, 3},
};
static_assert(std::size(kZoomLevels) == KLineViewport::kMaxZoomLevel + 1);

// The newest bar ends short of the plot's edge, to leave room for those to come.
constexpr double kFilledShare = 0.93;

}  // namespace

void KLineViewport::SetWidth(int width) { width_ = std::max(width, 0); }

void KLineViewport::SetPositionCount(int count) {
  count_ = count;
  // An empty optional compares less than any number, so a following chart passes by here
  // untouched. A pin at 50 is dropped when only 40 positions remain.
  if (first_bar_ >= count) FollowNewest();
}

void KLineViewport::SetZoomLevel(int level) { zoom_level_ = std::clamp(level, 0, kMaxZoomLevel); }

double KLineViewport::BarWidth() const { return kZoomLevels[zoom_level_].width; }

double KLineViewport::BarGap() const { return kZoomLevels[zoom_level_].gap; }

int KLineViewport::SlotCount() const { return static_cast<int>(width_ / Pitch()); }

int KLineViewport::FittingCount() const {
  return static_cast<int>(width_ * kFilledShare / Pitch());
}

int KLineViewport::VisibleBarCount() const {
  return std::min(SlotCount(), count_ - FirstVisibleBar());
}

int KLineViewport::PositionAt(int offset) const {
  return FirstVisibleBar() + static_cast<int>(std::max(offset, 0) / Pitch());
}

int KLineViewport::CentreOf(int position) const {
  // The gap lies to the left of its bar. With a width of 6 and a gap of 2, the fourth visible bar
  // starts at 3 * 8 + 2 = 26 and has its centre at 29.
  return static_cast<int>((position - FirstVisibleBar()) * Pitch() + BarGap() + BarWidth() / 2);
}

int KLineViewport::LeftOf(int position) const {
  return static_cast<int>((position - FirstVisibleBar()) * Pitch() + BarGap());
}

void KLineViewport::PinAt(int first) {
  first_bar_ = std::max(first, 0);
  // Checks the new pin against the count, so that one past the end turns into following.
  SetPositionCount(count_);
}

void KLineViewport::ScrollTo(int first) {
  PinAt(first);
  if (first_bar_ >= FirstWhileFollowing()) FollowNewest();
}

void KLineViewport::Reveal(int position) {
  if (position < FirstVisibleBar()) {
    PinAt(position);
  } else if (position >= FirstVisibleBar() + SlotCount()) {
    // Puts the position into the last slot: with 125 slots, position 130 needs the first bar at 6.
    PinAt(position - SlotCount() + 1);
  }
}

void KLineViewport::ZoomTo(int first, int count) {
  const double room = static_cast<double>(width_) / count;
  // For 100 bars in 1000 pixels there is room for a pitch of 10, so the search stops at 7 + 2 = 9.
  // Level 0 is kept even if the bars do not fit.
  zoom_level_ = kMaxZoomLevel;
  while (zoom_level_ > 0 && Pitch() > room) --zoom_level_;
  ScrollTo(first);
}

int KLineViewport::FirstWhileFollowing() const { return std::max(count_ - FittingCount(), 0); }

}  // namespace vexa
