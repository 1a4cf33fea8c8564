// Counts heap allocations, for the paths that must make none.
#pragma once

#include <cstddef>
#include <functional>

namespace vexa {

// How often `work` allocated on the calling thread, by new or by malloc.
size_t CountAllocations(const std::function<void()>& work);

}  // namespace vexa
