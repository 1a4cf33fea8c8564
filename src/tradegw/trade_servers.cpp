#include "tradegw/trade_servers.h"

#include "net/http/packed_list.h"
#include "platform/os/files/profile.h"
#include "tradegw/wire/messages.h"

namespace vexa {
namespace {

constexpr size_t kLongestGroupName = 32;
constexpr size_t kLongestHostName = 253;

// The list comes over a plain link, and its hosts go into a proxy's request.
bool IsHostName(GbkView host) {
  const auto allowed = [](char c) {
    return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '.' ||
           c == '-' || c == '_';
  };
  return !host.empty() && host.size() <= kLongestHostName &&
         std::ranges::all_of(host.bytes(), allowed);
}

std::optional<TradeServerAddress> ParseServerAddress(GbkView text) {
  const std::vector<GbkView> parts = text.Trimmed().Split(':');
  if (parts.empty() || parts.size() > 2 || !IsHostName(parts[0])) return std::nullopt;
  const int port = parts.size() == 2 ? parts[1].ToInt() : gateway::kPort;
  if (port < 1 || port > UINT16_MAX) return std::nullopt;
  return TradeServerAddress{parts[0], static_cast<uint16_t>(port)};
}

TradeServerGroup ServerGroupOf(const Profile::Listing& section) {
  TradeServerGroup group{section.name.Left(kLongestGroupName), {}};
  for (const auto& [key, value] : section.entries) {
    if (!EqualsIgnoringCase(key, "Address")) continue;
    for (GbkView text : value.Split(',')) {
      if (auto address = ParseServerAddress(text)) group.addresses.push_back(std::move(*address));
    }
  }
  return group;
}

}  // namespace

std::vector<TradeServerGroup> ParseTradeServerList(ByteView packed) {
  const Profile list(UnpackList(packed).value_or(Bytes()));
  std::vector<TradeServerGroup> groups;
  for (const Profile::Listing& section : list.ListSections()) {
    TradeServerGroup group = ServerGroupOf(section);
    if (!group.name.empty() && !group.addresses.empty()) groups.push_back(std::move(group));
  }
  return groups;
}

}  // namespace vexa
