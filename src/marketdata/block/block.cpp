/*
 * Searches a block's list of instruments and fills it up to its limit, passing each new item the
 * position it takes.
 */
#include "marketdata/block/block.h"

#include <algorithm>

namespace vexa {

bool BLOCK::Contains(STKPTR stock) const {
  return std::ranges::any_of(
      items, [stock](const BLKSTKPTR& item) { return item.ToStkPtr().SameInstrument(stock); });
}

bool BLOCK::Append(STKPTR stock) {
  if (IsFull()) return false;
  // The limit of 32768 items keeps this position within 16 bits.
  items.push_back(BLKSTKPTR::FromStkPtr(stock, static_cast<uint16_t>(items.size())));
  return true;
}

void BLOCK::SetItems(std::span<const STKPTR> stocks) {
  items.clear();
  for (const STKPTR stock : stocks) Append(stock);
}

}  // namespace vexa
