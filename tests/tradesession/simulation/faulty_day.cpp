#include "faulty_day.h"

#include <QCoreApplication>
#include <QScopedValueRollback>

#include "core/no_value.h"
#include "platform/os/files/folder.h"
#include "platform/os/format.h"
#include "support/platform/waiting.h"
#include "support/sim/test_simulator.h"
#include "support/tradesession/trade_rig.h"
#include "tradegw/account_folder.h"

namespace vexa {
namespace {

constexpr int kRounds = 3;
constexpr int kStepsInARound = 90;
constexpr int kFurthestFromUsual = 25;
constexpr const char* kAccounts[] = {"8801", "8802"};
// Two differ only in their case, and one has a year of one digit.
constexpr std::pair<const char*, TradeMarket> kDealt[] = {{"rb2605", kTradeShfe},
                                                          {"IF2603", kTradeCffex},
                                                          {"SI2605", kTradeComex},
                                                          {"si2605", kTradeGfex},
                                                          {"TA605", kTradeCzce}};

auto FiguresOf(const CVexaOrderField& order) {
  return std::tuple(order.order_number, order.status, order.volume, order.traded_volume);
}

}  // namespace

FaultyDay::FaultyDay(uint64_t seed) : random_(seed), clock_(TestStartTime()), model_(clock_) {
  for (const auto& [code, place] : kDealt) {
    ReplaceTradeNames(place, 0);
    const BrokerContract& contract = model_.broker().Contract(code);
    const double tick = contract.terms.price_tick;
    const int64_t usual = std::llround(contract.MarkPrice() / tick);
    markets_.push_back({{code, tick}, place, usual, usual, {usual, usual, usual + 1}, OneIn(3)});
  }
  // Then large tasks go out in parts.
  if (OneIn(2)) gateway_.largest_order = 2;
  for (const Gbk account : kAccounts) {
    RemoveTree(AccountFolder(account));
    PresetTradeSetting("AutoBuyStop", "rb", "6,9,2", account);
    PresetTradeSetting("AutoSellStop", "rb", "5,0,0", account);
    PresetTradeSetting("AutoBuyStop", "si", "4,0,0", account);
    PresetTradeSetting("AutoSellStop", "si", "7,8,0", account);
    PresetTradeSetting("AutoBuyStop", "T", "3,0,0", account);
    for (int lot = Roll(0, 4); lot > 0; --lot) {
      const Market& market = *AnyOf(markets_);
      model_.broker().Hold(account, {.code = market.quote.code,
                                     .volume = Roll(1, 3),
                                     .open_price = market.Price(Roll(-50, 50))});
    }
  }
  gateway_.on_reply = [this](const auto& reply, const auto& deliver) { OnReply(reply, deliver); };
  gateway_.on_order = [this](const OrderRequest& order, const OrderName& name) {
    story_.append(Format("%u %s %c%c%c %i@%.1f: %s", TickCount(), order.instrument_id,
                         CodeOf(order.direction), CodeOf(order.offset), CodeOf(order.hedge),
                         order.volume, order.price, name.order_ref));
    // The trader may well ask for more than he has, and come first.
    if (IsClosing(order.offset) &&
        order.volume >
            account().book().ClosableVolume(order.instrument_id, order.direction, order.hedge)) {
      uncertain_.insert(order.instrument_id.view());
    }
    trader().causes.Explain(order, name, account(), [&](const OrderScript& task) {
      return trader().model.TakeFired(order, task, account().book());
    });
  };
  gateway_.on_outcome = [this](const OrderOutcome& outcome) { OnOutcome(outcome); };
  account_ = kAccounts[0];
  StartSession();
  for (Market& market : markets_) Quote(market, true);
}

void FaultyDay::Run() {
  static constexpr Action kActions[] = {{60, &FaultyDay::Trade},
                                        {60, &FaultyDay::MoveMarket},
                                        {40, &FaultyDay::CarrySome},
                                        {30, &FaultyDay::PassSecond},
                                        {16, &FaultyDay::InjectFault},
                                        {8, &FaultyDay::TradeElsewhere},
                                        {2, &FaultyDay::ToggleDiskFault},
                                        {3, &FaultyDay::ChangeNameTable},
                                        {2, &FaultyDay::ToggleLock},
                                        {1, &FaultyDay::LogOut},
                                        {2, &FaultyDay::Restart},
                                        {2, &FaultyDay::Kill},
                                        {2, &FaultyDay::Exit},
                                        {2, &FaultyDay::TradeWhileClosed},
                                        {2, &FaultyDay::RollDay},
                                        {3, &FaultyDay::LoseLink},
                                        {6, &FaultyDay::ChangePhase},
                                        {4, &FaultyDay::PassBreak}};
  for (int round = 0; round < kRounds; ++round) {
    for (int step = 0; step < kStepsInARound && !testing::Test::HasFailure(); ++step)
      Take(kActions);
    if (!testing::Test::HasFailure()) ComeToRest();
  }
}

int FaultyDay::fired_count() const {
  int count = 0;
  for (const auto& [account, trader] : traders_) count += trader.model.fired_count();
  return count;
}

FaultyDay::Market& FaultyDay::MarketOf(GbkView code) {
  return *std::ranges::find(markets_, code,
                            [](const Market& market) { return market.quote.code.view(); });
}

void FaultyDay::Take(std::span<const Action> actions) {
  int total = 0;
  for (const Action& action : actions) total += action.weight;
  int roll = Roll(1, total);
  const auto chosen =
      std::ranges::find_if(actions, [&](auto& one) { return (roll -= one.weight) < 1; });
  (this->*chosen->take)();
  Check();
}

void FaultyDay::Check() {
  trader().causes.ExpectNoneLeft();
  if (!session_->account()) return;
  trader().model.Check(account());
}

void FaultyDay::StartSession() {
  session_.emplace(gateway_).AddObserver(*this);
  session_->SetQuoteLink(true);
}

// By a condition that it holds.
bool FaultyDay::BrokerMayClose(const Gbk& code) {
  return std::ranges::any_of(at_broker().Conditions(), [&](const ServerConditionOrder& order) {
    return order.instrument_id.view() == code && IsClosing(order.offset);
  });
}

void FaultyDay::OnOutcome(const OrderOutcome& outcome) {
  story_.append(Format("%u %s: %i %s", TickCount(), outcome.name.order_ref, outcome.order_number,
                       outcome.text));
  const std::optional<Gbk> code = trader().causes.ContractOfStop(outcome.name);
  const bool asked_too_much = outcome.text.ToQString().contains("超过可平仓数量");
  EXPECT_TRUE(!code || !asked_too_much || uncertain_.contains(*code) || lacked_.contains(*code) ||
              BrokerMayClose(*code));
  for (const Market& market : markets_) {
    if (outcome.fate_unknown()) uncertain_.insert(market.quote.code);
  }
  trader().causes.OnOutcome(outcome);
}

// The stops are tested again in the order of the handles.
void FaultyDay::CatchUp(bool link_up) {
  std::map<STKPTR, const TickQuote*> quotes;
  for (const Market& market : markets_) {
    quotes[TradeRig::StockOf(market.quote.code)] = &market.quote;
  }
  for (const auto& [stock, quote] : quotes) {
    if (stock.IsValid()) trader().model.OnCatchUp(*quote, *session_, link_up);
  }
}

void FaultyDay::OnReply(const TradeReply& reply, const std::function<void()>& deliver) {
  const auto* link = reply.As<TradeLinkState>();
  if (link && *link != TradeLinkState::kDown && !session_->link_up()) {
    if (*link == TradeLinkState::kReplaced) trader().model.OnLinkReplaced(account());
    if (session_->IsTradeLoggedIn()) CatchUp(true);
  }
  const bool ends_orders = reply.code == ReplyCode::kOrder && (reply.failed || reply.IsEndOfList());
  if (ends_orders && session_->link_up()) trader().causes.OnOrdersListed();
  const auto* order = reply.As<CVexaOrderField>();
  if (order && session_->account()) {
    trader().causes.OnOrderReported(*order, account());
  }
  if (order && !order->order_sys_id.empty()) {
    trader().model.OnOrderTaken(PositionKey::AffectedBy(*order));
  }
  const auto report = [&] {
    if (session_->account()) trader().model.OnReply(reply, *session_);
    deliver();
    Check();
  };
  const auto* fill = reply.code == ReplyCode::kFillPush ? reply.As<Trade_Lite>() : nullptr;
  fill ? TradeWith(*fill, report) : report();
}

void FaultyDay::TradeWith(const Trade_Lite& fill, const std::function<void()>& report) {
  Market& market = MarketOf(fill.instrument_id);
  const int quoted = Roll(0, 2);
  market.book.traded += fill.volume;
  market.book.last = std::llround(fill.price / market.quote.tick);
  if (quoted == 0) Quote(market, true);
  report();
  if (quoted == 1) Quote(market, true);
}

void FaultyDay::OnNotice(const TradeNotice& notice) {
  if (killed_) return;
  if (notice.prompt.text.startsWith("写文件失败")) trader().model.OnFailedSave();
  // That one names lots which never had a stop.
  const bool is_of_stops = !notice.prompt.text.startsWith("以下持仓是在程序未登录时成交的");
  for (const QString& line : notice.prompt.text.split("\r\n")) {
    if (is_of_stops) trader().model.OnTold(line);
  }
  InsideBox();
}

void FaultyDay::OnAccountOpened() {
  EXPECT_TRUE(account().book().orders().empty() && account().book().positions().empty() &&
              account().conditions().all().empty() && account().tasks().log().empty());
  trader().model.Open();
  for (const Market& market : markets_) trader().model.Watch(market.quote);
  uncancelled_.clear();
  lacked_.clear();
  if (!index_future_quoted_) lacked_.insert("IF2603");
  for (const Market& market : markets_) {
    const BrokerContract& contract = model_.broker().Contract(market.quote.code);
    if (contract.terms.expiry_date < account().trading_day()) lacked_.insert(market.quote.code);
  }
}

void FaultyDay::OnSessionClosing() {
  if (disk_fault_) trader().model.OnUnsavedEnd();
  uncertain_.merge(trader().causes.ContractsWithoutAnswer());
  trader().causes.EndSession();
  // Stops whose tasks have waited in vain are in the list again.
  if (!killed_ && session_->account()) trader().model.AdoptStops(account());
}

void FaultyDay::OnCancelFailed(int order_number) {
  uncancelled_.insert(order_number);
  trader().causes.DropWish(order_number);
  trader().causes.EndTaskOf(order_number, false);
}

void FaultyDay::OnTasksChanged() {
  trader().causes.LeaveRestingOrders(account().tasks());
  const QStringList& log = account().tasks().log();
  if (log.empty()) return;
  for (const char* no_refusal :
       {"撤单出错，交易服务器没有应答", "撤单出错，与服务器的连接已断开"}) {
    EXPECT_FALSE(log.back().contains(no_refusal)) << log.back().toStdString();
  }
}

void FaultyDay::InsideBox() {
  static constexpr Action kActions[] = {
      {30, &FaultyDay::MoveMarket}, {30, &FaultyDay::CarrySome},      {10, &FaultyDay::PassSecond},
      {2, &FaultyDay::ToggleLock},  {2, &FaultyDay::ChangeNameTable}, {1, &FaultyDay::LogOut}};
  if (quiet_) return;
  const QScopedValueRollback no_box_in_a_box(quiet_, true);
  for (int step = Roll(0, 3); step > 0; --step) Take(kActions);
}

void FaultyDay::MoveMarket() {
  Market& market = markets_[random_.Below(markets_.size())];
  const bool locked = market.book.bid == 0 ? market.now == market.quote.limit_down
                                           : market.now == market.quote.limit_up;
  if (locked ? !OneIn(4) : OneIn(60)) return LockAtLimit(market);
  MoveTo(market, market.now + Roll(-4, 4));
}

// Trades go on there, one at a time.
void FaultyDay::LockAtLimit(Market& market) {
  const auto& [up, down] = std::pair(market.quote.limit_up, market.quote.limit_down);
  if (up == 0) return;
  if (market.now != up && market.now != down) market.now = OneIn(2) ? up : down;
  model_.broker().TradeAt(market.quote.code, market.Price(0), 1);
  ++market.book.traded;
  SetBook(market, market.now == up ? Ticks{up, up, 0} : Ticks{down, 0, down}, 100);
}

void FaultyDay::MoveTo(Market& market, int64_t ticks) {
  market.now =
      std::clamp(ticks, market.usual - kFurthestFromUsual, market.usual + kFurthestFromUsual);
  const auto lots = static_cast<uint32_t>(Roll(1, 6));
  const bool trades = !market.trades_rarely || OneIn(6);
  if (trades) {
    model_.broker().TradeAt(market.quote.code, market.Price(0), lots);
    market.book.traded += lots;
  }
  const int empty = Roll(0, 15);
  SetBook(market,
          {trades ? market.now : market.book.last, empty == 0 ? 0 : market.now,
           empty == 1 ? 0 : market.now + 1},
          lots);
}

void FaultyDay::SetBook(Market& market, const Ticks& book, uint32_t lots) {
  market.book = {book.last, book.bid, book.ask, market.book.traded};
  const auto side = [&](int64_t ticks) {
    return ticks == 0 ? std::vector<PresetLevel>()
                      : std::vector<PresetLevel>{{ticks * market.quote.tick, lots}};
  };
  model_.broker().SetBook(market.quote.code, side(book.bid), side(book.ask));
  Quote(market, !OneIn(20));
}

void FaultyDay::ChangePhase() {
  using enum gateway::ExchangePhase;
  constexpr std::optional<gateway::ExchangePhase> kPhases[] = {
      std::nullopt, std::nullopt, kAuctionOrdering, kAuctionMatching, kNoTrading};
  model_.broker().SetPhase(AnyOf(markets_)->quote.code, kPhases[Roll(0, 4)]);
  model_.broker().desk().RefuseAfterNumber(OneIn(2));
}

void FaultyDay::OpenExchanges() {
  model_.broker().desk().RefuseAfterNumber(false);
  for (const Market& market : markets_) model_.broker().SetPhase(market.quote.code, std::nullopt);
}

void FaultyDay::PassBreak() {
  constexpr int kNight = 22;
  constexpr int kMorning = 34;
  TMarketData& exchange = *GetMarket(kTradeShfe);
  DateTimeFields clock = exchange.clock();
  clock.hour = clock.hour == kNight ? kMorning : kNight;
  exchange.SetServerTime(clock);
  Market& rebar = MarketOf("rb2605");
  // The one after next is the same again.
  rebar.after_break = !rebar.after_break;
  Quote(rebar, true);
}

void FaultyDay::LoseLink() {
  BrokerLinks& links = model_.broker().links();
  links.SetReachable(false);
  links.Drop();
  for (int moves = Roll(1, 8); moves > 0; --moves) {
    if (OneIn(3)) PassSecond();
    MoveMarket();
  }
  links.SetReachable(true);
}

void FaultyDay::StoreLimits(Market& market, STKPTR stock) {
  const BrokerContract& contract = model_.broker().Contract(market.quote.code);
  const auto ticks = [&](int32_t limit) {
    return std::llround(contract.PriceOf(limit) / market.quote.tick);
  };
  market.quote.limit_up = ticks(contract.Quote().limit_up);
  market.quote.limit_down = ticks(contract.Quote().limit_down);
  const double scale = market.quote.tick * GetNameRecord(stock)->divisor;
  GetQuoteRecord(stock)->limit_up =
      static_cast<int32_t>(std::lround(market.quote.limit_up * scale));
  GetQuoteRecord(stock)->limit_down =
      static_cast<int32_t>(std::lround(market.quote.limit_down * scale));
}

void FaultyDay::Quote(Market& market, bool with_last) {
  const STKPTR stock = TradeRig::StockOf(market.quote.code);
  if (!stock.IsValid()) return;
  Ticks now = with_last ? market.book : Ticks{.traded = market.book.traded};
  const double tick = market.quote.tick;
  const int traded = now.traded - static_cast<int>(GetQuoteRecord(stock)->volume);
  StoreQuote(stock, now.last * tick, now.bid * tick, now.ask * tick, traded);
  if (!with_last) GetQuoteRecord(stock)->last = kNoValue;
  StoreLimits(market, stock);
  std::vector<Ticks>& past = market.quote.past;
  market.after_break &= !past.empty() && now.IsOfSameTrade(past[0]);
  now.from_before_break = market.after_break;
  past.insert(past.begin(), now);
  trader().model.OnQuote(market.quote, *session_);
  session_->MonitorStopsAndConditions(stock);
  Check();
  // Tasks are priced from the store, and are not to fail for want of a quote.
  if (!with_last) Quote(market, true);
}

void FaultyDay::CarrySome() {
  if (OneIn(2)) return model_.Settle();
  model_.CarrySome(random_);
  QCoreApplication::sendPostedEvents();
}

void FaultyDay::PassSecond() {
  if (answer_due_ && static_cast<int32_t>(TickCount() - *answer_due_) >= 0) {
    answer_due_.reset();
    model_.broker().links().ReleaseAnswers();
  }
  model_.Advance(std::chrono::seconds(1));
  trader().model.OnSecond(*session_);
  session_->RunTradeTimerTasks();
  trader().model.OnSecondPassed(*session_);
  Check();
}

void FaultyDay::LoseACancel() {
  using enum BrokerMishap;
  constexpr BrokerMishap kLosses[] = {kDropBefore, kDropAfter, kIgnore, kAnswerLate};
  model_.broker().faults().Add<gateway::CancelOrder>({kLosses[Roll(0, 3)]});
}

void FaultyDay::DelayAnswer() {
  constexpr int kLongestDelay = 12'000;
  const bool comes = !OneIn(4);
  model_.broker().faults().Add<gateway::InsertOrder>(
      {comes ? BrokerMishap::kAnswerLate : BrokerMishap::kIgnore});
  if (comes) answer_due_ = TickCount() + Roll(0, kLongestDelay);
}

void FaultyDay::InjectFault() {
  if (OneIn(6)) return LoseACancel();
  OneIn(6) ? model_.broker().desk().SetMatching(OneIn(2)) : model_.InjectFault(random_);
}

// The account is also open in another terminal.
void FaultyDay::TradeElsewhere() {
  if (!at_broker().working.empty() && OneIn(3)) {
    model_.broker().desk().Cancel(*at_broker().working.begin());
    return;
  }
  const OrderTicket ticket = AnyTicket();
  const BrokerContract& contract = model_.broker().Contract(ticket.instrument_id.view());
  uncertain_.insert(ticket.instrument_id.view());
  const OrderRequest order{contract.terms.exchange_id,
                           ticket.instrument_id,
                           ticket.direction,
                           ticket.offset,
                           ticket.hedge,
                           ticket.price.type,
                           ticket.price.value,
                           ticket.volume};
  sent_elsewhere_ += !model_.broker().desk().Place(at_broker(), order, {}).refusal;
}

void FaultyDay::ToggleDiskFault() {
  if (disk_fault_) {
    disk_fault_.reset();
    // By then all is saved that could not be.
    return PassSecond();
  }
  const int nth = Roll(1, 6);
  disk_fault_.emplace(nth, OneIn(2) ? FileFault::Lasting::kOnce : FileFault::Lasting::kFromThenOn);
}

// The index future comes and goes; the others change their places.
void FaultyDay::ChangeNameTable() {
  Market& market = markets_[random_.Below(markets_.size())];
  const uint8_t index = market.place;
  const STKPTR before = TradeRig::StockOf(market.quote.code);
  if (index == kTradeCffex) index_future_quoted_ = !index_future_quoted_;
  if (!index_future_quoted_) lacked_.insert("IF2603");
  ReplaceTradeNames(index, Roll(0, 2), index != kTradeCffex || index_future_quoted_);
  if (GetNameRecord(before) && before != TradeRig::StockOf(market.quote.code)) {
    StoreQuote(before, 1, 1, 2);
    session_->MonitorStopsAndConditions(before);
  }
  GetMarket(index)->ResetQuotes(false);
  market.quote.past.clear();
  session_->RebuildContractInfoList(index);
  Quote(market, true);
}

void FaultyDay::ToggleLock() {
  if (!session_->locked()) {
    trader().causes.DropWaiting();
    return session_->Lock();
  }
  EXPECT_TRUE(session_->Unlock(Gbk(kTraderPassword)));
}

void FaultyDay::LogOut() {
  const QScopedValueRollback only_listening(quiet_, true);
  // What has been posted comes before a click.
  QCoreApplication::sendPostedEvents();
  session_->Close();
  QCoreApplication::sendPostedEvents();
}

void FaultyDay::Restart() {
  LogOut();
  StartSession();
}

// By a signal: the user reads nothing more.
void FaultyDay::Exit() {
  DrainEvents();
  const QScopedValueRollback only_listening(quiet_, true);
  session_->CloseAtExit();
  StartSession();
}

// A position is closed elsewhere, and perhaps bought again.
void FaultyDay::TradeWhileClosed() {
  LogOut();
  const std::vector<PostedPositionRecord> positions = at_broker().Positions();
  const PostedPositionRecord* position = AnyOf(positions);
  if (!position) return;
  const TradeDirection closing = ClosingDirection(position->direction);
  const BrokerContract& contract = model_.broker().Contract(position->instrument_id.view());
  OrderRequest order{contract.terms.exchange_id,
                     position->instrument_id,
                     closing,
                     OffsetFlag::kClose,
                     position->hedge,
                     OrderPriceType::kAnyPrice,
                     0,
                     position->volume};
  uncertain_.insert(position->instrument_id.view());
  sent_elsewhere_ += !model_.broker().desk().Place(at_broker(), order, {}).refusal;
  order.offset = OffsetFlag::kOpen;
  order.direction = OpeningDirection(position->direction);
  order.volume = Roll(1, 4);
  sent_elsewhere_ += !model_.broker().desk().Place(at_broker(), order, {}).refusal;
}

void FaultyDay::Kill() {
  // The user has been told of what could not be saved, and of stops that are over.
  DrainEvents();
  if (disk_fault_) return;
  // Often with a stop and a close by hand under way.
  if (session_->IsTradeLoggedIn() && !session_->locked() && OneIn(2)) {
    CloseSome();
    Check();
  }
  const FileFault dead(1, FileFault::Lasting::kFromThenOn);
  const QScopedValueRollback nobody_listens(killed_, true);
  Restart();
}

void FaultyDay::RollDay() {
  constexpr std::chrono::days kDay{1};
  const SimTime next = model_.world().SameTimeNextDay();
  for (SimTime day = model_.world().now() + kDay; day < next; day += kDay) {
    clock_.SetNow(UtcNow() + kDay);
    for (int second = Roll(0, 4); second > 0; --second) PassSecond();
  }
  model_.RollDay();
  clock_.SetNow(UtcNow() + kDay);
}

void FaultyDay::GoOnLoggingIn() {
  if (session_->stage() == TradeStage::kReview) CatchUp(session_->link_up());
  if (session_->stage() != TradeStage::kLoggedOut) return session_->ConfirmStage();
  LogOut();
  if (OneIn(4)) account_ = kAccounts[Roll(0, 1)];
  std::ignore = session_->LogIn({.account = account_, .password = kTraderPassword});
}

void FaultyDay::ComeToRest() {
  // A link is back, and the last query has failed, within so long.
  constexpr int kSecondsToMend = 12;
  constexpr int kMostSeconds = 60;
  const QScopedValueRollback no_more_surprises(quiet_, true);
  disk_fault_.reset();
  model_.Mend();
  OpenExchanges();
  FillWhatIsAtAnyPrice();
  const auto at_rest = [this] {
    return session_->IsTradeLoggedIn() && session_->link_up() && !account().refresh().running() &&
           std::ranges::none_of(account().book().positions(), [](const auto& position) {
             return position.needs_refresh && position.stock.IsValid();
           });
  };
  for (int second = 0; second < kSecondsToMend || !at_rest(); ++second) {
    ASSERT_LT(second, kMostSeconds) << "no rest";
    GoOnLoggingIn();
    PassSecond();
    model_.Settle();
  }
  ExpectTheBrokersBook();
  ExpectCancelsCarriedOut();
  trader().model.ExpectAllTold();
  EXPECT_FALSE(gateway_.funds_owed);

  for (const int number : std::set(at_broker().working)) model_.broker().desk().Cancel(number);
  model_.Settle();
  uncertain_.clear();
  for (const Gbk account : kAccounts) {
    for (const ServerConditionOrder& held : model_.broker().Account(account).Conditions()) {
      uncertain_.insert(held.instrument_id.view());
    }
  }
  // A condition whose order was refused may be waiting to try again.
  constexpr int kLongestRetry = 120;
  for (int second = 0; account().tasks().task_count() > at_broker().working.size(); ++second) {
    ASSERT_LT(second, kLongestRetry) << "a task hangs";
    PassSecond();
    model_.Settle();
  }
}

// What the market has left of a task's order is placed again until nothing is left.
void FaultyDay::FillWhatIsAtAnyPrice() {
  constexpr uint32_t kEnough = 10'000;
  model_.broker().desk().SetMatching(true);
  for (Market& market : markets_) {
    market.now = std::clamp(market.now, market.usual - kFurthestFromUsual,
                            market.usual + kFurthestFromUsual);
    SetBook(market, {market.now, market.now, market.now + 1}, kEnough);
  }
}

void FaultyDay::ExpectCancelsCarriedOut() {
  trader().causes.ExpectWishesMet(account().book());
  for (const int number : at_broker().working) {
    EXPECT_TRUE(!account().orders().IsCancelledByHand(number) || uncancelled_.contains(number));
    EXPECT_FALSE(trader().causes.IsUnwanted(number)) << "order " << number << " still opens";
  }
}

void FaultyDay::ExpectTheBrokersBook() {
  const TradeBook& book = account().book();
  size_t fired_at_broker = 0;
  for (const ServerConditionOrder& held : at_broker().Conditions()) {
    const ConditionOrder* known = account().conditions().Find({held.order_number, true});
    EXPECT_TRUE(known && known->state == ConvertServerConditionOrder(held).state);
    fired_at_broker += held.status == OrderStatus::kTouched;
  }
  EXPECT_LE(at_broker().orders.size(),
            trader().causes.sent_count() + fired_at_broker + sent_elsewhere_);
  EXPECT_LE(book.orders().size(), at_broker().orders.size());
  for (const CVexaOrderField& order : at_broker().Orders()) {
    if (order.submit_status == SubmitStatus::kInsertRejected) continue;
    ASSERT_TRUE(book.FindOrder(order.order_number));
    EXPECT_EQ(FiguresOf(*book.FindOrder(order.order_number)), FiguresOf(order));
  }
  EXPECT_EQ(book.fills().size(), at_broker().Fills().size());
  for (const Trade_Lite& fill : at_broker().Fills()) EXPECT_TRUE(book.HasFill(fill));

  auto surplus = std::ranges::count_if(book.positions(), [this](const auto& position) {
    return !lacked_.contains(position.instrument_id.view());
  });
  for (const PostedPositionRecord& held : at_broker().Positions()) {
    if (lacked_.contains(held.instrument_id.view())) continue;
    const BrokerContract& contract = model_.broker().Contract(held.instrument_id.view());
    const auto* position = book.FindPosition({held.instrument_id, held.direction, held.hedge});
    ASSERT_TRUE(position);
    --surplus;
    EXPECT_EQ(position->volume, held.volume);
    EXPECT_EQ(position->ClosableVolume(),
              at_broker().ClosableLots({&contract, held.direction, held.hedge}));
    const double units = held.volume * contract.terms.volume_multiple;
    EXPECT_NEAR(position->open_price, held.open_cost / units, 1e-3);
    EXPECT_NEAR(position->holding_price, held.position_cost / units, 1e-3);
  }
  EXPECT_EQ(surplus, 0);
}

}  // namespace vexa
