// An order that waits, in the terminal or at the broker, until its condition is met.
#pragma once

#include "tradesession/orders/order_script.h"
#include "tradesession/stops/trigger_prices.h"

namespace vexa {

enum class ConditionKind : int8_t {
  kPreset = -1,  // Fired by hand only.
  kRising = 0,
  kFalling = 1,
  kAtOpening = 2,  // Nothing fires it but the hand.
  kAtTime = 3,
  kServerRising = 4,
  kServerFalling = 5,
  kServerOther = 6,
};

enum class ConditionState : uint16_t {
  kArmed = 0,
  kPaused = 1,
  kFiredByHand = 2,
  kFired = 4,
  kExpired = 8,
  kCancelled = 16,
};

// The terminal and the broker number theirs apart.
struct ConditionKey {
  bool operator==(const ConditionKey&) const = default;

  int number = 0;
  bool on_server = false;
};

// Also the record of condordr.dat.
struct ConditionOrder {
  bool IsOnServer() const {
    return kind >= ConditionKind::kServerRising && kind <= ConditionKind::kServerOther;
  }
  bool IsFinished() const { return state > ConditionState::kPaused; }
  bool WatchesPrice() const {
    return kind == ConditionKind::kRising || kind == ConditionKind::kFalling;
  }
  // As the terminal's own that waits for its condition.
  bool IsArmedHere() const {
    return kind >= ConditionKind::kRising && kind <= ConditionKind::kAtTime &&
           state == ConditionState::kArmed;
  }
  // Once its condition is met.
  bool FiresByItself() const {
    return state == ConditionState::kArmed && (WatchesPrice() || kind == ConditionKind::kAtTime);
  }
  ConditionKey key() const { return {number, IsOnServer()}; }

  // For kAtTime it takes the place of the trigger price. Its date means nothing.
  CTime32 TriggerTime() const;
  void SetTriggerTime(CTime32 time);

  ExchangeId exchange_id;  // Empty for a local one.
  ContractCode instrument_id;
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  PriceSource price_source = PriceSource::kLast;
  // How many prices in a row must meet the condition, from 1 to 6.
  uint8_t confirmations = 0;
  ConditionKind kind = ConditionKind::kRising;
  TaskPriceKind price_mode = TaskPriceKind::kOppositeBySetting;
  // Not 0: what the time-out cancels is placed again.
  uint8_t reorder = 0;
  ConditionState state = ConditionState::kArmed;
  uint16_t spare = 0;
  int32_t number = 0;
  int32_t volume = 0;
  // In ticks, towards the other side.
  int32_t price_adjustment = 0;
  // In seconds; none unless it is above 0.
  int32_t time_out = 0;
  // The last trading day on which it holds, YYYYMMDD; 0 for ever.
  int32_t valid_until = 0;
  double trigger_price = 0;
  double order_price = 0;
  // For the lots that it opens.
  double stop_loss = 0;
  double take_profit = 0;
  double trailing_distance = 0;
  CTime32 created{};
  CTime32 fired_at{};
  FixedGbk<21> server_order_id;
  uint8_t padding[3] = {};
  FixedGbk<64> server_message;
  // Looked up anew at every load.
  STKPTR stock;
  // When its time came round last without an order, and the user was told.
  CTime32 missed_at{};
};
static_assert(sizeof(ConditionOrder) == 216 && offsetof(ConditionOrder, trigger_price) == 72);

// Without its stock.
ConditionOrder ConvertServerConditionOrder(const ServerConditionOrder& posted);
OrderScript TaskOfCondition(const ConditionOrder& order, const CContractInfo& contract);

// The local ones, after the magic "VXCO04".
Bytes EncodeConditionFile(std::span<const ConditionOrder> orders);
// Whether it is a whole file of the version that we know.
bool IsConditionFile(ByteView content);
// Marks those whose day has passed, and leaves out those that finished over 30 days ago.
std::vector<ConditionOrder> DecodeConditionFile(ByteView content, int32_t trading_day);

// The local ones, newest first.
void LogConditionOrders(const TradeLog& log, std::span<const ConditionOrder> orders);
// Up to the creation time. The log's list has the state as its 14th field, a firing the number.
Gbk ConditionLogFields(const ConditionOrder& order, int fourteenth);

}  // namespace vexa
