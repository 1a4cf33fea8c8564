/*
 * Types, clicks, drags and turns the wheel on edit fields, combo boxes, spin buttons and time
 * pickers, and checks the text, signals and pixels that result. Typed keys go to whatever holds
 * the keyboard, so a field needs the focus before a test types into it. Many checks rest on the
 * selection: a field that newly gets the keyboard has its text replaced by the next key, while one
 * that only gets it back keeps its caret.
 */
#include <QAbstractItemView>
#include <QApplication>
#include <QClipboard>
#include <QDialog>
#include <QDragEnterEvent>
#include <QMenu>
#include <QMimeData>
#include <QPushButton>

#include "control_fixture.h"
#include "platform/os/scoped_variable.h"
#include "ui/controls/buttons/xp_up_down.h"
#include "ui/controls/edits/date_time_picker.h"
#include "ui/controls/edits/field_keyboard.h"
#include "ui/controls/edits/xp_edit.h"
#include "ui/controls/edits/xp_img_edit.h"
#include "ui/controls/edits/xp_memo.h"
#include "ui/controls/lists/xp_combo_box.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using DateTimePicker = ControlTest;
using XPComboBox = ControlTest;
using XPUpDown = ControlTest;

class XPEdit : public ControlTest {
 protected:
  // Each call places a new field and moves the focus to it, so a field made earlier no longer gets
  // the keys.
  template <typename Edit>
  Edit& Focused() {
    Edit& edit = Place<Edit>(120, 20);
    edit.setFocus();
    return edit;
  }

  // The keyboard goes to another window and to a menu, and comes back by itself.
  void LendKeyboard(QWidget& field) {
    VisitAnotherWindow();
    QMenu menu(&field);
    menu.addAction("x");
    menu.popup({});
    menu.close();
    ShowActive(window_);
  }

  // The given edit is cleared directly, but the typing goes to the focused widget, so edit must
  // already have the focus. The result is what the field let through.
  static QString AfterTyping(TXPEdit& edit, const char* text) {
    edit.clear();
    TypeText(QString::fromUtf8(text));
    return edit.text();
  }
};

TEST_F(XPEdit, HasAFlatBorderWithARingOfItsOwnColor) {
  auto& edit = Place<TXPEdit>(120, 20);
  SetFieldColor(edit, Color::kYellow);
  ExpectPixels(edit, {{0, 0, kFieldBorder}, {119, 19, kFieldBorder}, {1, 1, Color::kYellow}});
  ExpectPixels(Place<TXPMemo>(120, 60, 40), {{0, 0, kFieldBorder}, {1, 1, Color::kWhite}});
  auto& bare = Place<TXPRichEdit>(120, 60, 110);
  bare.setFrameShape(QFrame::NoFrame);
  ExpectPixels(bare, {{0, 0, Color::kWhite}});
}

TEST_F(XPEdit, LimitsTheUserToGbkBytes) {
  auto& edit = Focused<TXPEdit>();
  edit.SetMaxLength(5);
  EXPECT_EQ(AfterTyping(edit, "abcdefg"), "abcde");
  // A Chinese character takes 2 bytes in GBK: two make 4, and a third would make 6 and pass the
  // limit of 5.
  EXPECT_EQ(AfterTyping(edit, "沪铜主连"), "沪铜");
  PressKey(Qt::Key_Home);
  const QSignalSpy changes(&edit, &TXPEdit::OnChange);
  // Four bytes are in use, so 1 fits, while 2 and 3 are refused without a change report.
  TypeText("123");
  EXPECT_EQ(edit.text(), "1沪铜");
  EXPECT_EQ(changes.size(), 1);

  edit.clear();
  // These are 7 bytes; the paste is cut at a whole character, keeping 1 + 2 + 2 = 5.
  QApplication::clipboard()->setText("a沪铜铝");
  PressKey(Qt::Key_V, Qt::ControlModifier);
  EXPECT_EQ(edit.text(), "a沪铜");
}

