// Which positions of the time axis a K-line chart shows, and where. A position is an index into
// the axis; an offset counts pixels from the plot's left edge.
#pragma once

#include <algorithm>
#include <optional>

namespace vexa {

class KLineViewport {
 public:
  static constexpr int kMaxZoomLevel = 28;

  explicit KLineViewport(int zoom_level) { SetZoomLevel(zoom_level); }

  void SetWidth(int width);
  // A scrolled chart keeps its position for as long as the axis has it.
  void SetPositionCount(int count);

  int zoom_level() const { return zoom_level_; }
  // Clamped to the levels that there are.
  void SetZoomLevel(int level);
  // Below one pixel, several bars share a column.
  double BarWidth() const;
  double BarGap() const;
  double Pitch() const { return BarWidth() + BarGap(); }

  // How many positions the plot has room for, and how many it shows while it follows the newest.
  int SlotCount() const;
  int FittingCount() const;
  // A wider plot fills up with older positions, and a scrolled one gets its place back afterwards.
  int FirstVisibleBar() const {
    const int latest = FirstWhileFollowing();
    return std::min(first_bar_.value_or(latest), latest);
  }
  int VisibleBarCount() const;
  int LastVisibleBar() const { return FirstVisibleBar() + VisibleBarCount() - 1; }

  // It may lie beyond the axis.
  int PositionAt(int offset) const;
  int CentreOf(int position) const;
  int LeftOf(int position) const;

  bool following() const { return !first_bar_; }
  // Where it was scrolled to.
  std::optional<int> pinned_bar() const { return first_bar_; }
  void FollowNewest() { first_bar_.reset(); }
  // Stays there even if the newest bar shows.
  void PinAt(int first);
  // Follows the newest bar again once that would show as much.
  void ScrollTo(int first);
  // As far as it must for the position to show.
  void Reveal(int position);
  // The widest bars with which `count` positions from `first` on fit the plot.
  void ZoomTo(int first, int count);

 private:
  int FirstWhileFollowing() const;

  int zoom_level_ = 0;
  int width_ = 0;
  int count_ = 0;
  std::optional<int> first_bar_;
};

}  // namespace vexa
