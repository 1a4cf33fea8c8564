/*
 * Opens a web address in Internet Explorer if the user's settings force it, and otherwise, or if
 * that fails, through OpenWebAddress, with an error message when neither works.
 */
#include "views/open_url.h"

#include "core/settings/configure_mgr.h"
#include "platform/gui/desktop.h"
#include "platform/os/process.h"
#include "platform/os/prompt.h"

namespace vexa {
namespace {

bool OpenInForcedBrowser(const QString& address) {
  const bool forced =
      ConfigureMgr::GetInstance().GetBool(ConfigFile::kUserSetting, "Parameter", "ForceIE", false);
  const std::optional<QUrl> url = ToWebUrl(address);
  // False here just sends OpenUrl on to its second way.
  return forced && url && StartProgram("IEXPLORE.EXE", {url->toString(QUrl::FullyEncoded)});
}

}  // namespace

bool OpenUrl(const QString& address) {
  const bool opened = OpenInForcedBrowser(address) || OpenWebAddress(address);
  if (!opened) ShowError("无法启动浏览器。  ");
  return opened;
}

}  // namespace vexa