TEST_F(XPEdit, KeepsALongerTextFromCode) {
  auto& edit = Focused<TXPEdit>();
  edit.SetMaxLength(4);
  TypeText("1");
  const QSignalSpy changes(&edit, &TXPEdit::OnChange);
  // The limit of 4 binds the user only: the program's 8 bytes stay whole and are reported as a
  // change.
  edit.setText("国内期货");
  // End drops any selection, so x would be an addition, which is refused. Backspace is allowed
  // although the 6 bytes left are still over the limit.
  PressKey(Qt::Key_End);
  TypeText("x");
  EXPECT_EQ(edit.text(), "国内期货");
  PressKey(Qt::Key_Backspace);
  EXPECT_EQ(edit.text(), "国内期");
  EXPECT_EQ(changes.size(), 2);
}

TEST_F(XPEdit, ReportsAReturnToTheTextBeforeASilentChange) {
  auto& edit = Focused<TXPEdit>();
  TypeText("5");
  const QSignalSpy changes(&edit, &TXPEdit::OnChange);
  {
    // The blocker keeps "50" from the listeners, so the last text they heard of is "5". A field
    // that compared new text with the last reported one would keep quiet on the way back from "50"
    // to "5".
    const QSignalBlocker silent(edit);
    edit.setText("50");
  }
  PressKey(Qt::Key_Backspace);
  EXPECT_EQ(changes.size(), 1);
}

TEST_F(XPEdit, TypingReplacesTheTextHoweverTheFieldGotTheKeyboard) {
  auto& edit = Place<TXPEdit>(120, 20);
  auto& box = Place<TXPComboBox>(120, 20, 40);
  box.SetEditable();
  // The field already holds typed text when its window loses the keyboard; the click after the
  // return must select that text as a first click would.
  const auto click_from_another_window = [&](QWidget& field) {
    Click(field);
    TypeText("42");
    QLineEdit elsewhere;
    ShowActive(elsewhere);
    ShowActive(window_);
    Click(field);
  };
  const std::pair<const char*, std::function<void(QWidget&)>> kWays[] = {
      {"Tab",
       [&](QWidget& field) {
         // The order is set right before the key, so that Tab leads from other_ straight to this
         // field.
         QWidget::setTabOrder(&other_, &field);
         PressKey(Qt::Key_Tab);
       }},
      {"Shift+Tab",
       [&](QWidget& field) {
         QWidget::setTabOrder(&field, &other_);
         PressKey(Qt::Key_Backtab, Qt::ShiftModifier);
       }},
      {"a click", [](QWidget& field) { Click(field); }},
      {"a click with an unsteady hand",
       [](QWidget& field) {
         // Two pixels of movement between press and release must not count as a drag that selects
         // part of the text.
         PressMouse(field, QPoint(8, 10));
         MoveMouse(field, QPoint(10, 10));
         ReleaseMouse(field, QPoint(10, 10));
       }},
      {"the program", [](QWidget& field) { field.setFocus(); }},
      {"the program before a click",
       [](QWidget& field) {
         field.setFocus();
         Click(field);
       }},
      {"a click from another window", click_from_another_window},
  };
  for (QLineEdit* field : {static_cast<QLineEdit*>(&edit), box.lineEdit()}) {
    for (const auto& [way, give_keyboard] : kWays) {
      // The text is set and the keyboard sent away before each way is tried. A result such as 42
      // or 24 would mean that the key went in at a caret instead of replacing a selection.
      field->setText("4");
      Click(other_);
      give_keyboard(*field);
      TypeText("2");
      EXPECT_EQ(field->text(), "2") << way << (field == &edit ? "" : " in a box");
    }
  }
}

