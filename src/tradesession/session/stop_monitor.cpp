/*
 * Decides when stops and conditions fire and turns them into order tasks. Quotes enter through
 * MonitorStopsAndConditions, RetryStops tests what no quote has reached, and
 * CheckTimeConditionOrders goes by the clock. All stops meet in RunStops, which trails an entry,
 * tests it and lets Fire build the task. Tasks are collected in a vector and started only after
 * the entries have been reduced and saved. fired_ remembers between runs which stops are pausing
 * or waiting for lots.
 */
#include "tradesession/session/stop_monitor.h"

#include <set>

#include "core/price_text.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/trading_day.h"
#include "platform/os/format.h"
#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

bool IsTradingNow(STKPTR stock) {
  // The market is only followed once the handle has proved valid, as the order of the conditions
  // below ensures.
  const TMarketData* market = GetMarket(stock.market);
  return stock.IsValid() && market->IsTypeTradingNow(stock.type) && !AwaitsNextDay(*market);
}

// Otherwise its prices are from before a break.
bool HasQuoteOfThisSession(STKPTR stock) {
  const TMarketData& market = *GetMarket(stock.market);
  const DateTimeFields& day = market.trading_day();
  const DateTimeFields& clock = market.clock();
  const PackedTickTime now(day.month, day.day, clock.hour, clock.minute, clock.second);
  const QuoteRecord* quote = GetQuoteRecord(stock);
  return quote && AreOfOneSession(market.GetTypeInfo(stock.type), quote->time, now);
}

// True when the entry has changed.
bool TrailStop(StopOrder& entry, PositionDirection side, double last) {
  if (!entry.Trails()) return false;
  // The first price only becomes the base from which later gains are counted; the stop itself
  // stays where it is.
  if (!IsPriceSet(entry.float_base)) return std::exchange(entry.float_base, last) != last;
  const double gain = SignOf(side) * (last - entry.float_base);
  // Only whole steps count. For a long position with base 100, step 2 and stop 95, a last price of
  // 105 gains 5, which makes 2 steps: the base moves to 104 and the stop to 99. The tolerance
  // keeps a full step from being missed through floating-point error.
  const double steps = std::floor((gain + kPriceTolerance) / entry.float_step);
  const double move = SignOf(side) * steps * entry.float_step;
  // A loss gives fewer than one step, so the stop never moves back. A move that would leave no
  // valid stop price is refused too.
  if (steps < 1 || !IsPriceSet(entry.stop_price + move)) return false;
  entry.float_base += move;
  entry.stop_price += move;
  return true;
}

// `choice` is the setting stop_l_price or stop_p_price.
void PriceStopTask(OrderScript& task, int choice, int offset_ticks, double trigger, double tick) {
  switch (choice) {
    case TradeSettings::kStopAtAnyPrice:
      task.price_kind = AnyPriceKind(task.direction);
      return;
    case TradeSettings::kStopAtTrigger:
      task.price_kind = TaskPriceKind::kFixed;
      // The trigger need not lie on a tick, so it is brought down to one.
      task.price = FloorToTick(trigger, tick);
      task.time_out = OrderScript::kNotWatched;
      return;
    default:
      // Here task.price is a distance and not a price: 3 ticks of 0.2 give 0.6. Any choice not
      // named above is treated as the opposite price.
      task.price_kind =
          choice == TradeSettings::kStopAtQueue ? TaskPriceKind::kQueue : TaskPriceKind::kOpposite;
      task.price = offset_ticks * tick;
  }
}

}  // namespace

// Holds references into the position and its entry, so it must not outlive the call to Fire:
// RunStops may erase the entry right after.
struct StopMonitor::Firing {
  bool is_loss() const { return exit == StopExit::kStopLoss; }

  const InvestorPosition_Lite& position;
  const StopOrder& entry;
  StopExit exit;
  // Lots that nothing else is closing.
  int available;
  const TriggerPrices& prices;
};

void StopMonitor::MonitorStopsAndConditions(STKPTR stock) {
  if (!context_.state.armed()) return;
  const std::span<const size_t> positions = book_.PositionsOf(stock);
  if (positions.empty() && !conditions_.Watches(stock)) return;
  const CContractInfo* contract = contracts_.FindByStock(stock);
  const auto prices = contract ? TriggerPrices::Of(*contract) : std::nullopt;
  if (!prices) return;

  const double traded = prices->quote().volume;
  tasks_.OnTraded(contract->instrument_id, traded);
  std::vector<OrderScript> orders;
  // Asked once, so that all stops and conditions tested on this quote go by the same answer.
  const bool can_fire = CanFire();
  for (const size_t place : positions) {
    fired_.OnQuote(book_.PositionAt(place), traded);
    RunStops(book_.PositionAt(place), *prices, can_fire, orders);
  }
  if (can_fire) conditions_.FireReached(stock, *prices, orders);
  // Started after the loop, so that no order goes out while the book's positions are still being
  // walked.
  if (!orders.empty()) tasks_.StartOrderTasks(orders);
}

