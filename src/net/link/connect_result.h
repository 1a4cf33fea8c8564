// How an attempt to connect, or to log in, has ended.
#pragma once

namespace vexa {

// The login window tries the next server after kFailed and kServerRefused.
enum class ConnectResult {
  kOk = 0,
  kNoSocket = 1,
  kFailed = 2,
  kProxyUnreachable = 3,
  kNotAuthorised = 4,  // By the server or by the proxy.
  kRedirected = 5,
  kServerRefused = 7,
};

}  // namespace vexa
