// The base of the trading dialogs. The frame hears of each, to close them when the session ends.
#pragma once

#include <QPointer>

#include "platform/os/messages.h"
#include "ui/layout/dialog.h"

namespace vexa {

class TPopupDlg : public Dialog {
  Q_OBJECT

 public:
  TPopupDlg(QWidget* owner, const char* name, QStringView title);
  ~TPopupDlg() override;

  void done(int result) override;

 private:
  void ReportClosed();

  // Its handle names the dialog even after it is gone.
  Mailbox identity_;
};

// Posted to the frame, each once for a dialog.
struct PopupOpened {
  static constexpr Msg kId = Msg::kPopupOpened;
  Handle id;
  QPointer<TPopupDlg> dialog;
};

struct PopupClosed {
  static constexpr Msg kId = Msg::kPopupClosed;
  Handle id;
};

}  // namespace vexa
