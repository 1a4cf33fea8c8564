// One whole-number setting: where it is kept, and what it is when nobody has set it.
#pragma once

#include "core/settings/configure_mgr.h"

namespace vexa {

struct IntSetting {
  int Get(bool system_only = false) const {
    return ConfigureMgr::GetInstance().GetInt(file, section, key, fallback, system_only);
  }
  [[nodiscard]] bool Set(int value) const {
    return ConfigureMgr::GetInstance().SetInt(file, section, key, value);
  }

  ConfigFile file;
  GbkView section;
  GbkView key;
  int fallback;
};

}  // namespace vexa
