// The window that lists the default keys. It stays on top, and blocks nothing.
#pragma once

#include <functional>

#include "ui/layout/dialog.h"

namespace vexa {

class Thotkeydlg : public Dialog {
 public:
  // `customize` opens the hot-key dialog.
  Thotkeydlg(QWidget* owner, std::function<void()> customize);
};

}  // namespace vexa
