/*
 * Takes an order from its checks to its last fill or cancellation, and pushes its changes of state
 * to the account that owns it. Accept numbers and stores an order; then Submit, Withhold or Reject
 * decides how it goes on. Once GiveExchangeId has given it an exchange id, Match can hold it
 * against the book and the latest trade, and Execute books what fills. Change keeps the status,
 * the account's working set and the push in step, so that a finished order drops out of later
 * matching.
 */
#include "sim/broker/order_desk.h"

#include <ranges>
#include <utility>

#include "platform/os/format.h"
#include "sim/broker/order_checks.h"

namespace vexa {
namespace {

bool IsFinished(const CVexaOrderField& order) {
  return order.status == OrderStatus::kAllTraded || order.status == OrderStatus::kCancelled;
}

// A price of 0 stands for no price, so not even a market order trades at it. Half a tick of slack
// keeps the rounding of doubles from deciding between equal prices: with a tick of 1 and a limit
// of 3500, a buy takes what is below 3500.5, thus 3500 but not 3501.
bool WouldTradeAt(const BrokerOrder& order, double price) {
  const CVexaOrderField& record = order.record;
  if (price == 0) return false;
  if (record.price_type == OrderPriceType::kAnyPrice) return true;
  const double slack = order.contract->terms.price_tick / 2;
  return record.direction == TradeDirection::kBuy ? price < record.limit_price + slack
                                                  : price > record.limit_price - slack;
}

}  // namespace

PlacedOrder OrderDesk::Place(BrokerAccount& account, const OrderRequest& order, OrderName origin) {
  // Read before Accept raises the counter, so the reference made here is the number that this
  // order gets if it is accepted.
  if (origin.order_ref.empty()) origin.order_ref = FormatGbk("%d", office_.next_order_number);
  PlacedOrder placed = Accept(account, order, origin);
  if (!placed.refusal) Submit(placed.number);
  return placed;
}

PlacedOrder OrderDesk::Accept(BrokerAccount& account, const OrderRequest& order, OrderName origin) {
  const BrokerContract* contract = office_.contracts.Find(order.instrument_id);
  BrokerRefusal refusal = CheckOrderTerms(contract, order);
  // Submit makes the same check again, so leaving it out here lets the order get its number first
  // and be rejected there. CheckOrderTerms has to refuse a missing contract, because the lines
  // after it dereference the pointer.
  if (!refusal && !refuses_after_number_) {
    refusal = CheckAtExchange(office_, *contract, order.price_type, order.price);
  }
  if (!refusal) refusal = CheckMeans(account, *contract, order);
  if (refusal) return {.refusal = refusal};
  // Taken once no check has refused, so a refused request uses up no number.
  const int32_t number = office_.next_order_number++;
  const CVexaOrderField record{
      .exchange_id = contract->terms.exchange_id,
      .instrument_id = contract->terms.instrument_id,
      .order_ref = origin.order_ref,
      .insert_time = office_.Time().view(),
      .direction = order.direction,
      .offset = order.offset,
      .hedge = order.hedge,
      .price_type = order.price_type,
      .order_number = number,
      .volume = order.volume,
      .front_id = origin.front_id,
      .session_id = origin.session_id,
      .insert_date = office_.Date(),
      .trading_day = office_.trading_day,
      .limit_price = order.price_type == OrderPriceType::kLimit ? order.price : 0};
  // Both containers need the number: orders keeps it until the day ends, working until the order
  // is finished.
  account.orders[number] = {record, contract, FreezingPriceOf(*contract, order)};
  account.working.insert(number);
  return {number};
}

// The number must be one that Accept gave, because the order is dereferenced without a test.
void OrderDesk::Submit(int32_t number) {
  const BrokerOrder& order = *Find(number).order;
  const BrokerRefusal refusal =
      CheckAtExchange(office_, *order.contract, order.record.price_type, order.record.limit_price);
  if (refusal) return Reject(number, *refusal);
  // The account hears of the submission first and of the exchange's acceptance second, as two
  // pushes.
  Withhold(number);
  GiveExchangeId(number);
}

// Leaves the order working but without an exchange id, and Match fills no such order until
// GiveExchangeId is called.
void OrderDesk::Withhold(int32_t number) {
  Change(Find(number), OrderStatus::kNoTradeQueueing, "报单已提交");
}

void OrderDesk::Reject(int32_t number, const Gbk& reason) {
  const Found found = Find(number);
  // Set before Change, which pushes the record as it stands at that moment.
  found.order->record.submit_status = SubmitStatus::kInsertRejected;
  Change(found, OrderStatus::kCancelled, reason);
  found.account->Push(gateway::Rejected{number, reason});
}

int32_t OrderDesk::NumberOf(const BrokerAccount& account,
                            const gateway::CancelOrder& request) const {
  // From the highest number down, so that where a reference was used twice in a session the later
  // order is found.
  for (const auto& [number, order] : std::views::reverse(account.orders)) {
    const CVexaOrderField& record = order.record;
    if (record.order_ref.view() == request.order_ref && record.front_id == request.front_id &&
        record.session_id == request.session_id) {
      return number;
    }
  }
  return 0;
}

BrokerRefusal OrderDesk::TakeCancel(int32_t number) {
  const Found found = Find(number);
  // The phase holds back a working order alone. One that is finished or unknown goes on to Cancel,
  // whose answer says what became of it.
  const bool forbidden =
      found.IsWorking() && !TakesOrders(office_.phases.Of(*found.order->contract));
  return forbidden ? "当前状态禁止撤单" : Cancel(number);
}

BrokerRefusal OrderDesk::Cancel(int32_t number, const Gbk& message) {
  const Found found = Find(number);
  if (!found.order) return "找不到该委托";
  // Asked before the working set is, since a fully traded order has left that too and would
  // otherwise be reported as cancelled.
  if (found.order->Rest() == 0) return "委托已全部成交，不可撤单";
  if (!found.IsWorking()) return "委托已撤销，不可再撤";
  found.order->record.cancel_time = office_.Time();
  Change(found, OrderStatus::kCancelled, message);
  return std::nullopt;
}

void OrderDesk::OnQuote(const SimInstrument& instrument) {
  // AllWorking hands out a list of its own, which matters because a fill or a cancellation erases
  // from the working set during the loop.
  for (const Found& found : AllWorking()) {
    if (found.order->contract->instrument == &instrument) Match(found);
  }
}

void OrderDesk::EndDay() {
  for (const Found& found : AllWorking()) Cancel(found.order->record.order_number, "收盘撤单");
  // Must follow the cancellations, which empty the working sets. AllWorking looks up each working
  // number in orders and relies on finding it.
  for (auto& [id, account] : office_.accounts) account.orders.clear();
}

void OrderDesk::SetMatching(bool on) {
  // Runs if matching was off before, as the present book may then reach orders that were left
  // alone. If it stays off, each Match just notes the volume and returns.
  if (!std::exchange(matching_, on)) MatchAll();
}

void OrderDesk::MatchAll() {
  for (const Found& found : AllWorking()) Match(found);
}

bool OrderDesk::Fill(int32_t number, int32_t lots, double price) {
  // A withheld order meets the market here first. If that finishes it, nothing is left to fill and
  // the answer is false.
  GiveExchangeId(number);
  const Found found = Find(number);
  if (!found.IsWorking()) return false;
  // The record of a market order has a limit of 0, so such an order falls through to the
  // contract's mark price.
  if (price == 0) price = found.order->record.limit_price;
  Execute(found, lots, price != 0 ? price : found.order->contract->MarkPrice());
  return true;
}

bool OrderDesk::GiveExchangeId(int32_t number) {
  const Found found = Find(number);
  if (!found.IsWorking() || !found.order->record.order_sys_id.empty()) return false;
  found.order->record.order_sys_id = FormatGbk("X%d", number);
  found.order->record.submit_status = SubmitStatus::kAccepted;
  // Volume traded before the order arrived must not count as a trade that reached it. With 1200
  // lots already traded, Match below compares 1200 with 1200 and goes by the book alone.
  found.order->market_volume = found.order->contract->Quote().volume;
  Change(found, OrderStatus::kNoTradeQueueing, "未成交");
  Match(found);
  return true;
}

bool OrderDesk::RepeatPush(int32_t number) {
  const auto [account, order] = Find(number);
  if (!order) return false;
  account->Push(order->record);
  // The ledger holds fills of the account's other orders too, so the search runs back to the
  // newest one with this number and stops there.
  for (const BookedFill& booked : std::views::reverse(account->ledger.fills())) {
    if (booked.fill.order_number != number) continue;
    account->Push(booked.fill);
    break;
  }
  return true;
}

bool OrderDesk::PushStale(int32_t number) {
  const auto [account, order] = Find(number);
  if (!order) return false;
  for (const gateway::Item& item : std::views::reverse(account->pushes)) {
    const auto* earlier = std::get_if<CVexaOrderField>(&item);
    if (!earlier || earlier->order_number != number) continue;
    // For an order of 5 that filled 2 and then 3, the push with 5 filled is passed over and the
    // one with 2 is chosen.
    if (earlier->traded_volume < order->record.traded_volume ||
        (IsFinished(order->record) && !IsFinished(*earlier))) {
      account->Push(*earlier);
      return true;
    }
  }
  return false;
}

// Numbers come from one counter for the whole office, so one account at most holds a given number.
// Both pointers are null if none does.
OrderDesk::Found OrderDesk::Find(int32_t number) const {
  for (auto& [id, account] : office_.accounts) {
    const auto order = account.orders.find(number);
    if (order != account.orders.end()) return {&account, &order->second};
  }
  return {};
}

std::vector<OrderDesk::Found> OrderDesk::AllWorking() const {
  std::vector<Found> working;
  for (auto& [id, account] : office_.accounts) {
    for (const int32_t number : account.working) {
      working.push_back({&account, &account.orders.at(number)});
    }
  }
  return working;
}

void OrderDesk::Match(Found found) {
  BrokerOrder& order = *found.order;
  const BrokerContract& contract = *order.contract;
  const SimQuote& quote = contract.Quote();
  // Noted before any return, so that trades made while matching is off, or while the phase forbids
  // fills, do not count later.
  const bool traded = std::exchange(order.market_volume, quote.volume) != quote.volume;
  if (!matching_ || order.record.order_sys_id.empty()) return;

  const int32_t rest = order.Rest();
  const gateway::ExchangePhase phase = office_.phases.Of(contract);
  if (phase == gateway::ExchangePhase::kContinuous) {
    MeetBook(found);
  } else if (phase != gateway::ExchangePhase::kAuctionMatching) {
    return;
  }
  // An order that just took lots from the book does not take the last trade of the same quote as
  // well. IsWorking covers a market order that MeetBook has cancelled unfilled.
  const bool untouched = found.IsWorking() && order.Rest() == rest;
  if (traded && untouched && WouldTradeAt(order, contract.PriceOf(quote.last))) {
    Execute(found, static_cast<int32_t>(quote.last_volume), contract.PriceOf(quote.last));
  }
}

void OrderDesk::MeetBook(Found found) {
  const CVexaOrderField& record = found.order->record;
  const BrokerContract& contract = *found.order->contract;
  const SimQuote& quote = contract.Quote();
  for (const RtLevel& level : record.direction == TradeDirection::kBuy ? quote.asks : quote.bids) {
    // A buy of 5 at 3502 against asks of 3 at 3501 and 4 at 3502 takes 3 and then 2. After that
    // Execute finds no rest, and further levels do nothing.
    if (!WouldTradeAt(*found.order, contract.PriceOf(level.price))) break;
    Execute(found, static_cast<int32_t>(level.volume), contract.PriceOf(level.price));
  }
  // What the book could not fill is not left resting. For a market order that filled completely,
  // Cancel refuses and changes nothing.
  if (record.price_type == OrderPriceType::kAnyPrice) {
    Cancel(record.order_number, "市价单未成交部分已撤销");
  }
}

void OrderDesk::Execute(Found found, int32_t lots, double price) {
  CVexaOrderField& record = found.order->record;
  // Capped at the rest of the order. With a largest fill of 4, 10 lots go as 4, 4 and 2, each with
  // its own trade id and pushes. The largest fill must be above 0 for the loop to advance.
  for (lots = std::min(lots, found.order->Rest()); lots > 0;) {
    const Trade_Lite fill{.instrument_id = record.instrument_id,
                          .order_sys_id = record.order_sys_id,
                          .trade_id = office_.NextTradeId().view(),
                          .trade_time = office_.Time().view(),
                          .direction = record.direction,
                          .offset = record.offset,
                          .hedge = record.hedge,
                          .order_number = record.order_number,
                          .volume = std::min(lots, largest_fill_),
                          .trading_day = office_.trading_day,
                          .trade_date = office_.Date(),
                          .price = price};
    lots -= fill.volume;
    record.traded_volume += fill.volume;
    found.account->ledger.Book(*found.order->contract, fill);
    // The order's new state is pushed before the fill that caused it.
    found.order->Rest() == 0 ? Change(found, OrderStatus::kAllTraded, "全部成交")
                             : Change(found, OrderStatus::kPartTradedQueueing, "部分成交");
    found.account->Push(fill);
  }
}

void OrderDesk::Change(Found found, OrderStatus status, const Gbk& message) {
  CVexaOrderField& record = found.order->record;
  record.status = status;
  record.status_message = message;
  // An order that finishes leaves the working set here, whether it was filled, cancelled or
  // rejected.
  if (IsFinished(record)) found.account->working.erase(record.order_number);
  found.account->Push(record);
}

}  // namespace vexa
