#include "tradesession/orders/list_actions.h"

namespace vexa {
namespace {

void AddQuickTasks(std::vector<OrderScript>& scripts, const PositionKey& position, int lots,
                   QuickAction action, const TradeSettings& settings, const LotCounts& most = {}) {
  const bool is_adjusted = settings.price_offset != 0 && action != QuickAction::kCloseAll;
  const auto limit = most.find(position);
  const int opened = limit == most.end() ? lots : std::min(lots, limit->second);
  const auto add = [&](OffsetFlag offset, const char* description, int reopens = 0) {
    const int volume = IsClosing(offset) ? lots : opened;
    if (volume < 1) return;
    const TradeDirection direction = ClosingDirection(position.direction);
    scripts.push_back(
        {.instrument_id = position.instrument_id,
         .direction = direction,
         .offset = offset,
         .hedge = position.hedge,
         .volume = volume,
         .description = DescribePositionTask(position, description),
         .price_kind = is_adjusted ? TaskPriceKind::kOppositeBySetting : AnyPriceKind(direction),
         .reopens = reopens});
  };
  switch (action) {
    case QuickAction::kClose:
      return add(OffsetFlag::kClose, "快捷平仓");
    case QuickAction::kCloseAll:
      return add(OffsetFlag::kClose, "执行全部平仓");
    case QuickAction::kLock:
      return add(OffsetFlag::kOpen, "快捷锁仓");
    case QuickAction::kReverse:
      return add(OffsetFlag::kClose, "快捷反手（平仓）", opened);
  }
}

int LotsFor(QuickAction action, const TradeBook& book, const InvestorPosition_Lite& position) {
  if (action != QuickAction::kLock) return position.ClosableVolume();
  const PositionDirection other_side = SideOpenedBy(ClosingDirection(position.direction));
  const auto* other = book.FindPosition({position.instrument_id, other_side, position.hedge});
  return std::max(position.volume - (other ? other->volume : 0), 0);
}

bool HasKnownSide(const PositionKey& position) {
  return position.direction == PositionDirection::kLong ||
         position.direction == PositionDirection::kShort;
}

}  // namespace

bool IsFilledOpeningOrder(const CVexaOrderField& order) {
  return order.offset == OffsetFlag::kOpen &&
         (order.status == OrderStatus::kAllTraded ||
          (order.status == OrderStatus::kCancelled && order.traded_volume > 0));
}

QuickTasks TasksForPositions(const TradeBook& book, std::span<const PositionKey> positions,
                             QuickAction action, const TradeSettings& settings,
                             const LotCounts& most) {
  QuickTasks tasks{.action = action};
  for (const PositionKey& key : positions) {
    const InvestorPosition_Lite* position = book.FindPosition(key);
    if (!position || !HasKnownSide(*position)) continue;
    const int lots = LotsFor(action, book, *position);
    AddQuickTasks(tasks.scripts, *position, lots, action, settings, most);
    tasks.contracts.insert(key.instrument_id);
    tasks.frozen_lots = AddLots(tasks.frozen_lots, position->volume - lots);
    tasks.awaits_answer |= position->closing_volume > 0;
  }
  return tasks;
}

QuickTasks TasksForOrders(const TradeBook& book, std::span<const int> order_numbers,
                          QuickAction action, const TradeSettings& settings) {
  QuickTasks tasks{.action = action};
  // Several orders may have opened the same position.
  struct Left {
    int held;
    int free;
  };
  std::map<PositionKey, Left> lots_left;
  for (const int number : order_numbers) {
    const CVexaOrderField* order = book.FindOrder(number);
    if (!order || !IsFilledOpeningOrder(*order)) continue;
    const PositionKey key = PositionKey::AffectedBy(*order);
    const InvestorPosition_Lite* position = book.FindPosition(key);
    const int held = position ? position->volume : 0;
    const int free = position ? LotsFor(action, book, *position) : 0;
    Left& left = lots_left.try_emplace(key, Left{held, free}).first->second;
    const int opened = std::min(order->traded_volume, left.held);
    const int lots = std::min(opened, left.free);
    left.held -= opened;
    left.free -= lots;
    AddQuickTasks(tasks.scripts, key, lots, action, settings);
    tasks.contracts.insert(key.instrument_id);
    tasks.frozen_lots = AddLots(tasks.frozen_lots, opened - lots);
    tasks.awaits_answer |= position && position->closing_volume > 0;
    tasks.met_closed_lots |= held < order->traded_volume;
  }
  return tasks;
}

OrderDoubleClick DoubleClickOn(const CVexaOrderField& order, const TradeSettings& settings) {
  if (order.order_sys_id.empty() && order.order_number == 0) return OrderDoubleClick::kLacksNumber;
  if (settings.click_order_to_close && IsFilledOpeningOrder(order)) {
    return OrderDoubleClick::kPreparesClose;
  }
  return IsOrderWorking(order) ? OrderDoubleClick::kCancels : OrderDoubleClick::kCannotCancel;
}

ClosingOrder ClosingOrder::Of(const InvestorPosition_Lite& position) {
  return {position.key(), position.open_price, position.ClosableVolume(), std::nullopt};
}

ClosingOrder ClosingOrder::Of(const CVexaOrderField& opening, const TradeBook& book) {
  const PositionKey key = PositionKey::AffectedBy(opening);
  const InvestorPosition_Lite* position = book.FindPosition(key);
  const int closable = position ? position->ClosableVolume() : 0;
  return {key, opening.limit_price, std::min(closable, opening.traded_volume),
          opening.order_number};
}

}  // namespace vexa