TEST_F(XPEdit, ACaretStaysWhenTheKeyboardOnlyComesBackAndMovesWithTheNextClick) {
  auto& edit = Focused<TXPEdit>();
  TypeText("13");
  PressKey(Qt::Key_Left);
  // The caret stands between 1 and 3 and must still be there when the keyboard returns.
  LendKeyboard(edit);
  TypeText("2");
  EXPECT_EQ(edit.text(), "123");

  // A click right after the field gets the keyboard leaves its text to be replaced, as in the case
  // of the program before a click. Waiting more than 250 ms makes the next one an ordinary click
  // that sets the caret. The start time is taken once, when the lambda is made.
  ASSERT_TRUE(WaitUntil([&, start = QDateTime::currentDateTime()] {
    return start.msecsTo(QDateTime::currentDateTime()) > 250;
  }));
  Click(edit, QPoint(100, 10));
  TypeText("4");
  EXPECT_EQ(edit.text(), "1234");
  PressMouse(edit, QPoint(100, 10));
  MoveMouse(edit, QPoint(1, 10));
  ReleaseMouse(edit, QPoint(1, 10));
  TypeText("5");
  EXPECT_EQ(edit.text(), "5");
}

TEST_F(XPEdit, TypingReplacesWhatTheProgramWritesIntoTheFieldInUse) {
  auto& edit = Focused<TXPEdit>();
  TypeText("7");
  edit.setText("4");
  // Writing the text the field already has leaves its state alone: here the program's 4 is still
  // replaced by the next key, and further down the caret behind the typed 2 stays, giving 21.
  WriteInField(edit, "4");
  TypeText("2");
  EXPECT_EQ(edit.text(), "2");
  WriteInField(edit, "2");
  TypeText("1");
  EXPECT_EQ(edit.text(), "21");
}

TEST_F(XPEdit, OnlyAFieldForWordsTakesWhatTheWheelsPressOrADragPutsIn) {
  auto& number = Place<TXPPriceEdit>(120, 20);
  auto& password = Place<TXPEdit>(120, 20, 40);
  password.SetPasswordChar(u'*');
  auto& code = Place<TXPComboBox>(120, 20, 70);
  code.SetEditable();
  code.setInputMethodHints(Qt::ImhLatinOnly);
  auto& words = Place<TXPEdit>(120, 20, 100);
  QMimeData row;
  row.setText("SHFE,01");
  QClipboard& desktop = *QApplication::clipboard();
  for (QLineEdit* field :
       std::initializer_list<QLineEdit*>{&number, &password, code.lineEdit(), &words}) {
    field->setText("1");
    field->setFocus();
    desktop.setText("2", QClipboard::Selection);
    Click(*field, QPoint(100, 10), Qt::MiddleButton);
    // The click lands behind the 1, so a paste gives 12. Where the platform has no selection
    // clipboard, nothing is pasted even into the field for words.
    EXPECT_EQ(field->text(), field == &words && desktop.supportsSelection() ? "12" : "1");
    QDragEnterEvent enter({5, 5}, Qt::CopyAction, &row, Qt::LeftButton, {});
    QApplication::sendEvent(field, &enter);
    EXPECT_EQ(enter.isAccepted(), field == &words);
  }
}

TEST(NumberText, IsANumberOfSomeKindsOrBroken) {
  // Each number is how many of the four kinds accept the text: -12 fits two and 1e5 none.
  constexpr std::pair<const char*, int> cases[] = {
      {"12", 4},    {" 7 ", 4},   {"-12", 2},    {"-1.5", 1}, {".5", 2},  {"3200.", 2},
      {"0.3.3", 0}, {"3,150", 0}, {"al2704", 0}, {"1e5", 0},  {"inf", 0}, {"-", 0}};
  using enum NumberKind;
  for (const auto& [text, kinds] : cases) {
    EXPECT_EQ(IsNumber(text, kCount) + IsNumber(text, kPercentage) + IsNumber(text, kSigned) +
                  IsNumber(text, kDecimal),
              kinds)
        << text;
    // A count is the strictest kind, accepted only where all four are. Without a kind, text is
    // broken only if no kind accepts it: -12 is broken as a count but not in general.
    EXPECT_EQ(IsBrokenNumber(text, kCount), kinds < 4) << text;
    EXPECT_EQ(IsBrokenNumber(text), kinds == 0) << text;
  }
  for (const char* text : {"", "对手价"}) EXPECT_FALSE(IsBrokenNumber(text)) << text;
}

