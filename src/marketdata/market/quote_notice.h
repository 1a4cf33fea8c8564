// What the real-time link tells the main frame, all as Msg::kQuote.
#pragma once

#include <cstdint>

#include <QFlags>

#include "marketdata/market/stk_ptr.h"
#include "platform/os/msg.h"

namespace vexa {

enum class MarketStatus : uint8_t;

// A volume that was 0 before does not count as changed.
enum class QuoteChange : uint32_t {
  kLast = 0x1,
  kLastVolume = 0x2,
  kBidPrice = 0x8,
  kAskPrice = 0x10,
  kBidVolume = 0x20,
  kAskVolume = 0x40,
  kVolume = 0x80,
  // RecentTrades has been shifted. One of the next two may tell who took the initiative.
  kNewTrade = 0x100,
  kBuyerInitiated = 0x200,
  kSellerInitiated = 0x400,
  kSettlement = 0x800,
  // Of the second level or a deeper one.
  kDeepBidPrice = 0x1000,
  kDeepAskPrice = 0x2000,
  kDeepBidVolume = 0x4000,
  kDeepAskVolume = 0x8000,
  kTaggedValues = 0x10000,
};
Q_DECLARE_FLAGS(QuoteChanges, QuoteChange)
Q_DECLARE_OPERATORS_FOR_FLAGS(QuoteChanges)

// Sent for every update of an instrument's record, even one that changes nothing.
struct QuoteNotice {
  static constexpr Msg kId = Msg::kQuote;
  bool Has(QuoteChange change) const { return changes.testFlag(change); }
  bool operator==(const QuoteNotice&) const = default;

  STKPTR stock;
  QuoteChanges changes;
};

// Sent when the previous day's figures, the open or the limits have arrived.
struct StaticRecordNotice {
  static constexpr Msg kId = Msg::kQuote;
  QuoteNotice notice;  // Its only change is kSettlement.
};

// Sent after the notices of the frames that arrived together.
struct QuoteBatchEnd {
  static constexpr Msg kId = Msg::kQuote;
};

// Posted when a market's server time has moved SystemNow.
struct MarketTimeChanged {
  static constexpr Msg kId = Msg::kQuote;
  int utc_minute_of_day = 0;
};

// Also posted when a new day begins, so the two may be equal.
struct MarketStatusChanged {
  static constexpr Msg kId = Msg::kQuote;
  bool operator==(const MarketStatusChanged&) const = default;

  uint8_t market = 0;
  MarketStatus old_status{};
  MarketStatus new_status{};
};

// Posted when the server demands that the terminal restart at once.
struct RestartDemanded {
  static constexpr Msg kId = Msg::kQuote;
};

}  // namespace vexa
