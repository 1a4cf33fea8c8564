#include "plain_model.h"

#include <gtest/gtest.h>

#include <QRegularExpression>

#include "tradesession/log/trade_time.h"

namespace vexa {
namespace {

int64_t TicksOf(double price, double tick) { return std::llround(price / tick); }

// Trailing may leave them a hair apart.
std::array<int64_t, 3> PricesOf(const StopOrder& entry) {
  constexpr double kFinerThanAnyTick = 0.001;
  return {TicksOf(entry.stop_price, kFinerThanAnyTick),
          TicksOf(entry.float_step, kFinerThanAnyTick),
          TicksOf(entry.take_profit_price, kFinerThanAnyTick)};
}

// One element for each lot.
std::multiset<std::array<int64_t, 3>> LotsOf(const StopOrderPointer& stops) {
  std::multiset<std::array<int64_t, 3>> lots;
  for (const StopOrder& entry : stops.entries) {
    for (int lot = 0; lot < entry.volume; ++lot) lots.insert(PricesOf(entry));
  }
  return lots;
}

int LotsBeyond(const StopOrderPointer& expected, const StopOrderPointer& stops) {
  std::vector<std::array<int64_t, 3>> unforeseen;
  std::ranges::set_difference(LotsOf(stops), LotsOf(expected), std::back_inserter(unforeseen));
  return static_cast<int>(unforeseen.size());
}

int HeldByOrders(const InvestorPosition_Lite& position) {
  return position.volume - position.ClosableVolume();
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

// Notices do not tell hedges apart.
QString NameOf(GbkView code, const QString& side) { return code.ToQString() + side; }

int LotsOf(const StopOrderPointer& stops, const StopOrder& wanted) {
  int lots = 0;
  for (const StopOrder& entry : stops.entries) {
    lots += PricesOf(entry) == PricesOf(wanted) ? entry.volume : 0;
  }
  return lots;
}

// Lots of two fills may have stops of the same prices.
std::pair<PositionKey, std::array<int64_t, 6>> TermsOf(const PositionKey& position,
                                                       const StopOrder& entry) {
  const auto [loss, step, profit] = PricesOf(entry);
  return {position,
          {loss, step, profit, TicksOf(entry.float_base, 0.001), entry.last_at_fill,
           entry.traded_at_fill}};
}

OrderPrice PriceOfType(bool at_market) { return at_market ? OrderPrice::Market() : OrderPrice(); }

}  // namespace

bool TickQuote::IsLockedAgainst(TradeDirection direction) const {
  if (past.empty()) return false;
  const Ticks& now = past[0];
  return direction == TradeDirection::kBuy ? now.ask == 0 && now.bid == limit_up
                                           : now.bid == 0 && now.ask == limit_down;
}

bool TickQuote::HasPriceFor(TradeDirection direction, bool in_queue) const {
  const bool at_ask = (direction == TradeDirection::kBuy) != in_queue;
  return !past.empty() && (at_ask ? past[0].ask : past[0].bid) != 0;
}

bool TickQuote::Reached(PriceSource source, int way, int64_t trigger, int count,
                        const BoughtAt* bought) const {
  const auto price = source == PriceSource::kLast  ? &Ticks::last
                     : source == PriceSource::kBid ? &Ticks::bid
                                                   : &Ticks::ask;
  const auto reaches = [&](int64_t ticks) { return ticks != 0 && way * (ticks - trigger) >= 0; };
  // The present quote, and those that stood as the last trades came.
  std::vector<Ticks> quotes;
  for (auto quote = past.begin(); quote != past.end() && std::ssize(quotes) < count; ++quote) {
    if (quotes.empty() || !quotes.back().IsOfSameTrade(*quote)) quotes.push_back(*quote);
  }
  if (std::ssize(quotes) < count) return false;
  const bool by_last = price == &Ticks::last || quotes[0].*price == 0;
  const bool is_old =
      (by_last && quotes[0].from_before_break) ||
      (bought && std::any_of(quotes.begin(), quotes.end() - !by_last, [&](const Ticks& quote) {
         return quote.IsOfSameTrade(bought->quote);
       }));
  return reaches(by_last ? quotes[0].last : quotes[0].*price) &&
         (!is_old || reaches(way > 0 ? quotes[0].bid : quotes[0].ask)) &&
         std::all_of(quotes.begin() + 1, quotes.end(),
                     [&](const Ticks& earlier) { return reaches(earlier.*price); });
}

void PlainModel::Open() {
  // What the last session had left to order of them has ended with it.
  for (const auto& [number, fired] : fired_stops_) {
    if (removed_.contains(number)) OnGivenUp(fired.position);
  }
  pauses_.clear();
  edited_.clear();
  fired_stops_.clear();
  removed_.clear();
  terms_seen_.clear();
  told_.clear();
  positions_loaded_ = conditions_loaded_ = false;
  counted_fills_.clear();
  list_.clear();
  for (auto& [key, holding] : holdings_) holding.armed = 0;
}

void PlainModel::OnReply(const TradeReply& reply, TradeSession& session) {
  TradeAccount& account = *session.account();
  if (const auto* fill = reply.As<Trade_Lite>()) {
    const bool is_new = counted_fills_.insert(fill->trade_id.view()).second;
    if (positions_loaded_) known_fills_.emplace(fill->trading_day, fill->trade_id.view());
    if (is_new && reply.code == ReplyCode::kFillPush) OnFill(*fill, account);
  } else if (reply.code == ReplyCode::kPosition && !reply.failed) {
    const auto* record = reply.As<PostedPositionRecord>();
    record ? list_.push_back(*record) : OnPositionList(account);
  } else if (reply.code == ReplyCode::kInstrument && reply.IsEndOfList()) {
    conditions_just_loaded_ = session.stage() == TradeStage::kLoadingContracts;
  } else if (const auto* order = reply.As<CVexaOrderField>()) {
    // What it has held may be another's before the step is over.
    if (IsClosing(order->offset) && !IsOrderWorking(*order)) {
      edited_.insert(PositionKey::AffectedBy(*order));
    }
  } else if (reply.As<ExchangeTradingState>() && session.IsTradeLoggedIn()) {
    // What it has refused while it was closed may be tried again at once.
    for (Pause& pause : pauses_) pause.fewest_refusals = 0;
    testing_ = &session.settings();
    by_clock_ = true;
  }
}

void PlainModel::OnFill(const Trade_Lite& fill, TradeAccount& account) {
  const PositionKey position = PositionKey::AffectedBy(fill);
  if (causes_.IsOfStop(fill.order_number)) covered_[position] -= fill.volume;
  const bool tradable = account.contracts().FindTradableContract(fill.instrument_id);
  if (positions_loaded_ && !tradable) return;
  Holding& holding = holdings_[position];
  const bool opens = fill.offset == OffsetFlag::kOpen;
  if (positions_loaded_) {
    holding.volume = std::max(holding.volume + (opens ? fill.volume : -fill.volume), 0);
  }
  if (IsClosing(fill.offset)) {
    holding.held_by_orders = std::max(holding.held_by_orders - fill.volume, 0);
  }
  causes_.OnFill(fill, holding.volume, account.book());
  const bool by_order = causes_.ArmsStop(fill.order_number);
  const bool is_armed = by_order || HasAutomaticStops(fill.instrument_id);
  if (opens && is_armed) {
    holding.armed += fill.volume;
    // Its lots may have joined one that has paused, which is then another to the user.
    OnOrderTaken(position);
    ForgetTold(position);
  }
  if (opens) {
    // Stops that lack lots may take these at the next quote.
    if (!is_armed) await_quote_.insert(fill.instrument_id.view());
    bought_at_tick_[fill.instrument_id.view()] = TickCount();
    // Without a quote, they are tested a second later.
    edited_.insert(position);
    const TickQuote& quote = *quotes_.at(fill.instrument_id.view());
    if (!quote.past.empty()) just_bought_.insert_or_assign(position, BoughtAt{quote.past[0]});
  }
  stops_unknown_ |= by_order && (!order_file_sound_ || !positions_loaded_);
  stops_unknown_ |= causes_.MayArmStop(fill.order_number);
}

void PlainModel::FollowEarlierStops(const TradeBook& book) {
  std::vector<Trade_Lite> unseen(book.fills().begin(), book.fills().end());
  std::erase_if(unseen, [this](const Trade_Lite& fill) {
    return !known_fills_.emplace(fill.trading_day, fill.trade_id.view()).second;
  });
  // By the list, as the last session may not have known all lots.
  std::map<PositionKey, int> held_before;
  for (const PostedPositionRecord& record : list_) {
    held_before[{record.instrument_id, record.direction, record.hedge}] = record.volume;
  }
  for (const Trade_Lite& fill : unseen) {
    held_before[PositionKey::AffectedBy(fill)] +=
        fill.offset == OffsetFlag::kOpen ? -fill.volume : fill.volume;
  }
  for (const Trade_Lite& fill : unseen) {
    const auto start = held_before.extract(PositionKey::AffectedBy(fill));
    if (!start) continue;
    Holding& holding = holdings_[start.key()];
    CloseOutOfSight(start.key(), holding.volume - start.mapped());
    holding.volume = std::max(start.mapped(), 0);
    holding.stops.Sort(start.key().direction);
    holding.stops.TrimToVolume(holding.volume);
  }
  for (const Trade_Lite& fill : unseen) {
    const PositionKey key = PositionKey::AffectedBy(fill);
    const bool opens = fill.offset == OffsetFlag::kOpen;
    const CVexaOrderField* order = book.FindOrder(fill.order_number);
    const bool by_stop = !opens && order && causes_.WasOfStop(*order);
    // Its lots get the stops of their order, unless others may have closed them since.
    stops_unknown_ |= opens && causes_.ArmsStop(fill.order_number);
    int& held = holdings_[key].volume;
    held = std::max(held + (opens ? fill.volume : -fill.volume), 0);
    holdings_[key].stops.Sort(key.direction);
    holdings_[key].stops.TrimToVolume(held);
    const int lots = by_stop ? std::min(fill.volume, fired_[key]) : 0;
    covered_[key] = std::min(covered_[key] - lots, held);
    fired_[key] = std::min(fired_[key] - lots, held);
  }
  causes_.ForgetEarlierStops();
}

void PlainModel::OnPositionList(const TradeAccount& account) {
  for (auto& [key, holding] : holdings_) {
    std::erase_if(holding.stops.entries, [&](const StopOrder& entry) {
      return entry.expiry_day != 0 && entry.expiry_day < account.trading_day();
    });
  }
  if (!positions_loaded_) FollowEarlierStops(account.book());
  std::map<PositionKey, int> held;
  for (auto& [key, holding] : holdings_) held[key] = std::exchange(holding.volume, 0);
  for (const PostedPositionRecord& record : std::exchange(list_, {})) {
    holdings_[{record.instrument_id, record.direction, record.hedge}].volume = record.volume;
  }
  for (const auto& [key, lots] : held) {
    CloseOutOfSight(key, lots - holdings_[key].volume);
    if (lots < holdings_[key].volume) await_quote_.insert(key.instrument_id.view());
  }
  if (std::exchange(positions_loaded_, true)) return;
  // Stops of earlier fills come only now.
  for (auto& [position, bought] : just_bought_) {
    const TickQuote& quote = *quotes_.at(position.instrument_id.view());
    if (!quote.past.empty()) bought.quote = quote.past[0];
  }
  if (!std::exchange(stop_files_sound_, true)) {
    stops_unknown_ = true;
    for (auto& [terms, trade] : bought_at_) trade.is_sure = false;
  }
  left_bare_.clear();
  const bool is_known = std::exchange(end_saved_, true);
  stops_unknown_ |= !is_known;
  for (const auto& [key, lots] : fired_) {
    left_bare_[NameOf(key.instrument_id.view(), PositionSideName(key.direction))] +=
        is_known ? lots : holdings_[key].volume;
  }
}

void PlainModel::CloseOutOfSight(const PositionKey& position, int lots) {
  const int by_stops = std::clamp(lots, 0, fired_[position]);
  covered_[position] -= by_stops;
  fired_[position] -= by_stops;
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
  if (!session.IsTradeLoggedIn()) return;
  const bool may_have_traded = quote.past.size() < 2 || quote.past[0].traded > quote.past[1].traded;
  for (Pause& pause : pauses_) {
    // A market that has been at rest takes orders again.
    const bool is_of_it = pause.stop.position.instrument_id.view() == quote.code;
    if (may_have_traded && is_of_it) pause.fewest_refusals = 0;
  }
  TestAll(quote, session, session.link_up());
  if (testing_) tested_ = quote.code;
}

void PlainModel::TestAll(const TickQuote& quote, TradeSession& session, bool link_up) {
  by_clock_ = false;
  TradeAccount* account = session.account();
  if (quote.past.empty() || quote.past[0].last == 0) return;
  if (!account->contracts().FindTradableContract(quote.code)) return;
  for (const InvestorPosition_Lite& position : account->book().positions()) {
    if (position.instrument_id.view() == quote.code && !account->stops().IsBeingEdited(position)) {
      Trail(quote, position, holdings_[position].stops);
    }
  }
  await_quote_.erase(quote.code);
  if (!link_up || !session.gateway().TradeIsLinkUp()) return;
  testing_ = &session.settings();
  for (const ConditionOrder& listed : account->conditions().all()) {
    if (!listed.WatchesPrice() || listed.instrument_id.view() != quote.code) continue;
    ConditionOrder& order = conditions_[listed.number];
    if (order.state == ConditionState::kArmed &&
        quote.Reached(order.price_source, order.kind == ConditionKind::kRising ? 1 : -1,
                      TicksOf(order.trigger_price, quote.tick), order.confirmations)) {
      Fire(order, ConditionState::kFired);
    }
  }
}

void PlainModel::AwaitQuotes() {
  for (const auto& [code, quote] : quotes_) await_quote_.insert(code);
}

const BoughtAt* PlainModel::FindBought(const PositionKey& position, const StopOrder& entry) const {
  const auto bought = bought_at_.find(TermsOf(position, entry));
  return bought != bought_at_.end() ? &bought->second : nullptr;
}

const BoughtAt* PlainModel::OldPriceFor(const PositionKey& position, const StopOrder& entry) const {
  const BoughtAt* bought = FindBought(position, entry);
  const Ticks& now = quotes_.at(position.instrument_id.view())->past[0];
  return bought && now.IsOfSameTrade(bought->quote) ? bought : nullptr;
}

void PlainModel::NoteBought(const InvestorPosition_Lite& position, const StopOrderPointer& before) {
  const TickQuote& quote = *quotes_.at(position.instrument_id.view());
  const auto bought = just_bought_.find(position);
  for (const StopOrder& entry : position.stops.entries) {
    const StopTerms terms = TermsOf(position, entry);
    const auto is_alike = [&](const StopOrder& one) { return TermsOf(position, one) == terms; };
    const auto alike = std::ranges::count_if(before.entries, is_alike);
    if (alike == std::ranges::count_if(position.stops.entries, is_alike)) continue;
    if (bought != just_bought_.end()) {
      bought_at_.insert_or_assign(terms, BoughtAt{bought->second.quote, alike == 0});
    } else if (stops_unknown_ && !quote.past.empty()) {
      bought_at_.insert_or_assign(terms, BoughtAt{quote.past[0], false});
    }
  }
}

void PlainModel::Trail(const TickQuote& quote, const PositionKey& position,
                       StopOrderPointer& stops) {
  if (quote.past.empty() || quote.past[0].last == 0) return;
  const int gain = SignOf(position.direction);
  const auto ticks = [&](double price) { return TicksOf(price, quote.tick); };
  for (StopOrder& entry : stops.entries) {
    if (const BoughtAt* old = OldPriceFor(position, entry)) {
      stops_unknown_ |= !old->is_sure;
      continue;
    }
    while (entry.Trails() &&
           gain * (quote.past[0].last - ticks(entry.float_base)) >= ticks(entry.float_step)) {
      entry.float_base += gain * entry.float_step;
      entry.stop_price += gain * entry.float_step;
    }
  }
}

std::optional<OrderPriceType> PlainModel::OrderDueFor(const PositionKey& position,
                                                      const StopOrder& entry,
                                                      const BoughtAt* bought) const {
  const auto known = quotes_.find(position.instrument_id.view());
  if (!testing_ || known == quotes_.end()) return std::nullopt;
  const TickQuote& quote = *known->second;
  const int gain = SignOf(position.direction);
  const auto reached = [&](double price, int way, int method, int count) {
    const PriceSource own = gain > 0 ? PriceSource::kBid : PriceSource::kAsk;
    return price != 0 && quote.Reached(method == 1 ? own : PriceSource::kLast, way,
                                       TicksOf(price, quote.tick), count, bought);
  };
  const bool loss =
      reached(entry.stop_price, -gain, testing_->stop_trigger_method_l, testing_->stop_trigger_l);
  if (!loss && !reached(entry.take_profit_price, gain, testing_->stop_trigger_method_p,
                        testing_->stop_trigger_p)) {
    return std::nullopt;
  }
  const int choice = loss ? testing_->stop_l_price : testing_->stop_p_price;
  const TradeDirection direction = ClosingDirection(position.direction);
  if (choice == TradeSettings::kStopAtTrigger || quote.IsLockedAgainst(direction)) {
    return OrderPriceType::kLimit;
  }
  if (!quote.HasPriceFor(direction, choice == TradeSettings::kStopAtQueue)) return std::nullopt;
  return choice == TradeSettings::kStopAtAnyPrice ? OrderPriceType::kAnyPrice
                                                  : OrderPriceType::kLimit;
}

bool PlainModel::MayBeDue(const PositionKey& position, const StopOrder& entry,
                          OrderPriceType type) const {
  const BoughtAt* bought = FindBought(position, entry);
  return OrderDueFor(position, entry, bought) == type ||
         (bought && !bought->is_sure && OrderDueFor(position, entry, nullptr) == type);
}

// It closes all its lots, or else all that are free. What large stops have yet to order is not.
bool PlainModel::TakeFired(const OrderRequest& order, const OrderScript& task,
                           const TradeBook& book) {
  const int free = book.ClosableVolume(order.instrument_id, order.direction, order.hedge);
  const PositionKey position = PositionKey::AffectedBy(order);
  const InvestorPosition_Lite* held = book.FindPosition(position);
  const bool has_new_lots = held && HeldByOrders(*held) < holdings_[position].held_by_orders;
  if (by_clock_ && !HasPaused(position) && !has_new_lots) return false;
  StopOrderPointer& stops = holdings_[position].stops;
  if (by_clock_) Trail(*quotes_.at(order.instrument_id.view()), position, stops);
  const int spoken_for = causes_.LotsAdrift(position, book);
  const StopOrder& leaving = task.stop()->entry;
  const auto part = std::ranges::find(stops.entries, PricesOf(leaving), PricesOf);
  // One that has come back in two parts has another number in one of them.
  if (!stops.Find(leaving.number) && part != stops.entries.end()) part->number = leaving.number;
  for (StopOrder& entry : stops.entries) {
    const Pause* pause = FindPause(entry);
    const BoughtAt* old = OldPriceFor(position, entry);
    // Then it may also have trailed.
    const bool may_count = old && !old->is_sure;
    if (entry.number != leaving.number || task.volume > std::min(entry.volume, free) ||
        task.volume < std::min(entry.volume, free - spoken_for) || (pause && pause->MustLast()) ||
        (!may_count && !MayBeDue(position, entry, order.price_type))) {
      continue;
    }
    fired_stops_.insert_or_assign(entry.number, FiredLots{position, may_count ? leaving : entry});
    ++fired_count_;
    entry.volume -= task.volume;
    return true;
  }
  // What its last order has left may have come back to the list in this very step.
  const auto fired = fired_stops_.find(leaving.number);
  return fired != fired_stops_.end() && task.volume <= spoken_for &&
         OrderDueFor(position, fired->second.entry, nullptr) == order.price_type;
}

void PlainModel::OnOrderTaken(const PositionKey& position) {
  for (Pause& pause : pauses_) {
    if (pause.stop.position == position) pause.fewest_refusals = 0;
  }
}

// Each entry has each reason told once, of whatever lots. After an order it may be news again.
void PlainModel::OnTold(const QString& line) {
  static const QRegularExpression kEnded(
      "对 (\\S+)\\((.),.*的止损止盈已触发，(\\d+)手(没有成交|还未平仓)");
  static const QRegularExpression kNamed("^(\\S+) (.)持仓(\\d+)手");
  for (const QRegularExpression& end : {kEnded, kNamed}) {
    const QRegularExpressionMatch match = end.match(line);
    if (!match.hasMatch()) continue;
    untold_[match.captured(1) + match.captured(2)] -= match.captured(3).toInt();
  }
  const QRegularExpressionMatch bare = kNamed.match(line);
  if (bare.hasMatch() && bare.capturedLength() == line.size()) {
    int& left = left_bare_[bare.captured(1) + bare.captured(2)];
    EXPECT_GE(left -= bare.captured(3).toInt(), 0) << line.toStdString();
  }
  if (!line.contains("手没有下单：")) return;
  for (const auto& [position, terms] : terms_seen_) {
    if (!line.startsWith(DescribePositionTask(position, {}))) continue;
    const int times = ++told_[QString(line).remove(QRegularExpression("\\d+手"))];
    EXPECT_LE(times, std::ssize(terms) + causes_.OrdersOfStops(position)) << line.toStdString();
  }
}

void PlainModel::ForgetTold(const PositionKey& position) {
  std::erase_if(told_, [&](const auto& told) {
    return told.first.startsWith(DescribePositionTask(position, {}));
  });
}

uint32_t PlainModel::Pause::LengthAfter(int refusals) {
  constexpr int kLongest = 60;
  return refusals > 0 ? 1000 * std::min(1 << std::min(refusals - 1, 6), kLongest) : 0;
}

PlainModel::Pause* PlainModel::FindPause(const StopOrder& entry) {
  const auto found = std::ranges::find_if(
      pauses_, [&](const Pause& pause) { return pause.stop.entry.number == entry.number; });
  return found != pauses_.end() ? &*found : nullptr;
}

bool PlainModel::HasPaused(const PositionKey& position) const {
  return edited_.contains(position) || std::ranges::any_of(pauses_, [&](const Pause& pause) {
           return pause.stop.position == position;
         });
}

void PlainModel::OnStopsEdited(const PositionKey& position, const StopOrderPointer& before,
                               StopOrderPointer after) {
  after.RemoveInvalid();
  OnGivenUp(position);
  // One with the same terms is another, of which the user may be told anew.
  ForgetTold(position);
  const bool removes_all = after.entries.empty() && !before.entries.empty();
  for (auto& [number, fired] : fired_stops_) {
    if (fired.position != position) continue;
    const StopOrder* kept = after.Find(number);
    if (kept) fired.entry = *kept;
    // An edited one does not pause.
    if (Pause* pause = kept ? FindPause(*kept) : nullptr) pause->fewest_refusals = 0;
    if (!kept && (removes_all || before.Find(number))) removed_.insert(number);
  }
  // Every price counts for what he adds. What he changes keeps its fill.
  for (const StopOrder& entry : after.entries) {
    const StopOrder* changed = before.Find(entry.number);
    const auto bought = changed ? bought_at_.find(TermsOf(position, *changed)) : bought_at_.end();
    if (bought != bought_at_.end()) {
      bought_at_.insert_or_assign(TermsOf(position, entry), bought->second);
    } else {
      bought_at_.erase(TermsOf(position, entry));
    }
  }
}

void PlainModel::TakeBack(const OrderCauses::LostOrder& order) {
  const FiredLots& stop = order.stop;
  if (removed_.contains(stop.entry.number)) {
    OnGivenUp(stop.position);
  } else {
    Holding& holding = holdings_[stop.position];
    const StopOrder* rest = holding.stops.Find(stop.entry.number);
    StopOrder returned = rest ? *rest : fired_stops_.at(stop.entry.number).entry;
    returned.volume = stop.entry.volume;
    holding.stops.FillIn(returned, 0, holding.volume);
  }
  if (order.refused) NotePause(stop, true);
}

void PlainModel::NotePause(const FiredLots& stop, bool is_sure) {
  Pause* known = FindPause(stop.entry);
  Pause& pause = known ? *known : pauses_.emplace_back(Pause{stop});
  pause.since = TickCount();
  pause.fewest_refusals = is_sure ? pause.fewest_refusals + 1 : 0;
  ++pause.most_refusals;
}

// Those that are reached by the quote which has just come, or within a second by any.
void PlainModel::ExpectAllHaveFired(TradeAccount& account) {
  const bool by_clock = std::exchange(second_passed_, false);
  for (const InvestorPosition_Lite& position : account.book().positions()) {
    const Gbk code = position.instrument_id.view();
    constexpr uint32_t kTestedWithin = 2000;
    const bool tested = by_clock ? !await_quote_.contains(code) &&
                                       TickCount() - bought_at_tick_[code] >= kTestedWithin
                                 : tested_ && code == *tested_;
    const int free = position.ClosableVolume() - causes_.LotsAdrift(position, account.book());
    if (!tested || !position.stock.IsValid() || free < 1 ||
        account.stops().IsBeingEdited(position)) {
      continue;
    }
    for (const StopOrder& entry : position.stops.entries) {
      const Pause* pause = FindPause(entry);
      // A refused one waits for another quote.
      EXPECT_TRUE((pause && (by_clock || pause->MayLast())) ||
                  !OrderDueFor(position, entry, FindBought(position, entry)))
          << "a stop of " << position.instrument_id.raw << " has not fired"
          << (by_clock ? " within a second" : "");
    }
  }
}

void PlainModel::OnLinkReplaced(const TradeAccount& account) {
  causes_.OnLinkReplaced();
  for (const OrderCauses::LostOrder& order : causes_.TakeLostOrders(account, false))
    TakeBack(order);
}

void PlainModel::OnSecond(TradeSession& session) {
  if (!session.IsTradeLoggedIn() || !session.link_up()) return;
  if (!session.gateway().TradeIsLinkUp()) return;
  by_clock_ = in_second_ = true;
  testing_ = &session.settings();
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

void PlainModel::OnSecondPassed(TradeSession& session) {
  second_passed_ = std::exchange(in_second_, false) && session.IsTradeLoggedIn() &&
                   session.link_up() && session.gateway().TradeIsLinkUp();
}

void PlainModel::OnFiredByHand(const ConditionOrder& order) {
  Fire(conditions_[order.number], ConditionState::kFiredByHand);
}

void PlainModel::Fire(ConditionOrder& order, ConditionState state) {
  order.state = state;
  ++fired_count_;
  const bool by_itself = state == ConditionState::kFired;
  const ExpectedOrder expected = {
      .ticket = {order.instrument_id, order.direction, order.offset, order.hedge,
                 PriceOfType(order.price_mode == TaskPriceKind::kMarket), order.volume},
      .of_task = true,
      .repeats = by_itself,
      .stop_loss = order.stop_loss};
  // How much of it there is to close, its task finds out.
  if (IsClosing(order.offset)) return causes_.ExpectLater(expected);
  const bool in_queue = order.price_mode == TaskPriceKind::kQueue;
  const bool is_quoted = in_queue || order.price_mode == TaskPriceKind::kOpposite;
  if (!is_quoted ||
      quotes_.at(order.instrument_id.view())->HasPriceFor(order.direction, in_queue)) {
    causes_.Expect(expected);
  } else if (by_itself) {
    causes_.ExpectLater(expected);
  }
}

void PlainModel::Check(TradeAccount& account) {
  if (std::exchange(conditions_just_loaded_, false)) OnContractList(account);
  if (conditions_loaded_) CheckConditions(account);
  const std::vector<OrderCauses::LostOrder> lost = causes_.TakeLostOrders(account);
  for (const OrderCauses::LostOrder& order : lost) TakeBack(order);
  if (lost.empty()) ExpectAllHaveFired(account);
  by_clock_ = in_second_;
  testing_ = in_second_ ? &account.settings() : nullptr;
  tested_.reset();
  if (!positions_loaded_) return;
  const LotCounts under_way = account.tasks().LotsOfFiredStops();
  for (const auto& [key, holding] : holdings_) {
    CheckCover(key, account, under_way);
    const InvestorPosition_Lite* position = account.book().FindPosition(key);
    ASSERT_EQ(position ? position->volume : 0, holding.volume) << key.instrument_id.raw;
    if (!position) continue;
    NoteBought(*position, holding.stops);
    CheckStops(holding, *position, account.book());
    if (HeldByOrders(*position) < holding.held_by_orders) edited_.insert(key);
  }
  just_bought_.clear();
  by_user_.clear();
  causes_.DropOldLots(account);
  Adopt(account);
}

void PlainModel::CheckCover(const PositionKey& key, const TradeAccount& account,
                            const LotCounts& under_way) {
  const InvestorPosition_Lite* position = account.book().FindPosition(key);
  const auto fired = under_way.find(key);
  const int held = position ? position->volume : 0;
  fired_[key] =
      (fired != under_way.end() ? fired->second : 0) + causes_.LotsAwaited(key, account.book());
  const int now = (position ? position->stops.TotalVolume() : 0) + fired_[key];
  // A rest that waits may want a lot that the list covers, too.
  const int lost = std::min(held, std::exchange(covered_[key], std::min(now, held))) - now;
  if (lost < 1 || stops_unknown_ || by_user_.contains(key)) return;
  const bool any_removed = std::ranges::any_of(fired_stops_, [&](const auto& fired) {
    return fired.second.position == key && removed_.contains(fired.first);
  });
  if (!any_removed && !causes_.TakeEndByUser(key, account)) {
    untold_[NameOf(key.instrument_id.view(), PositionSideName(key.direction))] += lost;
  }
}

void PlainModel::ExpectAllTold() {
  for (const auto& [name, lots] : std::exchange(untold_, {})) {
    EXPECT_LE(lots, 0) << "lots of " << name.toStdString() << " have lost their stop out of sight";
  }
}

// No lot has lost its stop but to an order, and none has got one from nowhere.
void PlainModel::CheckStops(const Holding& expected, const InvestorPosition_Lite& position,
                            const TradeBook& book) {
  const StopOrderPointer& stops = position.stops;
  EXPECT_LE(stops.StopLossVolume(), position.volume);
  const int most_added = expected.armed + causes_.LotsAdrift(position, book);
  for (const StopOrder& entry : stops.entries) {
    const bool is_back =
        most_added > expected.armed && LotsOf(stops, entry) > LotsOf(expected.stops, entry);
    if (is_back) NotePause({position, entry}, false);
  }
  if (stops_unknown_) return;
  const int losses = expected.stops.StopLossVolume();
  EXPECT_GE(stops.StopLossVolume(), std::min(losses + expected.armed, position.volume));
  EXPECT_LE(stops.StopLossVolume(), losses + most_added);
  const int room = position.volume - (stops.TakeProfitVolume() - BareTakeProfits(stops));
  EXPECT_GE(BareTakeProfits(stops), std::min(BareTakeProfits(expected.stops), room));
  // After a pause stops are tested, and trail, without a quote.
  StopOrderPointer trailed = expected.stops;
  if (HasPaused(position)) Trail(*quotes_.at(position.instrument_id.view()), position, trailed);
  EXPECT_LE(std::min(LotsBeyond(expected.stops, stops), LotsBeyond(trailed, stops)), most_added);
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
    holdings_[position] = {position.volume, position.stops, HeldByOrders(position)};
    for (const StopOrder& entry : position.stops.entries) {
      terms_seen_[position].insert({1.0 * entry.number, entry.stop_price, entry.float_step,
                                    entry.take_profit_price, 1.0 * (entry.expiry_day == 0)});
    }
  }
  stops_unknown_ = false;
}

}  // namespace vexa
