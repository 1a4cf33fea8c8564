// The real client without sockets or threads, whose broker a test plays by hand, on a set clock.
#pragma once

#include "platform/os/clock.h"
#include "tradegw/gateway_client.h"
#include "tradegw/wire/frames.h"

namespace vexa {

// The test's home must hold a list of trade servers.
class HandBroker {
 public:
  static constexpr char kSession[] = "session|8801|张三|20260302|1|7|s1|40|0";

  HandBroker();

  TradeGateway& client() { return client_; }
  TradeResult StartLogin();
  // All the way, as account 8801 with the password "a|bc". Leaves nothing to be taken.
  void LogIn();

  // Whether the client waits for a connection.
  bool called() const { return state_ == State::kCalled; }
  bool connected() const { return state_ == State::kConnected; }
  void Accept();
  void AcceptAndGreet();
  void HangUp();
  // A plain frame with this body.
  void Say(const Gbk& body);
  void SayBytes(ByteView bytes);
  // In ticks of 50 ms. The broker's heartbeats go on, unless it is silent.
  void Pass(std::chrono::milliseconds time);

  // The bodies that have come since the last call.
  std::vector<Gbk> TakeHeard();
  const Bytes& all_bytes_heard() const { return bytes_heard_; }
  std::vector<TradeReply> TakeReplies();
  // Sends it, and passes the time until its outcome is there.
  OrderOutcome Place(const OrderRequest& order);

  bool silent = false;
  // Runs before each tick of a Place.
  std::function<void()> while_waiting = [] {};

 private:
  class Link;
  enum class State { kIdle, kCalled, kConnected };

  FakeClock clock_;
  State state_ = State::kIdle;
  GatewayLinkListener* listener_ = nullptr;
  gateway::FrameReader reader_{gateway::kTerminalGreeting};
  Bytes bytes_heard_;
  bool greeted_ = false;
  Mailbox mailbox_;
  std::vector<TradeReply> replies_;
  GatewayClient client_;
};

// Each reply as its code, "!" if it failed, and then a failure's text or a link's state:
// "2 -1; 13! 与服务器的连接已断开。".
std::string Outline(const std::vector<TradeReply>& replies);

}  // namespace vexa
