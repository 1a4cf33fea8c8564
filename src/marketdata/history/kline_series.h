// The bars of one period: those of the file, followed by today's.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "marketdata/history/files/history_records.h"
#include "marketdata/history/history_requester.h"
#include "marketdata/history/kline_bar.h"
#include "marketdata/history/loaded_stock.h"

namespace vexa {

// The bars at the start of a series that no quote can change.
struct SettledBars {
  // How many bars are the same as when `earlier` was taken, for certain.
  size_t SharedWith(const SettledBars& earlier) const {
    return load == earlier.load && dropped == earlier.dropped ? std::min(count, earlier.count) : 0;
  }

  // Counts the readings of the file, and of the trend that today's bars come from.
  uint32_t load = 0;
  // Those that a full series has lost at its start since.
  size_t dropped = 0;
  size_t count = 0;
};

class RecordFile;
class TrendSeries;

class KLineSeries {
 public:
  explicit KLineSeries(BarCycle cycle) : cycle_(cycle) {}

  BarCycle cycle() const { return cycle_; }
  std::span<const KLineBar> records() const;
  SettledBars settled() const;

  // Reads the file and asks for what it lacks. BuildToday must follow.
  void LoadKLineHistory(const LoadedStock& stock, BarsWanted wanted, RequestId asker);
  // The server has nothing before the file's first bar.
  void SetFileComplete() { file_complete_ = true; }
  // Whether bars before the first would be shown, and may be had.
  bool HasRoomForOlder(const TMarketData& market) const;
  // From the trend, or for a day and longer from the quote. Its cost grows neither with the history
  // nor with the day.
  void BuildToday(const LoadedStock& stock, const TrendSeries& trend);

 private:
  // Today's bars that are finished. They stand while the trend is not read again.
  struct FinishedToday {
    uint32_t trend_load = 0;
    PackedDateTime date;
    size_t minutes = 0;
    // Where they end among all the bars; 0 while there are none.
    size_t end = 0;
  };

  bool ShowsTodayOnly(const TMarketData& market) const;
  std::vector<KLineBar> ReadFinishedDays(const LoadedStock& stock, const RecordFile& file) const;
  bool IsFirstBarCut(std::span<const KLineBar> stored, const LoadedStock& stock,
                     const RecordFile& file) const;
  void AddMinutes(const LoadedStock& stock, std::span<const TrendRecord> trend);
  // Goes on from the finished minutes.
  void AddMinutesUpTo(size_t end, const LoadedStock& stock, std::span<const TrendRecord> trend);
  void AddDay(const LoadedStock& stock, PackedDateTime today);
  void CleanFrom(size_t first);

  BarCycle cycle_;
  std::vector<KLineBar> bars_;
  // So many are history that today cannot change.
  size_t settled_count_ = 0;
  uint32_t load_count_ = 0;
  // Comes next. Today may continue it, so it is kept as it was read.
  std::optional<KLineBar> last_history_bar_;
  FinishedToday finished_;
  bool file_complete_ = false;
  bool halved_ = false;
  // Scratch space for today's one-minute bars.
  std::vector<KLineBar> minutes_;
};

}  // namespace vexa
