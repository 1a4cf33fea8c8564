#include "ui/dialogs/msg_box_ex.h"

#include <QMessageBox>
#include <QPushButton>
#include <QTest>

#include "platform/gui/message_box.h"
#include "support/gui/modal_script.h"
#include "support/platform/temp_home.h"
#include "ui/style/xp_style.h"

namespace vexa {
namespace {

TEST(MsgBoxEx, TheShippedFileGivesEachKeyItsButtons) {
  const struct {
    const char* key;
    Qt::Key pressed;
    int button_count;
    int answer;
  } cases[] = {
      {"传统下单确认", Qt::Key_Return, 2, 1},  {"传统下单确认", Qt::Key_Escape, 2, 2},
      {"持仓不足确认", Qt::Key_Return, 3, 6},  {"持仓不足确认2", Qt::Key_N, 3, 7},
      {"持仓不足确认2", Qt::Key_Escape, 3, 2}, {"分时图画线确认", Qt::Key_Return, 1, 1},
  };
  const TempHome home(TempHome::Content::kShipped);
  InstallXPStyle();
  VXMsgBoxEx_Initialize();
  const PromptPresenter old_presenter = SetPromptPresenter(ShowMessageBox);
  for (const auto& example : cases) {
    SCOPED_TRACE(&example - cases);
    ModalScript script;
    script.OnDialog<QMessageBox>([&](QMessageBox& box) {
      EXPECT_EQ(box.buttons().size(), example.button_count);
      box.grab().save(ArtifactPath(QString("msg_box_%1.png").arg(example.button_count)));
      QTest::keyClick(&box, example.pressed);
      // A letter presses its button visibly.
      EXPECT_TRUE(QTest::qWaitFor([&] { return !box.isVisible(); }));
    });
    EXPECT_EQ(VXMsgBoxEx_MessageBox(example.key, "下单提示", "买入 rb2605 2 手\r\n\r\n请确认？"),
              example.answer);
  }
  SetPromptPresenter(old_presenter);
}

}  // namespace
}  // namespace vexa
