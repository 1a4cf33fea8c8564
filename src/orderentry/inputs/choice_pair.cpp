#include "orderentry/inputs/choice_pair.h"

#include "ui/layout/layout.h"
#include "ui/layout/make.h"

namespace vexa {
namespace {

constexpr int kChoiceWidth = 52;

}  // namespace

ChoicePair::ChoicePair(TXPRadioButton* first, TXPRadioButton* second)
    : first_(first), second_(second) {
  SetContent(this, Row({Sized(first, kChoiceWidth), Sized(second, kChoiceWidth)}), 0);
  for (const TXPRadioButton* button : {first, second}) {
    // A click on the checked one is a choice as well.
    connect(button, &TXPRadioButton::clicked, this, [this] {
      MarkChecked();
      Q_EMIT Chosen();
    });
  }
}

ChoicePair::Choice ChoicePair::choice() const {
  if (first_->isChecked()) return kFirst;
  return second_->isChecked() ? kSecond : kNeither;
}

void ChoicePair::SetChoice(Choice choice) {
  const QSignalBlocker silence(this);
  for (TXPRadioButton* button : {first_, second_}) {
    button->setAutoExclusive(false);  // Or the checked one could not be cleared.
    button->setChecked(choice == (button == first_ ? kFirst : kSecond));
    button->setAutoExclusive(true);
  }
  MarkChecked();
}

void ChoicePair::MarkChecked() {
  for (TXPRadioButton* button : {first_, second_}) {
    QFont font = button->font();
    font.setBold(button->isChecked());
    button->setFont(font);
  }
}

}  // namespace vexa
