#include "core/settings/setting_changes.h"

#include "core/saving.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"

namespace vexa {

SettingChanges& SettingChanges::SetInt(GbkView key, int value) {
  const auto shipped = LoadProfile(ConfigureMgr::SystemFilePath(file_));
  const bool is_shipped =
      !shipped->GetString(section_, key).empty() && shipped->GetInt(section_, key, 0) == value;
  changes_.push_back({key, FormatGbk("%d", value), is_shipped});
  return *this;
}

SettingChanges& SettingChanges::SetString(GbkView key, GbkView value) {
  const Gbk shipped = GetProfileString(ConfigureMgr::SystemFilePath(file_), section_, key);
  changes_.push_back({key, value, value == shipped});
  return *this;
}

bool SettingChanges::Save(const SaveOptions& options) const {
  const auto apply = [this](Profile& user) {
    for (const auto& [key, value, is_shipped] : changes_) {
      is_shipped ? user.RemoveKey(section_, key) : user.Set(section_, key, value);
    }
  };
  SaveOptions guarded = options;
  guarded.owner_only |= file_ == ConfigFile::kServer;  // It holds passwords.
  const Path path = ConfigureMgr::GetInstance().UserFilePath(file_);
  return !path.empty() && EditProfile(path, apply, guarded);
}

void SettingChanges::SaveOrTell() const {
  vexa::SaveOrTell({kSettingsNotSaved, [*this] { return Save(); }});
}

SettingChanges ParameterChanges() { return {ConfigFile::kSetting, "Parameter"}; }

}  // namespace vexa
