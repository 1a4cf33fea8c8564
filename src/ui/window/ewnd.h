// The base of windows that paint every pixel themselves and can be sent messages.
#pragma once

#include <QWidget>

#include "platform/os/messages.h"

namespace vexa {

class EWnd : public QWidget {
  Q_OBJECT

 public:
  explicit EWnd(QWidget* parent = nullptr) : QWidget(parent) {
    setAttribute(Qt::WA_OpaquePaintEvent);
  }

  // Dead from the moment the window is gone.
  Handle handle() const { return mailbox_.handle(); }

  void Refresh() { update(); }
  // Paints before it returns, for what must show ahead of a long step.
  void RedrawNow() { repaint(); }

 protected:
  Mailbox& mailbox() { return mailbox_; }

 private:
  Mailbox mailbox_;
};

}  // namespace vexa
