/*
 * Counts the calling thread's mallocs, through the sanitizer's hook or a malloc of its own, and
 * reports how many a piece of work made.
 */
#include "support/platform/allocations.h"

namespace {
thread_local size_t allocations = 0;
}

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__) || defined(__clang__)
extern "C" void __sanitizer_malloc_hook(const volatile void*, size_t) { ++allocations; }
#else
extern "C" void* __libc_malloc(size_t size);
extern "C" void* malloc(size_t size) noexcept {
  ++allocations;
  // Calling malloc here would recurse.
  return __libc_malloc(size);
}
#endif

namespace vexa {

size_t CountAllocations(const std::function<void()>& work) {
  const size_t before = allocations;
  work();
  return allocations - before;
}

}  // namespace vexa
