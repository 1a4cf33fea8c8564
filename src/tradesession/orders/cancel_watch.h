// Sees those cancels through that have failed, whoever sent them. One without an answer may have
// been carried out all the same: what became of it, the next reports tell. An order that still
// works then is cancelled again.
#pragma once

#include "tradesession/orders/order_task_runner.h"

namespace vexa {

class CancelWatch {
 public:
  CancelWatch(const TradeContext& context, const TradeBook& book, RefreshSequence& refresh,
              OrderService& orders, OrderTaskRunner& tasks)
      : context_(context), book_(book), refresh_(refresh), orders_(orders), tasks_(tasks) {}

  void OnCancelFailed(const FailedCancel& cancel, const Gbk& why);
  // By now the reports have told.
  void OnOrdersListed();

 private:
  enum class State { kUnanswered, kSentAgain, kRefused };
  struct Retry {
    State state = State::kUnanswered;
    Gbk refusal = {};
  };

  void CancelAgain(const CVexaOrderField& order);
  void GiveUp(int order_number, const Gbk& refusal, const QString& told, TradeNotice::Focus focus);
  void Report(const Gbk& refusal, const QString& told, TradeNotice::Focus focus) const;

  const TradeContext& context_;
  const TradeBook& book_;
  RefreshSequence& refresh_;
  OrderService& orders_;
  OrderTaskRunner& tasks_;
  // By the order's number.
  std::map<int, Retry> retries_;
};

}  // namespace vexa
