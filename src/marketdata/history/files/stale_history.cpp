#include "marketdata/history/files/stale_history.h"

#include "marketdata/history/files/kline_files.h"
#include "platform/os/files/folder.h"

namespace vexa {

// There may be thousands of codes and files of a few, so it goes by the files. Each kind has a
// folder, and in there a file or a folder for each code.
void DeleteHistoryOf(const TMarketData& market, const std::set<Gbk>& codes) {
  if (codes.empty()) return;
  std::set<QString> names;
  for (const Gbk& code : codes) names.insert(EscapeName(code).ToQString());
  for (const FolderEntry& kind : ListFolder(market.DataFolder())) {
    const Path folder = market.DataFolder() / kind.name;
    for (const auto& [name, is_folder] : ListFolder(folder)) {
      const QString code = is_folder ? name : name.left(name.lastIndexOf(u'.'));
      if (names.contains(code)) RemoveTree(folder / name);
    }
  }
}

void DeleteDaysAhead(const TMarketData& market) {
  const Path folder = market.DataFolder() / "trend";
  for (const FolderEntry& entry : ListFolder(folder)) {
    const RecordFile file(folder / entry.name, sizeof(TrendFileHeader), sizeof(TrendRecord));
    const auto header = file.ReadHeader<TrendFileHeader>();
    if (header && header->created.IsLater(market.clock())) RemoveFile(file.path());
  }
}

void DeleteDayOf(const LoadedStock& stock) {
  using enum HistoryFileKind;
  for (const HistoryFileKind kind : {kTrend, kTicks, kRecentTicks}) {
    RemoveFile(HistoryFile(stock.market, stock.name.code, kind).path());
  }
}

void DeleteBarsOfDay(const LoadedStock& stock) {
  using enum KLineFileType;
  for (const KLineFileType type : {kMinute1, kMinute5, kMinute60, kDay}) {
    CutTodayOffKLineFile(KLineFile(stock.market, stock.name.code, type), type, stock.market);
  }
}

}  // namespace vexa
