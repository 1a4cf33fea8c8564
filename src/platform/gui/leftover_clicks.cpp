#include "platform/gui/leftover_clicks.h"

#include <QApplication>
#include <QMouseEvent>
#include <QStyleHints>

namespace vexa {
namespace {

bool IsPress(const QEvent& event) {
  return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
}

// Wayland tells no program where its windows are.
bool KnowsWindowPlaces() {
  static const bool knows = !QGuiApplication::platformName().startsWith("wayland");
  return knows;
}

}  // namespace

std::optional<LeftoverClicks::Press> LeftoverClicks::last_press;

class LeftoverClicks::PressWatch : public QObject {
 public:
  PressWatch() : QObject(qApp) { qApp->installEventFilter(this); }

 private:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (watched->isWindowType() && IsPress(*event)) {
      const auto& press = *static_cast<QMouseEvent*>(event);
      last_press = {press.timestamp(), press.globalPosition()};
    }
    return false;
  }
};

void LeftoverClicks::WatchPresses() { new PressWatch; }

LeftoverClicks::LeftoverClicks() : first_(last_press) {}

bool LeftoverClicks::Include(const QObject& receiver, const QEvent& event) {
  const bool is_of_pointer =
      IsPress(event) || event.type() == QEvent::MouseMove || event.type() == QEvent::Enter;
  if (!first_ || !is_of_pointer) return false;
  const auto& input = static_cast<const QSinglePointEvent&>(event);
  if (receiver.isWindowType()) FollowPointer(input);
  const uint64_t interval = QGuiApplication::styleHints()->mouseDoubleClickInterval();
  return first_ && receiver.isWidgetType() && IsPress(event) &&
         input.timestamp() - first_->made_at < interval;
}

void LeftoverClicks::FollowPointer(const QSinglePointEvent& event) {
  if (event.type() == QEvent::Enter && !KnowsWindowPlaces()) first_->place = event.globalPosition();
  const QPointF way = event.globalPosition() - first_->place;
  if (way.manhattanLength() > QGuiApplication::styleHints()->mouseDoubleClickDistance()) {
    first_.reset();
  }
}

}  // namespace vexa
