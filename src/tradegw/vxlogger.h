// The trade log's files: plain GBK text that only the user may read, with a line per record:
//
//   2026-03-02 09:00:01.250 3012 0|17
//
// A record is handed to the system before the call returns. Any thread may call, and handles on one
// file write in the order of their calls.
#pragma once

#include <initializer_list>

#include "platform/os/files/path.h"

namespace vexa::vxlogger {

enum class LogHandle : uint32_t { kNone = 0 };
enum class LogError { kNone = 0, kCannotOpen = 1, kBadHandle = 2, kCannotWrite = 3 };

// Appends to the file, whose folder must exist. After a failure `handle` is kNone.
[[nodiscard]] LogError Open(const Path& path, LogHandle& handle);
void Close(LogHandle handle);
QString GetErrorMsg(LogError error);

// kNone writes nothing. Line breaks become blanks.
LogError Log(LogHandle handle, int code, GbkView text);
// The texts run on from each other: each brings its own separators.
LogError Logs(LogHandle handle, int code, std::initializer_list<GbkView> texts);

}  // namespace vexa::vxlogger
