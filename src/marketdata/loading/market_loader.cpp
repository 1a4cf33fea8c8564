#include "marketdata/loading/market_loader.h"

#include "marketdata/calendar/display_zone.h"
#include "marketdata/calendar/trading_calendar.h"
#include "marketdata/codes/configured_instruments.h"
#include "marketdata/codes/virtual_contracts.h"
#include "marketdata/history/files/kline_files.h"
#include "marketdata/loading/data_version.h"
#include "marketdata/loading/market_downloader.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/served_tables.h"
#include "platform/os/files/file_time.h"
#include "platform/os/files/profile_files.h"

namespace vexa {
namespace {

void Unload() {
  ClearVirtualContractMaps();
  ClearCodeCache();
  ClearMarkets();
  ClearPriorityMarkets();
}

// From the shipped file alone: a user's copy has no say in this.
void LoadPriorityMarketsFromConfig(std::span<const MarketInfo> markets) {
  const Gbk codes = GetProfileString("..\\cfg\\Trading.ini", "Option", "ContractMapPriority");
  if (codes.empty()) return;
  for (const GbkView code : codes.view().Split(',')) {
    const auto market = std::ranges::find_if(
        markets, [code](const MarketInfo& info) { return info.code == code.ToInt(); });
    if (market != markets.end()) AddPriorityMarket(static_cast<uint8_t>(market - markets.begin()));
  }
}

// Offline, the time stands still where the quotes were last seen: charts show that day.
void ReturnToTimeOfQuotes(TMarketData& market) {
  const auto seen = MarketTimeOfFile(market.FilePath(MarketFile::kQuotes), market);
  if (seen && seen->IsEarlier(market.clock())) market.SetServerTime(*seen);
}

// They have not changed, so their files keep their times, too.
void UnloadOffline() {
  std::vector<std::pair<Path, FileTime>> files;
  for (const auto& market : MarketTable()) {
    const Path path = market->FilePath(MarketFile::kQuotes);
    if (const auto status = StatusOf(path)) files.emplace_back(path, status->modified);
  }
  Unload();
  for (const auto& [path, time] : files) std::ignore = SetModifiedTime(path, time);
}

bool CreateMarkets(std::span<const MarketInfo> markets, bool offline) {
  try {
    for (const MarketInfo& info : markets) {
      TMarketData& market = AddMarket(info);
      market.InitClock();
      if (offline) ReturnToTimeOfQuotes(market);
      market.ComputeTradingDay();
    }
    return true;
  } catch (const std::bad_alloc&) {
    return false;
  }
}

bool LoadAllTables(Handle notify, MarketDownloader* server) {
  for (const auto& market : MarketTable()) {
    const bool download_wanted = WantsNewNames(*market);
    if (download_wanted) {
      Post(notify, SyncingMarket{MarketCount(), market->index(), market->info().name.view()});
    }
    if (!market->LoadTables(server, download_wanted)) return false;
  }
  return true;
}

bool Fail(Handle notify, const QString& reason) {
  Post(notify, LoginFailed{reason});
  return false;
}

}  // namespace

TDataIO::TDataIO(Handle notify, MarketDownloader* server)
    : offline_(!server), load_failed_(!Load(notify, server)) {}

TDataIO::~TDataIO() { offline_ ? UnloadOffline() : Unload(); }

bool TDataIO::Load(Handle notify, MarketDownloader* server) {
  Unload();
  PrepareDataFolder();
  CReferMgr::GetInstance().Load();
  CWorkdayMgr::GetInstance().Load();

  const auto markets = LoadMarketInfoFile();
  if (!markets) return false;
  LoadPriorityMarketsFromConfig(*markets);
  if (!CreateMarkets(*markets, !server)) return Fail(notify, {});

  if (server) server->QueryMarketStates();
  if (!LoadAllTables(notify, server)) return Fail(notify, "下载市场信息失败");
  LoadLxIndexSet();
  return true;
}

}  // namespace vexa
