// The server's end of one TLS connection, as a filter between two streams of bytes.
#pragma once

#include "sim/broker/link/certificate.h"

namespace vexa {

class TlsServerEnd {
 public:
  explicit TlsServerEnd(const BrokerCertificate& certificate);

  // What these bytes from the peer complete. Nothing once it has ended or spoilt the connection.
  [[nodiscard]] std::optional<Bytes> Decrypt(ByteView received);
  void Encrypt(ByteView plain);
  // What either of them has left to be sent.
  Bytes TakeOutput();

 private:
  std::unique_ptr<SSL, void (*)(SSL*)> ssl_;
};

}  // namespace vexa
