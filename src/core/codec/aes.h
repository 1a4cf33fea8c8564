// The AES inverse cipher (FIPS-197), block by block, for reading a stored password.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "platform/os/bytes.h"

namespace vexa {

enum class AesKeyType { k128 = 0, k192 = 1, k256 = 2 };

// Never changes once made, so threads may share one.
class AES {
 public:
  using Block = std::array<uint8_t, 16>;

  // The key is cut, or padded with zeros, to the type's length.
  AES(AesKeyType type, ByteView key);

  // Each block on its own (ECB). Bytes after the last whole block are left out.
  [[nodiscard]] Bytes Decipher(ByteView input) const;
  [[nodiscard]] Block DecipherBlock(Block state) const;

 private:
  std::vector<Block> round_keys_;
};

}  // namespace vexa
