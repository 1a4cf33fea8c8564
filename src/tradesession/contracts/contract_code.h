// Contract codes are compared without regard to case. None of this allocates.
#pragma once

#include <algorithm>
#include <compare>

#include "platform/os/ascii.h"
#include "tradegw/records.h"

namespace vexa {

inline std::weak_ordering CompareContractCodes(GbkView a, GbkView b) {
  return std::lexicographical_compare_three_way(
      a.bytes().begin(), a.bytes().end(), b.bytes().begin(), b.bytes().end(),
      [](char x, char y) { return AsciiLower(x) <=> AsciiLower(y); });
}

inline bool SameContract(GbkView a, GbkView b) {
  return a.size() == b.size() && std::is_eq(CompareContractCodes(a, b));
}

struct ContractCodeLess {
  using is_transparent = void;
  bool operator()(GbkView a, GbkView b) const { return std::is_lt(CompareContractCodes(a, b)); }
};

}  // namespace vexa
