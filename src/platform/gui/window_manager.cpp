#include "platform/gui/window_manager.h"

#include <xcb/xcb.h>

#include <algorithm>
#include <cstdlib>
#include <string_view>

#include <QApplication>
#include <QWindow>

#include "platform/gui/held_keys.h"
#include "platform/os/process.h"

namespace vexa {
namespace {

// The program's own window and its dialogs are minimised one by one.
constexpr std::chrono::milliseconds kTimeToMinimiseAll{200};

xcb_connection_t* Server() {
  return qApp->nativeInterface<QNativeInterface::QX11Application>()->connection();
}

xcb_atom_t FindAtom(std::string_view name) {
  xcb_connection_t* server = Server();
  const auto asked = xcb_intern_atom(server, false, name.size(), name.data());
  const std::unique_ptr<xcb_intern_atom_reply_t, decltype(&std::free)> reply(
      xcb_intern_atom_reply(server, asked, nullptr), &std::free);
  return reply ? reply->atom : xcb_atom_t{XCB_ATOM_NONE};
}

// QWidget::winId would also give each part of the window's owner a window of its own, which Qt
// neither moves nor resizes when the scale of the screen changes.
WId IdOf(QWidget& window) {
  window.createWinId();
  return window.windowHandle()->winId();
}

void SetAtomOf(QWidget& window, xcb_atom_t property, xcb_atom_t value) {
  xcb_change_property(Server(), XCB_PROP_MODE_REPLACE, IdOf(window), property, XCB_ATOM_ATOM, 32, 1,
                      &value);
}

void SetWindowType(QWidget& window, xcb_atom_t type) {
  static const xcb_atom_t property = FindAtom("_NET_WM_WINDOW_TYPE");
  SetAtomOf(window, property, type);
}

bool IsOnOpenbox() {
  const xcb_window_t root = xcb_setup_roots_iterator(xcb_get_setup(Server())).data->root;
  const xcb_get_property_cookie_t asked =
      xcb_get_property(Server(), false, root, FindAtom("_OPENBOX_PID"), XCB_ATOM_ANY, 0, 1);
  const std::unique_ptr<xcb_get_property_reply_t, decltype(&std::free)> reply(
      xcb_get_property_reply(Server(), asked, nullptr), &std::free);
  return reply && reply->type != XCB_ATOM_NONE;
}

bool IsShownMainWindow(const QWidget* window) {
  return IsMainWindow(*window) && window->isVisible();
}

bool IsProgramMinimised() {
  return std::ranges::any_of(QApplication::topLevelWidgets(), [](const QWidget* window) {
    return IsShownMainWindow(window) && window->isMinimized();
  });
}

// The usual request only marks the window as wanting attention.
void FocusOnSway(QWidget& window) {
  std::ignore =
      StartProgram(Path("swaymsg"), {"--quiet", QString("[id=%1] focus").arg(IdOf(window))});
}

class ToolWindowType : public QObject {
 public:
  explicit ToolWindowType(QWidget& window) : QObject(&window), in_sight_(window) {
    window.installEventFilter(this);
  }

 private:
  bool eventFilter(QObject* watched, QEvent* event) override {
    const bool is_due = event->type() == QEvent::Show && !event->spontaneous();
    if (is_due) ChooseType(static_cast<QWidget&>(*watched));
    return false;
  }

  // Openbox gives a dialog a button that minimises the main window with it, but a toolbar none.
  static void ChooseType(QWidget& window) {
    BecomeNotice(window);
    if (QGuiApplication::platformName() != "xcb" || !IsOnOpenbox()) return;
    SetWindowType(window, FindAtom("_NET_WM_WINDOW_TYPE_TOOLBAR"));
  }

