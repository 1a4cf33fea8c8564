// Finds a code in a name table in constant time, and just as a scan would: without regard to case,
// and the first of equal codes.
#pragma once

#include <span>
#include <vector>

#include "marketdata/market/instrument.h"

namespace vexa {

class CodeIndex {
 public:
  CodeIndex() : CodeIndex(std::span<const IDS>()) {}
  // The records must stay where they are, and their codes as they are.
  explicit CodeIndex(std::span<const IDS> records);

  const IDS* Find(GbkView code) const { return slots_[SlotOf(code)]; }

 private:
  // The slot that holds the code, or the free one where it would go.
  size_t SlotOf(GbkView code) const;

  // A power of two, and never more than half full.
  std::vector<const IDS*> slots_;
};

}  // namespace vexa
