// Logs the investor in to the margin-monitoring centre's web service, with a token from the broker.
#pragma once

#include "tradegw/records.h"
#include "ui/layout/dialog.h"

namespace vexa {

class WebView;

// The body of the login request, URL-encoded. `version` is as ProgramVersionNumber gives it.
QByteArray MarginCentreLoginForm(const MarginCentreToken& token, uint32_t version);

// The token is a password: it is sent over https or to this machine, and to no other address.
class TQueryCFMMCForm : public Dialog {
 public:
  TQueryCFMMCForm(QWidget* owner, const MarginCentreToken& token);

 protected:
  void showEvent(QShowEvent* event) override;

 private:
  MarginCentreToken token_;
  WebView* browser_;
  QLabel* refusal_ =
      MakeLabel(u"保证金监控中心的地址（Setting.ini 的 [CFMMC] URL）必须以 https:// 开头。");
};

}  // namespace vexa
