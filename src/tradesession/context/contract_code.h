// Contracts are told apart by their exact codes: SI2705 is New York's silver, and si2705
// Guangzhou's silicon. None of this allocates.
#pragma once

#include <algorithm>
#include <compare>

#include "platform/os/ascii.h"
#include "tradegw/records.h"

namespace vexa {

inline bool SameContract(GbkView a, GbkView b) { return a == b; }

inline std::weak_ordering CompareIgnoringCase(GbkView a, GbkView b) {
  return std::lexicographical_compare_three_way(
      a.bytes().begin(), a.bytes().end(), b.bytes().begin(), b.bytes().end(),
      [](char x, char y) { return AsciiLower(x) <=> AsciiLower(y); });
}

// In the order in which lists show them, with namesakes side by side.
inline std::weak_ordering CompareContractCodes(GbkView a, GbkView b) {
  const std::weak_ordering order = CompareIgnoringCase(a, b);
  return std::is_neq(order) ? order : a <=> b;
}

struct LessIgnoringCase {
  using is_transparent = void;
  bool operator()(GbkView a, GbkView b) const { return std::is_lt(CompareIgnoringCase(a, b)); }
};

}  // namespace vexa
