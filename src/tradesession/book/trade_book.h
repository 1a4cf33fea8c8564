// The account's orders, fills, positions and funds, as far as the broker has told them.
//
// Records move with every reply: keep an order's number and a position's key.
#pragma once

#include <array>
#include <optional>
#include <set>
#include <span>
#include <unordered_map>

#include "tradesession/book/position.h"
#include "tradesession/context/trade_observer.h"
#include "tradesession/contracts/stock_index.h"

namespace vexa {

// Whether it can still be cancelled.
bool IsOrderWorking(const CVexaOrderField& order);
// Whether it keeps lots from being closed in another way.
bool FreezesLots(const CVexaOrderField& order);
// Until then, the exchange may refuse an order that has its number.
bool IsTakenByExchange(const CVexaOrderField& order);
inline int PendingVolume(const CVexaOrderField& order) {
  return AddLots(order.volume, -int64_t{order.traded_volume});
}

// The base currency, then USD, HKD, EUR, JPY, GBP and CNH.
inline constexpr size_t kCurrencyCount = 7;
// 0 also for a code that is none of them.
size_t CurrencyIndexOfCode(GbkView code);

// Picks working orders of a contract. What is left open picks any.
struct OrderFilter {
  bool Picks(const CVexaOrderField& order) const;

  ContractCode instrument_id;
  std::optional<TradeDirection> direction = {};
  std::optional<HedgeFlag> hedge = {};
  std::optional<double> price = {};
};

// A close on its way. Nothing else tells that its lots are spoken for until the broker reports on
// it, nor between a report of its trades and their fills.
struct SentClose {
  OrderName name;
  PositionKey position;
  int volume = 0;
  uint32_t since = 0;
  // 0 until it has been reported.
  int order_number = 0;
};

struct OpenCost {
  int volume = 0;
  double price = 0;
};

class TradeBook {
 public:
  explicit TradeBook(const TradeEvents& events) : events_(events) {}

  // By number as of the last list; later ones follow as they came.
  std::span<const CVexaOrderField> orders() const { return orders_; }
  // Oldest first.
  std::span<const Trade_Lite> fills() const { return fills_; }
  // By key.
  std::span<const InvestorPosition_Lite> positions() const { return positions_; }
  const CurrencyFunds& funds(size_t currency_index = 0) const { return funds_.at(currency_index); }

  const CVexaOrderField* FindOrder(int number) const;
  // The numbers of the working orders that the filter picks, and their unfilled lots.
  std::vector<int> WorkingOrders(const OrderFilter& filter) const;
  int PendingVolume(const OrderFilter& filter) const;

  // Places in fills().
  std::span<const size_t> FillsOfOrder(int number) const;
  // By the fills that have come, as the positions have it.
  int FilledLots(int order_number) const;
  // The order that has closed the latest lots of that contract and side; 0 if none has.
  int LatestCloseOf(const PositionKey& position) const;
  std::optional<size_t> PlaceOf(const Trade_Lite& fill) const;
  bool HasFill(const Trade_Lite& fill) const { return PlaceOf(fill).has_value(); }

  const InvestorPosition_Lite* FindPosition(const PositionKey& key) const;
  // Places in positions().
  std::span<const size_t> PositionsOf(STKPTR stock) const { return by_stock_.PlacesOf(stock); }
  // What an order of that direction could close.
  int ClosableVolume(GbkView code, TradeDirection direction, HedgeFlag hedge) const;
  // Of a position at any moment since there were so many fills().
  int FewestHeldSince(size_t fill_count, const InvestorPosition_Lite& position) const;
  // Today's lots among the `volume` that are held, when the oldest are closed first.
  OpenCost CalcOpenCostFromTrades(const PositionKey& key, int volume) const;

  // The rest is for those who keep the book. Average fill prices, frozen and closing volumes follow
  // by themselves, and observers hear of it when an order changes what can be closed.

  void AddSentClose(const SentClose& close);
  // It was refused.
  void DropSentClose(const OrderName& name);
  // Call it every second: nothing is awaited for longer than 10 s.
  void DropLateCloses();
  // The positions of which more can be closed since the last call, as orders have let go of lots.
  std::set<PositionKey> TakeReleased() { return std::exchange(released_, {}); }

  // Of two reports on an order the stored one stays when the other is older.
  const CVexaOrderField& StoreOrder(CVexaOrderField order);
  void ReplaceOrders(std::vector<CVexaOrderField> orders);
  // The lots that it closes stay spoken for until they are taken.
  void AddFill(Trade_Lite fill);
  void TakeLots(InvestorPosition_Lite& position, int volume) const;
  void ReplaceFills(std::vector<Trade_Lite> fills);

  // Its key and its stock must stay as they are.
  InvestorPosition_Lite* FindPosition(const PositionKey& key);
  InvestorPosition_Lite& PositionAt(size_t place) { return positions_[place]; }
  InvestorPosition_Lite& AddPosition(InvestorPosition_Lite position);
  void RemovePosition(const PositionKey& key);
  void ReplacePositions(std::vector<InvestorPosition_Lite> positions);

  // False for a currency that is not kept.
  bool StoreFunds(const CurrencyFunds& funds);

 private:
  void FindOrderSysId(Trade_Lite& fill) const;
  void ComputeOrderFillPrice(CVexaOrderField& order) const;
  void RefreshOrderFillPrices(int number);
  void UpdateFrozenVolume(InvestorPosition_Lite& position) const;
  // These two tell.
  void UpdateClosable(InvestorPosition_Lite* position);
  void UpdateClosable();
  void FollowSentClose(const CVexaOrderField& report, bool has_traded);
  int AwaitedVolume(const SentClose& close) const;

  const TradeEvents& events_;
  std::vector<CVexaOrderField> orders_;
  std::vector<Trade_Lite> fills_;
  std::vector<InvestorPosition_Lite> positions_;
  std::array<CurrencyFunds, kCurrencyCount> funds_{};
  std::vector<SentClose> sent_closes_;
  std::set<PositionKey> released_;

  std::unordered_map<int, size_t> order_places_;
  std::unordered_map<int, std::vector<size_t>> fills_by_order_;
  StockIndex by_stock_;
};

}  // namespace vexa