// Timed conditions need no quote, so an armed session and a working link are enough.
void StopMonitor::CheckTimeConditionOrders() {
  if (context_.state.armed() && CanFire()) {
    tasks_.StartOrderTasks(conditions_.FireTimed(TradeTimeNow()));
  }
}

// The pausing positions of that exchange are released first, so that RetryStops can test them at
// once and not a second later.
void StopMonitor::OnExchangeOpened(GbkView exchange_id) {
  fired_.OnExchangeOpened([&](const PositionKey& position) {
    const CContractInfo* contract = contracts_.FindTradableContract(position.instrument_id);
    return contract && contract->exchange_id.view() == exchange_id;
  });
  RetryStops();
  tasks_.OnExchangeOpened(exchange_id);
}

// The instruments are gathered in a set first. Each is thus tested once, and the positions and
// conditions are not being walked while firing changes them.
void StopMonitor::CatchUp() {
  std::set<STKPTR> stocks;
  for (const InvestorPosition_Lite& position : book_.positions()) stocks.insert(position.stock);
  for (const ConditionOrder& order : conditions_.all()) stocks.insert(order.stock);
  for (const STKPTR stock : stocks) MonitorLive(stock);
}

bool StopMonitor::HasPriceOfNow(STKPTR stock) const {
  return IsTradingNow(stock) && context_.quotes.IsLive(stock) && HasQuoteOfThisSession(stock);
}

void StopMonitor::MonitorLive(STKPTR stock) {
  if (HasPriceOfNow(stock)) MonitorStopsAndConditions(stock);
}

// What the session has heard lags behind the link when it goes down, and the link behind the
// session's book when it comes up.
bool StopMonitor::CanFire() const {
  return context_.state.link_up && context_.gateway.TradeIsLinkUp();
}

void StopMonitor::RetryStops() {
  if (!context_.state.armed() || !CanFire()) return;
  // Edited conditions take the whole path of a quote, which also tests the stops of that
  // instrument and starts its own orders.
  for (const ContractCode& code : conditions_.TakeEdited()) MonitorLive(contracts_.StockOf(code));
  std::vector<OrderScript> orders;
  std::set<PositionKey> due = fired_.TakeRested();
  std::set<PositionKey> untested = stops_.TakeUntested();
  untested.merge(fired_.TakeFreed());
  // These need a live price in trading hours, whereas the rested ones added above only need a
  // quote of the present session, which is checked below.
  for (const PositionKey& key : untested) {
    if (HasPriceOfNow(contracts_.StockOf(key.instrument_id))) due.insert(key);
  }
  for (const PositionKey& key : due) {
    InvestorPosition_Lite* position = book_.FindPosition(key);
    const CContractInfo* contract = contracts_.FindTradableContract(key.instrument_id);
    const auto prices = contract ? TriggerPrices::Of(*contract) : std::nullopt;
    // prices is only set when the contract was found, so contract can be followed here.
    if (position && prices && HasQuoteOfThisSession(contract->stock)) {
      RunStops(*position, *prices, true, orders);
    }
  }
  tasks_.StartOrderTasks(orders);
}

void StopMonitor::RunStops(InvestorPosition_Lite& position, const TriggerPrices& prices,
                           bool can_fire, std::vector<OrderScript>& orders) {
  // Leaves before NoteTested, so a position that is being edited does not count as tested.
  if (stops_.IsBeingEdited(position)) return;
  stops_.NoteTested(position);
  std::vector<StopOrder>& entries = position.stops.entries;
  // Shared by all entries of the position, so that together they never close more than it can.
  // With 5 lots closable and two reached entries of 3, the first sends 3 and the second 2, keeping
  // 1.
  int available = position.ClosableVolume();
  bool changed = false;
  const size_t fired_before = orders.size();
  for (auto entry = entries.begin(); entry != entries.end();) {
    if (entry->last_at_fill == StopOrder::kNotLive) {
      NoteLastAtFill(*entry, &prices.quote());
      changed = true;
    }
    // A price older than the entry must not move its stop. Trailing comes before the test below,
    // which thus sees the new stop price.
    if (!prices.IsLastOldFor(*entry)) {
      changed |= TrailStop(*entry, position.direction, prices.last());
    }
    const bool may_fire = can_fire && !fired_.IsPausing(position, *entry);
    const std::optional<StopExit> exit =
        may_fire ? prices.ExitReached(position.direction, *entry, context_.settings) : std::nullopt;
    const int volume = exit ? Fire({position, *entry, *exit, available, prices}, orders) : 0;
    available -= volume;
    entry->volume -= volume;
    changed |= volume > 0;
    // Erasing returns the next entry, so the loop must not step forward as well.
    entry = entry->volume > 0 ? entry + 1 : entries.erase(entry);
  }
  if (!changed) return;
  // Sorting has to wait until the loop is done, as it would move entries under the iterator.
  position.SortStopOrders();
  // Noted before the entries leave the file: the other way round, a crash in between would lose
  // the stop from both. The comparison is needed because `orders` may already hold those of
  // earlier positions.
  if (orders.size() > fired_before) tasks_.KeepForNextLogin(orders);
  stops_.SaveStopOrders(position);
}