  const KeepInSight in_sight_;
};

}  // namespace

void KeepBesideOthers(QWidget& tool_window) { new ToolWindowType(tool_window); }

bool IsOnSway() { return qEnvironmentVariableIsSet("SWAYSOCK"); }

bool IsOnGnome() { return qEnvironmentVariable("XDG_CURRENT_DESKTOP").contains("GNOME"); }

bool IsMainWindow(const QWidget& window) {
  return window.windowType() == Qt::Window && !window.testAttribute(Qt::WA_ShowWithoutActivating);
}

void BecomeNotice(QWidget& window) {
  if (QGuiApplication::platformName() != "xcb") return;
  static const xcb_atom_t dialog = FindAtom("_NET_WM_WINDOW_TYPE_DIALOG");
  static const xcb_atom_t state = FindAtom("_NET_WM_STATE");
  static const xcb_atom_t no_entry = FindAtom("_NET_WM_STATE_SKIP_TASKBAR");
  SetWindowType(window, dialog);
  SetAtomOf(window, state, no_entry);  // Qt adds its own when it shows the window.
}

// GNOME puts a modal dialog over the middle of its owner, and on Wayland keeps the pointer from
// that, through its X server, too. It does neither with a modal tool. But Alt+Tab passes tools
// over, so a dialog that stands alone, such as the login, stays one.
void HearClicksBeside(QWidget& dialog) {
  if (QGuiApplication::platformName() != "xcb" || !IsOnGnome()) return;
  if (std::ranges::none_of(QApplication::topLevelWidgets(), IsShownMainWindow)) return;
  SetWindowType(dialog, FindAtom("_NET_WM_WINDOW_TYPE_UTILITY"));
}

// When the owner of a dialog is clicked, Qt has the X server give it the keyboard, while GNOME and
// KDE leave that to the dialog. Once the user goes to another program, Qt would fetch the keyboard
// from there for the dialog. Where Qt knows of no owner, it leaves all to the desktop, which learns
// of the owner as the dialog appears, also when it is shown again.
void LeaveKeyboardToOthers(QWidget& dialog) {
  if (QGuiApplication::platformName() != "xcb") return;
  dialog.createWinId();
  QWindow* window = dialog.windowHandle();
  const auto on_shown = [window, owner = QPointer(window->transientParent())](bool is_shown) {
    window->setTransientParent(is_shown ? nullptr : owner.data());
  };
  QObject::connect(window, &QWindow::visibleChanged, window, on_shown, Qt::QueuedConnection);
}

KeepInSight::KeepInSight(QWidget& window) : window_(&window), opener_(HeldKeys::WindowInUse()) {
  window.installEventFilter(this);
  minimised_.setInterval(kTimeToMinimiseAll);
  minimised_.callOnTimeout([this] { ComeBack(); });
  if (IsOnSway()) qApp->installNativeEventFilter(this);
}

// Openbox and KDE put a button for it on every dialog, whatever that asks for.
bool KeepInSight::eventFilter(QObject*, QEvent* event) {
  if (event->type() == QEvent::WindowStateChange && window_->isMinimized()) {
    in_use_ = window_->isModal() ? window_.data() : QApplication::activeWindow();
    minimised_.start();
  }
  if (event->type() == QEvent::Hide && !event->spontaneous() && IsOnSway()) ReturnToPanel();
  return false;
}

// When the dialog goes, sway may give the keyboard to the main window. Its X server then has that
// above the floating panels, and a press on the one under the pointer would choose a row of the
// table below.
void KeepInSight::ReturnToPanel() const {
  const bool in_use = QGuiApplication::applicationState() == Qt::ApplicationActive;
  QWidget* next = opener_;
  // Who answers by a key may have left the pointer anywhere.
  const bool has_clicked = !HeldKeys::LastPress();
  for (QWidget* window : QApplication::topLevelWidgets()) {
    const bool is_panel = window->isVisible() && window->windowType() == Qt::Tool;
    const bool is_blocked = QApplication::activeModalWidget();
    if (has_clicked && is_panel && !is_blocked && window->geometry().contains(QCursor::pos()))
      next = window;
  }
  const bool is_beside_main = next && next->isVisible() && !IsMainWindow(*next);
  if (in_use && window_->isModal() && is_beside_main) FocusOnSway(*next);
}

void KeepInSight::ComeBack() {
  if (!window_ || IsProgramMinimised()) return;
  minimised_.stop();
  if (!window_->isMinimized()) return;
  window_->setWindowState(window_->windowState() & ~Qt::WindowMinimized);
  if (in_use_) in_use_->activateWindow();
}

// sway raises whatever is clicked, and lets no program raise a window in the usual way. Qt hands
// the keys on to the dialog, so that Enter would answer it unseen. A notice stays in sight, but its
// clicks would go to the window that the X server now has on top.
bool KeepInSight::nativeEventFilter(const QByteArray& type, void* message, qintptr*) {
  if (type != "xcb_generic_event_t") return false;
  constexpr uint8_t kSentByProgram = 0x80;
  const auto& focus = *static_cast<const xcb_focus_in_event_t*>(message);
  const int kind = focus.response_type & ~kSentByProgram;
  if (kind == XCB_FOCUS_IN && focus.detail != XCB_NOTIFY_DETAIL_POINTER &&
      IsBuriedBy(focus.event)) {
    FocusOnSway(*window_);
  }
  static const xcb_atom_t order = FindAtom("_NET_CLIENT_LIST_STACKING");
  const auto& property = *static_cast<const xcb_property_notify_event_t*>(message);
  const bool is_notice = window_ && window_->windowType() == Qt::ToolTip;
  if (kind == XCB_PROPERTY_NOTIFY && property.atom == order && is_notice) window_->raise();
  return false;
}

bool KeepInSight::IsBuriedBy(WId front) const {
  if (!window_ || QApplication::activeModalWidget() != window_) return false;
  const QWindow& own = *window_->windowHandle();
  return std::ranges::any_of(QGuiApplication::topLevelWindows(), [&](const QWindow* window) {
    return window->handle() && window->winId() == front && window != &own &&
           !own.isAncestorOf(window);
  });
}

}  // namespace vexa
