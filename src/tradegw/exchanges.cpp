#include "tradegw/exchanges.h"

#include <algorithm>
#include <array>

namespace vexa {
namespace {

constexpr std::array<GbkView, 7> kIndexedExchanges = {"HKEX",  "SGXQ", "CME",  "ICE",
                                                      "EUREX", "LME",  "TOCOM"};

}  // namespace

GbkView TradeExchangeName(int index) {
  return index >= 1 && index <= std::ssize(kIndexedExchanges) ? kIndexedExchanges[index - 1]
                                                              : GbkView();
}

int TradeExchangeIndex(GbkView exchange_id) {
  const auto found = std::ranges::find(kIndexedExchanges, exchange_id);
  return found == kIndexedExchanges.end() ? 0
                                          : static_cast<int>(found - kIndexedExchanges.begin()) + 1;
}

}  // namespace vexa
