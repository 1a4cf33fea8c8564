// SHA-512 (FIPS 180-4), the digest of the information server's login block.
#pragma once

#include <array>
#include <cstdint>

#include "core/codec/block_feeder.h"

namespace vexa {

using Sha512Hash = std::array<uint8_t, 64>;

struct Sha512Context {
  std::array<uint64_t, 8> state;
  BlockFeeder<128> input;
};

void Sha512Init(Sha512Context& context);
void Sha512Update(Sha512Context& context, ByteView bytes);
[[nodiscard]] Sha512Hash Sha512Final(Sha512Context& context);

[[nodiscard]] Sha512Hash Sha512Digest(ByteView bytes);

}  // namespace vexa
