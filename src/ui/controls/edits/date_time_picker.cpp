#include "ui/controls/edits/date_time_picker.h"

#include <QCalendarWidget>
#include <QKeyEvent>
#include <QLineEdit>

#include "platform/gui/paint/canvas.h"
#include "ui/style/look.h"

namespace vexa {

TDateTimePicker::TDateTimePicker(Kind kind, QWidget* parent) : QDateTimeEdit(parent) {
  constexpr int kDateWidth = 98, kTimeWidth = 62;
  // The host's zone may skip an hour that a market has. The limits are still that zone's midnights.
  setTimeSpec(Qt::UTC);
  clearMinimumTime();
  clearMaximumTime();
  setLocale(QLocale(QLocale::Chinese, QLocale::China));
  setFixedSize(kind == Kind::kDate ? kDateWidth : kTimeWidth, kFieldHeight);
  setDisplayFormat(kind == Kind::kDate ? "yyyy-MM-dd" : "HH:mm");
  setWrapping(kind == Kind::kTime);
  lineEdit()->installEventFilter(this);
  if (kind == Kind::kTime) return;
  setCalendarPopup(true);
  calendarWidget()->setLocale(locale());
  // The drop-down has no frame, so a rim of its ground stands in for one.
  QWidget& popup = *calendarWidget()->parentWidget();
  QPalette rim = popup.palette();
  rim.setColor(QPalette::Window, ToQColor(kFieldBorder));
  popup.setPalette(rim);
  popup.setContentsMargins(1, 1, 1, 1);
}

bool TDateTimePicker::eventFilter(QObject* edit, QEvent* event) {
  if (edit == lineEdit() && event->type() == QEvent::MouseButtonRelease) {
    has_moved_on_ = false;
    setSelectedSection(currentSection());
  }
  return QDateTimeEdit::eventFilter(edit, event);
}

// A full part leads on to the next by itself. The separator or the arrow after it would skip that
// one, and "10:29:55" would end as 10:29:29.
void TDateTimePicker::keyPressEvent(QKeyEvent* event) {
  const bool moved_on = std::exchange(has_moved_on_, false);
  const bool is_separator = event->key() == Qt::Key_Colon || event->key() == Qt::Key_Minus;
  if (is_separator && lineEdit()->hasSelectedText()) return;
  if (event->key() == Qt::Key_Right && moved_on) return;
  if (MoveToPart(*event)) return;
  const Section part = currentSection();
  QDateTimeEdit::keyPressEvent(event);
  const bool is_digit = event->key() >= Qt::Key_0 && event->key() <= Qt::Key_9;
  has_moved_on_ = is_digit && currentSection() != part;
}

// Qt would only set a caret there, where no digit can be typed.
bool TDateTimePicker::MoveToPart(const QKeyEvent& key) {
  const int last = sectionCount() - 1;
  int part = currentSectionIndex();
  if (key.key() == Qt::Key_Home || key.matches(QKeySequence::SelectAll)) {
    part = 0;  // A new time begins there, too.
  } else if (key.key() == Qt::Key_End) {
    part = last;
  } else if (key.key() == Qt::Key_Left || key.key() == Qt::Key_Right) {
    part += key.key() == Qt::Key_Right ? 1 : -1;
  } else {
    return false;
  }
  setSelectedSection(sectionAt(std::clamp(part, 0, last)));
  return true;
}

void TDateTimePicker::focusOutEvent(QFocusEvent* event) {
  has_moved_on_ = false;
  QDateTimeEdit::focusOutEvent(event);
}

}  // namespace vexa
