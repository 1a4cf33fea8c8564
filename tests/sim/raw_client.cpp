/*
 * Speaks the wire protocol over a plain blocking socket, with no thread or event loop of its own.
 * Send builds a frame, Receive reads a head and then as many bytes as it announces, and Ask joins
 * the two until the last fragment. A lost link shows as missing frames and not as an error.
 */
#include "raw_client.h"

#include <QNetworkProxy>

namespace vexa {
namespace {

// Bounds each single wait for the network, not a whole call.
constexpr int kPatienceMs = 60'000;

}  // namespace

RawClient::RawClient(const TestSimulator& simulator, uint16_t port) {
  // A proxy set on the machine must not come between the test and the local simulator.
  socket_.setProxy(QNetworkProxy::NoProxy);
  socket_.connectToHost(simulator.host().ToQString(), port);
  socket_.waitForConnected(kPatienceMs);
}

void RawClient::Send(FrameType type, ByteView body) {
  // Sending on a closed link does nothing, so a following Receive finds no frame.
  if (socket_.state() != QAbstractSocket::ConnectedState) return;
  const Bytes frame = BuildFrame({.type = type}, body);
  socket_.write(reinterpret_cast<const char*>(frame.data()), std::ssize(frame));
  socket_.flush();
}

std::optional<Bytes> RawClient::Read(size_t size) {
  // Waits until all bytes are there, so a frame split by the network is never returned in part.
  while (static_cast<size_t>(socket_.bytesAvailable()) < size) {
    if (!socket_.waitForReadyRead(kPatienceMs)) return std::nullopt;
  }
  return ByteView::OfAll(socket_.read(static_cast<qint64>(size))).ToBytes();
}

std::optional<RawClient::Frame> RawClient::Receive() {
  const auto head = Read(sizeof(PacketHead));
  const auto body = head ? Read(As<PacketHead>(*head).length) : std::nullopt;
  if (!body) return std::nullopt;
  return Frame{As<PacketHead>(*head), *body};
}

std::vector<RawClient::Frame> RawClient::Ask(FrameType type, ByteView body) {
  Send(type, body);
  std::vector<Frame> frames;
  while (const auto frame = Receive()) {
    frames.push_back(*frame);
    if (frame->head.IsLastFragment()) break;
  }
  return frames;
}

RawClient::Frame RawClient::LogIn() {
  LoginRequest request;
  // The digest is computed from the other fields, so it is filled in last.
  request.digest = ComputeLoginDigest(request);
  // Throws if the server closes the link without an answer.
  return Ask(FrameType::kLogin, ByteView::Of(request)).at(0);
}

void RawClient::LogInRealtime(uint32_t session_id) {
  Send(FrameType::kRealTimeLogin, ByteView::Of(RtLoginRequest{.session_id = session_id}));
}

void RawClient::Subscribe(SubscriptionOp operation, const std::vector<SimStock>& stocks) {
  Bytes body;
  AppendRecord(body, RtSubscriptionHead{operation, static_cast<uint16_t>(stocks.size())});
  for (const SimStock& stock : stocks) {
    AppendRecord(body, STK_INFO{stock.market_code, stock.code.view()});
  }
  Send(FrameType::kSubscription, body);
}

std::vector<RawClient::Item> RawClient::ReceiveItems() {
  std::vector<Item> items;
  while (const auto frame = Receive()) {
    if (frame->head.type == FrameType::kHeartbeat) break;
    // The heartbeat goes out once items have begun to arrive, and its echo ends the loop. Items of
    // the frame in hand are still added below.
    if (items.empty()) Send(FrameType::kHeartbeat, {});
    ByteView rest(frame->body);
    while (const auto head = rest.Read<RtItemHead>()) {
      // One frame can hold several items back to back; the length in each head leads to the next.
      items.push_back({head->Type(), rest.Take(head->Length()).value().ToBytes()});
    }
  }
  return items;
}

}  // namespace vexa
