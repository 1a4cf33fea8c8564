/*
 * Opens menus of the main frame by a click on the menu bar, while a ModalScript set up beforehand
 * chooses from them or reads them. The first entry of a path is the caption on the bar, and the
 * rest leads down from there.
 */
#include "support/shell/menu_user.h"

#include "shell/main_frame/main_frame.h"
#include "support/platform/waiting.h"
#include "support/ui/user.h"
#include "ui/window/menu_bar.h"

namespace vexa {
namespace {

// The first action whose text starts with the entry is followed. An empty path gives the menu
// itself, and a path that ends at an action without a submenu gives null.
const QMenu* FindSubmenu(const QMenu* menu, const QStringList& path) {
  if (!menu || path.empty()) return menu;
  for (const QAction* action : menu->actions()) {
    if (action->text().startsWith(path.front())) return FindSubmenu(action->menu(), path.mid(1));
  }
  return nullptr;
}

}  // namespace

void ClickMenuBar(TMFrame& frame, const QString& caption) {
  int index = 0;
  for (const TMenuItem* menu : frame.main_menu().Items()) {
    if (!menu->Visible()) continue;
    if (menu->Caption() == caption) {
      Click(frame.menu_bar(), QRect(frame.menu_bar().ItemRect(index)).center());
      DrainEvents();
      return ShowActive(frame);
    }
    // Hidden menus take no index: if the second of three is hidden, the third has index 1.
    ++index;
  }
  ADD_FAILURE() << "the menu bar lacks " << caption.toStdString();
}

void ChooseFromMainMenu(TMFrame& frame, const QStringList& path,
                        std::function<void(QDialog&)> dialog) {
  ModalScript script;
  script.OnMenu(path.mid(1));
  if (dialog) script.OnDialog(std::move(dialog));
  ClickMenuBar(frame, path.front());
}

QStringList ShownCaptions(TMFrame& frame, const QStringList& path) {
  QStringList captions;
  ModalScript script;
  script.InspectMenu([&](QMenu& top) {
    const QMenu* menu = FindSubmenu(&top, path.mid(1));
    ASSERT_NE(menu, nullptr) << "no submenu " << path.back().toStdString();
    for (const QAction* action : menu->actions()) {
      // An item both disabled and checked begins with "!*".
      const QString marks =
          QString(action->isEnabled() ? "" : "!") + (action->isChecked() ? "*" : "");
      captions.append(action->isSeparator() ? "-" : marks + action->text());
    }
  });
  ClickMenuBar(frame, path.front());
  return captions;
}

}  // namespace vexa
