#include "platform/os/network/adapters.h"

#include <gtest/gtest.h>

#include "platform/os/format.h"

namespace vexa {
namespace {

TEST(MacText, ComesFromTheBestAdapterThatHasAHardwareAddress) {
  using enum NetworkAdapter::Medium;
  // Worst first, so that the order of the list cannot decide.
  std::vector<NetworkAdapter> adapters = {
      {{}, kWired, true},
      {{0xAB, 0, 0, 0, 0, 1}, kVirtual, false},
      {{0xAB, 0, 0, 0, 0, 2}, kVirtual, true},
      {{0xAB, 0, 0, 0, 0, 3}, kWireless, false},
      {{0xAB, 0, 0, 0, 0, 4}, kWired, false},
      {{0xAB, 0, 0, 0, 0, 5}, kWireless, true},
      {{0xAB, 0, 0, 0, 0, 6}, kWired, true},
  };
  for (; adapters.size() > 1; adapters.pop_back()) {
    EXPECT_EQ(GetPhysicalMacText(adapters), FormatGbk("AB000000000%d", adapters.size() - 1));
  }
  EXPECT_EQ(GetPhysicalMacText(adapters), "");
}

}  // namespace
}  // namespace vexa
