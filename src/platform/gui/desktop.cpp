#include "platform/gui/desktop.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QRegularExpression>

#include "platform/os/files/path.h"

namespace vexa {

std::optional<QUrl> ToWebUrl(const QString& address) {
  // In "host:81/page" the colon brings a port.
  static const QRegularExpression kScheme(R"(^[A-Za-z][\w+.-]*:(?!\d+([/?#]|$)))");
  const QString text = address.trimmed();
  const QUrl url(text.contains(kScheme) ? text : QStringLiteral("http://") + text);
  const bool web = url.scheme() == u"http" || url.scheme() == u"https";
  if (!web || !url.isValid() || url.host().isEmpty()) return std::nullopt;
  return url;
}

bool OpenWebAddress(const QString& address) {
  const std::optional<QUrl> url = ToWebUrl(address);
  return url && QDesktopServices::openUrl(*url);
}

bool OpenFolder(const Path& folder) {
  const QFileInfo found(folder.Resolve());
  return found.isDir() && QDesktopServices::openUrl(QUrl::fromLocalFile(found.absoluteFilePath()));
}

}  // namespace vexa
