#include "ui/layout/make.h"

#include <QBoxLayout>

#include "ui/controls/edits/grey_field.h"

namespace vexa {
namespace {

constexpr int kSpinEditPadding = 30;
constexpr int kNarrowestSpinEdit = 54;

template <typename Button>
Button* Captioned(const char* name, QStringView caption) {
  auto* button = Make<Button>(name);
  button->setText(caption.toString());
  return button;
}

}  // namespace

QLabel* MakeLabel(QStringView text) {
  auto* label = new QLabel;
  label->setTextFormat(Qt::PlainText);
  label->setText(text.toString());
  return label;
}

QLabel* MakeLabel(QStringView text, Color color) {
  QLabel* label = MakeLabel(text);
  SetTextColor(*label, color);
  return label;
}

QLabel* MakeNote(QStringView text) {
  QLabel* label = MakeLabel(text);
  label->setWordWrap(true);
  return label;
}

TXPButton* MakeButton(const char* name, QStringView caption) {
  return Captioned<TXPButton>(name, caption);
}

TXPCheckBox* MakeCheckBox(const char* name, QStringView caption, bool checked) {
  auto* box = Captioned<TXPCheckBox>(name, caption);
  box->setChecked(checked);
  return box;
}

TXPRadioButton* MakeRadioButton(const char* name, QStringView caption, bool checked) {
  auto* button = Captioned<TXPRadioButton>(name, caption);
  button->setChecked(checked);
  return button;
}

TXPEdit* MakeEdit(const char* name, int max_length) {
  auto* edit = Make<TXPEdit>(name);
  edit->SetMaxLength(max_length);
  return edit;
}

TXPEdit* MakeCodeEdit(const char* name, int max_length) {
  TXPEdit* edit = MakeEdit(name, max_length);
  edit->setInputMethodHints(Qt::ImhLatinOnly);
  return edit;
}

TXPComboBox* MakeComboBox(const char* name, const QStringList& items, int index) {
  auto* combo = Make<TXPComboBox>(name);
  combo->addItems(items);
  combo->setCurrentIndex(index);
  return combo;
}

SpinEdit::SpinEdit(TXPEdit* edit, TXPUpDown* up_down) : edit_(edit), up_down_(up_down) {
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins({});
  row->setSpacing(0);
  row->addWidget(edit);
  row->addWidget(up_down);
  setFocusPolicy(Qt::ClickFocus);  // Qt gives a place in the order of the Tab key to no other.
  setFocusProxy(edit);
  up_down->SetAssociate(edit);
  // Connected after the up-down, which has therefore read the new text by then.
  connect(edit, &QLineEdit::textChanged, this, &SpinEdit::OnChange);
}

SpinEdit* MakeSpinEdit(const char* edit_name, const char* up_down_name, int min, int max) {
  auto* up_down = Make<TXPUpDown>(up_down_name);
  up_down->SetRange(min, max);
  const Font font;
  const int text = std::max(font.Width(QString::number(min)), font.Width(QString::number(max)));
  TXPEdit* edit = MakeEdit(edit_name);
  edit->SetNumberKind(min < 0 ? NumberKind::kSigned : NumberKind::kCount);
  return Sized(new SpinEdit(edit, up_down), std::max(text + kSpinEditPadding, kNarrowestSpinEdit));
}

void EnableWith(QAbstractButton* button, std::initializer_list<QWidget*> dependents) {
  for (QWidget* dependent : dependents) {
    dependent->setEnabled(button->isChecked());
    QObject::connect(button, &QAbstractButton::toggled, dependent, &QWidget::setEnabled);
    new GreyField(dependent, [button] {
      if (!button->isEnabled()) return;
      button->setFocus(Qt::MouseFocusReason);
      button->click();
    });
  }
}

}  // namespace vexa
