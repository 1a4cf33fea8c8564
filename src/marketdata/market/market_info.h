// What the server says of a market, and the file in which the list of markets is kept.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "marketdata/market/stock_type.h"
#include "platform/os/bytes.h"

namespace vexa {

// The markets that have rules of their own somewhere. A code is not an index.
namespace market_code {
inline constexpr uint16_t kShse = 1000;
inline constexpr uint16_t kSzse = 1001;
inline constexpr uint16_t kShfe = 2000;
inline constexpr uint16_t kShfeSecond = 2001;
inline constexpr uint16_t kDce = 2100;
inline constexpr uint16_t kDceSecond = 2101;
inline constexpr uint16_t kCzce = 2200;
inline constexpr uint16_t kCzceSecond = 2201;
inline constexpr uint16_t kCffex = 2300;
inline constexpr uint16_t kCffexSecond = 2301;
}  // namespace market_code

enum class MarketKind : uint8_t {
  kDomesticStocks = 0,
  kDomesticFutures = 1,
  kForex = 2,
  kGlobalIndices = 3,
  kForeignFutures = 4,
  kSpot = 5,
  kHongKongStocks = 6,
  kSectorIndices = 7,
  kBonds = 8,
};

// Empty for an unknown kind.
QString MarketKindName(MarketKind kind);

inline constexpr int kMaxStockTypes = 32;
// An index is a byte, and its last value means "no market".
inline constexpr size_t kMaxMarkets = 255;

#pragma pack(push, 1)

// Times are minutes after midnight, counting on past 24:00; files and frames hold them as HHMM.
struct MarketInfo {
  std::span<StockTypeInfo> UsedTypes() { return {types, TypeCount()}; }
  std::span<const StockTypeInfo> UsedTypes() const { return {types, TypeCount()}; }
  size_t TypeCount() const { return std::min<size_t>(type_count, kMaxStockTypes); }

  uint16_t code = 0;
  MarketKind kind{};
  FixedGbk<21> name;
  // Names the market's data folder, and its sections and keys in settings.
  FixedGbk<9> folder;
  // Hours east of UTC.
  int16_t time_zone = 0;
  // The most instruments that the market can have.
  uint16_t capacity = 0;
  uint16_t type_count = 0;
  uint16_t open = 0;
  // Past 24:00 when the trading day begins on the evening before.
  uint16_t close = 0;
  StockTypeInfo types[kMaxStockTypes];
  FixedGbk<4> extension;
};
static_assert(sizeof(MarketInfo) == 1743);

// The server's version of the market list.
struct MarketListStamp {
  bool operator==(const MarketListStamp&) const = default;

  uint32_t first = 0;
  uint32_t second = 0;
};

// The file is this head and kMarketListSlots records, of which the first `count` are in use.
struct MarketListHead {
  MarketListStamp stamp;
  uint16_t count = 0;
};
static_assert(sizeof(MarketListHead) == 10);

#pragma pack(pop)

inline constexpr char kMarketListFile[] = "..\\cfg\\mkinfo.cfg";
inline constexpr size_t kMarketListSlots = 256;

// The content of the file for markets whose times are HHMM.
Bytes EncodeMarketList(MarketListStamp stamp, std::span<const MarketInfo> markets);

// The markets of the file with their times in minutes, less those that are cut short or whose
// folder or extension is no plain name. Nothing when the file is missing or has no whole head.
[[nodiscard]] std::optional<std::vector<MarketInfo>> LoadMarketInfoFile();

}  // namespace vexa
