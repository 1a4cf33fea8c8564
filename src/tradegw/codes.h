// The single characters by which orders, fills and positions are described. They are stored, logged
// and sent as they are, and a broker may use more than are named here.
#pragma once

#include <type_traits>

namespace vexa {

enum class TradeDirection : char { kBuy = '0', kSell = '1' };
enum class PositionDirection : char { kLong = '2', kShort = '3' };
enum class OffsetFlag : char { kOpen = '0', kClose = '1', kCloseToday = '3' };
enum class HedgeFlag : char { kSpeculation = '1', kArbitrage = '2', kHedge = '3' };
enum class OrderPriceType : char { kAnyPrice = '1', kLimit = '2' };
enum class ProductClass : char { kFutures = '1', kOptions = '2' };
enum class ContractOptionType : char { kNone = '0', kCall = '1', kPut = '2' };
enum class TimeCondition : char { kGoodForDay = '3', kGoodTillCancelled = '5' };

enum class SubmitStatus : char {
  kInsertSubmitted = '0',
  kCancelSubmitted = '1',
  kModifySubmitted = '2',
  kAccepted = '3',
  kInsertRejected = '4',
  kCancelRejected = '5',
  kModifyRejected = '6',
};

enum class OrderStatus : char {
  kAllTraded = '0',
  kPartTradedQueueing = '1',
  kPartTradedNotQueueing = '2',
  kNoTradeQueueing = '3',
  kNoTradeNotQueueing = '4',
  kCancelled = '5',
  kUnknown = 'a',
  kNotTouched = 'b',
  kTouched = 'c',
};

// When a condition order that the broker holds fires: which price must stand how to the trigger.
enum class TriggerCondition : char {
  kLastAbove = '5',
  kLastAtOrAbove = '6',
  kLastBelow = '7',
  kLastAtOrBelow = '8',
  kAskAbove = '9',
  kAskAtOrAbove = 'A',
  kAskBelow = 'B',
  kAskAtOrBelow = 'C',
  kBidAbove = 'D',
  kBidAtOrAbove = 'E',
  kBidBelow = 'F',
  kBidAtOrBelow = 'H',
};

// The character or number behind a code, for "%c" and "%i".
template <typename Code>
  requires std::is_enum_v<Code>
constexpr auto CodeOf(Code code) {
  return static_cast<std::underlying_type_t<Code>>(code);
}

}  // namespace vexa
