// Asks the broker how many lots could be opened, for everyone who shows it. One query is in flight,
// and the newest of any further ones waits, as one does that the link has swallowed.
#pragma once

#include <functional>
#include <optional>

#include "tradesession/session/trade_session.h"

namespace vexa {

class MaxVolumeQuery {
 public:
  // With the link's refusal, or kOk and the broker's answer.
  using Refused = std::function<void(TradeResult result, const QString& answer)>;

  explicit MaxVolumeQuery(const TradeSession& session) : session_(session) {}

  // True when it was sent, waits, or is being asked already. `refused` marks the user's own query:
  // nobody is told of the failure of another.
  bool QueryMaxVolume(GbkView code, TradeDirection direction, HedgeFlag hedge,
                      Refused refused = {});
  void SendWaiting();
  void OnReply(const TradeReply& reply);
  // The contract of the query in flight, if there is one.
  ContractCode asked() const {
    return in_flight_ ? in_flight_->request.instrument_id : ContractCode();
  }
  void OnLinkLost();
  // No reply will ever come.
  void DropAll() { in_flight_ = waiting_ = std::nullopt; }

 private:
  struct Query {
    bool AsksTheSameAs(const Query& other) const;

    MaxVolumeRequest request;
    Refused refused;
  };

  bool Send(Query query);

  const TradeSession& session_;
  std::optional<Query> in_flight_;
  std::optional<Query> waiting_;
};

}  // namespace vexa
