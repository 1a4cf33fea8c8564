// Rankings that the server computes: the request's body, and the way of the reply to who asked.
#pragma once

#include <optional>

#include "net/info/info_request.h"
#include "platform/os/files/path.h"

namespace vexa {

// Nothing for a column that the server cannot rank by, or a block that it does not know.
std::optional<Bytes> BuildSortRequest(const InfoRequest& request);

void OnSortReply(const PacketHead& head, ByteView body);

// Where rankings wait for their views: private to this process, and removed when it ends.
Path TempFolderPath();

}  // namespace vexa
