// The list of trade servers, which docs/gateway-protocol.md describes.
#pragma once

#include <vector>

#include "platform/os/bytes.h"

namespace vexa {

inline constexpr char kTradeServerListFile[] = "..\\cfg\\consign_ctp.ini";

struct TradeServerAddress {
  bool operator==(const TradeServerAddress&) const = default;

  Gbk host;
  uint16_t port = 0;
};

struct TradeServerGroup {
  Gbk name;
  std::vector<TradeServerAddress> addresses;  // Never empty.
};

// Empty when the list is damaged.
std::vector<TradeServerGroup> ParseTradeServerList(ByteView packed);

}  // namespace vexa
