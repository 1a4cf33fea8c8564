/*
 * Puts a short-lived note into the window of a widget, where it hides as little as possible of
 * what the user may want to press. Both entry points go through ShowNote, which picks the spot and
 * replaces the note that LastNote remembers. After that a timer set by the length of the text, or
 * a condition looked at every 100 ms, ends the note. An event filter on the whole application ends
 * it earlier, at the next press.
 */
#include "ui/window/press_note.h"

#include <algorithm>
#include <chrono>
#include <tuple>
#include <vector>

#include <QAbstractButton>
#include <QApplication>
#include <QPointer>
#include <QTimer>

#include "platform/gui/free_place.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

constexpr std::chrono::milliseconds kTimeToRead{2000};
constexpr std::chrono::milliseconds kTimeForCharacter{80};

QRect RectIn(const QWidget& window, const QWidget& widget) {
  return {widget.mapTo(&window, QPoint()), widget.size()};
}

// Where a click trades, as far as the note could hide it.
std::vector<QRect> RectsToSpare(const QWidget& window, const QWidget& place) {
  std::vector<QRect> rects;
  for (const QWidget* widget : window.findChildren<QWidget*>()) {
    // An area around `place` would otherwise count against nearly every spot close to it.
    const bool holds_place = widget != &place && widget->isAncestorOf(&place);
    const bool is_kept_clear = IsKeptClearOfUnasked(*widget) && !holds_place;
    if (widget->isVisible() && (is_kept_clear || qobject_cast<const QAbstractButton*>(widget))) {
      rects.push_back(RectIn(window, *widget));
    }
  }
  return rects;
}

// Zero inside the rectangle. For x and y from 10 to 19 and the point (25, 8), the nearest is (19,
// 10) and the result 6 + 2 = 8.
int DistanceTo(const QRect& rect, QPoint point) {
  const QPoint nearest(std::clamp(point.x(), rect.left(), rect.right()),
                       std::clamp(point.y(), rect.top(), rect.bottom()));
  return (nearest - point).manhattanLength();
}

// In sight of the user's aim, the nearest spot that covers least.
QPoint SpotFor(QSize note, const QWidget& place) {
  constexpr int kStep = 8;
  constexpr int kSight = 320;
  constexpr QSize kPointer(16, 24);
  const QWidget& window = *place.window();
  const QPoint pointer = window.mapFromGlobal(QCursor::pos());
  const QRect spot = RectIn(window, place);
  const QPoint aim = spot.contains(pointer) ? pointer : spot.center();
  std::vector<QRect> spared = RectsToSpare(window, place);
  spared.emplace_back(aim, kPointer);

  const auto cost = [&](QPoint at) {
    const QRect covered(at, note);
    int area = 0;
    for (const QRect& other : spared) {
      const QRect common = other & covered;
      area += common.isEmpty() ? 0 : common.width() * common.height();
    }
    // Tuples compare the area first, so distance decides only between spots that cover equally
    // much.
    return std::tuple(area, DistanceTo(covered, aim));
  };
  const QRect room = window.rect() & QRect(aim, QSize()).adjusted(-kSight, -kSight, kSight, kSight);
  // The corner is listed unconditionally, so there is a spot to return even when the note is
  // larger than the room.
  std::vector<QPoint> spots{room.topLeft()};
  for (int y = room.top(); y + note.height() <= room.bottom(); y += kStep) {
    for (int x = room.left(); x + note.width() <= room.right(); x += kStep)
      spots.emplace_back(x, y);
  }
  return *std::ranges::min_element(spots, {}, cost);
}

class PressNote : public EToolTip {
 public:
  explicit PressNote(QWidget& window) : EToolTip(&window) {
    setObjectName("PressNote");
    setAttribute(Qt::WA_TransparentForMouseEvents);
    qApp->installEventFilter(this);
  }

  void End() {
    // Deletion waits for the event loop, because the caller may be the note's own event filter or
    // its child timer.
    Hide();
    deleteLater();
  }

 private:
  // Ahead of the widget that it is for, which may have a note of its own to show.
  bool eventFilter(QObject* watched, QEvent* event) override {
    const QEvent::Type type = event->type();
    const bool is_press = type == QEvent::MouseButtonPress || type == QEvent::MouseButtonDblClick ||
                          type == QEvent::KeyPress;
    // Qt delivers input to the QWindow first and then to widgets. Reacting to the latter too would
    // end a note that the press has just brought up.
    if (is_press && watched->isWindowType()) End();
    return false;
  }
};

// The only one.
QPointer<PressNote>& LastNote() {
  static QPointer<PressNote> last;
  return last;
}

PressNote& ShowNote(QWidget& place, const QString& text) {
  QPointer<PressNote>& last = LastNote();
  // The pointer is null if the note has already gone, by End or with its window.
  delete last;
  last = new PressNote(*place.window());
  last->ShowAt(SpotFor(EToolTip::MeasureText(text), place), text);
  return *last;
}

}  // namespace

void TellHeldBack(QWidget& place, const QString& why) {
  PressNote& note = ShowNote(place, why);
  // With the note as context, the call lapses if the note is deleted sooner.
  QTimer::singleShot(
      std::max<std::chrono::milliseconds>(kTimeToRead, why.size() * kTimeForCharacter), &note,
      &PressNote::End);
}

void TellWhile(QWidget& place, const QString& text, std::function<bool()> holds) {
  constexpr std::chrono::milliseconds kLook{100};
  if (LastNote() && LastNote()->isVisible()) return;
  PressNote& note = ShowNote(place, text);
  // As a child of the note the timer dies with it, so `holds` is not asked afterwards.
  auto* clock = new QTimer(&note);
  QObject::connect(clock, &QTimer::timeout, &note, [&note, holds = std::move(holds)] {
    if (!holds()) note.End();
  });
  clock->start(kLook);
}

}  // namespace vexa