TEST_F(XPEdit, ANumberShowsAllThatIsTypedButLettersThatBeginACode) {
  auto& volume = Focused<TXPEditEx>();
  volume.SetNumberOnly(true);
  // SetNumberOnly alone keeps wrong characters in sight; after LeaveLetters the letters are
  // dropped, while the sign and the dot still show.
  EXPECT_EQ(AfterTyping(volume, "1a.5+"), "1a.5+");
  volume.LeaveLetters();
  EXPECT_EQ(AfterTyping(volume, "1a.5+"), "1.5+");
  EXPECT_EQ(AfterTyping(volume, "3手4"), "34");
  auto& price = Focused<TXPPriceEdit>();
  EXPECT_EQ(AfterTyping(price, "-1.5"), "-1.5");
  EXPECT_EQ(AfterTyping(price, "1-.2.e3"), "1-.2.e3");
  price.selectAll();
  // The last argument marks an auto-repeat. All the text is selected, so an accepted space would
  // wipe it out.
  QKeyEvent held(QEvent::KeyPress, Qt::Key_Space, Qt::NoModifier, " ", true);
  QApplication::sendEvent(&price, &held);
  EXPECT_EQ(price.text(), "1-.2.e3") << "the Space was pressed on a button";
  for (const auto& [held, typed, left] :
       {std::tuple("3200", ".5", ".5"), {"3200.5", "-1", "-1"}, {"3200.5", ".8", ".8"}}) {
    price.setText(held);
    TypeText(typed);
    EXPECT_EQ(price.text(), left) << typed << " over " << held;
  }
  price.setText("3200.5");
  PressKey(Qt::Key_End);
  // Only .5 is selected, so only that part is replaced, unlike the whole prices above.
  for (int digit = 0; digit < 2; ++digit) PressKey(Qt::Key_Left, Qt::ShiftModifier);
  TypeText(".8");
  EXPECT_EQ(price.text(), "3200.8");
  price.setText("市价");
  PressKey(Qt::Key_End);
  TypeText("3190");
  EXPECT_EQ(price.text(), "市价");
  EXPECT_EQ(AfterTyping(Focused<TXPDateTimePicker>(), "2024/01\\31x"), "2024-01-31");
  price.setReadOnly(true);
  // The date field took the focus; without getting it back this field would stay empty for the
  // wrong reason.
  price.setFocus();
  EXPECT_EQ(AfterTyping(price, "7"), "");
}

TEST_F(XPEdit, ArrowsAndWheelGoToTheParentAndLeaveTheCaret) {
  auto& edit = Focused<TXPEditEx>();
  Mailbox parent;
  std::vector<int> posted;
  const auto note = [&](const auto& arrow) {
    EXPECT_EQ(arrow.edit, &edit);
    posted.push_back(static_cast<int>(arrow.kId));
  };
  parent.On<EditUp>(note);
  parent.On<EditDown>(note);
  parent.On<EditRight>(note);
  parent.On<EditLeft>(note);
  edit.SetParentHandle(parent.handle());
  TypeText("12");
  for (const Qt::Key key : {Qt::Key_Up, Qt::Key_Down, Qt::Key_Right, Qt::Key_Left}) PressKey(key);
  // A turn of 120 posts the same message as Right and -120 the same as Left; three turns of 40 add
  // up to one more Right.
  for (const int delta : {120, -120, 40, 40, 40}) TurnWheel(edit, delta);
  DrainEvents();
  EXPECT_THAT(posted, ElementsAre(4024, 4025, 4026, 4027, 4026, 4027, 4026));
  // The caret is still behind the typed 12, so Left has not moved it.
  EXPECT_EQ(edit.cursorPosition(), 2);
}

