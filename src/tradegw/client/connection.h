// The broker as one lasting peer over a link that comes and goes: the greeting, the login,
// heartbeats, logging in again, and every push once and in order. It takes no lock itself.
#pragma once

#include "platform/os/sleep_watch.h"
#include "tradegw/client/gateway_log.h"
#include "tradegw/client/trader_spi.h"
#include "tradegw/gateway_link.h"
#include "tradegw/wire/frames.h"

namespace vexa::gateway {

class Connection {
 public:
  // Opens the link.
  Connection(Login login, GatewayLink& link, const CTraderSpi& spi, GatewayLog& log);

  void OnOpened();
  void OnBytes(ByteView bytes);
  void OnClosed(GbkView why);
  void OnTick();
  // Makes it deaf and leaves the link alone.
  void Abandon() { state_ = State::kEnded; }

  bool up() const { return state_ == State::kUp; }
  // From the first login on.
  const std::optional<Session>& session() const { return session_; }
  // For AccountFolder.
  const Gbk& folder() const { return folder_; }
  const Gbk& password() const { return login_.password; }
  void SetPassword(GbkView password) { login_.password = password; }
  // To be given calls only while it is up.
  CallTable& calls() { return calls_; }

 private:
  enum class State { kOpening, kGreeting, kLoggingIn, kUp, kPausing, kEnded };

  bool IsOpen() const;
  void SendPacket(const Packet& packet);
  void Receive(Packet packet);
  void ReceivePush(const Push& push);

  void LogIn();
  void OnLoginEnded(const CallResult& result);
  void Begin(const Session& session);
  void Continue(const Session& session);

  // A session that has begun goes on after a drop, and not after giving up.
  void Drop(GbkView why);
  void GiveUp(GbkView why);
  void Leave(State next, GbkView why);

  Login login_;
  GatewayLink& link_;
  const CTraderSpi& spi_;
  GatewayLog& log_;

  State state_ = State::kOpening;
  Gbk folder_;
  std::optional<Session> session_;  // Its last push is the last that has been posted.
  FrameReader reader_{kBrokerGreeting};
  CallTable calls_{[this](const Request& request) { SendPacket(request); }};

  // On this connection, also one that had been seen. A lower one begins a sequence whose first
  // pushes would otherwise be taken for old ones.
  uint32_t last_push_here_ = 0;
  uint32_t last_sent_ = 0;
  uint32_t last_received_ = 0;
  SleepWatch sleep_;
  uint32_t up_since_ = 0;
  uint32_t dropped_at_ = 0;
  std::chrono::milliseconds pause_{};
};

}  // namespace vexa::gateway
