/*
 * Loads and saves two kinds of shortcuts: contract abbreviations as numbered lines in a profile,
 * and order keys as fixed-size binary records in a file of their own. Contract shortcuts are
 * rewritten as a whole on each save. Order keys are changed in memory and reach the disk only
 * through SaveOptionShortcuts().
 */
#include "tradesession/settings/shortcuts.h"

#include <algorithm>

#include "platform/os/files/file.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr GbkView kShortcutSection = "ShortCut";
constexpr size_t kLongestShortcutLine = 31;

constexpr OptionShortcut kDefaultOptionShortcuts[] = {
    {0, '1'}, {1, '3', 0, 1}, {2, '1'}, {3, '3', 0, 1}, {4, '2', 0, 2},
    {5, '1'}, {6, '2'},       {7, '3'}, {8, '4'},
};

// Numbering starts at 1: index 0 is "sc1".
Gbk ShortcutKey(size_t index) { return FormatGbk("sc%i", index + 1); }

}  // namespace

std::vector<ShortContractName> LoadContractShortcuts(const Profile& file) {
  std::vector<ShortContractName> shortcuts;
  for (size_t index = 0;; ++index) {
    const GbkView line =
        file.GetString(kShortcutSection, ShortcutKey(index)).Left(kLongestShortcutLine);
    // The first missing number ends the list, so with sc1, sc2 and sc4 only two are read.
    if (line.empty()) return shortcuts;
    const size_t comma = line.Find(',');
    // A line without a comma, or with nothing after it, is skipped without ending the list.
    if (comma != GbkView::npos && comma + 1 < line.size()) {
      shortcuts.push_back({line.Left(comma), line.Mid(comma + 1)});
    }
  }
}

void SaveContractShortcuts(Profile& file, const std::vector<ShortContractName>& shortcuts) {
  std::vector<Gbk> old_keys;
  // The keys are copied first because removing them changes the section being read. All must go:
  // if three shortcuts shrank to one, a leftover sc2 would be loaded again.
  for (const Profile::Entry& entry : file.Entries(kShortcutSection)) old_keys.push_back(entry.key);
  for (const Gbk& key : old_keys) file.RemoveKey(kShortcutSection, key);
  for (size_t index = 0; index < shortcuts.size(); ++index) {
    file.Set(kShortcutSection, ShortcutKey(index),
             FormatGbk("%s,%s", shortcuts[index].shortcut, shortcuts[index].code));
  }
}

void OptionShortcuts::LoadOptionShortcuts(const Path& account_folder) {
  file_ = account_folder / "OptionShortcut.dat";
  // The defaults are used only when the file cannot be read; one that can be read replaces the
  // whole table.
  if (const auto content = ReadWholeFile(file_)) {
    records_ = ByteView(*content).ReadUpTo<OptionShortcut>();
    return;
  }
  records_.assign(std::begin(kDefaultOptionShortcuts), std::end(kDefaultOptionShortcuts));
  std::ignore = SaveOptionShortcuts();  // Unsaved, they are made again at the next login.
}

bool OptionShortcuts::SaveOptionShortcuts() const {
  return SaveFile(file_, ByteView::OfAll(records_));
}

OptionShortcut OptionShortcuts::GetOptionShortcut(uint8_t key) const {
  const auto found = std::ranges::find(records_, key, &OptionShortcut::key);
  return found != records_.end() ? *found : OptionShortcut{key};
}

void OptionShortcuts::SetOptionShortcut(uint8_t key, char value, int32_t parameter) {
  const auto found = std::ranges::find(records_, key, &OptionShortcut::key);
  // A new key is appended, so each key set here keeps a single record.
  OptionShortcut& record = found != records_.end() ? *found : records_.emplace_back(key);
  record.value = value;
  record.parameter = parameter;
}

}  // namespace vexa
