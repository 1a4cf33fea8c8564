// Finds the records of an instrument without a walk over all of them, as every quote must.
#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "marketdata/market/stk_ptr.h"

namespace vexa {

// A handle as a key, whatever its type.
constexpr STKPTR Untyped(STKPTR stock) { return {stock.market, kNoStockType, stock.index}; }

class StockIndex {
 public:
  // Of records that have a `stock`.
  template <typename Records>
  void Rebuild(const Records& records) {
    places_.clear();
    for (size_t place = 0; place < records.size(); ++place) {
      const STKPTR stock = records[place].stock;
      if (stock.market != kNoMarket) places_[Untyped(stock)].push_back(place);
    }
  }

  // Ascending.
  std::span<const size_t> PlacesOf(STKPTR stock) const {
    const auto found = places_.find(Untyped(stock));
    return found != places_.end() ? found->second : std::span<const size_t>();
  }

 private:
  std::unordered_map<STKPTR, std::vector<size_t>> places_;
};

}  // namespace vexa
