/*
 * Forwards the bytes of three TCP ports to the same ports of another host, and can delay, hold or
 * cut each of them. The listeners, the sockets and the port map live on one worker thread, and
 * public calls that touch them hand it a job and wait. A timer in each accepted connection moves
 * bytes both ways every millisecond, under its port's present conditions.
 */
#include "support/tradegw/relay.h"

#include <deque>

#include <QRandomGenerator>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>

namespace vexa {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

// It goes with the terminal's socket, whose parent is the listener.
class RelayedConnection : public QObject {
 public:
  RelayedConnection(QTcpSocket& terminal, const QHostAddress& server, uint16_t port,
                    const Relay::Conditions& conditions)
      : QObject(&terminal), terminal_(terminal), conditions_(conditions) {
    connect(&terminal_, &QTcpSocket::disconnected, &terminal_, &QObject::deleteLater);
    connect(&server_, &QTcpSocket::disconnected, &terminal_, &QTcpSocket::disconnectFromHost);
    connect(&server_, &QTcpSocket::errorOccurred, &terminal_, &QTcpSocket::disconnectFromHost);
    // The due time is fixed on arrival, so a new delay counts only for later bytes. Pump stops at
    // the first portion not yet due, which keeps the order: after a change from 500 ms to 0, new
    // bytes still wait behind older ones.
    connect(&server_, &QTcpSocket::readyRead, this, [this] {
      to_terminal_.push_back({Clock::now() + conditions_.delay, server_.readAll()});
    });
    connect(&pump_, &QTimer::timeout, this, &RelayedConnection::Pump);
    server_.connectToHost(server, port);
    pump_.start(1ms);
  }

 private:
  struct Portion {
    Clock::time_point due;
    QByteArray bytes;
  };

  void Pump() {
    if (conditions_.held || !terminal_.isOpen()) return;
    // Until the server side is up, the terminal's bytes stay unread in its socket.
    if (server_.state() == QTcpSocket::ConnectedState) server_.write(terminal_.readAll());
    while (!to_terminal_.empty() && to_terminal_.front().due <= Clock::now()) {
      terminal_.write(to_terminal_.front().bytes);
      to_terminal_.pop_front();
    }
  }

  QTcpSocket& terminal_;
  QTcpSocket server_;
  const Relay::Conditions& conditions_;
  std::deque<Portion> to_terminal_;
  QTimer pump_;
};

void EndConnections(const QTcpServer& listener) {
  for (QTcpSocket* terminal : listener.findChildren<QTcpSocket*>(Qt::FindDirectChildrenOnly)) {
    terminal->abort();
  }
}

}  // namespace

Relay::Relay(const Gbk& server) : server_(server.ToQString()) {
  on_thread_.moveToThread(&thread_);
  thread_.start();
  Run([this] {
    constexpr int kMostTries = 16;
    for (int tries = 0; !Listen();) {
      if (++tries == kMostTries) qFatal("the relay cannot listen");
    }
  });
}

Relay::~Relay() {
  // Sockets must be destroyed on their own thread, so this job runs before its event loop is told
  // to quit.
  Run([this] { ports_.clear(); });
  thread_.quit();
  thread_.wait();
}

// Jobs may capture locals by reference, since the caller blocks until the job is done. Called from
// the worker thread itself, it would deadlock.
void Relay::Run(const std::function<void()>& job) {
  QMetaObject::invokeMethod(&on_thread_, job, Qt::BlockingQueuedConnection);
}

bool Relay::Listen() {
  constexpr quint32 kLoopback = 127U << 24;
  address_ = QHostAddress(kLoopback + QRandomGenerator::system()->bounded(1U << 16, 1U << 24));
  for (const Link link : {kInfo, kRealTime, kBroker}) {
    ports_[link].listener = std::make_unique<QTcpServer>();
    QTcpServer& listener = *ports_[link].listener;
    QObject::connect(&listener, &QTcpServer::newConnection, &on_thread_,
                     [this, link] { Accept(link); });
    if (!listener.listen(address_, link)) return false;
  }
  return true;
}

void Relay::Accept(Link link) {
  Port& port = ports_[link];
  while (QTcpSocket* terminal = port.listener->nextPendingConnection()) {
    ++port.connection_count;
    new RelayedConnection(*terminal, server_, link, port.conditions);
    // Comes after the partner object is made, whose constructor has the socket deleted once it
    // disconnects. A cut connection is still counted.
    if (port.conditions.cut) terminal->abort();
  }
}

void Relay::Set(Link link, const Conditions& conditions) {
  Run([&] {
    ports_[link].conditions = conditions;
    if (conditions.cut) EndConnections(*ports_[link].listener);
  });
}

void Relay::Break(Link link) {
  Run([&] { EndConnections(*ports_[link].listener); });
}

int Relay::ConnectionCount(Link link) {
  int count = 0;
  Run([&] { count = ports_[link].connection_count; });
  return count;
}

}  // namespace vexa
