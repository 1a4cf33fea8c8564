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
    setSelectedSection(currentSection());
  }
  return QDateTimeEdit::eventFilter(edit, event);
}

// A full part leads on to the next by itself. The separator typed after it would skip that one, and
// "10:29:55" would end as 10:29:29.
void TDateTimePicker::keyPressEvent(QKeyEvent* event) {
  const bool is_separator = event->key() == Qt::Key_Colon || event->key() == Qt::Key_Minus;
  if (!is_separator || !lineEdit()->hasSelectedText()) QDateTimeEdit::keyPressEvent(event);
}

}  // namespace vexa
