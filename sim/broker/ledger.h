// The lots and the money of one account, and how a day's trading changes them.
#pragma once

#include "sim/broker/contracts.h"
#include "tradegw/requests.h"

namespace vexa {

// What positions are kept by.
struct HoldingKey {
  bool operator==(const HoldingKey&) const = default;

  const BrokerContract* contract = nullptr;
  PositionDirection side = PositionDirection::kLong;
  HedgeFlag hedge = HedgeFlag::kSpeculation;
};

// What is left of one opening fill.
struct HeldLots {
  double Margin() const { return key.contract->MarginOf(key.side, hold_price, volume); }

  HoldingKey key;
  int32_t volume = 0;
  double open_price = 0;
  // The open price on the day of opening, and afterwards the previous settlement.
  double hold_price = 0;
  int32_t open_date = 0;
  Gbk trade_id;
};

// Lots with the price at which they were closed, or are valued.
struct PricedLots {
  // Since the opening, or since the last settlement. An option has none: its premium has been paid.
  double Profit(StatementStyle style) const;

  HeldLots lots;
  double price = 0;
};

struct BookedFill {
  double CloseProfit(StatementStyle style) const;

  Trade_Lite fill;
  const BrokerContract* contract = nullptr;
  double fee = 0;
  std::vector<PricedLots> closed;
};

// What a statement tells.
struct SettledPeriod {
  // YYYYMMDD, or YYYYMM.
  int32_t date = 0;
  // Marked to market; the base currency first.
  std::vector<CurrencyFunds> funds;
  std::vector<BookedFill> fills;
  std::vector<PricedLots> held;
};

class BrokerLedger {
 public:
  static constexpr double kOpeningYuan = 10'000'000;
  static constexpr double kOpeningDollars = 1'000'000;

  // Negative for a withdrawal.
  void Deposit(GbkView currency, double amount) { MoneyIn(currency).deposits += amount; }
  void Hold(HeldLots lots) { held_.push_back(std::move(lots)); }
  // A close takes the oldest lots first. They must be there.
  void Book(const BrokerContract& contract, const Trade_Lite& fill);
  // Ends the day at the closing prices, and carries its equity over.
  SettledPeriod Settle(int32_t trading_day);

  const std::vector<BookedFill>& fills() const { return fills_; }
  int32_t VolumeOf(const HoldingKey& key) const;
  // At the present prices, the oldest first.
  std::vector<PricedLots> Valued() const { return ValuedAt(&BrokerContract::MarkPrice); }
  std::vector<PostedPositionRecord> Positions() const;
  // At the present prices. It knows of no orders, so nothing is frozen.
  std::vector<CurrencyFunds> Funds() const { return FundsWith(Valued()); }

 private:
  CurrencyFunds& MoneyIn(GbkView currency);
  std::vector<PricedLots> Close(const HoldingKey& key, int32_t volume, double price);
  std::vector<PricedLots> ValuedAt(double (BrokerContract::*price)() const) const;
  std::vector<CurrencyFunds> FundsWith(const std::vector<PricedLots>& held) const;

  // Only the sums that do not depend on the prices.
  std::vector<CurrencyFunds> money_ = {
      {.currency = kBaseCurrency, .previous_balance = kOpeningYuan},
      {.currency = kForeignCurrency, .previous_balance = kOpeningDollars}};
  std::vector<HeldLots> held_;
  std::vector<BookedFill> fills_;
};

// `funds` must have that currency.
CurrencyFunds& FundsInCurrency(std::vector<CurrencyFunds>& funds, GbkView currency);

}  // namespace vexa
