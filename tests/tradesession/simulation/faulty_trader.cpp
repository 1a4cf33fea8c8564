// What the trader of a FaultyDay does.
#include "faulty_day.h"
#include "platform/os/format.h"
#include "tradesession/log/trade_time.h"

namespace vexa {

void FaultyDay::Trade() {
  static constexpr Action kActions[] = {
      {8, &FaultyDay::SendOrder},          {4, &FaultyDay::PlaceManualOrder},
      {2, &FaultyDay::CancelOrder},        {5, &FaultyDay::ModifyOrder},
      {4, &FaultyDay::ReverseOrLock},      {1, &FaultyDay::AbortTasks},
      {2, &FaultyDay::CloseAndBuyAgain},   {4, &FaultyDay::EditStops},
      {4, &FaultyDay::CloseSome},          {4, &FaultyDay::AddCondition},
      {1, &FaultyDay::AddServerCondition}, {1, &FaultyDay::ChangeCondition},
      {2, &FaultyDay::ChangeSettings},     {2, &FaultyDay::Refresh}};
  for (int tries = Roll(1, 6); tries > 0 && !session_->IsTradeLoggedIn(); --tries) {
    GoOnLoggingIn();
    CarrySome();
  }
  if (!session_->IsTradeLoggedIn()) return;
  session_->locked() ? ToggleLock() : Take(kActions);
}

OrderTicket FaultyDay::AnyTicket() {
  const Market& market = *AnyOf(markets_);
  return {market.quote.code.view(),
          OneIn(2) ? TradeDirection::kBuy : TradeDirection::kSell,
          OneIn(3) ? OffsetFlag::kClose : OffsetFlag::kOpen,
          OneIn(8) ? HedgeFlag::kHedge : HedgeFlag::kSpeculation,
          OneIn(4) ? OrderPrice::Market() : OrderPrice::Limit(market.Price(Roll(-4, 4))),
          Roll(1, 6)};
}

void FaultyDay::EndOpeningsBefore(const OrderTicket& ticket) {
  const TickQuote& quote = MarketOf(ticket.instrument_id).quote;
  const Ticks now = quote.past.empty() ? Ticks() : quote.past[0];
  const bool buys = ticket.direction == TradeDirection::kBuy;
  const int64_t price = std::llround(ticket.price.value / quote.tick);
  const bool only_rests = buys ? price < now.bid : now.ask != 0 && price > now.ask;
  if (!ticket.price.is_market() && only_rests) return;
  if (IsClosing(ticket.offset)) {
    trader().causes.EndOpenings(
        [&](GbkView code, TradeDirection) { return SameContract(code, ticket.instrument_id); });
  } else {
    trader().causes.EndOpeningTasks([&](GbkView code, TradeDirection direction) {
      return SameContract(code, ticket.instrument_id) && direction != ticket.direction;
    });
  }
}

void FaultyDay::Send(const OrderTicket& ticket) {
  if (!session_->locked() && account().contracts().FindTradableContract(ticket.instrument_id)) {
    EndOpeningsBefore(ticket);
    trader().causes.Expect({ticket});
  }
  // What the user does by hand may get its answer late, or never.
  if (OneIn(4)) DelayAnswer();
  account().orders().SendOrder(ticket);
  trader().causes.AllowWait();
}

void FaultyDay::PlaceManualOrder() {
  const OrderTicket ticket = AnyTicket();
  const Handle id = session_->id();
  const auto closable = [&] {
    return account().book().ClosableVolume(ticket.instrument_id, ticket.direction, ticket.hedge);
  };
  const bool fits = ticket.volume <= closable();
  account().orders().PlaceManualOrder(
      {ticket.instrument_id.ToQString(), ticket.direction, ticket.offset, ticket.hedge,
       ticket.price.is_market(), Format("%.3f", ticket.price.value), ticket.volume},
      [&](const Prompt&) {
        InsideBox();
        const bool yes = !OneIn(5);
        TradeAccount* same = session_->Resume(id);
        if (!yes || !same || !same->contracts().FindTradableContract(ticket.instrument_id)) {
          return yes;
        }
        // Meanwhile some of it may have been closed.
        OrderTicket left = ticket;
        if (IsClosing(ticket.offset) && fits) left.volume = std::min(left.volume, closable());
        if (left.volume == 0) return yes;
        EndOpeningsBefore(left);
        trader().causes.Expect({left});
        return yes;
      });
  if (session_->Resume(id)) trader().causes.AllowWait();
}

void FaultyDay::CancelOrder() {
  const auto* order = AnyOf(account().book().orders());
  if (!order) return;
  const OrderFilter filter{.instrument_id = order->instrument_id, .direction = order->direction};
  // Also those that have been cancelled for a new one.
  for (const CVexaOrderField& other : account().book().orders()) {
    if (SameContract(other.instrument_id, order->instrument_id) &&
        other.direction == order->direction) {
      trader().causes.DropWish(other.order_number);
      if (IsOrderWorking(other) && account().tasks().HasPlaced(other.order_number)) {
        trader().causes.EndTaskOf(other.order_number);
        trader().model.AwaitQuotes();
      }
    }
  }
  if (OneIn(4)) LoseACancel();
  const auto is_cancelled = [&](GbkView code, TradeDirection direction) {
    return SameContract(code, filter.instrument_id) && direction == filter.direction;
  };
  trader().causes.EndOpenings(is_cancelled);
  trader().causes.EndOpeningTasks(is_cancelled, true);
  account().orders().CancelOrders(filter);
}

void FaultyDay::ModifyOrder() {
  const Market& market = *AnyOf(markets_);
  const std::vector<int> working = account().book().WorkingOrders({market.quote.code.view()});
  if (working.empty()) return;
  const int number = *AnyOf(working);
  const auto price = OneIn(4) ? std::nullopt : std::optional(market.Price(Roll(-4, 4)));
  const int total = price ? 0 : account().book().FindOrder(number)->traded_volume + Roll(1, 6);
  const bool under_way = account().orders().IsOrderBeingModified(number);
  if (OneIn(4)) LoseACancel();
  if (account().orders().ModifyOrder(number, price, total) == OrderError::kNone) {
    trader().causes.WishReplacement(number, price, total, under_way);
  }
}

void FaultyDay::ReverseOrLock() {
  const InvestorPosition_Lite* position = AnyOf(account().book().positions());
  if (!position || position->ClosableVolume() == 0 || !position->stock.IsValid()) return;
  const TradeDirection direction = ClosingDirection(position->direction);
  const bool at_market = OneIn(2);
  const bool only_opens = OneIn(3);
  const int closable = position->ClosableVolume();
  const OrderScript task{.instrument_id = position->instrument_id,
                         .direction = direction,
                         .offset = only_opens ? OffsetFlag::kOpen : OffsetFlag::kClose,
                         .hedge = position->hedge,
                         .volume = only_opens ? position->volume : closable,
                         .price_kind = at_market ? AnyPriceKind(direction) : TaskPriceKind::kQueue,
                         .reopens = only_opens ? 0 : closable};
  const GbkView code = position->instrument_id;
  // So does an order that no task follows, and a fill of the last second.
  const bool is_held_back = account().tasks().QuickOrderIn(code).has_value();
  EXPECT_TRUE(is_held_back || !trader().causes.HasQuickAction(code, account().tasks()))
      << "another one still runs";
  if (is_held_back) return;
  if (!only_opens) {
    trader().causes.EndOpenings(
        [&](GbkView other, TradeDirection) { return SameContract(other, code); });
  }
  if (at_market || MarketOf(code).quote.HasPriceFor(direction, true)) {
    trader().causes.Expect(
        {.ticket = {code, direction, task.offset, position->hedge,
                    at_market ? OrderPrice::Market() : OrderPrice(), task.volume},
         .of_task = true,
         .reopens = !only_opens});
  }
  EXPECT_TRUE(account().tasks().StartByHand({&task, 1}));
}

void FaultyDay::AbortTasks() {
  if (account().tasks().state() != OrderTaskRunner::State::kRunning) return;
  trader().causes.EndTasks(account().tasks());
  for (const auto& [position, lots] : account().tasks().LotsOfFiredStops()) {
    trader().model.OnGivenUp(position);
  }
  trader().model.AwaitQuotes();
  account().tasks().Dismiss();
}

void FaultyDay::CloseAndBuyAgain() {
  const InvestorPosition_Lite* position = AnyOf(account().book().positions());
  if (!position || position->ClosableVolume() == 0 || !position->stock.IsValid()) return;
  OrderTicket ticket{position->instrument_id, ClosingDirection(position->direction),
                     OffsetFlag::kClose,      position->hedge,
                     OrderPrice::Market(),    position->ClosableVolume()};
  const Handle id = session_->id();
  Send(ticket);
  model_.Settle();
  if (!session_->Resume(id)) return;
  ticket.direction = OpeningDirection(SideClosedBy(ticket.direction));
  ticket.offset = OffsetFlag::kOpen;
  Send(ticket);
}

void FaultyDay::CloseSome() {
  const InvestorPosition_Lite* position = AnyOf(account().book().positions());
  if (!position || position->ClosableVolume() == 0 || !position->stock.IsValid()) return;
  Market& market = MarketOf(position->instrument_id);
  const double stop = position->GetNearestStops().stop_price;
  const int closable = position->ClosableVolume();
  OrderTicket ticket{position->instrument_id,
                     ClosingDirection(position->direction),
                     OffsetFlag::kClose,
                     position->hedge,
                     OneIn(2) ? OrderPrice::Market() : OrderPrice::Limit(market.Price(0)),
                     OneIn(2) ? closable : Roll(1, closable)};
  Send(ticket);
  if (stop == 0) return;
  MoveTo(market, std::llround(stop / market.quote.tick));
  if (OneIn(2)) return;
  ticket.direction = OpeningDirection(SideClosedBy(ticket.direction));
  ticket.offset = OffsetFlag::kOpen;
  ticket.price = OrderPrice::Market();
  Send(ticket);
}

void FaultyDay::EditStops() {
  const InvestorPosition_Lite* position = AnyOf(account().book().positions());
  if (!position) return;
  const Market& market = MarketOf(position->instrument_id);
  const int gain = SignOf(position->direction);
  trader().model.OnStopEditBegun(*position);
  StopEdit edit(account().stops(), *position, {});
  InsideBox();
  StopOrderPointer stops;
  if (OneIn(3) && edit.position()) {
    stops = edit.position()->stops;
    for (StopOrder& entry : stops.entries) {
      if (entry.HasStopLoss() && OneIn(2)) entry.stop_price -= gain * market.quote.tick;
    }
  }
  for (int entry = Roll(0, 3); entry > 0 && edit.position(); --entry) {
    stops.AddEntry(
        {.volume = Roll(1, 3),
         .stop_price = OneIn(4) ? 0 : market.Price(0) - gain * Roll(1, 6) * market.quote.tick,
         .float_step = Roll(0, 3) * market.quote.tick,
         .take_profit_price = OneIn(2) ? 0 : market.Price(gain * Roll(1, 8)),
         .expiry_day = OneIn(2) ? 0 : account().trading_day()},
        market.Price(0));
  }
  if (!edit.position()) return;
  trader().model.OnStopsEdited(*edit.position(), edit.position()->stops, stops);
  if (edit.Save(stops)) trader().model.Adopt(account());
}

void FaultyDay::AddCondition() {
  constexpr TaskPriceKind kModes[] = {TaskPriceKind::kOpposite, TaskPriceKind::kFixed,
                                      TaskPriceKind::kQueue, TaskPriceKind::kMarket};
  const OrderTicket ticket = AnyTicket();
  const Market& market = MarketOf(ticket.instrument_id);
  const bool with_stop = ticket.offset == OffsetFlag::kOpen && OneIn(2);
  ConditionOrder order{
      .instrument_id = ticket.instrument_id,
      .direction = ticket.direction,
      .offset = ticket.offset,
      .hedge = ticket.hedge,
      .price_source = static_cast<PriceSource>(Roll(0, 2)),
      .confirmations = static_cast<uint8_t>(Roll(1, 3)),
      .kind = OneIn(2) ? ConditionKind::kRising : ConditionKind::kFalling,
      .price_mode = kModes[Roll(0, 3)],
      .reorder = OneIn(2),
      .volume = ticket.volume,
      .time_out = Roll(0, 2),
      .valid_until = OneIn(2) ? 0 : account().trading_day(),
      .trigger_price = market.Price(Roll(-6, 6)),
      .order_price = market.Price(Roll(-4, 4)),
      .stop_loss = with_stop ? market.Price(-SignOf(ticket.direction) * Roll(4, 9)) : 0,
      .created = TradeTimeNow()};
  if (OneIn(5)) {
    order.kind = ConditionKind::kAtTime;
    order.SetTriggerTime(CTime32::FromSystemTime(
        ToCalendar(UtcNow() + std::chrono::seconds(Roll(-70, 10)), kChinaZone)));
  }
  const std::optional<ConditionKey> added = account().conditions().Add(order);
  ASSERT_TRUE(added);
  trader().causes.ForgetCondition(added->number);
  trader().model.Adopt(account());
}

void FaultyDay::AddServerCondition() {
  const OrderTicket ticket = AnyTicket();
  const CContractInfo* contract = account().contracts().FindTradableContract(ticket.instrument_id);
  if (!contract) return;
  uncertain_.insert(ticket.instrument_id.view());
  account().orders().InsertServerCondition(
      {.order = {contract->exchange_id, ticket.instrument_id, ticket.direction, ticket.offset,
                 ticket.hedge, ticket.price.type, ticket.price.value, ticket.volume},
       .trigger_price = MarketOf(ticket.instrument_id).Price(Roll(1, 6))});
}

void FaultyDay::ChangeCondition() {
  ConditionOrderBook& conditions = account().conditions();
  const ConditionOrder* order = AnyOf(conditions.all());
  if (!order) return;
  const ConditionKey keys[] = {order->key()};
  if (!order->IsOnServer() && !order->IsFinished() && order->stop_loss == 0 &&
      order->stock.IsValid() && session_->link_up() && OneIn(2)) {
    if (IsClosing(order->offset)) {
      trader().causes.EndOpenings(
          [&](GbkView code, TradeDirection) { return SameContract(code, order->instrument_id); });
    }
    trader().model.OnFiredByHand(*order);
    EXPECT_TRUE(conditions.FireByHand(keys));
    return;
  }
  const bool may_order_again = conditions.MayOrderAgain(keys[0]);
  if (!conditions.SetPaused(keys, OneIn(2))) {
    conditions.Delete(keys);
    if (may_order_again) trader().causes.EndCondition(keys[0].number);
  }
  trader().model.Adopt(account());
}

void FaultyDay::ChangeSettings() {
  TradeSettings settings = account().settings();
  for (int* choice : {&settings.stop_l_price, &settings.stop_p_price}) *choice = Roll(0, 3);
  for (int* count : {&settings.stop_trigger_l, &settings.stop_trigger_p}) *count = Roll(1, 2);
  for (bool* again : {&settings.re_input_order, &settings.re_input_order_s}) *again = OneIn(2);
  settings.stop_trigger_method_l = Roll(0, 1);
  settings.stop_expired_default = Roll(0, 1);
  settings.time_out = Roll(1, 2);
  // Without one, a rest that waits for it is placed at once.
  settings.time_out_s = Roll(account().tasks().task_count() > 0, 2);
  std::ignore = account().ApplySettings(settings);
  trader().model.AwaitQuotes();
}

void FaultyDay::Refresh() {
  if (account().tasks().state() == OrderTaskRunner::State::kFailed) account().tasks().Dismiss();
  account().refresh().StartByHand();
}

}  // namespace vexa
