// The account's day log. A record is a code and fields separated by "|"; the first field of most is
// a severity: 0 information, 1 warning, 2 error.
#pragma once

#include <optional>

#include "tradegw/vxlogger.h"

namespace vexa {

enum class TradeLogCode {
  kMessage = 0,
  kFreeDiskSpace = 3001,
  kProgramVersion = 3002,
  kTriggerQuote = 3003,
  kSettings = 3004,
  kStops = 3006,
  kConditions = 3007,
  kStopEvent = 3009,
  kConditionEvent = 3010,
  kOrderRequest = 3011,
  kOrderResult = 3012,
  kCancelRequest = 3013,
  kCancelFailure = 3014,
  kTaskEvent = 3015,
  kExchangeState = 3016,
  kAutoStops = 3018,
  kQuoteLink = 3072,
};

// While it is closed, writing does nothing. A failed write is ignored.
class TradeLog {
 public:
  TradeLog() = default;
  TradeLog(const TradeLog&) = delete;
  TradeLog& operator=(const TradeLog&) = delete;
  ~TradeLog() { CloseTradeLog(); }

  // Closes the last one, and makes the folders. Answers what went wrong. `day` is YYYYMMDD.
  [[nodiscard]] std::optional<QString> OpenTradeLog(GbkView account, int32_t day);
  void CloseTradeLog();

  void WriteTradeLog(TradeLogCode code, const Gbk& text) const;
  void WriteTradeLogPair(TradeLogCode code, GbkView first, GbkView second) const;
  void WriteTradeLogNumbered(TradeLogCode code, GbkView text, int number) const;

  void LogFreeDiskSpace() const;
  void LogProgramVersion() const;
  void LogQuoteLink(bool up) const;

 private:
  vxlogger::LogHandle handle_ = vxlogger::LogHandle::kNone;
};

// Those more than 30 days before `day`.
void DeleteOldTradeLogs(GbkView account, int32_t day);

}  // namespace vexa
