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
static_assert(sizeof(AlarmFileRecord) == 52 && sizeof(SoundPath) == 260);

std::optional<AlarmData> Resolve(const AlarmFileRecord& stored, const SoundPath& sound) {
  const TMarketData* market = FindMarketByName(stored.market);
  const IDS* record = market ? market->FindStockByCode(stored.code) : nullptr;
  if (!record) return std::nullopt;
  AlarmData alarm{STKPTR::FromNameRecord(record), stored.limits};
  alarm.NameStock();
  if (PathExists(sound.view())) alarm.sound = sound;
  return alarm;
}

}  // namespace

Bytes EncodeAlarms(const AlarmSettings& settings) {
  Bytes file = ByteView(kMagic).ToBytes();
  AppendRecord(file,
               (settings.sound_on ? kSoundOption : 0) | (settings.popup_on ? kPopupOption : 0));
  for (const AlarmData& alarm : settings.alarms) {
    AppendRecord(file, AlarmFileRecord{alarm.market, alarm.code, alarm.limits});
    AppendRecord(file, alarm.sound);
  }
  return file;
}

std::optional<AlarmSettings> DecodeAlarms(ByteView file) {
  const GbkView magic = file.TakeUpTo(kMagic.size()).AsText();
  const auto options = file.Read<uint32_t>();
  if (!options || (magic != kMagic && magic != kMagicWithoutSounds)) return std::nullopt;

  AlarmSettings settings{(*options & kSoundOption) != 0, (*options & kPopupOption) != 0};
  for (size_t i = 0; i < kMaxAlarms; ++i) {
    const auto stored = file.Read<AlarmFileRecord>();
    const auto sound = magic == kMagic ? file.Read<SoundPath>() : SoundPath();
    if (!stored || !sound) break;
    if (const auto alarm = Resolve(*stored, *sound)) settings.alarms.push_back(*alarm);
  }
  return settings;
}

}  // namespace vexa
