// What the actions on rows of the order and position lists come to. Nothing here sends anything.
#pragma once

#include "tradesession/book/trade_book.h"
#include "tradesession/orders/order_script.h"

namespace vexa {

// They order at any price, or but for kCloseAll as far beyond the opposite price as the settings
// say. A lock opens what the other side lacks.
enum class QuickAction { kClose, kReverse, kLock, kCloseAll };
constexpr bool OnlyCloses(QuickAction action) {
  return action == QuickAction::kClose || action == QuickAction::kCloseAll;
}

struct QuickTasks {
  QuickAction action = QuickAction::kClose;
  std::vector<OrderScript> scripts;
  // Also those where orders hold all of the lots.
  std::set<ContractCode> contracts;
  // Those that working close orders keep from being closed, or that are locked already.
  int frozen_lots = 0;
  // Some of those have left, and the broker has not answered them all.
  bool awaits_answer = false;
  // Whether lots of a chosen order had been closed already.
  bool met_closed_lots = false;
};

// Finished, with lots that it has opened.
bool IsFilledOpeningOrder(const CVexaOrderField& order);

// Positions that are gone, and orders that are no filled opening ones, get no task. An order's
// tasks are for the lots that it opened, as far as they are still held. `most` limits openings.
QuickTasks TasksForPositions(const TradeBook& book, std::span<const PositionKey> positions,
                             QuickAction action, const TradeSettings& settings,
                             const LotCounts& most = {});
QuickTasks TasksForOrders(const TradeBook& book, std::span<const int> order_numbers,
                          QuickAction action, const TradeSettings& settings);

enum class OrderDoubleClick { kLacksNumber, kPreparesClose, kCancels, kCannotCancel };
OrderDoubleClick DoubleClickOn(const CVexaOrderField& order, const TradeSettings& settings);

// What a double click puts into the order entry. The user still has to send it.
struct ClosingOrder {
  static ClosingOrder Of(const InvestorPosition_Lite& position);
  static ClosingOrder Of(const CVexaOrderField& opening, const TradeBook& book);

  TradeDirection direction() const { return ClosingDirection(position.direction); }

  PositionKey position;
  // What the lots were opened at, or ordered at.
  double reference_price = 0;
  // No more than can be closed, so that of an order may be 0.
  int volume = 0;
  // The opening order that was clicked; nothing for a position.
  std::optional<int> order_number;
};

}  // namespace vexa
