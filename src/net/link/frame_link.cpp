/*
 * Turns a byte stream into frames and back, and judges whether the server is still there. Incoming
 * bytes go from OnRead or Receive through Digest to MakeFrame, which takes heads and hands whole
 * frames to OnFrame; outgoing frames collect in the send buffer until Flush gets them out.
 * Handlers may close the link at any point, so the parsing steps compare close_count_ before and
 * after and stop once it has changed.
 */
#include "net/link/frame_link.h"

#include <set>

#include "core/compare.h"
#include "net/link/proxy.h"
#include "net/link/resolve.h"
#include "net/link/session.h"
#include "platform/os/clock.h"

namespace vexa {
namespace {

constexpr size_t kMaxErrorTextSize = 255;
// A server that never pauses must not keep the UI thread from painting.
constexpr int kMaxReadsPerEvent = 8;
constexpr uint32_t kPatienceMs = 30'000;

// The servers that have answered a heartbeat in this run. Not all do, and a link to one that does
// not may rest for hours.
class AnsweringServers {
 public:
  void Add(LinkKind kind, GbkView host) {
    const std::scoped_lock lock(mutex_);
    servers_.emplace(kind, host);
  }
  bool Contains(LinkKind kind, GbkView host) const {
    const std::scoped_lock lock(mutex_);
    return servers_.contains({kind, Gbk(host)});
  }

