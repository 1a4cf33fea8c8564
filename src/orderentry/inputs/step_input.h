// A field with spin arrows. They, the Left and Right keys and the wheel each make one step.
#pragma once

#include "ui/controls/buttons/xp_up_down.h"
#include "ui/controls/edits/xp_edit.h"

namespace vexa {

class StepInput : public QWidget {
  Q_OBJECT

 public:
  // Takes the field over, and gives both controls their object names.
  StepInput(TXPEdit* edit, const char* edit_name, const char* spin_name);

  TXPEdit& edit() const { return *edit_; }

 Q_SIGNALS:
  void Stepped(vexa::SpinDirection way);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  bool HandleArrowKey(const QKeyEvent& key);
  void HandleMouseWheel(const QWheelEvent& wheel);

  TXPEdit* edit_;
  int wheel_rest_ = 0;
};

}  // namespace vexa
