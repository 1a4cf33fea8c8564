/*
 * Opens, creates, saves and steps through pages, and keeps the page bar, the two page menus and
 * the status bar in line with the page table. RebuildPageMenus is the centre: whatever changes the
 * open page or the table ends by calling it, and it hands out the positions that buttons and menu
 * items later pass to OpenPageAt. Commands that replace the page first ask MayLeavePage, which may
 * in turn save it. Most of them work on page(), so a page window must exist.
 */
#include "shell/pages/page_commands.h"

#include <QApplication>

#include "core/process_values.h"
#include "core/settings/frame_options.h"
#include "core/text.h"
#include "platform/os/files/file.h"
#include "platform/os/prompt.h"
#include "shell/chrome/page_bar.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "shell/frame/frame_settings.h"
#include "shell/status_bar/frame_status_bar.h"
#include "views/pages/page_list.h"
#include "views/pages/page_manager.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

constexpr uint32_t kSecondsBetweenSaves = 5;

QString NameOfPage(int position) { return PageTable()[position].name.ToQString(); }

}  // namespace

// Tells the user as well as the caller, so callers just stop on false.
bool CheckNoEmptyPane(const TMultiViewMain& page) {
  if (!page.FindViewOfType(ViewType::kEmpty, TMultiViewMain::Among::kAll)) return true;
  ShowInformation("请先指定空白窗口的内容。  ");
  return false;
}

PageCommands::PageCommands(QWidget& window, FrameHooks& hooks, FramePage& page, PageBar& page_bar,
                           FrameStatusBar& status_bar)
    : window_(window),
      page_(page),
      page_bar_(page_bar),
      status_bar_(status_bar),
      page_menu_(new TPopupMenu(&window)) {
  page_menu_->SetName("PopupMenu2");
  connect(&page_bar, &PageBar::SystemPageChosen, this,
          [this](int button) { OpenPageAt(button_pages_[button]); });
  connect(&page_bar.other_pages(), &QAbstractButton::clicked, this,
          &PageCommands::OnOtherPagesClicked);
  connect(&status_bar, &FrameStatusBar::PageMenuWanted, page_menu_, &TPopupMenu::Popup);

  hooks.page_saved_as.Add([this](int) { RebuildPageMenus(); });
  // Changes are offered to the keeper on every fifth second, and only once there is a page.
  hooks.each_second.Add(SecondStage::kViews, [this](uint32_t second) {
    if (page_ && second % kSecondsBetweenSaves == 0) keeper_.SaveChanges(*page_);
  });
  // The window has its first page only afterwards.
  hooks.page_window_made.Add([this] { PostTask(FrameHandle(), [this] { RebuildPageMenus(); }); });
}

// Must not be called before the page window exists; the handlers that can run earlier test page_
// first.
TMultiViewMain& PageCommands::page() const { return *page_; }

void PageCommands::SetImportMenu(TMenuItem& menu) {
  import_menu_ = &menu;
  // Without a page the menu stays empty for now, and the rebuild after the page window is made
  // fills it.
  if (page_) RebuildPageMenus();
}

void PageCommands::RebuildPageMenus() {
  // The import menu is given later than the constructor runs, so it may be missing.
  if (import_menu_) import_menu_->Clear();
  page_menu_->Clear();
  page_menu_->Add("新建页面(&N)", [this] { CreatePage(); });
  page_menu_->Add("另存页面(&E)", [this] { SaveAs(); });
  page_menu_->AddSeparator();

  const std::optional<int> current = FindPageByPath(page().path());
  QStringList captions;
  std::optional<int> current_button;
  // Rebuilt together with the captions, so that index and button always agree. If the table holds
  // a system page, a user's page and another system page, this becomes {0, 2}, and button 1 opens
  // position 2.
  button_pages_.clear();
  for (int position = 0; position < std::ssize(PageTable()); ++position) {
    // System pages beyond what the bar can hold are not lost: they go into the menus with the
    // user's pages.
    if (IsSystemPage(PageTable()[position].path) && captions.size() < PageBar::kMaxSystemPages) {
      if (position == current) current_button = captions.size();
      captions.append(NameOfPage(position));
      button_pages_.push_back(position);
    } else {
      AddMenuPage(position, position == current);
    }
  }
  page_bar_.SetSystemPages(captions, current_button);

  // True when the open page is in the table but has no button of its own.
  const bool menu_page_open = current && !current_button;
  // While a page with a button is open the old value stays, so that the button for other pages can
  // lead back to it.
  if (menu_page_open || page().path().empty()) last_menu_page_ = page().path();
  status_bar_.ShowPageName(menu_page_open ? NameOfPage(*current) : QString());
  // The remembered page may have left the table since, and then the button gets its general
  // caption.
  const std::optional<int> last = FindPageByPath(last_menu_page_);
  page_bar_.other_pages().setText(last ? NameOfPage(*last) : "我的页面");
}

