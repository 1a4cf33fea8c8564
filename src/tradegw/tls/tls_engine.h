// The client's side of TLS, on bytes in memory, with the broker's chain and name always verified.
#pragma once

#include <memory>
#include <variant>

#include "platform/os/bytes.h"

struct ssl_st;

namespace vexa::gateway {

// Beside the program and not in cfg, which downloads overwrite.
inline constexpr char kGatewaySettings[] = ".\\Gateway.ini";

// For one thread at a time.
class TlsEngine {
 public:
  enum class Progress { kWaiting, kDone, kFailed };

  // Trusts whom the settings name now; or says what is wrong with them.
  static std::variant<TlsEngine, Gbk> Create();

  // What the socket has brought, and what it is to take.
  void Feed(ByteView encrypted);
  void TakeOutput(Bytes& encrypted);

  Progress Handshake();
  // After a failed handshake: empty unless the certificate was at fault.
  Gbk VerificationFailure() const;

  [[nodiscard]] bool Write(ByteView plain);
  // Appends all that has arrived. False when nothing more will.
  [[nodiscard]] bool Read(Bytes& plain);

 private:
  explicit TlsEngine(ssl_st* ssl);

  std::unique_ptr<ssl_st, void (*)(ssl_st*)> ssl_;
};

}  // namespace vexa::gateway
