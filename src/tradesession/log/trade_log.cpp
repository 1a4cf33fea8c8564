/*
 * Keeps one log file open for an account's day and passes records to the logger under their
 * numeric codes. All writers go through the one handle, which OpenTradeLog replaces and
 * CloseTradeLog resets. Old files are removed by a free function that needs no open log.
 */
#include "tradesession/log/trade_log.h"

#include <utility>

#include "core/process_values.h"
#include "core/version.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "tradegw/account_folder.h"
#include "tradegw/codes.h"
#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

constexpr int kDaysThatLogsAreKept = 30;
constexpr int64_t kBytesPerMegabyte = 1 << 20;

}  // namespace

std::optional<QString> TradeLog::OpenTradeLog(GbkView account, int32_t day) {
  // The old log is closed first, so it stays closed even if the new one cannot be opened.
  CloseTradeLog();
  const Path path = TradeLogPath(account, day);
  std::ignore = CreateFolders(TradeLogFolder(account));  // Without it the opening fails.
  const vxlogger::LogError error = vxlogger::Open(path, handle_);
  if (error == vxlogger::LogError::kNone) return std::nullopt;
  return Format("无法创建日志，%s。\n\n%s", vxlogger::GetErrorMsg(error), path.text());
}

void TradeLog::CloseTradeLog() {
  // The handle is reset as it is closed, so the destructor does not close it a second time.
  vxlogger::Close(std::exchange(handle_, vxlogger::LogHandle::kNone));
}

void TradeLog::WriteTradeLog(TradeLogCode code, const Gbk& text) const {
  vxlogger::Log(handle_, CodeOf(code), text);
}

void TradeLog::WriteTradeLogPair(TradeLogCode code, GbkView first, GbkView second) const {
  vxlogger::Logs(handle_, CodeOf(code), {first, second});
}

void TradeLog::WriteTradeLogNumbered(TradeLogCode code, GbkView text, int number) const {
  WriteTradeLogPair(code, text, FormatGbk("%i", number));
}

void TradeLog::LogFreeDiskSpace() const {
  // Without a figure there is no record. 5368709120 bytes on drive D give 1|D:|5120M; part of a
  // megabyte is dropped.
  if (const auto bytes = FreeBytes(UserFolder())) {
    const QString drive = UserFolder().Resolve().left(1);
    WriteTradeLog(TradeLogCode::kFreeDiskSpace,
                  FormatGbk("1|%s:|%iM", drive, *bytes / kBytesPerMegabyte));
  }
}

void TradeLog::LogProgramVersion() const {
  WriteTradeLog(TradeLogCode::kProgramVersion, FormatGbk("0|%s", ProgramVersionText()));
}

void TradeLog::LogQuoteLink(bool up) const {
  WriteTradeLog(TradeLogCode::kQuoteLink, up ? "1|1|" : "1|0|");
}

void DeleteOldTradeLogs(GbkView account, int32_t day) {
  const Path folder = TradeLogFolder(account);
  const DateTimeFields oldest = DaysBefore(day, kDaysThatLogsAreKept);
  for (const FolderEntry& entry : ListFolder(folder)) {
    if (entry.is_folder || !entry.name.endsWith(".phl", Qt::CaseInsensitive)) continue;
    // The date comes from the file's name, not its time stamp, and a name that gives no valid date
    // is kept.
    const DateTimeFields date = DateTimeFields::FromYmdHms(Gbk(entry.name).view().ToInt());
    // The limit itself stays: for 20240331 it is 20240301, so the log of 20240229 is the newest to
    // go.
    if (date.IsValid() && date < oldest) RemoveFile(folder / entry.name);
  }
}

}  // namespace vexa
