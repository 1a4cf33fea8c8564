// Stands in for the desktop while it lives, and notes what is handed to it.
#pragma once

#include <QDesktopServices>
#include <QTextBrowser>

namespace vexa {

// A stock object, for its slot that takes an address.
class DesktopBrowser : public QTextBrowser {
 public:
  DesktopBrowser() {
    for (const char* scheme : kSchemes) QDesktopServices::setUrlHandler(scheme, this, "setSource");
  }
  ~DesktopBrowser() override {
    for (const char* scheme : kSchemes) QDesktopServices::unsetUrlHandler(scheme);
  }

  QStringList opened;

 private:
  static constexpr const char* kSchemes[] = {"http", "https", "file", "javascript", "mailto"};

  void doSetSource(const QUrl& url, QTextDocument::ResourceType) override {
    opened.append(url.toString());
  }
};

}  // namespace vexa
