// The embedded browser. Its engine is a plugin, which the first navigation has a worker load.
//
// It shows http and https pages only, whether the address comes from the caller, a link or a
// redirect. A link that asks for a new window opens in the desktop's browser.
#pragma once

#include <memory>
#include <optional>

#include <QUrl>
#include <QWidget>

#include "platform/gui/web_plugin/web_engine_page.h"
#include "platform/os/messages.h"

namespace vexa {

class WebView : public QWidget {
  Q_OBJECT

 public:
  // The plugin lies beside the program.
  explicit WebView(QWidget* parent = nullptr, QString plugin = "libvexa-web.so");
  ~WebView() override;

  // For pages that come unasked, and while nobody may answer: they open no message boxes, and what
  // they ask is declined.
  void ForbidBoxes(bool forbidden = true);
  // For pages that know the user's account: cookies and logins are this view's alone, and go with
  // it. Call it before the first page.
  void KeepLoginsApart() { shares_logins_ = false; }

  // An address that ToWebUrl refuses leaves the view blank.
  void Navigate(const QString& address);
  // `form` is sent as it stands, as application/x-www-form-urlencoded.
  void PostForm(const QString& address, const QByteArray& form);
  void Clear();
  void GoBack();
  void GoForward();

  // What was last asked for; empty while the view is blank.
  const QUrl& address() const { return address_; }
  // Of the page that shows now.
  QString Title() const;

  // Without one of its own, it leaves the matter to its parent.
  void SetContextMenuEnabled(bool enabled) { context_menu_enabled_ = enabled; }

 Q_SIGNALS:
  // The page, or the reason why there is none, has begun to show.
  void Arrived();
  // With any button.
  void Pressed();
  // While connected, the page does not get that key.
  void EscapePressed();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void paintEvent(QPaintEvent* event) override;

 private:
  void Load(const QString& address, const std::optional<QByteArray>& form);
  // Null if it could not be loaded.
  void StartEngine(CreateWebEnginePage* create);
  void CreatePage(CreateWebEnginePage& create);
  void ShowAddress();
  void ShowApology(bool offer_desktop);
  bool TakeKey(const QKeyEvent& key);

  QString plugin_;
  bool loads_engine_ = false;
  QUrl address_;
  // Until the engine has it.
  std::optional<QByteArray> form_;
  bool context_menu_enabled_ = true;
  bool shares_logins_ = true;
  // The engine may still have a box open when the view goes.
  std::shared_ptr<PageBoxes> boxes_;
  WebEnginePage* page_ = nullptr;
  QWidget* apology_ = nullptr;
  Mailbox mailbox_;
};

// For tests that must reach no web site: while one lives, views behave as if there were no plugin.
class WithoutWebEngine {
 public:
  WithoutWebEngine();
  WithoutWebEngine(const WithoutWebEngine&) = delete;
  ~WithoutWebEngine();
};

}  // namespace vexa
