#include "ui/controls/edits/number_spin.h"

#include "platform/os/gbk.h"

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

// Whatever is put in becomes the number that it begins with.
TXPEdit* MakeSignedEdit() {
  auto* edit = new TXPEdit;
  QObject::connect(edit, &QLineEdit::textEdited, edit, [edit](const QString& text) {
    const QString number = QString::number(Gbk(text).view().ToInt());
    if (!text.isEmpty() && text != "-" && text != number) edit->setText(number);
  });
  return edit;
}

}  // namespace

SpinEdit* MakeNumberSpin(const char* edit_name, const char* up_down_name, int min, int max) {
  auto* up_down = Make<TXPUpDown>(up_down_name);
  up_down->SetRange(min, max);
  TXPEdit* edit = min < 0 ? MakeSignedEdit() : new DigitEdit;
  return Sized(new SpinEdit(Named(edit_name, edit), up_down), kNumberSpinWidth);
}

int TypedNumber(const SpinEdit& spin) { return Gbk(spin.edit()->text()).view().ToInt(); }

int LimitedNumber(const SpinEdit& spin) {
  return std::clamp(TypedNumber(spin), spin.up_down()->Min(), spin.up_down()->Max());
}

}  // namespace vexa
