// Expands the real-time link's compressed bodies. A frame does not say how it was compressed, so
// the decoders are tried in turn and the one that worked is remembered.
#pragma once

#include <array>
#include <optional>

#include "core/codec/lzw.h"
#include "net/wire/packet.h"

namespace vexa {

enum class RtCompression { kUndecided, kLzw, kZlib, kBrotli };

// Shared by all links, so it survives a reconnection, unless it has failed. UI thread only.
inline RtCompression RtDecoderChoice = RtCompression::kUndecided;

class RtDecoder {
 public:
  // The result lasts until the next call.
  [[nodiscard]] std::optional<ByteView> Decode(ByteView body);

 private:
  std::optional<size_t> Expand(RtCompression compression, ByteView body);

  LCompressLite lzw_;
  std::array<uint8_t, kMaxExpandedBodySize> expanded_;
};

}  // namespace vexa
