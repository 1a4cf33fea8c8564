// Where the user points on a K-line chart, and what they are dragging there.
#pragma once

#include <variant>

#include "chart/kline/model/kline_model.h"

namespace vexa {

struct DividerDrag {
  int divider = 0;
  int y = 0;
};

// Along the dates, to scroll.
struct AxisDrag {
  double anchor_x = 0;
};

// The rubber band of a zone.
struct ZoneDrag {
  Rect bounds;
  QPoint start;
  QPoint corner;
};

struct KLineCursor {
  template <typename Drag>
  const Drag* Dragging() const {
    return std::get_if<Drag>(&drag);
  }
  // The keys stand aside meanwhile.
  bool IsBusy() const { return Dragging<DividerDrag>() || Dragging<AxisDrag>(); }

  // The position of the time axis at the point, if that lies on the plots and there is one.
  std::optional<int> PointedPosition(const KLineModel& model) const {
    if (!point || !model.layout().Plots().Contains(*point)) return std::nullopt;
    const bool aimed = aimed_position && model.XOf(*aimed_position) == point->x();
    const int position = aimed ? *aimed_position : model.PositionAt(point->x());
    return position < model.data().position_count() ? std::optional(position) : std::nullopt;
  }
  std::optional<int> CursorBar(const KLineModel& model) const {
    return cross_hair ? PointedPosition(model) : std::nullopt;
  }

  // The data window shows with it.
  bool cross_hair = false;
  // Nothing while the pointer is elsewhere.
  std::optional<QPoint> point;
  // The one that the keys have put the point on, which may share its pixel with others.
  std::optional<int> aimed_position;
  std::variant<std::monostate, DividerDrag, AxisDrag, ZoneDrag> drag;
};

}  // namespace vexa
