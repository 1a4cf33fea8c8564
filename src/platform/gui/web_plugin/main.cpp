// libvexa-web: Qt WebEngine behind WebEnginePage. Linked in, it would slow down every start.
#include <unistd.h>

#include <QQuickWindow>
#include <QWebEngineHttpRequest>
#include <QWebEngineNewWindowRequest>
#include <QWebEnginePage>
#include <QWebEngineSettings>
#include <QWebEngineView>

#include "platform/gui/web_plugin/web_engine_page.h"

namespace vexa {
namespace {

// What the engine reports of a request that is sent but not yet answered.
constexpr int kProgressWhileWaiting = 10;

void PrepareEngine() {
  // The sandbox refuses to start for root.
  if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
  // With OpenGL, Qt would make the main window anew and compose all its views on the GPU.
  QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
}

class WebOnlyPage : public QWebEnginePage {
 public:
  explicit WebOnlyPage(QObject* owner) : QWebEnginePage(owner) {
    settings()->setUnknownUrlSchemePolicy(QWebEngineSettings::DisallowUnknownUrlSchemes);
    settings()->setAttribute(QWebEngineSettings::FocusOnNavigationEnabled, false);
    settings()->setDefaultTextEncoding("GBK");
  }

 protected:
  bool acceptNavigationRequest(const QUrl& url, NavigationType, bool) override {
    // Blank pages and inline frames are "about:".
    return url.scheme() == u"http" || url.scheme() == u"https" || url.scheme() == u"about";
  }
};

class EngineView final : public QWebEngineView, public WebEnginePage {
 public:
  explicit EngineView(const WebEngineEvents& events) {
    setPage(new WebOnlyPage(this));
    connect(this, &QWebEngineView::loadFinished, this, events.arrived);
    connect(this, &QWebEngineView::loadProgress, this, [events](int percent) {
      if (percent > kProgressWhileWaiting) events.arrived();
    });
    connect(page(), &QWebEnginePage::newWindowRequested, this,
            [events](QWebEngineNewWindowRequest& request) {
              if (request.isUserInitiated()) events.new_window_wanted(request.requestedUrl());
            });
  }

  QWidget& Widget() override { return *this; }

  void Load(const QUrl& url, const std::optional<QByteArray>& form) override {
    QWebEngineHttpRequest request(url);
    if (form) {
      request.setMethod(QWebEngineHttpRequest::Post);
      request.setHeader("Content-Type", "application/x-www-form-urlencoded");
      request.setPostData(*form);
    }
    load(request);
  }

  void Clear() override { load(QUrl("about:blank")); }
  void GoBack() override { back(); }
  void GoForward() override { forward(); }
  QString Title() const override { return title(); }
};

}  // namespace

extern "C" Q_DECL_EXPORT WebEnginePage* VexaCreateWebEnginePage(const WebEngineEvents& events) {
  [[maybe_unused]] static const bool prepared = (PrepareEngine(), true);
  return new EngineView(events);
}

}  // namespace vexa
