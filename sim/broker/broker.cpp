/*
 * Joins the parts of one simulated broker and keeps them in step with the world's markets. Quotes
 * pass from OnQuote to the two desks; the clock passes through OnClock, which ends the trading day
 * when it is due and tells the accounts of a changed phase. The desks work on the same office as
 * this class, with its accounts, contracts, phases and trading day. Pushes are numbered per
 * account within a stream, so clearing them and renaming the stream belong together.
 */
#include "sim/broker/broker.h"

#include <cmath>

#include "platform/os/format.h"

namespace vexa {
namespace {

// Rounded, not cut: with a divisor of 100, 0.29 comes to 28.999999999999996, which a plain cast
// would make 28.
int32_t UnitsOf(const BrokerContract& contract, double price) {
  return static_cast<int32_t>(std::lround(price * contract.instrument->divisor()));
}

// Levels beyond the contract's depth are dropped, and those not given stay zero.
SimQuote::Book BookOf(const BrokerContract& contract, const std::vector<PresetLevel>& levels) {
  SimQuote::Book book{};
  for (int i = 0; i < std::ssize(levels) && i < contract.instrument->group().depth; ++i) {
    book[i] = {UnitsOf(contract, levels[i].price), levels[i].lots};
  }
  return book;
}

}  // namespace

SimBroker::SimBroker(SimWorld& world, int32_t first_order_number)
    : office_(world, first_order_number), first_order_number_(first_order_number) {
  for (SimMarket& market : world.markets()) {
    if (BrokerExchangeId(market).empty()) continue;
    market.AddListener(*this);
    // The phase at the start is noted without a push, so that TellPhase reports only what changes
    // from here on.
    phases_[&market] = office_.phases.Of(market);
  }
}

Gbk SimBroker::Stream() const { return FormatGbk("%d.%d", first_order_number_, stream_count_); }

BrokerAccount& SimBroker::Account(const Gbk& id) {
  if (BrokerAccount* known = FindAccount(id)) return *known;
  // deliver is bound to the address of links_, so the broker has to stay where it is while its
  // accounts live.
  return office_.accounts[id] = {.id = id,
                                 .deliver = std::bind_front(&BrokerLinks::Deliver, &links_)};
}

BrokerAccount* SimBroker::FindAccount(const Gbk& id) {
  const auto found = office_.accounts.find(id);
  return found == office_.accounts.end() ? nullptr : &found->second;
}

void SimBroker::PushToAll(const gateway::Item& item) {
  for (auto& [id, account] : office_.accounts) account.Push(item);
}

void SimBroker::ForgetPushes() {
  links_.Drop();
  ++stream_count_;
  for (auto& [id, account] : office_.accounts) account.pushes.clear();
}

const BrokerContract& SimBroker::Contract(const Gbk& code) const {
  const BrokerContract* contract = office_.contracts.Find(code);
  if (!contract) qFatal("The broker lists no %s", code.bytes().c_str());
  return *contract;
}

void SimBroker::Hold(const Gbk& account, const PresetPosition& position) {
  const BrokerContract& contract = Contract(position.code);
  const double settled = contract.PriceOf(contract.Quote().Reference());
  const SimMarket& shanghai = *office_.world.FindMarket(market_code::kShfe);
  // The Shanghai market's calendar dates the position, whichever exchange lists the contract.
  // Without a positive reference price, the opening price stands in for the settlement.
  const SimCalendar& calendar = shanghai.calendar();
  const SimDate yesterday = calendar.TradingDate(calendar.DayBefore(shanghai.day()));
  Account(account).ledger.Hold({.key = {&contract, position.side, position.hedge},
                                .volume = position.volume,
                                .open_price = position.open_price,
                                .hold_price = settled > 0 ? settled : position.open_price,
                                .open_date = static_cast<int32_t>(Yyyymmdd(yesterday)),
                                .trade_id = office_.NextTradeId()});
}

void SimBroker::AddStatement(const Gbk& account, int32_t day, double balance) {
  std::vector<CurrencyFunds> funds = BrokerLedger().Funds();
  CurrencyFunds& yuan = FundsInCurrency(funds, kBaseCurrency);
  yuan.previous_balance = yuan.equity = yuan.available = balance;
  std::vector<SettledPeriod>& statements = Account(account).statements;
  // Keeps the statements in the order of their days; a second one for the same day goes after the
  // first.
  statements.insert(std::ranges::upper_bound(statements, day, {}, &SettledPeriod::date),
                    {day, std::move(funds)});
}

void SimBroker::SetBook(const Gbk& code, const std::vector<PresetLevel>& bids,
                        const std::vector<PresetLevel>& asks) {
  const BrokerContract& contract = Contract(code);
  contract.market->SetBook(contract.market->Live(*contract.instrument), BookOf(contract, bids),
                           BookOf(contract, asks));
}

void SimBroker::TradeAt(const Gbk& code, double price, uint32_t lots) {
  const BrokerContract& contract = Contract(code);
  contract.market->TradeAt(contract.market->Live(*contract.instrument), UnitsOf(contract, price),
                           lots);
}

void SimBroker::SetPhase(const Gbk& code, std::optional<gateway::ExchangePhase> phase) {
  const SimMarket& market = *Contract(code).market;
  office_.phases.Set(market, phase);
  TellPhase(market);
  // Orders that the old phase held back may match in the new one, without waiting for a quote.
  desk_.MatchAll();
}

// Orders go first, so that the one which a condition places does not meet the same book twice.
void SimBroker::OnQuote(const SimMarket&, SimInstrument& instrument, Change) {
  desk_.OnQuote(instrument);
  condition_desk_.OnQuote(instrument);
}

// The first market to hear of a new day does so while all quotes still are the old day's.
void SimBroker::OnClock(const SimMarket& market, bool) {
  // Each market reports the clock, but EndDay moves trading_day on, so the others find the two
  // equal and the day is settled once.
  if (office_.DueTradingDay() != office_.trading_day) EndDay();
  TellPhase(market);
}

void SimBroker::TellPhase(const SimMarket& market) {
  const gateway::ExchangePhase phase = office_.phases.Of(market);
  // Stores the new phase and compares the one it replaces.
  if (std::exchange(phases_[&market], phase) == phase) return;
  PushToAll(gateway::ExchangeStatus{BrokerExchangeId(market), phase});
}

// The links go first, so no connection sees the day half closed. Both desks finish before the
// ledgers settle, and trading_day changes last because Settle needs the day that is ending.
void SimBroker::EndDay() {
  links_.Drop();
  desk_.EndDay();
  condition_desk_.EndDay();
  for (auto& [id, account] : office_.accounts) {
    account.statements.push_back(account.ledger.Settle(office_.trading_day));
    account.statement_to_confirm = true;
  }
  ForgetPushes();
  office_.trading_day = office_.DueTradingDay();
}

// Nine digits, a hundred a second: they come round after a hundred days.
int32_t FirstOrderNumberAt(UtcTime now) {
  // The highest start is 979'999'999, which leaves 20 million numbers before a tenth digit.
  constexpr int64_t kLeast = 100'000'000;
  constexpr int64_t kCount = 880'000'000;
  constexpr std::chrono::milliseconds kPerNumber{10};
  return static_cast<int32_t>(kLeast + now.time_since_epoch() / kPerNumber % kCount);
}

}  // namespace vexa
