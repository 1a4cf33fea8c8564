// What either link tells the main frame, as Msg::kLinkLost.
#pragma once

#include "platform/os/gbk.h"
#include "platform/os/msg.h"

namespace vexa {

enum class LinkKind { kInformation, kRealTime };

// The server closed the link, or broke the protocol.
struct LinkLost {
  static constexpr Msg kId = Msg::kLinkLost;
  LinkKind link;
};

// The same user has logged in elsewhere. A LinkLost follows.
struct SessionEnded {
  static constexpr Msg kId = Msg::kLinkLost;
  Gbk text;  // May be empty.
};

}  // namespace vexa
