#include "net/info/download_rules.h"

#include <ranges>

#include "core/settings/configure_mgr.h"
#include "platform/os/files/profile_files.h"

namespace vexa {
namespace {

constexpr char kUserFolderFile[] = "UserPath.ini";
// What is there decides which of the user's settings a new version replaces.
constexpr GbkView kBackupFolder = "backup";

struct OwnSetting {
  ConfigFile file;
  GbkView section;
  GbkView key;
};

constexpr OwnSetting kOwnSettings[] = {
    {ConfigFile::kSetting, "LiveUpdate", "SilentUpdateCmd"},
    {ConfigFile::kSetting, "CFMMC", "URL"},
    {ConfigFile::kUserSetting, "UserInfo", "UserWeb"},
    {ConfigFile::kTrading, "Option", "BankSecuWeb"},
    {ConfigFile::kTrading, "CONSIGN", "Exe0"},
    {ConfigFile::kTrading, "CONSIGN", "Exe1"},
    {ConfigFile::kTrading, "CONSIGN", "Exe2"},
    {ConfigFile::kTrading, "CONSIGN", "Exe3"},
};

}  // namespace

bool MayBeDownloaded(GbkView name) {
  if (!StaysInsideFolder(name) || Path(name) == kUserFolderFile) return false;
  return !EqualsIgnoringCase(name.Split('\\').front().Split('/').front(), kBackupFolder);
}

bool KeepOwnSettings(const Path& downloaded, const Path& replaced) {
  const auto is_there = [&replaced](const OwnSetting& setting) {
    return ConfigureMgr::SystemFilePath(setting.file) == replaced;
  };
  if (std::ranges::none_of(kOwnSettings, is_there)) return true;
  const auto own = LoadProfile(replaced);
  return EditProfile(downloaded, [&](Profile& profile) {
    for (const auto& [file, section, key] : kOwnSettings | std::views::filter(is_there)) {
      const auto value = own->Find(section, key);
      value ? profile.Set(section, key, *value) : profile.RemoveKey(section, key);
    }
  });
}

}  // namespace vexa
