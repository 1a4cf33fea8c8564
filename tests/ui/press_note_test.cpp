/*
 * Checks the short note that tells the user a press was held back: where it appears and how it
 * goes away. It must lie near the press, inside the window, and clear of buttons and marked areas.
 * It must not take the focus or swallow clicks either. The fixture lays out a field, two buttons
 * and a marked area, and looks the note up by its object name.
 */
#include "ui/window/press_note.h"

#include <gtest/gtest.h>

#include <QLineEdit>
#include <QPushButton>
#include <QTest>

#include "platform/gui/free_place.h"
#include "support/gui/input.h"
#include "support/platform/waiting.h"
#include "support/ui/user.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

class PressNoteTest : public testing::Test {
 protected:
  PressNoteTest() {
    window_.resize(700, 300);
    field_.setGeometry(10, 10, 100, 20);
    sell_.setGeometry(200, 100, 80, 40);
    buy_.setGeometry(200, 142, 80, 40);
    ladder_.setGeometry(300, 50, 200, 200);
    // A plain widget has to be marked for the note to avoid it.
    KeepClearOfUnasked(ladder_);
    ShowAndActivate(window_);
    field_.setFocus();
  }

  const EToolTip* Shown() const {
    const auto* note = window_.findChild<EToolTip*>("PressNote");
    return note && note->isVisible() ? note : nullptr;
  }

  QWidget window_;
  QLineEdit field_{&window_};
  QPushButton sell_{"卖出", &window_};
  QPushButton buy_{"买入", &window_};
  QWidget ladder_{&window_};
};

TEST_F(PressNoteTest, LiesBesideThePressAndCoversNothingThatTrades) {
  struct Case {
    const char* what;
    QWidget& place;
    QPoint pointer;
    QPoint near;
  };
  const Case cases[] = {{"a click", sell_, {210, 110}, {210, 110}},
                        {"a key, with the pointer elsewhere", sell_, {590, 290}, {240, 120}},
                        {"a row of prices", ladder_, {480, 150}, {480, 150}},
                        {"at the window's edge", window_, {695, 295}, {695, 295}}};
  for (const Case& item : cases) {
    SCOPED_TRACE(item.what);
    QCursor::setPos(window_.mapToGlobal(item.pointer));
    TellHeldBack(item.place, "重复点击，未下单");
    const EToolTip* note = Shown();
    ASSERT_TRUE(note);
    EXPECT_EQ(note->lines(), QStringList("重复点击，未下单"));
    const QRect covered = note->geometry();
    EXPECT_TRUE(window_.rect().contains(covered));
    EXPECT_FALSE(covered.contains(item.pointer));
    // The casts give the list one element type, without which it could not be deduced.
    for (const QWidget* trades :
         {static_cast<QWidget*>(&sell_), static_cast<QWidget*>(&buy_), &ladder_}) {
      EXPECT_FALSE(covered.intersects(trades->geometry()));
    }
    constexpr QSize kNear(80, 80);
    EXPECT_TRUE(covered.intersects(QRect(item.near - QPoint(40, 40), kNear)));
    EXPECT_EQ(QApplication::focusWidget(), &field_);
  }
}

TEST_F(PressNoteTest, LetsClicksThroughAndGoesWithTheNextPressOrByItself) {
  int clicks = 0;
  QObject::connect(&sell_, &QPushButton::clicked, [&] { ++clicks; });
  TellHeldBack(window_, "未下单");
  ASSERT_TRUE(Shown());
  // Puts the button right under the note, so the click hits both.
  sell_.setGeometry(Shown()->geometry());
  // Sent to the window rather than the button, so that Qt looks for the receiver itself and a note
  // that blocks the mouse would show.
  QTest::mouseClick(window_.windowHandle(), Qt::LeftButton, {}, sell_.geometry().center());
  EXPECT_EQ(clicks, 1);
  EXPECT_FALSE(Shown());

  TellHeldBack(window_, "未下单");
  field_.setFocus();
  TypeText("1");
  EXPECT_EQ(field_.text(), "1");
  EXPECT_FALSE(Shown());

  TellHeldBack(window_, "未下单");
  ASSERT_TRUE(Shown());
  // No press follows here; the note has to vanish by its own timer.
  EXPECT_TRUE(WaitUntil([this] { return !Shown(); }));
}

}  // namespace
}  // namespace vexa
