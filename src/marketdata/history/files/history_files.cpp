/*
 * Turns a market, a code and a kind of history into a path with the layout of its records, and
 * reads ticks and trends through it. The day's ticks and minutes are read by way of
 * PurgeStaleFile(), which compares the time in the header with the day of the quotes. Past days
 * have a file each, in a folder per code, and a broken one is emptied so that LoadHisTrend() can
 * ask the server again. Nothing is kept in memory between calls.
 */
#include "marketdata/history/files/history_files.h"

#include "core/files.h"
#include "marketdata/history/kline_bar.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/trading_day.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

// The defaults suit files of bars, which have no header, so kBarLayouts gives only folder and
// extension.
struct FileLayout {
  const char* folder;
  const char* extension;
  size_t header_size = 0;
  size_t record_size = sizeof(KLineBar);
};

// By HistoryFileKind.
constexpr FileLayout kLayouts[] = {
    {"tick", ".tk1", sizeof(TickFileHeader), sizeof(TickRecord)},
    {"tick", ".nt2", sizeof(TickFileHeader), sizeof(TickRecord)},
    {"trend", ".tr4", sizeof(TrendFileHeader), sizeof(TrendRecord)},
    {"weight", ".wgt", 0, sizeof(WeightRecord)},
};

constexpr std::pair<KLineFileType, FileLayout> kBarLayouts[] = {
    {KLineFileType::kMinute1, {"min1", ".m12"}},
    {KLineFileType::kMinute5, {"min5", ".mi2"}},
    {KLineFileType::kMinute60, {"min60", ".hr2"}},
    {KLineFileType::kDay, {"day", ".da2"}},
};

constexpr char kPastTrendFolder[] = "htrend";
constexpr double kLeastVolume = 0.00001;

// `ending` is added to the text of the path: an extension follows the code directly, while
// HisTrendFile() starts its ending with a backslash and so makes the code a folder.
Path PathOf(const TMarketData& market, const char* folder, GbkView code, const Path& ending = {}) {
  return code.empty() ? Path() : market.DataFolder() / folder / EscapeName(code) + ending;
}

RecordFile FileOf(const TMarketData& market, GbkView code, const FileLayout& layout) {
  return {PathOf(market, layout.folder, code, layout.extension), layout.header_size,
          layout.record_size};
}

// A damaged file may hold any numbers.
bool FitsItsFields(const DateTimeFields& time) {
  // Converts there and back: a field out of range does not survive the trip and compares unequal.
  // The year is checked through the packed form, not the tick time.
  DateTimeFields kept = DateTimeFields::FromTickTime(time.ToTickTime());
  kept.year = time.ToPacked().year();
  return kept == time;
}

// A day that has only been announced has no minutes to keep.
bool IsOfQuotesDay(const DateTimeFields& created, const TMarketData& market) {
  return FitsItsFields(created) && TradingDayAt(market, created) == DayOfQuotes(market);
}

// Until the first trade the server sends no open interest.
void BackfillHisTrendOpenInterest(std::span<HisTrendRecord> minutes) {
  // The minutes before the first trade take over its open interest: volumes of 0, 0, 5 with open
  // interests of 0, 0, 1200 end up with 1200 in all three. Without a trade nothing changes.
  const auto traded = std::ranges::find_if(
      minutes, [](const HisTrendRecord& minute) { return minute.volume > kLeastVolume; });
  if (traded == minutes.end()) return;
  for (HisTrendRecord& minute : std::span(minutes.begin(), traded)) {
    minute.open_interest = traded->open_interest;
  }
}

}  // namespace

RecordFile HistoryFile(const TMarketData& market, GbkView code, HistoryFileKind kind) {
  // The kind is the index, so kLayouts must keep the order of the enum.
  return FileOf(market, code, kLayouts[static_cast<int>(kind)]);
}

RecordFile KLineFile(const TMarketData& market, GbkView code, KLineFileType type) {
  for (const auto& [listed, layout] : kBarLayouts) {
    if (listed == type) return FileOf(market, code, layout);
  }
  return {{}, 0, sizeof(KLineBar)};
}

RecordFile HisTrendFile(const TMarketData& market, GbkView code, const DateTimeFields& day) {
  const Path name = Format("\\%04d-%02d-%02d.ot4", day.year, day.month, day.day);
  return {PathOf(market, kPastTrendFolder, code, name), sizeof(TrendFileHeader),
          sizeof(HisTrendRecord)};
}

