// One loaded market: its instruments and their quotes, its hours and its clock.
//
// There is no lock. The loader fills it while the login window keeps the views idle; from then on
// only the UI thread uses it.
#pragma once

#include <span>
#include <vector>

#include "core/time/date_time_fields.h"
#include "marketdata/codes/code_index.h"
#include "marketdata/market/instrument.h"
#include "marketdata/market/market_info.h"
#include "marketdata/market/quote_record.h"
#include "marketdata/market/stk_ptr.h"
#include "platform/os/files/path.h"

namespace vexa {

class MarketDownloader;

// Holds one folder for each market.
inline constexpr char kDataFolder[] = "..\\data";

// A server may send other values too.
enum class MarketStatus : uint8_t { kDormant = 0, kRunning = 2 };

// How the average price of the intraday chart is summed. Any other value counts as kByTradeCount.
enum class AverageMode { kByTradeCount = 0, kByAmount = 1, kByAccumulatedAmount = 2 };

enum class MarketFile { kNames, kExtNames, kQuotes, kFinance, kNameHead, kCodeUpdate };

class TMarketData {
 public:
  // `info` has its times in minutes. Deletes the tick caches, which never survive a restart.
  TMarketData(uint8_t index, const MarketInfo& info);
  TMarketData(const TMarketData&) = delete;
  TMarketData& operator=(const TMarketData&) = delete;
  // Saves the quotes and the finance records for browsing offline.
  ~TMarketData();

  uint8_t index() const { return index_; }
  const MarketInfo& info() const { return info_; }
  uint16_t code() const { return info_.code; }
  MarketKind kind() const { return info_.kind; }
  GbkView folder() const { return info_.folder; }
  bool IsStockExchange() const;
  AverageMode GetAvgSet() const { return average_mode_; }
  Path DataFolder() const;
  Path FilePath(MarketFile file) const;

  // Stock types. An index past their count gives a type without a kind or sessions.
  std::span<const StockTypeInfo> types() const { return info_.UsedTypes(); }
  const StockTypeInfo& GetTypeInfo(size_t type) const;
  const StockTypeInfo& GetTypeInfo(const IDS& record) const { return GetTypeInfo(record.type); }
  bool IsIndexType(size_t type) const { return IsIndexKind(GetTypeInfo(type).kind); }
  bool IsOptionType(size_t type) const { return IsOptionKind(GetTypeInfo(type).kind); }
  bool IsBondType(size_t type) const { return IsBondKind(GetTypeInfo(type).kind); }
  bool IsVolumeTickType(size_t type) const { return IsVolumeTickKind(GetTypeInfo(type).kind); }
  bool IsTypeCode211(size_t type) const {
    return GetTypeInfo(type).kind == StockKind::kKnownByCode;
  }
  bool HasBondTypes() const;
  // Whether it has them and the user has not turned bond values off.
  bool WantsBondValues() const;
  uint16_t TotalTypeMinutes(size_t type) const { return GetTypeInfo(type).total_minutes; }
  // The most trading minutes that any type has in a day.
  uint16_t LongestTradingDay() const;
  uint16_t MinuteToIndex(uint16_t minute, size_t type) const {
    return GetTypeInfo(type).MinuteToIndex(minute);
  }
  uint16_t IndexToMinute(uint16_t index, size_t type) const {
    return GetTypeInfo(type).IndexToMinute(index);
  }

  // The tables, by instrument index. A record stays at its address for the market's life.
  uint16_t stock_count() const { return static_cast<uint16_t>(names_.size()); }
  std::span<const IDS> instruments() const { return names_; }
  std::span<QuoteRecord> quotes() { return quotes_; }
  std::span<const QuoteRecord> quotes() const { return quotes_; }
  std::span<RecentTrades> recent_trades() { return recent_trades_; }
  // Empty but for priority markets.
  bool HasExtNames() const { return has_ext_names_; }
  std::span<const StockExtName> ext_names() const { return ext_names_; }
  // Empty but for the stock exchanges.
  std::span<FinanceRecord> finance() { return finance_; }

  // -1 when there is none.
  int FindStockIndexByCode(GbkView code) const;
  const IDS* FindStockByCode(GbkView code) const {
    return code.empty() ? nullptr : code_index_.Find(code);
  }
  // The last type for an index past the count.
  uint8_t GetStockTypeIndex(uint16_t index) const;

  // Names come from disk unless there is a `server` and they are missing, or are stale and
  // `download_wanted`. False when a download failed.
  [[nodiscard]] bool LoadTables(MarketDownloader* server, bool download_wanted);
  void LoadLocalNameTable();
  // Takes as many records as the capacity allows, numbers and trims them, and forgets the extended
  // names.
  void ReplaceNames(std::span<const IDS> records);
  // Call it before ApplyShortNames: the file keeps the server's names.
  [[nodiscard]] bool SaveNameTable() const;
  void ApplyShortNames();
  // For the first instrument with exactly that code, case included.
  void SetExtName(GbkView code, GbkView ext_name);
  [[nodiscard]] bool SaveExtNames() const;

