/*
 * Sorts type codes into families and converts between minutes of the day and positions in the
 * trading day. The conversions walk the sessions in order, so these must be sorted and must not
 * overlap. Breaks are split at their midpoint by one shared helper, so that MinuteToIndex and
 * SessionAt agree on them.
 */
#include "marketdata/market/stock_type.h"

#include <algorithm>

namespace vexa {
namespace {

using enum StockKind;

// The codes from kFuture up to this one are derivatives.
constexpr StockKind kLastDerivative{199};

// The count is capped because a larger one would lead the loops past the ends of opens and closes.
int SessionCount(const StockTypeInfo& type) {
  return std::min<int>(type.session_count, kMaxSessions);
}

uint16_t SessionLength(const StockTypeInfo& type, int session) {
  return type.closes[session] - type.opens[session];
}

// With a break from 690 to 780 the midpoint is 735: minute 734 is early, 735 is not. Minutes
// within the session or before it pass the test as well. There is no break after the last session.
bool IsEarlyInBreakAfter(const StockTypeInfo& type, int session, uint16_t minute) {
  return session + 1 < SessionCount(type) &&
         minute < (type.closes[session] + type.opens[session + 1]) / 2;
}

// Until total_minutes is set it is 0, and the inner max then keeps the limit at 0 instead of -1.
uint16_t ClampToDay(const StockTypeInfo& type, uint16_t index) {
  return std::min<int>(index, std::max(type.total_minutes - 1, 0));
}

}  // namespace

bool IsIndexKind(StockKind kind) {
  return kind == kStockIndex || kind == kGlobalIndex || kind == kFutureIndex;
}

bool IsOptionKind(StockKind kind) {
  return kind == kFutureOption || kind == kStockOption || kind == kIndexOption;
}

bool IsBondKind(StockKind kind) { return kind == kBondFuture || kind == kBond; }

bool HasBondValues(StockKind kind) {
  return IsBondKind(kind) || kind == kOtherBond || kind == kBondYield;
}

bool IsVolumeTickKind(StockKind kind) {
  return kind == kStockIndex || kind == kForeignSpot || kind == kForeignFuture || kind == kRate ||
         kind == kCurrency;
}

bool UsesSettlementRef(StockKind kind) {
  // The range takes in codes without a name here, too.
  return (kind >= kFuture && kind <= kLastDerivative && kind != kForeignSpot) ||
         kind == kSpotContract;
}

uint16_t StockTypeInfo::SumSessionMinutes() const {
  uint16_t sum = 0;
  for (int i = 0; i < SessionCount(*this); ++i) sum += SessionLength(*this, i);
  return sum;
}

// With sessions 570-690 and 780-900 and 240 minutes in total, minute 600 gives 30, 700 gives 119
// and 750 gives 120.
uint16_t StockTypeInfo::MinuteToIndex(uint16_t minute) const {
  uint16_t passed = 0;
  for (int i = 0; i < SessionCount(*this) && opens[i] < minute; ++i) {
    if (minute < closes[i]) return ClampToDay(*this, passed + minute - opens[i]);
    passed += SessionLength(*this, i);
    if (IsEarlyInBreakAfter(*this, i, minute)) return ClampToDay(*this, passed - 1);
  }
  return ClampToDay(*this, passed);
}

uint16_t StockTypeInfo::IndexToMinute(uint16_t index) const {
  const int sessions = SessionCount(*this);
  uint16_t left = ClampToDay(*this, index);
  for (int i = 0; i < sessions; ++i) {
    if (left < SessionLength(*this, i)) return opens[i] + left;
    left -= SessionLength(*this, i);
  }
  // Reached when total_minutes exceeds the sum of the sessions; the last trading minute stands in.
  return sessions > 0 ? closes[sessions - 1] - 1 : 0;
}

bool StockTypeInfo::IsTradingAt(uint16_t minute) const {
  for (int i = 0; i < SessionCount(*this); ++i) {
    if (opens[i] <= minute && minute < closes[i]) return true;
  }
  return false;
}

int StockTypeInfo::SessionAt(uint16_t minute) const {
  int session = 0;
  while (session + 1 < SessionCount(*this) && !IsEarlyInBreakAfter(*this, session, minute)) {
    ++session;
  }
  return session;
}

}  // namespace vexa
