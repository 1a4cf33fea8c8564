/*
 * Loads all markets in one pass and reports progress and most failures to a window by messages.
 * The order matters: calendars and the market list come first, then the markets with their clocks,
 * then the server's states, which decide what is downloaded, and last the tables. Without a
 * server, the clocks are set back to the last quotes instead. The results live in shared tables
 * outside the object, which are emptied before a load and when the object is destroyed.
 */
#include "marketdata/loading/market_loader.h"

#include "marketdata/calendar/display_zone.h"
#include "marketdata/calendar/trading_calendar.h"
#include "marketdata/codes/configured_instruments.h"
#include "marketdata/codes/virtual_contracts.h"
#include "marketdata/loading/data_version.h"
#include "marketdata/loading/market_downloader.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/served_tables.h"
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
    // The position in the list serves as the market's index, so CreateMarkets must add the markets
    // in the same order. Codes that match no market are passed over.
    if (market != markets.end()) AddPriorityMarket(static_cast<uint8_t>(market - markets.begin()));
  }
}

bool CreateMarkets(std::span<const MarketInfo> markets) {
  try {
    for (const MarketInfo& info : markets) {
      TMarketData& market = AddMarket(info);
      // The clock has to be set before the trading day is computed from it.
      market.InitClock();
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

// The quotes are stored without their year. This machine's clock may be a little slow.
DateTimeFields TimeOfLastQuote(const TMarketData& market) {
  DateTimeFields last;
  // A day of leeway lets a quote from just past midnight keep its year.
  DateTimeFields tomorrow = market.clock();
  tomorrow.NextDay();
  for (const QuoteRecord& quote : market.quotes()) {
    DateTimeFields time = DateTimeFields::FromTickTime(quote.time);
    if (time.month == 0) continue;
    time.year = tomorrow.year;
    // On 2 January, a quote of 30 December would lie ahead of tomorrow and so belongs to the year
    // before, while one of 3 January stays.
    if (tomorrow.IsEarlier(time)) --time.year;
    last = std::max(last, time);
  }
  return last;
}

// Offline, the time stands still where the quotes were last seen: charts show that day.
void ReturnToTimeOfQuotes() {
  for (const auto& market : MarketTable()) {
    const DateTimeFields seen = TimeOfLastQuote(*market);
    // Month 0 means that no quote had a time, so this market keeps its own clock.
    if (seen.month == 0) continue;
    market->SetServerTime(seen);
    market->ComputeTradingDay();
  }
}

bool Fail(Handle notify, const QString& reason) {
  Post(notify, LoginFailed{reason});
  return false;
}

}  // namespace

TDataIO::TDataIO(Handle notify, MarketDownloader* server) : load_failed_(!Load(notify, server)) {}

TDataIO::~TDataIO() { Unload(); }

bool TDataIO::Load(Handle notify, MarketDownloader* server) {
  Unload();
  PrepareDataFolder();
  CReferMgr::GetInstance().Load();
  CWorkdayMgr::GetInstance().Load();

  const auto markets = LoadMarketInfoFile();
  if (!markets) return false;
  LoadPriorityMarketsFromConfig(*markets);
  if (!CreateMarkets(*markets)) return Fail(notify, {});

  // Must come before the tables, as it sets which markets need new names.
  if (server) server->QueryMarketStates();
  if (!LoadAllTables(notify, server)) return Fail(notify, "下载市场信息失败");
  if (server) {
    DeleteDaysOfFormerMains();
  } else {
    ReturnToTimeOfQuotes();
  }
  LoadLxIndexSet();
  return true;
}

}  // namespace vexa
