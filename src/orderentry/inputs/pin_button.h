// Keeps a panel on its contract. The pin is upright and red while it holds.
#pragma once

#include "ui/controls/buttons/xp_button.h"

namespace vexa {

class PinButton : public TXPButton {
  Q_OBJECT

 public:
  PinButton();

 protected:
  void paintEvent(QPaintEvent* event) override;
};

}  // namespace vexa
