// ConfigureMgr: its files, and the reads and writes that go to them.
#include "core/settings/configure_mgr.h"

#include <algorithm>
#include <set>

#include "core/files.h"
#include "core/process_values.h"
#include "core/settings/setting_changes.h"
#include "core/text.h"
#include "platform/os/files/profile_files.h"

namespace vexa {
namespace {

constexpr char kConfigFolder[] = "..\\cfg";
constexpr char kBackupFolder[] = "..\\cfg\\backup";
constexpr char kProgramFolder[] = ".";

// By file id.
constexpr GbkView kFileNames[] = {
    "Setting.ini",    "clrfont.ini",  "clrfont.ini",        "defui.ini",    "Setting.ini",
    "clrfont.ini",    "defui.ini",    "usersetting.ini",    "spconfig.ini", "Trading.ini",
    "TraderSeat.ini", "Consign.ini",  "ConsignSetting.ini", "Server.ini",   "ShortName.ini",
    "forex.ini",      "vmap4clnt.ini"};

// A number that is no file id gives an empty path, not the bare folder.
Path PathIn(const Path& folder, ConfigFile id) {
  const GbkView name = ConfigureMgr::FileName(id);
  return name.empty() ? Path() : folder / name;
}

// By section and key, in upper case.
std::map<std::pair<Gbk, Gbk>, GbkView> ValuesOf(const Profile& profile) {
  // Holds views of the values, so the map is to be used only while `profile` lives. If two keys
  // differ only in case, the first one listed counts.
  std::map<std::pair<Gbk, Gbk>, GbkView> values;
  for (const Profile::Listing& section : profile.ListSections()) {
    const Gbk name = ToUpper(section.name);
    for (const auto& [key, value] : section.entries)
      values.try_emplace({name, ToUpper(key)}, value);
  }
  return values;
}

// A missing value counts as an empty one, and one that is no longer shipped is not looked at.
bool HasNewValue(const Profile& shipped, const Profile& backup) {
  // Not const, because operator[] adds an empty value for a name the backup lacks. A newly shipped
  // key therefore counts as new only if its value is not empty.
  auto old = ValuesOf(backup);
  return std::ranges::any_of(ValuesOf(shipped),
                             [&old](const auto& now) { return now.second != old[now.first]; });
}

// The columns of a table are one value in four keys.
constexpr GbkView kColumnKeys[] = {"Count", "FixedCol", "Id", "ColWidth"};

// A shipped ColWidth is what marks a section as a table.
bool HoldsColumns(const Profile& shipped, GbkView section) {
  return shipped.Find(section, "ColWidth").has_value();
}

// The user's file lacks what was as shipped, and the rest of his columns was made for that.
void CompleteColumns(Profile& user, const Profile& shipped, const Profile& backup) {
  // A copy, since `user` is changed inside the loop: is_his must answer for what the user had
  // before, not for keys just filled in.
  const Profile overrides = user;
  for (const GbkView section : overrides.Sections()) {
    const auto is_his = [&](GbkView key) { return overrides.Find(section, key).has_value(); };
    // Where he changed none of the four keys there is nothing to complete, and the table follows
    // the shipped file.
    if (!HoldsColumns(shipped, section) || std::ranges::none_of(kColumnKeys, is_his)) continue;
    for (const GbkView key : kColumnKeys) {
      // Takes the value his columns were made against. If he changed only ColWidth while Count was
      // 5, and Count is now shipped as 6, his file gets Count=5.
      const auto old = backup.Find(section, key);
      if (old && !is_his(key)) user.Set(section, key, *old);
    }
  }
}

// Looks up what the user has changed, which is little however long the shipped file is.
void DropOverrides(Profile& user, const Profile& shipped, const Profile& backup) {
  // Has to come first, while the backup still holds the old defaults. A key filled in here that
  // equals the shipped value is removed again below.
  CompleteColumns(user, shipped, backup);
  const Profile overrides = user;
  for (const Profile::Listing& section : overrides.ListSections()) {
    const bool holds_columns = HoldsColumns(shipped, section.name);
    for (const auto& [key, _] : section.entries) {
      const auto value = shipped.Find(section.name, key);
      // A key that is not shipped has no default to compare with, so it stays.
      if (!value) continue;
      const bool outlasts_updates = holds_columns && std::ranges::count(kColumnKeys, key) > 0;
      // With a user value of 15, a default that goes from 10 to 12 removes the 15, while one that
      // stays at 10 leaves it. Column keys are exempt, so that the four stay in step with each
      // other.
      const bool is_new = *value != backup.GetString(section.name, key) && !outlasts_updates;
      // The second test holds for columns too: a value equal to the shipped one is no override.
      if (is_new || *value == overrides.GetString(section.name, key)) {
        user.RemoveKey(section.name, key);
      }
    }
  }
}

// A user copy that cannot be saved keeps the old backup, so that the next start tries again.
bool SyncFile(const Path& shipped, const Path& backup, const Path& user) {
  // One that cannot be read counts as missing, or every default would seem to have changed.
  if (const std::optional<Bytes> last_shipped = ReadWholeFile(backup)) {
    const auto now = LoadProfile(shipped);
    const Profile last(*last_shipped);
    const auto drop = [&](Profile& profile) { DropOverrides(profile, *now, last); };
    if (!EditProfile(user, drop)) return false;
    // Equal bytes settle it without comparing values. If only layout, comments or dropped keys
    // differ, the old backup still serves and is not rewritten.
    if (ReadWholeFile(shipped) == last_shipped || !HasNewValue(*now, last)) return true;
  }
  // Reached without a readable backup, when the user's file is left as it is, or after new
  // defaults have been worked into it.
  return CopyFile(shipped, backup);
}

}  // namespace

ConfigureMgr& ConfigureMgr::GetInstance() {
  // Never deleted: workers may read settings while the process ends.
  static auto* const instance = new ConfigureMgr;
  return *instance;
}

// The instance itself stays, so references from GetInstance() remain good.
void ConfigureMgr::Destroy() {
  GetInstance().ClearAccount();
  GetInstance().ClearCaches();
}

GbkView ConfigureMgr::FileName(ConfigFile id) {
  // The enum value is the index into kFileNames, so a new id needs its name at the same position.
  const auto index = static_cast<size_t>(id);
  return index < std::size(kFileNames) ? kFileNames[index] : GbkView();
}

Path ConfigureMgr::SystemFilePath(ConfigFile id) {
  return PathIn(id == ConfigFile::kServer ? kProgramFolder : kConfigFolder, id);
}

Path ConfigureMgr::BackupFilePath(ConfigFile id) { return PathIn(kBackupFolder, id); }

Path ConfigureMgr::UserFilePath(ConfigFile id) const {
  // SetAccount may run on another thread, so the account is tested and used under one lock.
  const std::scoped_lock lock(mutex_);
  const bool per_account = id == ConfigFile::kConsign || id == ConfigFile::kConsignSetting;
  // Consign.ini and ConsignSetting.ini move to the account's own folder once an account is set;
  // until then they lie in the user folder like the rest.
  if (per_account && !account_.empty()) return PathIn(UserFolder() / EscapeName(account_), id);
  return PathIn(UserFolder(), id);
}

void ConfigureMgr::SetAccount(GbkView account) {
  const std::scoped_lock lock(mutex_);
  account_ = account;
}

std::vector<Path> ConfigureMgr::Copies(ConfigFile id, bool system_only) const {
  if (system_only) return {SystemFilePath(id)};
  // The user's copy has to come first: the readers below let the earlier copy win.
  return {UserFilePath(id), SystemFilePath(id)};
}

int ConfigureMgr::GetInt(ConfigFile id, GbkView section, GbkView key, int fallback,
                         bool system_only) const {
  for (const Path& copy : Copies(id, system_only)) {
    const auto profile = LoadProfile(copy);
    // Tests the text and not the number, so a user's "0" counts as set and hides the shipped
    // value, while an empty text passes on to the next copy.
    if (!profile->GetString(section, key).empty()) return profile->GetInt(section, key, fallback);
  }
  return fallback;
}

Gbk ConfigureMgr::GetString(ConfigFile id, GbkView section, GbkView key, GbkView fallback,
                            bool system_only) const {
  Gbk value = system_only ? Gbk() : GetProfileString(UserFilePath(id), section, key);
  // The fallback goes only to this second read; given to the first, it would hide the shipped
  // value.
  return value.empty() ? GetProfileString(SystemFilePath(id), section, key, fallback) : value;
}

std::vector<Gbk> ConfigureMgr::GetStringList(ConfigFile id, GbkView section, GbkView key,
                                             GbkView fallback, GbkView delimiters,
                                             bool system_only) const {
  return SplitQuoted(GetString(id, section, key, fallback, system_only), delimiters);
}

std::vector<int> ConfigureMgr::GetIntList(ConfigFile id, GbkView section, GbkView key,
                                          GbkView fallback, GbkView delimiters,
                                          bool system_only) const {
  std::vector<int> values;
  for (GbkView item : GetStringList(id, section, key, fallback, delimiters, system_only)) {
    values.push_back(item.ToInt());
  }
  return values;
}

bool ConfigureMgr::SetInt(ConfigFile id, GbkView section, GbkView key, int value) {
  return SettingChanges(id, section).SetInt(key, value).Save();
}

bool ConfigureMgr::SetString(ConfigFile id, GbkView section, GbkView key, GbkView value,
                             const SaveOptions& options) {
  return SettingChanges(id, section).SetString(key, value).Save(options);
}

bool ConfigureMgr::SetIntList(ConfigFile id, GbkView section, GbkView key,
                              std::span<const int> values, GbkView separator) {
  // Stored as one text, so GetIntList gets the numbers back only if this separator is among its
  // delimiters.
  return SetString(id, section, key, FormatIntList(values, separator));
}

// Takes a path instead of an id, so the caller decides which copy loses the key.
bool ConfigureMgr::DeleteKey(GbkView section, GbkView key, const Path& path) {
  return EditProfile(path, [&](Profile& profile) { profile.RemoveKey(section, key); });
}

std::vector<Gbk> ConfigureMgr::GetSectionKeys(ConfigFile id, GbkView section, GbkView fallback,
                                              bool system_only) const {
  std::set<Gbk> keys;
  for (const Path& copy : Copies(id, system_only)) {
    const auto profile = LoadProfile(copy);
    for (const Profile::Entry& entry : profile->Entries(section)) keys.insert(entry.key);
  }
  // The fallback serves only when no copy that was read has a key in the section; it is not merged
  // with keys that were found.
  return keys.empty() ? SplitQuoted(fallback) : std::vector(keys.begin(), keys.end());
}

std::vector<Gbk> ConfigureMgr::GetSectionNames(ConfigFile id, bool system_only) const {
  std::vector<Gbk> names;
  std::set<Gbk> seen;
  for (const Path& copy : Copies(id, system_only)) {
    const auto profile = LoadProfile(copy);
    for (GbkView name : profile->Sections()) {
      // A name in both copies is listed once, at its place in the user's file.
      if (seen.insert(name).second) names.push_back(name);
    }
  }
  return names;
}

bool ConfigureMgr::SectionExists(ConfigFile id, GbkView section, bool system_only) const {
  return std::ranges::any_of(GetSectionNames(id, system_only),
                             [section](GbkView name) { return name == section; });
}

std::map<Gbk, Gbk> ConfigureMgr::ReadSection(ConfigFile id, GbkView section,
                                             bool system_only) const {
  std::map<Gbk, Gbk> values;
  for (const Path& copy : Copies(id, system_only)) {
    const auto profile = LoadProfile(copy);
    for (const auto& [key, value] : profile->Entries(section)) {
      // emplace leaves an existing key alone, so the user's value wins. Skipping his empty values
      // lets the shipped ones through, as in GetString.
      if (!value.empty()) values.emplace(key, value);
    }
  }
  return values;
}

// Runs before SyncUserOverrides, which copies into the backup folder and saves into the user
// folder.
void ConfigureMgr::EnsureFolders() {
  MakeDirs(kBackupFolder);
  MakeDirs(UserFolder());
}

void ConfigureMgr::SyncUserOverrides() {
  // Goes by id, so a file with several ids, such as Setting.ini at 0 and 4, is visited again.
  for (size_t index = 0; index < std::size(kFileNames); ++index) {
    const auto id = static_cast<ConfigFile>(index);
    // The result is not looked at, so a file that fails does not keep the others from being
    // synced.
    SyncFile(SystemFilePath(id), BackupFilePath(id), UserFilePath(id));
  }
}

}  // namespace vexa
