// Asks the broker how many lots could be opened. One query is in flight, and the newest of any
// further ones waits.
#pragma once

#include <optional>

#include "tradesession/trade_session.h"

namespace vexa {

class MaxVolumeQuery {
 public:
  explicit MaxVolumeQuery(const TradeSession& session) : session_(session) {}

  // True when it was sent or waits.
  bool QueryMaxVolume(GbkView code, TradeDirection direction, HedgeFlag hedge);
  void SendWaiting();
  // The reply or the failure has come, or neither ever will.
  void EndFlight() { in_flight_ = false; }
  void DropWaiting() { waiting_.reset(); }

 private:
  const TradeSession& session_;
  bool in_flight_ = false;
  std::optional<MaxVolumeRequest> waiting_;
};

}  // namespace vexa
