// A modeless box that shows one of the broker's texts. It deletes itself when it is closed.
#pragma once

#include "ui/layout/dialog.h"

namespace vexa {

enum class SystemMessage { kDisclaimer = 99, kTradeAdvertisement = 100 };

class TSysMsgDlg : public Dialog {
 public:
  // Shows the box in front, in place of any earlier one.
  static void Open(QWidget& owner, SystemMessage message, const QString& caption);

 private:
  TSysMsgDlg(QWidget& owner, SystemMessage message, const QString& caption);

  void keyPressEvent(QKeyEvent* event) override;

  // Then only its button closes it.
  bool must_be_acknowledged_;
};

}  // namespace vexa
