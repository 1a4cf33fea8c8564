// What the broker lists: the world's futures and options under their exchanges' codes.
#pragma once

#include "sim/market/world.h"
#include "tradegw/records.h"

namespace vexa {

inline constexpr GbkView kForeignCurrency = "USD";

// Prices here are in yuan, dollars or points, and money is rounded to cents.
struct BrokerContract {
  // For opening and for closing, each.
  struct Fee {
    // Of the value traded.
    double rate = 0.0001;
    double per_lot = 0;
  };

  bool IsOption() const { return terms.product_class == ProductClass::kOptions; }
  // Wakes the instrument, which from then on trades whether or not a terminal watches it.
  const SimQuote& Quote() const;
  // Of a price in the quote.
  double PriceOf(int32_t units) const;
  // The last price, or the previous settlement before the first trade.
  double MarkPrice() const;
  double ClosingPrice() const;

  double ValueOf(double price, int32_t lots) const;
  double FeeOf(double price, int32_t lots) const;
  double MarginOf(PositionDirection side, double price, int32_t lots) const;
  // What a trade in an option brings in; negative for the buyer.
  double PremiumOf(TradeDirection direction, double price, int32_t lots) const;
  // The money that opening so many lots ties up or spends.
  double CostToOpen(TradeDirection direction, double price, int32_t lots) const;

  BrokerInstrument terms;
  Fee fee;
  // Of a future's value. The seller of an option puts up the premium and this much of the strike.
  double margin_rate = 0.1;
  GbkView currency = kBaseCurrency;
  // Null for a contract that no server quotes: it is always open, and all its prices are 0.
  SimMarket* market = nullptr;
  SimInstrument* instrument = nullptr;
};

class BrokerContracts {
 public:
  explicit BrokerContracts(SimWorld& world);

  // What the markets have listed since.
  void AddListed(SimWorld& world);

  const std::deque<BrokerContract>& all() const { return contracts_; }
  // Null for an unknown code.
  const BrokerContract* Find(GbkView code) const;

 private:
  void Add(const BrokerContract& contract);

  // Orders and lots point to them.
  std::deque<BrokerContract> contracts_;
  std::unordered_map<Gbk, const BrokerContract*> by_code_;
};

// How the broker names a market's exchange; empty for one on which it does not trade.
GbkView BrokerExchangeId(const SimMarket& market);

double RoundedToCents(double money);
// The side of the position that such an order opens or closes.
PositionDirection SideTradedBy(TradeDirection direction, OffsetFlag offset);

}  // namespace vexa
