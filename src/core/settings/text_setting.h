// One setting that is a text or a list: where it is kept, and what it is when nobody has set it.
#pragma once

#include "core/settings/configure_mgr.h"

namespace vexa {

struct TextSetting {
  Gbk Get(bool system_only = false) const {
    return ConfigureMgr::GetInstance().GetString(file, section, key, fallback, system_only);
  }
  [[nodiscard]] bool Set(GbkView value) const {
    return ConfigureMgr::GetInstance().SetString(file, section, key, value);
  }
  // These take it as a list, and answer from the settings' cache.
  std::vector<int> Numbers() const {
    return ConfigureMgr::GetInstance().GetIntListCached(file, section, key, fallback);
  }
  bool Lists(int number) const {
    return ConfigureMgr::GetInstance().IntListContains(file, section, key, fallback, number);
  }
  bool Lists(GbkView item) const {
    return ConfigureMgr::GetInstance().StringListContains(file, section, key, fallback, item);
  }

  ConfigFile file;
  GbkView section;
  GbkView key;
  GbkView fallback = {};
};

}  // namespace vexa
