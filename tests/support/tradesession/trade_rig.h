// A trading session on the broker's model, with a few markets in the store: no socket, no thread,
// and a clock that stands still until it is moved.
//
//   TradeRig rig;
//   ASSERT_TRUE(rig.LogIn());
//   rig.Trade("rb2605", 3200);
//   rig.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 3);
//   EXPECT_EQ(rig.Held("rb2605"), 3);
#pragma once

#include <gtest/gtest.h>

#include "support/calc/option_store.h"
#include "support/tradegw/model_gateway.h"
#include "support/tradesession/trade_aids.h"

namespace vexa {

// SHFE rb2605 (tick 1) and cu2604 (10), which also trade at night, CFFEX IF2603 (0.2), DCE m2605
// and m2605-C-3000 (0.5), CZCE TA605 (2) and GFEX si2605 (5); and, in a market without priority,
// COMEX's GC04 for GC2604 (0.1) and SI05 for SI2605 (0.005).
std::vector<TestMarket> TradeMarkets();
enum TradeMarket : uint8_t {
  kTradeShfe,
  kTradeCffex,
  kTradeDce,
  kTradeComex,
  kTradeCzce,
  kTradeGfex
};

// Gives one of them a new name table, with so many strangers in front of its own instruments or in
// their place. The session is not told.
void ReplaceTradeNames(uint8_t market, int strangers, bool with_own = true);

// Writes a quote into the store as the real-time client does. Prices are in yuan; 0 is none.
// Another last price is a trade, and so are `lots` at the same one.
void StoreQuote(STKPTR stock, double last, double bid, double ask, int lots = 0);

// A trade with many lots bid at its price, and as many asked a tick above. Answers that ask.
double TradeWithDeepBook(SimBroker& broker, const Gbk& code, double price);
std::vector<OrderRequest> InsertsAt(SimBroker& broker);

class TradeRig {
 public:
  explicit TradeRig(TempHome::Content content = TempHome::Content::kEmpty, uint64_t seed = 1);

  TradeSession& session() { return *session_; }
  TradeAccount& account() { return *session_->account(); }
  const TradeBook& book() { return account().book(); }
  ModelGateway& model() { return model_; }
  SimBroker& broker() { return model_.broker(); }
  FakeClock& clock() { return clock_; }
  TradeRecorder& events() { return events_; }

  // Confirms every page on the way to that stage, or to kTrading if there is nothing to review.
  [[nodiscard]] testing::AssertionResult LogIn(TradeStage until = TradeStage::kTrading,
                                               const Gbk& account = kTraderAccount);
  // A new session, as after a kill. The files and the broker stay.
  void Restart();
  // With the session's work of each second.
  void PassSeconds(int count);
  void Settle() { model_.Settle(); }

  // With a deep book: the broker sees it, and then the session. This and Order settle.
  void Trade(const Gbk& code, double price);
  // Only the session sees it, with a buyer at that price and a seller a tick above unless they are
  // given; 0 is none. What it sends reaches the broker, whose answers wait for a Settle.
  void Quote(const Gbk& code, double last);
  void Quote(const Gbk& code, double last, double bid, double ask, int lots = 0);
  // A market order without a price. Its number, or 0.
  int Order(const Gbk& code, TradeDirection direction, OffsetFlag offset, int volume,
            double price = 0);

  // Null and 0 when the book has none.
  const InvestorPosition_Lite* Position(const Gbk& code,
                                        PositionDirection side = PositionDirection::kLong);
  int Held(const Gbk& code, PositionDirection side = PositionDirection::kLong);
  void SetStops(const Gbk& code, PositionDirection side, std::vector<StopOrder> entries);
  // What has reached the broker.
  std::vector<OrderRequest> Inserts() { return InsertsAt(broker()); }

  // As in the quotes, for a contract of TradeMarkets.
  static STKPTR StockOf(const Gbk& code);

 private:
  FakeClock clock_;
  OptionStore store_;
  ModelGateway model_;
  TradeRecorder events_;
  std::optional<TradeSession> session_;
};

}  // namespace vexa
