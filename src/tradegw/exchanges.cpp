/*
 * Answers from two fixed tables by exact comparison of the id, one table for membership and one
 * whose order gives the index.
 */
#include "tradegw/exchanges.h"

#include <algorithm>
#include <array>

namespace vexa {
namespace {

constexpr std::array<GbkView, 8> kDomesticExchanges = {"SHFE",  "INE",  "DCE", "CZCE",
                                                       "CFFEX", "GFEX", "SSE", "SZSE"};
// The index is the position plus one: HKEX is 1 and TOCOM is 7. A name put anywhere but at the end
// would renumber those after it.
constexpr std::array<GbkView, 7> kIndexedExchanges = {"HKEX",  "SGXQ", "CME",  "ICE",
                                                      "EUREX", "LME",  "TOCOM"};

}  // namespace

bool IsDomesticExchange(GbkView exchange_id) {
  return std::ranges::count(kDomesticExchanges, exchange_id) > 0;
}

GbkView TradeExchangeName(int index) {
  // Both bounds are tested before the subtraction, so 0 and 8 never reach the table.
  return index >= 1 && index <= std::ssize(kIndexedExchanges) ? kIndexedExchanges[index - 1]
                                                              : GbkView();
}

int TradeExchangeIndex(GbkView exchange_id) {
  const auto found = std::ranges::find(kIndexedExchanges, exchange_id);
  return found == kIndexedExchanges.end() ? 0
                                          : static_cast<int>(found - kIndexedExchanges.begin()) + 1;
}

}  // namespace vexa