RecordFile PurgeStaleFile(const LoadedStock& stock, HistoryFileKind kind) {
  RecordFile file = HistoryFile(stock.market, stock.name.code, kind);
  // Both kinds of header begin with it.
  const auto created = file.ReadHeader<DateTimeFields>();
  // The time is only the start of the header, so it can be read from a file too short for the
  // rest. A trend file cut at 30 bytes yields its first 24 as a time, but fails HasHeader(), which
  // wants 49.
  if (created && file.HasHeader() && IsOfQuotesDay(*created, stock.market)) return file;
  // Offline, nothing could take its place.
  if (!HasHistoryRequester()) return {{}, 0, sizeof(TrendRecord)};
  RemoveFile(file.path());
  return file;
}

std::vector<TickRecord> ReadTickFile(const LoadedStock& stock) {
  return PurgeStaleFile(stock, HistoryFileKind::kTicks).Read<TickRecord>();
}

std::vector<TickRecord> ReadTickHistoryFile(const LoadedStock& stock) {
  return PurgeStaleFile(stock, HistoryFileKind::kRecentTicks).Read<TickRecord>();
}

size_t GetTickFileCountOf(STKPTR stock) {
  const auto loaded = LoadedStock::Of(stock);
  return loaded ? PurgeStaleFile(*loaded, HistoryFileKind::kTicks).Count() : 0;
}

std::optional<StoredTrend> ReadTrendFile(const LoadedStock& stock) {
  const RecordFile file = PurgeStaleFile(stock, HistoryFileKind::kTrend);
  const auto header = file.ReadHeader<TrendFileHeader>();
  // A header without minutes is still a result here, unlike in ReadHisTrendFile().
  if (!header) return std::nullopt;
  return StoredTrend{*header, file.Read<TrendRecord>()};
}

std::optional<PastTrend> ReadHisTrendFile(const LoadedStock& stock, const DateTimeFields& day) {
  const RecordFile file = HisTrendFile(stock.market, stock.name.code, day);
  const auto header = file.ReadHeader<TrendFileHeader>();
  if (!header || !file.IsWhole() || file.Count() == 0) {
    // Only an existing file is emptied, so a day that was never fetched leaves no file behind.
    // Without a header, the emptied one ends up in this branch again until it is filled.
    if (PathExists(file.path())) std::ignore = SaveFile(file.path(), {}, {.flush = false});
    return std::nullopt;
  }
  const TrendDayFigures& before = header->day;
  PastTrend trend{
      *header, int32_t{UsesSettlementRef(&stock.name) ? before.prev_settlement : before.prev_close},
      file.Read<HisTrendRecord>(0, kMaxTrendRecords)};
  if (stock.InFuturesMarket() || stock.market.kind() == MarketKind::kSpot) {
    // Changes the copy in memory only; the file keeps what was stored.
    BackfillHisTrendOpenInterest(trend.minutes);
  }
  return trend;
}

std::optional<PastTrend> LoadHisTrend(STKPTR stock, const DateTimeFields& day, RequestId asker) {
  const auto loaded = LoadedStock::Of(stock);
  if (!loaded) return std::nullopt;
  auto trend = ReadHisTrendFile(*loaded, day);
  HistoryRequester* server = RequesterFor(asker);
  // The caller gets nothing now and has to read again once the reply is there. Without a server
  // for `asker` no request goes out.
  if (!trend && server) server->RequestDayTrend(stock, day.ToPacked(), asker);
  return trend;
}

std::optional<TrendFileHeader> LoadTrendHeader(STKPTR stock, const DateTimeFields& day) {
  const auto loaded = LoadedStock::Of(stock);
  if (!loaded) return std::nullopt;
  if (day.SameDate(DayOfQuotes(loaded->market))) {
    // Read as it stands, without purging, so asking for the header does not delete the day's file.
    return HistoryFile(loaded->market, loaded->name.code, HistoryFileKind::kTrend)
        .ReadHeader<TrendFileHeader>();
  }
  const auto trend = ReadHisTrendFile(*loaded, day);
  return trend ? std::optional(trend->header) : std::nullopt;
}

void DeleteHisTrendFolder(STKPTR stock) {
  const auto loaded = LoadedStock::Of(stock);
  // An empty code would give an empty path, which must not reach the deletion of a whole tree.
  if (!loaded || loaded->name.code.empty()) return;
  DeleteDirTree(PathOf(loaded->market, kPastTrendFolder, loaded->name.code));
}

}  // namespace vexa
