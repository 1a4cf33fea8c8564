#include "orderentry/max_volume_query.h"

namespace vexa {

bool MaxVolumeQuery::QueryMaxVolume(GbkView code, TradeDirection direction, HedgeFlag hedge) {
  if (!session_.IsTradeLoggedIn()) return false;
  const CContractInfo* contract = session_.account()->contracts().FindTradableContract(code);
  if (!contract) return false;

  const MaxVolumeRequest request{contract->exchange_id, contract->instrument_id, direction,
                                 OffsetFlag::kOpen, hedge};
  if (in_flight_) {
    waiting_ = request;
  } else {
    in_flight_ = session_.gateway().TradeQueryMaxOrderVolume(request) == TradeResult::kOk;
  }
  return in_flight_;
}

void MaxVolumeQuery::SendWaiting() {
  if (in_flight_ || !waiting_) return;
  const MaxVolumeRequest request = *std::exchange(waiting_, std::nullopt);
  QueryMaxVolume(request.instrument_id, request.direction, request.hedge);
}

}  // namespace vexa
