// The pen of drawn lines and of order lines. Its gaps grow with its width, so that a wide dotted
// line still looks dotted.
#pragma once

#include <QPolygonF>

#include "platform/gui/paint/canvas.h"

namespace vexa {

class LinePen {
 public:
  explicit LinePen(const Pen& pen) : pen_(pen) {}

  void Draw(Canvas& canvas, QPoint from, QPoint to) const { Draw(canvas, QPolygonF{from, to}); }
  // In one piece, so that dashes run on round the corners.
  void Draw(Canvas& canvas, const QPolygonF& points) const;

  // Dashes and gaps in turn, in pixels; empty for a solid pen.
  QList<qreal> Dashes() const;

 private:
  QPen ToQPen() const;

  Pen pen_;
};

// Styles 1 to 4 are dash, dot, dash-dot and dash-dot-dot; any other is solid.
LinePen CreateLinePen(int style, int width, Color color);

}  // namespace vexa
