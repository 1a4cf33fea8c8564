/*
 * Hands out equal-sized buffers from large blocks, each of which links its free slots by offset.
 * Get takes turns between the lanes' current blocks and replaces a block as soon as its last slot
 * goes. Such a block is then in no lane and no queue; the first Release into it finds it through
 * the slot's own offset and queues it, and NextBlock takes queued blocks before it asks for
 * memory.
 */
#include "core/memory/buffer_pool.h"

#include <algorithm>
#include <cstddef>
#include <new>
#include <utility>

namespace vexa {
namespace {

// Offset 0 is the block's own header, so no slot can have it.
constexpr uint32_t kNoSlot = 0;

constexpr size_t RoundUp(size_t size, size_t unit) { return (size + unit - 1) / unit * unit; }

}  // namespace

// Lies before each buffer. Both offsets count from the block's start.
struct EBufferPool::Slot {
  uint32_t own_offset;
  uint32_t next_free;

  Block* Owner() {
    return reinterpret_cast<Block*>(reinterpret_cast<std::byte*>(this) - own_offset);
  }
};

struct EBufferPool::Block {
  uint32_t first_free = kNoSlot;
  Block* next_in_queue = nullptr;

  bool exhausted() const { return first_free == kNoSlot; }
  void* At(size_t offset) { return reinterpret_cast<std::byte*>(this) + offset; }
  void Push(Slot* slot) { slot->next_free = std::exchange(first_free, slot->own_offset); }

  Slot* Pop() {
    auto* const slot = static_cast<Slot*>(At(first_free));
    first_free = slot->next_free;
    return slot;
  }
};

EBufferPool::EBufferPool(uint32_t buffer_size, uint32_t buffers_per_block, uint32_t lanes,
                         bool page_aligned)
    : alignment_(page_aligned ? kPageSize : alignof(Block)),
      buffer_size_(buffer_size == 0 ? kPageSize - sizeof(Slot) : buffer_size),
      buffers_per_block_(buffers_per_block),
      lanes_(lanes == 0 ? kMaxLanes : std::min(lanes, kMaxLanes)) {
  // With 8-byte alignment a size of 100 becomes 104: 108 with the header rounds up to 112.
  buffer_size_ = RoundUp(buffer_size_ + sizeof(Slot), alignment_) - sizeof(Slot);
  for (uint32_t lane = 0; lane < lanes_; ++lane) current_[lane] = NewBlock();
}

void* EBufferPool::Get() {
  for (uint32_t visit = 0; visit < lanes_; ++visit) {
    Block*& block = current_[turn_++ % lanes_];
    if (!block) block = NextBlock();
    if (!block) continue;
    Slot* const slot = block->Pop();
    // Pop does not check for an empty list, so the block is replaced while its last slot is handed
    // out.
    if (block->exhausted()) block = NextBlock();
    return slot + 1;
  }
  return nullptr;
}

void EBufferPool::Release(void* buffer) {
  if (!buffer) return;
  Slot* const slot = static_cast<Slot*>(buffer) - 1;
  Block* const block = slot->Owner();
  // Must be tested before Push, which ends the exhausted state; this way a block is queued just
  // once.
  if (block->exhausted()) {
    (queue_head_ ? queue_tail_->next_in_queue : queue_head_) = block;
    queue_tail_ = block;
  }
  block->Push(slot);
}

EBufferPool::Block* EBufferPool::NextBlock() {
  Block* const block = queue_head_;
  if (!block) return NewBlock();
  queue_head_ = std::exchange(block->next_in_queue, nullptr);
  return block;
}

EBufferPool::Block* EBufferPool::NewBlock() {
  const size_t header_size = RoundUp(sizeof(Block), alignment_);
  const size_t slot_size = sizeof(Slot) + buffer_size_;
  // Offsets have 32 bits, which bounds the size of a whole block.
  const size_t most_slots = (UINT32_MAX - header_size) / slot_size;
  if (buffers_per_block_ == 0 || buffers_per_block_ > most_slots) return nullptr;

  const size_t size = header_size + slot_size * buffers_per_block_;
  void* const region = std::aligned_alloc(alignment_, size);
  if (!region) return nullptr;
  regions_.emplace_back(region);
  auto* const block = new (region) Block;
  // Push prepends, so buffers are handed out from the block's end first.
  for (size_t offset = header_size; offset < size; offset += slot_size) {
    block->Push(new (block->At(offset)) Slot{static_cast<uint32_t>(offset), kNoSlot});
  }
  return block;
}

}  // namespace vexa
