// Cuts a message that arrives in any portions into the blocks of a digest.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "platform/os/bytes.h"

namespace vexa {

template <size_t kBlockSize>
class BlockFeeder {
 public:
  using Block = std::array<uint8_t, kBlockSize>;

  uint64_t bit_count() const { return size_ * 8; }

  void Feed(ByteView bytes, auto compress) {
    while (!bytes.empty()) {
      const size_t waiting = size_ % kBlockSize;
      const ByteView portion = bytes.TakeUpTo(kBlockSize - waiting);
      std::ranges::copy(portion, block_.begin() + waiting);
      size_ += portion.size();
      if (size_ % kBlockSize == 0) compress(block_);
    }
  }

  // Feeds a one bit, and then zeros until `length` ends a block.
  void Finish(ByteView length, auto compress) {
    static constexpr Block kPadding = {0x80};
    Feed({kPadding.data(), kBlockSize - (size_ + length.size()) % kBlockSize}, compress);
    Feed(length, compress);
  }

 private:
  uint64_t size_ = 0;
  Block block_{};
};

}  // namespace vexa
