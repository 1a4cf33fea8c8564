#include "net/info/replies/market_list.h"

#include "marketdata/history/files/stale_history.h"
#include "marketdata/market/market_table.h"
#include "net/clock/market_time.h"
#include "net/info/local_files.h"
#include "net/wire/server_time.h"

namespace vexa {
namespace {

constexpr GbkView kDataFileExtension = "vx";

std::optional<MarketInfo> ReadMarket(ByteView& data) {
  const auto head = data.Take(kMarketListEntrySize);
  if (!head) return std::nullopt;
  MarketInfo market{};
  std::memcpy(static_cast<void*>(&market), head->data(), offsetof(MarketInfo, types));
  market.extension = kDataFileExtension;

  auto entries = data.Take(market.type_count * kMarketListEntrySize);
  if (!entries) return std::nullopt;
  for (StockTypeInfo& type : market.UsedTypes()) {
    type = *entries->TakeUpTo(kMarketListEntrySize).Read<StockTypeInfo>();
    type.elapsed_minutes = 0;
    type.total_minutes = 0;
  }
  return market;
}

bool NamesAreStale(const TMarketData& market, const MarketStateRecord& state) {
  const auto local = ReadFileStart<ReplyHeadNameTable>(market.FilePath(MarketFile::kNameHead))
                         .value_or(ReplyHeadNameTable());
  return local.stamp != state.name_stamp || local.total != state.stock_count;
}

}  // namespace

MarketListStamp HeldMarketList() {
  return ReadFileStart<MarketListStamp>(kMarketListFile).value_or(MarketListStamp());
}

std::optional<Bytes> BuildMarketListImage(MarketListStamp stamp, size_t count, ByteView data) {
  std::vector<MarketInfo> markets;
  for (size_t i = 0; i < count; ++i) {
    const auto market = ReadMarket(data);
    if (!market) return std::nullopt;
    if (IsPlainName(market->folder)) markets.push_back(*market);
  }
  if (markets.empty()) return std::nullopt;
  return EncodeMarketList(stamp, markets);
}

MarketListUpdate SaveMarketList(ByteView reply) {
  using enum MarketListUpdate;
  const auto head = reply.Read<MarketListHead>();
  if (!head || head->count == 0) return kCurrent;
  const size_t count = std::min<size_t>(head->count, kMarketListSlots);
  const auto image = BuildMarketListImage(head->stamp, count, reply);
  if (!image) return kNotReceived;
  return SaveFile(kMarketListFile, *image) ? kSaved : kNotSaved;
}

void ApplyMarketStates(std::span<const MarketStateRecord> states) {
  for (const MarketStateRecord& state : states) {
    TMarketData* market = FindMarketByCode(state.market_code);
    if (!market) continue;
    market->SetNeedNameDownload(NamesAreStale(*market, state));
    const auto time = ReadServerTime(state.date, state.time);
    if (!time) continue;
    market->set_status(MarketStatus{state.status});
    market->SetServerTime(*time);
    market->ComputeTradingDay();
    DeleteDaysAhead(*market);
  }
}

void CatchUpMarkets(std::span<const MarketStateRecord> states) {
  for (const MarketStateRecord& state : states) {
    TMarketData* market = FindMarketByCode(state.market_code);
    const auto time = ReadServerTime(state.date, state.time);
    if (market && time) {
      const MarketStatus status{state.status};
      if (status != market->status()) ChangeMarketStatus(*market, status);
      MoveMarketClock(*market, *time);
      DeleteDaysAhead(*market);
    }
    if (market) market->SetNeedNameDownload(NamesAreStale(*market, state));
  }
}

}  // namespace vexa
