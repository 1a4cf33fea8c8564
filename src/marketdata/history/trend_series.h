// An instrument's day minute by minute: the file's minutes, carried on by the quotes.
#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "marketdata/history/files/history_records.h"
#include "marketdata/history/history_requester.h"
#include "marketdata/history/loaded_stock.h"
#include "marketdata/history/running_average.h"
#include "marketdata/market/quote_notice.h"

namespace vexa {

// The day's volume by who took the initiative: 外盘 and 内盘.
struct SideVolumes {
  double bought = 0;
  double sold = 0;
};

class TrendSeries {
 public:
  // A trade may correct the volume of the minute before its own.
  static constexpr size_t kOpenMinutes = 2;

  std::span<const TrendRecord> records() const { return minutes_; }
  // See CDataAgent::KnownMinutes.
  std::span<const TrendRecord> known_records() const {
    return records().first(std::min(minutes_.size(), known_count_));
  }
  const RunningAverage& sums() const { return sums_; }
  const SideVolumes& sides() const { return sides_; }
  // While it stays the same, only the last kOpenMinutes records change, and others are added.
  uint32_t load_count() const { return load_count_; }

  void ReloadTrend(const LoadedStock& stock, RequestId asker);
  // Reads the file after a reply, which may lack the trades that came while it was on its way.
  void TakeReply(const LoadedStock& stock);
  // True when it lacked minutes that may be in the file, and has read that again.
  bool UpdateLiveTrend(const LoadedStock& stock, QuoteChanges changes, RequestId asker);

 private:
  void RepairMinutes(const LoadedStock& stock, const TrendFileHeader& header);
  void StartSums(const LoadedStock& stock, uint32_t trade_count);
  void ReadFileAgain(const LoadedStock& stock);
  void RejoinLiveMinutes(const LoadedStock& stock, std::span<const TrendRecord> live);

  void AskServer(STKPTR stock, RequestId asker);
  void AddTrade(const LoadedStock& stock, RequestId asker);
  void OpenMinute(const LoadedStock& stock, size_t index);
  void TakeVolume(const QuoteRecord& quote);
  void UpdateAverage(const LoadedStock& stock, const QuoteRecord& quote);

  std::vector<TrendRecord> minutes_;
  RunningAverage sums_;
  SideVolumes sides_;
  uint32_t load_count_ = 0;
  // The file has minutes that the market's clock had not reached.
  bool cut_to_clock_ = false;
  bool awaits_reply_ = false;
  size_t known_count_ = kMaxTrendRecords;
};

}  // namespace vexa
