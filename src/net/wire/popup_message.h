// A pop-up message, as the information server sends it and RTMSG.TMP holds it.
#pragma once

#include "net/wire/replies.h"

namespace vexa {

#pragma pack(push, 1)
struct PopupMessageRecord {
  uint32_t number = 0;
  uint8_t unread[102] = {};
  // Below the news server's address.
  FixedGbk<128> page;
};
#pragma pack(pop)
static_assert(sizeof(PopupMessageRecord) == kMessageRecordSize);

}  // namespace vexa
