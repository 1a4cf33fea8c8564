// Rankings that the server computes: the request's body, and the way of the reply to who asked.
#pragma once

#include <optional>

#include "net/info/info_request.h"
#include "net/wire/packet.h"

namespace vexa {

// Nothing for a column that the server cannot rank by, or a block that it does not know.
std::optional<Bytes> BuildSortRequest(const InfoRequest& request);

// Puts the rankings together as they arrive, and delivers each to whoever asked for it.
class RankingReplies {
 public:
  void Handle(const PacketHead& head, ByteView body);

 private:
  // What has come of the present one. None once a fragment is lost: its rest is dropped.
  std::optional<Bytes> records_;
};

}  // namespace vexa
