/*
 * Keeps an account's lots, fills and money. Book changes the lots and the sums that trading fixes,
 * while position profit and margin are worked out afresh from the held lots whenever funds are
 * asked for. Settle values everything at the closing prices, hands out the day's fills and starts
 * the next day from the resulting equity.
 */
#include "sim/broker/ledger.h"

#include <utility>

namespace vexa {
namespace {

// The parts are rounded before they are added, so the totals agree with the parts as shown. A
// balance of 10,000,000 with a close profit of 500 and fees of 7 gives an equity of 10,000,493; a
// margin of 7,000 leaves 9,993,493 available.
void AddUp(CurrencyFunds& funds) {
  for (double* sum : {&funds.deposits, &funds.close_profit, &funds.position_profit, &funds.premium,
                      &funds.fees, &funds.margin}) {
    *sum = RoundedToCents(*sum);
  }
  funds.equity = RoundedToCents(funds.previous_balance + funds.deposits + funds.close_profit +
                                funds.position_profit + funds.premium - funds.fees);
  funds.available = RoundedToCents(funds.equity - funds.margin);
}

}  // namespace

double PricedLots::Profit(StatementStyle style) const {
  const BrokerContract& contract = *lots.key.contract;
  if (contract.IsOption()) return 0;
  // Two short lots held at 3500 and priced at 3480, with a multiple of 10, have a rise of -20 and
  // so a profit of 400.
  const double rise =
      price - (style == StatementStyle::kMarkToMarket ? lots.hold_price : lots.open_price);
  return contract.ValueOf(lots.key.side == PositionDirection::kLong ? rise : -rise, lots.volume);
}

double BookedFill::CloseProfit(StatementStyle style) const {
  double profit = 0;
  for (const PricedLots& lots : closed) profit += lots.Profit(style);
  return profit;
}

void BrokerLedger::Book(const BrokerContract& contract, const Trade_Lite& fill) {
  const HoldingKey key{&contract, SideTradedBy(fill.direction, fill.offset), fill.hedge};
  BookedFill booked{fill, &contract, contract.FeeOf(fill.price, fill.volume)};
  if (fill.offset == OffsetFlag::kOpen) {
    Hold({key, fill.volume, fill.price, fill.price, fill.trading_day, fill.trade_id.view()});
  } else {
    // One of today's lots takes the newest.
    const bool is_of_today = fill.offset == OffsetFlag::kCloseToday;
    // Close takes lots from the front, where the oldest are. Reversing makes it take the newest,
    // and the second reversal restores the order that later closes rely on.
    if (is_of_today) std::ranges::reverse(held_);
    booked.closed = Close(key, fill.volume, fill.price);
    if (is_of_today) std::ranges::reverse(held_);
  }
  CurrencyFunds& money = MoneyIn(contract.currency);
  // Marked to market, because Settle has already carried earlier days' gains into the balance.
  // Profit since the opening would count them twice.
  money.close_profit += booked.CloseProfit(StatementStyle::kMarkToMarket);
  money.premium += contract.PremiumOf(fill.direction, fill.price, fill.volume);
  money.fees += booked.fee;
  fills_.push_back(std::move(booked));
}

SettledPeriod BrokerLedger::Settle(int32_t trading_day) {
  SettledPeriod day{.date = trading_day,
                    .fills = std::exchange(fills_, {}),
                    .held = ValuedAt(&BrokerContract::ClosingPrice)};
  day.funds = FundsWith(day.held);
  for (CurrencyFunds& funds : day.funds) {
    funds.margin = 0;
    // Deposits, profits, premium and fees start again from zero, as the equity already contains
    // them.
    MoneyIn(funds.currency) = {.currency = funds.currency, .previous_balance = funds.equity};
  }
  // ValuedAt keeps the order of held_, so the same index means the same lots. The new hold price
  // must be set before Margin is called, which is computed from it.
  for (size_t i = 0; i < held_.size(); ++i) {
    held_[i].hold_price = day.held[i].price;
    FundsInCurrency(day.funds, held_[i].key.contract->currency).margin += held_[i].Margin();
  }
  std::ranges::for_each(day.funds, AddUp);
  return day;
}

int32_t BrokerLedger::VolumeOf(const HoldingKey& key) const {
  int32_t volume = 0;
  for (const HeldLots& lots : held_) volume += lots.key == key ? lots.volume : 0;
  return volume;
}

// Lots with the same key become one record, with their costs added up. The two vectors grow
// together, so an index into one fits the other.
std::vector<PostedPositionRecord> BrokerLedger::Positions() const {
  std::vector<HoldingKey> keys;
  std::vector<PostedPositionRecord> positions;
  for (const HeldLots& lots : held_) {
    const BrokerContract& contract = *lots.key.contract;
    const size_t index = std::ranges::find(keys, lots.key) - keys.begin();
    if (index == keys.size()) {
      keys.push_back(lots.key);
      positions.push_back({contract.terms.instrument_id, lots.key.side, lots.key.hedge});
    }
    positions[index].volume += lots.volume;
    positions[index].open_cost += contract.ValueOf(lots.open_price, lots.volume);
    positions[index].position_cost += contract.ValueOf(lots.hold_price, lots.volume);
  }
  return positions;
}

CurrencyFunds& BrokerLedger::MoneyIn(GbkView currency) { return FundsInCurrency(money_, currency); }

// Closing 5 from lots of 3 and 4 takes 3 and 2, and leaves 2. Emptied lots are erased only after
// the loop, which still walks the vector.
std::vector<PricedLots> BrokerLedger::Close(const HoldingKey& key, int32_t volume, double price) {
  std::vector<PricedLots> closed;
  for (HeldLots& lots : held_) {
    if (lots.key != key || volume == 0) continue;
    HeldLots taken = lots;
    taken.volume = std::min(lots.volume, volume);
    lots.volume -= taken.volume;
    volume -= taken.volume;
    closed.push_back({std::move(taken), price});
  }
  std::erase_if(held_, [](const HeldLots& lots) { return lots.volume == 0; });
  return closed;
}

std::vector<PricedLots> BrokerLedger::ValuedAt(double (BrokerContract::*price)() const) const {
  std::vector<PricedLots> valued;
  for (const HeldLots& lots : held_) {
    const double quoted = (lots.key.contract->*price)();
    // Without a price the lots are valued at their hold price, which makes their marked-to-market
    // profit 0 rather than a loss of their whole value.
    valued.push_back({lots, quoted > 0 ? quoted : lots.hold_price});
  }
  return valued;
}

std::vector<CurrencyFunds> BrokerLedger::FundsWith(const std::vector<PricedLots>& held) const {
  // Works on a copy, so that sums which depend on prices do not get into money_.
  std::vector<CurrencyFunds> all = money_;
  for (const PricedLots& priced : held) {
    CurrencyFunds& funds = FundsInCurrency(all, priced.lots.key.contract->currency);
    funds.position_profit += priced.Profit(StatementStyle::kMarkToMarket);
    funds.margin += priced.lots.Margin();
  }
  std::ranges::for_each(all, AddUp);
  return all;
}

CurrencyFunds& FundsInCurrency(std::vector<CurrencyFunds>& funds, GbkView currency) {
  return *std::ranges::find(funds, currency,
                            [](const CurrencyFunds& one) { return one.currency.view(); });
}

}  // namespace vexa
