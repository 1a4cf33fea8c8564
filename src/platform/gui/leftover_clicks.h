// Once a window or a control has come or gone under the pointer, the rest of a double click must
// not press what lies there now. A menu opens under the hand, which may slip or click again: only
// the left button picks there, by a click or a real drag.
#pragma once

#include <chrono>
#include <optional>

#include <QRectF>

class QEvent;
class QMouseEvent;
class QObject;

namespace vexa {

// Made at that change.
class LeftoverClicks {
 public:
  // Call it at the start: a series begins with a press before the change. From then on, none goes
  // through what it has closed.
  static void WatchPresses();
  // Whether what lay at that spot has gone with a press there within the last second. Who presses
  // again may still mean that.
  static bool HaveUncovered(const QMouseEvent& press);

  // What has come there is to be read for that long after the press that has brought it.
  explicit LeftoverClicks(std::chrono::milliseconds time_to_read = {});

  // For an event filter of the application, with all that it sees. True for a press that no widget
  // must get, and for its release. One that the pointer has moved for is meant.
  bool Include(const QObject& receiver, const QEvent& event);

 private:
  struct Press {
    uint64_t made_at;
    QPointF place;
  };
  class PressWatch;

  void FollowPointer(const QEvent& event);

  static std::optional<Press> last_press;
  // The last one that something has gone with.
  static std::optional<Press> uncovering_press;

  // Of the series, while the pointer stays at its place.
  std::optional<Press> last_;
  // When what has come can have been read.
  uint64_t read_at_;
  // Its release is yet to come.
  bool has_taken_press_ = false;
};

}  // namespace vexa
