#include "platform/gui/leftover_clicks.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QStyleHints>
#include <QWidget>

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
    if (event->type() == QEvent::Hide && IsPressed(*watched)) after_it_.emplace();
    if (after_it_ && after_it_->Include(*watched, *event)) return true;
    if (watched->isWidgetType() && IsPress(*event)) {
      after_it_.reset();
      pressed_ = watched;
    }
    return false;
  }

  // A press beside an open list goes to it, too, but closes it knowingly.
  bool IsPressed(const QObject& object) const {
    if (&object != pressed_ || !last_press) return false;
    const auto& widget = static_cast<const QWidget&>(object);
    return widget.rect().contains(widget.mapFromGlobal(last_press->place.toPoint()));
  }

  const QObject* pressed_ = nullptr;
  // Since that has gone.
  std::optional<LeftoverClicks> after_it_;
};

void LeftoverClicks::WatchPresses() {
  static QPointer<QObject> watch;
  if (!watch) watch = new PressWatch;
}

LeftoverClicks::LeftoverClicks() : last_(last_press) {}

bool LeftoverClicks::Include(const QObject& receiver, const QEvent& event) {
  const bool is_of_pointer =
      IsPress(event) || event.type() == QEvent::MouseMove || event.type() == QEvent::Enter;
  if (!last_ || !is_of_pointer) return false;
  const auto& input = static_cast<const QSinglePointEvent&>(event);
  if (receiver.isWindowType()) FollowPointer(input);
  if (!last_ || !receiver.isWidgetType() || !IsPress(event)) return false;
  const uint64_t interval = QGuiApplication::styleHints()->mouseDoubleClickInterval();
  // An impatient series goes on with each press.
  return input.timestamp() - std::exchange(last_->made_at, input.timestamp()) < interval;
}

void LeftoverClicks::FollowPointer(const QSinglePointEvent& event) {
  if (event.type() == QEvent::Enter && !KnowsWindowPlaces()) last_->place = event.globalPosition();
  const QPointF way = event.globalPosition() - last_->place;
  if (way.manhattanLength() > QGuiApplication::styleHints()->mouseDoubleClickDistance()) {
    last_.reset();
  }
}

}  // namespace vexa
