// Turns a socket into a tunnel through the user's proxy: SOCKS5, SOCKS4 or HTTP CONNECT.
#pragma once

#include <cstdint>

#include "net/link/connect_result.h"
#include "platform/os/gbk.h"

namespace vexa {

class ESock;

// Any other stored number means kHttp too.
enum class ProxyKind { kNone = 0, kSocks5 = 1, kSocks4 = 2, kHttp = 3 };

struct ProxySettings {
  // From Server.ini.
  static ProxySettings Load();
  bool IsOn() const { return kind != ProxyKind::kNone && !address.empty(); }

  ProxyKind kind = ProxyKind::kNone;
  Gbk address;
  uint16_t port = 0;
  bool authenticate = false;
  Gbk user_name;
  Gbk password;
};

struct [[nodiscard]] ProxyOutcome {
  ConnectResult result = ConnectResult::kOk;
  const char* error_text = "";
};

// Blocks. The socket must have been created, and is closed after a failure.
ProxyOutcome ConnectViaProxy(ESock& socket, const ProxySettings& proxy, GbkView host,
                             uint16_t port);

}  // namespace vexa
