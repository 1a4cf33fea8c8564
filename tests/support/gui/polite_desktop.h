// Qt's offscreen desktop gives the keyboard to every window that opens, and when one closes to any
// that is left. While this lives, a window that asks for none gets none, as on a real desktop.
#pragma once

#include <vector>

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
  // Who has had the keyboard, the last one last.
  std::vector<QPointer<QWidget>> holders_;
};

}  // namespace vexa
