// A market's life, its stock types and the search of its instruments.
#include "marketdata/market/market_data.h"

#include <algorithm>

#include "core/settings/configure_mgr.h"
#include "marketdata/market/market_table.h"
#include "platform/os/files/profile_files.h"

namespace vexa {
namespace {

bool IsPriorityMarket(uint8_t index) { return std::ranges::count(PriorityMarkets(), index) > 0; }

AverageMode ReadAverageMode(GbkView folder) {
  return AverageMode{GetProfileInt("..\\cfg\\mktcfgEx.ini", "AVGSET", folder, 0)};
}

// Keeps the step functions from making a handle to a record that an empty market does not have.
bool CanStepIn(const TMarketData& market, STKPTR stock) {
  return stock.market == market.index() && market.stock_count() > 0;
}

}  // namespace

TMarketData::TMarketData(uint8_t index, const MarketInfo& info)
    : index_(index),
      info_(info),
      average_mode_(ReadAverageMode(info.folder)),
      has_ext_names_(IsPriorityMarket(index)) {
  // The full capacity is reserved at once, so filling the tables up to it never moves a record,
  // and pointers that lookups have handed out stay good.
  names_.reserve(info.capacity);
  quotes_.reserve(info.capacity);
  recent_trades_.reserve(info.capacity);
  if (HasExtNames()) ext_names_.reserve(info.capacity);
  if (IsStockExchange()) finance_.reserve(info.capacity);
  // Session lengths are summed once here; the longest day and the end of a type's day are later
  // read from these totals.
  for (StockTypeInfo& type : info_.UsedTypes()) type.total_minutes = type.SumSessionMinutes();
  DeleteTickFolders(false);
}

TMarketData::~TMarketData() {
  // After a failed login the tables are empty, and the last run's files are better than that.
  if (!tables_loaded_) return;
  // A destructor has nobody to report a failed save to, so the result is dropped.
  std::ignore = SaveTable(MarketFile::kQuotes, ByteView::OfAll(quotes()));
  if (IsStockExchange()) std::ignore = SaveTable(MarketFile::kFinance, ByteView::OfAll(finance()));
}

bool TMarketData::IsStockExchange() const {
  return code() == market_code::kShse || code() == market_code::kSzse;
}

const StockTypeInfo& TMarketData::GetTypeInfo(size_t type) const {
  // Static, because the caller gets a reference that must outlive the call.
  static constexpr StockTypeInfo kNoType;
  return type < info_.TypeCount() ? info_.types[type] : kNoType;
}

// Without types the answer is 0; size() - 1 would wrap round to 255.
uint8_t TMarketData::LastType() const { return types().empty() ? 0 : types().size() - 1; }

bool TMarketData::HasBondTypes() const {
  return std::ranges::any_of(types(), HasBondValues, &StockTypeInfo::kind);
}

bool BondsEnabled() {
  // On unless the setting says otherwise: a missing entry counts as 1.
  return ConfigureMgr::GetInstance().GetInt(ConfigFile::kSetting, "Parameter", "EnableBonds", 1) >
         0;
}

bool TMarketData::WantsBondValues() const { return HasBondTypes() && BondsEnabled(); }

uint16_t TMarketData::LongestTradingDay() const {
  uint16_t longest = 0;
  for (const StockTypeInfo& type : types()) longest = std::max(longest, type.total_minutes);
  return longest;
}

int TMarketData::FindStockIndexByCode(GbkView code) const {
  const IDS* record = FindStockByCode(code);
  return record ? record->index : -1;
}

uint8_t TMarketData::GetStockTypeIndex(uint16_t index) const {
  return index < stock_count() ? names_[index].type : LastType();
}

STKPTR NextStockInMarket(const TMarketData& market, STKPTR stock) {
  if (!CanStepIn(market, stock)) return stock;
  const int next = stock.index + 1;
  // Of three instruments, index 2 is followed by 0, and so is an index past the end, such as 7.
  return STKPTR::FromIndex(stock.market, next < market.stock_count() ? next : 0);
}

STKPTR PrevStockInMarket(const TMarketData& market, STKPTR stock) {
  if (!CanStepIn(market, stock)) return stock;
  // Of three instruments, 0 and 7 both lead to 2. An index equal to the count needs no wrap, as 3
  // - 1 is already the last one.
  const bool wraps = stock.index == 0 || stock.index > market.stock_count();
  return STKPTR::FromIndex(stock.market, (wraps ? market.stock_count() : stock.index) - 1);
}

}  // namespace vexa
