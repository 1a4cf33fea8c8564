#include "views/pages/page_list.h"

#include <tuple>

#include "core/process_values.h"
#include "platform/os/files/file.h"

namespace vexa {
namespace {

using StoredPath = FixedGbk<260>;

constexpr uint32_t kIndexFormat = 1;

Path IndexFile() { return UserFolder() + "vxpage.idx"; }

bool AddPage(const Path& path) {
  if (PageTable().size() >= kMaxPages || FindPageByPath(path)) return false;
  const std::optional<PageName> name = ReadPageName(path);
  if (name) PageTable().push_back({*name, path});
  return name.has_value();
}

void AddIndexedPages() {
  const Bytes content = ReadWholeFile(IndexFile()).value_or(Bytes());
  ByteView index(content);
  if (index.Read<uint32_t>() != kIndexFormat) return;
  while (const auto path = index.Read<StoredPath>()) AddPage(path->view());
}

std::optional<int> FindPage(const std::function<bool(const CPageData&)>& matches) {
  const auto found = std::ranges::find_if(PageTable(), matches);
  if (found == PageTable().end()) return std::nullopt;
  return found - PageTable().begin();
}

}  // namespace

std::vector<CPageData>& PageTable() {
  static std::vector<CPageData> table;
  return table;
}

std::optional<int> FindPageByName(GbkView name) {
  return FindPage([name](const CPageData& page) { return page.name == name; });
}

std::optional<int> FindPageByPath(const Path& path) {
  return FindPage([&path](const CPageData& page) { return page.path == path; });
}

void LoadPageList() {
  PageTable().clear();
  AddIndexedPages();
  bool found_more = false;
  for (const auto path_of : {SystemPagePath, UserPagePath}) {
    for (int number = 0; number < kPageFileNumbers; ++number)
      found_more |= AddPage(path_of(number));
  }
  // Nothing is lost if this fails: the next start finds the same pages again.
  if (found_more) std::ignore = SavePageList();
}

bool SavePageList() {
  Bytes index;
  AppendRecord(index, kIndexFormat);
  for (const CPageData& page : PageTable()) AppendRecord(index, StoredPath(page.path.ToGbk()));
  return SaveFile(IndexFile(), index);
}

}  // namespace vexa
