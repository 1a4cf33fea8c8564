#include "platform/gui/free_place.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include <QApplication>
#include <QScreen>

#include "platform/gui/window_manager.h"

namespace vexa {
namespace {

constexpr char kKeptClearOfUnasked[] = "keptClearOfUnasked";
constexpr char kKeptClearOfQuestions[] = "keptClearOfQuestions";

bool IsSmallWindow(const QWidget& widget) { return widget.isWindow() && !IsMainWindow(widget); }

// A question may lie over the small window that it is about.
bool IsInTheWayOf(const QWidget& window, const QWidget& widget) {
  if (!widget.isVisible()) return false;
  if (window.isModal()) return widget.property(kKeptClearOfQuestions).toBool();
  return IsSmallWindow(widget) || IsKeptClearOfUnasked(widget);
}

std::vector<QRect> TakenPlaces(const QWidget& window) {
  std::vector<QRect> taken;
  for (const QWidget* widget : QApplication::allWidgets()) {
    if (widget == &window || !IsInTheWayOf(window, *widget)) continue;
    taken.emplace_back(widget->mapToGlobal(QPoint()), widget->size());
  }
  return taken;
}

}  // namespace

QPoint FreePlaceNear(QPoint wanted, const QWidget& window) {
  constexpr int kStep = 16;
  // A title bar needs some, and those of KDE and GNOME are tall.
  constexpr int kClearance = 48;
  const QScreen* screen = QGuiApplication::screenAt(wanted);
  const QRect room = (screen ? screen : window.screen())->availableGeometry();
  const std::vector<QRect> taken = TakenPlaces(window);
  const QPoint pointer = QCursor::pos();  // The window system's answer takes a while.
  const auto cost = [&](QPoint place) {
    const QRect covered =
        QRect(place, window.size()).adjusted(-kClearance, -kClearance, kClearance, kClearance);
    int area = 0;
    for (const QRect& other : taken) {
      const QRect common = other & covered;
      area += common.isEmpty() ? 0 : common.width() * common.height();
    }
    return std::tuple(covered.contains(pointer), area, (place - wanted).manhattanLength());
  };
  std::vector<QPoint> places{wanted};
  for (int y = room.top() + kClearance; y + window.height() <= room.bottom(); y += kStep) {
    for (int x = room.left(); x + window.width() <= room.right(); x += kStep) {
      places.emplace_back(x, y);
    }
  }
  return *std::ranges::min_element(places, {}, cost);
}

void KeepClearOfUnasked(QWidget& area) { area.setProperty(kKeptClearOfUnasked, true); }

bool IsKeptClearOfUnasked(const QWidget& widget) {
  return widget.property(kKeptClearOfUnasked).toBool();
}

void KeepClearOfQuestions(QWidget& area) { area.setProperty(kKeptClearOfQuestions, true); }

}  // namespace vexa
