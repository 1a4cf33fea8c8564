#include "plain_model.h"

#include <gtest/gtest.h>

#include "tradesession/trade_time.h"

namespace vexa {
namespace {

int64_t TicksOf(double price, double tick) { return std::llround(price / tick); }

bool ReachedInARow(const TickQuote& quote, PriceSource source, int way, int64_t trigger,
                   int count) {
  const int spread = source == PriceSource::kAsk ? 1 : 0;
  return std::ssize(quote.lasts) >= count &&
         std::all_of(quote.lasts.begin(), quote.lasts.begin() + count, [&](int64_t last) {
           return last != 0 && way * (last + spread - trigger) >= 0;
         });
}

// One element for each lot.
std::multiset<std::array<int64_t, 3>> LotsOf(const StopOrderPointer& stops) {
  constexpr double kFinerThanAnyTick = 0.001;
  std::multiset<std::array<int64_t, 3>> lots;
  for (const StopOrder& entry : stops.entries) {
    for (int lot = 0; lot < entry.volume; ++lot) {
      lots.insert({TicksOf(entry.stop_price, kFinerThanAnyTick),
                   TicksOf(entry.float_step, kFinerThanAnyTick),
                   TicksOf(entry.take_profit_price, kFinerThanAnyTick)});
    }
  }
  return lots;
}

int BareTakeProfits(const StopOrderPointer& stops) {
  return stops.TotalVolume() - stops.StopLossVolume();
}

// Neither silver nor PTA, whose keys are much like those of silicon and of the ten-year bond.
bool HasAutomaticStops(GbkView code) { return code == "rb2605" || code == "si2605"; }

bool IsTradingDay(const DateTimeFields& day) {
  return !day.IsWeekend() && std::ranges::count(kHolidays, day.day) == 0;
}

// All the quoted contracts trade in the morning, which is when the simulation takes place.
CTime32 LastTradedTime(CTime32 time_of_day) {
  const DateTimeFields now = TradeTimeNow().ToFields();
  const DateTimeFields time = time_of_day.ToFields();
  DateTimeFields at(now.year, now.month, now.day, time.hour, time.minute, time.second);
  if (at > now) at.PrevDay();
  while (!IsTradingDay(at)) at.PrevDay();
  return CTime32::FromDateTime(at.year, at.month, at.day, at.hour, at.minute, at.second);
}

OrderPrice PriceOfType(bool at_market) { return at_market ? OrderPrice::Market() : OrderPrice(); }

}  // namespace

void PlainModel::Open() {
  positions_loaded_ = conditions_loaded_ = false;
  counted_fills_.clear();
  list_.clear();
  for (auto& [key, holding] : holdings_) holding.armed = 0;
}

void PlainModel::OnReply(const TradeReply& reply, TradeSession& session) {
  TradeAccount& account = *session.account();
  if (const auto* fill = reply.As<Trade_Lite>()) {
    const bool is_new = counted_fills_.insert(fill->trade_id.view()).second;
    if (is_new && reply.code == ReplyCode::kFillPush) OnFill(*fill, account);
  } else if (reply.code == ReplyCode::kPosition && !reply.failed) {
    const auto* record = reply.As<PostedPositionRecord>();
    record ? list_.push_back(*record) : OnPositionList(account.trading_day());
  } else if (reply.code == ReplyCode::kInstrument && reply.IsEndOfList()) {
    conditions_just_loaded_ = session.stage() == TradeStage::kLoadingContracts;
  }
}

void PlainModel::OnFill(const Trade_Lite& fill, TradeAccount& account) {
  const bool tradable = account.contracts().FindTradableContract(fill.instrument_id);
  if (positions_loaded_ && !tradable) return;
  Holding& holding = holdings_[PositionKey::AffectedBy(fill)];
  const bool opens = fill.offset == OffsetFlag::kOpen;
  holding.volume = std::max(holding.volume + (opens ? fill.volume : -fill.volume), 0);
  const bool by_order = causes_.ArmsStop(fill.order_number);
  if (opens && (by_order || HasAutomaticStops(fill.instrument_id))) holding.armed += fill.volume;
  stops_unknown_ |= by_order && (!order_file_sound_ || !positions_loaded_);
}

void PlainModel::OnPositionList(int32_t trading_day) {
  for (auto& [key, holding] : holdings_) {
    holding.volume = 0;
    std::erase_if(holding.stops.entries, [&](const StopOrder& entry) {
      return entry.expiry_day != 0 && entry.expiry_day < trading_day;
    });
  }
  for (const PostedPositionRecord& record : std::exchange(list_, {})) {
    holdings_[{record.instrument_id, record.direction, record.hedge}].volume = record.volume;
  }
  if (!std::exchange(positions_loaded_, true)) {
    stops_unknown_ |= !std::exchange(stop_files_sound_, true);
  }
}

void PlainModel::OnContractList(TradeAccount& account) {
  conditions_loaded_ = true;
  if (!std::exchange(condition_file_sound_, true)) return Adopt(account);
  for (auto& [number, order] : conditions_) {
    const bool lapsed = order.valid_until != 0 && order.valid_until < account.trading_day();
    if (lapsed && !order.IsFinished()) order.state = ConditionState::kExpired;
  }
}

void PlainModel::OnQuote(const TickQuote& quote, TradeSession& session) {
  TestAll(quote, session, session.link_up());
}

void PlainModel::TestAll(const TickQuote& quote, TradeSession& session, bool link_up) {
  TradeAccount* account = session.account();
  if (!session.IsTradeLoggedIn() || quote.lasts[0] == 0) return;
  const bool can_fire = link_up && session.gateway().TradeIsLinkUp();
  if (!account->contracts().FindTradableContract(quote.code)) return;
  for (const InvestorPosition_Lite& position : account->book().positions()) {
    if (position.instrument_id.view() == quote.code && !account->stops().IsBeingEdited(position)) {
      RunStops(quote, position, session, can_fire);
    }
  }
  if (!can_fire) return;
  for (const ConditionOrder& listed : account->conditions().all()) {
    if (!listed.WatchesPrice() || listed.instrument_id.view() != quote.code) continue;
    ConditionOrder& order = conditions_[listed.number];
    if (order.state == ConditionState::kArmed &&
        ReachedInARow(quote, order.price_source, order.kind == ConditionKind::kRising ? 1 : -1,
                      TicksOf(order.trigger_price, quote.tick), order.confirmations)) {
      Fire(order, ConditionState::kFired);
    }
  }
}

void PlainModel::RunStops(const TickQuote& quote, const InvestorPosition_Lite& position,
                          TradeSession& session, bool can_fire) {
  const TradeSettings& settings = session.settings();
  // Those that waited for the link go out with the first stop or condition that fires.
  const bool tasks_may_be_first = !session.link_up() && session.account()->tasks().task_count() > 0;
  // Whether one that was refused fires again depends on its pause.
  const bool may_repeat = causes_.MayRepeatStopOf(position);
  stops_unknown_ |= may_repeat;
  const int gain = SignOf(position.direction);
  const auto ticks = [&](double price) { return TicksOf(price, quote.tick); };
  const auto source = [&](int method) {
    return method == 1 && gain < 0 ? PriceSource::kAsk : PriceSource::kLast;
  };
  int available = position.ClosableVolume();
  std::vector<StopOrder> kept;
  for (StopOrder entry : holdings_[position].stops.entries) {
    while (entry.Trails() &&
           gain * (quote.lasts[0] - ticks(entry.float_base)) >= ticks(entry.float_step)) {
      entry.float_base += gain * entry.float_step;
      entry.stop_price += gain * entry.float_step;
    }
    const bool loss =
        entry.HasStopLoss() && ReachedInARow(quote, source(settings.stop_trigger_method_l), -gain,
                                             ticks(entry.stop_price), settings.stop_trigger_l);
    const bool reached =
        loss || (entry.HasTakeProfit() &&
                 ReachedInARow(quote, source(settings.stop_trigger_method_p), gain,
                               ticks(entry.take_profit_price), settings.stop_trigger_p));
    // It waits for the broker, or for lots that no other order closes.
    const int lots = reached && can_fire ? std::min(entry.volume, available) : 0;
    const int waiting = entry.volume - lots;
    fired_count_ += lots > 0;
    if (waiting > 0) kept.push_back(entry);
    if (waiting > 0) kept.back().volume = waiting;
    if (lots < 1) continue;
    available -= lots;
    const bool at_market = (loss ? settings.stop_l_price : settings.stop_p_price) == 2;
    causes_.Expect({.ticket = {position.instrument_id, ClosingDirection(position.direction),
                               OffsetFlag::kClose, position.hedge, PriceOfType(at_market), lots},
                    .of_task = true,
                    .of_stop = true,
                    .repeats = true,
                    .may_wait = tasks_may_be_first || may_repeat});
    stops_unknown_ |= tasks_may_be_first;
  }
  holdings_[position].stops.entries = kept;
}

void PlainModel::OnSecond(TradeSession& session) {
  stops_unknown_ |= causes_.MayRepeat();
  if (!session.IsTradeLoggedIn() || !session.link_up()) return;
  if (!session.gateway().TradeIsLinkUp()) return;
  for (const ConditionOrder& listed : session.account()->conditions().all()) {
    if (listed.kind != ConditionKind::kAtTime) continue;
    ConditionOrder& order = conditions_[listed.number];
    if (order.state != ConditionState::kArmed) continue;
    const CTime32 due = LastTradedTime(order.TriggerTime());
    const auto due_day = static_cast<int32_t>(due.ToFields().ToYmd());
    if (order.valid_until != 0 && due_day > order.valid_until) continue;
    CTime32 minute_ago = TradeTimeNow();
    minute_ago.PrevMinute();
    if (due > minute_ago) {
      if (listed.stock.IsValid()) Fire(order, ConditionState::kFired);
    } else if (due > order.created && order.valid_until == session.account()->trading_day()) {
      order.state = ConditionState::kExpired;
    }
  }
}

void PlainModel::OnFiredByHand(const ConditionOrder& order) {
  Fire(conditions_[order.number], ConditionState::kFiredByHand);
}

void PlainModel::Fire(ConditionOrder& order, ConditionState state) {
  order.state = state;
  ++fired_count_;
  causes_.Expect({.ticket = {order.instrument_id, order.direction, order.offset, order.hedge,
                             PriceOfType(order.price_mode == TaskPriceKind::kMarket), order.volume},
                  .of_task = true,
                  .repeats = state == ConditionState::kFired,
                  .stop_loss = order.stop_loss});
}

void PlainModel::Check(TradeAccount& account) {
  if (std::exchange(conditions_just_loaded_, false)) OnContractList(account);
  if (conditions_loaded_) CheckConditions(account);
  stops_unknown_ |= causes_.TakeRefusal();
  if (!positions_loaded_) return;
  for (const auto& [key, holding] : holdings_) {
    const InvestorPosition_Lite* position = account.book().FindPosition(key);
    ASSERT_EQ(position ? position->volume : 0, holding.volume) << key.instrument_id.raw;
    if (position) CheckStops(holding, *position);
  }
  Adopt(account);
}

void PlainModel::CheckStops(const Holding& expected, const InvestorPosition_Lite& position) const {
  const StopOrderPointer& stops = position.stops;
  EXPECT_LE(stops.StopLossVolume(), position.volume);
  if (stops_unknown_) return;
  EXPECT_EQ(stops.StopLossVolume(),
            std::min(expected.stops.StopLossVolume() + expected.armed, position.volume));
  const int room = position.volume - (stops.TakeProfitVolume() - BareTakeProfits(stops));
  EXPECT_EQ(BareTakeProfits(stops), std::min(BareTakeProfits(expected.stops), room));
  std::vector<std::array<int64_t, 3>> unforeseen;
  std::ranges::set_difference(LotsOf(stops), LotsOf(expected.stops),
                              std::back_inserter(unforeseen));
  EXPECT_LE(std::ssize(unforeseen), expected.armed);
}

void PlainModel::CheckConditions(TradeAccount& account) {
  std::map<int, ConditionState> listed;
  for (const ConditionOrder& order : account.conditions().all()) {
    if (!order.IsOnServer()) listed[order.number] = order.state;
  }
  std::map<int, ConditionState> expected;
  for (const auto& [number, order] : conditions_) expected[number] = order.state;
  EXPECT_EQ(listed, expected);
}

void PlainModel::Adopt(TradeAccount& account) {
  conditions_.clear();
  for (const ConditionOrder& order : account.conditions().all()) {
    if (!order.IsOnServer()) conditions_[order.number] = order;
  }
  AdoptStops(account);
}

void PlainModel::AdoptStops(TradeAccount& account) {
  if (!positions_loaded_) return;
  holdings_.clear();
  for (const InvestorPosition_Lite& position : account.book().positions()) {
    holdings_[position] = {position.volume, position.stops};
  }
  stops_unknown_ = false;
}

}  // namespace vexa
