/*
 * Checks when the keyboard counts as taken by typing, and what happens to a field's text when the
 * user is moved into it. Controls are stacked in one window, the focus is put on each in turn, and
 * the answer is read back. The window must be shown and active first, or the focus changes would
 * not take effect.
 */
#include "ui/window/keyboard.h"

#include <gmock/gmock.h>

#include <QComboBox>
#include <QDialog>
#include <QKeyEvent>
#include <QMenu>
#include <QPushButton>
#include <QTreeWidget>

#include "support/ui/user.h"
#include "ui/controls/edits/xp_edit.h"

namespace vexa {
namespace {

class KeyboardTest : public testing::Test {
 protected:
  template <typename Control>
  Control& Add() {
    auto* control = new Control(&window_);
    control->setGeometry(10, 40 * ++controls_, 200, 30);
    return *control;
  }

  // Must stay declared before the button below, whose initializer calls Add and so uses both the
  // counter and the window. The window owns the controls as their parent.
  int controls_ = 0;
  QWidget window_;
  QPushButton& order_ = Add<QPushButton>();
};

// A closed combo box counts although it has no text field, while a read-only edit does not.
TEST_F(KeyboardTest, IsInUseWhereverTextIsTyped) {
  auto& edit = Add<TXPEdit>();
  auto& password = Add<TXPEdit>();
  auto& choice = Add<QComboBox>();
  auto& code = Add<QComboBox>();
  auto& shown = Add<TXPEdit>();
  auto& list = Add<QTreeWidget>();
  password.SetPasswordChar(u'*');
  code.setEditable(true);
  shown.setReadOnly(true);
  list.addTopLevelItem(new QTreeWidgetItem({"cu2701"}));
  ShowActive(window_);

  const std::pair<QWidget*, bool> cases[] = {{&edit, true},   {&password, true}, {&choice, true},
                                             {&code, true},   {&shown, false},   {&list, false},
                                             {&order_, false}};
  for (const auto& [owner, in_use] : cases) {
    SCOPED_TRACE(owner->metaObject()->className());
    owner->setFocus();
    EXPECT_EQ(KeyboardIsInUse(), in_use);
  }
}

TEST_F(KeyboardTest, IsInUseInAMenuAndOnADialogsButton) {
  ShowActive(window_);
  order_.setFocus();
  QMenu menu;
  menu.addAction("撤单");
  menu.popup({});
  // The order button still has the focus here; the open menu alone makes the difference.
  EXPECT_TRUE(KeyboardIsInUse());
  menu.close();
  EXPECT_FALSE(KeyboardIsInUse());

  QDialog dialog(&window_);
  QPushButton answer(&dialog);
  ShowActive(dialog);
  // A button on a dialog counts, unlike the one in the main window above.
  EXPECT_TRUE(KeyboardIsInUse());
}

TEST_F(KeyboardTest, AUsersMoveSelectsTheText) {
  auto& volume = Add<TXPEdit>();
  volume.setText("4");
  ShowActive(window_);
  order_.setFocus();
  MoveKeyboard(volume);
  TypeText("2");
  EXPECT_EQ(volume.text(), "2");

  order_.setFocus();
  // The old text is selected before the key is delivered, so 5 replaces 2. The next key must not
  // select again, or the result would be 0 and not 50.
  TypeInto(volume, QKeyEvent(QEvent::KeyPress, Qt::Key_5, Qt::NoModifier, "5"));
  TypeText("0");
  EXPECT_EQ(volume.text(), "50");
}

}  // namespace
}  // namespace vexa
