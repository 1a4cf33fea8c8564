#include "platform/gui/web_view.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCoreApplication>
#include <QDir>
#include <QKeyEvent>
#include <QLabel>
#include <QLibrary>
#include <QMetaMethod>
#include <QOpenGLContext>
#include <QPainter>
#include <QPushButton>
#include <QThreadPool>

#include "platform/gui/desktop.h"

// Qt Gui exports it, but declares it in a private header.
void qt_gl_set_global_share_context(QOpenGLContext* context);

namespace vexa {
namespace {

bool engine_withheld = false;

// Once loaded, a library stays. That of another version has no such entry.
CreateWebEnginePage* LoadPlugin(const QString& file) {
  QLibrary plugin(file);
  const QFunctionPointer entry = plugin.resolve(QT_STRINGIFY(VEXA_WEB_ENTRY));
  if (!entry) qWarning("%s", qPrintable(plugin.errorString()));
  return reinterpret_cast<CreateWebEnginePage*>(entry);
}

// Without one, Qt 6.8 makes it as the engine's library is loaded, and ends the program unless that
// is done on this thread. The engine only asks it for its format, so one that is never created will
// do, and loads no driver.
void ProvideSharedContext() {
  if (!QOpenGLContext::globalShareContext())
    qt_gl_set_global_share_context(new QOpenGLContext(qApp));
}

void OpenOnDesktop(const QUrl& url) { OpenWebAddress(url.toString(QUrl::FullyEncoded)); }

}  // namespace

WebView::WebView(QWidget* parent, QString plugin)
    : QWidget(parent), plugin_(std::move(plugin)), boxes_(std::make_shared<PageBoxes>()) {
  setFocusPolicy(Qt::StrongFocus);
  (new QVBoxLayout(this))->setContentsMargins({});
  installEventFilter(this);
}

WebView::~WebView() {
  if (page_) boxes_->CloseWith(page_->Widget());
}

void WebView::ForbidBoxes(bool forbidden) { boxes_->Forbid(forbidden); }

void WebView::Navigate(const QString& address) { Load(address, std::nullopt); }

void WebView::PostForm(const QString& address, const QByteArray& form) { Load(address, form); }

void WebView::Clear() {
  address_.clear();
  if (page_) page_->Clear();
  if (apology_) apology_->hide();
}

void WebView::GoBack() {
  if (page_) page_->GoBack();
}

void WebView::GoForward() {
  if (page_) page_->GoForward();
}

QString WebView::Title() const { return page_ && !address_.isEmpty() ? page_->Title() : QString(); }

// The engine takes its input in a child widget, which it replaces from time to time.
bool WebView::eventFilter(QObject*, QEvent* event) {
  switch (event->type()) {
    case QEvent::ChildAdded:
      if (QObject* child = static_cast<QChildEvent*>(event)->child(); child->isWidgetType()) {
        child->installEventFilter(this);
      }
      return false;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
      Q_EMIT Pressed();
      return !context_menu_enabled_ &&
             static_cast<QMouseEvent*>(event)->button() == Qt::RightButton;
    case QEvent::ContextMenu:
      if (!context_menu_enabled_) event->ignore();
      return !context_menu_enabled_;
    case QEvent::KeyPress:
      return TakeKey(*static_cast<QKeyEvent*>(event));
    default:
      return false;
  }
}

void WebView::paintEvent(QPaintEvent*) { QPainter(this).fillRect(rect(), Qt::white); }

void WebView::Load(const QString& address, const std::optional<QByteArray>& form) {
  const std::optional<QUrl> url = ToWebUrl(address);
  if (!url) {
    Clear();
    Q_EMIT Arrived();
    return;
  }
  address_ = *url;
  form_ = form;
  boxes_->Forget();
  if (page_ || apology_ || engine_withheld) return ShowAddress();
  if (std::exchange(loads_engine_, true)) return;
  ProvideSharedContext();
  const QString file = QDir(QCoreApplication::applicationDirPath()).filePath(plugin_);
  QThreadPool::globalInstance()->start([this, file, life = mailbox_.handle()] {
    PostTask(life, [this, create = LoadPlugin(file)] { StartEngine(create); });
  });
}

void WebView::ShowAddress() {
  if (page_) return page_->Load(address_, std::exchange(form_, std::nullopt));
  // A form cannot be handed to another browser.
  ShowApology(!form_);
  Q_EMIT Arrived();
}

void WebView::StartEngine(CreateWebEnginePage* create) {
  loads_engine_ = false;
  if (address_.isEmpty()) return;
  if (create) CreatePage(*create);
  ShowAddress();
}

void WebView::CreatePage(CreateWebEnginePage& create) {
  const auto show_box = [boxes = boxes_, view = QPointer(this)](PageBox& box) {
    const bool is_in_use = view && view->isAncestorOf(QApplication::focusWidget());
    return boxes->Show(box, is_in_use ? Opened::kByUser : Opened::kByProgram);
  };
  page_ = create(shares_logins_ ? WebLogins::kShared : WebLogins::kOwn,
                 {.arrived = [this] { Q_EMIT Arrived(); },
                  .new_window_wanted = OpenOnDesktop,
                  .box_wanted = show_box});
  QWidget& content = page_->Widget();
  for (QWidget* part : content.findChildren<QWidget*>()) part->installEventFilter(this);
  const bool had_focus = hasFocus();
  layout()->addWidget(&content);
  setFocusProxy(&content);
  content.show();
  if (had_focus) content.setFocus();
}

void WebView::ShowApology(bool offer_desktop) {
  if (!apology_) {
    apology_ = new QWidget;
    auto* open = new QPushButton("用系统浏览器打开");
    connect(open, &QPushButton::clicked, this, [this] { OpenOnDesktop(address_); });
    auto* column = new QVBoxLayout(apology_);
    column->addStretch();
    column->addWidget(new QLabel("无法加载内置浏览器。"), 0, Qt::AlignHCenter);
    column->addWidget(open, 0, Qt::AlignHCenter);
    column->addStretch();
    layout()->addWidget(apology_);
  }
  apology_->findChild<QPushButton*>()->setVisible(offer_desktop);
  apology_->show();
}

bool WebView::TakeKey(const QKeyEvent& key) {
  if (key.key() != Qt::Key_Escape) return false;
  if (!isSignalConnected(QMetaMethod::fromSignal(&WebView::EscapePressed))) return false;
  Q_EMIT EscapePressed();
  return true;
}

WithoutWebEngine::WithoutWebEngine() { engine_withheld = true; }

WithoutWebEngine::~WithoutWebEngine() { engine_withheld = false; }

}  // namespace vexa
