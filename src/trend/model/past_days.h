// The past days of one chart: read from their files, or asked of the server one at a time.
#pragma once

#include <map>
#include <optional>
#include <set>
#include <tuple>
#include <vector>

#include "chart/chart_agents.h"
#include "marketdata/history/files/history_files.h"
#include "platform/os/gbk.h"

namespace vexa {

struct PastDay {
  int32_t reference = 0;
  std::vector<TrendRecord> minutes;
};

// Days are named by their trading dates here. Servers name that of a night market by its evening or
// by its trading date, and do not say which: the day bars tell what a file holds.
class PastDays {
 public:
  // The day bars report to `window`. Nobody else may ask under `asker`.
  PastDays(Handle window, RequestId asker) : window_(window), asker_(asker) {}

  // Drops all others. The latest are asked for first.
  void Want(STKPTR stock, std::vector<DateTimeFields> trading_dates);
  // Null while it has not come, and when the server lacks it.
  const PastDay* Find(const DateTimeFields& trading_date) const;

  // The server has answered, with the day or without. True when that concerns a wanted day.
  bool OnArrived(STKPTR stock, PackedDateTime name);
  // True when the change is one of the day bars, and the days may be others now.
  bool OnHistoryChanged(const HistoryChanged& change);
  // The answer that is awaited will not come.
  void AskAgain();
  // Forgets what was read. Want follows.
  void Forget();

 private:
  enum class Naming { kByEvening, kByTradingDate };
  // By market code and code, which outlast a name table.
  using DayKey = std::tuple<uint16_t, Gbk, DateTimeFields>;

  DayKey KeyOf(const DateTimeFields& trading_date) const;
  PackedDateTime NameOf(const DateTimeFields& trading_date, Naming naming) const;
  // Without any day bars, nothing tells one day from another.
  bool CanTellDaysApart() const;
  void ReadMissing();
  bool Read(const DateTimeFields& trading_date, Naming naming);
  // How far the day bar is from how the trend ended.
  double MisfitOf(PackedDateTime trading_date, const HisTrendRecord& last) const;
  void AskForNext();

  Handle window_;
  RequestId asker_;
  STKPTR stock_;
  Naming naming_ = Naming::kByEvening;
  HeldAgent day_bars_;
  bool day_bars_came_ = false;
  // It came before them.
  std::optional<PackedDateTime> early_answer_;
  std::vector<DateTimeFields> wanted_;
  std::map<DayKey, PastDay> read_;
  std::set<DayKey> lacking_;
  std::optional<DayKey> awaited_;
};

}  // namespace vexa
