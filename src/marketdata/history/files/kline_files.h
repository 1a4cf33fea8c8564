// The files of bars. One's modification time is the market's clock when the server last added to
// its end. The last day of an older file is fetched anew, so whatever else changes the file puts
// the time back.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "marketdata/history/files/history_files.h"
#include "marketdata/history/kline_bar.h"

namespace vexa {

// The index of the bar with exactly that time, or -1. The bars are in ascending time.
int FindKLineBarByTime(std::span<const KLineBar> bars, PackedDateTime time);

// The newest bars that leave room in `capacity` for one more trading day.
std::vector<KLineBar> ReadKLineFile(const LoadedStock& stock, KLineFileType type, int capacity);

struct DayBarPair {
  // Before the file's first bar: only a close and a settlement, both that bar's open.
  KLineBar previous;
  KLineBar found;
};
std::optional<DayBarPair> FindDayBar(STKPTR stock, const DateTimeFields& date);

// Both rise strictly in time. `bars` replace stored ones of the same time.
std::vector<KLineBar> MergeBars(std::span<const KLineBar> stored, std::span<const KLineBar> bars);

// Returns how many of the bars the file did not hold; 0 too when it could not be read, or not be
// written: then it is deleted. If `more_may_follow` it is not up to date yet.
size_t MergeIntoKLineFile(const RecordFile& file, std::span<const KLineBar> bars,
                          const TMarketData& market, bool more_may_follow = false);
// The server has nothing after the file's last bar.
void MarkKLineFileCurrent(const RecordFile& file, const TMarketData& market);

// Cuts the last day off a file of an earlier trading day, as the server may have corrected it
// since.
void TrimStaleKLineFile(const RecordFile& file, KLineFileType type, const TMarketData& market);
// Cuts the running day off. The server is asked for it once that is over.
void CutTodayOffKLineFile(const RecordFile& file, KLineFileType type, const TMarketData& market);

// When the file was written, as the market's clock would have read. Nothing if it is missing.
std::optional<DateTimeFields> MarketTimeOfFile(const Path& file, const TMarketData& market);
bool WrittenBeforeToday(const Path& file, const TMarketData& market);
FileTime FileTimeOf(PackedDateTime utc);

}  // namespace vexa
