// Walks a range of trading days and adds their statements up. Each is fetched from the broker only
// once, and from then on read from the account's settle folder.
#pragma once

#include "tradesession/context/trade_context.h"
#include "tradesession/statements/statistics_series.h"

namespace vexa {

struct StatementWalkDone {
  static constexpr Msg kId{3524};
};

// A day without a statement is no failure; it is passed over.
struct StatementWalkFailed {
  static constexpr Msg kId{3525};
  Gbk text;
};

class StatementStore {
 public:
  explicit StatementStore(const TradeContext& context) : context_(context) {}

  // With empty series. False, and nothing done, while another walk waits for the broker.
  bool BeginWalk(const StatementQueryContext& query);
  const StatementQueryContext& query() const { return query_; }
  const StatisticsSeries& series() const { return series_; }

  // Whether it was the statement that the walk waits for.
  bool TakeReply(const TradeReply& reply);

 private:
  void SettleStatementStep(const TradeReply& reply);
  void Parse(GbkView text);
  void NextStatementDate();
  void AskBroker();
  void Fail(const Gbk& text);
  Path CacheFolder() const { return context_.folder / "settle"; }
  Path CacheFile() const { return CacheFolder() / EscapeName(date_); }

  const TradeContext& context_;
  StatementQueryContext query_;
  StatisticsSeries series_;
  // Empty while no day is pending.
  Gbk date_;
  int step_ = 0;
};

}  // namespace vexa
