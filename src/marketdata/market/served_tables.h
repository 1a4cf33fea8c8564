// What a server sends of one market's instruments, and its way into the market.
#pragma once

#include <span>
#include <vector>

#include "marketdata/market/instrument.h"
#include "platform/os/bytes.h"

namespace vexa {

class TMarketData;

#pragma pack(push, 1)

struct ExtendedNameRecord {
  StockCode code;
  StockExtName name;
};
static_assert(sizeof(ExtendedNameRecord) == 42);

struct FinanceEntry {
  uint16_t stock_index = 0;
  FinanceFigures figures;
};
static_assert(sizeof(FinanceEntry) == 34);

#pragma pack(pop)

struct ServedTables {
  // None when the server has nothing newer than we have.
  std::vector<IDS> names;
  std::vector<ExtendedNameRecord> ext_names;
  std::vector<FinanceEntry> finance;
  // How the server names this version of the tables.
  Bytes version;
};

// The stock exchanges' tables are large, and the user may do without their updates.
bool WantsNewNames(const TMarketData& market);
// How many instruments the market can take: its capacity, as long as all markets together allow it.
size_t RoomIn(const TMarketData& market);
// Whether they would change nothing.
bool Holds(const TMarketData& market, const ServedTables& tables);
// Takes and saves them together. What is held of an instrument follows its code. Tables without
// names change nothing.
void AdoptTables(TMarketData& market, const ServedTables& tables);

// Numbers and trims a market's name records.
void TidyNames(std::span<IDS> names, const TMarketData& market);

}  // namespace vexa
