/*
 * Shows the proxy settings of the server configuration and writes them back when the dialog is
 * confirmed. The constructor loads the controls first and connects them afterwards, so that
 * UpdateEnabled() sees a complete state. From then on that method keeps the choices consistent: a
 * proxy in use has a type, and SOCKS 4 has no authentication. Commit() wraps Save() and reports
 * its failure to the user.
 */
#include "dialogs/settings/proxy_dialog.h"

#include "core/settings/configure_mgr.h"
#include "net/link/proxy.h"
#include "platform/os/prompt.h"

namespace vexa {
namespace {

constexpr GbkView kSection = "ProxyServer";
constexpr QSize kServerDialogSize{409, 200};
constexpr int kMaxAddressLength = 253;
constexpr int kMaxPortLength = 5;
constexpr int kMaxCredentialLength = 32;
constexpr int kDefaultPort = 1080;

int Number(GbkView key, int fallback = 0) {
  return ConfigureMgr::GetInstance().GetInt(ConfigFile::kServer, kSection, key, fallback);
}

QString Text(GbkView key) {
  return ConfigureMgr::GetInstance().GetString(ConfigFile::kServer, kSection, key).ToQString();
}

bool SetNumber(GbkView key, int value) {
  return ConfigureMgr::GetInstance().SetInt(ConfigFile::kServer, kSection, key, value);
}

bool SetText(GbkView key, const TXPEdit* edit) {
  return ConfigureMgr::GetInstance().SetString(ConfigFile::kServer, kSection, key,
                                               Gbk(edit->text()));
}

// The enumerator's number is what gets stored, and Load() casts it back, so renumbering ProxyKind
// would change the meaning of existing settings.
bool SetKind(ProxyKind kind) { return SetNumber("UseProxy", static_cast<int>(kind)); }

}  // namespace

TSvrMgrDlg::TSvrMgrDlg(QWidget* owner)
    : Dialog(owner, "SvrMgrDlg", u"网络设置"),
      address_(MakeEdit("EditProxyAddr", kMaxAddressLength)),
      port_(MakeCodeEdit("EditProxyPort", kMaxPortLength)),
      user_name_(MakeEdit("EditProxyUser", kMaxCredentialLength)),
      password_(MakeEdit("EditProxyPwd", kMaxCredentialLength)) {
  password_->SetPasswordChar(u'*');
  proxy_panel_ = Named("Panel1", Panel(Grid({
                                     {u"类型:", Span(3, Row({http_, socks5_, socks4_}))},
                                     {u"地址:", address_, u"端口:", port_},
                                     {Span(4, authenticate_)},
                                     {u"用户名:", user_name_, u"密码:", password_},
                                 })));
  SetLayout(Column({use_proxy_, Separator(), proxy_panel_, Stretch(),
                    OkCancelRow("XPButtonOK", "XPButtonCancel")}),
            kServerDialogSize);

  // Runs before the signals are connected, since each toggle would otherwise call UpdateEnabled()
  // on half-loaded controls. The explicit call below then settles them once.
  Load();
  UpdateEnabled();
  // These three are enough: a switch between HTTP and SOCKS 5 alters nothing that is enabled, and
  // a switch to or from SOCKS 4 toggles socks4_.
  for (auto* button : std::initializer_list<QAbstractButton*>{use_proxy_, socks4_, authenticate_}) {
    connect(button, &QAbstractButton::toggled, this, &TSvrMgrDlg::UpdateEnabled);
  }
}

void TSvrMgrDlg::Load() {
  const auto kind = static_cast<ProxyKind>(Number("UseProxy"));
  // HTTP is not set here; UpdateEnabled() picks it when a proxy is in use and neither SOCKS button
  // is checked.
  use_proxy_->setChecked(kind != ProxyKind::kNone);
  socks5_->setChecked(kind == ProxyKind::kSocks5);
  socks4_->setChecked(kind == ProxyKind::kSocks4);
  address_->setText(Text("Address"));
  port_->setText(QString::number(Number("Port", kDefaultPort)));
  authenticate_->setChecked(Number("CertUser") != 0);
  user_name_->setText(Text("UserName"));
  password_->setText(Text("Password"));
}

// SOCKS 4 knows no passwords.
void TSvrMgrDlg::UpdateEnabled() {
  const bool in_use = use_proxy_->isChecked();
  if (in_use && !socks5_->isChecked() && !socks4_->isChecked()) http_->setChecked(true);
  // Must precede the lines that read authenticate_. Once connected, unticking it calls this method
  // again, but the nested call finds it already unticked and so goes no deeper.
  if (socks4_->isChecked()) authenticate_->setChecked(false);
  // Disables the whole panel with its children, whatever the states set individually below.
  proxy_panel_->setEnabled(in_use);
  authenticate_->setEnabled(!socks4_->isChecked());
  user_name_->setEnabled(authenticate_->isChecked());
  password_->setEnabled(authenticate_->isChecked());
}

bool TSvrMgrDlg::Commit() {
  if (Save()) return true;
  ShowError("保存网络设置失败。");
  return false;
}

// The kind comes last, so that a failure never turns on a proxy that is half described.
bool TSvrMgrDlg::Save() const {
  // Only the kind is written, so the stored address and credentials are still there when the proxy
  // is turned on again.
  if (!use_proxy_->isChecked()) return SetKind(ProxyKind::kNone);
  const ProxyKind kind = socks5_->isChecked()   ? ProxyKind::kSocks5
                         : socks4_->isChecked() ? ProxyKind::kSocks4
                                                : ProxyKind::kHttp;
  // The chain stops at the first write that fails; values written before it stay in the
  // configuration.
  return SetText("Address", address_) && SetNumber("Port", Gbk(port_->text()).view().ToInt()) &&
         SetNumber("CertUser", authenticate_->isChecked()) && SetText("UserName", user_name_) &&
         SetText("Password", password_) && SetKind(kind);
}

}  // namespace vexa
