#include "ui/grid/msg_draw_grid.h"

#include <QKeyEvent>
#include <QMetaMethod>
#include <QMouseEvent>

#include "platform/gui/paint/canvas.h"

namespace vexa {

template <typename Signal, typename... Arguments>
bool TMsgDrawGrid::OwnerTakes(Signal signal, Arguments... arguments) {
  bool handled = isSignalConnected(QMetaMethod::fromSignal(signal));
  Q_EMIT(this->*signal)(arguments..., handled);
  return handled;
}

bool TMsgDrawGrid::OwnerTakesButton(const QMouseEvent& event, ButtonSignal left,
                                    ButtonSignal right) {
  if (event.button() != Qt::LeftButton && event.button() != Qt::RightButton) return false;
  return OwnerTakes(event.button() == Qt::LeftButton ? left : right, event.pos().x(),
                    event.pos().y());
}

void TMsgDrawGrid::paintEvent(QPaintEvent* event) {
  TDrawGrid::paintEvent(event);
  if (!isSignalConnected(QMetaMethod::fromSignal(&TMsgDrawGrid::OnPainted))) return;
  Canvas canvas(this);
  Q_EMIT OnPainted(canvas);
}

void TMsgDrawGrid::keyPressEvent(QKeyEvent* event) {
  if (!OwnerTakes(&TMsgDrawGrid::OnKeyDown2, ToVirtualKey(*event))) TDrawGrid::keyPressEvent(event);
}

void TMsgDrawGrid::keyReleaseEvent(QKeyEvent* event) {
  if (event->isAutoRepeat() || OwnerTakes(&TMsgDrawGrid::OnKeyUp2, ToVirtualKey(*event))) return;
  TDrawGrid::keyReleaseEvent(event);
}

void TMsgDrawGrid::mousePressEvent(QMouseEvent* event) {
  if (OwnerTakesButton(*event, &TMsgDrawGrid::OnLButtonDown, &TMsgDrawGrid::OnRButtonDown)) return;
  TDrawGrid::mousePressEvent(event);
}

void TMsgDrawGrid::mouseReleaseEvent(QMouseEvent* event) {
  if (OwnerTakesButton(*event, &TMsgDrawGrid::OnLButtonUp, &TMsgDrawGrid::OnRButtonUp)) return;
  TDrawGrid::mouseReleaseEvent(event);
}

}  // namespace vexa
