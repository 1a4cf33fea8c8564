// An order in plain values: it is settled before any question, and sent as it is.
#pragma once

#include <optional>
#include <vector>

#include "platform/os/prompt.h"
#include "tradesession/orders/order_price.h"
#include "tradesession/stops/stop_files.h"

namespace vexa {

struct OrderTicket {
  ContractCode instrument_id;
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  OrderPrice price;
  int volume = 0;
  // For the lots that it opens.
  OrderStops stops = {};
  // It is of a quick action, or in the place of such an order.
  bool is_quick = false;
  // The user has only chosen to buy or to sell, and not to close.
  bool is_auto = false;
};

// What the trade window's own entry holds when one of its buttons is pressed.
struct ManualTicket {
  QString instrument_id;
  TradeDirection direction = TradeDirection::kBuy;
  OffsetFlag offset = OffsetFlag::kOpen;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
  bool at_market = false;
  // A number, or the name of the opposite, queue, last or a limit price.
  QString price_text;
  int volume = 0;
  // As that of an OrderTicket.
  bool is_auto = false;
};

struct OrderLeg {
  bool operator==(const OrderLeg&) const = default;

  OffsetFlag offset = OffsetFlag::kOpen;
  int volume = 0;
};

// When all that a close was for has gone under its question.
inline constexpr char kLotsAreClosedText[] = "要平的持仓已平，委托没有发出。  ";

// What becomes of the lots beyond those that can be closed.
enum class ExcessLots { kOpen, kDrop };

// The close and then the open, without empty legs.
std::vector<OrderLeg> SplitOrder(int volume, int closable, ExcessLots excess = ExcessLots::kOpen);

enum class OrderError {
  kLocked = -1,
  kNone = 0,
  kNotLoggedIn = 1,
  kNotTradable = 2,
  kNoSuchOrder = 6,
  kGivenUp = 7,
  kHasEnded = 8,
  kOffTick = 101,
  kAboveLimit = 102,
  kBelowLimit = 103,
  kPriceNotPositive = 104,
  kNoVolume = 201,
  kNotClosable = 202,
};

// Nothing for those that need no box.
std::optional<Prompt> OrderErrorPrompt(OrderError error);

}  // namespace vexa
