/*
 * Turns the packed list into server groups, one for each section of the unpacked profile. An
 * address that cannot be read is left out by itself, and a group goes only when it has no name or
 * no address left.
 */
#include "tradegw/trade_servers.h"

#include "net/http/packed_list.h"
#include "net/link/resolve.h"
#include "platform/os/files/profile.h"
#include "tradegw/wire/messages.h"

namespace vexa {
namespace {

constexpr size_t kLongestGroupName = 32;

std::optional<TradeServerAddress> ParseServerAddress(GbkView text) {
  const std::vector<GbkView> parts = text.Trimmed().Split(':');
  if (parts.empty() || parts.size() > 2 || !IsHostName(parts[0])) return std::nullopt;
  const int port = parts.size() == 2 ? parts[1].ToInt() : gateway::kPort;
  // Checked before the cast, which would turn 65537 into port 1.
  if (port < 1 || port > UINT16_MAX) return std::nullopt;
  return TradeServerAddress{parts[0], static_cast<uint16_t>(port)};
}

TradeServerGroup ServerGroupOf(const Profile::Listing& section) {
  TradeServerGroup group{section.name.Left(kLongestGroupName), {}};
  for (const auto& [key, value] : section.entries) {
    // The key may occur more than once, and each value may hold several addresses, as in
    // "a:1,b:2"; they keep their order.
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
