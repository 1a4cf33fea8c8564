#include "platform/gui/desktop.h"

#include <gmock/gmock.h>

#include <QCheckBox>
#include <QEventLoop>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QTest>
#include <QTimer>

#include "platform/gui/free_place.h"
#include "platform/gui/held_keys.h"
#include "platform/gui/keys.h"
#include "platform/gui/message_box.h"
#include "platform/gui/modal.h"
#include "platform/gui/page_boxes.h"
#include "platform/gui/print_job.h"
#include "platform/os/clock.h"
#include "platform/os/messages.h"
#include "support/gui/desktop_browser.h"
#include "support/gui/input.h"
#include "support/gui/modal_script.h"
#include "support/platform/temp_home.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

TEST(Keys, NameTheKeyAndNotItsCharacter) {
  const struct {
    Qt::Key key;
    Qt::KeyboardModifiers modifiers;
    int code;
  } cases[] = {
      {Qt::Key_Z, Qt::AltModifier, 90},
      {Qt::Key_5, Qt::NoModifier, 53},
      {Qt::Key_5, Qt::KeypadModifier, 101},
      {Qt::Key_Percent, Qt::ShiftModifier, 53},
      {Qt::Key_Asterisk, Qt::KeypadModifier, 106},
      {Qt::Key_Asterisk, Qt::ShiftModifier, 56},
      {Qt::Key_Enter, Qt::KeypadModifier, 13},
      {Qt::Key_Backtab, Qt::ShiftModifier, 9},
      {Qt::Key_Down, Qt::KeypadModifier, 40},
      {Qt::Key_F12, Qt::NoModifier, 123},
      {Qt::Key_Plus, Qt::ShiftModifier, 187},
      {Qt::Key_unknown, Qt::NoModifier, 0},
  };
  for (const auto& [key, modifiers, code] : cases) {
    EXPECT_EQ(static_cast<int>(ToVirtualKey(QKeyEvent(QEvent::KeyPress, key, modifiers))), code);
  }
  EXPECT_EQ(ToQtKey(VirtualKey::kF10), Qt::Key_F10);
  EXPECT_EQ(ToQtKey(VirtualKey::kNumpad9), Qt::Key_9);
}

TEST(Keys, ARepeatThatQtHasMissedIsMarkedAsOne) {
  struct Repeats : QWidget {
    void keyPressEvent(QKeyEvent* event) override { seen.push_back(event->isAutoRepeat()); }
    std::vector<bool> seen;
  } widget;
  widget.show();
  HeldKeys held_keys;
  qApp->installEventFilter(&held_keys);
  const auto send = [&](QEvent::Type type, quint64 at) {
    QKeyEvent event(type, Qt::Key_Return, {}, "\r");
    event.setTimestamp(at);
    QApplication::sendEvent(widget.windowHandle(), &event);
  };
  send(QEvent::KeyPress, 1000);
  send(QEvent::KeyRelease, 1500);
  send(QEvent::KeyPress, 1500);
  send(QEvent::KeyRelease, 1600);
  send(QEvent::KeyPress, 1700);
  EXPECT_EQ(widget.seen, std::vector({false, true, false}));
}

TEST(MessageBox, AnswersByButtonDefaultOrEscape) {
  const Prompt question{"<b>删除?", "确认", PromptIcon::kQuestion, PromptButtons::kYesNoCancel, 1};
  ModalScript script;
  script.OnDialogPress("是");
  EXPECT_EQ(ShowMessageBox(question), Answer::kYes);
  script.OnDialog([](QDialog& box) { QTest::keyClick(&box, Qt::Key_Return); });
  EXPECT_EQ(ShowMessageBox(question), Answer::kNo);
  script.OnDialog<QMessageBox>([](QMessageBox& box) {
    EXPECT_EQ(box.textFormat(), Qt::PlainText);
    QTest::keyClick(&box, Qt::Key_Escape);
  });
  EXPECT_EQ(ShowMessageBox(question), Answer::kCancel);
}

