// A trading session without a broker: every request is taken, and the replies are given by hand.
#pragma once

#include "tradegw/gateway_client.h"
#include "tradesession/session/trade_session.h"

namespace vexa {

class HandSession : private GatewayClient {
 public:
  static constexpr int32_t kTradingDay = 20260311;

  TradeSession& session() { return session_; }
  // As account 8801, with no orders and no fills. It ends armed, unless a reply has closed it.
  void LogIn(const std::vector<BrokerInstrument>& instruments,
             const std::vector<PostedPositionRecord>& positions);

  // They have the numbers 1, 2 and so on, which the event loop delivers.
  std::vector<OrderRequest> inserts;

 private:
  template <typename Record>
  void GiveList(ReplyCode code, const std::vector<Record>& records);

  TradeResult TradeLogin(Handle, const TradeLoginRequest& login) override;
  TradeSessionInfo TradeGetSessionInfo() const override { return {"张三", "8801", {}, "8801"}; }
  int32_t TradeGetTradingDay() const override { return kTradingDay; }
  bool TradeIsLinkUp() const override { return true; }
  std::optional<OrderName> TradeSendOrder(const OrderRequest& order) override;
  TradeResult TradeCancelOrder(const CVexaOrderField&, GbkView) override { return {}; }
  TradeResult TradeQueryInstruments() override { return {}; }
  TradeResult TradeQueryAccount(GbkView, QueryTerms) override { return {}; }
  TradeResult TradeQueryPositions(QueryTerms) override { return {}; }
  TradeResult TradeQuerySinglePosition(const SinglePositionRequest&, QueryTerms) override {
    return {};
  }
  TradeResult TradeQueryTrades(GbkView, GbkView, QueryTerms) override { return {}; }
  TradeResult TradeQueryOrders(QueryTerms) override { return {}; }

  TradeSession session_{*this};
  Mailbox life_;
};

}  // namespace vexa