TEST_F(XPEdit, AcceptsOnEnterAndOnExitButNotForAnotherWindowOrAMenu) {
  auto& edit = Focused<TXPEditEx>();
  const QSignalSpy accepts(&edit, &TXPEditEx::OnAccept);
  const QSignalSpy cancels(&edit, &TXPEditEx::OnCancel);
  // Neither the other window nor the menu may count as leaving, so the two accepts come from
  // Return and from the click on other_.
  LendKeyboard(edit);
  PressKey(Qt::Key_Escape);
  EXPECT_EQ(cancels.size(), 1);
  EXPECT_EQ(accepts.size(), 0);
  PressKey(Qt::Key_Return);
  Click(other_);
  EXPECT_EQ(accepts.size(), 2);
}

TEST_F(XPEdit, ImageEditFollowsItsStateAndKeepsAPasswordOffTheClipboard) {
  auto& edit = Place<TXPImgEdit>(120, 26);
  edit.SetImages(NumberedImages(4, edit.size()));
  edit.SetImageHover(1);
  edit.SetImageEditting(2);
  edit.SetImageDisable(3);
  edit.SetPasswordChar(u'#');
  EXPECT_EQ(ColorAt(edit, 110, 0), ImageColor(0));
  MoveMouse(edit);
  EXPECT_EQ(ColorAt(edit, 110, 0), ImageColor(1));
  Click(edit);
  EXPECT_EQ(ColorAt(edit, 110, 10), ImageColor(2));

  // A known text shows whether the copy went through: a password must leave it in place.
  QApplication::clipboard()->setText("before");
  TypeText("secret");
  PressKey(Qt::Key_A, Qt::ControlModifier);
  PressKey(Qt::Key_C, Qt::ControlModifier);
  EXPECT_EQ(QApplication::clipboard()->text(), "before");
  EXPECT_EQ(edit.displayText(), "######");
  Click(other_);
  EXPECT_FALSE(edit.hasSelectedText());
  edit.setEnabled(false);
  EXPECT_EQ(ColorAt(edit, 110, 10), ImageColor(3));
}

TEST_F(XPComboBox, LightsItsButtonAndReportsOnlyTheUsersChanges) {
  auto& combo = Place<TXPComboBox>(100, 20);
  const QSignalSpy changes(&combo, &TXPComboBox::OnChange);
  combo.addItems({"a", "b", "c"});
  combo.setCurrentIndex(1);
  // The wheel does not move the choice, so it is still on 1 when Down goes to 2 below.
  TurnWheel(combo, -120);
  ExpectPixels(combo, {{0, 0, kFieldBorder},
                       {82, 5, kFieldBorder},
                       {85, 1, Rgb(183, 207, 251)},
                       {90, 13, Rgb(77, 97, 133)},
                       {86, 9, Rgb(77, 97, 133)},
                       {90, 10, Rgb(183, 207, 251)}});
  MoveMouse(combo, QPoint(5, 5));
  ExpectPixels(combo, {{85, 1, Rgb(221, 239, 253)}});
  EXPECT_EQ(changes.size(), 0);

  // An item may change as late as the opening of the list, and the pick then gives the new
  // caption.
  QObject::connect(&combo, &TXPComboBox::OnDropDown, [&] { combo.setItemText(2, "late"); });
  Click(combo);
  ExpectPixels(combo, {{85, 1, Rgb(138, 165, 244)}});
  PressKey(Qt::Key_Down);
  PressKey(Qt::Key_Return);
  EXPECT_EQ(combo.currentText(), "late");
  EXPECT_EQ(changes.size(), 1);
}

