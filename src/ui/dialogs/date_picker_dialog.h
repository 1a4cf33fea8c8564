// Asks for a date on a month calendar, which opens on today.
#pragma once

#include <QDate>

#include "ui/layout/dialog.h"

class QCalendarWidget;

namespace vexa {

class TDatePickerDlg : public Dialog {
 public:
  explicit TDatePickerDlg(QWidget* owner);

  QDate date() const;

 protected:
  void showEvent(QShowEvent* event) override;

 private:
  QCalendarWidget* calendar_;
};

}  // namespace vexa
