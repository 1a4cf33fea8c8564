/*
 * Applies one action to the list of connections, or counts over it, by walking the raw pointers in
 * connections_. The closing, releasing and sending are done by the connections, whose private
 * methods are open to this class as a friend. A closed connection can still be met here, so the
 * two queries test for that.
 */
#include "sim/broker/link/broker_links.h"

#include "sim/broker/link/broker_connection.h"

namespace vexa {

void BrokerLinks::Drop() {
  for (BrokerConnection* connection : connections_) connection->Close();
}

void BrokerLinks::SetReachable(bool reachable) {
  reachable_ = reachable;
  if (!reachable) Drop();
}

void BrokerLinks::SetStalled(bool stalled) {
  stalled_ = stalled;
  // The flag is set first, so these writes already run under the new value. They bring no bytes of
  // their own.
  for (BrokerConnection* connection : connections_) connection->Write({});
}

void BrokerLinks::ReleaseAnswers() {
  for (BrokerConnection* connection : connections_) connection->ReleaseAnswers();
}

void BrokerLinks::Mend() {
  bytes_to_cut_.reset();
  SetReachable(true);
  SetStalled(false);
  ReleaseAnswers();
}

size_t BrokerLinks::ClientCount() const {
  return std::ranges::count_if(connections_, [](const BrokerConnection* connection) {
    return !connection->closed() && connection->session_.account();
  });
}

bool BrokerLinks::HeartbeatsAreSent() const {
  return std::ranges::none_of(connections_, [](const BrokerConnection* connection) {
    return !connection->closed() && connection->OwesHeartbeat();
  });
}

void BrokerLinks::Deliver(const BrokerAccount& account, const gateway::Push& push) {
  for (BrokerConnection* connection : connections_) {
    // Accounts are compared by address. A session that has not logged in has a null account and so
    // never matches.
    if (connection->session_.account() == &account) connection->Send(push);
  }
}

void BrokerLinks::End(const BrokerAccount& account, int32_t session_id) {
  for (BrokerConnection* connection : connections_) {
    const BrokerSession& session = connection->session_;
    if (session.account() == &account && session.id() == session_id) connection->Close();
  }
}

}  // namespace vexa
