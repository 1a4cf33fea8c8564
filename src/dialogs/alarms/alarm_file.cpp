/*
 * Converts the alarm settings to and from the bytes of the alarm file: a magic text, a word of
 * option bits, then one record per alarm up to the end of the file. Instruments are stored by name
 * and looked up again by PlaceAlarm when decoding. The older format is still read, but only the
 * newer one is written.
 */
#include "dialogs/alarms/alarm_file.h"

#include "marketdata/market/lookups.h"
#include "platform/os/files/file.h"

namespace vexa {
namespace {

constexpr GbkView kMagic = "VXAS04";
constexpr GbkView kMagicWithoutSounds = "VXAS03";
constexpr uint32_t kSoundOption = 1;
constexpr uint32_t kPopupOption = 2;

// Since version 4 the sound path follows it.
struct AlarmFileRecord {
  FixedGbk<9> market;
  FixedGbk<23> code;
  AlarmLimits limits;
};
// The records are written as raw memory, so their size is part of the format: 9 + 23 + 5 * 4 = 52
// bytes, and 312 with the sound path.
static_assert(sizeof(AlarmFileRecord) == 52 && sizeof(SoundPath) == 260);

void AppendAlarms(Bytes& file, const std::vector<AlarmData>& alarms) {
  for (const AlarmData& alarm : alarms) {
    AppendRecord(file, AlarmFileRecord{alarm.market, alarm.code, alarm.limits});
    AppendRecord(file, alarm.sound);
  }
}

}  // namespace

void PlaceAlarm(AlarmSettings& settings, AlarmData alarm) {
  alarm.stock = alarm.FindStock();
  // With 100 alarms listed, the next one waits even though its instrument is known.
  const bool listed = alarm.stock.IsValid() && settings.alarms.size() < kMaxAlarms;
  (listed ? settings.alarms : settings.waiting).push_back(alarm);
}

Bytes EncodeAlarms(const AlarmSettings& settings) {
  Bytes file = ByteView(kMagic).ToBytes();
  AppendRecord(file,
               (settings.sound_on ? kSoundOption : 0) | (settings.popup_on ? kPopupOption : 0));
  AppendAlarms(file, settings.alarms);
  // The order decides who gets a place on loading: first the listed alarms, then the one being
  // edited, and last those that were waiting.
  if (settings.edited) AppendAlarms(file, {*settings.edited});
  AppendAlarms(file, settings.waiting);
  return file;
}

std::optional<AlarmSettings> DecodeAlarms(ByteView file) {
  const GbkView magic = file.TakeUpTo(kMagic.size()).AsText();
  const auto options = file.Read<uint32_t>();
  // A file too short to hold the options is refused as well.
  if (!options || (magic != kMagic && magic != kMagicWithoutSounds)) return std::nullopt;

  AlarmSettings settings{(*options & kSoundOption) != 0, (*options & kPopupOption) != 0};
  while (const auto stored = file.Read<AlarmFileRecord>()) {
    const auto sound = magic == kMagic ? file.Read<SoundPath>() : SoundPath();
    // A file cut off in the middle of an alarm still yields those before it.
    if (!sound) break;
    PlaceAlarm(settings, {.limits = stored->limits,
                          .sound = PathExists(sound->view()) ? *sound : SoundPath(),
                          .market = stored->market,
                          .code = stored->code});
  }
  return settings;
}

}  // namespace vexa