TEST(MessageBox, AnEnterAnswersNoQuestionThatAnotherKeyHasOnlyJustOpened) {
  HeldKeys keys;
  qApp->installEventFilter(&keys);
  QWidget opener;
  ShowAndActivate(opener);
  const struct {
    Qt::Key opener;
    int pause;
    bool answers;
  } cases[] = {{Qt::Key_1, 400, false}, {Qt::Key_1, 500, true}, {Qt::Key_Return, 100, true}};
  quint64 now = 1000;
  for (const auto& [key, pause, answers] : cases) {
    const auto press = [&now](QWidget& window, Qt::Key pressed) {
      for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent event(type, pressed, {});
        event.setTimestamp(++now);
        QApplication::sendEvent(window.windowHandle(), &event);
      }
    };
    press(opener, key);
    ModalScript script;
    script.OnDialog([&, pause = pause](QDialog& box) {
      now += pause;
      press(box, Qt::Key_Return);
      if (box.isVisible()) press(box, Qt::Key_Escape);
    });
    const Answer answer =
        ShowMessageBox({"买入?", "确认", PromptIcon::kQuestion, PromptButtons::kOkCancel});
    EXPECT_EQ(answer, answers ? Answer::kOk : Answer::kCancel) << key << " " << pause;
    now += 10'000;
  }
}

TEST(MessageBox, ACodeThatIsTypedIntoItAnswersNothingNorDoesTheEnterAtItsEnd) {
  FakeClock clock(UtcNow());
  for (const Prompt& prompt :
       {Prompt{.text = "资金不足"}, Prompt{.text = "买入?", .buttons = PromptButtons::kYesNo},
        Prompt{.text = "删除?", .buttons = PromptButtons::kYesNo, .default_button = 1}}) {
    ModalScript script;
    script.OnDialog([&clock](QDialog& box) {
      QWidget& button = *box.focusWidget();
      QTest::keyClick(&button, Qt::Key_A, Qt::ControlModifier);
      QTest::keyClicks(&button, "y2705");
      for (const auto* answer : box.findChildren<QPushButton*>()) EXPECT_FALSE(answer->isDown());
      for (int i = 0; i < 2; ++i) QTest::keyClick(&button, Qt::Key_Return);
      EXPECT_TRUE(box.isVisible()) << "the second one is for the next field";
      // Once he has seen the box, it answers.
      clock.Advance(std::chrono::seconds(1));
      QTest::keyClick(&button, Qt::Key_Return);
      EXPECT_FALSE(box.isVisible());
      box.reject();
    });
    ShowMessageBox(prompt);
  }
}

TEST(MessageBox, IsNotAnsweredByTheDoubleClickOrTheHeldKeyThatOpenedIt) {
  ModalScript script;
  script.OnDialog<QMessageBox>([](QMessageBox& box) {
    QAbstractButton* ok = box.button(QMessageBox::Ok);
    const QPointF middle = ok->rect().center();
    QMouseEvent second_press(QEvent::MouseButtonDblClick, middle, ok->mapToGlobal(middle),
                             Qt::LeftButton, Qt::LeftButton, {});
    QApplication::sendEvent(ok, &second_press);
    QTest::mouseRelease(ok, Qt::LeftButton);
    QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, {}, {}, true);
    QApplication::sendEvent(ok, &held);
    QTest::keyClick(&box, Qt::Key_Escape);
  });
  EXPECT_EQ(ShowMessageBox({.text = "买入?", .buttons = PromptButtons::kOkCancel}),
            Answer::kCancel);
}

