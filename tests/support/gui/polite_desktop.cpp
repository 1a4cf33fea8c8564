/*
 * Records which windows were activated, and when one that asked not to be is activated all the
 * same, activates the latest visible holder in its place.
 */
#include "support/gui/polite_desktop.h"

#include <algorithm>
#include <ranges>

#include <QApplication>
#include <QEvent>

namespace vexa {

PoliteDesktop::PoliteDesktop() : holders_{QApplication::activeWindow()} {
  qApp->installEventFilter(this);
}

bool PoliteDesktop::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() != QEvent::WindowActivate || !watched->isWidgetType()) return false;
  auto& window = static_cast<QWidget&>(*watched);
  if (!window.isWindow()) return false;
  // Drops deleted windows too, which the search below relies on when it dereferences each holder.
  // Removing the window's older entry keeps it listed once, at its newest place.
  std::erase_if(holders_, [&](const auto& holder) { return !holder || holder == &window; });
  if (!window.testAttribute(Qt::WA_ShowWithoutActivating)) {
    holders_.emplace_back(&window);
    return false;
  }
  const auto latest = std::views::reverse(holders_);
  const auto front = std::ranges::find_if(latest, [](const auto& it) { return it->isVisible(); });
  if (front != latest.end()) (*front)->activateWindow();
  return false;
}

}  // namespace vexa
