#include "ui/controls/edits/xp_edit.h"

#include <QApplication>
#include <QKeyEvent>
#include <QMetaMethod>
#include <QValidator>

#include "platform/os/gbk.h"
#include "ui/controls/edits/field_keyboard.h"
#include "ui/controls/focus_events.h"
#include "ui/controls/wheel.h"
#include "ui/style/xp_style.h"

namespace vexa {
namespace {

bool IsAsciiDigit(QChar character) { return character >= u'0' && character <= u'9'; }

int GbkLength(QStringView text) { return static_cast<int>(Gbk(text).size()); }

bool TypesText(const QKeyEvent& event) {
  return !event.text().isEmpty() && event.text().front().isPrint() &&
         !(event.modifiers() & Qt::ControlModifier);
}

// Cuts off the end of what the user has just put in, which lies before the caret.
void LimitTyped(QString& text, int& caret, int bytes) {
  int start = caret;
  for (int excess = GbkLength(text) - bytes; excess > 0 && start > 0;) {
    const int units = start > 1 && text[start - 1].isLowSurrogate() ? 2 : 1;
    start -= units;
    excess -= GbkLength(QStringView(text).sliced(start, units));
  }
  text.remove(start, caret - start);
  caret = start;
}

}  // namespace

// Qt shows a validator every change, also one that is made with the signals blocked.
class TXPEdit::ChangeWatch : public QValidator {
 public:
  explicit ChangeWatch(TXPEdit* edit) : QValidator(edit), edit_(*edit) {}

  State validate(QString& text, int& caret) const override {
    if (edit_.signalsBlocked()) edit_.reported_text_ = text;
    if (edit_.max_length_ > 0 && edit_.isModified()) {
      LimitTyped(text, caret, std::max(edit_.max_length_, GbkLength(edit_.reported_text_)));
    }
    return Acceptable;
  }

 private:
  TXPEdit& edit_;
};

TXPEdit::TXPEdit(QWidget* parent) : QLineEdit(parent) {
  setValidator(new ChangeWatch(this));
  new FieldKeyboard(this);
  FocusEvents::Forward(this);
  connect(this, &QLineEdit::textChanged, this, &TXPEdit::ReportChange);
}

void TXPEdit::SetPasswordChar(QChar mask) {
  setProperty(kPasswordCharProperty, mask);
  // A line edit asks its style for the character only when the style changes.
  QEvent style_change(QEvent::StyleChange);
  QApplication::sendEvent(this, &style_change);
  setEchoMode(mask.isNull() ? Normal : Password);
}

void TXPEdit::SetNumberKind(std::optional<NumberKind> kind) {
  number_kind_ = kind;
  const CharacterFilter shown = [this](QChar typed) {
    return TakesInNumber(typed) ? typed : QChar();
  };
  SetCharacterFilter(kind ? shown : nullptr);
}

// Behind a price's name nothing can be typed.
bool TXPEdit::TakesInNumber(QChar typed) const {
  return std::ranges::none_of(TextAfterTyping(*this, typed), [this](QChar c) {
    return c.isLetter() && (leaves_letters_ || c.unicode() > 0x7f);
  });
}

void TXPEdit::SetCharacterFilter(CharacterFilter filter) {
  filter_ = std::move(filter);
  setInputMethodHints(filter_ ? Qt::ImhFormattedNumbersOnly : Qt::ImhNone);
}

// A letter that is refused is offered to the widgets around the field, as it may begin a code.
void TXPEdit::keyPressEvent(QKeyEvent* event) {
  if (!filter_ || !TypesText(*event)) return QLineEdit::keyPressEvent(event);
  // It was pressed on a button that has passed the keyboard on, and must not blank the field.
  if (event->isAutoRepeat() && event->key() == Qt::Key_Space) return;
  event->setAccepted(!event->text().front().isLetter() || !filter_(event->text().front()).isNull());
  Type(event->text());
}

void TXPEdit::inputMethodEvent(QInputMethodEvent* event) {
  if (!filter_ || event->commitString().isEmpty()) return QLineEdit::inputMethodEvent(event);
  QInputMethodEvent composition(event->preeditString(), event->attributes());
  QLineEdit::inputMethodEvent(&composition);
  Type(event->commitString());
}

void TXPEdit::mouseReleaseEvent(QMouseEvent* event) {
  QLineEdit::mouseReleaseEvent(event);
  if (event->button() == Qt::LeftButton && rect().contains(event->pos())) Q_EMIT OnClick();
}

void TXPEdit::Type(const QString& characters) {
  if (isReadOnly()) return;
  for (const QChar typed : characters) {
    if (const QChar admitted = filter_(typed); !admitted.isNull()) insert(admitted);
  }
}

// Qt also reports a character that the length limit has taken out again.
void TXPEdit::ReportChange() {
  if (std::exchange(reported_text_, text()) != text()) Q_EMIT OnChange();
}

TXPEditEx::TXPEditEx(QWidget* parent) : TXPEdit(parent) {
  connect(this, &TXPEdit::OnExit, this, &TXPEditEx::OnAccept);
}

void TXPEditEx::keyPressEvent(QKeyEvent* event) {
  const QPointer<TXPEditEx> self(this);
  switch (event->key()) {
    case Qt::Key_Up:
      return Post(parent_handle_, EditUp{self});
    case Qt::Key_Down:
      return Post(parent_handle_, EditDown{self});
    case Qt::Key_Right:
      return Post(parent_handle_, EditRight{self});
    case Qt::Key_Left:
      return Post(parent_handle_, EditLeft{self});
    case Qt::Key_Return:
    case Qt::Key_Enter:
      Q_EMIT OnAccept();
      break;
    case Qt::Key_Escape:
      // Cancelling an in-place editor does not close the dialog around it.
      if (!isSignalConnected(QMetaMethod::fromSignal(&TXPEditEx::OnCancel))) break;
      return Q_EMIT OnCancel();
    default:
      break;
  }
  if (self) TXPEdit::keyPressEvent(event);
}

void TXPEditEx::wheelEvent(QWheelEvent* event) {
  const int notches = hasFocus() ? TakeNotches(*event, wheel_rest_) : 0;
  if (notches > 0) Post(parent_handle_, EditRight{this});
  if (notches < 0) Post(parent_handle_, EditLeft{this});
  TXPEdit::wheelEvent(event);
}

TXPDateTimePicker::TXPDateTimePicker(QWidget* parent) : TXPEdit(parent) {
  SetCharacterFilter([](QChar typed) {
    if (QStringView(u",-./\\").contains(typed)) return QChar(u'-');
    return IsAsciiDigit(typed) ? typed : QChar();
  });
}

}  // namespace vexa
