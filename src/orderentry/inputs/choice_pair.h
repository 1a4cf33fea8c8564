// Two radio buttons, of which the checked one is bold: buy or sell, open or close.
#pragma once

#include <QWidget>

namespace vexa {

class TXPRadioButton;

class ChoicePair : public QWidget {
  Q_OBJECT

 public:
  enum Choice { kNeither, kFirst, kSecond };

  ChoicePair(TXPRadioButton* first, TXPRadioButton* second);

  Choice choice() const;
  void SetChoice(Choice choice);

 Q_SIGNALS:
  // Only by the user.
  void Chosen();

 private:
  void MarkChecked();

  TXPRadioButton* first_;
  TXPRadioButton* second_;
};

}  // namespace vexa
