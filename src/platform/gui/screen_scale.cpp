#include "platform/gui/screen_scale.h"

#include <xcb/xcb.h>

#include <QApplication>
#include <QScreen>
#include <QTimer>
#include <QWindow>
#include <qpa/qplatformwindow.h>

#include "platform/gui/window_manager.h"

namespace vexa {
namespace {

// The screen, its scale and the windows change one by one.
constexpr std::chrono::milliseconds kTimeToChange{500};

// A request for the place that the window has is answered with that, and with its size.
void AskForSize(const QWindow& window) {
  const QPoint place = window.handle()->geometry().topLeft();
  const int32_t values[] = {place.x(), place.y()};
  auto* server = qApp->nativeInterface<QNativeInterface::QX11Application>()->connection();
  xcb_configure_window(server, window.winId(), XCB_CONFIG_WINDOW_X | XCB_CONFIG_WINDOW_Y, values);
  xcb_flush(server);
}

// GNOME counts the size in logical pixels, and leaves the window as it was if that does not change.
void RenewSize(QWidget& window) {
  window.update();  // What keeps its logical size would keep its old picture.
  if (window.isMaximized() || window.isFullScreen()) return;
  const int least = window.minimumWidth();
  if (least == window.maximumWidth()) return window.setFixedWidth(least ^ 1);
  window.resize(window.width() + (window.width() > least ? -1 : 1), window.height());
}

// Qt draws by the new scale, but goes on with the sizes that it has worked out by the old one.
void TakeNewScale() {
  for (QWidget* window : QApplication::topLevelWidgets()) {
    if (!window->isVisible()) continue;
    AskForSize(*window->windowHandle());
    QTimer::singleShot(kTimeToChange, window, [window] { RenewSize(*window); });
  }
}

}  // namespace

void FollowScale() {
  if (QGuiApplication::platformName() != "xcb" || !IsOnGnome()) return;
  auto* change = new QTimer(qApp);
  change->setSingleShot(true);
  change->setInterval(kTimeToChange);
  change->callOnTimeout(&TakeNewScale);
  // Qt tells of no new scale, and it may be the old one again by then.
  const auto watch = [change](const QScreen* screen) {
    QObject::connect(screen, &QScreen::geometryChanged, change, qOverload<>(&QTimer::start));
  };
  std::ranges::for_each(QGuiApplication::screens(), watch);
  QObject::connect(qApp, &QGuiApplication::screenAdded, change, watch);
}

}  // namespace vexa
