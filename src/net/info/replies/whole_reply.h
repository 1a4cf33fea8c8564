// A reply that is of use only when it is whole, as are all that a login waits for.
#pragma once

#include <optional>
#include <vector>

#include "net/wire/packet.h"

namespace vexa {

// Collects frames until the reply has ended, so that none is left for the next exchange.
class WholeReply {
 public:
  enum class Outcome {
    kComplete,
    kOtherReply,  // A whole reply of another type.
    kDamaged,     // Fragments were missing, or something else came between them.
    kLinkFailed,
  };

  explicit WholeReply(FrameType expected) : expected_(expected) {}

  // False once the reply has ended.
  bool Add(const PacketHead& head, ByteView body);

  Outcome outcome() const { return outcome_; }
  bool complete() const { return outcome_ == Outcome::kComplete; }
  bool link_failed() const { return outcome_ == Outcome::kLinkFailed; }
  // The bodies of the expected type that came in order, up to any damage.
  const std::vector<Bytes>& fragments() const { return fragments_; }
  Bytes Joined() const;
  // What the server said instead.
  const std::optional<Gbk>& server_text() const { return server_text_; }

 private:
  Outcome Judge() const;

  FrameType expected_;
  PacketHead first_head_;
  int frame_count_ = 0;
  bool damaged_ = false;
  Outcome outcome_ = Outcome::kLinkFailed;
  std::vector<Bytes> fragments_;
  std::optional<Gbk> server_text_;
};

// Collects replies on the armed link, where frames of other types may come between theirs.
class ReplyCollector {
 public:
  explicit ReplyCollector(FrameType expected) : expected_(expected) {}

  // For frames of that type. The reply once it has ended, whole or not.
  std::optional<WholeReply> Add(const PacketHead& head, ByteView body);

 private:
  FrameType expected_;
  std::optional<WholeReply> reply_;
};

}  // namespace vexa
