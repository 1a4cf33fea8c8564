#include "ui/window/user_watch.h"

#include <QApplication>
#include <QDialog>
#include <QFocusEvent>
#include <QLineEdit>

#include "platform/os/clock.h"
#include "ui/window/keyboard.h"

namespace vexa {
namespace {

constexpr uint32_t kTypingPause = 1000;
// Enough to tell his first order after the return from the rest of a number.
constexpr uint32_t kReturnPause = 400;

UserWatch* watch_of_process = nullptr;

bool IsPassword(const QWidget& field) {
  const auto* edit = qobject_cast<const QLineEdit*>(&field);
  return edit && edit->echoMode() == QLineEdit::Password;
}

bool IsForm(const QObject& window) {
  return qobject_cast<const QDialog*>(&window) && window.findChild<QLineEdit*>();
}

}  // namespace

bool UserIsAt(const QWidget& place) { return !watch_of_process || watch_of_process->IsAt(place); }

UserWatch::UserWatch() {
  watch_of_process = this;
  last_input_ = TickCount();
  EndTyping();
  pause_end_.setSingleShot(true);
  connect(&pause_end_, &QTimer::timeout, this, &UserWatch::OnPauseEnd);
  qApp->installEventFilter(this);
  connect(qApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState now) {
    if (now == Qt::ApplicationActive) OnReturn();
  });
}

UserWatch::~UserWatch() { watch_of_process = nullptr; }

const UserWatch* UserWatch::Current() { return watch_of_process; }

bool UserWatch::IsAt(const QWidget& place) const {
  return !IsTyping() || place_ == &place || place.isAncestorOf(place_);
}

std::chrono::milliseconds UserWatch::IdleTime() const {
  return std::chrono::milliseconds(TickCount() - last_input_);
}

bool UserWatch::IsTyping() const { return TickCount() - last_key_ < pause_; }

void UserWatch::GoOnTyping() {
  last_key_ = last_input_ = TickCount();
  pause_end_.start(static_cast<int>(pause_));
  Q_EMIT UserMoved();
}

void UserWatch::EndTyping() {
  pause_ = 0;
  Q_EMIT UserMoved();
}

void UserWatch::OnPauseEnd() {
  if (IsTyping()) return pause_end_.start(static_cast<int>(pause_ - (TickCount() - last_key_)));
  Q_EMIT UserMoved();
}

bool UserWatch::eventFilter(QObject* watched, QEvent* event) {
  switch (event->type()) {
    case QEvent::KeyPress:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove:
    case QEvent::Wheel:
      // Ahead of the widget that it is for.
      if (watched->isWindowType() && event->spontaneous()) OnInput(*event);
      break;
    case QEvent::MetaCall:
    case QEvent::SockAct:
    case QEvent::Timer:
      acting_ = false;
      break;
    case QEvent::FocusIn:
      if (acting_ && watched == QApplication::focusWidget() &&
          static_cast<QFocusEvent*>(event)->reason() != Qt::ActiveWindowFocusReason) {
        place_ = QApplication::focusWidget();
      }
      break;
    case QEvent::Hide:
      if (IsForm(*watched)) OnFormClosed();
      if (watched == place_ && !event->spontaneous()) OnPlaceHidden();
      break;
    default:
      break;
  }
  return false;
}

void UserWatch::OnInput(const QEvent& input) {
  last_input_ = TickCount();
  if (input.type() == QEvent::MouseMove || input.type() == QEvent::Wheel) return;
  acting_ = true;
  if (input.type() == QEvent::MouseButtonPress) EndTyping();
  if (input.type() != QEvent::KeyPress) return;
  const QWidget* focus = QApplication::focusWidget();
  // More of it may come behind the Enter that unlocks a page, whatever has the keyboard there.
  if (focus && IsPassword(*focus)) acting_ = false;
  // A field shows at once that it gets his keys.
  if (!IsTyping() || (focus && IsTextField(*focus))) {
    place_ = focus;
    pause_ = kTypingPause;
  }
  GoOnTyping();
}

// Behind the Enter that closes it may come the number for its next field.
void UserWatch::OnFormClosed() {
  if (!acting_ || !IsTyping()) return;
  acting_ = false;
  place_ = nullptr;
  Q_EMIT UserMoved();
}

// A box has taken an answer from him, and no text.
void UserWatch::OnPlaceHidden() {
  if (acting_ || !IsTextField(*place_)) return EndTyping();
  pause_ = kTypingPause;
  GoOnTyping();
}

void UserWatch::OnReturn() {
  place_ = nullptr;
  pause_ = kReturnPause;
  GoOnTyping();
}

}  // namespace vexa
