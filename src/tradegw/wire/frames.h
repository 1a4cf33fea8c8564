// The bytes inside TLS: a greeting each way, and then frames.
#pragma once

#include <chrono>

#include "platform/os/bytes.h"
#include "tradegw/wire/messages.h"

namespace vexa::gateway {

inline constexpr GbkView kTerminalGreeting = "VXTT1";
inline constexpr GbkView kBrokerGreeting = "VXTS";
inline constexpr size_t kMaxBodySize = 1 << 20;

// A side that has sent nothing for so long sends a heartbeat.
inline constexpr std::chrono::seconds kHeartbeatInterval{5};
// A side that has received nothing for so long drops the link.
inline constexpr std::chrono::seconds kSilenceLimit{15};

// Compressed if it is long and holds no secret. The body must fit kMaxBodySize.
Bytes FrameOf(const Packet& packet);

// Cuts what one side receives into packets.
class FrameReader {
 public:
  // The greeting that the stream must begin with.
  explicit FrameReader(GbkView greeting) : greeting_(greeting) {}

  void Feed(ByteView bytes);
  // Nothing until a whole frame is there, and never again once the stream is broken.
  [[nodiscard]] std::optional<Packet> Next();

  bool greeted() const { return greeted_; }
  bool broken() const { return broken_; }

 private:
  ByteView Unread() const { return {buffer_.data() + consumed_, buffer_.size() - consumed_}; }
  void ReadGreeting();

  GbkView greeting_;
  Bytes buffer_;
  size_t consumed_ = 0;
  bool greeted_ = false;
  bool broken_ = false;
};

}  // namespace vexa::gateway
