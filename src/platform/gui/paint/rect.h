// A rectangle by its edges. Unlike QRect's, `right` and `bottom` lie just outside it, so that
// neighbours share an edge value and a width is a plain difference.
#pragma once

#include <QPoint>
#include <QRect>
#include <QSize>

namespace vexa {

struct Rect {
  constexpr Rect() = default;
  constexpr Rect(int l, int t, int r, int b) : left(l), top(t), right(r), bottom(b) {}
  constexpr Rect(QPoint corner, QSize size)
      : Rect(corner.x(), corner.y(), corner.x() + size.width(), corner.y() + size.height()) {}
  // NOLINTBEGIN(google-explicit-constructor): both types name the same pixels.
  constexpr Rect(const QRect& rect) : Rect(rect.topLeft(), rect.size()) {}
  constexpr operator QRect() const { return {left, top, Width(), Height()}; }
  // NOLINTEND(google-explicit-constructor)

  constexpr int Width() const { return right - left; }
  constexpr int Height() const { return bottom - top; }
  constexpr QSize Size() const { return {Width(), Height()}; }
  constexpr QPoint TopLeft() const { return {left, top}; }
  constexpr QPoint Center() const { return {(left + right) / 2, (top + bottom) / 2}; }
  constexpr bool IsEmpty() const { return right <= left || bottom <= top; }

  constexpr bool Contains(QPoint point) const {
    return point.x() >= left && point.x() < right && point.y() >= top && point.y() < bottom;
  }
  constexpr bool Intersects(const Rect& other) const {
    return left < other.right && other.left < right && top < other.bottom && other.top < bottom;
  }

  constexpr Rect Adjusted(int dl, int dt, int dr, int db) const {
    return {left + dl, top + dt, right + dr, bottom + db};
  }
  constexpr Rect Inset(int dx, int dy) const { return Adjusted(dx, dy, -dx, -dy); }
  constexpr Rect Inset(int by) const { return Inset(by, by); }
  constexpr Rect Moved(int dx, int dy) const { return Adjusted(dx, dy, dx, dy); }

  friend constexpr bool operator==(const Rect&, const Rect&) = default;

  int left = 0;
  int top = 0;
  int right = 0;
  int bottom = 0;
};

}  // namespace vexa
