// libvexa-web: Qt WebEngine behind WebEnginePage. Linked in, it would slow down every start.
#include <unistd.h>

#include <QApplication>
#include <QContextMenuEvent>
#include <QLoggingCategory>
#include <QMenu>
#include <QQuickWindow>
#include <QWebEngineHttpRequest>
#include <QWebEngineNewWindowRequest>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineView>

#include "platform/gui/web_plugin/web_engine_page.h"
#include "platform/os/scoped_variable.h"

namespace vexa {
namespace {

// What the engine reports of a request that is sent but not yet answered.
constexpr int kProgressWhileWaiting = 10;

constexpr std::pair<QWebEnginePage::WebAction, const char*> kMenuItems[] = {
    {QWebEnginePage::Back, "后退"},   {QWebEnginePage::Forward, "前进"},
    {QWebEnginePage::Reload, "刷新"}, {QWebEnginePage::Copy, "复制"},
    {QWebEnginePage::Paste, "粘贴"},
};

// The engine does without OpenGL and Vulkan. Even so it asks what they can do, or who has made the
// card, and this thread would wait until Qt has loaded the drivers for that answer.
void StartWithoutDrivers() {
  const ScopedVariable opengl("QT_XCB_GL_INTEGRATION", "none");
  const ScopedVariable vulkan("VK_LOADER_DRIVERS_DISABLE", "*");
  QWebEngineProfile::defaultProfile();
}

void PrepareEngine() {
  // The sandbox refuses to start for root.
  if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
  QLoggingCategory::setFilterRules("qt.webenginecontext.info=false");
  // Its own pages, such as those for errors, are in Chinese like all the rest.
  qputenv("QTWEBENGINE_CHROMIUM_FLAGS", qgetenv("QTWEBENGINE_CHROMIUM_FLAGS") + " --lang=zh-CN");
  // With OpenGL, Qt would make the main window anew and compose all its views on the GPU.
  QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
  StartWithoutDrivers();
}

// Sees what the page is fetched by, also when it goes back or is redirected.
class PageRequests : public QWebEngineUrlRequestInterceptor {
 public:
  int count() const { return count_; }
  // Fetched again, the page would send a form of the user's again. What is on its way may never
  // take its place, as with a download.
  bool SendsForm() const { return shown_sends_form_ || next_sends_form_; }
  void OnPageShown(const QUrl& address) {
    if (address.matches(next_address_, QUrl::RemoveFragment)) shown_sends_form_ = next_sends_form_;
  }

  void interceptRequest(QWebEngineUrlRequestInfo& request) override {
    using Info = QWebEngineUrlRequestInfo;
    if (request.resourceType() != Info::ResourceTypeMainFrame) return;
    ++count_;
    const auto type = request.navigationType();
    const bool was_sent_by_user = type == Info::NavigationTypeReload
                                      ? SendsForm()
                                      : type != Info::NavigationTypeTyped;  // By the program.
    // That page may be there, and still load its pictures. A form's answer may also send the
    // browser elsewhere, and then it never was.
    if (type != Info::NavigationTypeFormSubmitted) shown_sends_form_ |= next_sends_form_;
    next_address_ = request.requestUrl();
    next_sends_form_ = request.requestMethod() == "POST" && was_sent_by_user;
  }

 private:
  int count_ = 0;
  bool shown_sends_form_ = false;
  bool next_sends_form_ = false;
  QUrl next_address_;
};

class WebOnlyPage : public QWebEnginePage {
 public:
  WebOnlyPage(QWebEngineProfile& profile, QObject* owner, std::function<bool(PageBox&)> show_box)
      : QWebEnginePage(&profile, owner), show_box_(std::move(show_box)) {
    setUrlRequestInterceptor(&requests_);
    connect(this, &QWebEnginePage::loadFinished, this, [this](bool has_come) {
      if (has_come) requests_.OnPageShown(url());
    });
    settings()->setUnknownUrlSchemePolicy(QWebEngineSettings::DisallowUnknownUrlSchemes);
    settings()->setAttribute(QWebEngineSettings::FocusOnNavigationEnabled, false);
    settings()->setDefaultTextEncoding("GBK");
  }

