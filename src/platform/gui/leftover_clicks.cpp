#include "platform/gui/leftover_clicks.h"

#include <QApplication>
#include <QMouseEvent>
#include <QPointer>
#include <QStyleHints>
#include <QWidget>
#include <QWindow>

#include "platform/gui/slip.h"
#include "platform/os/clock.h"

namespace vexa {
namespace {

bool IsPress(const QEvent& event) {
  return event.type() == QEvent::MouseButtonPress || event.type() == QEvent::MouseButtonDblClick;
}

// All others, such as those that a web page sends to its items, go by untouched.
bool Matters(QEvent::Type type) {
  constexpr QEvent::Type kTypes[] = {QEvent::MouseButtonPress,
                                     QEvent::MouseButtonDblClick,
                                     QEvent::MouseButtonRelease,
                                     QEvent::MouseMove,
                                     QEvent::Enter,
                                     QEvent::Close,
                                     QEvent::Hide};
  return std::ranges::count(kTypes, type) > 0;
}

// Wayland tells no program where its windows are.
bool KnowsWindowPlaces() {
  static const bool knows = !QGuiApplication::platformName().startsWith("wayland");
  return knows;
}

QRect GlobalRect(const QWidget& widget) { return {widget.mapToGlobal(QPoint()), widget.size()}; }

bool IsPopup(const QWidget* widget) { return widget && widget->windowType() == Qt::Popup; }

}  // namespace

std::optional<LeftoverClicks::Press> LeftoverClicks::last_press;
std::optional<LeftoverClicks::Press> LeftoverClicks::uncovering_press;

class LeftoverClicks::PressWatch : public QObject {
 public:
  PressWatch() : QObject(qApp) { qApp->installEventFilter(this); }

 private:
  bool eventFilter(QObject* watched, QEvent* event) override {
    const QEvent::Type type = event->type();
    if (!Matters(type)) return false;
    if (watched->isWindowType() && IsPress(*event)) {
      const auto& press = *static_cast<QMouseEvent*>(event);
      last_press = {press.timestamp(), press.globalPosition()};
      clock_lead_ = press.timestamp() - TickCount();
      // Whoever has pressed elsewhere since has seen it.
      if (uncovering_press && !IsSlip(last_press->place - uncovering_press->place)) {
        uncovering_press.reset();
      }
    }
    if (type == QEvent::Close && watched->isWindowType()) {
      OnClosing(*static_cast<QWindow*>(watched));
    }
    if (type == QEvent::Hide && watched == pressed_.data()) OnGone(PlaceOfGone());
    if (after_it_ && after_it_->Include(*watched, *event)) return true;
    if (!watched->isWidgetType()) return false;
    auto* widget = static_cast<QWidget*>(watched);
    if (IsPress(*event) && last_press) {
      pressed_ = widget;
      pressed_at_ = GlobalRect(*widget);
    }
    return IsPopup(widget) && IsUnaimed(*widget, *event);
  }

  // Its page or window may have gone with it.
  QRect PlaceOfGone() const {
    QRect place = pressed_at_;
    for (const QWidget* part = pressed_; part && !part->isVisible(); part = part->parentWidget()) {
      place |= GlobalRect(*part);
    }
    return place;
  }

  // By a press on its frame, which only the window manager has seen.
  void OnClosing(const QWindow& window) {
    const QPoint pointer = QCursor::pos();
    if (!window.frameGeometry().contains(pointer) || window.geometry().contains(pointer)) return;
    last_press = {TickCount() + clock_lead_, pointer};
    pressed_ = nullptr;
    OnGone(window.frameGeometry());
  }

  // One beside an open list goes to it, too, but closes it knowingly.
  void OnGone(const QRect& place) {
    if (!place.contains(last_press->place.toPoint())) return;
    uncovering_press = last_press;
    after_it_.emplace();
  }

  // A menu lies under the hand that has opened it, and that may slip or click again.
  bool IsUnaimed(const QWidget& menu, const QEvent& event) const {
    const bool is_release = event.type() == QEvent::MouseButtonRelease;
    if (!is_release && !IsPress(event)) return false;
    const auto& mouse = static_cast<const QMouseEvent&>(event);
    if (mouse.button() == Qt::LeftButton) return is_release && EndsSlip(mouse);
    // A press beside it closes it.
    return is_release || menu.rect().contains(mouse.position().toPoint());
  }

  // One drag may open a menu and pick there.
  bool EndsSlip(const QMouseEvent& release) const {
    if (!last_press || IsPopup(pressed_)) return false;
    return IsSlip(release.globalPosition() - last_press->place);
  }

  QPointer<QWidget> pressed_;
  // It may be laid out anew before it goes.
  QRect pressed_at_;
  // What the time of a press is ahead of the program's clock.
  uint64_t clock_lead_ = 0;
  // Since that has gone.
  std::optional<LeftoverClicks> after_it_;
};

void LeftoverClicks::WatchPresses() {
  static QPointer<QObject> watch;
  if (!watch) watch = new PressWatch;
}

bool LeftoverClicks::HaveUncovered(const QMouseEvent& press) {
  constexpr uint64_t kTimeToAim = 1000;
  if (!uncovering_press || press.timestamp() - uncovering_press->made_at >= kTimeToAim)
    return false;
  const QPointF way = press.globalPosition() - uncovering_press->place;
  return way.manhattanLength() <= QGuiApplication::styleHints()->mouseDoubleClickDistance();
}

LeftoverClicks::LeftoverClicks(std::chrono::milliseconds time_to_read)
    : last_(last_press), read_at_(last_ ? last_->made_at + time_to_read.count() : 0) {}

// Before it reaches a widget, which would get the keyboard. Some act on the release alone.
bool LeftoverClicks::Include(const QObject& receiver, const QEvent& event) {
  if (!event.isPointerEvent() || !receiver.isWindowType()) return false;
  FollowPointer(event);
  if (event.type() == QEvent::MouseButtonRelease) return std::exchange(has_taken_press_, false);
  if (!IsPress(event)) return false;
  const uint64_t now = static_cast<const QMouseEvent&>(event).timestamp();
  const uint64_t interval = QGuiApplication::styleHints()->mouseDoubleClickInterval();
  // An impatient series goes on with each press.
  has_taken_press_ =
      last_ && (now - std::exchange(last_->made_at, now) < interval || now < read_at_);
  if (!has_taken_press_) last_.reset();
  return has_taken_press_;
}

void LeftoverClicks::FollowPointer(const QEvent& event) {
  const bool enters = event.type() == QEvent::Enter;
  if (!last_ || !(enters || event.type() == QEvent::MouseMove || IsPress(event))) return;
  const QPointF place = static_cast<const QSinglePointEvent&>(event).globalPosition();
  if (enters && !KnowsWindowPlaces()) *last_ = {last_->made_at, place};
  if (!IsSlip(place - last_->place)) last_.reset();
}

}  // namespace vexa
