/*
 * Tries the shared dialog base through a small proxy form, using real key presses and clicks.
 * Enter goes through the number check and then Commit, and the dialog closes only if both agree;
 * Escape goes through the Cancel button. The remaining tests cover tab order, the sharing out of
 * width and the limits of a spin edit.
 */
#include "ui/layout/dialog.h"

#include <gmock/gmock.h>

#include "support/platform/scripted_prompts.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

class ProxyDialog : public Dialog {
 public:
  ProxyDialog() : Dialog(nullptr, "ProxyDlg", u"网络设置") {
    EnableWith(use_proxy, {port});
    SetLayout(
        Column({Group(u"代理服务器", Form({{use_proxy}, {u"地址:", host}, {u"端口:", port}})),
                Row({socks, http}), OkCancelRow("Ok", "Cancel", MakeButton("Test", u"测试"))}),
        {400, 10});
    ShowActive(*this);
  }

  // These initialisers run after the base class is built and before the constructor's body, so the
  // layout can already use the controls.
  TXPRadioButton* http = MakeRadioButton("Http", u"HTTP");
  TXPRadioButton* socks = MakeRadioButton("Socks", u"SOCKS5", true);
  SpinEdit* port = MakeSpinEdit("Port", "PortUpDown", 1, 9999);
  TXPEdit* host = MakeEdit("Host");
  TXPCheckBox* use_proxy = MakeCheckBox("UseProxy", u"使用代理");

 private:
  bool Commit() override { return !host->text().isEmpty(); }
};

TEST(Dialog, EnterCommitsUnlessTheDialogRefuses) {
  ProxyDialog dialog;
  dialog.host->setFocus();
  PressKey(Qt::Key_Return);
  EXPECT_TRUE(dialog.isVisible());
  TypeText("10.0.0.1");
  PressKey(Qt::Key_Return);
  EXPECT_FALSE(dialog.isVisible());
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
}

TEST(Dialog, OkRefusesWhatIsNoWholeNumber) {
  ScriptedPrompts prompts;
  ProxyDialog dialog;
  dialog.host->setText("10.0.0.1");
  // Ticking the box enables the port field, which could not take the focus otherwise.
  dialog.use_proxy->click();
  dialog.port->edit()->setFocus();
  TypeText("80.5");
  PressKey(Qt::Key_Return);
  EXPECT_EQ(prompts.TakeTexts(), QStringList(kBrokenNumberText));
  EXPECT_TRUE(dialog.isVisible());
  TypeText("80");
  PressKey(Qt::Key_Return);
  EXPECT_FALSE(dialog.isVisible());
}

TEST(Dialog, EscapeClicksTheCancelButton) {
  ProxyDialog dialog;
  bool clicked = false;
  QObject::connect(dialog.findChild<TXPButton*>("Cancel"), &TXPButton::clicked,
                   [&] { clicked = true; });
  PressKey(Qt::Key_Escape);
  EXPECT_TRUE(clicked);
  EXPECT_FALSE(dialog.isVisible());
}

TEST(Dialog, TabFollowsTheLayoutAndFieldsTakeTheSpareRoom) {
  ProxyDialog dialog;
  // Space ticks the focused check box, which brings Port into the tab order. Http is passed over,
  // as the radio buttons share one stop, at the checked one.
  PressKey(Qt::Key_Space);
  QStringList visited;
  for (int i = 0; i < 6; ++i) {
    PressKey(Qt::Key_Tab);
    visited.append(dialog.focusWidget()->objectName());
  }
  EXPECT_EQ(visited.join(' '), "Host Port Socks Test Ok Cancel");
  EXPECT_EQ(dialog.width(), 400);
  EXPECT_GE(dialog.height(), dialog.minimumSizeHint().height());
  EXPECT_GT(dialog.host->width(), 300);
  EXPECT_EQ(dialog.port->x(), dialog.host->x());
  // QRect's right() is the last pixel inside, so 1 leads past it and 6 is the gap.
  EXPECT_EQ(dialog.http->x(), dialog.socks->geometry().right() + 1 + 6);
}

TEST(Dialog, ASpinEditKeepsToItsRangeEvenWhileDisabled) {
  ProxyDialog dialog;
  EXPECT_FALSE(dialog.port->isEnabled());
  int seen = 0;
  QObject::connect(dialog.port, &SpinEdit::OnChange, [&] { seen = dialog.port->Value(); });
  dialog.port->edit()->setText("123456");
  EXPECT_EQ(seen, 9999);
}

}  // namespace
}  // namespace vexa
