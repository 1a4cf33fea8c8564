/*
 * Carries bytes between TCP sockets and BrokerConnections, with TLS in between. What a socket
 * receives goes through Decrypt into the connection, and the connection's output goes through
 * Encrypt back to the socket. An accepted socket gets a link object of its own, which deletes
 * itself once the socket has disconnected.
 */
#include "sim/broker/link/broker_port.h"

#include <QNetworkProxy>
#include <QTcpSocket>
#include <QTimer>

#include "platform/os/files/file.h"
#include "sim/broker/link/broker_connection.h"
#include "sim/broker/link/tls_server_end.h"

namespace vexa {
namespace {

class BrokerTlsLink : public QObject {
 public:
  BrokerTlsLink(std::unique_ptr<QTcpSocket> socket, SimBroker& broker,
                const BrokerCertificate& certificate, QObject* parent)
      : QObject(parent),
        socket_(std::move(socket)),
        tls_(certificate),
        connection_(broker, [this] { FlushSoon(); }) {
    socket_->setSocketOption(QAbstractSocket::LowDelayOption, true);
    connect(socket_.get(), &QTcpSocket::readyRead, this, &BrokerTlsLink::Receive);
    connect(socket_.get(), &QTcpSocket::disconnected, this, &QObject::deleteLater);
    connect(&timer_, &QTimer::timeout, this, [this] { connection_.Tick(); });
    timer_.start(kTickInterval);
    // Picks up output or a close that came about while the members were being constructed.
    FlushSoon();
  }
  // Destroying an open socket can still emit disconnected, which must not reach an object that is
  // half gone.
  ~BrokerTlsLink() override { socket_->disconnect(this); }

 private:
  static constexpr std::chrono::milliseconds kTickInterval{100};

  void Receive() {
    const QByteArray received = socket_->readAll();
    const std::optional<Bytes> plain = tls_.Decrypt(ByteView::OfAll(received));
    if (plain) connection_.Receive(*plain);
    // Comes before the disconnect, so that answers and a TLS alert still go out.
    Flush();
    if (!plain) socket_->disconnectFromHost();
  }

  void FlushSoon() {
    // Several changes before the event loop runs again share one flush. Being queued, it never
    // runs inside the connection's own call.
    if (std::exchange(flush_due_, true)) return;
    QMetaObject::invokeMethod(this, &BrokerTlsLink::Flush, Qt::QueuedConnection);
  }

  void Flush() {
    flush_due_ = false;
    if (socket_->state() != QAbstractSocket::ConnectedState) return;
    if (const Bytes plain = connection_.TakeOutput(); !plain.empty()) tls_.Encrypt(plain);
    // Asked for even without plain output, since handshake bytes come from Decrypt alone.
    if (const Bytes output = tls_.TakeOutput(); !output.empty()) {
      socket_->write(reinterpret_cast<const char*>(output.data()), std::ssize(output));
      socket_->flush();
    }
    if (connection_.closed()) socket_->disconnectFromHost();
  }

  std::unique_ptr<QTcpSocket> socket_;
  TlsServerEnd tls_;
  BrokerConnection connection_;
  QTimer timer_;
  bool flush_due_ = false;
};

}  // namespace

BrokerPort::BrokerPort(SimBroker& broker) : broker_(broker) {
  server_.setProxy(QNetworkProxy::NoProxy);
  QObject::connect(&server_, &QTcpServer::newConnection, [this] { Accept(); });
}

bool BrokerPort::Listen(const QHostAddress& address) {
  return server_.listen(address, gateway::kPort);
}

void BrokerPort::StopListening() {
  server_.close();
  // Closing the server only ends listening; sockets already accepted would live on.
  broker_.links().Drop();
}

bool BrokerPort::PublishCertificate() const {
  return SaveFile(kCertificateFile, certificate_.Pem(), {.flush = false});
}

void BrokerPort::Accept() {
  while (std::unique_ptr<QTcpSocket> socket{server_.nextPendingConnection()}) {
    // The server is the socket's parent and would delete it too. From here on the unique_ptr is
    // the only owner.
    socket->setParent(nullptr);
    new BrokerTlsLink(std::move(socket), broker_, certificate_, &links_);
  }
}

}  // namespace vexa
