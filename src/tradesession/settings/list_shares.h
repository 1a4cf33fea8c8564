// How much of the trade page one of its two lists may have, in parts per million.
#pragma once

namespace vexa {

inline constexpr int kLeastListShare = 293'023;
inline constexpr int kLargestStackedShare = 706'977;
inline constexpr int kLargestSideShare = 465'000;

}  // namespace vexa
