#include "tradegw/vxlogger.h"

#include <fmt/format.h>

#include <map>
#include <mutex>

#include "platform/os/clock.h"
#include "platform/os/files/file.h"

namespace vexa::vxlogger {
namespace {

struct OpenLogs {
  std::mutex mutex;
  std::map<LogHandle, File> files;
  uint32_t last_handle = 0;
};

OpenLogs& TheLogs() {
  static OpenLogs logs;
  return logs;
}

std::string RecordLine(int code, std::initializer_list<GbkView> texts) {
  const CalendarTime now = ChinaNow();
  std::string line = fmt::format("{}-{:02}-{:02} {:02}:{:02}:{:02}.{:03} {} ", now.year, now.month,
                                 now.day, now.hour, now.minute, now.second, now.millisecond, code);
  for (GbkView text : texts) line += text.bytes();
  // No trail byte is a control character.
  std::ranges::replace_if(line, [](unsigned char byte) { return byte < ' '; }, ' ');
  return line += "\r\n";
}

}  // namespace

LogError Open(const Path& path, LogHandle& handle) {
  handle = LogHandle::kNone;
  OpenLogs& logs = TheLogs();
  const std::scoped_lock lock(logs.mutex);
  if (!PathExists(path) && !SaveFile(path, {}, {.owner_only = true, .flush = false})) {
    return LogError::kCannotOpen;
  }
  std::optional<File> file = File::Open(path, File::Access::kWrite);
  if (!file) return LogError::kCannotOpen;
  handle = LogHandle{++logs.last_handle};
  logs.files.emplace(handle, std::move(*file));
  return LogError::kNone;
}

void Close(LogHandle handle) {
  OpenLogs& logs = TheLogs();
  const std::scoped_lock lock(logs.mutex);
  logs.files.erase(handle);
}

QString GetErrorMsg(LogError error) {
  switch (error) {
    case LogError::kNone:
      return "成功";
    case LogError::kCannotOpen:
      return "无法打开日志文件";
    case LogError::kBadHandle:
      return "日志未打开";
    case LogError::kCannotWrite:
      return "无法写入日志文件";
  }
  return "未知错误";
}

LogError Log(LogHandle handle, int code, GbkView text) { return Logs(handle, code, {text}); }

LogError Logs(LogHandle handle, int code, std::initializer_list<GbkView> texts) {
  OpenLogs& logs = TheLogs();
  const std::scoped_lock lock(logs.mutex);
  const auto found = logs.files.find(handle);
  if (found == logs.files.end()) return LogError::kBadHandle;
  const std::string line = RecordLine(code, texts);
  File& file = found->second;
  const bool written =
      file.Seek(0, File::Origin::kEnd) >= 0 && file.Write({line.data(), line.size()});
  return written ? LogError::kNone : LogError::kCannotWrite;
}

}  // namespace vexa::vxlogger
