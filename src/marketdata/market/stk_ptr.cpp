/*
 * Makes handles from table positions or name records, and tests and prints them.
 */
#include "marketdata/market/stk_ptr.h"

#include <ostream>

#include "marketdata/market/lookups.h"

namespace vexa {

STKPTR STKPTR::FromIndex(uint8_t market, uint16_t index) {
  STKPTR stock{market, kNoStockType, index};
  // The type is still unset here, so the record is found by market and index.
  if (const IDS* record = GetNameRecord(stock)) stock.type = record->type;
  return stock;
}

STKPTR STKPTR::FromNameRecord(const IDS* record) {
  return record ? STKPTR{record->market, record->type, record->index} : STKPTR{};
}

bool STKPTR::IsValid() const { return GetNameRecord(*this) != nullptr; }

// The unary plus prints the one-byte fields as numbers, not as characters.
void PrintTo(STKPTR stock, std::ostream* out) {
  *out << "{market " << +stock.market << ", type " << +stock.type << ", #" << stock.index << '}';
}

}  // namespace vexa
