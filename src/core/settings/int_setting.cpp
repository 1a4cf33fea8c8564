#include "core/settings/int_setting.h"

#include "core/settings/setting_changes.h"

namespace vexa {

void IntSetting::SetOrTell(int value) const {
  SettingChanges(file, section).SetInt(key, value).SaveOrTell();
}

}  // namespace vexa
