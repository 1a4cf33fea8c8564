#include "dialogs/margin_centre_window.h"

#include <QShowEvent>

#include "core/settings/configure_mgr.h"
#include "core/version.h"
#include "platform/gui/desktop.h"
#include "platform/gui/web_view.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr QSize kSize{883, 709};
constexpr GbkView kDefaultAddress = "https://investorservice.cfmmc.com/loginByKey.do";
constexpr uint32_t kMajorVersionUnit = 10'000'000;
constexpr uint32_t kMinorVersionUnit = 10'000;

QString Encoded(GbkView value) {
  return QString::fromLatin1(QByteArray(value.bytes().data(), value.size()).toPercentEncoding());
}

// QUrl has brought a numeric host into its usual form by now.
bool IsLoopback(const QString& host) {
  const bool numeric = std::ranges::all_of(host, [](QChar c) { return c.isDigit() || c == '.'; });
  return host == u"localhost" || host == u"::1" || (numeric && host.startsWith(u"127."));
}

bool KeepsSecrets(const QString& address) {
  const std::optional<QUrl> url = ToWebUrl(address);
  return url && (url->scheme() == u"https" || IsLoopback(url->host()));
}

}  // namespace

QByteArray MarginCentreLoginForm(const MarginCentreToken& token, uint32_t version) {
  return Format(
             "companyID=%s&userid=%s&keyid=%i&passwd=%s&pcompinfo=%s&productinfo=%s"
             "&productversion=V%d.%d.%d",
             Encoded(token.company_id), Encoded(token.user_id), token.key_id,
             Encoded(token.password), "VX", "VXT", version / kMajorVersionUnit,
             version % kMajorVersionUnit / kMinorVersionUnit, version % kMinorVersionUnit)
      .toLatin1();
}

TQueryCFMMCForm::TQueryCFMMCForm(QWidget* owner, const MarginCentreToken& token)
    : Dialog(owner, "QueryCFMMCForm", u"保证金监控中心"),
      token_(token),
      browser_(Make<WebView>("WebBrowser1")) {
  refusal_->setAlignment(Qt::AlignCenter);
  browser_->KeepLoginsApart();
  SetContent(this, Column({Grow(browser_), Grow(refusal_)}), 0);
  resize(kSize);
}

void TQueryCFMMCForm::showEvent(QShowEvent* event) {
  Dialog::showEvent(event);
  if (event->spontaneous()) return;  // Only restored from the task bar.
  const QString address = ConfigureMgr::GetInstance()
                              .GetString(ConfigFile::kSetting, "CFMMC", "URL", kDefaultAddress)
                              .ToQString();
  const bool safe = KeepsSecrets(address);
  browser_->setVisible(safe);
  refusal_->setVisible(!safe);
  if (safe) browser_->PostForm(address, MarginCentreLoginForm(token_, ProgramVersionNumber()));
}

}  // namespace vexa
