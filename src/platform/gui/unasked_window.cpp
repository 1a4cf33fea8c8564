#include "platform/gui/unasked_window.h"

#include <algorithm>
#include <optional>

#include <QApplication>
#include <QScreen>
#include <QTimer>
#include <QWindow>

#include "platform/gui/free_place.h"
#include "platform/gui/window_manager.h"

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kMenuCheck{100};

bool IsOnScreen(const QWidget& window) { return window.isVisible() && !window.isMinimized(); }

// The next click on the other window would cover this one.
bool SharesItsPlace(const QWidget& window) {
  return std::ranges::any_of(QApplication::topLevelWidgets(), [&window](const QWidget* other) {
    return other != &window && IsOnScreen(*other) && !IsMainWindow(*other) &&
           other->frameGeometry().intersects(window.frameGeometry());
  });
}

// Unless it has been put elsewhere, at the upper right, below the main window's bars.
QPoint WantedPlace(const QWidget& window) {
  constexpr QPoint kFromCorner(24, 100);
  if (window.testAttribute(Qt::WA_Moved)) return window.pos();
  const QWidget* front = QApplication::activeWindow();
  const QRect room = (front ? front : &window)->screen()->availableGeometry();
  return {room.right() - window.width() - kFromCorner.x(), room.top() + kFromCorner.y()};
}

// Wayland gives every new window the keyboard, and sway does so through its X server, too. Only a
// tooltip gets none. It has no title bar, lies over its owner, and goes with it. Elsewhere it is a
// window of its own: KDE hides tool windows while another program is in front, and dialogs while
// the main window is minimised.
void ChooseType(QWidget& window) {
  const bool is_tooltip = QGuiApplication::platformName().startsWith("wayland") || IsOnSway();
  const Qt::WindowType type = is_tooltip ? Qt::ToolTip : Qt::Window;
  if (window.windowType() == type) return;
  window.setWindowFlags((window.windowFlags() & ~Qt::WindowType_Mask) | type);
  // If it has been open already, only the desktop knows where.
  if (is_tooltip) window.setAttribute(Qt::WA_Moved, false);
}

const QWidget* MainWindow() {
  for (const QWidget* window : QApplication::topLevelWidgets()) {
    const bool is_main = IsMainWindow(*window) && !window->parentWidget();
    if (is_main && window->isVisible()) return window;
  }
  return nullptr;
}

// sway shows a tooltip only while its owner has the keyboard. On its X server, a click falls
// through one that lies below the window in use. Other desktops want a tooltip close to its owner.
const QWidget* TooltipOwner() {
  const QWidget* front = IsOnSway() ? QApplication::activeWindow() : nullptr;
  return front ? front : MainWindow();
}

// Qt need not know of the owner of a box.
bool Owns(const QWidget& window, const QWidget* box) {
  while (box && box != &window) box = box->parentWidget();
  return box;
}

// A modal box blocks every window but its own. Blocked, one that comes beside the box could be
// neither closed nor moved. Except on sway, a tooltip has to wait, as it would go with the box.
void ChooseOwner(QWidget& window) {
  window.createWinId();
  const bool is_tooltip = window.windowType() == Qt::ToolTip;
  const QWidget* owner = is_tooltip ? TooltipOwner() : QApplication::activeModalWidget();
  if (Owns(window, owner)) return;
  QWindow* handle = owner ? owner->windowHandle() : nullptr;
  // It may have gone with its last one.
  if (is_tooltip && handle != window.windowHandle()->transientParent()) window.hide();
  window.windowHandle()->setTransientParent(handle);
}

// Belongs to a window that comes unasked.
class Usher : public QObject {
 public:
  static Usher& Of(QWidget& window) {
    for (QObject* child : window.children()) {
      if (auto* usher = dynamic_cast<Usher*>(child)) return *usher;
    }
    return *new Usher(window);
  }

  // Qt closes an open menu when another window comes, and the click that was meant for it would
  // fall on what lies below.
  void Show() {
    if (QApplication::activePopupWidget()) {
      if (!menu_check_.isActive()) menu_check_.start(kMenuCheck);
      return;
    }
    // Before it gets a new native window, which would be maximised, too.
    if (!IsOnScreen(window_)) TakeOwnSize();
    ChooseOwner(window_);
    // The user may be about to click in it.
    const bool must_go = SharesItsPlace(window_) && !window_.underMouse();
    if (!IsOnScreen(window_) || must_go) Place();
    if (!window_.isVisible()) BecomeNotice(window_);
    window_.show();
    window_.raise();
  }

 private:
  explicit Usher(QWidget& window) : QObject(&window), window_(window), in_sight_(window) {
    ChooseType(window);
    window.setAttribute(Qt::WA_ShowWithoutActivating);
    window.installEventFilter(this);
    menu_check_.setSingleShot(true);
    menu_check_.callOnTimeout([this] { Show(); });
    if (!IsOnSway()) return;
    // It needs its new owner, and a place above it.
    connect(qApp, &QGuiApplication::focusWindowChanged, this, [this](const QWindow* front) {
      if (front && window_.isVisible()) Return();
    });
  }

  bool eventFilter(QObject*, QEvent* event) override {
    if (event->type() == QEvent::Hide) KeepKeyboard();
    return event->type() == QEvent::Close && ComesBack(*event);
  }

  // When a window that was clicked goes, KDE gives the keyboard to any other, a floating panel,
  // too.
  void KeepKeyboard() const {
    QWidget* front = QApplication::activeWindow();
    if (front && front != &window_) front->activateWindow();
  }

  // A tooltip has no title bar to close it by. sway does that when another window gets the
  // keyboard, and the user may not have read it yet.
  bool ComesBack(QEvent& close) {
    const bool is_kept = !window_.testAttribute(Qt::WA_DeleteOnClose);
    if (window_.windowType() != Qt::ToolTip || !is_kept) return false;
    close.ignore();
    window_.hide();
    Return();
    return true;
  }

  void Return() {
    returns_ = true;
    menu_check_.start(kMenuCheck);
  }

  // The user may have maximised it, which would cover his work from then on.
  void TakeOwnSize() {
    if (window_.isMaximized()) window_.setGeometry(window_.normalGeometry());
    window_.setWindowState(Qt::WindowNoState);
  }

  void Place() {
    // The desktop puts a frame around it.
    constexpr int kFrame = 64;
    const bool is_where_it_was_put =
        placed_at_ && (window_.pos() - *placed_at_).manhattanLength() < kFrame;
    if (!is_where_it_was_put) wanted_ = WantedPlace(window_);
    const bool keeps_place = std::exchange(returns_, false) && placed_at_;
    placed_at_ = FreePlaceNear(keeps_place ? *placed_at_ : wanted_, window_);
    window_.move(*placed_at_);
  }

  QWidget& window_;
  const KeepInSight in_sight_;
  QPoint wanted_;
  std::optional<QPoint> placed_at_;
  QTimer menu_check_;
  bool returns_ = false;
};

}  // namespace

void ShowUnasked(QWidget& window) { Usher::Of(window).Show(); }

}  // namespace vexa