void PageCommands::AddMenuPage(int position, bool current) {
  // Page names are free text, and a single ampersand in one would vanish as the mark of an access
  // key.
  const QString caption = DoubleAmpersands(NameOfPage(position));
  for (TMenuItem* menu : {import_menu_.data(), static_cast<TMenuItem*>(page_menu_)}) {
    if (menu) menu->Add(caption, [this, position] { OpenPageAt(position); }).SetChecked(current);
  }
}

void PageCommands::OnOtherPagesClicked() {
  PageButton& button = page_bar_.other_pages();
  const std::optional<int> last = FindPageByPath(last_menu_page_);
  // A plain click goes back to the last menu page. The menu opens instead if that page is already
  // current, is no longer in the table, or the arrow was pressed.
  if (last && !button.IsCurrent() && !button.ArrowWasPressed()) return OpenPageAt(*last);
  // An upright button gets the menu at its right side, a level one below it.
  const QPoint corner = button.IsUpright() ? QPoint(button.width(), 0) : QPoint(0, button.height());
  page_menu_->Popup(button.mapToGlobal(corner));
}

// Whoever wanted the page saved and has not got it saved stays on it.
bool PageCommands::MayLeavePage() {
  // Only a page without a path raises the question; one that has a path is left without asking.
  if (!page().path().empty()) return true;
  const Answer answer = ShowPrompt(
      {"是否保存当前页面？  ", "确认", PromptIcon::kQuestion, PromptButtons::kYesNoCancel});
  if (answer == Answer::kYes) SaveAs();
  // After yes the path tells whether the saving went through: it is still empty if the user gave
  // up or a pane was empty.
  return answer == Answer::kNo || !page().path().empty();
}

void PageCommands::OpenPageAt(int position) {
  if (position < 0 || position >= std::ssize(PageTable())) return;
  const Path path = PageTable()[position].path;
  const std::chrono::milliseconds double_click(QApplication::doubleClickInterval());
  // Choosing the open system page again loads it afresh, but not within the double click interval
  // after an opening. With an interval of 500 ms, a second click after 200 ms does nothing and one
  // after 2 seconds resets the page.
  const bool resets = IsSystemPage(path) && !opened_.IsRunning(double_click);
  if ((path == page().path() && !resets) || !MayLeavePage()) return;

  // Checked before the current page is touched, so a file that has gone missing leaves the user
  // where he was, with the list read again.
  if (!File::Open(path)) {
    LoadPageList();
    RebuildPageMenus();
    return ShowError("指定的页面不存在。  ", "提示");
  }
  if (!OpenPage(page(), path)) return;
  // Started only after a successful opening, as the double click test above measures from here.
  opened_.Begin();
  RebuildPageMenus();
  std::ignore = SaveLastPageFile(path);  // It is written again at the close.
}

void PageCommands::StepPage(int step) {
  const int count = static_cast<int>(PageTable().size());
  if (count == 0) return;
  // A page that is not in the table comes before the first and after the last.
  const int current = FindPageByPath(page().path()).value_or(step > 0 ? -1 : count);
  // Adding count keeps the sum from going negative. With 5 pages, a step of -1 from position 0
  // gives 4, and a step of 1 from 4 gives 0. From a page outside the table, a step of 1 starts at
  // -1 and gives 0, and a step of -1 starts at 5 and gives 4.
  OpenPageAt((current + step + count) % count);
}

void PageCommands::OpenStartPage() {
  if (!MayLeavePage() || !LeavePage(page())) return;
  // With no last page on record the first system page is loaded.
  LastPageFile().empty() ? LoadPage(page(), SystemPagePath(0)) : LoadStartPage(page());
  RebuildPageMenus();
}

void PageCommands::CreatePage() {
  if (!MayLeavePage() || !NewPage(page())) return;
  RebuildPageMenus();
}

void PageCommands::Save() {
  // The default page and system pages are not written over; saving one asks for a page of the
  // user's own.
  if (IsDefaultPage(page().path()) || IsSystemPage(page().path())) return SaveAs();
  if (CheckNoEmptyPane(page())) SavePage(page());
}

void PageCommands::SaveAs() {
  if (CheckNoEmptyPane(page())) SavePageAs(page());
}

void PageCommands::ManagePages() {
  // False means there is nothing to take over, so neither the menus nor the list file are touched.
  if (!TPageMngr::Manage(window_, page().path())) return;
  RebuildPageMenus();
  // The menus already show the new list, so a failure here concerns only what is kept on disk.
  if (!SavePageList()) ShowError("保存页面失败。  ");
}

void PageCommands::ToggleAutoSave() {
  // A reference into the current options, so the flip takes effect at once and the call below only
  // stores it.
  bool& on = FrameOptions::Current().auto_save_page;
  on = !on;
  SaveFrameOption(&FrameOptions::auto_save_page);
}

}  // namespace vexa
