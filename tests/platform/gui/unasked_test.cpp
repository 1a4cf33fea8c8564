// Windows that come while the user is at his work.
#include <gtest/gtest.h>

#include <QMessageBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QWindow>

#include "platform/gui/free_place.h"
#include "platform/gui/notice_window.h"
#include "platform/gui/unasked_window.h"
#include "platform/os/scoped_variable.h"
#include "support/gui/input.h"
#include "support/platform/temp_home.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

TEST(UnaskedWindow, ComesUpClearOfThePointerAndOfWhatTrades) {
  constexpr int kTitleBar = 47;
  QWidget frame;
  frame.setGeometry(frame.screen()->availableGeometry());
  QWidget entry(&frame);
  entry.setGeometry(0, frame.height() / 2, frame.width(), frame.height() / 2);
  KeepClearOfUnasked(entry);
  ShowAndActivate(frame);
  for (const QPoint pointer : {QPoint(100, 100), frame.rect().center(), QPoint(600, 150)}) {
    QCursor::setPos(frame.mapToGlobal(pointer));
    QWidget window(nullptr, Qt::Tool);
    window.resize(300, 150);
    window.move(entry.mapToGlobal(QPoint(200, 50)));
    ShowUnasked(window);
    EXPECT_TRUE(window.isVisible());
    EXPECT_TRUE(frame.geometry().contains(window.geometry()));
    EXPECT_FALSE(window.geometry().contains(QCursor::pos()));
    EXPECT_FALSE(window.geometry().adjusted(0, 0, 0, kTitleBar).intersects(entry.geometry()));
  }
}

TEST(UnaskedWindow, LeavesItsPlaceOnlyOnceAnotherWindowCoversIt) {
  QWidget frame;
  frame.setGeometry(frame.screen()->availableGeometry());
  ShowAndActivate(frame);
  QCursor::setPos(frame.mapToGlobal(QPoint(10, 10)));
  QWidget window(nullptr, Qt::Tool);
  window.resize(300, 150);
  ShowUnasked(window);
  const QRect place = window.geometry();
  QWidget panel(&frame, Qt::Tool);
  panel.setGeometry(place.translated(0, 2 * place.height()));
  panel.show();
  ShowUnasked(window);
  EXPECT_EQ(window.geometry(), place);
  panel.move(place.center());
  QCursor::setPos(panel.mapToGlobal(QPoint(10, 10)));
  ShowUnasked(window);
  EXPECT_FALSE(window.geometry().intersects(panel.geometry()));
  EXPECT_FALSE(window.geometry().contains(QCursor::pos()));
}

TEST(UnaskedWindow, ComesInItsOwnSizeAndPlaceAfterItWasMaximised) {
  QWidget window(nullptr, Qt::Tool);
  window.resize(300, 150);
  ShowUnasked(window);
  const QPoint place = window.geometry().topLeft();
  window.showMaximized();
  ASSERT_TRUE(WaitUntil([&] { return window.width() > 300; }));
  ShowUnasked(window);
  EXPECT_TRUE(window.isMaximized()) << "the user is looking at it";
  window.close();
  ShowUnasked(window);
  EXPECT_FALSE(window.isMaximized());
  EXPECT_EQ(window.geometry(), QRect(place, QSize(300, 150)));
}

TEST(UnaskedWindow, StaysInSightWhereTheDesktopWouldHideIt) {
  QWidget window(nullptr, Qt::Tool);
  ShowUnasked(window);
  EXPECT_EQ(window.windowType(), Qt::Window)
      << "KDE hides the tools of a program that is not in use";
  window.showMinimized();
  EXPECT_TRUE(WaitUntil([&] { return !window.isMinimized(); }));
}

TEST(UnaskedWindow, StaysBlockedByItsOwnBoxWhenItComesAgain) {
  QWidget window(nullptr, Qt::Tool);
  ShowUnasked(window);
  QDialog box(&window);
  box.open();
  box.windowHandle()->setTransientParent(nullptr);  // As for every dialog on the X server.
  ShowUnasked(window);
  EXPECT_NE(window.windowHandle()->transientParent(), box.windowHandle());
}

TEST(Notices, ComeBackWhenTheDesktopHasClosedThem) {
  // There they are a tooltip.
  qputenv("SWAYSOCK", "sway");
  NoticeWindow notices;
  bool agreed = false;
  ShowUnasked("止损单未能发出");
  ShowUnasked({.text = "重启?", .buttons = PromptButtons::kOkCancel}, [&] { agreed = true; });
  qunsetenv("SWAYSOCK");
  const QPointer question = notices.findChild<QMessageBox*>();
  const QPoint place = notices.pos();
  for (QWidget* window : {static_cast<QWidget*>(question), static_cast<QWidget*>(&notices)}) {
    window->windowHandle()->close();
    EXPECT_FALSE(window->isVisible());
  }
  ASSERT_TRUE(WaitUntil([&] { return question && notices.isVisible() && question->isVisible(); }));
  EXPECT_EQ(notices.pos(), place);
  question->button(QMessageBox::Ok)->click();
  DrainEvents();
  EXPECT_TRUE(agreed);
  EXPECT_FALSE(question);
}