TEST(MessageBox, IsNotAnsweredByAnEnterThatWasMeantForWhatHadTheKeyboardBefore) {
  HeldKeys keys;
  qApp->installEventFilter(&keys);
  ModalScript script;
  script.OnDialog([](QDialog& box) {
    FakeClock clock(UtcNow(), TickCount());
    quint64 now = 1000;
    const auto send = [&](QEvent::Type type, Qt::Key key, bool is_repeat = false) {
      QKeyEvent event(type, key, {}, {}, is_repeat);
      event.setTimestamp(++now);
      QApplication::sendEvent(box.windowHandle(), &event);
    };
    send(QEvent::KeyPress, Qt::Key_Alt);  // On the way to another program.
    send(QEvent::KeyPress, Qt::Key_Return, true);
    EXPECT_TRUE(box.isVisible()) << "held for longer than that was there";
    for (const bool answers : {false, false, true}) {
      // Its press has woken a dark screen, say.
      if (!answers) send(QEvent::KeyRelease, Qt::Key_Return);
      send(QEvent::KeyPress, Qt::Key_Return);
      EXPECT_EQ(box.isVisible(), !answers);
      send(QEvent::KeyRelease, Qt::Key_Return);
      clock.Advance(std::chrono::seconds(1));
    }
    box.reject();
  });
  ShowMessageBox({.text = "买入?", .buttons = PromptButtons::kOkCancel});
}

TEST(MessageBox, AnotherButtonThatIsPressedBesideAQuestionTakesItBack) {
  HeldKeys keys;
  qApp->installEventFilter(&keys);
  QWidget panel;
  panel.resize(300, 500);
  auto* buy = new QPushButton("买入", &panel);
  auto* sell = new QPushButton("卖出", &panel);
  auto* row = new QLabel("rb2605", &panel);
  sell->move(0, 400);  // Clear of the question.
  row->move(0, 450);
  QWidget frame;
  frame.setGeometry(400, 0, 300, 500);
  auto* close = new QPushButton("快捷平仓", &frame);
  frame.show();
  constexpr int kTap = 0;
  const std::tuple<QWidget*, QWidget*, int> kPresses[]{
      {buy, buy, 100}, {buy, sell, 100}, {buy, sell, kTap}, {buy, close, 100},
      {buy, row, 100}, {row, row, 100},  {row, row, kTap}};
  for (const auto& [asker, pressed, length] : kPresses) {
    SCOPED_TRACE(testing::Message() << pressed->geometry().top() << " for " << length);
    ShowAndActivate(panel);
    buy->setFocus();
    QCursor::setPos(asker->mapToGlobal(asker->rect().center()));
    QTest::mouseClick(panel.windowHandle(), Qt::LeftButton, {}, asker->geometry().center());
    const bool takes_back = pressed == sell || pressed == close;
    ModalScript script;
    script.OnDialog([&](QDialog& question) {
      QWindow* window = pressed->window()->windowHandle();
      QCursor::setPos(pressed->mapToGlobal(pressed->rect().center()));
      const QPoint spot = pressed->geometry().center();
      QTest::qWait(50);
      QTest::mousePress(window, Qt::LeftButton, {}, spot);
      if (length != kTap) QTest::qWait(length);
      QTest::mouseRelease(window, Qt::LeftButton, {}, spot);
      QTest::qWait(50);
      EXPECT_EQ(question.isVisible(), !takes_back);
      if (takes_back) return;
      QTest::keyClick(question.windowHandle(), Qt::Key_Return);
      // Right after a click elsewhere, that was not for the question.
      EXPECT_EQ(question.isVisible(), pressed == row);
      if (pressed != row) return;
      QTest::qWait(1100);
      QTest::keyClick(question.windowHandle(), Qt::Key_Return);
    });
    const Answer answer = ShowMessageBox({.text = "买入?", .buttons = PromptButtons::kOkCancel});
    EXPECT_EQ(answer, takes_back ? Answer::kCancel : Answer::kOk);
    EXPECT_TRUE(QTest::qWaitForWindowActive(pressed->window(), 500));
    EXPECT_EQ(buy->hasFocus(), pressed != close);
  }
}

