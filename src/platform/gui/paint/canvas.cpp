#include "platform/gui/paint/canvas.h"

#include <algorithm>
#include <cmath>

#include <QImage>
#include <QVarLengthArray>

namespace vexa {
namespace {

constexpr int kSixteenthsPerDegree = 16;
// Qt cuts longer lines to the device first.
constexpr int kLongestFilledDashes = 10000;
constexpr QPointF kPixelCenter(0.5, 0.5);

// Dashes and gaps in pixels, for a thin pen.
QList<qreal> DashesOf(LineStyle style) {
  switch (style) {
    case LineStyle::kDash:
      return {18, 6};
    case LineStyle::kDot:
      return {3, 3};
    case LineStyle::kDashDot:
      return {9, 6, 3, 6};
    case LineStyle::kDashDotDot:
      return {9, 3, 3, 3, 3, 3};
    case LineStyle::kEveryOtherPixel:
      return {1, 1};
    default:
      return {};
  }
}

QPen ToQPen(const Pen& pen) {
  const int width = std::max(pen.width, 1);
  QPen result(ToQColor(pen.color), width, Qt::SolidLine, width > 1 ? Qt::RoundCap : Qt::SquareCap,
              width > 1 ? Qt::RoundJoin : Qt::MiterJoin);
  QList<qreal> dashes = DashesOf(pen.style);
  if (dashes.isEmpty()) return result;
  // Qt counts in pen widths. Dashes and gaps grow by what the pen is wider than a pixel.
  for (qreal& length : dashes) length = (length + width - 1) / width;
  result.setDashPattern(dashes);
  result.setCapStyle(Qt::FlatCap);
  return result;
}

bool IsThinAndSolid(const Pen& pen) { return pen.width <= 1 && pen.style == LineStyle::kSolid; }

// The last pixel that a line sets.
QPoint BeforeEnd(QPoint from, QPoint to) {
  const QPointF run = QPointF(to) - QPointF(from);
  return to - (run / std::max(std::abs(run.x()), std::abs(run.y()))).toPoint();
}

// The pixels of a level or upright line.
Rect Covered(QPoint from, QPoint to) {
  const QPoint last = BeforeEnd(from, to);
  return {std::min(from.x(), last.x()), std::min(from.y(), last.y()),
          std::max(from.x(), last.x()) + 1, std::max(from.y(), last.y()) + 1};
}

// Where an outline runs that stays inside `rect`.
QRectF Outline(const Rect& rect) {
  return {QPointF(rect.TopLeft()), QSizeF(rect.Width() - 1, rect.Height() - 1)};
}

}  // namespace

// Sets the painter up for one stroked figure, with whole coordinates in the middle of a pixel.
class Canvas::Stroke {
 public:
  Stroke(Canvas& canvas, const Pen& pen, std::optional<Color> fill = {})
      : painter_(canvas.painter_), ink_(pen.ink), filled_(fill.has_value()) {
    canvas.UsePen(pen);
    // Thin lines at the device's own scale already land on the pixel right of and below a point.
    centered_ = ink_ == Ink::kSmooth || pen.width > 1 || painter_.deviceTransform().isScaling();
    if (centered_) painter_.translate(kPixelCenter);
    if (ink_ == Ink::kSmooth) painter_.setRenderHint(QPainter::Antialiasing);
    if (ink_ == Ink::kXor) painter_.setCompositionMode(QPainter::RasterOp_SourceXorDestination);
    if (fill) painter_.setBrush(ToQColor(*fill));
  }
  Stroke(const Stroke&) = delete;
  Stroke& operator=(const Stroke&) = delete;
  ~Stroke() {
    if (filled_) painter_.setBrush(Qt::NoBrush);
    if (ink_ == Ink::kXor) painter_.setCompositionMode(QPainter::CompositionMode_SourceOver);
    if (ink_ == Ink::kSmooth) painter_.setRenderHint(QPainter::Antialiasing, false);
    if (centered_) painter_.translate(-kPixelCenter);
  }

