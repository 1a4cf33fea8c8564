/*
 * Asks prompts whose buttons come from a file and checks the number of buttons and the answer each
 * key press gives. The fixture installs the real message box as presenter and puts the old one
 * back afterwards. A prompt blocks its caller, so the script that answers it is set up first and
 * runs while the box is open. The file has to be loaded before the first question and again after
 * each rewrite.
 */
#include "ui/dialogs/msg_box_ex.h"

#include <fmt/format.h>

#include <QMessageBox>
#include <QPushButton>
#include <QTest>

#include "platform/gui/message_box.h"
#include "support/gui/input.h"
#include "support/gui/modal_script.h"
#include "support/platform/temp_home.h"
#include "ui/style/xp_style.h"

namespace vexa {
namespace {

class MsgBoxEx : public testing::Test {
 protected:
  ~MsgBoxEx() override { SetPromptPresenter(old_presenter_); }

  // The number of buttons, and the answer.
  static std::pair<int, int> Ask(const char* key, const std::function<void(QMessageBox&)>& answer,
                                 PromptIcon icon = PromptIcon::kWarning) {
    qsizetype buttons = 0;
    ModalScript script;
    script.OnDialog<QMessageBox>([&](QMessageBox& box) {
      buttons = box.buttons().size();
      // Named by button count, so a later box with as many buttons overwrites the picture.
      box.grab().save(ArtifactPath(QString("msg_box_%1.png").arg(buttons)));
      ShowAndActivate(box);
      answer(box);
      // A letter presses its button visibly.
      EXPECT_TRUE(QTest::qWaitFor([&] { return !box.isVisible(); }));
    });
    const int result =
        VXMsgBoxEx_MessageBox(key, "下单提示", "买入 rb2605 2 手\r\n\r\n请确认？", icon);
    return {buttons, result};
  }
  static auto Press(QKeyCombination key) {
    return [key](QMessageBox& box) { QTest::keyClick(&box, key.key(), key.keyboardModifiers()); };
  }

  const TempHome home_{TempHome::Content::kShipped};
  const PromptPresenter old_presenter_ = SetPromptPresenter(ShowMessageBox);
};

TEST_F(MsgBoxEx, TheShippedFileGivesEachKeyItsButtons) {
  const struct {
    const char* key;
    QKeyCombination pressed;
    int button_count;
    int answer;
  } cases[] = {
      {"传统下单确认", Qt::Key_Return, 2, 1},
      {"持仓不足确认", Qt::Key_Return, 3, 6},
      {"持仓不足确认2", Qt::ALT | Qt::Key_N, 3, 7},
      {"持仓不足确认2", Qt::Key_Escape, 3, 2},
  };
  InstallXPStyle();
  VXMsgBoxEx_Initialize();
  for (const auto& [key, pressed, button_count, answer] : cases) {
    EXPECT_EQ(Ask(key, Press(pressed)), std::pair(button_count, answer)) << key;
  }
  // The box has a single button, so Escape gives that button's answer, 1, rather than a cancel.
  EXPECT_EQ(Ask("分时图画线确认", Press(Qt::Key_Escape), PromptIcon::kInformation),
            std::pair(1, 1));
}

// Whatever the file says, even with a lone Ok or an empty list, Escape and closing the window must
// both answer an order confirmation with cancel.
TEST_F(MsgBoxEx, NoFileTakesAwayTheCancelOfAnOrder) {
  for (const char* buttons : {"Ok", "YesNoCancel", ""}) {
    const std::string file =
        fmt::format("<Boxes><Box key=\"传统下单确认\" buttons=\"{}\"/></Boxes>", buttons);
    // Each round replaces the file, and only the call that follows makes the new content count.
    WriteBytes(kMsgBoxExFile, {file.data(), file.size()});
    VXMsgBoxEx_Initialize();
    EXPECT_EQ(Ask("传统下单确认", Press(Qt::Key_Escape)).second, kBoxCancel) << buttons;
    EXPECT_EQ(Ask("传统下单确认", &QWidget::close).second, kBoxCancel) << buttons;
  }
}

}  // namespace
}  // namespace vexa
