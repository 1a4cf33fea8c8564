// Buffers of one size, carved from large blocks, so that a message costs no heap call.
#pragma once

#include <array>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <vector>

namespace vexa {

// Takes no lock: its users keep Get and Release apart. It only grows, and buffers that are still
// out die with it.
class EBufferPool {
 public:
  static constexpr uint32_t kPageSize = 4096;
  static constexpr uint32_t kMaxLanes = 2;

  // Consecutive buffers come from different lanes, each with a block of its own; 0 lanes stands
  // for the most. A size of 0 fills a page. `page_aligned` makes each slot, which is an 8-byte
  // header and the buffer, fill whole pages.
  EBufferPool(uint32_t buffer_size, uint32_t buffers_per_block, uint32_t lanes = kMaxLanes,
              bool page_aligned = false);

  // Aligned to 8 bytes; null when there is no memory.
  [[nodiscard]] void* Get();
  // Takes null, or a buffer of this pool.
  void Release(void* buffer);

  size_t buffer_size() const { return buffer_size_; }
  size_t block_count() const { return regions_.size(); }

 private:
  struct Block;
  struct Slot;
  struct FreeRegion {
    void operator()(void* region) const { std::free(region); }
  };

  Block* NextBlock();
  Block* NewBlock();

  size_t alignment_;
  size_t buffer_size_;
  uint32_t buffers_per_block_;
  uint32_t lanes_;
  uint32_t turn_ = 0;
  // Each has a free slot, or is null because memory ran out.
  std::array<Block*, kMaxLanes> current_{};
  // Blocks that ran empty and got buffers back, oldest first.
  Block* queue_head_ = nullptr;
  Block* queue_tail_ = nullptr;
  std::vector<std::unique_ptr<void, FreeRegion>> regions_;
};

}  // namespace vexa
