// A run of bits in a stored 32-bit word.
#pragma once

#include <cstdint>

namespace vexa {

struct BitField {
  int shift;
  int width;

  constexpr uint32_t Mask() const { return ((1u << width) - 1) << shift; }
  constexpr int Get(uint32_t word) const { return static_cast<int>((word & Mask()) >> shift); }
  // The value in its place, cut to the field's width.
  constexpr uint32_t Put(int value) const { return static_cast<uint32_t>(value) << shift & Mask(); }
};

}  // namespace vexa
