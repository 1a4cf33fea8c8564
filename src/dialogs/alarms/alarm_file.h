// ALARM.SET: the user's alarms, each named by market folder and code, and the two options.
#pragma once

#include <optional>
#include <vector>

#include "dialogs/alarms/alarm_data.h"
#include "platform/os/bytes.h"

namespace vexa {

inline constexpr size_t kMaxAlarms = 100;

struct AlarmSettings {
  bool sound_on = true;
  bool popup_on = true;
  std::vector<AlarmData> alarms;
  // While the user edits one it is not in the list, and the file keeps it as it was.
  std::optional<AlarmData> edited;
  // Those whose instrument no name table has at present, and those that found the list full.
  std::vector<AlarmData> waiting;
};

// Looks the instrument up by its market and code. Without it, the alarm waits.
void PlaceAlarm(AlarmSettings& settings, AlarmData alarm);

Bytes EncodeAlarms(const AlarmSettings& settings);
// Nothing for a file of another kind. Every alarm is armed, and a sound that is gone is forgotten.
[[nodiscard]] std::optional<AlarmSettings> DecodeAlarms(ByteView file);

}  // namespace vexa
