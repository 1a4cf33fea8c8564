/*
 * Keeps the book in step with the broker. Replies to a list pile up in collected_ until the one
 * that ends it, which swaps them in for the old records, while a push changes a single order or
 * fill at once. On both ways orders pass through FollowOrder and fills through WithItsOffset, so
 * that the order service, the tasks and the book treat them alike. refresh_ decides which list is
 * awaited and hears of its end or failure.
 */
#include "tradesession/session/book_keeper.h"

#include "core/time/time_recorder.h"
#include "platform/os/clock.h"

namespace vexa {
namespace {

enum FillCheckpoint : uint32_t { kFillCame, kFillListed, kFillInPosition };

void StampFill(FillCheckpoint checkpoint) {
  TimeRecorder::GetInstance().Record(Pipeline::kFillPush, checkpoint == kFillCame, checkpoint);
}

}  // namespace

void BookKeeper::OnListReply(TradeList list, const TradeReply& reply) {
  // Replies to a list that is not awaited are dropped here, before they can mix with the rows in
  // collected_.
  if (!refresh_.IsWaitingFor(list)) return;
  if (!reply.failed && !reply.IsEndOfList()) return Collect(reply);
  // Emptied on success and failure alike, so that the next list does not start with rows of this
  // one.
  Collected collected = std::exchange(collected_, {});
  if (reply.failed) return refresh_.OnListFailed(reply.text.ToQString());

  if (list == TradeList::kOrders) {
    ReplaceOrders(std::move(collected));
  } else if (list == TradeList::kFills) {
    // The fills are read here before the next line moves them away.
    positions_.OnFillsListed(collected.fills);
    book_.ReplaceFills(std::move(collected.fills));
  } else {
    for (const auto& [position, lots] : positions_.ReplacePositions(collected.positions)) {
      tasks_.OnLotsClosed(position, lots);
    }
  }
  context_.events.Tell(&TradeObserver::OnListReplaced, list);
  context_.events.Tell(&TradeObserver::OnMarksChanged);
  refresh_.OnListEnded();
}

void BookKeeper::Collect(const TradeReply& reply) {
  if (const auto* order = reply.As<CVexaOrderField>()) {
    collected_.orders.push_back(*order);
    refresh_.ShowProgress(collected_.orders.size());
  } else if (const auto* condition = reply.As<ServerConditionOrder>()) {
    collected_.conditions.push_back(*condition);
  } else if (const auto* fill = reply.As<Trade_Lite>()) {
    collected_.fills.push_back(WithItsOffset(*fill));
    refresh_.ShowProgress(collected_.fills.size());
  } else if (const auto* position = reply.As<PostedPositionRecord>()) {
    collected_.positions.push_back(*position);
  }
}

// The list may be the first to tell that an order has ended.
void BookKeeper::ReplaceOrders(Collected collected) {
  // Taken before the list is replaced, because the old statuses are gone afterwards and
  // FollowOrder could not tell which orders have just ended.
  std::set<int> working;
  for (const CVexaOrderField& order : book_.orders()) {
    if (IsOrderWorking(order)) working.insert(order.order_number);
  }
  book_.ReplaceOrders(std::move(collected.orders));
  conditions_.ReplaceServerOrders(collected.conditions);
  for (const CVexaOrderField& order : book_.orders()) {
    FollowOrder(order, working.contains(order.order_number));
  }
}

void BookKeeper::FollowOrder(const CVexaOrderField& order, bool was_working) {
  orders_.OnOrderReported(order);
  tasks_.UpdateTaskOrderStatus(order);
  if (was_working && !IsOrderWorking(order)) orders_.OnOrderEnded(order);
}

void BookKeeper::OnOrderPush(CVexaOrderField order) {
  // Both the old status and whether the order is new must be read before StoreOrder puts the
  // pushed record into the book.
  const CVexaOrderField* known = book_.FindOrder(order.order_number);
  const bool was_working = known && IsOrderWorking(*known);
  const RowChange change = known ? RowChange::kChanged : RowChange::kAdded;
  if (order.status == OrderStatus::kNoTradeQueueing &&
      order.submit_status == SubmitStatus::kInsertSubmitted) {
    // A tick count of 0 is raised to 1, so a stamped order never carries 0.
    order.first_seen_tick = std::max(TickCount(), 1u);
  }
  const CVexaOrderField& stored = book_.StoreOrder(order);
  context_.events.Tell(&TradeObserver::OnOrderChanged, stored, change);
  FollowOrder(stored, was_working);
  refresh_.RequestAccountQuery();
  context_.events.Tell(&TradeObserver::OnMarksChanged);
}

void BookKeeper::OnFillPush(const Trade_Lite& pushed) {
  // A fill that the book already has must stop here, or its lots would be counted twice.
  if (pushed.volume < 1 || book_.HasFill(pushed)) return;
  StampFill(kFillCame);
  book_.AddFill(WithItsOffset(pushed));
  const Trade_Lite& fill = book_.fills().back();
  context_.events.Tell(&TradeObserver::OnFillAdded, fill);
  if (const CVexaOrderField* order = book_.FindOrder(fill.order_number)) {
    context_.events.Tell(&TradeObserver::OnOrderChanged, *order, RowChange::kChanged);
  }
  StampFill(kFillListed);
  // When the positions cannot be brought up to date from the fill alone, a whole refresh is
  // started instead.
  if (!positions_.RefreshPositionsAndStops(fill)) refresh_.Start();
  if (IsClosing(fill.offset)) {
    tasks_.OnLotsClosed(PositionKey::AffectedBy(fill), fill.volume);
  }
  context_.events.Tell(&TradeObserver::OnMarksChanged);
  StampFill(kFillInPosition);
}

Trade_Lite BookKeeper::WithItsOffset(Trade_Lite fill) const {
  if (const CContractInfo* contract = contracts_.FindTradableContract(fill.instrument_id)) {
    fill.offset = OffsetFor(*contract, fill.offset);
  }
  return fill;
}

}  // namespace vexa
