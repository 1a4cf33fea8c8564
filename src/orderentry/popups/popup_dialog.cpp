#include "orderentry/popups/popup_dialog.h"

namespace vexa {

TPopupDlg::TPopupDlg(QWidget* owner, const char* name, QStringView title)
    : Dialog(owner, name, title) {
  Post(FrameHandle(), PopupOpened{identity_.handle(), this});
}

TPopupDlg::~TPopupDlg() { ReportClosed(); }

void TPopupDlg::done(int result) {
  ReportClosed();
  Dialog::done(result);
}

void TPopupDlg::ReportClosed() {
  if (!IsAlive(identity_.handle())) return;
  Post(FrameHandle(), PopupClosed{identity_.handle()});
  identity_.Close();
}

}  // namespace vexa
