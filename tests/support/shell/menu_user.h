// Plays the user at the main menu, and their desktop's browser.
#pragma once

#include <functional>

#include <QTextBrowser>

#include "support/gui/modal_script.h"

namespace vexa {

class TMFrame;

// Clicks that caption of the menu bar. A ModalScript must be there to answer the menu.
void ClickMenuBar(TMFrame& frame, const QString& caption);

// With the mouse and the keyboard: {"系统", "显示风格", "浅色"}. `dialog` answers what it opens.
void ChooseFromMainMenu(TMFrame& frame, const QStringList& path,
                        std::function<void(QDialog&)> dialog = {});

// As the menu shows them. A checked item's begins with "*", and a disabled one's with "!".
QStringList ShownCaptions(TMFrame& frame, const QStringList& path);

// While it lives, it takes the web addresses and the folders that are handed to the desktop. The
// base class only supplies a slot for them.
class DesktopBrowser : private QTextBrowser {
 public:
  DesktopBrowser();
  ~DesktopBrowser() override;

  QStringList opened;

 private:
  void doSetSource(const QUrl& url, QTextDocument::ResourceType) override;
};

}  // namespace vexa
