#include "net/link/session.h"

#include <climits>
#include <mutex>

#include "marketdata/market/market_table.h"

namespace vexa {
namespace {

std::mutex grant_mutex;
LoginGrant current_grant;

template <std::unsigned_integral Mask>
bool HasBitFromTop(Mask mask, int position) {
  return (mask >> (std::numeric_limits<Mask>::digits - 1 - position) & 1) != 0;
}

}  // namespace

void SetLoginGrant(LoginGrant grant) {
  const std::scoped_lock lock(grant_mutex);
  current_grant = std::move(grant);
}

void ClearServiceMasks() {
  const std::scoped_lock lock(grant_mutex);
  current_grant.service_masks.clear();
  current_grant.info_mask = {};
}

uint32_t CurrentSessionId() {
  const std::scoped_lock lock(grant_mutex);
  return current_grant.session_id;
}

uint32_t AccountExpiryDate() {
  const std::scoped_lock lock(grant_mutex);
  return current_grant.expiry_date;
}

bool IsMarketTypeOnline(int market_index, int stock_type_index) {
  const TMarketData* market = FindMarketByIndex(market_index);
  if (!market || stock_type_index < 0 || stock_type_index >= kMaxStockTypes) return false;
  const std::scoped_lock lock(grant_mutex);
  for (const ServiceMask& mask : current_grant.service_masks) {
    if (mask.market_code == market->code())
      return HasBitFromTop(mask.stock_types, stock_type_index);
  }
  return false;
}

bool IsInfoTypeEnabled(int info_type) {
  const std::scoped_lock lock(grant_mutex);
  if (info_type < 1 || info_type > std::ssize(current_grant.info_mask) * CHAR_BIT) return false;
  const int position = info_type - 1;
  return HasBitFromTop(current_grant.info_mask[position / CHAR_BIT], position % CHAR_BIT);
}

}  // namespace vexa
