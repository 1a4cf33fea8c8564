// The items of 工具 and 帮助 that open a dialog or a small window.
#include <QEventLoop>
#include <QTimer>

#include "dialogs/about_boxes.h"
#include "dialogs/capture/capture_dialog.h"
#include "dialogs/keys/hot_key_dialog.h"
#include "dialogs/keys/hot_key_help.h"
#include "net/link/session.h"
#include "platform/gui/modal.h"
#include "shell/commands/frame_commands.h"
#include "shell/commands/settings_commands.h"
#include "shell/link/login_flow.h"
#include "shell/login/credentials.h"
#include "shell/menus/frame_menus.h"
#include "shell/menus/menu_bindings.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

// Long enough for the menu to have faded from the screen.
constexpr std::chrono::milliseconds kCaptureDelay{500};

// The scope object lives until the dialog has returned, so the modal state covers the whole run.
// True only when the dialog was accepted.
bool RunInFrame(QDialog* dialog) {
  const ModalScope modal;
  return RunModal(dialog) == QDialog::Accepted;
}

void EditHotKeys(QWidget& window, FrameMenus& menus) {
  if (RunInFrame(new TSetHotkeyDlg(&window))) menus.UpdateMenuHotkeys();
}

// A second call closes the window that the first one opened. No pointer is kept; the open one is
// found among the direct children of the main window.
void ToggleHotKeyHelp(QWidget& window, FrameMenus& menus) {
  for (QDialog* dialog : window.findChildren<QDialog*>(Qt::FindDirectChildrenOnly)) {
    // A closed dialog stays a child until its deferred deletion, so a hidden one must not count as
    // open. Returning at once also ends the walk over the list.
    if (dialog->isVisible() && dynamic_cast<Thotkeydlg*>(dialog)) return dialog->reject();
  }
  auto* help = new Thotkeydlg(&window, [&] { EditHotKeys(window, menus); });
  help->setAttribute(Qt::WA_DeleteOnClose);
  help->show();
}

void CaptureScreen(QWidget& window) {
  QEventLoop pause;
  QTimer::singleShot(kCaptureDelay, &pause, &QEventLoop::quit);
  // The local loop lets painting and timers go on while the menu disappears, but holds back mouse
  // and keyboard input, so no other command can be started during the wait.
  pause.exec(QEventLoop::ExcludeUserInputEvents);
  // Other events do run during the wait and may have hidden the window; then there is nothing to
  // capture.
  if (!window.isVisible()) return;
  // Paints at once, where update() would only queue it, so the picture does not show what the menu
  // had covered.
  window.repaint();
  // The picture is an argument of the constructor, so it is taken before the dialog can appear in
  // it.
  RunInFrame(new TCaptureDlg(&window, TCaptureDlg::CaptureScreen(window)));
}

void ShowUserInfo(QWidget& window, const LoginFlow& login) {
  auto* box = new TAboutBox(&window);
  // With a mask of zero the box still opens, but without the account's name and expiry date.
  if (GetDataClientMask() != 0) {
    box->ShowUserInfo(WithoutAccountPrefix(login.user_name()), AccountExpiryDate());
  }
  RunInFrame(box);
}

}  // namespace

void BindDialogItems(FrameMenus& menus, QWidget& window, const LoginFlow& login,
                     SettingsCommands& settings) {
  menus.Bind(MenuId::kOptions, [&] { settings.EditAllOptions(); });
  menus.Bind(MenuId::kHotKeys, [&] { EditHotKeys(window, menus); });
  menus.Bind(MenuId::kCycleOrder, [&] { EditCycleOrder(window); });
  menus.Bind(MenuId::kCapture, [&] { CaptureScreen(window); });
  menus.Bind(MenuId::kHotKeyHelp, [&] { ToggleHotKeyHelp(window, menus); });
  menus.Bind(MenuId::kUserInfo, [&] { ShowUserInfo(window, login); });
  menus.Bind(MenuId::kAbout, [&] { RunInFrame(new Trighrbox(&window)); });
}

}  // namespace vexa
