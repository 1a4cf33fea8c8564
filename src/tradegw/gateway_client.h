// The gateway that speaks docs/gateway-protocol.md.
#pragma once

#include "tradegw/gateway_link.h"
#include "tradegw/tls/tls_link.h"
#include "tradegw/trade_gateway.h"

namespace vexa {

namespace gateway {
// Named only, which is enough for a reference and a unique_ptr, and spares those who include this
// header the session's own headers.
class TraderApi;
struct Query;
}  // namespace gateway

// Holds one session at most. It has no lock of its own, so calls must not overlap; the lock inside
// TraderApi covers only what happens within the session.
class GatewayClient : public TradeGateway {
 public:
  // A test can pass a maker of its own here and so run without a network.
  explicit GatewayClient(GatewayLinkMaker make_link = MakeTlsGatewayLink);
  ~GatewayClient() override;

  void TradeLoadServerList() override;
  // 0 until a list has been loaded, by TradeLoadServerList or by the first login.
  int TradeGetServerGroupCount() const override { return static_cast<int>(groups_.size()); }
  Gbk TradeGetServerGroupName(int index) const override;

  TradeResult TradeLogin(Handle receiver, const TradeLoginRequest& login) override;
  void TradeLogout() override;
  TradeSessionInfo TradeGetSessionInfo() const override;
  int32_t TradeGetTradingDay() const override;
  bool TradeIsLinkUp() const override;

  // None without a session.
  std::optional<OrderName> TradeSendOrder(const OrderRequest& order) override;
  OrderName TradeNameAhead(int orders) const override;
  TradeResult TradeCancelOrder(const CVexaOrderField& order, GbkView remark) override;
  TradeResult TradeInsertConditionalOrder(const ConditionOrderRequest& order) override;
  TradeResult TradeCancelConditionOrder(const CancelConditionRequest& order) override;
  TradeResult TradeUpdatePassword(PasswordKind kind, GbkView current, GbkView fresh) override;

  TradeResult TradeQueryInstruments() override;
  TradeResult TradeQueryNotice() override;
  TradeResult TradeConfirmSettlement() override;
  TradeResult TradeQueryBankList() override;
  TradeResult TradeQueryMaxOrderVolume(const MaxVolumeRequest& request) override;
  TradeResult TradeQueryPositionDetail() override;
  TradeResult TradeQuerySettlement(const StatementRequest& request, QueryTerms terms) override;
  TradeResult TradeQueryAccount(GbkView date, QueryTerms terms) override;
  TradeResult TradeQueryPositions(QueryTerms terms) override;
  TradeResult TradeQuerySinglePosition(const SinglePositionRequest& request,
                                       QueryTerms terms) override;
  TradeResult TradeQueryTrades(GbkView from, GbkView to, QueryTerms terms) override;
  TradeResult TradeQueryOrders(QueryTerms terms) override;

 private:
  // To be asked before groups_ is indexed, as the index comes from outside and may be negative.
  bool HasGroup(int index) const { return index >= 0 && index < TradeGetServerGroupCount(); }
  TradeResult InSession(const std::function<void(gateway::TraderApi&)>& request);
  TradeResult Ask(const gateway::Query& query);
  TradeResult RefuseAsFunds(QueryTerms terms, GbkView reason);

  // Kept for the client's whole life, because each login needs it for a new link.
  GatewayLinkMaker make_link_;
  // Outlasts a logout, so that the next login need not read the file again.
  std::vector<TradeServerGroup> groups_;
  // Null between sessions, which is how every request knows that there is none. Declared last, so
  // it is destroyed first, while the maker and the groups still exist.
  std::unique_ptr<gateway::TraderApi> api_;
};

}  // namespace vexa
