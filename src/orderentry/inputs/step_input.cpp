#include "orderentry/inputs/step_input.h"

#include <QBoxLayout>
#include <QKeyEvent>

#include "ui/controls/wheel.h"
#include "ui/layout/layout.h"
#include "ui/layout/make.h"

namespace vexa {

StepInput::StepInput(TXPEdit* edit, const char* edit_name, const char* spin_name)
    : edit_(Named(edit_name, edit)) {
  auto* spin = Make<TXPUpDown>(spin_name);
  edit->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
  spin->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
  QBoxLayout* row = Row({Grow(edit), spin});
  row->setSpacing(0);
  SetContent(this, row, 0);
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
  setFocusProxy(edit);

  edit->installEventFilter(this);
  connect(spin, &TXPUpDown::OnChangingEx, this, [this](bool& allow, int, SpinDirection way) {
    allow = false;
    Q_EMIT Stepped(way);
  });
}

bool StepInput::eventFilter(QObject*, QEvent* event) {
  if (event->type() == QEvent::KeyPress) return HandleArrowKey(*static_cast<QKeyEvent*>(event));
  if (event->type() != QEvent::Wheel || !edit_->isEnabled()) return false;
  HandleMouseWheel(*static_cast<QWheelEvent*>(event));
  event->accept();
  return true;
}

bool StepInput::HandleArrowKey(const QKeyEvent& key) {
  if (key.key() != Qt::Key_Left && key.key() != Qt::Key_Right) return false;
  Q_EMIT Stepped(key.key() == Qt::Key_Right ? SpinDirection::kUp : SpinDirection::kDown);
  return true;
}

void StepInput::HandleMouseWheel(const QWheelEvent& wheel) {
  const int notches = TakeNotches(wheel, wheel_rest_);
  if (notches != 0) Q_EMIT Stepped(notches > 0 ? SpinDirection::kUp : SpinDirection::kDown);
}

}  // namespace vexa
