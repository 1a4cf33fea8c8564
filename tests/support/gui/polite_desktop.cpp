#include "support/gui/polite_desktop.h"

#include <QApplication>
#include <QEvent>

namespace vexa {

PoliteDesktop::PoliteDesktop() { qApp->installEventFilter(this); }

bool PoliteDesktop::eventFilter(QObject* watched, QEvent* event) {
  if (!watched->isWidgetType()) return false;
  auto& window = static_cast<QWidget&>(*watched);
  if (!window.isWindow() || !window.testAttribute(Qt::WA_ShowWithoutActivating)) return false;
  if (event->type() == QEvent::Show) holder_ = QApplication::activeWindow();
  if (event->type() == QEvent::WindowActivate && holder_) holder_->activateWindow();
  return false;
}

}  // namespace vexa
