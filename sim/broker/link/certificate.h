// What the broker proves itself with: a key made on the spot, which never leaves memory, and a
// certificate signed by that same key.
#pragma once

#include <openssl/types.h>

#include <memory>

#include "platform/os/bytes.h"

namespace vexa {

// The name that the shipped Gateway.ini expects.
inline constexpr char kSimBrokerName[] = "vexa-sim";

struct CertificateTerms {
  std::string name = kSimBrokerName;
  bool expired = false;
};

class BrokerCertificate {
 public:
  explicit BrokerCertificate(const CertificateTerms& terms = {});

  // Without the key: what a client needs in order to trust it.
  Bytes Pem() const;
  // Serves TLS 1.2 or later with it.
  SSL_CTX* context() const { return context_.get(); }

 private:
  std::shared_ptr<SSL_CTX> context_;
};

}  // namespace vexa