TEST(MessageBox, ADoubleClickBesideAQuestionIsStillOneOnceThatHasGone) {
  struct : QPushButton {
    void mouseDoubleClickEvent(QMouseEvent*) override { ++double_clicks; }
    int double_clicks = 0;
  } sell;
  sell.resize(300, 500);
  ShowAndActivate(sell);
  QTest::mouseClick(sell.windowHandle(), Qt::LeftButton, {}, {10, 10});
  const QPoint spot(10, 400);  // Clear of the question.
  ModalScript script;
  script.OnDialog([&](QDialog& question) {
    QTest::mousePress(sell.windowHandle(), Qt::LeftButton, {}, spot);
    question.reject();
  });
  ShowMessageBox({.text = "买入?", .buttons = PromptButtons::kOkCancel});
  const QPoint slip(1, 0);
  QTest::mouseMove(sell.windowHandle(), spot + slip);
  QTest::mousePress(sell.windowHandle(), Qt::LeftButton, {}, spot + slip);
  EXPECT_EQ(sell.double_clicks, 1);
  QTest::mouseRelease(sell.windowHandle(), Qt::LeftButton, {}, spot + slip);
}

// QTest would give the timers their turn behind each event.
void ClickAtOnce(QWindow& window, QPoint spot, Qt::MouseButton button = Qt::LeftButton) {
  const QPointF place = window.mapToGlobal(spot);
  QTest::lastMouseTimestamp += 1000;
  for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
    const Qt::MouseButtons held = type == QEvent::MouseButtonPress ? button : Qt::NoButton;
    qt_handleMouseEvent(&window, spot, place, held, button, type, {}, QTest::lastMouseTimestamp);
  }
}

TEST(MessageBox, AnEnterBehindAClickElsewhereAnswersNothingThoughBothComeAtOnce) {
  QWidget panel;
  panel.resize(300, 500);
  auto* sell = new QPushButton("卖出", &panel);
  auto* row = new QLabel("rb2605", &panel);
  sell->move(0, 400);  // Clear of the question.
  row->move(0, 450);
  ShowAndActivate(panel);
  for (const QWidget* pressed : {static_cast<QWidget*>(sell), static_cast<QWidget*>(row)}) {
    ModalScript script;
    script.OnDialog([&](QDialog& question) {
      QTest::qWait(600);
      ClickAtOnce(*panel.windowHandle(), pressed->geometry().center());
      for (int i = 0; i < 2; ++i) QTest::keyClick(question.windowHandle(), Qt::Key_Return);
      EXPECT_EQ(question.isVisible(), pressed == row);
      if (question.isVisible()) question.reject();
    });
    EXPECT_EQ(ShowMessageBox({.text = "买入?", .buttons = PromptButtons::kOkCancel}),
              Answer::kCancel);
  }
}

TEST(MessageBox, TheEnterBehindAPriceThatIsTypedBesideAQuestionAnswersNothingHoweverLate) {
  QWidget panel;
  panel.resize(300, 500);
  QLineEdit price(&panel);
  price.move(0, 400);  // Clear of the question.
  ShowAndActivate(panel);
  ModalScript script;
  script.OnDialog([&](QDialog& question) {
    QTest::qWait(600);
    ClickAtOnce(*panel.windowHandle(), price.geometry().center());
    QTest::qWait(50);
    FakeClock clock(UtcNow(), TickCount());
    QTest::keyClicks(question.focusWidget(), "32000");
    QTest::keyClick(question.focusWidget(), Qt::Key_Backspace);
    // The second one may be for the next field.
    for (const int pause : {2000, 150, 2000}) {
      EXPECT_TRUE(question.isVisible());
      clock.Advance(std::chrono::milliseconds(pause));
      QTest::keyClick(question.focusWidget(), Qt::Key_Return);
    }
    EXPECT_FALSE(question.isVisible());
  });
  EXPECT_EQ(ShowMessageBox({.text = "买入?", .buttons = PromptButtons::kOkCancel}), Answer::kOk);
}

TEST(MessageBox, AButtonThatIsPressedBesideTwoQuestionsTakesBothBackAndActsOnceIfItOnlyChooses) {
  QWidget panel;
  panel.resize(300, 500);
  QCheckBox automatic("自动", &panel);
  automatic.move(0, 400);  // Clear of the questions.
  ShowAndActivate(panel);
  const Prompt question{.text = "买入?", .buttons = PromptButtons::kOkCancel};
  ModalScript script;
  script.OnDialog([&](QDialog& first) {
    script.OnDialog([&](QDialog&) {
      ClickAtOnce(*panel.windowHandle(), automatic.geometry().center());
      QTest::qWait(50);
    });
    EXPECT_EQ(ShowMessageBox(question), Answer::kCancel);
    EXPECT_FALSE(first.isVisible());
  });
  EXPECT_EQ(ShowMessageBox(question), Answer::kCancel);
  QApplication::processEvents();
  EXPECT_TRUE(automatic.isChecked());
}

