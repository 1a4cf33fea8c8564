// Where an instrument's history is kept, and the reading of its ticks and trends.
#pragma once

#include <optional>
#include <vector>

#include "marketdata/history/files/history_records.h"
#include "marketdata/history/files/record_file.h"
#include "marketdata/history/history_requester.h"
#include "marketdata/history/loaded_stock.h"

namespace vexa {

enum class HistoryFileKind { kTicks, kRecentTicks, kTrend, kWeights };

// Any code is safe: it is escaped, and an empty one gives a file that cannot be opened.
RecordFile HistoryFile(const TMarketData& market, GbkView code, HistoryFileKind kind);
RecordFile KLineFile(const TMarketData& market, GbkView code, KLineFileType type);
RecordFile HisTrendFile(const TMarketData& market, GbkView code, const DateTimeFields& day);

// The file of the day's ticks, recent ticks or trend. One from another day, or from before today's
// open, is deleted first if a server can replace it, and otherwise passed over.
RecordFile PurgeStaleFile(const LoadedStock& stock, HistoryFileKind kind);

// These purge too. Volumes are cumulative.
std::vector<TickRecord> ReadTickFile(const LoadedStock& stock);
std::vector<TickRecord> ReadTickHistoryFile(const LoadedStock& stock);
size_t GetTickFileCountOf(STKPTR stock);

struct StoredTrend {
  TrendFileHeader header;
  std::vector<TrendRecord> minutes;
};
std::optional<StoredTrend> ReadTrendFile(const LoadedStock& stock);

struct PastTrend {
  TrendFileHeader header;
  // The previous settlement or close, as the stock type has it.
  int32_t reference_price = 0;
  // At most kMaxTrendRecords.
  std::vector<HisTrendRecord> minutes;
};
// Empties a broken file or one without minutes, so that the day is asked for again.
std::optional<PastTrend> ReadHisTrendFile(const LoadedStock& stock, const DateTimeFields& day);
// Asks for a day that is not on disk; DayTrendArrived follows.
std::optional<PastTrend> LoadHisTrend(STKPTR stock, const DateTimeFields& day, RequestId asker);
// Today's or a past day's.
std::optional<TrendFileHeader> LoadTrendHeader(STKPTR stock, const DateTimeFields& day);
void DeleteHisTrendFolder(STKPTR stock);

}  // namespace vexa
