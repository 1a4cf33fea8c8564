/*
 * Measures how long an order takes from the client to a simulated broker and back, against a bare
 * TLS echo of a frame of the same kind on the local machine. Both sides make the same number of
 * trips and yield the median in microseconds. An order's trip ends when its acceptance arrives;
 * its cancellation is awaited between trips, off the clock. The echo has a thread of its own for
 * the server's end, while the calling thread writes and reads.
 */
#include <openssl/ssl.h>

#include <thread>

#include <QTcpServer>

#include "benchmarks/support/busy_wait.h"
#include "benchmarks/support/ratio.h"
#include "platform/os/network/socket.h"
#include "sim/broker/broker.h"
#include "sim/broker/link/certificate.h"
#include "support/core/core_home.h"
#include "support/platform/waiting.h"
#include "support/sim/test_simulator.h"
#include "tradegw/gateway_client.h"
#include "tradegw/wire/frames.h"

namespace vexa {
namespace {

// Counts the trips of MedianTime and also those the echo thread answers, so the two loops must go
// on sharing it. With fewer trips than echoes the thread would still be reading when its
// destructor waits for it.
constexpr int kRoundTrips = 1000;

// In microseconds. `between` runs outside the timing.
double MedianTime(const std::function<void()>& trip, const std::function<void()>& between) {
  std::vector<int64_t> times;
  for (int i = 0; i < kRoundTrips; ++i) {
    const int64_t start = MicrosecondCount();
    trip();
    times.push_back(MicrosecondCount() - start);
    between();
  }
  std::ranges::sort(times);
  // Of 1000 sorted times this is number 500 counted from 0, the upper of the middle two. A few
  // slow trips hardly move it, as they would a mean.
  return static_cast<double>(times[times.size() / 2]);
}

OrderRequest RebarAt(double price) {
  return {.exchange_id = GbkView("SHFE"),
          .instrument_id = GbkView("rb2605"),
          .price = price,
          .volume = 1};
}

// Each order rests, and is cancelled before the next.
double OrderRoundTrip() {
  const CoreHome home;
  TestSimulator simulator;
  // Twenty below the mark price, such as 3480 for 3500, so that the order stays in the book and
  // can be cancelled.
  const OrderRequest order = RebarAt(simulator.WithBroker(
      [](SimBroker& broker) { return broker.Contract("rb2605").MarkPrice() - 20; }));
  GatewayClient client;
  Mailbox mailbox;
  bool cancelled = false;
  bool accepted = false;
  // Replies arrive while events are handled in the waits below. The handler sends the cancellation
  // itself as soon as the order is reported as submitted, and sets the two flags for which the
  // trips wait.
  mailbox.On<TradeReply>([&](const TradeReply& reply) {
    const auto* pushed = reply.As<CVexaOrderField>();
    if (pushed && pushed->submit_status == SubmitStatus::kInsertSubmitted) {
      client.TradeCancelOrder(*pushed, "");
    }
    if (const auto* outcome = reply.As<OrderOutcome>()) accepted = outcome->ok();
    // Added to the flag and not assigned, because a later reply of another kind must not wipe out
    // a cancellation that nobody has seen yet.
    cancelled |= pushed && pushed->status == OrderStatus::kCancelled;
  });
  client.TradeLogin(mailbox.handle(), {.account = "8801", .password = "secret"});
  if (!WaitUntil([&] { return client.TradeGetTradingDay() != 0; })) qFatal("No login.");
  return MedianTime(
      [&] {
        client.TradeSendOrder(order);
        // Reading the flag also clears it, so the next trip cannot end on the answer to this one.
        WaitBusily([&] { return std::exchange(accepted, false); }, "The order was not taken.");
      },
      [&] { WaitBusily([&] { return std::exchange(cancelled, false); }, "No cancel came."); });
}

class DescriptorServer : public QTcpServer {
 public:
  int accepted = -1;

 private:
  // Only keeps the descriptor and makes no QTcpSocket, so Qt does not read from the connection
  // that the echo thread uses.
  void incomingConnection(qintptr descriptor) override { accepted = static_cast<int>(descriptor); }
};

double TlsEchoRoundTrip() {
  using Ssl = std::unique_ptr<SSL, decltype(&SSL_free)>;
  Bytes frame =
      gateway::FrameOf(gateway::Request{100, gateway::InsertOrder{GbkView("100"), RebarAt(3500)}});
  const int size = static_cast<int>(frame.size());

  DescriptorServer server;
  Socket socket = Socket::Open().value();
  // The steps depend on each other from left to right: the port is known only after listen, and
  // the server can take the connection only once the socket has asked for it. A failure skips the
  // rest.
  const bool connected =
      server.listen(QHostAddress::LocalHost) &&
      socket.Connect({{127, 0, 0, 1}}, server.serverPort(), std::chrono::seconds(5)) &&
      socket.SetNoDelay() && server.waitForNewConnection(5'000);
  if (!connected) qFatal("No connection.");

  const BrokerCertificate certificate;
  // Works on its own copy of the frame, because the calling thread reads into the original at the
  // same time.
  const std::jthread echo([&, buffer = frame]() mutable {
    const Ssl ssl(SSL_new(certificate.context()), SSL_free);
    BIO* wire = BIO_new_socket(server.accepted, BIO_CLOSE);
    // Puts the descriptor into blocking mode, so that each TLS call waits for its data instead of
    // returning early.
    BIO_socket_nbio(server.accepted, 0);
    SSL_set_bio(ssl.get(), wire, wire);
    SSL_accept(ssl.get());
    for (int i = 0; i < kRoundTrips && SSL_read(ssl.get(), buffer.data(), size) == size; ++i) {
      SSL_write(ssl.get(), buffer.data(), size);
    }
  });

  const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context(SSL_CTX_new(TLS_client_method()),
                                                                  SSL_CTX_free);
  const Ssl ssl(SSL_new(context.get()), SSL_free);
  SSL_set_fd(ssl.get(), socket.descriptor());
  SSL_connect(ssl.get());
  return MedianTime(
      [&] {
        SSL_write(ssl.get(), frame.data(), size);
        // A short read would end the trip before the whole frame was back.
        if (SSL_read(ssl.get(), frame.data(), size) != size) qFatal("No echo.");
      },
      [] {});
}

const Ratio kOrderRoundTrip("order-round-trip", 10, OrderRoundTrip, TlsEchoRoundTrip);

}  // namespace
}  // namespace vexa
