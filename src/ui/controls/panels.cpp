/*
 * Panels fill their own background, and the owner-drawn kind turns mouse input into signals.
 * OnNcHittest decides what a left press means: in the client area it is a click, elsewhere it
 * starts drag_, which then takes the moves and the release. Moves outside a drag choose the
 * cursor, and cursor_changed_ remembers that there is one to undo.
 */
#include "ui/controls/panels.h"

#include <utility>

#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"

namespace vexa {

// Qt then clears nothing beneath the panel, so every paintEvent must fill the whole rectangle.
TPanel::TPanel(QWidget* parent) : QWidget(parent) { setAttribute(Qt::WA_OpaquePaintEvent); }

void TPanel::SetColor(Color color) {
  if (std::exchange(color_, color) != color) update();
}

void TPanel::paintEvent(QPaintEvent*) { Canvas(this).Fill(rect(), color_); }

TOwnerDrawPanel::TOwnerDrawPanel(QWidget* parent) : TPanel(parent) {
  // Without tracking, moves would come only while a button is down, and the cursor could not
  // follow the zones.
  setMouseTracking(true);
  setAttribute(Qt::WA_Hover);
}

void TOwnerDrawPanel::paintEvent(QPaintEvent*) {
  Canvas canvas(this);
  canvas.Fill(rect(), BackColor());
  Q_EMIT OnDraw(canvas, rect());
}

HitZone TOwnerDrawPanel::ZoneAt(QPoint global) {
  // With no handler this stands, so presses are clicks and no drag starts.
  HitZone zone = HitZone::kClient;
  Q_EMIT OnNcHittest(global.x(), global.y(), zone);
  return zone;
}

void TOwnerDrawPanel::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return event->ignore();
  const QPoint global = event->globalPosition().toPoint();
  const HitZone zone = ZoneAt(global);
  if (zone == HitZone::kClient) return OnLButtonDown(event->pos().x(), event->pos().y());
  // Stays at -1 by -1, an invalid size, unless the handler fills it in.
  QSize smallest;
  Q_EMIT OnGetMinMaxInfo(smallest);
  drag_.Begin(*window(), zone, global, smallest);
}

void TOwnerDrawPanel::mouseDoubleClickEvent(QMouseEvent* event) {
  // The base is not called, as it would treat this as another press. The release that follows
  // still raises OnLButtonUp.
  if (event->button() == Qt::LeftButton) Q_EMIT OnDblClick(event->pos());
}

void TOwnerDrawPanel::mouseMoveEvent(QMouseEvent* event) {
  const QPoint global = event->globalPosition().toPoint();
  drag_.active() ? drag_.MoveTo(global) : ShowCursorFor(ZoneAt(global));
}

void TOwnerDrawPanel::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return event->ignore();
  drag_.active() ? drag_.End() : OnLButtonUp(event->pos().x(), event->pos().y());
}

void TOwnerDrawPanel::ShowCursorFor(HitZone zone) {
  bool handled = false;
  Q_EMIT OnSetCursor(zone, handled);
  // The client area has no cursor of its own, so one left from an edge is taken back.
  if (!handled && zone == HitZone::kClient) return RestoreCursor();
  if (!handled) setCursor(CursorFor(zone));
  cursor_changed_ = true;
}

void TOwnerDrawPanel::RestoreCursor() {
  if (std::exchange(cursor_changed_, false)) unsetCursor();
}

bool TOwnerDrawPanel::event(QEvent* event) {
  // Children inherit the cursor, and the pointer enters them without leaving the panel; their
  // hover events come here all the same.
  if (event->type() == QEvent::HoverMove && !drag_.active()) {
    const QPoint point = static_cast<QHoverEvent*>(event)->position().toPoint();
    if (childAt(point) != nullptr) RestoreCursor();
  }
  return TPanel::event(event);
}

}  // namespace vexa
