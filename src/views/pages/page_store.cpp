#include "views/pages/page_store.h"

#include "core/process_values.h"
#include "core/saving.h"
#include "core/settings/frame_options.h"
#include "platform/os/files/file.h"
#include "platform/os/prompt.h"
#include "platform/os/unasked.h"
#include "ui/window/user_watch.h"
#include "views/pages/page_list.h"
#include "views/pages/page_manager.h"
#include "views/panes/going_back.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

constexpr char kNotSaved[] = "保存页面失败。  ";
// Longer than SaveChanges lets one of his changes wait.
constexpr std::chrono::seconds kAway(10);

PageNode SinglePane(const VIEW_ATTR_15& attr) {
  return {.pane = PaneRecords{attr, MVCDATA_17::ForNewPane()}};
}

// That of the page with this name, or else a free one.
std::optional<Path> PathForName(GbkView name) {
  if (const auto position = FindPageByName(name)) return PageTable()[*position].path;
  if (PageTable().size() >= kMaxPages) return std::nullopt;
  for (int number = 0; number < kPageFileNumbers; ++number) {
    if (!PathExists(UserPagePath(number))) return UserPagePath(number);
  }
  return std::nullopt;
}

// Nothing if it has no file of the user's. Looks are saved only if he asks for it.
std::optional<UserSave> SaveOf(const TMultiViewMain& page, bool if_changed, bool with_looks) {
  const Path& path = page.path();
  if (path.empty() || IsDefaultPage(path) || IsSystemPage(path)) return std::nullopt;
  const Bytes old_file = ReadWholeFile(path).value_or(Bytes());
  const Bytes file =
      EncodePage(DecodePageName(old_file).value_or(PageName()), page.DescribePage(with_looks));
  if (if_changed && file == old_file) return std::nullopt;
  return UserSave{kNotSaved, [path, file] { return SaveFile(path, file); }};
}

void ForEachPane(PageNode& node, const std::function<void(VIEW_ATTR_15&)>& visit) {
  if (node.pane) visit(node.pane->attr);
  for (PageNode& child : node.children) ForEachPane(child, visit);
}

void KeepPage(TMultiViewMain& page) {
  const std::optional<PageNode> shipped =
      IsSystemPage(page.path()) ? ReadPage(page.path()) : std::nullopt;
  PageNode top = shipped ? page.DescribePageAs(*shipped) : page.DescribePage();
  LeftPage& left = page.left_pages()[page.path().text()];
  left = {.shipped = shipped ? EncodePage({}, top) : Bytes()};
  ForEachPane(top, [&](VIEW_ATTR_15& attr) { left.panes.push_back(attr); });
}

std::optional<PageNode> ReadAsLeft(const Path& path, const LeftPage& left) {
  std::optional<PageNode> top = left.shipped.empty() ? ReadPage(path) : DecodePage(left.shipped);
  auto pane = left.panes.begin();
  const auto bring_back = [&](VIEW_ATTR_15& attr) {
    if (pane != left.panes.end()) static_cast<UnfiledAttr&>(attr) = *pane++;
  };
  if (top) ForEachPane(*top, bring_back);
  return top;
}

void ShowPage(TMultiViewMain& page, const std::optional<PageNode>& top, const Path& path) {
  if (top) return page.ShowPage(*top, path);
  VIEW_ATTR_15 table = DefaultViewAttr(ViewType::kReport);
  table.NoteWhetherChosen();
  page.ShowPage(SinglePane(table), kDefaultPagePath);
}

}  // namespace

void LoadPage(TMultiViewMain& page, const Path& path) { ShowPage(page, ReadPage(path), path); }

void LoadStartPage(TMultiViewMain& page) {
  const Path last = LastPageFile();
  LoadPage(page, File::Open(last) ? last : kFallbackPageFile);
}

bool LeavePage(TMultiViewMain& page) {
  if (!FrameOptions::Current().auto_save_page) return true;
  ChooseUnderLooks(page);
  EndLooks(page);
  KeepPage(page);
  const std::optional<UserSave> save = SaveOf(page, true, false);
  while (save && !save->attempt()) {
    const Answer answer =
        ShowPrompt({"保存页面失败，现在离开会丢失对它所作的修改。\n\n请检查磁盘空间。是否重试？  ",
                    "错误", PromptIcon::kError, PromptButtons::kYesNoCancel});
    if (answer != Answer::kYes) return answer == Answer::kNo;
  }
  return true;
}

bool OpenPage(TMultiViewMain& page, const Path& path) {
  const bool may_come_back = path != page.path() && FrameOptions::Current().auto_save_page;
  if (!LeavePage(page)) return false;
  const auto left = page.left_pages().find(path.text());
  const bool comes_back = may_come_back && left != page.left_pages().end();
  ShowPage(page, comes_back ? ReadAsLeft(path, left->second) : ReadPage(path), path);
  return true;
}

bool NewPage(TMultiViewMain& page) {
  if (!LeavePage(page)) return false;
  page.ShowPage(SinglePane({}), {});
  return true;
}

void SavePage(TMultiViewMain& page) {
  if (page.path().empty()) return SavePageAs(page);
  if (const std::optional<UserSave> save = SaveOf(page, false, true)) SaveOrTell(*save);
}

void SavePageAs(TMultiViewMain& page) {
  const std::optional<PageName> name = TPageMngr::AskForName(page);
  if (!name) return;
  const std::optional<Path> path = PathForName(*name);
  if (!path) return ShowError("页面文件的数目已经达到上限，无法创建新页面。  ", "提示");
  if (!SaveFile(*path, EncodePage(*name, page.DescribePage()))) return ShowError(kNotSaved);

  page.set_path(*path);
  if (!FindPageByPath(*path)) PageTable().push_back({*name, *path});
  const bool recorded = SavePageList() && SaveLastPageFile(*path);
  page.host().OnPageSavedAs(*FindPageByPath(*path));
  if (!recorded) ShowError(kNotSaved);
}

void AutoSavePage(TMultiViewMain& page) {
  if (!FrameOptions::Current().auto_save_page) return;
  if (const std::optional<UserSave> save = SaveOf(page, false, false)) SaveOrTell(*save);
}

void PageKeeper::SaveChanges(const TMultiViewMain& page) {
  const UserWatch* user = UserWatch::Current();
  const bool is_away = user && user->IdleTime() > kAway;
  if (!FrameOptions::Current().auto_save_page || is_away) return;
  Bytes now = EncodePage({}, page.DescribePage());
  if (now == last_) return;
  const std::optional<UserSave> save = SaveOf(page, true, false);
  const bool failed = save && !save->attempt();
  last_ = failed ? Bytes() : std::move(now);
  if (!std::exchange(failed_, failed) && failed) ShowUnasked(kNotSaved, "错误", PromptIcon::kError);
}

}  // namespace vexa
