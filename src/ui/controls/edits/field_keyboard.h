// What is typed is what stands there. A field that gets the keyboard, by whatever way, has its text
// selected, and so has one that the program writes into while the user is in it: the next key then
// replaces the text. The first click into such a text leaves it selected, as the user may not know
// that the keyboard is there already; the next one sets the caret. A keyboard that comes back from
// a box, a menu or another window finds caret and selection as they were. Only a field for
// words takes what a press of the wheel pastes, or what is dropped on it.
#pragma once

#include <optional>

#include <QBasicTimer>
#include <QLineEdit>

namespace vexa {

// Sees to that for one field. Every TXPEdit has one, and so has the field of a drop-down list.
class FieldKeyboard : public QObject {
 public:
  explicit FieldKeyboard(QLineEdit* field) : FieldKeyboard(field, field) {}
  // `holder` has the keyboard in the field's place. The field owns this.
  FieldKeyboard(QLineEdit* field, QWidget* holder);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void timerEvent(QTimerEvent* event) override;

 private:
  bool TakePress(const QMouseEvent& press);
  bool TakeMove(const QMouseEvent& move);
  void SelectText();
  void SelectWhatWasWritten();

  QLineEdit& field_;
  QWidget& holder_;
  bool is_typed_ = false;
  // Since the text was selected here, the field has not been clicked.
  bool awaits_click_ = false;
  // Runs while a press may be the one that has brought the keyboard.
  QBasicTimer fresh_;
  // Where that press was, until the mouse has been dragged away from it.
  std::optional<QPoint> first_press_;
};

// For the program. A text that stands there already is left alone, with its caret.
void WriteInField(QLineEdit& field, const QString& text);

// The whole text as a typed character would leave it, for fields that judge by it.
QString TextAfterTyping(const QLineEdit& field, QChar typed);

// On a control that takes no text: the key belongs to the number beside it. See TypeInto.
bool BeginsNumber(const QKeyEvent& key);
// Before the fields of a dialog are read, or a part of them goes out of sight. False once the user
// has been told of a broken number; the keyboard is there.
[[nodiscard]] bool HasWholeNumbers(const QWidget& fields);

}  // namespace vexa
