// What names a position, and how its side relates to the directions of orders.
#pragma once

#include <map>

#include "tradesession/context/contract_code.h"
#include "tradesession/context/trade_numbers.h"

namespace vexa {

constexpr TradeDirection OpeningDirection(PositionDirection side) {
  return side == PositionDirection::kLong ? TradeDirection::kBuy : TradeDirection::kSell;
}
constexpr TradeDirection ClosingDirection(PositionDirection side) {
  return side == PositionDirection::kLong ? TradeDirection::kSell : TradeDirection::kBuy;
}
// The inverse of OpeningDirection; the closing pair below mirrors it, so a sell opens a short
// position or closes a long one.
constexpr PositionDirection SideOpenedBy(TradeDirection direction) {
  return direction == TradeDirection::kBuy ? PositionDirection::kLong : PositionDirection::kShort;
}
constexpr PositionDirection SideClosedBy(TradeDirection direction) {
  return direction == TradeDirection::kBuy ? PositionDirection::kShort : PositionDirection::kLong;
}

// +1 where a higher price is a gain for the position, or makes the order more eager.
constexpr int SignOf(PositionDirection side) { return side == PositionDirection::kLong ? 1 : -1; }
// A buy opens a long position and so gives +1, a sell -1.
constexpr int SignOf(TradeDirection direction) { return SignOf(SideOpenedBy(direction)); }

constexpr bool IsClosing(OffsetFlag offset) {
  return offset == OffsetFlag::kClose || offset == OffsetFlag::kCloseToday;
}

struct PositionKey {
  // The position that an order or a fill opens or closes.
  template <typename Record>
  static PositionKey AffectedBy(const Record& record) {
    // Every offset other than kOpen counts as closing: a sell with kCloseToday affects the long
    // position, a sell with kOpen the short one.
    const bool opens = record.offset == OffsetFlag::kOpen;
    return {record.instrument_id, (opens ? SideOpenedBy : SideClosedBy)(record.direction),
            record.hedge};
  }

  // Codes that differ only in case sort side by side but stay different keys. Direction and hedge
  // flag decide only between equal codes.
  std::weak_ordering operator<=>(const PositionKey& other) const {
    const auto order = CompareContractCodes(instrument_id, other.instrument_id);
    return std::is_neq(order)
               ? order
               : std::pair(direction, hedge) <=> std::pair(other.direction, other.hedge);
  }
  // Agrees with the ordering above, which maps rely on: both end in the exact code.
  bool operator==(const PositionKey& other) const {
    return direction == other.direction && hedge == other.hedge &&
           SameContract(instrument_id, other.instrument_id);
  }

  ContractCode instrument_id;
  PositionDirection direction = PositionDirection::kLong;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
};

using LotCounts = std::map<PositionKey, int>;

// A key not yet in the map starts at 0. The sum stays between 0 and the largest int, so -5 added
// to 3 leaves 0, and the entry remains.
inline void AddLots(LotCounts& counts, const PositionKey& key, int lots) {
  int& count = counts[key];
  count = AddLots(count, lots);
}

}  // namespace vexa
