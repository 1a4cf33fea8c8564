// The broker's end of one connection, without a socket: the bytes that go inside TLS, in and out.
#pragma once

#include "sim/broker/link/broker_session.h"
#include "tradegw/wire/frames.h"

namespace vexa {

class BrokerConnection {
 public:
  // `on_change` tells that there is output, or that it has closed. It must not call back at once.
  explicit BrokerConnection(SimBroker& broker, std::function<void()> on_change = [] {});
  BrokerConnection(const BrokerConnection&) = delete;
  BrokerConnection& operator=(const BrokerConnection&) = delete;
  ~BrokerConnection();

  void Receive(ByteView bytes);
  // Sends a heartbeat, or closes after a silence, as TickCount has it.
  void Tick();
  bool OwesHeartbeat() const;
  Bytes TakeOutput() { return std::exchange(output_, {}); }
  // Output from before may be left to take.
  bool closed() const { return closed_; }

 private:
  friend class BrokerLinks;

  void Serve(const gateway::Request& request);
  void Send(const gateway::Packet& packet);
  void Write(ByteView bytes);
  void ReleaseAnswers();
  void Close();

  SimBroker& broker_;
  std::function<void()> on_change_;
  BrokerSession session_;
  gateway::FrameReader reader_{gateway::kTerminalGreeting};
  uint32_t last_received_ = TickCount();
  uint32_t last_sent_ = TickCount();
  bool closed_ = false;
  bool next_push_is_late_ = false;

  // Frames go through these in turn. The first is there only while something is late.
  std::optional<Bytes> late_;
  Bytes stalled_;
  Bytes output_;
};

}  // namespace vexa
