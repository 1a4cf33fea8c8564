// Qt's offscreen desktop gives the keyboard to every window that opens. While this one lives, a
// window that asks for none gets none, as on a real desktop.
#pragma once

#include <QObject>
#include <QPointer>
#include <QWidget>

namespace vexa {

class PoliteDesktop : public QObject {
 public:
  PoliteDesktop();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  QPointer<QWidget> holder_;
};

}  // namespace vexa
