// An instrument's trades, each with its own volume: those of the file, then the live ones.
#pragma once

#include <span>
#include <vector>

#include "marketdata/history/files/history_records.h"
#include "marketdata/history/history_requester.h"
#include "marketdata/history/loaded_stock.h"
#include "marketdata/history/running_average.h"
#include "marketdata/market/quote_notice.h"

namespace vexa {

class TickSeries {
 public:
  static constexpr uint32_t kRecentTickCount = 50;
  enum class Reach { kWholeDay, kRecent };

  explicit TickSeries(Reach reach) : reach_(reach) {}

  std::span<const TickRecord> records() const;
  // The one that the recent ticks have just pushed out, if it is known.
  const TickRecord* TickBeforeRecords() const;
  // While it stays the same, ticks are only added at the end.
  uint32_t load_count() const { return load_count_; }
  // Those at the end that came with quotes and are not in the file.
  uint32_t live_count() const { return live_count_; }
  // Only over the whole day, and not in a stock market.
  const RunningAverage& sums() const { return sums_; }

  void ReloadTicks(const LoadedStock& stock, RequestId asker);
  void AppendLiveTick(const LoadedStock& stock, QuoteChanges changes, RequestId asker);

 private:
  bool whole_day() const { return reach_ == Reach::kWholeDay; }
  void AskServer(STKPTR stock, RequestId asker) const;
  void RejoinLiveTicks(std::span<const TickRecord> live, const QuoteRecord& quote);
  void SplitVolumes();
  void AddToSums(const TickRecord& tick, const LoadedStock& stock);

  Reach reach_;
  std::vector<TickRecord> ticks_;
  // What had been traded by the last of them.
  double day_volume_ = 0;
  // Before the ticks have filled it, the file is brought up to date and read again.
  size_t capacity_ = 0;
  uint32_t live_count_ = 0;
  uint32_t load_count_ = 0;
  RunningAverage sums_;
};

}  // namespace vexa
