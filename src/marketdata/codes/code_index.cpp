/*
 * Builds a hash table of pointers into the caller's records. Filling and searching both go through
 * SlotOf, which steps on from the hashed slot until it meets the code or a free slot.
 */
#include "marketdata/codes/code_index.h"

#include <bit>

namespace vexa {
namespace {

// FNV-1a over bytes that have lost the bit which tells a letter's case.
uint32_t HashIgnoringCase(GbkView code) {
  constexpr uint32_t kOffsetBasis = 2166136261;
  constexpr uint32_t kPrime = 16777619;
  constexpr uint8_t kCaseBit = 'a' ^ 'A';
  uint32_t hash = kOffsetBasis;
  for (const uint8_t byte : code.bytes()) hash = (hash ^ (byte | kCaseBit)) * kPrime;
  // The mask keeps only low bits, so the high ones are folded in.
  return hash ^ hash >> 16;
}

bool SameCode(GbkView a, GbkView b) {
  return a.size() == b.size() && (a == b || EqualsIgnoringCase(a, b));
}

}  // namespace

// Three records give 8 slots, none gives 1; a free slot always remains to end a probe.
CodeIndex::CodeIndex(std::span<const IDS> records) : slots_(std::bit_ceil(2 * records.size() + 1)) {
  for (const IDS& record : records) {
    const IDS*& slot = slots_[SlotOf(record.code)];
    if (!slot) slot = &record;
  }
}

size_t CodeIndex::SlotOf(GbkView code) const {
  const size_t mask = slots_.size() - 1;
  size_t slot = HashIgnoringCase(code) & mask;
  while (slots_[slot] && !SameCode(slots_[slot]->code, code)) slot = (slot + 1) & mask;
  return slot;
}

}  // namespace vexa
