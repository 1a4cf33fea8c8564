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
  // Those of a market whose name table the server has withheld. They have no `stock`.
  std::vector<AlarmData> waiting;
};

// Arms `alarm` and files it by its market and code, unless that instrument is gone.
void PlaceAlarm(AlarmSettings& settings, AlarmData alarm);

Bytes EncodeAlarms(const AlarmSettings& settings);
// Nothing for a file of another kind. Every alarm is armed; one whose instrument is gone is left
// out, and a sound that is gone is forgotten.
[[nodiscard]] std::optional<AlarmSettings> DecodeAlarms(ByteView file);

}  // namespace vexa
