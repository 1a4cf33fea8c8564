/*
 * Turns line cursors into Qt cursors: stock shapes for aiming and moving, and a picture painted on
 * demand for the delete and hide tools.
 */
#include "drawing/control/line_cursor.h"

#include <QPixmap>

#include "drawing/windows/tool_glyphs.h"

namespace vexa {
namespace {

constexpr Rect kCursorBounds(0, 0, 32, 32);
constexpr Rect kCursorBadge(10, 10, 32, 32);
constexpr int kCursorBadgeCorner = 6;

// An arrowhead, with the tool's glyph beside it.
QCursor CursorOfTool(LineTool tool, qreal pixel_ratio) {
  // Sized in device pixels but painted in logical ones: at a ratio of 1.5 it is 48 pixels wide,
  // and coordinates still run to 32.
  QPixmap picture(kCursorBounds.Size() * pixel_ratio);
  picture.setDevicePixelRatio(pixel_ratio);
  picture.fill(Qt::transparent);
  {
    // The canvas must be gone before the picture becomes a cursor, hence the inner block.
    Canvas canvas(&picture);
    canvas.RoundBox(kCursorBadge, kCursorBadgeCorner, Color::kWhite, Color::kGray);
    PaintToolGlyph(canvas, kCursorBadge, tool);
    canvas.Polygon({{0, 0}, {11, 4}, {4, 11}}, Color::kWhite, Pen::Smooth(Color::kBlack));
  }
  // The hot spot is the arrowhead's tip.
  return QCursor(picture, 0, 0);
}

}  // namespace

QCursor ToQCursor(LineCursor cursor, qreal pixel_ratio) {
  switch (cursor) {
    case LineCursor::kCross:
      return Qt::CrossCursor;
    case LineCursor::kHand:
      return Qt::OpenHandCursor;
    case LineCursor::kHolding:
      return Qt::ClosedHandCursor;
    case LineCursor::kAnchor:
      return Qt::SizeAllCursor;
    case LineCursor::kRubber:
      return CursorOfTool(LineTool::kDelete, pixel_ratio);
    case LineCursor::kHide:
      return CursorOfTool(LineTool::kHide, pixel_ratio);
    default:
      return Qt::ArrowCursor;
  }
}

}  // namespace vexa
