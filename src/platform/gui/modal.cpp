#include "platform/gui/modal.h"

#include <algorithm>

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QMessageBox>
#include <QTimer>
#include <QWindow>

#include "platform/gui/held_keys.h"
#include "platform/gui/leftover_clicks.h"
#include "platform/gui/mouse_press.h"
#include "platform/gui/window_manager.h"
#include "platform/os/clock.h"

namespace vexa {
namespace {

bool IsQuestion(const QDialog& dialog) {
  const auto* box = qobject_cast<const QMessageBox*>(&dialog);
  return box && box->buttons().size() > 1;
}

bool IsEnter(int key) { return key == Qt::Key_Return || key == Qt::Key_Enter; }

bool IsLetterOrDigit(const QKeyEvent& key) {
  return !key.text().isEmpty() && key.text().front().isLetterOrNumber();
}

// A dialog may open under the pointer, or while a key is still down. What is left of the double
// click or the held key that has opened it must not answer it, and no Enter a question that came
// between another key and itself: that one was typed unseeing.
class LeftoverInput : public QObject {
 public:
  LeftoverInput(const QDialog& dialog, Opened opened)
      : takes_text_(!qobject_cast<const QMessageBox*>(&dialog)),
        clicks_(std::chrono::seconds(IsQuestion(dialog) ? 1 : 0)) {
    if (opened == Opened::kByProgram) came_at_ = TickCount();
    const std::optional<HeldKeys::Press> opener = HeldKeys::LastPress();
    if (opener && !IsEnter(opener->key) && IsQuestion(dialog)) asked_at_ = opener->made_at;
  }

  // The next Enter, if it comes at once, is meant for that.
  void OnBusyElsewhere() { came_at_ = TickCount(); }
  void OnClickElsewhere() {
    OnBusyElsewhere();
    has_clicked_elsewhere_ = true;
  }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (clicks_.Include(*watched, *event)) return true;
    // An Enter right behind that click would answer the dialog that is left.
    if (event->type() == QuestionTakenBack::kType) OnBusyElsewhere();
    if (event->type() == QEvent::KeyRelease && watched->isWindowType()) {
      OnRelease(*static_cast<QKeyEvent*>(event));
    }
    if (event->type() != QEvent::KeyPress || !watched->isWidgetType()) return false;
    const auto& key = *static_cast<QKeyEvent*>(event);
    key_is_up_ |= !key.isAutoRepeat();
    return !key_is_up_ || ComesUnseeing(key);
  }

 private:
  // An Enter or a space that has ended what had the keyboard before, such as another program's
  // message or a dark screen, comes here with its release alone. Who sees no effect at once may
  // have pressed it again.
  void OnRelease(const QKeyEvent& key) {
    const bool answers = IsEnter(key.key()) || key.key() == Qt::Key_Space;
    const bool is_from_here = key.isAutoRepeat() || HeldKeys::IsDown(key.key());
    if (answers && !takes_text_ && !is_from_here) OnBusyElsewhere();
  }

  bool ComesUnseeing(const QKeyEvent& key) {
    constexpr uint64_t kTimeToRead = 500;
    constexpr uint32_t kTimeToNotice = 1000;
    // The Enter behind that one may be for the next field.
    if (IsEnter(key.key()) && std::exchange(fills_field_, false)) OnBusyElsewhere();
    const bool has_just_come = came_at_ && TickCount() - *came_at_ < kTimeToNotice;
    if (IsEnter(key.key())) {
      const bool is_unread = asked_at_ && key.timestamp() - *asked_at_ < kTimeToRead;
      const bool is_held = !takes_text_ && key.isAutoRepeat();
      return has_just_come || is_unread || is_held;
    }
    if (takes_text_) return false;
    // A code is for a field behind the box, and the Enter at its end, too. Who types on is still
    // busy elsewhere, and a space would press the button with the keyboard.
    const bool is_text = IsLetterOrDigit(key);
    fills_field_ |= is_text && has_clicked_elsewhere_;
    if (!is_text && !has_just_come) return false;
    OnBusyElsewhere();
    return key.key() == Qt::Key_Space;
  }

  const bool takes_text_;
  // Not every desktop lets a question open clear of the pointer.
  LeftoverClicks clicks_;
  bool key_is_up_ = false;
  bool has_clicked_elsewhere_ = false;
  // Such as the price, after a click there. The Enter at its end may come late.
  bool fills_field_ = false;
  // By the time of the key that has opened the question.
  std::optional<uint64_t> asked_at_;
  // When the program has opened the dialog, or the last key that was meant for something else.
  std::optional<uint32_t> came_at_;
};

// Qt gives nobody a click on what a question blocks. One on another button than that which has
// asked means that one instead, and takes the question back. A click anywhere else may have been
// aimed at the question and missed it. Wayland tells no program where its windows are.
class ChangeOfMind : public QObject {
 public:
  ChangeOfMind(QDialog& question, LeftoverInput& leftover, QPointer<QWidget>& next_window)
      : question_(&question), leftover_(leftover), next_window_(next_window) {
    constexpr std::chrono::milliseconds kLookInterval{20};
    if (!HeldKeys::LastPress()) asker_ = QApplication::widgetAt(last_press_.place);
    const bool knows_places = !QGuiApplication::platformName().startsWith("wayland");
    if (!IsQuestion(question) || !knows_places) return;
    startTimer(kLookInterval, Qt::PreciseTimer);
    qApp->installEventFilter(this);
  }