 private:
  QPainter& painter_;
  Ink ink_;
  bool filled_;
  bool centered_;
};

Canvas::Clip::Clip(Canvas& canvas, const Rect& rect) : canvas_(canvas) {
  canvas_.painter_.save();
  canvas_.painter_.setClipRect(rect.IsEmpty() ? QRect() : QRect(rect), Qt::IntersectClip);
}

Canvas::Clip::~Clip() { canvas_.painter().restore(); }

Canvas::Canvas(QPaintDevice* device)
    : own_painter_(std::in_place, device), painter_(*own_painter_) {}

Canvas::Canvas(QPainter& painter) : painter_(painter) {
  painter_.save();
  painter_.setRenderHint(QPainter::Antialiasing, false);
  painter_.setBrush(Qt::NoBrush);
}

Canvas::~Canvas() {
  if (!own_painter_) painter_.restore();
}

QPainter& Canvas::painter() {
  pen_.reset();
  return painter_;
}

void Canvas::UsePen(const Pen& pen) {
  if (pen_ == pen) return;
  painter_.setPen(ToQPen(pen));
  pen_ = pen;
}

void Canvas::FillWith(const Rect& rect, const Pen& pen) {
  if (pen.ink != Ink::kXor) return Fill(rect, pen.color);
  painter_.setCompositionMode(QPainter::RasterOp_SourceXorDestination);
  // Qt shares out some hundred rows among threads, whose waking takes longer than a line.
  constexpr int kRowsAtOnce = 40;
  for (int top = rect.top; top < rect.bottom; top += kRowsAtOnce) {
    Fill({rect.left, top, rect.right, std::min(top + kRowsAtOnce, rect.bottom)}, pen.color);
  }
  painter_.setCompositionMode(QPainter::CompositionMode_SourceOver);
}

void Canvas::Pixel(QPoint at, Color color) { Fill({at, QSize(1, 1)}, color); }

void Canvas::Fill(const Rect& rect, Color color) {
  if (!rect.IsEmpty()) painter_.fillRect(QRect(rect), ToQColor(color));
}

void Canvas::Invert(const Rect& rect) { FillWith(rect, Pen::Xor(Color::kWhite)); }

void Canvas::VerticalGradient(const Rect& rect, Color top, Color bottom) {
  for (int y = rect.top; y < rect.bottom; ++y) {
    Fill({rect.left, y, rect.right, y + 1},
         GradientStep(top, bottom, y - rect.top, rect.Height() - 1));
  }
}

void Canvas::HorizontalGradient(const Rect& rect, Color left, Color right) {
  const auto color_at = [&](int x) {
    return GradientStep(left, right, x - rect.left, rect.Width() - 1);
  };
  // Wide gradients change slowly, so they are filled in bands of one colour.
  for (int start = rect.left, end = start; start < rect.right; start = end) {
    const Color color = color_at(start);
    while (end < rect.right && color_at(end) == color) ++end;
    Fill({start, rect.top, end, rect.bottom}, color);
  }
}

void Canvas::Frame(const Rect& rect, const Pen& pen) {
  if (rect.IsEmpty()) return;
  if (rect.Width() == 1 || rect.Height() == 1) return FillWith(rect, pen);
  const Rect edge = rect.Adjusted(0, 0, -1, -1);
  Polyline({edge.TopLeft(),
            {edge.right, edge.top},
            {edge.right, edge.bottom},
            {edge.left, edge.bottom},
            edge.TopLeft()},
           pen);
}

void Canvas::FocusFrame(const Rect& rect) {
  const auto dot = [&](int x, int y) {
    if ((x - rect.left + y - rect.top) % 2 != 0) Invert({x, y, x + 1, y + 1});
  };
  for (int x = rect.left; x < rect.right; ++x) {
    dot(x, rect.top);
    dot(x, rect.bottom - 1);
  }
  for (int y = rect.top + 1; y < rect.bottom - 1; ++y) {
    dot(rect.left, y);
    dot(rect.right - 1, y);
  }
}

void Canvas::Box(const Rect& rect, Color fill, Color border) {
  Fill(rect.Inset(1), fill);
  Frame(rect, border);
}

void Canvas::RoundBox(const Rect& rect, int corner_diameter, Color fill, Color border) {
  const Stroke stroke(*this, Pen::Smooth(border), fill);
  painter_.drawRoundedRect(Outline(rect), corner_diameter / 2.0, corner_diameter / 2.0);
}

void Canvas::Ellipse(const Rect& rect, const Pen& pen, std::optional<Color> fill) {
  const Stroke stroke(*this, pen, fill);
  painter_.drawEllipse(Outline(rect).normalized());
}

void Canvas::Arc(const Rect& rect, double start_degrees, double sweep_degrees, const Pen& pen) {
  const Stroke stroke(*this, pen);
  painter_.drawArc(Outline(rect).normalized(), qRound(start_degrees * kSixteenthsPerDegree),
                   qRound(sweep_degrees * kSixteenthsPerDegree));
}

void Canvas::Line(QPoint from, QPoint to, const Pen& pen) {
  if (from == to) return;
  const bool straight = from.x() == to.x() || from.y() == to.y();
  if (straight && IsThinAndSolid(pen)) return FillWith(Covered(from, to), pen);
  if (straight && pen.width <= 1 && (QPointF(to) - from).manhattanLength() < kLongestFilledDashes) {
    return FillDashes(from, to, pen);
  }
  const Stroke stroke(*this, pen);
  const bool capped = IsThinAndSolid(pen) && pen.ink != Ink::kSmooth;
  painter_.drawLine(from, capped ? BeforeEnd(from, to) : to);
}

// Filled rather than stroked, so that dashes stay on whole pixels at any density.
void Canvas::FillDashes(QPoint from, QPoint to, const Pen& pen) {
  const QPoint step = to - BeforeEnd(from, to);
  const int length = (to - from).manhattanLength();
  const QList<qreal> dashes = DashesOf(pen.style);
  for (int start = 0, index = 0; start < length; ++index) {
    const int run = dashes.isEmpty() ? length : static_cast<int>(dashes[index % dashes.size()]);
    const int end = std::min(start + run, length);
    if (index % 2 == 0) FillWith(Covered(from + step * start, from + step * end), pen);
    start = end;
  }
}

void Canvas::Polyline(std::span<const QPoint> points, const Pen& pen) {
  if (IsThinAndSolid(pen) && pen.ink != Ink::kSmooth) {
    for (std::size_t i = 1; i < points.size(); ++i) Line(points[i - 1], points[i], pen);
    return;
  }
  // In one piece, so that dashes run on and corners are joined.
  const Stroke stroke(*this, pen);
  painter_.drawPolyline(points.data(), static_cast<int>(points.size()));
}

void Canvas::Polygon(std::span<const QPoint> points, Color fill, const Pen& pen) {
  const Stroke stroke(*this, pen, fill);
  painter_.drawPolygon(points.data(), static_cast<int>(points.size()));
}

void Canvas::Image(QPoint top_left, const QImage& image) {
  if (!image.isNull()) Image(top_left, image, {QPoint(), image.deviceIndependentSize().toSize()});
}

void Canvas::Image(QPoint top_left, const QImage& image, const Rect& part) {
  if (image.isNull() || part.IsEmpty()) return;
  const qreal ratio = image.devicePixelRatio();
  // Art made for a denser screen is scaled down smoothly; a coarser image keeps its hard pixels.
  painter_.setRenderHint(QPainter::SmoothPixmapTransform,
                         ratio > painter_.device()->devicePixelRatio());
  painter_.drawImage(QRectF(top_left, part.Size()), image,
                     QRectF(QPointF(part.TopLeft()) * ratio, QSizeF(part.Size()) * ratio));
}

void Canvas::StretchImage(const Rect& target, const QImage& image) {
  painter_.setRenderHint(QPainter::SmoothPixmapTransform, false);
  painter_.drawImage(QRect(target), image);
}

}  // namespace vexa
