#include "platform/os/network/adapters.h"

#include <ifaddrs.h>
#include <netinet/in.h>
#include <netpacket/packet.h>

#include <algorithm>
#include <filesystem>
#include <optional>

#include "platform/os/format.h"

namespace vexa {
namespace {

using Medium = NetworkAdapter::Medium;

struct Preference {
  std::optional<Medium> medium;
  bool needs_address;
};

constexpr Preference kPreferences[] = {
    {Medium::kWired, true},     {Medium::kWireless, true}, {Medium::kWired, false},
    {Medium::kWireless, false}, {std::nullopt, true},      {std::nullopt, false},
};

bool Fits(const NetworkAdapter& adapter, const Preference& wanted) {
  return adapter.mac != decltype(adapter.mac){} &&
         adapter.medium == wanted.medium.value_or(adapter.medium) &&
         (adapter.has_address || !wanted.needs_address);
}

// Bridges, tunnels and the like have no device behind them.
Medium IsPhysicalAdapter(const char* name) {
  const auto has = [name](const char* entry) {
    std::error_code ignored;
    return std::filesystem::exists(std::filesystem::path("/sys/class/net") / name / entry, ignored);
  };
  if (!has("device")) return Medium::kVirtual;
  return has("wireless") || has("phy80211") ? Medium::kWireless : Medium::kWired;
}

bool IsOfFamily(const ifaddrs& entry, int family) {
  return entry.ifa_addr && entry.ifa_addr->sa_family == family;
}

bool AdapterHasAddress(const ifaddrs* entry, std::string_view name) {
  for (; entry; entry = entry->ifa_next) {
    if (entry->ifa_name != name || !IsOfFamily(*entry, AF_INET)) continue;
    if (reinterpret_cast<const sockaddr_in*>(entry->ifa_addr)->sin_addr.s_addr != 0) return true;
  }
  return false;
}

}  // namespace

std::vector<NetworkAdapter> ListNetworkAdapters() {
  ifaddrs* entries = nullptr;
  if (getifaddrs(&entries) != 0) return {};
  std::vector<NetworkAdapter> adapters;
  for (const ifaddrs* entry = entries; entry; entry = entry->ifa_next) {
    if (!IsOfFamily(*entry, AF_PACKET)) continue;
    NetworkAdapter adapter{.medium = IsPhysicalAdapter(entry->ifa_name),
                           .has_address = AdapterHasAddress(entries, entry->ifa_name)};
    const auto* link = reinterpret_cast<const sockaddr_ll*>(entry->ifa_addr);
    std::copy_n(link->sll_addr, adapter.mac.size(), adapter.mac.begin());
    adapters.push_back(adapter);
  }
  freeifaddrs(entries);
  return adapters;
}

Gbk GetPhysicalMacText(std::span<const NetworkAdapter> adapters) {
  for (const Preference& wanted : kPreferences) {
    for (const NetworkAdapter& adapter : adapters) {
      if (!Fits(adapter, wanted)) continue;
      const auto& [a, b, c, d, e, f] = adapter.mac;
      return FormatGbk("%02X%02X%02X%02X%02X%02X", a, b, c, d, e, f);
    }
  }
  return {};
}

Gbk GetPhysicalMacText() { return GetPhysicalMacText(ListNetworkAdapters()); }

}  // namespace vexa
