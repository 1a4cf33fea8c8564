// Opening, making and saving pages, and the buttons and menus that offer them.
#pragma once

#include <vector>

#include <QObject>
#include <QPointer>

#include "platform/os/files/path.h"
#include "ui/window/menu_item.h"
#include "ui/window/time_to_see.h"
#include "views/pages/page_store.h"

namespace vexa {

struct FrameHooks;
class FramePage;
class FrameStatusBar;
class PageBar;
class TMultiViewMain;

// The commands may be used once the frame is shown.
class PageCommands : public QObject {
 public:
  PageCommands(QWidget& window, FrameHooks& hooks, FramePage& page, PageBar& page_bar,
               FrameStatusBar& status_bar);

  // Keeps this submenu of the main menu filled with the pages that have no button.
  void SetImportMenu(TMenuItem& menu);
  // After the page table has changed, or another page has been opened.
  void RebuildPageMenus();

  // `position` in the page table, counting from 0.
  void OpenPageAt(int position);
  // To the next page of the page table, or with -1 to the one before.
  void StepPage(int step);
  // The page that was opened last.
  void OpenStartPage();
  void CreatePage();
  // Under a name if the page is the default one or was shipped.
  void Save();
  void SaveAs();
  void ManagePages();
  void ToggleAutoSave();

 private:
  TMultiViewMain& page() const;
  // Asks whether to save a page that has no file yet.
  [[nodiscard]] bool MayLeavePage();
  void AddMenuPage(int position, bool current);
  void OnOtherPagesClicked();

  QWidget& window_;
  FramePage& page_;
  PageBar& page_bar_;
  FrameStatusBar& status_bar_;
  TPopupMenu* page_menu_;
  QPointer<TMenuItem> import_menu_;
  // The positions of the pages that have buttons.
  std::vector<int> button_pages_;
  // The page without a button that was open last; the button of the other pages leads back to it.
  Path last_menu_page_;
  // The second half of a double click must not reset it.
  TimeToSee opened_;
  PageKeeper keeper_;
};

// True when the page may be saved. Otherwise the user has been told why not.
[[nodiscard]] bool CheckNoEmptyPane(const TMultiViewMain& page);

}  // namespace vexa
