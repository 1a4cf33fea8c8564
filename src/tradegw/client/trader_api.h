// One session at the broker, from its login to its logout. Here the UI thread's requests and the
// link's events meet, under one lock.
#pragma once

#include <mutex>

#include "tradegw/client/connection.h"
#include "tradegw/trade_gateway.h"

namespace vexa::gateway {

struct Query {
  Operation operation;
  ReplyCode code;
  QueryTerms terms = {};
  int gate_number = 0;  // Tells the user and the log which query found the gate busy.
};

class TraderApi final : private GatewayLinkListener {
 public:
  TraderApi(Handle receiver, Login login, const TradeServerGroup& servers,
            const GatewayLinkMaker& make_link);
  ~TraderApi();

  TradeSessionInfo SessionInfo() const;
  int32_t TradingDay() const;
  bool IsLinkUp() const;

  // Posts the outcome.
  OrderName Send(const OrderRequest& order);
  OrderName NameAhead(int orders) const;
  void Cancel(const CVexaOrderField& order, GbkView remark);
  [[nodiscard]] bool InsertConditional(const ConditionOrderRequest& request);
  void CancelConditional(const CancelConditionRequest& request);
  void UpdatePassword(PasswordKind kind, GbkView current, GbkView fresh);
  void Ask(Query query);
  // Posts a query's failure without asking.
  void Refuse(ReplyCode code, QueryTerms terms, GbkView reason) const;

 private:
  void OnLinkOpened() override;
  void OnLinkBytes(ByteView decrypted) override;
  void OnLinkClosed(GbkView why) override;
  void OnLinkTick() override;

  // These need the lock.
  void Start(Call call);
  OrderName NameOf(uint32_t reference) const;
  OrderName NextOrderName() { return NameOf(++last_reference_); }

  mutable std::mutex mutex_;
  CTraderSpi spi_;
  GatewayLog log_;
  std::optional<Connection> connection_;
  uint32_t last_reference_ = 0;
  std::unique_ptr<GatewayLink> link_;  // Last, so that it is silent before the rest goes.
};

}  // namespace vexa::gateway
