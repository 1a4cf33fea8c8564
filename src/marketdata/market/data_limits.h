// More than there is of anything. Whoever is on the way can write what a server sends, so nothing
// beyond these is taken. Of markets there are kMaxMarkets, and each has its capacity.
#pragma once

#include <cstddef>

namespace vexa {

// In all markets together.
inline constexpr size_t kMostInstruments = 500'000;
inline constexpr size_t kMostBonds = 100'000;
// Of one instrument, in a day and in its life.
inline constexpr size_t kMostTicks = 1'000'000;
inline constexpr size_t kMostWeights = 1000;
inline constexpr size_t kMostMessages = 1000;
// In bytes. Of the blocks that a server delivers, in all their files together.
inline constexpr size_t kMostBlockData = 32 << 20;
// In bytes: a market has fewer than 65,536 instruments, and no record is longer than 20.
inline constexpr size_t kLongestRanking = 65'536 * 20;

}  // namespace vexa
