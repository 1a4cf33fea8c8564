/*
 * Turns the mouse wheel into Stepped signals for the field that has the keyboard. The filter sits
 * on the whole application from the field's OnEnter to its OnExit, as the wheel event goes to
 * whatever widget is under the pointer. What Reaches lets through is swallowed here, and that
 * widget does not scroll.
 */
#include "ui/controls/edits/field_wheel.h"

#include <QApplication>
#include <QComboBox>

#include "ui/controls/wheel.h"
#include "ui/grid/draw_grid.h"

namespace vexa {
namespace {

// Its scroll bar included.
bool IsInGrid(const QWidget& widget) {
  const QWidget* part = &widget;
  while (part && !qobject_cast<const TDrawGrid*>(part)) part = part->parentWidget();
  return part;
}

}  // namespace

FieldWheel::FieldWheel(TXPEdit* field) : QObject(field), field_(*field) {
  connect(field, &TXPEdit::OnEnter, this, [this] { qApp->installEventFilter(this); });
  connect(field, &TXPEdit::OnExit, this, [this] { qApp->removeEventFilter(this); });
}

bool FieldWheel::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::Wheel || !watched->isWidgetType()) return false;
  // OnExit does not come when another window or a pop-up takes the focus, so the filter may still
  // be installed then.
  if (!field_.hasFocus() || !Reaches(*static_cast<QWidget*>(watched))) return false;
  const int notches = TakeNotches(*static_cast<QWheelEvent*>(event), rest_);
  // Several notches in one event make one step. With none there is no signal, but the event is
  // swallowed all the same.
  if (notches != 0) Q_EMIT Stepped(notches > 0 ? SpinDirection::kUp : SpinDirection::kDown);
  event->accept();
  return true;
}

// A dialog or a floating panel is about its fields, apart from a grid. The main window's lists and
// charts scroll.
bool FieldWheel::Reaches(const QWidget& under_pointer) const {
  if (under_pointer.window() != field_.window() || IsInGrid(under_pointer)) return false;
  return field_.window()->windowType() != Qt::Window ||
         qobject_cast<const QLineEdit*>(&under_pointer) ||
         qobject_cast<const QComboBox*>(&under_pointer) ||
         qobject_cast<const TXPUpDown*>(&under_pointer);
}

}  // namespace vexa
