/*
 * Hands out zeroed blocks that lie between a 16-byte header and a 4-byte trailer. The caller holds
 * only the address just past the header, so freeing and sizing step back one header to find the
 * recorded size, and a pointer from any other allocator must not reach them.
 */
#include "core/memory/guarded_heap.h"

#include <array>
#include <cstdint>
#include <cstdlib>
#include <cstring>

#include <QtGlobal>

namespace vexa {
namespace {

using Sentinel = std::array<char, 4>;
constexpr Sentinel kSentinel = {'$', '$', '$', '$'};

struct Header {
  uint64_t size;
  uint32_t padding;
  Sentinel sentinel;
};
static_assert(sizeof(Header) == 16);

constexpr size_t kOverhead = sizeof(Header) + sizeof(Sentinel);

bool IsIntact(const Header& header, const char* block) {
  return header.sentinel == kSentinel &&
         std::memcmp(block + header.size, kSentinel.data(), sizeof kSentinel) == 0;
}

}  // namespace

void* HeapAllocGuarded(size_t size) {
  // Keeps size + kOverhead from wrapping round to a tiny allocation that records a huge size.
  if (size > PTRDIFF_MAX - kOverhead) return nullptr;
  auto* const header = static_cast<Header*>(std::calloc(1, size + kOverhead));
  if (!header) return nullptr;
  *header = {.size = size, .sentinel = kSentinel};
  char* const block = reinterpret_cast<char*>(header + 1);
  // For size 10, 30 bytes are allocated and the trailer fills bytes 10 to 13 of the block.
  std::memcpy(block + size, kSentinel.data(), sizeof kSentinel);
  return block;
}

void HeapFreeGuarded(void* block) {
  if (!block) return;
  Header* const header = static_cast<Header*>(block) - 1;
  if (!IsIntact(*header, static_cast<char*>(block))) qWarning("A guarded block was overrun.");
  std::free(header);
}

size_t HeapSizeGuarded(const void* block) { return (static_cast<const Header*>(block) - 1)->size; }

}  // namespace vexa