TEST_F(XPComboBox, AListThatIsClosedWithoutAPickChangesNothingAndOpensOnTheChoiceAgain) {
  auto& combo = Place<TXPComboBox>(100, 20);
  const QSignalSpy changes(&combo, &TXPComboBox::OnChange);
  combo.addItems({"对手价", "挂单价", "最新价"});
  combo.setFocus();
  for (const QKeyCombination key :
       {QKeyCombination(Qt::Key_Escape), QKeyCombination(Qt::Key_F4), Qt::ALT | Qt::Key_Down}) {
    combo.showPopup();
    // Down moved the list to row 1 in the pass before, yet it opens on the chosen row 0 again.
    EXPECT_EQ(combo.view()->currentIndex().row(), 0);
    PressKey(Qt::Key_Down);
    PressKey(key.key(), key.keyboardModifiers());
    EXPECT_FALSE(combo.view()->isVisible());
  }
  EXPECT_EQ(changes.size(), 0);
}

// On Wayland the dialog keeps the keyboard while its list is open.
TEST_F(XPComboBox, EnterPicksFromTheListOfADialogAndOnlyTheNextOneAnswersIt) {
  QDialog dialog;
  QPushButton ok("确定", &dialog);
  ok.setDefault(true);
  const QSignalSpy answers(&ok, &QPushButton::clicked);
  TXPComboBox combo(&dialog);
  combo.addItems({"最新价", "买一价"});
  ShowActive(dialog);
  combo.setFocus();
  combo.showPopup();
  for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Return}) {
    // The keys go to the dialog's window and not to the list. The Return that picks must not press
    // the default button as well.
    QTest::keyClick(dialog.windowHandle(), key);
  }
  EXPECT_EQ(combo.currentText(), "买一价");
  EXPECT_EQ(answers.size(), 0);
  QTest::keyClick(dialog.windowHandle(), Qt::Key_Return);
  EXPECT_EQ(answers.size(), 1);
}

TEST_F(XPComboBox, EditableReportsTypingAndAddsNoItems) {
  auto& combo = Place<TXPComboBox>(100, 20);
  combo.SetEditable();
  combo.addItems({"cu", "al"});
  const QSignalSpy changes(&combo, &TXPComboBox::OnChange);
  combo.setEditText("cu");
  combo.setFocus();
  TypeText("al");
  PressKey(Qt::Key_Return);
  Click(other_);
  EXPECT_EQ(combo.currentText(), "al");
  EXPECT_EQ(combo.count(), 2);
  EXPECT_EQ(changes.size(), 2);
}

TEST_F(XPUpDown, LightsTheHalfUnderThePointer) {
  constexpr Color kFace = Rgb(183, 207, 251);
  auto& spin = Place<TXPUpDown>(16, 21);
  ExpectPixels(spin, {{0, 5, kFace},
                      {15, 5, kFieldBorder},
                      {0, 20, kFieldBorder},
                      {7, 4, Rgb(77, 97, 133)},
                      {7, 7, kFace},
                      {7, 16, Rgb(77, 97, 133)}});
  // In a height of 21, row 10 divides the halves: row 9 lights the upper one, row 10 neither and
  // row 11 the lower.
  MoveMouse(spin, QPoint(5, 9));
  ExpectPixels(spin, {{0, 5, Rgb(152, 177, 228)}, {1, 5, Rgb(221, 239, 253)}, {1, 15, kFace}});
  MoveMouse(spin, QPoint(5, 10));
  ExpectPixels(spin, {{1, 5, kFace}, {1, 15, kFace}});
  PressMouse(spin, QPoint(5, 11));
  ExpectPixels(spin, {{0, 15, Rgb(133, 146, 217)}, {1, 15, Rgb(138, 165, 244)}});
  ReleaseMouse(spin, QPoint(5, 11));
  MoveMouse(other_);
  ExpectPixels(spin, {{1, 15, kFace}});
}

