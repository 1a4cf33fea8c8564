// What WebView and the plugin with the browser engine know of each other.
#pragma once

#include <functional>
#include <optional>

#include <QUrl>

#include "platform/gui/page_boxes.h"

class QWidget;

namespace vexa {

struct WebEngineEvents {
  std::function<void()> arrived;
  std::function<void(const QUrl&)> new_window_wanted;
  // Whether the user has agreed.
  std::function<bool(PageBox&)> box_wanted;
};

// It lives as long as its widget.
class WebEnginePage {
 public:
  virtual QWidget& Widget() = 0;
  virtual void Load(const QUrl& url, const std::optional<QByteArray>& form) = 0;
  virtual void Clear() = 0;
  virtual void GoBack() = 0;
  virtual void GoForward() = 0;
  virtual QString Title() const = 0;

 protected:
  ~WebEnginePage() = default;
};

enum class WebLogins { kShared, kOwn };

// The plugin's one entry, which the build names VEXA_WEB_ENTRY. The caller gives the widget a
// parent.
using CreateWebEnginePage = WebEnginePage*(WebLogins logins, const WebEngineEvents& events);

}  // namespace vexa
