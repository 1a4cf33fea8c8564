#include "views/panes/back_history.h"

#include <algorithm>

#include "marketdata/market/lookups.h"
#include "marketdata/market/market_data.h"
#include "marketdata/market/market_table.h"
#include "marketdata/market/shown_facts.h"

namespace vexa {
namespace {

constexpr size_t kCapacity = 20;
constexpr size_t kDroppedWhenFull = 5;

}  // namespace

bool IsOnlyWatched(STKPTR stock) {
  const TMarketData* market = FindMarketByIndex(stock.market);
  if (!market) return false;
  return IsIndex(stock) || !(IsFuturesKind(market->kind()) || market->IsOptionType(stock.type));
}

bool IsLook(const VIEW_ATTR_15& attr) {
  return FollowsStockList(attr.type) && IsOnlyWatched(attr.stock) && !attr.stock_list.items;
}

bool IsSameKind(const VIEW_ATTR_15& one, const VIEW_ATTR_15& other) {
  return one.type == other.type && one.InTickMode() == other.InTickMode() &&
         IsLook(one) == IsLook(other);
}

const VIEW_ATTR_15* BackHistory::NewestOfType(ViewType type) const {
  const auto found =
      std::ranges::find(records_.rbegin(), records_.rend(), type, &VIEW_ATTR_15::type);
  return found == records_.rend() ? nullptr : &*found;
}

VIEW_ATTR_15* BackHistory::CoveredBy(const VIEW_ATTR_15& shown) {
  if (!IsLook(shown)) return nullptr;
  const auto earlier = std::find_if_not(records_.rbegin(), records_.rend(), &IsLook);
  return earlier == records_.rend() ? nullptr : &*earlier;
}

void BackHistory::Remember(const VIEW_ATTR_15& attr) {
  if (attr.type == ViewType::kEmpty) return;
  const auto end = records_.rend() - (IsQuoteList(attr.type) && !records_.empty() ? 1 : 0);
  const auto alike = std::find_if(records_.rbegin(), end, [&attr](const VIEW_ATTR_15& record) {
    return IsSameKind(record, attr);
  });
  if (alike != end) records_.erase(std::next(alike).base());
  if (records_.size() >= kCapacity) {
    records_.erase(records_.begin(), records_.begin() + kDroppedWhenFull);
  }
  records_.push_back(attr);
}

void BackHistory::TrimEnd(size_t count) {
  records_.erase(records_.end() - std::min(count, records_.size()), records_.end());
}

void BackHistory::TrimAfterGoingBack() {
  if (records_.size() > 1 || !IsQuoteList(records_.front().type)) records_.pop_back();
}

}  // namespace vexa