TEST_F(XPUpDown, StepsItsEditWithinTheRangeUnlessRefused) {
  auto& spin = Place<TXPUpDown>(16, 20);
  spin.SetRange(1, 20);
  spin.SetAssociate(&other_);
  EXPECT_EQ(other_.text(), "1");
  // The 7 goes behind the 1 that SetAssociate wrote, giving 17. Two clicks on the upper half make
  // 19, and of the two Up keys the second stops at the limit of 20.
  TypeText("7");
  DoubleClick(spin, QPoint(5, 2));
  EXPECT_EQ(other_.text(), "19");
  PressKey(Qt::Key_Up);
  PressKey(Qt::Key_Up);
  EXPECT_EQ(other_.text(), "20");

  std::optional<std::pair<int, SpinDirection>> asked;
  QObject::connect(&spin, &TXPUpDown::OnChangingEx, [&](bool& allow, int to, SpinDirection way) {
    asked = {to, way};
    allow = false;
  });
  Click(spin, QPoint(5, 15));
  EXPECT_EQ(asked, std::pair(19, SpinDirection::kDown));
  EXPECT_EQ(other_.text(), "20");
}

TEST_F(XPUpDown, RepeatsWhileHeldButNotBehindAModalBox) {
  auto& spin = Place<TXPUpDown>(16, 20);
  PressMouse(spin, QPoint(5, 2));
  ASSERT_TRUE(WaitUntil([&] { return spin.Position() >= 3; }));
  QDialog box(&window_);
  box.setModal(true);
  // The box opens while the mouse is still down; the spin button must drop its pressed look
  // without waiting for the release.
  ShowActive(box);
  EXPECT_NE(ColorAt(spin, 1, 5), Rgb(138, 165, 244)) << "still pressed";
  ReleaseMouse(spin);
}

TEST_F(DateTimePicker, TakesEveryTimeOfTheDayWhateverTheHostsZone) {
  const ScopedVariable zone("TZ", "Asia/Shanghai");
  TDateTimePicker picker(TDateTimePicker::Kind::kTime);
  for (const QTime time : {QTime(0, 0), QTime(9, 30), QTime(21, 0), QTime(23, 59)}) {
    picker.setTime(time);
    EXPECT_EQ(picker.time(), time);
  }
}

TEST_F(DateTimePicker, TheCaretsKeysGoToAPartThatTakesDigitsAndSkipNone) {
  TDateTimePicker picker(TDateTimePicker::Kind::kTime, &window_);
  picker.show();
  // Each run starts from 23:59 with the hour selected, so a part that the keys did not reach shows
  // its old digits. A is sent with Ctrl and selects everything.
  const auto typed = [&](std::initializer_list<Qt::Key> keys) {
    picker.setTime({23, 59});
    picker.setFocus();
    picker.setSelectedSection(QDateTimeEdit::HourSection);
    for (const Qt::Key key : keys) {
      PressKey(key, key == Qt::Key_A ? Qt::ControlModifier : Qt::NoModifier);
    }
    return picker.time().toString("HH:mm");
  };
  using enum Qt::Key;
  // Right, pressed after a complete hour, must land on the minutes and not pass them.
  EXPECT_EQ(typed({Key_1, Key_0, Key_Right, Key_0, Key_5}), "10:05");
  EXPECT_EQ(typed({Key_Right, Key_0, Key_5}), "23:05");
  EXPECT_EQ(typed({Key_1, Key_0, Key_Left, Key_Right, Key_0, Key_5}), "10:05");
  EXPECT_EQ(typed({Key_1, Key_0, Key_Home, Key_0, Key_9}), "09:59");
  EXPECT_EQ(typed({Key_End, Key_0, Key_5}), "23:05");
  // With everything selected, four digits fill the hour and run on into the minutes.
  EXPECT_EQ(typed({Key_End, Key_A, Key_0, Key_9, Key_3, Key_0}), "09:30");
}

}  // namespace
}  // namespace vexa
