#include "net/info/local_files.h"

#include <map>

#include "core/time/date_time_fields.h"
#include "marketdata/market/data_limits.h"
#include "platform/os/clock.h"
#include "platform/os/files/file_time.h"

namespace vexa {
namespace {

// Dates and times travel as decimal digits, two to a field.
constexpr uint32_t kTwoDigits = 100;

using BondId = std::pair<uint16_t, Gbk>;

BondId IdOf(ByteView record) {
  const BondKey key = record.Peek<BondKey>().value_or(BondKey());
  return {uint16_t{key.market_code}, key.code.view()};
}

ByteView WithoutHeldPopups(ByteView records) {
  const uint32_t newest = NewestPopupHeld();
  while (!records.empty() && records.Peek<uint32_t>() <= newest) {
    records.TakeUpTo(kMessageRecordSize);
  }
  return records;
}

}  // namespace

bool AppendToFile(const Path& path, ByteView bytes) {
  auto file = File::Open(path, File::Access::kWrite);
  return file && file->Seek(0, File::Origin::kEnd) >= 0 && file->Write(bytes);
}

bool DescribeLocalCopy(CfgFileHead& head) {
  const auto status = StatusOf(Path(kDownloadFolder) / head.file_name.view());
  if (!status || status->is_folder) return false;
  const CalendarTime time = ToCalendar(std::chrono::floor<std::chrono::seconds>(status->modified));
  head.size = static_cast<uint32_t>(status->size);
  head.date = (time.year * kTwoDigits + time.month) * kTwoDigits + time.day;
  head.time = time.hour * kTwoDigits + time.minute;
  return true;
}

FileTime ModifiedTimeOf(const CfgFileHead& head) {
  const auto date = DateTimeFields::FromYmdHms(head.date);
  const auto field = [](uint32_t digits) { return static_cast<int>(digits % kTwoDigits); };
  return ToFileTime(
      {date.year, date.month, date.day, field(head.time / kTwoDigits), field(head.time)});
}

uint32_t NewestPopupHeld() {
  auto file = File::Open(kPopupFile);
  if (!file || file->Size() <= 0 || file->Size() % kMessageRecordSize != 0) return 0;
  file->Seek(-int64_t{kMessageRecordSize}, File::Origin::kEnd);
  return file->Read<uint32_t>().value_or(0);
}

bool StoreMessages(MessageSubtype subtype, ByteView records) {
  // The newest are the last.
  records.TakeUpTo(records.size() - std::min(records.size(), kMostMessages * kMessageRecordSize));
  if (subtype == MessageSubtype::kNotices) return SaveFile(kNoticeFile, records, {.flush = false});
  if (subtype != MessageSubtype::kPopups && subtype != MessageSubtype::kSlowNetwork) return false;
  const ByteView newer = WithoutHeldPopups(records);
  return !newer.empty() && SaveFile(kPopupFile, newer, {.flush = false});
}

void StoreBondRecords(const Path& path, size_t record_size, ByteView records) {
  if (records.size() < record_size) return;
  Bytes content = ReadWholeFile(path).value_or(Bytes());
  content.resize(content.size() / record_size * record_size);
  std::map<BondId, size_t> offsets;
  for (size_t offset = 0; offset < content.size(); offset += record_size) {
    offsets.try_emplace(IdOf({&content[offset], record_size}), offset);
  }
  ByteView rest = records;
  while (const auto record = rest.Take(record_size)) {
    const auto [place, is_new] = offsets.try_emplace(IdOf(*record), content.size());
    if (is_new) content.resize(content.size() + record_size);
    std::ranges::copy(*record, &content[place->second]);
  }
  // A file that has grown beyond all reason is begun anew.
  if (content.size() > kMostBonds * record_size) content = records.ToBytes();
  // On failure the old values stay until the next login fetches them again.
  std::ignore = SaveFile(path, content, {.flush = false});
}

}  // namespace vexa