TEST(MessageBox, AChoiceThatIsPressedBesideAQuestionIsMadeUnlessADialogStillBlocksIt) {
  QWidget panel;
  panel.resize(300, 500);
  QRadioButton buy("买入", &panel);
  QRadioButton sell("卖出", &panel);
  sell.move(0, 400);  // Clear of the question.
  ShowAndActivate(panel);
  ModalScript script;
  const auto press_sell_beside_question = [&](Qt::MouseButton button) {
    ClickAtOnce(*panel.windowHandle(), buy.geometry().center());
    script.OnDialog([&](QDialog&) {
      ClickAtOnce(*panel.windowHandle(), sell.geometry().center(), button);
      QTest::qWait(50);
    });
    EXPECT_EQ(ShowMessageBox({.text = "买入?", .buttons = PromptButtons::kOkCancel}),
              Answer::kCancel);
    QApplication::processEvents();
  };
  script.OnDialog([&](QDialog& dialog) {
    press_sell_beside_question(Qt::LeftButton);
    EXPECT_FALSE(sell.isChecked());
    dialog.reject();
  });
  RunModal(new QDialog(&panel));
  press_sell_beside_question(Qt::RightButton);
  EXPECT_FALSE(sell.isChecked()) << "it would not do so without the question";
  press_sell_beside_question(Qt::LeftButton);
  EXPECT_TRUE(sell.isChecked());
}

TEST(MessageBox, AnEnterBehindTheClickThatTookAQuestionBackSavesNoDialogBelow) {
  auto* dialog = new QDialog;
  dialog->resize(300, 500);
  auto* save = new QPushButton("确定", dialog);
  auto* cancel = new QPushButton("取消", dialog);
  cancel->move(0, 400);  // Clear of the question.
  QObject::connect(save, &QPushButton::clicked, dialog, &QDialog::accept);
  save->setDefault(true);
  ModalScript script;
  script.OnDialog([&](QDialog&) {
    script.OnDialog([&](QDialog& question) {
      QTest::mouseClick(dialog->windowHandle(), Qt::LeftButton, {}, cancel->geometry().center());
      QTest::qWait(50);
      EXPECT_FALSE(question.isVisible());
    });
    ShowMessageBox({.text = "全部删除?", .buttons = PromptButtons::kOkCancel});
    QTest::keyClick(dialog->windowHandle(), Qt::Key_Return);
    EXPECT_TRUE(dialog->isVisible());
    QTest::qWait(1100);
    QTest::keyClick(dialog->windowHandle(), Qt::Key_Return);
    EXPECT_FALSE(dialog->isVisible());
  });
  EXPECT_EQ(RunModal(dialog), QDialog::Accepted);
}

TEST(MessageBox, TheButtonThatHasAskedTakesTheQuestionBackOnceSomethingElseWasClicked) {
  HeldKeys keys;
  qApp->installEventFilter(&keys);
  QWidget panel;
  panel.resize(300, 500);
  QPushButton buy("买入", &panel);
  QLabel row("rb2605", &panel);
  row.move(0, 450);  // Clear of the question.
  ShowAndActivate(panel);
  const auto click = [&panel](const QWidget& pressed) {
    QCursor::setPos(pressed.mapToGlobal(pressed.rect().center()));
    QTest::mouseClick(panel.windowHandle(), Qt::LeftButton, {}, pressed.geometry().center());
    QTest::qWait(50);
  };
  click(buy);
  ModalScript script;
  script.OnDialog([&](QDialog& question) {
    for (const QWidget* pressed : {static_cast<QWidget*>(&buy), static_cast<QWidget*>(&row)}) {
      click(*pressed);
      EXPECT_TRUE(question.isVisible());
    }
    click(buy);
    EXPECT_FALSE(question.isVisible());
    question.reject();
  });
  EXPECT_EQ(ShowMessageBox({.text = "买入?", .buttons = PromptButtons::kOkCancel}),
            Answer::kCancel);
}