TEST(Notices, FollowTheKeyboardOnSwayWhichHidesThemElsewhere) {
  const ScopedVariable sway("SWAYSOCK", "sway");
  QWidget frame;
  ShowAndActivate(frame);
  NoticeWindow notices;
  ShowUnasked("止损单未能发出");
  QWidget panel(&frame, Qt::Tool);
  for (QWidget* used : {&panel, &frame}) {
    ShowAndActivate(*used);
    EXPECT_TRUE(WaitUntil(
        [&] { return notices.windowHandle()->transientParent() == used->windowHandle(); }));
    EXPECT_TRUE(notices.isVisible());
  }
}

TEST(Notices, AreAddedToOneWindowAndGoOnceTheyHaveBeenInSight) {
  FakeClock clock(UtcNow());
  const auto pass = [&] { clock.Advance(std::chrono::seconds(1)); };
  NoticeWindow notices;
  const auto& text = *notices.findChild<QPlainTextEdit*>();
  auto* close_button = notices.findChild<QPushButton*>();
  for (int number = 0; number < 1000; ++number) ShowUnasked(QString("<b>%1").arg(number));
  pass();
  ShowUnasked("追加保证金", "交易系统提示");
  EXPECT_TRUE(text.toPlainText().contains("交易系统提示\n追加保证金\n\n"));
  close_button->click();
  EXPECT_TRUE(text.toPlainText().contains("追加保证金"));
  EXPECT_FALSE(text.toPlainText().contains("999"));
  for (const char* unseen : {"<b>0", "<b>500\n", "<b>990\n"}) {
    EXPECT_TRUE(text.toPlainText().contains(unseen)) << unseen;
  }
  close_button->click();
  EXPECT_TRUE(text.toPlainText().contains("追加保证金")) << "a double click";
  text.verticalScrollBar()->setValue(text.verticalScrollBar()->maximum());
  pass();
  close_button->click();
  EXPECT_FALSE(notices.isVisible());
}

TEST(Notices, ALongOneGoesOnceItsEndHasBeenInSight) {
  FakeClock clock(UtcNow());
  NoticeWindow notices;
  const auto& text = *notices.findChild<QPlainTextEdit*>();
  ShowUnasked("监控恢复后才触发，请核对成交：" + QString("rb2605、").repeated(99) +
              "m2605\r\n止损止盈");
  notices.grab().save(ArtifactPath("long_notice.png"));
  int pages = 0;
  for (bool at_end = false; notices.isVisible(); ++pages) {
    EXPECT_FALSE(at_end);
    at_end = text.verticalScrollBar()->value() == text.verticalScrollBar()->maximum();
    clock.Advance(std::chrono::seconds(1));
    notices.findChild<QPushButton*>()->click();
  }
  EXPECT_GT(pages, 2);
}

TEST(Notices, AreDatedOnceTheirDayIsOver) {
  FakeClock clock(FromCalendar({2026, 3, 10, 23, 59, 58}, kChinaZone));
  NoticeWindow notices;
  const auto& text = *notices.findChild<QPlainTextEdit*>();
  ShowUnasked("止损单未能发出");
  EXPECT_EQ(text.toPlainText(), "23:59:58  提示\n止损单未能发出");
  clock.Advance(std::chrono::seconds(3));
  EXPECT_TRUE(WaitUntil([&] { return text.toPlainText().startsWith("3月10日 23:59:58  提示"); }));
  ShowUnasked("追加保证金");
  EXPECT_TRUE(text.toPlainText().startsWith("00:00:01  提示\n追加保证金\n\n"));
}

TEST(Notices, AQuestionWaitsBesideTheWorkForTheMouse) {
  int agreed = 0;
  NoticeWindow notices;
  for (const auto button : {QMessageBox::Cancel, QMessageBox::Ok}) {
    ShowUnasked({.text = "重启?", .buttons = PromptButtons::kOkCancel, .default_button = 1},
                [&] { ++agreed; });
    auto* box = notices.findChild<QMessageBox*>();
    ASSERT_TRUE(box && box->isVisible());
    EXPECT_FALSE(box->isModal());
    EXPECT_TRUE(box->windowFlags().testFlag(Qt::WindowStaysOnTopHint)) << "a click buries it";
    EXPECT_EQ(box->defaultButton(), box->button(QMessageBox::Cancel));
    box->button(button)->click();
    DrainEvents();
  }
  EXPECT_EQ(agreed, 1);
}

}  // namespace
}  // namespace vexa
