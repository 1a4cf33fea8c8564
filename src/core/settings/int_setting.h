// One whole-number setting: where it is kept, and what it is when nobody has set it.
#pragma once

#include "core/settings/configure_mgr.h"

namespace vexa {

struct IntSetting {
  int Get(bool system_only = false) const {
    return ConfigureMgr::GetInstance().GetInt(file, section, key, fallback, system_only);
  }
  bool IsOn() const { return Get() != 0; }
  [[nodiscard]] bool Set(int value) const {
    return ConfigureMgr::GetInstance().SetInt(file, section, key, value);
  }
  // A failure opens a message box, so call this last.
  void SetOrTell(int value) const;

  ConfigFile file;
  GbkView section;
  GbkView key;
  int fallback;
};

}  // namespace vexa
