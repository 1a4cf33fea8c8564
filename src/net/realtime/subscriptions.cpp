// How TRealDataClnt tells the server which instruments to stream.
#include "marketdata/codes/virtual_contracts.h"
#include "marketdata/market/live_quotes.h"
#include "net/realtime/realtime_client.h"
#include "net/wire/stock_keys.h"

namespace vexa {
namespace {

// A key without a real contract stands for itself, so callers can pass any key through here.
STKMS RealKeyOf(STKMS key) {
  const std::optional<STKPTR> real = FindRealContract(key.ToStkPtr());
  return real ? STKMS::FromStkPtr(*real) : key;
}

// Virtual keys that share a real contract collapse into one entry, so the result can be smaller
// than the input.
std::set<STKMS> NormalizeSubscriptions(const std::set<STKMS>& keys) {
  if (!HasVirtualContracts()) BuildVirtualContractMaps();
  std::set<STKMS> real_keys;
  // The end hint only saves time while the mapped keys come out ascending; in any other order the
  // set still places them correctly.
  for (const STKMS key : keys) real_keys.insert(real_keys.end(), RealKeyOf(key));
  return real_keys;
}

// Both inputs are sorted sets, which set_difference requires, and the result keeps their order.
std::vector<STKMS> Without(const std::set<STKMS>& keys, const std::set<STKMS>& others) {
  std::vector<STKMS> rest;
  std::ranges::set_difference(keys, others, std::back_inserter(rest));
  return rest;
}

}  // namespace

// Sends only the difference to what is streamed now. With A and B subscribed and B and C wanted,
// an incremental call adds C and then removes A. A full call empties subscribed_ first, so it
// sends a reset, adds B and C, and has nothing to remove.
bool TRealDataClnt::UpdateSubscriptions(const std::set<STKMS>& wanted, bool incremental) {
  std::set<STKMS> real = NormalizeSubscriptions(wanted);
  // Has to run before the clear below, which would lose the record of which quotes are ending.
  for (const STKMS key : Without(subscribed_, real)) EndLiveQuote(key.ToStkPtr());
  if (!incremental) subscribed_.clear();
  // An empty subscribed_ brings a reset even in an incremental call. The first failed send skips
  // the rest.
  if ((subscribed_.empty() && !SendResetSubscriptions()) ||
      !SendAddSubscriptions(Without(real, subscribed_)) ||
      !SendRemoveSubscriptions(Without(subscribed_, real))) {
    OnClose();
    return false;
  }
  // Recorded only once every packet has gone out, so the next difference starts from what was
  // really sent.
  subscribed_ = std::move(real);
  return true;
}

// Subscriptions are held under real keys, so a virtual contract has to be mapped before the
// lookup.
bool TRealDataClnt::Streams(STKPTR stock) const {
  return subscribed_.contains(RealKeyOf(STKMS::FromStkPtr(stock)));
}

bool TRealDataClnt::SendResetSubscriptions() {
  return SendSubscriptionPacket(SubscriptionOp::kReset, {});
}

bool TRealDataClnt::SendAddSubscriptions(std::span<const STKMS> keys) {
  return SendInBatches(SubscriptionOp::kAdd, keys);
}

bool TRealDataClnt::SendRemoveSubscriptions(std::span<const STKMS> keys) {
  return SendInBatches(SubscriptionOp::kRemove, keys);
}

// 300 keys go out as packets of 128, 128 and 44. An empty list sends nothing and counts as
// success.
bool TRealDataClnt::SendInBatches(SubscriptionOp operation, std::span<const STKMS> keys) {
  while (!keys.empty()) {
    const auto batch = keys.first(std::min(keys.size(), RtSubscriptionHead::kMaxCount));
    if (!SendSubscriptionPacket(operation, batch)) return false;
    keys = keys.subspan(batch.size());
  }
  return true;
}

// Keys without a known instrument are dropped, so the count comes from the stocks found and not
// from the batch. It can be zero, as it is for a reset.
bool TRealDataClnt::SendSubscriptionPacket(SubscriptionOp operation, std::span<const STKMS> batch) {
  std::vector<STK_INFO> stocks;
  for (const STKMS key : batch) {
    if (const std::optional<STK_INFO> stock = GetWireStockKey(key)) stocks.push_back(*stock);
  }
  Bytes body;
  AppendRecord(body, RtSubscriptionHead{operation, static_cast<uint16_t>(stocks.size())});
  Append(body, ByteView::OfAll(stocks));
  return SendFrame(BuildFrame({.type = FrameType::kSubscription}, body));
}

}  // namespace vexa
