#include "ui/dialogs/date_picker_dialog.h"

#include <QCalendarWidget>

#include "platform/os/clock.h"

namespace vexa {
namespace {

constexpr QSize kDatePickerSize{267, 192};

}  // namespace

TDatePickerDlg::TDatePickerDlg(QWidget* owner)
    : Dialog(owner, "DatePickerDlg", u"选择日期"),
      calendar_(Make<QCalendarWidget>("MonthCalendar1")) {
  // Qt loses the memory of the field in which a date is typed, if the dialog closes under it.
  calendar_->setDateEditEnabled(false);
  calendar_->setLocale(QLocale(QLocale::Chinese, QLocale::China));
  calendar_->setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
  // By Enter, which the calendar keeps from 确定, or a double click.
  connect(calendar_, &QCalendarWidget::activated, this, &QDialog::accept);
  SetLayout(Column({calendar_, OkCancelRow("Button1", "Button2")}), kDatePickerSize);
}

QDate TDatePickerDlg::date() const { return calendar_->selectedDate(); }

void TDatePickerDlg::showEvent(QShowEvent* event) {
  const CalendarTime today = ChinaNow();
  calendar_->setSelectedDate({today.year, today.month, today.day});
  Dialog::showEvent(event);
}

}  // namespace vexa