  // Starts the quotes afresh and deletes the caches that were built from them.
  void ResetQuotes(bool with_trend);
  void ResetQuotesAndTrend() { ResetQuotes(true); }
  void DeleteTickFolders(bool with_trend) const;

  MarketStatus status() const { return status_; }
  void set_status(MarketStatus status) { status_ = status; }
  bool IsRunning() const { return status_ == MarketStatus::kRunning; }
  bool IsDormant() const { return status_ == MarketStatus::kDormant; }
  bool IsRunningOrDormant() const { return IsRunning() || IsDormant(); }
  // Set when the market's day changes, until the main frame has dealt with it.
  bool NewDayPending() const { return new_day_pending_; }
  void SetNewDayPending(bool pending) { new_day_pending_ = pending; }
  // Whether the server's name table differs from ours.
  bool NeedNameDownload() const { return need_name_download_; }
  void SetNeedNameDownload(bool needed) { need_name_download_ = needed; }

  // In a night market the clock keeps the evening's date, and counts hours on from 24, until the
  // next evening's open.
  const DateTimeFields& clock() const { return clock_; }
  uint16_t clock_minute() const { return clock_minute_; }
  const DateTimeFields& server_time() const { return server_time_; }
  // The date, as the clock counts dates, on which the latest trading day opened.
  const DateTimeFields& trading_day() const { return trading_day_; }

  void InitClock();
  void SetServerTime(const DateTimeFields& time);
  // To a time on the server's date or, for 0, by the seconds since the server's time. Only while
  // the market is running, and never backwards.
  void AdvanceClock(uint32_t hhmmss);
  // False when no trading day was found.
  bool ComputeTradingDay();

  bool HasNightSession() const { return info_.close >= kMinutesPerDay; }
  bool IsInMarketHours(int minute) const { return info_.open <= minute && minute < info_.close; }
  bool IsOpenNow() const;
  bool IsTypeTradingNow(size_t type) const { return GetTypeInfo(type).IsTradingAt(clock_minute_); }
  bool IsAnyTypeTrading() const;
  bool IsBeforeTypeOpen(size_t type) const { return clock_minute_ < GetTypeInfo(type).opens[0]; }
  // Between the end of Friday's night session and the same hour of Sunday's.
  bool IsWeekendNight(const DateTimeFields& time) const;

  // A trading date is the one that the exchange books a session under: Monday for Friday night.
  bool IsTradingDay(const DateTimeFields& trading_date) const;
  DateTimeFields ToTradingDate(const DateTimeFields& time) const;
  DateTimeFields FromTradingDate(const DateTimeFields& trading_date) const;
  DateTimeFields GetTradingDate() const { return ToTradingDate(clock_); }
  DateTimeFields GetTradingDayDate() const { return ToTradingDate(trading_day_); }

 private:
  [[nodiscard]] bool DownloadTables(MarketDownloader& server);
  [[nodiscard]] bool SaveTable(MarketFile file, ByteView records) const;
  // Puts new name records in order, and fits the other tables and the index to them.
  void AdoptNames();
  uint8_t LastType() const;
  void SetClock(const DateTimeFields& time);
  void UpdateElapsedMinutes();

  uint8_t index_;
  MarketInfo info_;
  AverageMode average_mode_;
  bool has_ext_names_;

  // Each has the market's capacity reserved, which costs no memory until it is used.
  std::vector<IDS> names_;
  std::vector<StockExtName> ext_names_;
  std::vector<QuoteRecord> quotes_;
  std::vector<FinanceRecord> finance_;
  std::vector<RecentTrades> recent_trades_;
  CodeIndex code_index_;
  bool tables_loaded_ = false;

  MarketStatus status_ = MarketStatus::kDormant;
  bool new_day_pending_ = false;
  bool need_name_download_ = true;

  DateTimeFields clock_{};
  uint16_t clock_minute_ = 0;
  DateTimeFields trading_day_{};
  DateTimeFields server_time_{};
  uint32_t server_tick_count_ = 0;
};

// The user can turn bond values off.
bool BondsEnabled();

// Where Friday's night session ends, in minutes counted on past 24:00; -1 if it has no such end.
int GetFridayExMinute(const TMarketData& market);

// These wrap around. A handle of another market comes back as it is.
STKPTR NextStockInMarket(const TMarketData& market, STKPTR stock);
STKPTR PrevStockInMarket(const TMarketData& market, STKPTR stock);

}  // namespace vexa
