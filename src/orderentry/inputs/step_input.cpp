#include "orderentry/inputs/step_input.h"

#include <QBoxLayout>
#include <QKeyEvent>

#include "ui/controls/edits/field_wheel.h"
#include "ui/layout/layout.h"
#include "ui/layout/make.h"

namespace vexa {

StepInput::StepInput(TXPEdit* edit, const char* edit_name, const char* spin_name, SteppedBy by)
    : edit_(Named(edit_name, edit)) {
  auto* spin = Make<TXPUpDown>(spin_name);
  edit->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
  spin->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Preferred);
  QBoxLayout* row = Row({Grow(edit), spin});
  row->setSpacing(0);
  SetContent(this, row, 0);
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
  setFocusPolicy(Qt::ClickFocus);
  setFocusProxy(edit);

  if (by == SteppedBy::kWheelAndKeys) edit->installEventFilter(this);
  if (by != SteppedBy::kNothing) {
    connect(new FieldWheel(edit), &FieldWheel::Stepped, this, &StepInput::Stepped);
  }
  connect(spin, &TXPUpDown::OnChangingEx, this, [this](bool& allow, int, SpinDirection way) {
    allow = false;
    Q_EMIT Stepped(way);
  });
}

bool StepInput::eventFilter(QObject*, QEvent* event) {
  if (event->type() != QEvent::KeyPress) return false;
  const int key = static_cast<QKeyEvent*>(event)->key();
  if (key != Qt::Key_Left && key != Qt::Key_Right) return false;
  Q_EMIT Stepped(key == Qt::Key_Right ? SpinDirection::kUp : SpinDirection::kDown);
  return true;
}

}  // namespace vexa
