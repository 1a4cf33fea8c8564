/*
 * Tests the proxy dialog against the server settings file: a section is written, the dialog is
 * opened on it and operated, and ProxySettings::Load() then reads back what was stored. The checks
 * cover which fields are enabled for which proxy kind, how odd input is stored, and what survives
 * when the proxy is switched off or a save fails.
 */
#include "dialogs/settings/proxy_dialog.h"

#include <gtest/gtest.h>

#include "core/settings/configure_mgr.h"
#include "net/link/proxy.h"
#include "support/core/core_home.h"
#include "support/platform/scripted_prompts.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

class NetworkDialog : public testing::Test {
 protected:
  // The file must be written before the dialog is built, as the dialog takes its values from it. A
  // second call in one test replaces the earlier dialog.
  void Open(const Gbk& stored) {
    WriteText(ConfigureMgr::GetInstance().UserFilePath(ConfigFile::kServer),
              "[ProxyServer]\r\n"_gbk + stored);
    ShowActive(dialog_.emplace(nullptr));
  }
  TXPEdit& Edit(const char* name) { return *dialog_->findChild<TXPEdit*>(name); }
  QAbstractButton& Button(const char* name) { return *dialog_->findChild<QAbstractButton*>(name); }

  CoreHome home_;
  std::optional<TSvrMgrDlg> dialog_;
};

TEST_F(NetworkDialog, EnablesFieldsAsTheyComeIntoUseAndSavesThem) {
  // With nothing stored, the port shows 1080 and HTTP is the kind selected once the proxy is
  // switched on.
  Open("");
  EXPECT_EQ(Edit("EditProxyPort").text(), "1080");
  EXPECT_FALSE(Edit("EditProxyAddr").isEnabled());
  Button("CheckBoxUseProxy").click();
  EXPECT_TRUE(Button("XPRadioButtonHTTP").isChecked());
  EXPECT_FALSE(Edit("EditProxyUser").isEnabled());
  Button("XPRadioButtonSOCKS5").click();
  Button("CheckBoxCertUser").click();
  EXPECT_TRUE(Edit("EditProxyPwd").isEnabled());

  Edit("EditProxyAddr").setText("proxy.example");
  // Only the leading digits count: "81x2" is stored as 81.
  Edit("EditProxyPort").setText("81x2");
  Edit("EditProxyUser").setText("li");
  Edit("EditProxyPwd").setText("secret");
  dialog_->grab().save(ArtifactPath("network-dialog.png"));
  PressKey(Qt::Key_Return);

  const ProxySettings saved = ProxySettings::Load();
  EXPECT_EQ(saved.kind, ProxyKind::kSocks5);
  EXPECT_EQ(saved.address, "proxy.example");
  EXPECT_EQ(saved.port, 81);
  EXPECT_TRUE(saved.authenticate);
  EXPECT_EQ(saved.user_name + saved.password, "lisecret");
}

TEST_F(NetworkDialog, Socks4HasNoPasswordAndAnUnknownKindIsHttp) {
  // The stored CertUser=1 has no effect with kind 2, SOCKS4, and saving turns it off in the file
  // too.
  Open("UseProxy=2\r\nCertUser=1\r\n");
  EXPECT_FALSE(Button("CheckBoxCertUser").isEnabled());
  Button("XPButtonOK").click();
  EXPECT_EQ(ProxySettings::Load().kind, ProxyKind::kSocks4);
  EXPECT_FALSE(ProxySettings::Load().authenticate);

  // 7 stands for no known kind and is read as HTTP, not as "no proxy".
  Open("UseProxy=7\r\n");
  Button("XPButtonOK").click();
  EXPECT_EQ(ProxySettings::Load().kind, ProxyKind::kHttp);
}

TEST_F(NetworkDialog, TurningTheProxyOffKeepsItsDetailsAndAFailedSaveIsReported) {
  Open("UseProxy=1\r\nAddress=kept\r\n");
  // The address is changed before the proxy is switched off, so the edit is dropped and the stored
  // "kept" remains.
  Edit("EditProxyAddr").setText("changed");
  Button("CheckBoxUseProxy").click();
  {
    ScriptedPrompts prompts;
    // The fault lives only in this block. The dialog stays open after the failed save, so the same
    // button can be pressed again and then succeeds.
    const FileFault fault(1);
    Button("XPButtonOK").click();
    EXPECT_EQ(prompts.shown().size(), 1U);
    EXPECT_TRUE(dialog_->isVisible());
  }
  Button("XPButtonOK").click();
  EXPECT_EQ(ProxySettings::Load().kind, ProxyKind::kNone);
  EXPECT_EQ(ProxySettings::Load().address, "kept");
}

}  // namespace
}  // namespace vexa
