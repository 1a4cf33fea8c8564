/*
 * Runs one connected socket. Incoming bytes are gathered until whole frames can be cut off;
 * outgoing frames pass through the tamper hook and Encode, then Write holds them back, cuts them
 * up or sends them. The conditions are held by reference, so they must outlive the link, and a
 * change to them applies from the next frame on.
 */
#include "sim/link/sim_link.h"

#include <thread>
#include <utility>

#include <QTcpSocket>

#include "sim/link/compress.h"

namespace vexa {
namespace {

using Fate = OutgoingFrame::Fate;

// Long enough for a waiting client to read one bit by itself.
constexpr std::chrono::microseconds kPauseBetweenBits{200};

}  // namespace

SimLink::SimLink(std::unique_ptr<QTcpSocket> socket, const LinkConditions& conditions)
    : socket_(std::move(socket)), conditions_(conditions) {
  // Otherwise the system may join small writes, which would undo the cuts of WriteInBits.
  socket_->setSocketOption(QAbstractSocket::LowDelayOption, true);
  connect(socket_.get(), &QTcpSocket::readyRead, this, &SimLink::Receive);
  // Queued, so that OnDrained does not run inside the flush() of a Write still under way. By then
  // new data may be waiting, hence the look at Backlog.
  connect(
      socket_.get(), &QTcpSocket::bytesWritten, this,
      [this] {
        if (Backlog() == 0) OnDrained();
      },
      Qt::QueuedConnection);
  connect(socket_.get(), &QTcpSocket::disconnected, this, &QObject::deleteLater);
}

// A socket that closes while the members are destroyed can still emit signals; they must not reach
// a link that is half gone.
SimLink::~SimLink() { socket_->disconnect(this); }

bool SimLink::IsOpen() const { return socket_->state() == QAbstractSocket::ConnectedState; }

size_t SimLink::Backlog() const { return held_back_.size() + socket_->bytesToWrite(); }

void SimLink::Send(PacketHead head, ByteView body) {
  if (!IsOpen()) return;
  if (conditions_.slow_network) head.lead = PacketHead::kSlowNetworkLead;
  OutgoingFrame frame{head, body.ToBytes()};
  if (conditions_.tamper) conditions_.tamper(frame);
  const Fate fate = frame.fate;
  const Bytes bytes = Encode(std::move(frame));
  // Set before the write, so that the stalling frame itself already lands in held_back_.
  if (fate == Fate::kStall) stalled_ = true;
  if (fate == Fate::kSend || fate == Fate::kStall) Write(bytes);
  // Of 101 bytes, 50 go out before the connection closes.
  if (fate == Fate::kCloseHalfway) Write({bytes.data(), bytes.size() / 2});
  if (fate == Fate::kCloseHalfway || fate == Fate::kCloseBefore) Close();
}

void SimLink::SetStalled(bool stalled) {
  // Cleared first, or Write would put the bytes straight back into held_back_.
  stalled_ = stalled;
  if (!stalled && !held_back_.empty()) Write(std::exchange(held_back_, {}));
}

void SimLink::Close() { socket_->disconnectFromHost(); }

void SimLink::Receive() {
  const QByteArray more = socket_->readAll();
  Append(received_, ByteView::OfAll(more));
  ByteView rest(received_);
  // A handler may close the link, so each round asks again. `frame` is a trial copy: `rest` moves
  // on only once head and body are both there.
  while (IsOpen()) {
    ByteView frame = rest;
    const auto head = frame.Read<PacketHead>();
    if (head && !head->IsWellFormed()) return Close();
    const auto body = head ? frame.Take(head->length) : std::nullopt;
    if (!body) break;
    rest = frame;
    if (conditions_.observe) conditions_.observe(*head, *body);
    head->type == FrameType::kHeartbeat ? Send(FrameType::kHeartbeat) : OnFrame(*head, *body);
  }
  // `rest` points into received_, so the incomplete tail is copied before it replaces that buffer.
  received_ = rest.ToBytes();
}

Bytes SimLink::Encode(OutgoingFrame frame) const {
  if (conditions_.compression != Compression::kNone && !frame.body.empty() &&
      !frame.head.IsCompressed()) {
    Bytes packed = Compress(conditions_.compression, frame.body);
    // A packed body over the limit is dropped, and the plain one goes out without the flag.
    if (packed.size() <= kMaxWireBodySize) {
      frame.body = std::move(packed);
      frame.head.flags |= PacketHead::kCompressed;
    }
  }
  return BuildFrame(frame.head, frame.body);
}

void SimLink::Write(ByteView bytes) {
  if (stalled_) return Append(held_back_, bytes);
  if (conditions_.split) return WriteInBits(bytes);
  socket_->write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
  socket_->flush();
}

// The first cut falls in or just behind the head, where a parser has most to get wrong.
void SimLink::WriteInBits(ByteView bytes) {
  // The last size is the full length, so the third bit takes whatever the two random cuts leave.
  const size_t sizes[] = {1 + cuts_.Below(sizeof(PacketHead) + 1), cuts_.Below(bytes.size()),
                          bytes.size()};
  for (const size_t size : sizes) {
    const ByteView bit = bytes.TakeUpTo(size);
    if (bit.empty() || !IsOpen()) continue;
    socket_->write(reinterpret_cast<const char*>(bit.data()), std::ssize(bit));
    socket_->flush();
    std::this_thread::sleep_for(kPauseBetweenBits);
  }
}

}  // namespace vexa
