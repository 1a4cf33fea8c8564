// What the painters draw with. The image and the hit test both take the same figures, so a click
// finds exactly what is seen.
#pragma once

#include <span>

#include <QPointF>

#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"

namespace vexa {

class FigureSink {
 public:
  virtual ~FigureSink() = default;

  virtual void Fill(const Rect& rect, Color color) = 0;
  // A frame along the outermost pixels of the rectangle.
  virtual void Outline(const Rect& rect, Color color) = 0;
  // Whole coordinates are the middles of pixels. A single point makes a dot.
  virtual void Curve(std::span<const QPointF> points, Color color) = 0;
};

}  // namespace vexa
