#include "orderentry/ladder/ladder_cursors.h"

#include "orderentry/panel_look.h"
#include "platform/gui/paint/canvas.h"

namespace vexa {
namespace {

// All are drawn around the hot spot, in the middle.
constexpr int kLadderCursorSide = 32;

QPen CursorOutline(Color color, double width = 1.2) {
  return {ToQColor(color), width, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin};
}

// A fist with a cuff in the colour of its side.
void DrawHoldingHand(QPainter& painter, Color cuff) {
  constexpr double kFingerLefts[] = {-5, -1.5, 2, 5.5};
  constexpr double kFingerWidth = 3.5;
  painter.setPen(CursorOutline(Color::kBlack));
  painter.setBrush(Qt::white);
  painter.drawRoundedRect(QRectF(-9.5, -2.5, 8, 7), 3, 3);
  painter.drawRoundedRect(QRectF(-6, -4, 15, 12), 4, 4);
  for (const double left : kFingerLefts) {
    painter.drawRoundedRect(QRectF(left, -8, kFingerWidth, 7), 1.7, 1.7);
  }
  painter.setBrush(ToQColor(cuff));
  painter.drawRect(QRectF(-4, 8, 11, 4));
}

void DrawRecycleBin(QPainter& painter) {
  const QPointF body[] = {{-7, -5}, {7, -5}, {5.5, 11}, {-5.5, 11}};
  painter.setPen(CursorOutline(Color::kBlack));
  painter.setBrush(Qt::white);
  painter.drawPolygon(body, std::size(body));
  painter.drawRoundedRect(QRectF(-3, -11, 6, 4), 1, 1);
  painter.drawRoundedRect(QRectF(-9, -8, 18, 3), 1, 1);
  for (const double x : {-3.0, 0.0, 3.0}) painter.drawLine(QLineF(x, -2, x * 0.8, 8));
}

void DrawNoEntry(QPainter& painter) {
  painter.setPen(CursorOutline(kPanelRise, 3));
  painter.setBrush(Qt::white);
  painter.drawEllipse(QPointF(), 9, 9);
  painter.drawLine(QLineF(-6, -6, 6, 6));
}

}  // namespace

QCursor DrawLadderCursor(LadderCursor cursor, qreal pixel_ratio) {
  QPixmap picture(QSize(kLadderCursorSide, kLadderCursorSide) * pixel_ratio);
  picture.setDevicePixelRatio(pixel_ratio);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.translate(kLadderCursorSide / 2, kLadderCursorSide / 2);
  switch (cursor) {
    case LadderCursor::kHoldsBuys:
      painter.scale(-1, 1);
      DrawHoldingHand(painter, kPanelRise);
      break;
    case LadderCursor::kHoldsSells:
      DrawHoldingHand(painter, kPanelFall);
      break;
    case LadderCursor::kRecycle:
      DrawRecycleBin(painter);
      break;
    case LadderCursor::kCancel:
      DrawNoEntry(painter);
      break;
  }
  painter.end();
  return QCursor(picture);
}

}  // namespace vexa
