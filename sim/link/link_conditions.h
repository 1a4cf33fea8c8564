// How a port treats its links: the ways in which a test can make life hard for the terminal.
#pragma once

#include <functional>

#include "net/wire/packet.h"

namespace vexa {

// The information link knows only the first two.
enum class Compression { kNone, kLzw, kZlib, kBrotli };

// A frame about to be compressed and sent.
struct OutgoingFrame {
  enum class Fate {
    kSend,
    kOmit,
    // This frame and all after it wait until the link is released.
    kStall,
    kCloseBefore,
    kCloseHalfway,
  };

  // Its length is filled in later. With the compressed flag set, the body goes as it is.
  PacketHead head;
  Bytes body;
  Fate fate = Fate::kSend;
};

struct LinkConditions {
  Compression compression = Compression::kNone;
  // Cuts every frame at random places and pauses between the bits.
  bool split = false;
  // Marks frames as sent over a congested link.
  bool slow_network = false;
  // May change each frame that the server sends.
  std::function<void(OutgoingFrame&)> tamper;
  // Sees each frame that the server receives.
  std::function<void(const PacketHead&, ByteView body)> observe;
};

}  // namespace vexa
