// Hands the mouse wheel to the field that has the keyboard. A notch that is meant for the price
// must not change the lots because the pointer happens to rest on them.
#pragma once

#include "ui/controls/buttons/xp_up_down.h"
#include "ui/controls/edits/xp_edit.h"

namespace vexa {

class FieldWheel : public QObject {
  Q_OBJECT

 public:
  // The field owns it.
  explicit FieldWheel(TXPEdit* field);

 Q_SIGNALS:
  // Away from the user is up.
  void Stepped(vexa::SpinDirection way);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  bool Reaches(const QWidget& under_pointer) const;

  TXPEdit& field_;
  int rest_ = 0;
};

}  // namespace vexa
