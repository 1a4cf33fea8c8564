#include "net/realtime/data_log.h"

#include "platform/os/clock.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

Gbk TimeColumns(uint32_t time) {
  constexpr uint32_t kHour = 10'000'000;
  constexpr uint32_t kMinute = 100'000;
  constexpr uint32_t kSecond = 1'000;
  return FormatGbk("%02u, %02u, %02u, %03u", time / kHour, time % kHour / kMinute,
                   time % kMinute / kSecond, time % kSecond);
}

}  // namespace

std::vector<DataLogUnit>& DataLog() {
  static std::vector<DataLogUnit> log;
  return log;
}

void ClearDataLog() { DataLog().clear(); }

bool SaveDataLogCsv() {
  Gbk lines;
  for (const DataLogUnit& unit : DataLog()) {
    lines += FormatGbk("%s, %04u, %04d, %s\r\n", TimeColumns(unit.second_time), unit.count,
                       unit.value, TimeColumns(unit.first_time));
  }
  const CalendarTime today = ChinaNow();
  return SaveFile(Format(".\\Lt%04u%02u%02u.csv", today.year, today.month, today.day),
                  ByteView(lines));
}

}  // namespace vexa
