#include "ui/controls/edits/number_spin.h"

#include <QRegularExpression>

#include "platform/os/gbk.h"
#include "ui/controls/edits/field_keyboard.h"

namespace vexa {
namespace {

constexpr int kNumberSpinWidth = 62;

class DigitEdit : public TXPEdit {
 public:
  DigitEdit() {
    SetCharacterFilter(
        [](QChar typed) { return typed >= u'0' && typed <= u'9' ? typed : QChar(); });
  }
};

bool IsWholeNumber(const QString& text) {
  static const QRegularExpression number("^-?[0-9]*$");
  return number.match(text).hasMatch();
}

// What is pasted becomes the number that it begins with.
class SignedEdit : public TXPEdit {
 public:
  SignedEdit() {
    SetCharacterFilter([this](QChar typed) {
      return IsWholeNumber(TextAfterTyping(*this, typed)) ? typed : QChar();
    });
    connect(this, &QLineEdit::textEdited, this, [this](const QString& text) {
      if (!IsWholeNumber(text)) setText(QString::number(Gbk(text).view().ToInt()));
    });
  }
};

}  // namespace

SpinEdit* MakeNumberSpin(const char* edit_name, const char* up_down_name, int min, int max) {
  auto* up_down = Make<TXPUpDown>(up_down_name);
  up_down->SetRange(min, max);
  TXPEdit* edit = min < 0 ? static_cast<TXPEdit*>(new SignedEdit) : new DigitEdit;
  return Sized(new SpinEdit(Named(edit_name, edit), up_down), kNumberSpinWidth);
}

int TypedNumber(const SpinEdit& spin) { return Gbk(spin.edit()->text()).view().ToInt(); }

int LimitedNumber(const SpinEdit& spin) {
  return std::clamp(TypedNumber(spin), spin.up_down()->Min(), spin.up_down()->Max());
}

}  // namespace vexa
