// The items of 工具 and 帮助 that open a dialog or a small window.
#include <QEventLoop>
#include <QTimer>

#include "dialogs/capture/capture_dialog.h"
#include "dialogs/keys/cycle_order_dialog.h"
#include "dialogs/keys/hot_key_dialog.h"
#include "dialogs/keys/hot_key_help.h"
#include "dialogs/small/about_boxes.h"
#include "net/link/session.h"
#include "platform/gui/modal.h"
#include "shell/frame/main_frame.h"
#include "shell/link/login_flow.h"
#include "shell/login/credentials.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "shell/tools/option_commands.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

// Long enough for the menu to have faded from the screen.
constexpr std::chrono::milliseconds kCaptureDelay{500};

bool RunInFrame(QDialog* dialog) {
  const ModalScope modal;
  return RunModal(dialog) == QDialog::Accepted;
}

void EditHotKeys(TMFrame& frame) {
  if (RunInFrame(new TSetHotkeyDlg(&frame))) frame.menus().UpdateMenuHotkeys();
}

void EditCycleOrder(TMFrame& frame) { RunInFrame(new TCycleOrder(&frame)); }

void ToggleHotKeyHelp(TMFrame& frame) {
  for (QDialog* dialog : frame.findChildren<QDialog*>(Qt::FindDirectChildrenOnly)) {
    if (dialog->isVisible() && dynamic_cast<Thotkeydlg*>(dialog)) return dialog->reject();
  }
  auto* help = new Thotkeydlg(&frame, [&frame] { EditHotKeys(frame); });
  help->setAttribute(Qt::WA_DeleteOnClose);
  help->show();
}

void CaptureScreen(TMFrame& frame) {
  QEventLoop pause;
  QTimer::singleShot(kCaptureDelay, &pause, &QEventLoop::quit);
  pause.exec(QEventLoop::ExcludeUserInputEvents);
  if (!frame.isVisible()) return;
  frame.repaint();
  RunInFrame(new TCaptureDlg(&frame, TCaptureDlg::CaptureScreen(frame)));
}

void ShowUserInfo(TMFrame& frame) {
  auto* box = new TAboutBox(&frame);
  if (GetDataClientMask() != 0) {
    box->ShowUserInfo(WithoutAccountPrefix(frame.login().user_name()), AccountExpiryDate());
  }
  RunInFrame(box);
}

void ShowAbout(TMFrame& frame) { RunInFrame(new Trighrbox(&frame)); }

constexpr std::pair<MenuId, void (*)(TMFrame&)> kItems[] = {
    {MenuId::kOptions, EditAllOptions},
    {MenuId::kHotKeys, EditHotKeys},
    {MenuId::kCycleOrder, EditCycleOrder},
    {MenuId::kCapture, CaptureScreen},
    {MenuId::kHotKeyHelp, ToggleHotKeyHelp},
    {MenuId::kUserInfo, ShowUserInfo},
    {MenuId::kAbout, ShowAbout},
};

}  // namespace

void BindDialogItems(TMFrame& frame) {
  for (const auto& [id, run] : kItems)
    frame.menus().Bind(id, std::bind_front(run, std::ref(frame)));
}

}  // namespace vexa
