// Placing a new line anchor by anchor, or moving a finished one. It works on a copy, and in times
// and prices, so the chart may scroll meanwhile and a gesture that is dropped leaves no trace.
#pragma once

#include "drawing/model/line_shape.h"

namespace vexa {

struct LinePointer {
  QPoint point;
  // Anchors go to a high or a low nearby.
  bool snap = false;
};

class LineGesture {
 public:
  enum class Outcome { kRefused, kContinues, kDone };

  // `blank` has no anchors yet.
  explicit LineGesture(TLine blank) : line_(std::move(blank)) {}
  // `hit` is what the hit test answered at `point`.
  LineGesture(const TLine& line, int hit, QPoint point);

  const TLine& line() const { return line_; }
  // The line as it was picked up; nothing for a new one.
  const std::optional<TLine>& original() const { return original_; }
  bool placing() const { return !original_; }
  bool moves_whole() const { return moves_whole_; }
  // The pointer has left the spot where it has picked the line up.
  bool dragged() const { return dragged_; }
  // False for a new line until its first anchor is accepted.
  bool begun() const { return original_ || current_ > 0; }

  // The context is that of the line's pane, and not empty.
  void TrackMouse(const CLineContext& context, LinePointer pointer);
  // A click that is not `lenient` is a button's release, which may have slipped from its press.
  Outcome Click(const CLineContext& context, LinePointer pointer, bool lenient);

 private:
  void MoveBy(const CLineContext& context, QPoint offset);
  LineAnchor MapCandidate(const CLineContext& context, LinePointer pointer, bool aimed) const;
  bool CheckNewAnchor(const CLineContext& context, bool lenient) const;
  Outcome PlaceAnchor(const CLineContext& context, LinePointer pointer, bool lenient);

  TLine line_;
  std::optional<TLine> original_;
  // The anchor that follows the pointer.
  size_t current_ = 0;
  bool moves_whole_ = false;
  bool dragged_ = false;
  QPoint drag_origin_;
};

}  // namespace vexa