  void triggerAction(WebAction action, bool checked) override {
    if (action == Reload && requests_.SendsForm() && !AgreesToSendAgain()) return;
    QWebEnginePage::triggerAction(action, checked);
  }

 protected:
  bool acceptNavigationRequest(const QUrl& url, NavigationType, bool) override {
    // Blank pages and inline frames are "about:".
    return url.scheme() == u"http" || url.scheme() == u"https" || url.scheme() == u"about";
  }

  void javaScriptAlert(const QUrl&, const QString& text) override {
    PageBox box{PageBox::Kind::kAlert, text, {}};
    show_box_(box);
  }

  // The engine asks in its own words whether a page may be left.
  bool javaScriptConfirm(const QUrl&, const QString& text) override {
    const bool leaves = text == QWebEnginePage::tr(
                                    "Are you sure you want to leave this page? "
                                    "Changes that you made may not be saved.");
    PageBox box{PageBox::Kind::kConfirm, text, {}};
    if (leaves) box = {PageBox::Kind::kLeavePage, "离开此网页？未保存的内容会丢失。", {}};
    return show_box_(box);
  }

  bool javaScriptPrompt(const QUrl&, const QString& text, const QString& proposed,
                        QString* result) override {
    PageBox box{PageBox::Kind::kPrompt, text, proposed};
    if (!show_box_(box)) return false;
    *result = box.input;
    return true;
  }

 private:
  bool AgreesToSendAgain() {
    const int asked_for = requests_.count();
    PageBox box{PageBox::Kind::kSendAgain,
                "此网页来自提交的表单。刷新会再次提交，例如重复转帐。要再次提交吗？",
                {}};
    return show_box_(box) && requests_.count() == asked_for;
  }

  PageRequests requests_;
  std::function<bool(PageBox&)> show_box_;
};

class EngineView final : public QWebEngineView, public WebEnginePage {
 public:
  EngineView(WebLogins logins, const WebEngineEvents& events) {
    // Without a name it keeps all in memory.
    if (logins == WebLogins::kOwn) own_profile_ = std::make_unique<QWebEngineProfile>();
    QWebEngineProfile& profile =
        own_profile_ ? *own_profile_ : *QWebEngineProfile::defaultProfile();
    setPage(new WebOnlyPage(profile, this, events.box_wanted));
    connect(this, &QWebEngineView::loadFinished, this, events.arrived);
    connect(this, &QWebEngineView::loadProgress, this, [events](int percent) {
      if (percent > kProgressWhileWaiting) events.arrived();
    });
    connect(page(), &QWebEnginePage::newWindowRequested, this,
            [events](QWebEngineNewWindowRequest& request) {
              if (request.isUserInitiated()) events.new_window_wanted(request.requestedUrl());
            });
  }

  // Its page has to go before the profile.
  ~EngineView() override { delete page(); }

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

 protected:
  // The engine's own is in English, and offers what we do not allow.
  void contextMenuEvent(QContextMenuEvent* event) override {
    auto* menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (const auto& [action, caption] : kMenuItems) {
      pageAction(action)->setText(caption);
      pageAction(action)->setIconVisibleInMenu(false);
      menu->addAction(pageAction(action));
    }
    menu->popup(event->globalPos());
  }

 private:
  std::unique_ptr<QWebEngineProfile> own_profile_;
};

}  // namespace

extern "C" Q_DECL_EXPORT WebEnginePage* VEXA_WEB_ENTRY(WebLogins logins,
                                                       const WebEngineEvents& events) {
  [[maybe_unused]] static const bool prepared = (PrepareEngine(), true);
  return new EngineView(logins, events);
}

}  // namespace vexa
