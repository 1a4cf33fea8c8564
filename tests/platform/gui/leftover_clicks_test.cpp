// A double click, between whose halves a window comes or goes under the pointer.
#include "platform/gui/leftover_clicks.h"

#include <gtest/gtest.h>

#include <QMessageBox>
#include <QMouseEvent>
#include <QPushButton>
#include <QTest>

#include "platform/gui/modal.h"
#include "support/gui/input.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

constexpr int kSlip = 12;
constexpr int kFarAway = 40;

// Some controls act on a release alone.
class ReleaseCounter : public QPushButton {
 public:
  using QPushButton::QPushButton;

  int releases = 0;

 protected:
  void mouseReleaseEvent(QMouseEvent* event) override {
    ++releases;
    QPushButton::mouseReleaseEvent(event);
  }
};

class LeftoverClicksTest : public testing::Test {
 protected:
  LeftoverClicksTest() {
    below_.setGeometry(0, 0, 300, 200);
    ShowAndActivate(below_);
  }

  // Never a second click to Qt, as on Wayland, where its presses meet different windows.
  void Press(QWidget& window, QPoint offset = {}) {
    const QPoint spot = below_.rect().center() + offset;
    for (const auto type :
         {QEvent::MouseMove, QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      const auto button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
      const auto held = type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton;
      QMouseEvent event(type, spot, spot, window.mapToGlobal(spot), button, held, {});
      event.setTimestamp(now_);
      QCoreApplication::sendEvent(window.window()->windowHandle(), &event);
    }
  }

  ReleaseCounter below_{"卖出"};
  uint64_t now_ = 1'000'000;
};

const struct {
  int milliseconds;
  QPoint way;
  bool is_meant;
} kSecondPresses[] = {
    {250, {}, false}, {250, {kSlip, kSlip}, false}, {250, {kFarAway, 0}, true}, {600, {}, true}};

TEST_F(LeftoverClicksTest, AnswerNoDialogThatHasOpenedUnderThem) {
  for (const auto& [milliseconds, way, is_meant] : kSecondPresses) {
    ModalScript script;
    script.OnDialog([&](QDialog& question) {
      // Also the third of an impatient series.
      for (int press = 0; press < 2 && question.result() != QDialog::Accepted; ++press) {
        now_ += milliseconds;
        Press(question, way);
      }
      EXPECT_EQ(question.result() == QDialog::Accepted, is_meant) << milliseconds << way.x();
      QTest::keyClick(question.windowHandle(), Qt::Key_Return);
      EXPECT_EQ(question.result(), QDialog::Accepted) << "a key is meant for what it meets";
    });
    now_ += 10'000;
    Press(below_);
    auto* question = new QDialog;
    question->setGeometry(below_.geometry());
    auto* yes = new QPushButton("确定", question);
    yes->setFixedSize(below_.size());
    QObject::connect(yes, &QPushButton::clicked, question, &QDialog::accept);
    RunModal(question);
  }
}

TEST_F(LeftoverClicksTest, AnswerNoQuestionThatCannotHaveBeenRead) {
  ModalScript script;
  script.OnDialog<QMessageBox>([&](QMessageBox& question) {
    QAbstractButton& yes = *question.button(QMessageBox::Yes);
    const QPoint spot = yes.mapTo(&question, yes.rect().center());
    question.move(below_.mapToGlobal(below_.rect().center()) - spot);
    for (const int pause : {600, 500}) {
      EXPECT_EQ(question.result(), 0);
      now_ += pause;
      Press(question, spot - below_.rect().center());
    }
    EXPECT_EQ(question.result(), QMessageBox::Yes);
  });
  Press(below_);
  RunModal(new QMessageBox(QMessageBox::NoIcon, {}, "卖出?", QMessageBox::Yes | QMessageBox::No));
}

TEST_F(LeftoverClicksTest, AreNoneInASeriesThatBeginsInTheDialog) {
  int presses = 0;
  ModalScript script;
  script.OnDialog([&](QDialog& dialog) {
    for (const int pause : {600, 150, 150}) {
      now_ += pause;
      Press(dialog);
    }
    dialog.reject();
  });
  Press(below_);
  auto* dialog = new QDialog;
  dialog->setGeometry(below_.geometry());
  auto* more = new QPushButton("+", dialog);
  more->setFixedSize(below_.size());
  QObject::connect(more, &QPushButton::pressed, [&] { ++presses; });
  RunModal(dialog);
  EXPECT_EQ(presses, 3);
}

TEST_F(LeftoverClicksTest, PressNothingBelowWhatHasGone) {
  int presses = 0;
  QObject::connect(&below_, &QPushButton::pressed, [&] { ++presses; });
  for (const Qt::WindowType type : {Qt::Widget, Qt::Tool, Qt::Dialog, Qt::Popup}) {
    for (const auto& [milliseconds, way, is_meant] : kSecondPresses) {
      QPushButton button("关闭", &below_);
      button.setWindowFlags(type);
      button.setGeometry(below_.geometry());
      button.show();
      now_ += 10'000;
      Press(button);
      button.resize(1, 1);  // What lies around it may be laid out anew first.
      button.hide();
      presses = below_.releases = 0;
      below_.clearFocus();
      now_ += milliseconds;
      Press(below_, way);
      EXPECT_EQ(presses, is_meant) << type << " " << milliseconds << " " << way.x();
      EXPECT_EQ(below_.releases, is_meant) << type << " " << milliseconds << " " << way.x();
      EXPECT_EQ(below_.hasFocus(), is_meant) << type << " " << milliseconds << " " << way.x();
      now_ += 1'000;
      Press(below_);
      EXPECT_EQ(presses, 1 + is_meant) << "a new click counts";
      EXPECT_EQ(below_.releases, 1 + is_meant);
    }
  }
}

TEST_F(LeftoverClicksTest, PressNothingBelowAFrameWhoseButtonHasClosedIt) {
  LeftoverClicks::WatchPresses();
  int presses = 0;
  QObject::connect(&below_, &QPushButton::pressed, [&] { ++presses; });
  const QPoint spot = below_.mapToGlobal(below_.rect().center());
  for (const bool is_on_frame : {true, false}) {
    for (const auto& [milliseconds, way, is_meant] : kSecondPresses) {
      now_ += 10'000;
      Press(below_, {-kFarAway, 0});
      QWidget floating(nullptr, Qt::Tool);
      floating.resize(below_.size());
      floating.move(is_on_frame ? spot : spot - QPoint(kFarAway, kFarAway));
      floating.show();
      QCursor::setPos(spot);
      floating.close();
      presses = 0;
      now_ += milliseconds;
      Press(below_, way);
      EXPECT_EQ(presses, is_meant || !is_on_frame) << milliseconds << " " << way.x();
    }
  }
}

TEST_F(LeftoverClicksTest, MaySlipOverTheEdgeOfWhatHasGone) {
  LeftoverClicks::WatchPresses();
  int presses = 0;
  QObject::connect(&below_, &QPushButton::pressed, [&] { ++presses; });
  QWidget keypad(&below_);
  keypad.setGeometry(0, 0, below_.width() / 2 + kSlip / 2, below_.height());
  QPushButton five("5", &keypad);
  five.setFixedSize(keypad.size());
  keypad.show();
  Press(five);
  keypad.hide();
  now_ += 150;
  Press(below_, {kSlip, 0});
  EXPECT_EQ(presses, 0);
}

TEST_F(LeftoverClicksTest, AreNoneAfterAClickBesideAnOpenList) {
  int presses = 0;
  QObject::connect(&below_, &QPushButton::pressed, [&] { ++presses; });
  QWidget list(nullptr, Qt::Popup);
  list.setGeometry(below_.geometry().translated(0, below_.height()));
  list.show();
  Press(below_);
  ASSERT_FALSE(list.isVisible());
  now_ += 250;
  presses = 0;
  Press(below_);
  EXPECT_EQ(presses, 1);
}

}  // namespace
}  // namespace vexa
