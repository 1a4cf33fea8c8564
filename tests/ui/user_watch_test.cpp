/*
 * Checks how the program decides where the user believes he is typing, which may differ from where
 * the focus is. A move by the user himself counts at once. After a move by the program, keys still
 * belong to the old place until he pauses. A fake clock sets the pauses, so the gaps between keys
 * are exact. Each test moves the focus in one of these ways, types, and asks whether he is at the
 * pad.
 */
#include "ui/window/user_watch.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QDialog>
#include <QHBoxLayout>
#include <QLineEdit>
#include <QPushButton>

#include "platform/os/clock.h"
#include "platform/os/messages.h"
#include "support/platform/waiting.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

using std::chrono::milliseconds;

// A field that may be closed, beside a pad of keys.
class UserWatchTest : public testing::Test {
 protected:
  void SetUp() override {
    auto* row = new QHBoxLayout(&window_);
    row->addWidget(field_);
    row->addWidget(pad_);
    (new QHBoxLayout(pad_))->addWidget(key_);
    QObject::connect(field_, &QLineEdit::returnPressed, &window_, [this] { CloseField(); });
    ShowActive(window_);
    // Puts the events of setting up the window well in the past, so they do not count as recent
    // activity.
    clock_.Advance(std::chrono::minutes(1));
  }
  void CloseField() {
    // Moving the focus before hiding keeps Qt from choosing the next widget itself.
    key_->setFocus();
    field_->hide();
  }
  // As a reply or a timer does.
  void ByProgram(std::function<void()> task) {
    // Run from the event loop, the task is not part of handling any user input.
    PostTask(std::move(task));
    DrainEvents();
  }
  void TypeInField() {
    field_->show();
    Click(*field_);
    TypeText("31");
  }
  bool IsAtKeys() const { return UserIsAt(*pad_); }
  void ExpectKeysOnlyAfterAPause() {
    for (const char* digit : {"3", "5"}) {
      TypeText(digit);
      EXPECT_FALSE(IsAtKeys()) << digit;
    }
    clock_.Advance(milliseconds(1000));
    TypeText("1");
    EXPECT_TRUE(IsAtKeys());
  }

  // Declared before the watch, so the fake time is in place when the watch is created and outlasts
  // it.
  FakeClock clock_{UtcNow()};
  QWidget window_;
  QLineEdit* field_ = new QLineEdit;
  QWidget* pad_ = new QWidget;
  QPushButton* key_ = new QPushButton("1");
  UserWatch watch_;
};

TEST_F(UserWatchTest, WhatIsTypedOnBelongsToTheFieldThatTheProgramHasClosed) {
  // However long he paused before the field closed, the wait starts anew with the closing, so idle
  // time is 0.
  for (const milliseconds thought : {milliseconds(0), milliseconds(5000)}) {
    TypeInField();
    clock_.Advance(thought);
    ByProgram([this] { CloseField(); });
    ASSERT_TRUE(key_->hasFocus());
    EXPECT_EQ(watch_.IdleTime(), milliseconds(0));
    for (int digit = 0; digit < 3; ++digit) {
      // Each key restarts the wait: three gaps of 700 add up to 2100 milliseconds and still do not
      // count, while a single gap of 1000 does.
      clock_.Advance(milliseconds(700));
      TypeText("5");
      EXPECT_FALSE(IsAtKeys()) << digit;
    }
    clock_.Advance(milliseconds(1000));
    TypeText("1");
    EXPECT_TRUE(IsAtKeys());
  }
}

TEST_F(UserWatchTest, HeIsWhereHeWentHimself) {
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"Tab", [] { PressKey(Qt::Key_Tab); }},
      {"a click", [this] { Click(*key_); }},
      {"the key that ends the field", [] { PressKey(Qt::Key_Return); }},
      {"a click where the keyboard is already",
       [this] {
         // The program has moved the focus already, so the click changes no focus and must count
         // by itself.
         ByProgram([this] { key_->setFocus(); });
         Click(*key_);
       }},
  };
  for (const auto& [way, go] : ways) {
    TypeInField();
    EXPECT_FALSE(IsAtKeys()) << way;
    go();
    ASSERT_TRUE(key_->hasFocus()) << way;
    EXPECT_TRUE(IsAtKeys()) << way;
    TypeText("1");
    EXPECT_TRUE(IsAtKeys()) << way;
  }
}

// The same Enter counts as his own move for an ordinary field; the password mode makes the
// difference.
TEST_F(UserWatchTest, WhatIsTypedBehindTheEnterThatUnlocksAPageBelongsToThePassword) {
  field_->setEchoMode(QLineEdit::Password);
  TypeInField();
  PressKey(Qt::Key_Return);
  ASSERT_TRUE(key_->hasFocus());
  ExpectKeysOnlyAfterAPause();
}

TEST_F(UserWatchTest, WhatIsTypedBehindTheEnterThatClosesADialogIsForItsNextField) {
  QDialog dialog(&window_);
  QLineEdit field(&dialog);
  QPushButton next(&dialog);
  QObject::connect(&field, &QLineEdit::returnPressed, &window_, [&] {
    // The dialog moves on to its next field before it closes, so keys typed on in haste were meant
    // for that field and not for the pad.
    next.setFocus();
    dialog.accept();
    key_->setFocus();
  });
  ShowActive(dialog);
  TypeText("31");
  PressKey(Qt::Key_Return);
  ShowActive(window_);
  ExpectKeysOnlyAfterAPause();
}

TEST_F(UserWatchTest, HeMayHaveTypedInAnotherProgramUntilHeComesBack) {
  key_->setFocus();
  Q_EMIT qApp->applicationStateChanged(Qt::ApplicationActive);
  EXPECT_EQ(watch_.IdleTime(), milliseconds(0));
  // After a return to the program a shorter pause is enough. Gaps of 300 milliseconds fail even
  // twice in a row, as each key restarts the wait, and 400 succeeds. From then on keys count
  // without any pause.
  for (const auto& [pause, is_there] :
       {std::pair(0, false), {300, false}, {300, false}, {400, true}, {0, true}}) {
    clock_.Advance(milliseconds(pause));
    TypeText("1");
    EXPECT_EQ(IsAtKeys(), is_there) << pause;
  }
}

TEST_F(UserWatchTest, WhatHeTypesInAFieldRightAfterHisReturnEndsAsSlowlyAsEver) {
  Q_EMIT qApp->applicationStateChanged(Qt::ApplicationActive);
  TypeInField();
  ByProgram([this] { CloseField(); });
  // Long enough after a mere return, but typing in the field has brought back the longer wait.
  clock_.Advance(milliseconds(700));
  TypeText("5");
  EXPECT_FALSE(IsAtKeys());
}

TEST_F(UserWatchTest, TellsWhenItsAnswerChanges) {
  // Set before connecting, so that this move adds no answer to the list.
  key_->setFocus();
  std::vector<bool> answers;
  QObject::connect(&watch_, &UserWatch::UserMoved, &window_,
                   [&] { answers.push_back(IsAtKeys()); });
  Q_EMIT qApp->applicationStateChanged(Qt::ApplicationActive);
  EXPECT_THAT(answers, testing::ElementsAre(false));
  clock_.Advance(milliseconds(400));
  // Nobody types here: the second signal has to come from the watch itself once the pause is over.
  ASSERT_TRUE(WaitUntil([&] { return answers.size() > 1; }));
  EXPECT_TRUE(answers.back());
}

}  // namespace
}  // namespace vexa
