#include "views/pages/page_store.h"

#include "core/process_values.h"
#include "core/saving.h"
#include "core/settings/frame_options.h"
#include "platform/os/files/file.h"
#include "platform/os/prompt.h"
#include "views/pages/page_list.h"
#include "views/pages/page_manager.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

constexpr char kNotSaved[] = "保存页面失败。  ";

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

}  // namespace

void LoadPage(TMultiViewMain& page, const Path& path) {
  if (const std::optional<PageNode> top = ReadPage(path)) {
    page.ShowPage(*top, path);
  } else {
    page.ShowPage(SinglePane(DefaultViewAttr(ViewType::kReport)), kDefaultPagePath);
  }
}

void LoadStartPage(TMultiViewMain& page) {
  const Path last = LastPageFile();
  LoadPage(page, File::Open(last) ? last : kFallbackPageFile);
}

void OpenPage(TMultiViewMain& page, const Path& path) {
  AutoSavePage(page);
  LoadPage(page, path);
}

void NewPage(TMultiViewMain& page) {
  AutoSavePage(page);
  page.ShowPage(SinglePane({}), {});
}

void SavePage(TMultiViewMain& page) {
  const Path& path = page.path();
  if (path.empty()) return SavePageAs(page);
  if (IsDefaultPage(path) || IsSystemPage(path)) return;
  const Bytes old_file = ReadWholeFile(path).value_or(Bytes());
  const Bytes file = EncodePage(DecodePageName(old_file).value_or(PageName()), page.DescribePage());
  SaveOrTell({kNotSaved, [path, file] { return SaveFile(path, file); }});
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
  if (FrameOptions::Current().auto_save_page && !page.path().empty()) SavePage(page);
}

}  // namespace vexa