 private:
  mutable std::mutex mutex_;
  std::set<std::pair<LinkKind, Gbk>> servers_;
};

AnsweringServers& ServersThatAnswer() {
  static AnsweringServers servers;
  return servers;
}

}  // namespace

FrameLink::FrameLink(LinkKind kind, size_t receive_buffer_size)
    : kind_(kind), receive_buffer_(receive_buffer_size), last_send_tick_(TickCount()) {}

ConnectResult FrameLink::ConnectServer(GbkView host, uint16_t port) {
  if (!IsHostName(host)) return ConnectResult::kFailed;
  server_ = host;
  const ProxySettings proxy = ProxySettings::Load();
  if (!proxy.IsOn()) return Connect(host, port) ? ConnectResult::kOk : ConnectResult::kFailed;
  const ProxyOutcome outcome = ConnectViaProxy(*this, proxy, host, port);
  if (outcome.result != ConnectResult::kOk) SetErrorText(Gbk(outcome.error_text));
  return outcome.result;
}

void FrameLink::SetErrorText(GbkView text) { error_text_ = text.Left(kMaxErrorTextSize); }

void FrameLink::Close() {
  ESock::Close();
  head_.reset();
  receive_count_ = 0;
  send_count_ = 0;
  has_brought_something_ = false;
  unanswered_since_.reset();
  ++close_count_;
}

// Whoever finds the link already closed posts nothing, so one loss is reported once even if
// several callers notice it.
void FrameLink::OnClose() {
  const bool was_open = IsOpen();
  Close();
  if (was_open) Post(FrameHandle(), LinkLost{kind_});
}

bool FrameLink::ReportKick(ByteView body) {
  const auto notice = ReadKickNotice(body);
  if (!notice || notice->session_id != CurrentSessionId()) return false;
  Post(FrameHandle(), SessionEnded{notice->text.view()});
  return true;
}

bool FrameLink::ArmAsyncSelect() {
  if (AsyncSelect()) return true;
  OnClose();
  return false;
}

// Silence counts only against a server known to answer heartbeats. Unread bytes mean that it did
// speak and the reading is held up here.
bool FrameLink::HasFallenSilent() {
  return unanswered_since_ && TicksElapsed(*unanswered_since_, TickCount(), kPatienceMs) &&
         ServersThatAnswer().Contains(kind_, server_) && !HasUnreadBytes();
}

bool FrameLink::IsAlive() const {
  return has_brought_something_ || !ServersThatAnswer().Contains(kind_, server_);
}

bool FrameLink::SendHeartbeat() {
  if (!IsArmed()) return true;
  // The first unanswered heartbeat sets the time and later ones leave it: after beats at ticks
  // 1000 and 11000 it is still 1000. Any bytes read clear it.
  if (!unanswered_since_) unanswered_since_ = TickCount();
  if (SendFrame(ByteView::Of(PacketHead()))) return true;
  OnClose();
  return false;
}

bool FrameLink::SendFrame(ByteView frame) {
  // A frame that does not fit is refused whole, so the stream never carries part of one followed
  // by another.
  if (frame.size() > send_buffer_.size() - send_count_) return false;
  std::ranges::copy(frame, send_buffer_.begin() + send_count_);
  send_count_ += frame.size();
  return Flush();
}

bool FrameLink::Flush() {
  const IoResult sent = Send({send_buffer_.data(), send_count_});
  last_send_tick_ = TickCount();
  if (sent.status == IoStatus::kFailed) return false;
  // If 60 of 100 bytes are taken, the other 40 move to the front and OnWrite sends them later.
  send_count_ -= sent.size;
  std::memmove(send_buffer_.data(), send_buffer_.data() + sent.size, send_count_);
  WatchWritable(send_count_ > 0);
  return true;
}

void FrameLink::OnWrite() {
  if (send_count_ == 0) {
    // An idle socket is nearly always writable, so the notifier would fire without end.
    WatchWritable(false);
  } else if (!Flush()) {
    OnClose();
  }
}

// The buffer holds the largest frame, so it is never full after a pass.
void FrameLink::OnRead() {
  for (int reads = 0; reads < kMaxReadsPerEvent; ++reads) {
    const IoResult received = Recv(receive_buffer().subspan(receive_count_));
    if (received.status == IoStatus::kWouldBlock) return;
    if (!received.ok()) return OnClose();
    has_brought_something_ = true;
    unanswered_since_.reset();
    if (!Digest(received.size)) return;
  }
}

bool FrameLink::Receive(ByteView bytes) {
  while (!bytes.empty()) {
    // Input larger than the free space goes in by pieces, each digested before the next is copied.
    const ByteView chunk = bytes.TakeUpTo(receive_buffer_.size() - receive_count_);
    std::memcpy(receive_buffer_.data() + receive_count_, chunk.data(), chunk.size());
    if (!Digest(chunk.size())) return false;
  }
  return true;
}

bool FrameLink::Digest(size_t new_bytes) {
  receive_count_ += new_bytes;
  if (MakeFrame()) return true;
  OnClose();
  return false;
}

bool FrameLink::MakeFrame() {
  ByteView held(receive_buffer_.data(), receive_count_);
  // A head whose body is incomplete stays in head_ between calls, and the buffer then starts with
  // the body, so no second head may be read here.
  if (!head_ && !TakeHead(held, HeadPlace::kStartOfRun)) return false;
  if (HasFrame(held)) {
    const unsigned closes_before = close_count_;
    const bool sound = MakeData(held);
    OnRunEnd();
    // Close has set receive_count_ to 0 by then, and going on would put stale bytes back.
    if (!sound || close_count_ != closes_before) return false;
  }
  receive_count_ = held.size();
  std::memmove(receive_buffer_.data(), held.data(), held.size());
  return true;
}

bool FrameLink::MakeData(ByteView& held) {
  const unsigned closes_before = close_count_;
  while (HasFrame(held)) {
    const PacketHead head = *std::exchange(head_, std::nullopt);
    if (head.type == FrameType::kHeartbeat) ServersThatAnswer().Add(kind_, server_);
    // The body is a view into the receive buffer and holds until MakeFrame moves the rest to the
    // front, so OnFrame must copy what it keeps.
    if (!OnFrame(head, held.TakeUpTo(head.length)) || close_count_ != closes_before) return false;
    if (!TakeHead(held, HeadPlace::kInRun)) return false;
  }
  return true;
}

bool FrameLink::TakeHead(ByteView& held, HeadPlace place) {
  head_ = held.Read<PacketHead>();
  // Too few bytes for a head are no error: head_ stays empty and more are awaited. AcceptHead gets
  // a copy, which stays valid even if a Close empties head_.
  return !head_ || AcceptHead(PacketHead(*head_), place);
}

}  // namespace vexa
