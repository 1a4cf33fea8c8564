// The network settings: the proxy through which the next connections go.
#pragma once

#include "ui/layout/dialog.h"

namespace vexa {

// Edits the stored proxy settings. Load() fills the controls on construction, UpdateEnabled()
// follows their toggles, and Commit() writes them through Save().
class TSvrMgrDlg : public Dialog {
  Q_OBJECT

 public:
  explicit TSvrMgrDlg(QWidget* owner);

 private:
  void Load();
  void UpdateEnabled();
  bool Commit() override;
  [[nodiscard]] bool Save() const;

  TXPCheckBox* use_proxy_ = MakeCheckBox("CheckBoxUseProxy", u"使用代理服务器");
  TXPRadioButton* http_ = MakeRadioButton("XPRadioButtonHTTP", u"HTTP");
  TXPRadioButton* socks5_ = MakeRadioButton("XPRadioButtonSOCKS5", u"SOCKS 5");
  TXPRadioButton* socks4_ = MakeRadioButton("XPRadioButtonSOCKS4", u"SOCKS 4");
  TXPEdit* address_;
  TXPEdit* port_;
  TXPCheckBox* authenticate_ = MakeCheckBox("CheckBoxCertUser", u"代理需要身份验证");
  TXPEdit* user_name_;
  TXPEdit* password_;
  // Holds all the controls but use_proxy_, so that one call can disable them together.
  QWidget* proxy_panel_;
};

}  // namespace vexa
