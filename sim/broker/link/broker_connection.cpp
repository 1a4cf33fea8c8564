/*
 * Carries one client's bytes to a broker session and the session's packets back, bending the
 * traffic as planned faults and the shared link settings demand. Receive cuts input into packets
 * and Serve applies a fault before the session runs. Answers pass through Send, which may hold
 * them in late_, and then Write, which may hold them in stalled_ or cut the link.
 */
#include "sim/broker/link/broker_connection.h"

namespace vexa {
namespace {

std::chrono::milliseconds PassedSince(uint32_t tick) {
  return std::chrono::milliseconds(TickCount() - tick);
}

}  // namespace

BrokerConnection::BrokerConnection(SimBroker& broker, std::function<void()> on_change)
    : broker_(broker),
      on_change_(std::move(on_change)),
      session_(broker, ++broker.links().accepted_count_,
               [this](const gateway::Packet& packet) { Send(packet); }),
      closed_(!broker.links().reachable()) {
  broker_.links().connections_.push_back(this);
}

BrokerConnection::~BrokerConnection() { std::erase(broker_.links().connections_, this); }

void BrokerConnection::Receive(ByteView bytes) {
  if (bytes.empty()) return;
  last_received_ = TickCount();
  bool greeted = reader_.greeted();
  reader_.Feed(bytes);
  while (!closed_) {
    const std::optional<gateway::Packet> packet = reader_.Next();
    // Sent once, when the reader first reports a greeting, and before the packet just read is
    // served, so it precedes any answer.
    if (reader_.greeted() && !std::exchange(greeted, true))
      Write(ByteView(gateway::kBrokerGreeting));
    if (!packet) break;
    if (const auto* request = std::get_if<gateway::Request>(&*packet)) Serve(*request);
  }
  if (reader_.broken()) Close();
}

void BrokerConnection::Tick() {
  if (PassedSince(last_received_) >= gateway::kSilenceLimit) return Close();
  if (OwesHeartbeat()) Write(FrameOf(gateway::Packet(gateway::Heartbeat{})));
}

bool BrokerConnection::OwesHeartbeat() const {
  return reader_.greeted() && PassedSince(last_sent_) >= gateway::kHeartbeatInterval;
}

void BrokerConnection::Serve(const gateway::Request& request) {
  broker_.requests().push_back(request.operation);
  const std::optional<BrokerFault> fault = broker_.faults().Take(request.operation);
  const auto is = [&](BrokerMishap mishap) { return fault && fault->mishap == mishap; };
  // After kDropAfter the session still carries out the request, but Send discards the answer
  // because the connection is closed.
  if (is(BrokerMishap::kDropBefore) || is(BrokerMishap::kDropAfter)) Close();
  if (is(BrokerMishap::kDropBefore) || is(BrokerMishap::kIgnore)) return;
  if (is(BrokerMishap::kAnswerLate) && !late_) late_.emplace();
  if (is(BrokerMishap::kReportLate)) next_push_is_late_ = true;
  session_.Serve(request, fault);
}

void BrokerConnection::Send(const gateway::Packet& packet) {
  if (closed_) return;
  const bool is_push = std::holds_alternative<gateway::Push>(packet);
  // The flag is used up by the first push, and from then on late_ holds back everything that is
  // sent, answers included, until ReleaseAnswers.
  if (is_push && std::exchange(next_push_is_late_, false) && !late_) late_.emplace();
  late_ ? Append(*late_, FrameOf(packet)) : Write(FrameOf(packet));
}

void BrokerConnection::Write(ByteView bytes) {
  if (closed_) return;
  if (!bytes.empty()) last_sent_ = TickCount();
  // New bytes queue behind those already stalled, which keeps their order.
  Append(stalled_, bytes);
  BrokerLinks& links = broker_.links();
  if (links.stalled() || stalled_.empty()) return;

  // The budget is shared by all links. With 100 bytes left, a write of 60 leaves 40; a following
  // one of 50 passes 40 and closes the link.
  const size_t passing = std::min(stalled_.size(), links.bytes_to_cut_.value_or(SIZE_MAX));
  Append(output_, {stalled_.data(), passing});
  if (passing < stalled_.size()) {
    links.bytes_to_cut_.reset();
    closed_ = true;
  } else if (links.bytes_to_cut_) {
    *links.bytes_to_cut_ -= passing;
  }
  stalled_.clear();
  on_change_();
}

void BrokerConnection::ReleaseAnswers() {
  // late_ is emptied before the write, so later packets go straight out.
  if (late_) Write(*std::exchange(late_, std::nullopt));
}

void BrokerConnection::Close() {
  // Reports the change only on the first close.
  if (!std::exchange(closed_, true)) on_change_();
}

}  // namespace vexa
