// A field with spin arrows. They and the wheel each make one step, and so do the keys that it is
// given for that. Stepping by key and wheel is for the field that has the keyboard; an arrow gives
// it the keyboard first.
#pragma once

#include <QWheelEvent>

#include "ui/controls/buttons/xp_up_down.h"
#include "ui/controls/edits/xp_edit.h"

namespace vexa {

class StepInput : public QWidget {
  Q_OBJECT

 public:
  // Besides its arrows. Without keys, Left and Right move the caret.
  enum class SteppedBy { kNothing, kWheel, kWheelAndKeys };

  // Takes the field over, and gives both controls their object names.
  StepInput(TXPEdit* edit, const char* edit_name, const char* spin_name,
            SteppedBy by = SteppedBy::kWheelAndKeys);

  TXPEdit& edit() const { return *edit_; }

 Q_SIGNALS:
  void Stepped(vexa::SpinDirection way);

 protected:
  bool eventFilter(QObject* edit, QEvent* event) override;
  // A notch for no field is for nothing else, such as a list behind.
  void wheelEvent(QWheelEvent* event) override { event->accept(); }

 private:
  TXPEdit* edit_;
};

}  // namespace vexa
