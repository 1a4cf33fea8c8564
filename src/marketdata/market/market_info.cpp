#include "marketdata/market/market_info.h"

#include "platform/os/files/file.h"

namespace vexa {
namespace {

constexpr const char* kKindNames[] = {"国内股票", "国内期货", "外汇",
                                      "全球指数", "国外期货", "现货电子交易",
                                      "香港股票", "板块指数", "债券"};

bool HasUnsafeFileNames(const MarketInfo& market) {
  return !IsPlainName(market.folder) ||
         (!market.extension.empty() && !IsPlainName(market.extension));
}

void ConvertToMinutes(StockTypeInfo& type) {
  type.session_count = std::min<uint8_t>(type.session_count, kMaxSessions);
  for (int i = 0; i < type.session_count; ++i) {
    type.opens[i] = HhmmToMinutes(type.opens[i]);
    type.closes[i] = HhmmToMinutes(type.closes[i]);
  }
}

void ConvertToMinutes(MarketInfo& market) {
  market.type_count = market.TypeCount();
  market.open = HhmmToMinutes(market.open);
  market.close = HhmmToMinutes(market.close);
  for (StockTypeInfo& type : market.UsedTypes()) ConvertToMinutes(type);
}

}  // namespace

QString MarketKindName(MarketKind kind) {
  const auto position = static_cast<size_t>(kind);
  return position < std::size(kKindNames) ? kKindNames[position] : "";
}

Bytes EncodeMarketList(MarketListStamp stamp, std::span<const MarketInfo> markets) {
  markets = markets.first(std::min(markets.size(), kMarketListSlots));
  Bytes content;
  AppendRecord(content, MarketListHead{stamp, static_cast<uint16_t>(markets.size())});
  Append(content, ByteView::OfAll(markets));
  content.resize(sizeof(MarketListHead) + kMarketListSlots * sizeof(MarketInfo));
  return content;
}

std::optional<std::vector<MarketInfo>> LoadMarketInfoFile() {
  const Bytes content = ReadWholeFile(kMarketListFile).value_or(Bytes());
  ByteView file(content);
  const auto head = file.Read<MarketListHead>();
  if (!head) return std::nullopt;
  auto markets = file.ReadUpTo<MarketInfo>(std::min<size_t>(head->count, kMaxMarkets));
  std::erase_if(markets, HasUnsafeFileNames);
  for (MarketInfo& market : markets) ConvertToMinutes(market);
  return markets;
}

}  // namespace vexa
