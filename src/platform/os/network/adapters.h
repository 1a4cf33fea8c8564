// The machine's network adapters, and the MAC text by which servers know the machine.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "platform/os/gbk.h"

namespace vexa {

struct NetworkAdapter {
  enum class Medium { kVirtual, kWired, kWireless };

  std::array<uint8_t, 6> mac = {};
  Medium medium = Medium::kVirtual;
  bool has_address = false;  // An IPv4 address other than 0.0.0.0.
};

std::vector<NetworkAdapter> ListNetworkAdapters();

// Twelve hexadecimal digits, from the adapter that is likeliest to stay with the machine. Empty
// when no adapter has a hardware address.
Gbk GetPhysicalMacText(std::span<const NetworkAdapter> adapters);
Gbk GetPhysicalMacText();

}  // namespace vexa
