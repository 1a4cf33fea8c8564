// The handles by which everything names an instrument.
//
// They are positions in the loaded tables, so what outlives a name table keeps the code instead.
#pragma once

#include <bit>
#include <compare>
#include <cstdint>
#include <functional>
#include <iosfwd>

namespace vexa {

struct IDS;

inline constexpr uint8_t kNoMarket = 0xFF;
inline constexpr uint8_t kNoStockType = 0xFF;
inline constexpr uint16_t kNoStock = 0xFFFF;

// Stands for no instrument until it is given one.
struct STKPTR {
  // The type is looked up, and is kNoStockType when there is no such instrument.
  static STKPTR FromIndex(uint8_t market, uint16_t index);
  // No instrument for null.
  static STKPTR FromNameRecord(const IDS* record);
  // Unlike a plain copy, these look the type up afresh.
  static STKPTR CopyConstruct(STKPTR source) { return FromIndex(source.market, source.index); }
  void Assign(STKPTR source) { *this = CopyConstruct(source); }

  // What handles are compared and ordered by. The type is part of it.
  constexpr int32_t Key() const { return std::bit_cast<int32_t>(*this); }
  // Whether the loaded tables hold the instrument.
  bool IsValid() const;
  constexpr bool SameInstrument(STKPTR other) const {
    return market == other.market && index == other.index;
  }

  bool operator==(const STKPTR&) const = default;
  constexpr std::strong_ordering operator<=>(const STKPTR& other) const {
    return Key() <=> other.Key();
  }

  uint8_t market = kNoMarket;
  uint8_t type = kNoStockType;
  uint16_t index = kNoStock;
};
static_assert(sizeof(STKPTR) == 4);

// The element of the subscription sets.
struct STKMS {
  STKMS() = default;
  constexpr STKMS(uint16_t market, uint16_t index) : market(market), index(index) {}
  static constexpr STKMS FromStkPtr(STKPTR stock) { return {stock.market, stock.index}; }
  void AssignStkPtr(STKPTR stock) { *this = FromStkPtr(stock); }
  STKPTR ToStkPtr() const { return STKPTR::FromIndex(static_cast<uint8_t>(market), index); }

  auto operator<=>(const STKMS&) const = default;

  uint16_t market = 0;
  uint16_t index = 0;
};
static_assert(sizeof(STKMS) == 4);

#pragma pack(push, 1)

// An item of a block, and a row of a quote table.
struct BLKSTKPTR {
  static constexpr BLKSTKPTR FromStkPtr(STKPTR stock, uint16_t order = 0) {
    return {stock.market, stock.type, stock.index, order};
  }
  constexpr STKPTR ToStkPtr() const { return {static_cast<uint8_t>(market), type, index}; }
  constexpr bool operator==(STKPTR stock) const {
    return market == stock.market && type == stock.type && index == stock.index;
  }

  uint16_t market = 0;
  uint8_t type = 0;
  uint16_t index = 0;
  // The item's position when its list was built.
  uint16_t order = 0;
  // For quote-table rows only.
  int16_t stamp = 0;
  uint32_t flags = 0;
};
static_assert(sizeof(BLKSTKPTR) == 13);

#pragma pack(pop)

void PrintTo(STKPTR stock, std::ostream* out);

}  // namespace vexa

template <>
struct std::hash<vexa::STKPTR> {
  size_t operator()(vexa::STKPTR stock) const { return hash<int32_t>()(stock.Key()); }
};
