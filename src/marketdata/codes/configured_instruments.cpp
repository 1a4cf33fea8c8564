/*
 * Turns settings of the form market code, instrument code and further numbers into instruments.
 * The special indices are resolved once by LoadLxIndexSet into a shared set, which is empty until
 * then. Overlays are instead looked up in the settings at each call, starting from a variety or
 * from a contract whose code begins with it.
 */
#include "marketdata/codes/configured_instruments.h"

#include <set>

#include "core/no_value.h"
#include "core/settings/configure_mgr.h"
#include "core/settings/shared_settings.h"
#include "core/text.h"
#include "marketdata/market/lookups.h"

namespace vexa {
namespace {

constexpr size_t kVarietyLength = 4;
// A variety and a month.
constexpr size_t kContractCodeLength = 6;
// A setting names an instrument by its first fields: market code, then instrument code.
constexpr size_t kInstrumentFields = 2;

struct Overlay {
  GbkView variety;
  GbkView setting;
};

// The index futures and their indices.
constexpr Overlay kDefaultOverlays[] = {
    {"0401", "1000,000300,0,21004,2300"},
    {"0403", "1000,000016,0,21004,2300"},
    {"0404", "1000,000905,0,21004,2300"},
};

std::set<STKPTR> lx_indices;

uint8_t MarketOf(std::span<const Gbk> fields) {
  // Reads the first field unchecked, so callers test the number of fields before they call.
  return FindMarketIndexByCode(fields[0].view().ToInt());
}

std::vector<Gbk> OverlayFields(GbkView variety) {
  const auto* known = std::ranges::find(kDefaultOverlays, variety, &Overlay::variety);
  // The built-in overlay is only the fallback for a variety without a setting; other varieties
  // fall back to an empty text.
  const GbkView fallback = known == std::end(kDefaultOverlays) ? GbkView() : known->setting;
  return ConfigureMgr::GetInstance().GetStringList(ConfigFile::kSetting, "FastOverlap", variety,
                                                   fallback);
}

}  // namespace

void LoadLxIndexSet() {
  lx_indices.clear();
  for (const auto& [key, value] :
       ConfigureMgr::GetInstance().ReadSection(ConfigFile::kSpecialIndex, "LXIDX")) {
    const std::vector<Gbk> fields = SplitQuoted(value, ",");
    if (fields.size() < kInstrumentFields) continue;
    // An entry whose instrument is not found is left out, so the set has to be loaded after the
    // name tables.
    if (const IDS* record = FindStockByAnyCode(fields[1], MarketOf(fields))) {
      lx_indices.insert(STKPTR::FromNameRecord(record));
    }
  }
}

bool IsLxIndexStock(uint8_t market_index, GbkView code) {
  return lx_indices.contains(STKPTR::FromNameRecord(FindStockByAnyCode(code, market_index)));
}

const IDS* FindFastOverlapStock(GbkView variety) {
  const std::vector<Gbk> fields = OverlayFields(variety);
  return fields.size() < kInstrumentFields ? nullptr : FindStockByCode(fields[1], MarketOf(fields));
}

const IDS* FindFastOverlapForStock(STKPTR stock) {
  const IDS* record = GetNameRecord(stock);
  // A code of 040112 leads to variety 0401 and, by default, to instrument 000300 of market code
  // 1000.
  if (!record || record->code.size() < kContractCodeLength) return nullptr;
  return FindFastOverlapStock(record->code.view().Left(kVarietyLength));
}

bool SettlesAtIndexAverage(STKPTR stock, int32_t settlement) {
  // An exchange's own settlement price lies on this grid.
  constexpr int kGrid = 100;
  // A settlement of 345678 leaves 78 on the grid and goes on to the market and overlay tests;
  // 345600 and zero stop at the first.
  return ValueOrZero(settlement) % kGrid != 0 &&
         setting::kFinancialFuturesMarkets.Lists(GetMarketCode(stock.market)) &&
         FindFastOverlapForStock(stock);
}

std::vector<uint16_t> GetFastOverlapSetting(GbkView variety) {
  const std::vector<Gbk> fields = OverlayFields(variety);
  std::vector<uint16_t> numbers;
  // The default for 0401 yields 0, 21004 and 2300. A setting with no more than the two instrument
  // fields yields an empty list.
  for (size_t i = kInstrumentFields; i < fields.size(); ++i) {
    numbers.push_back(static_cast<uint16_t>(fields[i].view().ToInt()));
  }
  return numbers;
}

}  // namespace vexa
