// The past days of one chart: read from their files, or asked of the server one at a time.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <tuple>
#include <vector>

#include "marketdata/history/files/history_records.h"
#include "marketdata/history/history_requester.h"
#include "platform/os/gbk.h"

namespace vexa {

struct PastDay {
  int32_t reference = 0;
  std::vector<TrendRecord> minutes;
};

// Days are named by their trading dates here, but filed and asked for by the evening on which they
// began.
class PastDays {
 public:
  // Nobody else may ask under that id.
  explicit PastDays(RequestId asker) : asker_(asker) {}

  // Drops all others. The latest are asked for first.
  void Want(STKPTR stock, std::vector<DateTimeFields> trading_dates);
  // Null while it has not come, and when the server lacks it.
  const PastDay* Find(const DateTimeFields& trading_date) const;

  // The server has answered, with the day or without. True when that concerns a wanted day.
  bool OnArrived(STKPTR stock, PackedDateTime evening);
  // The answer that is awaited will not come.
  void AskAgain();
  // Forgets what was read, and what the server lacked. Want follows.
  void Forget();

 private:
  // By market code and code, which outlast a name table.
  using DayKey = std::tuple<uint16_t, Gbk, DateTimeFields>;

  DayKey KeyOf(const DateTimeFields& trading_date) const;
  DateTimeFields EveningOf(const DateTimeFields& trading_date) const;
  bool Read(const DateTimeFields& trading_date);
  void AskForNext();

  RequestId asker_;
  STKPTR stock_;
  std::vector<DateTimeFields> wanted_;
  std::map<DayKey, PastDay> read_;
  std::set<DayKey> lacking_;
  std::optional<DayKey> awaited_;
};

}  // namespace vexa