 protected:
  void timerEvent(QTimerEvent*) override { Look(); }

  // When this thread was held up, the Enter behind a click comes before the timer, and a second one
  // before the question that has gone has ended its run.
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() != QEvent::KeyPress || !watched->isWindowType()) return false;
    Look();
    return question_ && watched == question_->windowHandle() && !question_->isVisible();
  }

 private:
  void Look() {
    if (!question_ || !question_->isVisible()) return;
    const MousePress before = std::exchange(last_press_, MousePress::Last());
    const bool is_new = last_press_.made_at != before.made_at;
    QWidget* pressed = is_new ? QApplication::widgetAt(last_press_.place) : nullptr;
    if (!pressed || !IsBlocked(*pressed->window())) return;
    auto* button = qobject_cast<QAbstractButton*>(pressed);
    if (!button) {
      asker_.clear();  // The next press there may be for what he has clicked.
      return leftover_.OnClickElsewhere();
    }
    if (pressed == asker_) return;
    QWidget* keyboard = next_window_ ? next_window_->focusWidget() : nullptr;
    next_window_ = pressed->window();
    for (QWidget* widget : {keyboard, next_window_->focusWidget(), pressed}) {
      QuestionTakenBack taken_back(*pressed);
      if (widget) QApplication::sendEvent(widget, &taken_back);
    }
    question_->reject();
    // Qt has dropped the press. The asker first has to learn that it is declined.
    const bool chooses = button->isCheckable() && last_press_.button != Qt::RightButton;
    if (chooses && !IsBlocked(*next_window_)) {
      QTimer::singleShot(0, button, &QAbstractButton::click);
    }
  }

  // Another question may have come over this one. Both go.
  bool IsBlocked(const QWidget& window) const {
    const QWidget* front = QApplication::activeModalWidget();
    return front && !Holds(*front, window) && !Holds(*question_, window);
  }
  static bool Holds(const QWidget& dialog, const QWidget& window) {
    const QWindow* own = dialog.windowHandle();
    return own == window.windowHandle() || own->isAncestorOf(window.windowHandle());
  }

  const QPointer<QDialog> question_;
  LeftoverInput& leftover_;
  QPointer<QWidget>& next_window_;
  MousePress last_press_ = MousePress::Last();
  QPointer<QWidget> asker_;
};

// On Wayland a click on a window that the dialog blocks takes the keyboard there, where neither
// Enter nor Escape would answer.
void KeepKeyboard(QDialog& dialog) {
  QObject::connect(qApp, &QGuiApplication::focusWindowChanged, &dialog, [&dialog](QWindow* front) {
    const QWindow* own = dialog.windowHandle();
    const bool is_in_front = QApplication::activeModalWidget() == &dialog;
    const bool is_blocked = front && own && front != own && !own->isAncestorOf(front);
    if (is_in_front && is_blocked) dialog.activateWindow();
  });
}

// A click on a window that the dialog blocks brings that window up. Openbox hands the keyboard to
// the dialog if both have one owner, and leaves it covered. Without an owner, the window gets the
// keyboard, and Qt brings up the dialog instead. On Wayland it would stay below.
void LeaveOwner(QDialog& dialog) {
  if (QGuiApplication::platformName().startsWith("wayland")) return;
  dialog.createWinId();
  dialog.windowHandle()->setTransientParent(nullptr);
}

bool StaysOnTop(const QWidget* window) {
  return window->isVisible() && window->windowFlags().testFlag(Qt::WindowStaysOnTopHint);
}

// When a dialog goes, Qt lights up what lies under the pointer, and forgets to put it out again.
void ForgetPointer() {
  QEvent leave(QEvent::Leave);
  if (QWidget* under = QApplication::widgetAt(QCursor::pos())) {
    QApplication::sendEvent(under, &leave);
  }
}

// The desktop may pass a tool window over, or hand the keyboard to a window that has come unasked
// beside the dialog.
void ReturnKeyboard(QWidget* window) {
  const bool in_use = QGuiApplication::applicationState() == Qt::ApplicationActive;
  if (in_use && window && window->isVisible()) window->activateWindow();
}

}  // namespace

int RunModal(QDialog* dialog, Opened opened) {
  const QPointer<QDialog> alive(dialog);
  const int result = RunModalAndKeep(*dialog, opened);
  delete alive.data();
  return result;
}

int RunModalAndKeep(QDialog& dialog, Opened opened) {
  // Such a window would hide the dialog, and could not be closed while the dialog blocks it.
  if (std::ranges::any_of(QApplication::topLevelWidgets(), StaysOnTop)) {
    dialog.setWindowFlag(Qt::WindowStaysOnTopHint);
    LeaveOwner(dialog);
  }
  QPointer<QWidget> next_window = HeldKeys::WindowInUse();
  LeftoverInput leftover(dialog, opened);
  qApp->installEventFilter(&leftover);
  KeepKeyboard(dialog);
  HearClicksBeside(dialog);
  LeaveKeyboardToOthers(dialog);
  std::optional<ChangeOfMind> change_of_mind;
  if (opened == Opened::kByUser) change_of_mind.emplace(dialog, leftover, next_window);
  const KeepInSight in_sight(dialog);
  const int result = dialog.exec();
  ForgetPointer();
  ReturnKeyboard(next_window);
  return result;
}

void DeclineQuestion() {
  auto* dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
  if (dialog && IsQuestion(*dialog)) dialog->reject();
}

}  // namespace vexa
