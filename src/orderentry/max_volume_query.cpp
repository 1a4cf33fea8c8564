#include "orderentry/max_volume_query.h"

namespace vexa {

bool MaxVolumeQuery::Query::AsksTheSameAs(const Query& other) const {
  return request.instrument_id == other.request.instrument_id &&
         request.direction == other.request.direction && request.hedge == other.request.hedge;
}

bool MaxVolumeQuery::QueryMaxVolume(GbkView code, TradeDirection direction, HedgeFlag hedge,
                                    Refused refused) {
  if (!session_.IsTradeLoggedIn()) return false;
  const CContractInfo* contract = session_.account()->contracts().FindTradableContract(code);
  if (!contract) return false;

  Query query{{contract->exchange_id, contract->instrument_id, direction, OffsetFlag::kOpen, hedge},
              std::move(refused)};
  // Without a link, that of the user's own fails at once.
  if (!in_flight_ && (session_.link_up() || query.refused)) return Send(std::move(query));
  if (in_flight_ && in_flight_->AsksTheSameAs(query)) {
    if (query.refused) in_flight_->refused = std::move(query.refused);
  } else if (query.refused || !waiting_ || !waiting_->refused) {
    waiting_ = std::move(query);  // The user's own waits for as long as it must.
  }
  return true;
}

void MaxVolumeQuery::OnLinkLost() {
  const bool waits = in_flight_ && (!waiting_ || (in_flight_->refused && !waiting_->refused));
  if (waits) waiting_ = std::move(in_flight_);
  in_flight_.reset();
}

bool MaxVolumeQuery::Send(Query query) {
  const TradeResult result = session_.gateway().TradeQueryMaxOrderVolume(query.request);
  if (result == TradeResult::kOk) {
    in_flight_ = std::move(query);
  } else if (query.refused) {
    query.refused(result, {});
  }
  return result == TradeResult::kOk;
}

void MaxVolumeQuery::SendWaiting() {
  if (in_flight_ || !waiting_ || !session_.IsTradeLoggedIn() || !session_.link_up()) return;
  Send(*std::exchange(waiting_, std::nullopt));
}

void MaxVolumeQuery::OnReply(const TradeReply& reply) {
  const std::optional<Query> ended = std::exchange(in_flight_, std::nullopt);
  if (reply.failed && ended && ended->refused) {
    ended->refused(TradeResult::kOk, reply.text.ToQString());
  }
}

}  // namespace vexa
