/*
 * Paints one drawn line in its pane: strokes first, then labels, then the square handles, so that
 * later parts lie on top. The shape gives a figure of strokes and labels; each stroke gets a pen
 * and is cut to a rectangle slightly larger than the pane before that pen sees it. One clip, held
 * for the whole call, covers all three. The snap mark is painted apart from this and shares only
 * the size of a handle.
 */
#include "drawing/paint/line_painter.h"

#include <algorithm>

#include "core/settings/theme.h"
#include "drawing/paint/line_pen.h"

namespace vexa {
namespace {

constexpr int kHandleReach = 3;
constexpr int kSmallLabelHeight = 13;
// Strokes are cut this far outside the pane, where their ends cannot show.
constexpr int kStrokeMargin = 32;

// The part of a segment within `bounds`.
std::optional<QLineF> CutSegment(const QLineF& segment, const QRectF& bounds) {
  // The kept part runs from `enter` to `leave`, as fractions of the segment, and each axis can
  // only narrow it. With x from 0 to 100 and bounds of 20 to 50 they become 0.2 and 0.5. Once
  // `enter` passes `leave`, nothing is inside.
  double enter = 0, leave = 1;
  const auto cut = [&](double from, double run, double low, double high) {
    // A level or upright segment has no run on one axis. It cannot be divided by, and the segment
    // is either wholly within that axis or wholly out.
    if (run == 0) return from >= low && from <= high;
    const double at_low = (low - from) / run, at_high = (high - from) / run;
    enter = std::max(enter, std::min(at_low, at_high));
    leave = std::min(leave, std::max(at_low, at_high));
    return enter <= leave;
  };
  if (!cut(segment.x1(), segment.dx(), bounds.left(), bounds.right())) return std::nullopt;
  if (!cut(segment.y1(), segment.dy(), bounds.top(), bounds.bottom())) return std::nullopt;
  return QLineF(segment.pointAt(enter), segment.pointAt(leave));
}

// Anchors can lie millions of pixels away, and no pen is to walk there.
void DrawWithin(Canvas& canvas, const LinePen& pen, const QPolygonF& points, const QRectF& bounds) {
  QPolygonF piece;
  const auto finish_piece = [&] {
    if (!piece.isEmpty()) pen.Draw(canvas, piece);
    piece.clear();
  };
  for (qsizetype i = 1; i < points.size(); ++i) {
    const std::optional<QLineF> part = CutSegment({points[i - 1], points[i]}, bounds);
    if (!part) continue;
    // The path left the bounds and came back elsewhere; joining the pieces would draw a line that
    // is not there.
    if (!piece.isEmpty() && piece.back() != part->p1()) finish_piece();
    if (piece.isEmpty()) piece.append(part->p1());
    piece.append(part->p2());
  }
  finish_piece();
}

LinePen PenOfStroke(const TLine& line, const LineFigure& figure, LineFigure::Dashes dashes) {
  if (figure.mark_color) return LinePen(ThemeColors[*figure.mark_color]);
  int style = line.pen_style;
  if (dashes == LineFigure::Dashes::kDotted) style = static_cast<int>(LineStyle::kDot);
  if (dashes == LineFigure::Dashes::kSolid) style = static_cast<int>(LineStyle::kSolid);
  return CreateLinePen(style, line.pen_width, GetDrawColour(line));
}

void PaintLineLabels(Canvas& canvas, const LineShape& shape, const LineFigure& figure) {
  if (figure.labels.empty()) return;
  const Rect& rect = shape.rect();
  canvas.SetFont(figure.small_labels ? Font(u"Tahoma", kSmallLabelHeight)
                                     : shape.line.font.ToFont());
  const int height = canvas.TextHeight();
  for (const LineFigure::Label& label : figure.labels) {
    QPoint at = label.at;
    // A figure that belongs to the lowest price in view would be cut off below its row.
    const bool lifted = at.y() <= rect.bottom && at.y() + height > rect.bottom;
    // With the bottom at 200 and a height of 13, a label at 195 moves up to 182. Text drawings
    // stay at their place.
    if (lifted && shape.line.kind != DrawingKind::kText) at.ry() -= height;
    const int width = canvas.TextWidth(label.text);
    if (label.ends_here) at.rx() -= width;
    if (rect.Intersects({at, QSize(width, height)})) {
      canvas.Text(at, label.text, GetDrawColour(shape.line));
    }
  }
}

// Seven pixels square: the centre and three on each side.
Rect HandleAround(QPoint center) { return Rect(center, QSize(1, 1)).Inset(-kHandleReach); }

}  // namespace

void PaintDrawnLine(Canvas& canvas, const LineShape& shape, bool handles) {
  const LineFigure figure = shape.Figure();
  const Canvas::Clip clip(canvas, shape.rect().Adjusted(0, 0, 0, 1));
  const QRectF bounds = QRect(shape.rect().Inset(-kStrokeMargin));
  for (const LineFigure::Stroke& stroke : figure.strokes) {
    DrawWithin(canvas, PenOfStroke(shape.line, figure, stroke.dashes), stroke.points, bounds);
  }
  PaintLineLabels(canvas, shape, figure);
  if (!handles || shape.line.info().Has(DrawingKindInfo::kGlyph)) return;
  for (const QPoint anchor : shape.anchors) {
    const Rect handle = HandleAround(anchor);
    if (handle.Intersects(shape.rect())) canvas.Frame(handle, GetDrawColour(shape.line));
  }
}

void PaintSnapMark(Canvas& canvas, QPoint center) {
  canvas.Ellipse(HandleAround(center), Pen::Smooth(ThemeColors[ThemeColor::kLine1]));
}

}  // namespace vexa
