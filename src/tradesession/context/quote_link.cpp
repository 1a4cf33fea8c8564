/*
 * Keeps the time since which the quote link has been down, and judges from it whether quotes count
 * as live.
 */
#include "tradesession/context/quote_link.h"

#include "marketdata/market/live_quotes.h"
#include "platform/os/clock.h"

namespace vexa {

void QuoteLink::Set(bool up) {
  has_been_set_ = true;
  if (up) {
    down_since_.reset();
    sleep_ = {};
  } else if (!down_since_) {
    // Only the first report of a break sets the time and counts; repeated ones do not prolong it.
    down_since_ = TickCount();
    ++break_count_;
  }
}

void QuoteLink::Renew() {
  if (down_since_) down_since_ = TickCount();
  sleep_ = {};
}

bool QuoteLink::IsLost() const {
  constexpr uint32_t kLongestReconnect = 3000;
  return down_since_ && (TickCount() - *down_since_ >= kLongestReconnect || sleep_.HasSlept());
}

bool QuoteLink::IsLive(STKPTR stock) const {
  return !has_been_set_ || (IsQuoteLive(stock) && !IsLost() && !sleep_.HasSlept());
}

}  // namespace vexa
