// Filling a market's tables, and the files in which they are kept.
#include <algorithm>

#include "core/settings/configure_mgr.h"
#include "core/settings/shared_settings.h"
#include "core/text.h"
#include "marketdata/loading/market_downloader.h"
#include "marketdata/market/live_quotes.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/served_tables.h"
#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

// By MarketFile.
constexpr const char* kFileNames[] = {"nametbl", "nametble", "real",
                                      "Finance", "ntblhead", "codetemp"};

// By the text to be replaced.
using ShortNames = std::map<Gbk, Gbk>;

// Fills the table from its start with as many whole records as there are, and counts them.
template <Record T>
size_t ReadInto(File& file, std::span<T> table) {
  const size_t count =
      std::min<size_t>(std::max<int64_t>(file.Size(), 0) / sizeof(T), table.size());
  return file.Read(table.data(), count * sizeof(T)) / sizeof(T);
}

// A file that is no whole number of records has another layout, and is ignored.
template <Record T>
void ReadSavedTable(const Path& path, std::span<T> table) {
  auto file = File::Open(path);
  if (file && file->Size() % sizeof(T) == 0) ReadInto(*file, table);
}

ShortNames ReadShortNames(GbkView folder) {
  if (!setting::kShortNames.IsOn()) return {};
  return ConfigureMgr::GetInstance().ReadSection(ConfigFile::kShortName, folder);
}

// Rewrites the name, unless that would change nothing or the result would not fit.
bool ReplaceInName(IDS& record, GbkView search, GbkView replacement) {
  const Gbk name = ReplaceAll(record.name, search, replacement);
  if (name.size() >= sizeof record.name || name == record.name.view()) return false;
  record.name = name;
  return true;
}

void Shorten(IDS& record, const ShortNames& short_names) {
  for (const auto& [text, replacement] : short_names) {
    if (ReplaceInName(record, text, replacement)) return;
  }
}

}  // namespace

Path TMarketData::DataFolder() const { return Path(kDataFolder) / folder(); }

Path TMarketData::FilePath(MarketFile file) const {
  return DataFolder() / Format("%s.%s", kFileNames[static_cast<int>(file)], info_.extension);
}

bool TMarketData::SaveTable(MarketFile file, ByteView records) const {
  return CreateFolders(DataFolder()) && SaveFile(FilePath(file), records, {.flush = false});
}

bool TMarketData::LoadTables(MarketDownloader* server, bool download_wanted) {
  const bool missing = !PathExists(FilePath(MarketFile::kNames));
  LoadLocalNameTable();
  ApplyShortNames();
  if (IsStockExchange()) ReadSavedTable(FilePath(MarketFile::kFinance), finance());
  // If the server has none now, the running terminal asks again.
  need_name_download_ = server && (missing || (download_wanted && need_name_download_));
  if (need_name_download_ && !DownloadTables(*server)) return false;
  tables_loaded_ = true;

  if (!server) ReadSavedTable(FilePath(MarketFile::kQuotes), quotes());
  if (server && WantsBondValues()) server->DownloadBondValues(code());
  return true;
}

bool TMarketData::DownloadTables(MarketDownloader& server) {
  ServedTables tables;
  if (!server.DownloadNameTable(index_, tables)) return false;
  // It goes by the positions in those names.
  const bool wants_finance = IsStockExchange() && !tables.names.empty();
  if (wants_finance && !server.DownloadFinanceData(index_, tables)) return false;
  AdoptTables(*this, tables);
  return true;
}

void TMarketData::LoadLocalNameTable() {
  auto names = File::Open(FilePath(MarketFile::kNames));
  if (!names) return;
  names_.resize(std::min<size_t>(names->Size() / sizeof(IDS), RoomIn(*this)));
  names_.resize(ReadInto(*names, std::span(names_)));
  AdoptNames();
  if (auto ext_names = File::Open(FilePath(MarketFile::kExtNames))) {
    ReadInto(*ext_names, std::span(ext_names_));
  }
}

void TMarketData::ReplaceNames(std::span<const IDS> records) {
  names_.resize(std::min<size_t>(records.size(), RoomIn(*this)));
  std::copy_n(records.begin(), names_.size(), names_.begin());
  AdoptNames();
}

void TMarketData::AdoptNames() {
  const size_t count = names_.size();
  quotes_.resize(count);
  recent_trades_.resize(count);
  if (HasExtNames()) ext_names_.assign(count, {});
  if (IsStockExchange()) finance_.resize(count);
  TidyNames(names_, *this);
  code_index_ = CodeIndex(instruments());
  ClearCodeCache();
}

bool TMarketData::SaveNameTable() const {
  return SaveTable(MarketFile::kNames, ByteView::OfAll(instruments()));
}

void TMarketData::ApplyShortNames() {
  const ShortNames short_names = ReadShortNames(folder());
  for (IDS& record : names_) Shorten(record, short_names);
}

void TMarketData::SetExtName(GbkView code, GbkView ext_name) {
  const IDS* first = FindStockByCode(code);
  if (!first || !HasExtNames()) return;
  const auto candidates = instruments().subspan(first->index);
  const auto record = std::ranges::find(candidates, code, [](auto& r) { return r.code.view(); });
  if (record == candidates.end()) return;
  ext_names_[record->index] = ext_name;
  ClearCodeCache();
}

bool TMarketData::SaveExtNames() const {
  return SaveTable(MarketFile::kExtNames, ByteView::OfAll(ext_names()));
}

void TMarketData::ResetQuotes(bool with_trend) {
  const bool keeps_positions =
      kind() == MarketKind::kDomesticFutures || kind() == MarketKind::kSpot;
  for (QuoteRecord& quote : quotes()) {
    quote = {.open_interest = keeps_positions ? quote.open_interest : 0};
  }
  std::ranges::fill(recent_trades(), RecentTrades());
  EndLiveQuotes(index_);
  // The whole capacity, where the destructor saves only what is in use; loading takes either. What
  // is not in use takes no room on the disk.
  if (SaveTable(MarketFile::kQuotes, ByteView::OfAll(quotes_))) {
    auto file = File::Open(FilePath(MarketFile::kQuotes), File::Access::kWrite);
    std::ignore = file && file->Resize(int64_t{info_.capacity} * sizeof(QuoteRecord));
  }
  DeleteTickFolders(with_trend);
}

void TMarketData::DeleteTickFolders(bool with_trend) const {
  RemoveTree(DataFolder() / "tick");
  if (with_trend) RemoveTree(DataFolder() / "trend");
}

}  // namespace vexa
