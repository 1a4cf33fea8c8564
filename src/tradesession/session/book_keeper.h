// Takes the broker's lists and pushes into the book, and hands each change on.
//
// A list is collected aside and replaces the old records at its end, so the book is never empty
// meanwhile, nor after a failure, and its stops are watched throughout.
#pragma once

#include "tradesession/conditions/condition_order_book.h"
#include "tradesession/stops/position_keeper.h"

namespace vexa {

class BookKeeper {
 public:
  BookKeeper(const TradeContext& context, const ContractTable& contracts, TradeBook& book,
             PositionKeeper& positions, ConditionOrderBook& conditions, OrderService& orders,
             OrderTaskRunner& tasks, RefreshSequence& refresh)
      : context_(context),
        contracts_(contracts),
        book_(book),
        positions_(positions),
        conditions_(conditions),
        orders_(orders),
        tasks_(tasks),
        refresh_(refresh) {}

  void OnListReply(TradeList list, const TradeReply& reply);
  void OnOrderPush(CVexaOrderField order);
  void OnFillPush(const Trade_Lite& pushed);

 private:
  struct Collected {
    std::vector<CVexaOrderField> orders;
    std::vector<ServerConditionOrder> conditions;
    std::vector<Trade_Lite> fills;
    std::vector<PostedPositionRecord> positions;
  };

  void Collect(const TradeReply& reply);
  void ReplaceOrders(Collected collected);
  void FollowOrder(const CVexaOrderField& order, bool was_working);
  Trade_Lite WithItsOffset(Trade_Lite fill) const;

  const TradeContext& context_;
  const ContractTable& contracts_;
  TradeBook& book_;
  PositionKeeper& positions_;
  ConditionOrderBook& conditions_;
  OrderService& orders_;
  OrderTaskRunner& tasks_;
  RefreshSequence& refresh_;

  Collected collected_;
};

}  // namespace vexa
