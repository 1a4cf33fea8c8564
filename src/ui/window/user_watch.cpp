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

UserWatch* watch_of_process = nullptr;

bool IsForm(const QObject& window) {
  return qobject_cast<const QDialog*>(&window) && window.findChild<QLineEdit*>();
}

}  // namespace

bool UserIsAt(const QWidget& place) { return !watch_of_process || watch_of_process->IsAt(place); }

UserWatch::UserWatch() {
  watch_of_process = this;
  last_input_ = TickCount();
  EndTyping();
  qApp->installEventFilter(this);
  connect(qApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState now) {
    if (now == Qt::ApplicationActive) OnReturn();
  });
}

UserWatch::~UserWatch() { watch_of_process = nullptr; }

bool UserWatch::IsAt(const QWidget& place) const {
  return !IsTyping() || place_ == &place || place.isAncestorOf(place_);
}

std::chrono::milliseconds UserWatch::IdleTime() const {
  return std::chrono::milliseconds(TickCount() - last_input_);
}

bool UserWatch::IsTyping() const { return TickCount() - last_key_ < kTypingPause; }

void UserWatch::EndTyping() { last_key_ = TickCount() - kTypingPause; }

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
  if (!IsTyping()) place_ = QApplication::focusWidget();
  last_key_ = last_input_;
}

// Behind the Enter that closes it may come the number for its next field.
void UserWatch::OnFormClosed() {
  if (!acting_ || !IsTyping()) return;
  acting_ = false;
  place_ = nullptr;
}

// A box has taken an answer from him, and no text.
void UserWatch::OnPlaceHidden() {
  if (acting_ || !IsTextField(*place_)) return EndTyping();
  last_key_ = last_input_ = TickCount();
}

void UserWatch::OnReturn() {
  place_ = nullptr;
  last_key_ = last_input_ = TickCount();
}

}  // namespace vexa
