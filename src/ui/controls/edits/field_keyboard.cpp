#include "ui/controls/edits/field_keyboard.h"

#include <QApplication>
#include <QMouseEvent>

#include "platform/os/prompt.h"
#include "ui/controls/edits/xp_edit.h"
#include "ui/controls/focus_events.h"
#include "ui/window/keyboard.h"

namespace vexa {
namespace {

// A window manager hands the keyboard over just before the press that it came with.
constexpr int kPressFollowsMs = 200;

bool TakesWords(const QLineEdit& field) {
  constexpr auto kOthers = Qt::ImhFormattedNumbersOnly | Qt::ImhLatinOnly | Qt::ImhHiddenText;
  return !(field.inputMethodHints() & kOthers);
}

// The wheel gives way under a finger that turns it, and a dragged row may be let go anywhere. What
// either puts in would join the number.
bool MayBringText(const QEvent& event) {
  return event.type() == QEvent::DragEnter ||
         (event.isSinglePointEvent() &&
          static_cast<const QSinglePointEvent&>(event).button() == Qt::MiddleButton);
}

}  // namespace

FieldKeyboard::FieldKeyboard(QLineEdit* field, QWidget* holder)
    : QObject(field), field_(*field), holder_(*holder) {
  field->installEventFilter(this);
  if (holder != field) holder->installEventFilter(this);
  connect(FocusEvents::Of(holder), &FocusEvents::OnEnter, this, &FieldKeyboard::SelectText);
  // Qt raises the first of these only for the user's changes, and then before the second.
  connect(field, &QLineEdit::textEdited, this, [this] { is_typed_ = true; });
  connect(field, &QLineEdit::textChanged, this, &FieldKeyboard::SelectWhatWasWritten);
}

bool FieldKeyboard::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::FocusIn && watched == &holder_) {
    const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
    if (reason == Qt::MouseFocusReason || reason == Qt::ActiveWindowFocusReason) {
      fresh_.start(kPressFollowsMs, this);
    }
    return false;
  }
  // An input method would hold the letters of a code back, and commit them with the digits behind
  // them, or as a word.
  if (event->type() == QEvent::InputMethodQuery && !TakesWords(field_)) {
    static_cast<QInputMethodQueryEvent*>(event)->setValue(Qt::ImEnabled, false);
    return true;
  }
  if (watched != &field_) return false;
  if (MayBringText(*event) && !TakesWords(field_)) return true;
  if (event->type() == QEvent::MouseButtonPress) {
    return TakePress(*static_cast<QMouseEvent*>(event));
  }
  return event->type() == QEvent::MouseMove && TakeMove(*static_cast<QMouseEvent*>(event));
}

void FieldKeyboard::timerEvent(QTimerEvent*) { fresh_.stop(); }

bool FieldKeyboard::TakePress(const QMouseEvent& press) {
  first_press_.reset();
  if (press.button() != Qt::LeftButton) return false;
  const bool is_untouched =
      std::exchange(awaits_click_, false) && field_.selectedText() == field_.text();
  if (!fresh_.isActive() && !is_untouched) return false;
  fresh_.stop();
  first_press_ = press.pos();
  field_.selectAll();
  return true;
}

// A hand that shakes while it clicks has not selected a part of the text.
bool FieldKeyboard::TakeMove(const QMouseEvent& move) {
  if (!first_press_ || !(move.buttons() & Qt::LeftButton)) return false;
  const int distance = (move.pos() - *first_press_).manhattanLength();
  if (distance < QApplication::startDragDistance()) return true;
  field_.setCursorPosition(field_.cursorPositionAt(*std::exchange(first_press_, std::nullopt)));
  return false;
}

void FieldKeyboard::SelectText() {
  field_.selectAll();
  awaits_click_ = true;
}

// Also behind a box, which will give the keyboard back.
void FieldKeyboard::SelectWhatWasWritten() {
  const bool is_written = !std::exchange(is_typed_, false);
  if (is_written && !field_.isReadOnly() && field_.window()->focusWidget() == &holder_) {
    SelectText();
  }
}

void WriteInField(QLineEdit& field, const QString& text) {
  if (field.text() != text) field.setText(text);
}

QString TextAfterTyping(const QLineEdit& field, QChar typed) {
  const int start = field.hasSelectedText() ? field.selectionStart() : field.cursorPosition();
  return field.text().replace(start, field.selectedText().size(), typed);
}

bool BeginsNumber(const QKeyEvent& key) {
  const QString text = key.text();
  return text.size() == 1 && QStringView(u"0123456789.-").contains(text[0]) &&
         !(key.modifiers() & (Qt::ControlModifier | Qt::AltModifier));
}

bool HasWholeNumbers(const QWidget& fields) {
  for (TXPEdit* field : fields.findChildren<TXPEdit*>()) {
    const bool is_typed_into = field->isVisible() && field->isEnabled() && !field->isReadOnly();
    if (!is_typed_into || !field->HoldsBrokenNumber()) continue;
    MoveKeyboard(*field);
    field->selectAll();
    ShowWarning(kBrokenNumberText, "提示");
    return false;
  }
  return true;
}

}  // namespace vexa
