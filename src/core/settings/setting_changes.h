// Settings that belong together. They are saved in one step, so that neither a full disk nor the
// end of the process leaves some of them new and some old.
#pragma once

#include "core/settings/configure_mgr.h"

namespace vexa {

inline constexpr char kSettingsNotSaved[] = "保存设置失败。  ";

class SettingChanges {
 public:
  SettingChanges(ConfigFile file, GbkView section) : file_(file), section_(section) {}

  // The shipped value removes the user's key.
  SettingChanges& SetInt(GbkView key, int value);
  SettingChanges& SetString(GbkView key, GbkView value);

  [[nodiscard]] bool Save(const SaveOptions& options = {}) const;
  // A failure opens a message box, so call this last.
  void SaveOrTell() const;

 private:
  struct Change {
    Gbk key;
    Gbk value;
    bool is_shipped;
  };

  ConfigFile file_;
  Gbk section_;
  std::vector<Change> changes_;
};

// To the terminal's general settings.
SettingChanges ParameterChanges();

}  // namespace vexa
