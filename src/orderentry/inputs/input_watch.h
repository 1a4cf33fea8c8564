// Sees every key and press before it does anything, while the screen still shows what it was aimed
// at. By the time that a control gets it, the keyboard may have left a field and changed much.
#pragma once

#include <QObject>

class QInputEvent;

namespace vexa {

class InputWatch : public QObject {
  Q_OBJECT

 public:
  // Goes with the application.
  static InputWatch& Get();

 Q_SIGNALS:
  // A key, or a press of the mouse.
  void InputComes(const QInputEvent& input);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  using QObject::QObject;
};

}  // namespace vexa
