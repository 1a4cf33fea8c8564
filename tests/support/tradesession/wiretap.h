// The real gateway client, with a test between it and the session.
#pragma once

#include "support/tradegw/model_gateway.h"

namespace vexa {

// It lists only the contracts of TradeMarkets and the unquoted one, so that a login costs little.
class Wiretap : public GatewayClient {
 public:
  explicit Wiretap(ModelGateway& model);

  TradeResult TradeLogin(Handle receiver, const TradeLoginRequest& login) override;
  TradeResult TradeQueryInstruments() override;
  TradeResult TradeQueryAccount(GbkView date, QueryTerms terms) override;
  std::optional<OrderName> TradeSendOrder(const OrderRequest& order) override;

  // Calls `deliver` to hand the reply to the session.
  std::function<void(const TradeReply&, const std::function<void()>& deliver)> on_reply =
      [](const TradeReply&, const auto& deliver) { deliver(); };
  // What leaves, and then what has become of it.
  std::function<void(const OrderRequest&, const OrderName&)> on_order = [](auto&, auto&) {};
  std::function<void(const OrderOutcome&)> on_outcome = [](auto&) {};
  // As the terminal has it, if it is to be less than the exchanges take.
  std::optional<int> largest_order;
  // An order push has come since the funds were last asked for.
  bool funds_owed = false;

 private:
  ModelGateway& model_;
  // One for each login, so that an old one's list is dropped with it.
  std::optional<Mailbox> mailbox_;
};

}  // namespace vexa
