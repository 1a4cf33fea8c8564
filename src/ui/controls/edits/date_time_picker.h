// A field for a date, with a calendar to drop down, or for a time of day, with spin arrows. Unlike
// TXPDateTimePicker, which is a plain text, it always holds a valid value.
#pragma once

#include <QDateTimeEdit>

namespace vexa {

class TDateTimePicker : public QDateTimeEdit {
  Q_OBJECT

 public:
  enum class Kind { kDate, kTime };

  explicit TDateTimePicker(Kind kind, QWidget* parent = nullptr);

 protected:
  void keyPressEvent(QKeyEvent* event) override;
  // A click selects the part that it hits: between two digits, none could be typed.
  bool eventFilter(QObject* edit, QEvent* event) override;
  void focusOutEvent(QFocusEvent* event) override;

 private:
  // False for any key but those that move the caret.
  bool MoveToPart(const QKeyEvent& key);

  // The last digit has filled its part, and the next one is selected.
  bool has_moved_on_ = false;
};

}  // namespace vexa