// Returns 0 when nothing is sent, and the entry then keeps its lots to be tested again.
int StopMonitor::Fire(const Firing& firing, std::vector<OrderScript>& orders) const {
  const auto& [position, entry, exit, available, prices] = firing;
  const int volume = std::min(entry.volume, available);
  if (volume < entry.volume) fired_.AwaitLots(position);
  // A close on its way holds its lots only for a moment.
  const int resting =
      std::min(entry.volume - volume - position.closing_volume, position.frozen_volume);
  // An entry of 5 with 2 lots available, 1 being closed and 2 frozen gives min(5 - 2 - 1, 2) = 2
  // lots held by resting orders.
  if (resting > 0) fired_.NoteHeldLots(position, entry, resting);
  // Comes after the notes above, so that an entry without a single free lot is still remembered as
  // waiting.
  if (volume < 1) return 0;
  const CContractInfo& contract = *contracts_.FindTradableContract(position.instrument_id);
  OrderScript task = TaskOf(firing, contract, volume);
  const auto price =
      PriceOfTask(task, QuotePrices::Of(contract), contract.price_tick, context_.settings);
  // Without the quote that its price needs the order cannot be sent yet. The user is told, and the
  // entry stays whole.
  if (const auto* missing = std::get_if<MissingQuote>(&price)) {
    fired_.TellOfWaiting(position, entry, volume, MissingQuoteText(*missing));
    return 0;
  }
  LogStopTriggerQuote(context_.log, position.instrument_id, prices);
  ReportFiring(firing, volume);
  fired_.OnFired(position, entry);
  orders.push_back(std::move(task));
  return volume;
}

// A stop loss is logged as 7 with its price and step, a take profit as 8 with its price, and the
// fields of the other kind are 0.
void StopMonitor::ReportFiring(const Firing& firing, int volume) const {
  const auto& [position, entry, exit, available, prices] = firing;
  const bool loss = firing.is_loss();
  const DateTimeFields made = entry.created.ToFields();
  // The 0 stands for today's and older lots together.
  context_.log.WriteTradeLog(
      TradeLogCode::kStopEvent,
      FormatGbk("%i|自动|%s|%c|%c|0|%i|%.4f|%.4f|%.4f|%u-%02u-%02u %02u:%02u:%02u", loss ? 7 : 8,
                position.instrument_id, CodeOf(position.direction), CodeOf(position.hedge), volume,
                loss ? entry.stop_price : 0, loss ? entry.float_step : 0,
                loss ? 0 : entry.take_profit_price, made.year, made.month, made.day, made.hour,
                made.minute, made.second));
}

OrderScript StopMonitor::TaskOf(const Firing& firing, const CContractInfo& contract,
                                int volume) const {
  const auto& [position, entry, exit, available, prices] = firing;
  const TradeSettings& settings = context_.settings;
  OrderScript task{.instrument_id = position.instrument_id,
                   .direction = ClosingDirection(position.direction),
                   .offset = OffsetFlag::kClose,
                   .hedge = position.hedge,
                   .volume = volume,
                   .cause = FiredStop{entry}};
  const int choice = firing.is_loss() ? settings.stop_l_price : settings.stop_p_price;
  // Goes by the closing order and not by the position: a long position is closed by a sale and
  // takes price_offset_s_sell.
  const int ticks = task.direction == TradeDirection::kBuy ? settings.price_offset_s
                                                           : settings.price_offset_s_sell;
  const double trigger = firing.is_loss() ? entry.stop_price : entry.take_profit_price;
  PriceStopTask(task, choice, ticks, trigger, contract.price_tick);
  task.description = DescribePositionTask(
      position,
      firing.is_loss()
          ? Format("执行止损（止损触发: %s，浮动: %s，方式: %d,%d）", PriceText(trigger),
                   PriceText(entry.float_step), choice, ticks)
          : Format("执行止盈（止盈触发: %s，方式: %d,%d）", PriceText(trigger), choice, ticks));
  return task;
}

}  // namespace vexa