TEST(MessageBox, AQuestionOpensClearOfThePointer) {
  QWidget owner;
  ShowAndActivate(owner);
  ModalScript script;
  const QRect screen = owner.screen()->availableGeometry();
  for (const QPoint corner : {screen.topLeft(), screen.center(), screen.bottomRight()}) {
    owner.move(corner - QPoint(owner.width(), owner.height()) / 2);
    QCursor::setPos(corner - QPoint(20, 20));
    script.OnDialog([&](QDialog& box) {
      EXPECT_FALSE(box.geometry().contains(QCursor::pos()));
      EXPECT_TRUE(screen.contains(box.geometry()));
      box.reject();
    });
    ShowMessageBox({.text = "买入?", .buttons = PromptButtons::kOkCancel});
  }
}

TEST(MessageBox, AQuestionOpensClearOfWhatTradesWhereThatLeavesRoom) {
  QWidget frame;
  const QRect screen = frame.screen()->availableGeometry();
  const QPoint middle = screen.center();
  frame.setGeometry(screen);
  ShowAndActivate(frame);
  QWidget docked(&frame);
  QWidget floating(&frame, Qt::Tool);
  const struct {
    QSize panel;
    QPoint pointer;
    bool has_room;
  } cases[] = {{{330, 200}, middle, true},
               {{330, 200}, middle - QPoint(0, 150), true},
               {screen.size() * 0.875, middle, false}};
  ModalScript script;
  for (QWidget* panel : {&docked, &floating}) {
    KeepClearOfQuestions(*panel);
    for (const auto& [size, pointer, has_room] : cases) {
      panel->resize(size);
      panel->move(middle - panel->rect().center());
      panel->show();
      QCursor::setPos(pointer);
      script.OnDialog([&, has_room = has_room](QDialog& box) {
        EXPECT_FALSE(box.geometry().contains(QCursor::pos()));
        EXPECT_EQ(box.geometry().intersects(panel->geometry()), !has_room);
        box.reject();
      });
      ShowMessageBox({.text = "买入?", .buttons = PromptButtons::kOkCancel});
    }
    panel->hide();
  }
}

TEST(MessageBox, OpensOverTheWindowThatWasPressedThoughAnotherIsStillActive) {
  HeldKeys keys;
  qApp->installEventFilter(&keys);
  QWidget frame;
  QWidget panel(&frame, Qt::Tool);
  panel.show();
  ModalScript script;
  for (const bool pressed : {true, false}) {
    ShowAndActivate(frame);
    if (pressed) QTest::mouseClick(panel.windowHandle(), Qt::LeftButton);
    ASSERT_TRUE(frame.isActiveWindow());
    QWidget& expected = pressed ? panel : frame;
    script.OnDialog([&](QDialog& box) {
      EXPECT_EQ(box.parentWidget(), &expected);
      box.reject();
    });
    ShowMessageBox({.text = "卖出?", .buttons = PromptButtons::kOkCancel});
    EXPECT_TRUE(WaitUntil([&] { return expected.isActiveWindow(); }));
  }
}

