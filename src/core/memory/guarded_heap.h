// Zeroed heap blocks with a sentinel at either end, for records kept in bulk.
#pragma once

#include <cstddef>
#include <memory>

namespace vexa {

// Aligned to 16 bytes; null when there is no memory.
[[nodiscard]] void* HeapAllocGuarded(size_t size);
// Takes null. Logs a warning if a sentinel was overwritten.
void HeapFreeGuarded(void* block);
size_t HeapSizeGuarded(const void* block);

struct GuardedDeleter {
  void operator()(void* block) const { HeapFreeGuarded(block); }
};

template <typename T>
using GuardedPtr = std::unique_ptr<T[], GuardedDeleter>;

// Zero bytes for `count` plain records; no constructor runs.
template <typename T>
[[nodiscard]] GuardedPtr<T> MakeGuarded(size_t count) {
  return GuardedPtr<T>(static_cast<T*>(HeapAllocGuarded(count * sizeof(T))));
}

}  // namespace vexa
