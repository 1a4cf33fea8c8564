// What a login sends, and what its answer means.
#pragma once

#include "net/link/connect_result.h"
#include "net/link/session.h"
#include "net/wire/packet.h"
#include "platform/os/network/socket.h"

namespace vexa {

struct LoginAnswer {
  ConnectResult result = ConnectResult::kFailed;
  Gbk error_text;
  Ipv4Address redirect_address;
  LoginGrant grant;
};

uint32_t ConfiguredBrokerId();
// With the user and password that the login window has stored.
LoginRequest BuildLoginRequest();
LoginAnswer ReadLoginAnswer(FrameType type, ByteView body);

}  // namespace vexa
