// MD5 (RFC 1321), the digest that the login protocol asks of a password.
#pragma once

#include <array>
#include <cstdint>

#include "core/codec/block_feeder.h"

namespace vexa {

using Md5Hash = std::array<uint8_t, 16>;

struct Md5Context {
  std::array<uint32_t, 4> state;
  BlockFeeder<64> input;
};

// A `variation` other than 0 moves the initial state away from the standard's.
void Md5Init(Md5Context& context, int variation = 0);
void Md5Update(Md5Context& context, ByteView bytes);
[[nodiscard]] Md5Hash Md5Final(Md5Context& context);

[[nodiscard]] Md5Hash Md5Digest(ByteView bytes);

}  // namespace vexa
