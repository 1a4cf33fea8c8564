#include "platform/gui/desktop.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QUrl>

#include "platform/os/path.h"

namespace vexa {

bool OpenWebAddress(const QString& address) {
  const QString text = address.trimmed();
  const bool bare = text.startsWith(u"www.", Qt::CaseInsensitive) || !text.contains(u':');
  const QUrl url(bare ? QStringLiteral("http://") + text : text);
  const bool web = url.scheme() == u"http" || url.scheme() == u"https";
  return web && url.isValid() && !url.host().isEmpty() && QDesktopServices::openUrl(url);
}

bool OpenFolder(const Path& folder) {
  const QFileInfo found(folder.Resolve());
  return found.isDir() && QDesktopServices::openUrl(QUrl::fromLocalFile(found.absoluteFilePath()));
}

}  // namespace vexa
