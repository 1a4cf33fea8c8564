// The broker's listening port: each connection is a BrokerConnection inside TLS.
#pragma once

#include <QTcpServer>

#include "sim/broker/link/certificate.h"

namespace vexa {

class SimBroker;

class BrokerPort {
 public:
  // Where the shipped Gateway.ini looks. Whatever else that file names, nothing is written there.
  static constexpr char kCertificateFile[] = "..\\bin\\simulator.crt";

  explicit BrokerPort(SimBroker& broker);

  [[nodiscard]] bool Listen(const QHostAddress& address);
  QString ErrorText() const { return server_.errorString(); }
  // Closes the links too.
  void StopListening();

  // Makes the terminal of the working folder trust this broker.
  [[nodiscard]] bool PublishCertificate() const;
  // Later links get one with a new key, which nobody trusts until it is published.
  void ReplaceCertificate(const CertificateTerms& terms = {}) {
    certificate_ = BrokerCertificate(terms);
  }

 private:
  void Accept();

  SimBroker& broker_;
  BrokerCertificate certificate_;
  QTcpServer server_;
  // The parent of the links, each of which goes when its socket has closed.
  QObject links_;
};

}  // namespace vexa
