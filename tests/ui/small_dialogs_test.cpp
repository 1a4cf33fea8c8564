/*
 * Checks two small dialogs: one for entering a short text and one for picking a date. Both are
 * shown first, because focus and the initial date are settled by then.
 */
#include <gtest/gtest.h>

#include <QCalendarWidget>
#include <QTest>

#include "platform/os/clock.h"
#include "support/gui/input.h"
#include "support/platform/temp_home.h"
#include "ui/dialogs/date_picker_dialog.h"
#include "ui/dialogs/input_text_dialog.h"
#include "ui/style/xp_style.h"

namespace vexa {
namespace {

TEST(InputTextDialog, TakesTypingAtOnceUpToItsLimit) {
  InstallXPStyle();
  TInputTextDlg dialog(nullptr);
  dialog.Prepare("循环报价时间设定", "请输入秒数:", {}, TInputTextDlg::Mode::kText, 2);
  ShowAndActivate(dialog);
  // With a limit of 2 characters the third digit is dropped, leaving 12.
  QTest::keyClicks(dialog.focusWidget(), "123");
  EXPECT_FALSE(dialog.findChild<TXPCheckBox*>()->isVisible());
  dialog.grab().save(ArtifactPath("input_text.png"));

  QTest::keyClick(dialog.focusWidget(), Qt::Key_Return);
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
  EXPECT_EQ(dialog.edit().text(), "12");
}

TEST(DatePickerDialog, OpensOnTodayInChinaEveryTime) {
  InstallXPStyle();
  // 17:00 UTC on March 10 is already 01:00 on March 11 in China, eight hours ahead. The date
  // selected beforehand must give way when the dialog opens.
  const FakeClock clock(FromCalendar({2026, 3, 10, 17}));
  TDatePickerDlg dialog(nullptr);
  dialog.findChild<QCalendarWidget*>()->setSelectedDate({2020, 1, 1});
  ShowAndActivate(dialog);
  EXPECT_EQ(dialog.date(), QDate(2026, 3, 11));
  dialog.grab().save(ArtifactPath("date_picker.png"));
}

}  // namespace
}  // namespace vexa
