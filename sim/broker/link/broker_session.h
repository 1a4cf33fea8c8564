// Carries out and answers the requests of one connection.
#pragma once

#include "sim/broker/broker.h"

namespace vexa {

// Serves one request at a time. Serve stores the request's id and fault in members that Row, Done
// and Suffers read, so it must not be entered again before it returns. The broker is held by
// reference and has to outlive the session.
class BrokerSession {
 public:
  using Sender = std::function<void(const gateway::Packet&)>;

  BrokerSession(SimBroker& broker, int32_t session_id, Sender send)
      : broker_(broker), session_id_(session_id), send_(std::move(send)) {}

  int32_t id() const { return session_id_; }
  // Null until it has logged in.
  const BrokerAccount* account() const { return account_; }
  // Calls the sender before it returns, several times for an answer with rows. The fault counts
  // for this request only, as the next call overwrites it.
  void Serve(const gateway::Request& request, const std::optional<BrokerFault>& fault);

 private:
  // Each gives the last answer itself, or else returns a refusal.
  BrokerRefusal Do(const gateway::Unknown&) { return "不支持该请求"; }
  BrokerRefusal Do(const gateway::Unreadable&) { return "请求格式有误"; }
  // This and Resume are the only ones that run while account_ is null.
  BrokerRefusal Do(const gateway::Login& login);
  BrokerRefusal Do(const gateway::Resume& resume);
  BrokerRefusal Do(const gateway::ChangePassword& change);
  BrokerRefusal Do(const gateway::InsertOrder& insert);
  BrokerRefusal Do(const gateway::CancelOrder& cancel);
  BrokerRefusal Do(const gateway::InsertCondition& insert);
  BrokerRefusal Do(const CancelConditionRequest& cancel);
  BrokerRefusal Do(const gateway::ConfirmStatement&);
  BrokerRefusal Do(const StatementRequest& query);
  BrokerRefusal Do(const MaxVolumeRequest& query);
  BrokerRefusal Do(const SinglePositionRequest& query);
  BrokerRefusal Do(const gateway::QueryInstruments&);
  BrokerRefusal Do(const gateway::QueryNotices&);
  BrokerRefusal Do(const gateway::QueryLots&);
  BrokerRefusal Do(const gateway::QueryOrders&);
  BrokerRefusal Do(const gateway::QueryFunds&) { return List(account_->Funds()); }
  BrokerRefusal Do(const gateway::QueryPositions&) { return List(account_->Positions()); }
  BrokerRefusal Do(const gateway::QueryFills&) { return List(account_->Fills()); }
  BrokerRefusal Do(const gateway::QueryBanks&) { return List(broker_.banks()); }

  BrokerRefusal Admit(BrokerAccount& account, bool old_link_is_dead = false);
  // Nothing for a reference that this connection has used before.
  std::optional<OrderName> Claim(const FixedGbk<13>& order_ref);
  // A mishap that the running request does not ask about has no effect here, such as kFillFirst on
  // a login.
  bool Suffers(BrokerMishap mishap) const { return fault_ && fault_->mishap == mishap; }
  void Row(gateway::Item item);
  // Its empty result means "no refusal", so "return Done()" both ends the answer and keeps Serve
  // from sending another.
  BrokerRefusal Done(gateway::Item item = {});
  BrokerRefusal List(const auto& rows) {
    for (const auto& row : rows) Row(row);
    return Done();
  }

  SimBroker& broker_;
  int32_t session_id_;
  Sender send_;
  // Not owned: it points at the broker's account, which other sessions may share.
  BrokerAccount* account_ = nullptr;
  // Only grows, so a reference stays used for as long as the session lives.
  std::set<Gbk> references_;
  // Of the request that is being served.
  uint32_t request_id_ = 0;
  std::optional<BrokerFault> fault_;
};

}  // namespace vexa
