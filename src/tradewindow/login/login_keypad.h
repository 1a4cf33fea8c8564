// Digit keys in a random order, by which the password is entered with the mouse.
#pragma once

#include <vector>

#include <QWidget>

namespace vexa {

class TXPButton;
class TXPEdit;

// It lies over its parent, leaves the keyboard with the field, and hides when that loses it.
class LoginKeypad : public QWidget {
 public:
  LoginKeypad(QWidget& parent, TXPEdit& password);

  void Shuffle();
  // At the right of a sibling, as far as there is room.
  void ShowBeside(const QWidget& form);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  TXPEdit& password_;
  std::vector<TXPButton*> digits_;
};

}  // namespace vexa