TEST(MessageBox, ANoticeThatComesMeanwhileJoinsTheOpenOneInOrder) {
  ModalScript script;
  script.OnDialog<QMessageBox>([](QMessageBox& box) {
    for (const char* text : {"二", "三"}) ShowMessageBox({.text = text});
    EXPECT_EQ(box.text(), "一\n\n二\n\n三");
    QTest::keyClick(&box, Qt::Key_Escape);
    EXPECT_TRUE(box.isVisible()) << "closed before the new text could be read";
    for (int i = 0; i < 2000; ++i) ShowMessageBox({.text = QString(100, u'字')});
    EXPECT_LT(box.text().size(), 20'000);
    const QScrollBar& bar = *box.findChild<QScrollArea*>()->verticalScrollBar();
    EXPECT_TRUE(WaitUntil([&] { return bar.value() > 0 && bar.value() == bar.maximum(); }));
    EXPECT_TRUE(WaitUntil([&] { return box.button(QMessageBox::Ok)->isEnabled(); }));
    QTest::keyClick(&box, Qt::Key_Escape);
  });
  ShowMessageBox({.text = "一"});
}

TEST(MessageBox, ALongTextScrollsAndLeavesTheButtonsOnTheScreen) {
  ModalScript script;
  for (const QString& text : {QString(12'000, u'字'), QString("行\n").repeated(2000)}) {
    script.OnDialog<QMessageBox>([](QMessageBox& box) {
      EXPECT_LT(box.height(), 600);
      EXPECT_LT(box.width(), 800);
      box.grab().save(ArtifactPath("long-message.png"));
      QTest::keyClick(&box, Qt::Key_Return);
    });
    ShowMessageBox({.text = text, .icon = PromptIcon::kError});
  }
}

TEST(PageBoxes, ASecondBoxOffersToSilenceItsPage) {
  ModalScript script;
  PageBoxes boxes;
  PageBox alert{PageBox::Kind::kAlert, "<b>一", {}};
  script.OnDialog<QMessageBox>([](QMessageBox& box) {
    EXPECT_EQ(box.checkBox(), nullptr);
    QTest::keyClick(&box, Qt::Key_Return);
  });
  boxes.Show(alert);

  PageBox prompt{PageBox::Kind::kPrompt, QString("姓名\n").repeated(5000), "王"};
  script.OnDialog([](QDialog& box) {
    EXPECT_LT(box.width(), 800);
    EXPECT_LT(box.height(), 600);
    box.grab().save(ArtifactPath("page-prompt.png"));
    box.findChild<QCheckBox*>()->click();
    QTest::keyClick(box.findChild<QLineEdit*>(), Qt::Key_Return);
  });
  EXPECT_TRUE(boxes.Show(prompt));
  EXPECT_EQ(prompt.input, "王");

  PageBox leave{PageBox::Kind::kLeavePage, "离开?", {}};
  EXPECT_FALSE(boxes.Show(prompt));
  EXPECT_TRUE(boxes.Show(leave));
}

// The engine is still waiting for the answer, in its own code.
TEST(PageBoxes, ABoxGoesWithItsPageAndTheEngineAfterIt) {
  ModalScript script;
  PageBoxes boxes;
  PageBox alert{PageBox::Kind::kAlert, "一", {}};
  const QPointer<QWidget> engine = new QWidget;
  script.OnDialog([&](QDialog& box) {
    boxes.CloseWith(*engine);
    DrainEvents();
    EXPECT_FALSE(box.isVisible());
  });
  boxes.Show(alert);
  EXPECT_FALSE(engine.isNull());
  DrainEvents();
  EXPECT_TRUE(engine.isNull());
  EXPECT_FALSE(boxes.Show(alert)) << "and no other opens";
}

TEST(MessageBox, DeliversMessagesAndDeclinesWhenItsOwnerGoes) {
  auto* owner = new QDialog;
  owner->show();
  owner->activateWindow();
  ASSERT_TRUE(WaitUntil([&] { return owner->isActiveWindow(); }));
  ModalScript script;
  script.OnDialog([&](QDialog& box) {
    const QPointer<QDialog> alive(&box);
    PostTask([owner] { delete owner; });
    EXPECT_TRUE(WaitUntil([&] { return alive.isNull(); }));
  });
  EXPECT_EQ(ShowMessageBox({.text = "下单?", .buttons = PromptButtons::kOkCancel}),
            Answer::kCancel);
}

TEST(RunModal, ADialogIsNotHiddenUnderAWindowThatStaysOnTop) {
  QWidget frame;
  ShowAndActivate(frame);
  QWidget panel(&frame, Qt::Tool | Qt::WindowStaysOnTopHint);
  ModalScript script;
  for (const bool shown : {true, false}) {
    panel.setVisible(shown);
    script.OnDialog([shown](QDialog& dialog) {
      EXPECT_EQ(dialog.windowFlags().testFlag(Qt::WindowStaysOnTopHint), shown);
      EXPECT_EQ(dialog.windowHandle()->transientParent() == nullptr, shown) << "a click buries it";
    });
    RunModal(new QDialog(&frame));
  }
}

// What it blocks would look dead.
TEST(RunModal, ADialogIsMinimisedOnlyTogetherWithTheProgram) {
  QWidget frame;
  ShowAndActivate(frame);
  ModalScript script;
  script.OnDialog([&](QDialog& dialog) {
    dialog.setWindowState(Qt::WindowMinimized);
    EXPECT_TRUE(WaitUntil([&] { return !dialog.isMinimized(); }));
    frame.showMinimized();
    dialog.setWindowState(Qt::WindowMinimized);
    EXPECT_FALSE(WaitUntil([&] { return !dialog.isMinimized(); }, std::chrono::milliseconds(400)));
    frame.showNormal();
    EXPECT_TRUE(WaitUntil([&] { return !dialog.isMinimized(); }));
    dialog.reject();
  });
  RunModal(new QDialog(&frame));
}

TEST(RunModal, TheKeyboardGoesBackToTheWindowThatAsked) {
  QWidget main_window;
  QWidget tool(&main_window, Qt::Tool);
  ModalScript script;
  for (const auto& [asks, other] : {std::pair(&tool, &main_window), {&main_window, &tool}}) {
    for (QWidget* window : {other, asks}) ShowAndActivate(*window);
    script.OnDialog([other = other](QDialog& dialog) {
      dialog.accept();
      other->activateWindow();  // As the window manager does.
    });
    RunModal(new QDialog);
    EXPECT_TRUE(WaitUntil([asks = asks] { return asks->isActiveWindow(); }));
  }
}

TEST(RunModal, ADialogKeepsTheKeyboardWhenAWindowThatItBlocksIsClicked) {
  QWidget behind;
  QWidget beside(&behind, Qt::Tool);
  for (QWidget* window : {&beside, &behind}) ShowAndActivate(*window);
  ModalScript script;
  script.OnDialog([&](QDialog& dialog) {
    for (QWidget* clicked : {&behind, &beside}) {
      clicked->activateWindow();  // As the desktop does.
      DrainEvents();
      EXPECT_TRUE(dialog.isActiveWindow());
    }
    dialog.reject();
  });
  RunModal(new QDialog(&behind));
}

TEST(PrintJob, PrintsPagesToTheChosenFileAndReportsFailure) {
  const TempHome home;
  ModalScript script;
  script.OnDialog([](QDialog& dialog) { dialog.reject(); });
  EXPECT_EQ(PrintJob::Ask(nullptr), nullptr);

  script.OnPrintDialog(Path("no-folder/out.pdf").Resolve());
  EXPECT_FALSE(PrintJob::Ask(nullptr)->BeginDoc());

  script.OnPrintDialog(Path("out.pdf").Resolve());
  const auto job = PrintJob::Ask(nullptr);
  ASSERT_TRUE(job->BeginDoc());
  EXPECT_GT(job->PageSize().width(), 7 * PrintJob::kUnitsPerInch);
  job->canvas().SetFont(PrintJob::PointFont(u"宋体", 9));
  job->canvas().Text(200, 200, u"沪铜2701", Color::kBlack);
  ASSERT_TRUE(job->NewPage());
  ASSERT_TRUE(job->EndDoc());
  EXPECT_THAT(ReadText("out.pdf").bytes(),
              AllOf(testing::HasSubstr("/Count 2"), testing::HasSubstr("/FontFile2")));
}

TEST(Desktop, OpensNothingButWebAddresses) {
  DesktopBrowser browser;
  for (const char* address : {"HTTPS://a.example/x?y=1", " b.example:81 ", "file:///etc/passwd",
                              "javascript:alert(1)", "/bin/sh", "http://", ""}) {
    OpenWebAddress(address);
  }
  EXPECT_EQ(browser.opened, QStringList({"https://a.example/x?y=1", "http://b.example:81"}));
}

}  // namespace
}  // namespace vexa
