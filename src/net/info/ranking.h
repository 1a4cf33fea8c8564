// Rankings that the server computes: the request's body, and the way of the reply to who asked.
#pragma once

#include <optional>
#include <span>

#include "marketdata/market/stk_ptr.h"
#include "net/info/info_request.h"
#include "net/info/replies/whole_reply.h"

namespace vexa {

enum class BlockId : uint16_t;

// The body of a request. Nothing for a column that the server cannot rank by, or a block that it
// does not know.
std::optional<Bytes> BuildSortRequest(ColumnId column, BlockId block);
std::optional<Bytes> BuildSortRequest(ColumnId column, std::span<const STKPTR> stocks);

// Puts the rankings together as they arrive, and delivers each to whoever asked for it.
class RankingReplies {
 public:
  void Handle(const PacketHead& head, ByteView body, const InfoRequest* request);

 private:
  ReplyCollector frames_{FrameType::kSort};
};

}  // namespace vexa
