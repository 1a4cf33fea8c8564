/*
 * Unpacks the list of public servers, times one connection to each on a thread of its own, and
 * hands out the host names by that time. LoadPublicServers fills the shared list and has to run
 * before PublicServersFastestFirst, which may be asked again as more probes end. A probe writes
 * only the atomic time of its own server.
 */
#include "shell/login/public_servers.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <thread>

#include "net/http/packed_list.h"
#include "net/link/resolve.h"
#include "net/wire/packet.h"
#include "platform/os/clock.h"
#include "platform/os/files/file.h"
#include "platform/os/network/socket.h"

namespace vexa {
namespace {

constexpr char kListFile[] = "..\\cfg\\publiccrtds.xml";
constexpr size_t kMaxHostSize = 63;
// Far above the 21,000 ms that the connect limit allows, so a server without a time sorts behind
// the measured ones.
constexpr uint32_t kNotMeasured = 10'000'000;
constexpr std::chrono::seconds kConnectLimit{21};

struct PublicServer {
  explicit PublicServer(GbkView name) : host(name) {}

  const Gbk host;
  std::atomic<uint32_t> connect_time = kNotMeasured;  // In milliseconds.
};

// Each is shared with its probe, which may outlive the list.
std::vector<std::shared_ptr<PublicServer>> servers;

void ProbePublicServer(const std::shared_ptr<PublicServer>& server) {
  auto socket = Socket::Open();
  const auto address = socket ? ResolveWithRetries(server->host) : std::nullopt;
  if (!address) return;
  // Started after the name is resolved, so a slow lookup does not count against the server.
  const uint32_t start = TickCount();
  if (socket->Connect(*address, kInfoPort, kConnectLimit)) {
    server->connect_time = TickCount() - start;
  }
}

Gbk ReadServerList() {
  const auto packed = ReadWholeFile(kListFile);
  const auto text = packed ? UnpackList(*packed) : std::nullopt;
  return text ? Gbk(ByteView(*text).ReadText()) : Gbk();
}

}  // namespace

bool LoadPublicServers() {
  servers.clear();
  const Gbk list = ReadServerList();
  for (const GbkView field : list.view().Split('|')) {
    const GbkView host = field.Left(kMaxHostSize).Trimmed();
    // An empty field ends the list: "a|b||c" gives a and b.
    if (host.empty()) break;
    servers.push_back(std::make_shared<PublicServer>(host));
    std::thread(ProbePublicServer, servers.back()).detach();
  }
  return !servers.empty();
}

std::vector<Gbk> PublicServersFastestFirst() {
  // The times are read once, as a probe may end during the sort.
  std::vector<std::pair<uint32_t, size_t>> order;
  // Each pair holds a time and an index. Times of 40, none and 25 give the order 2, 0, 1; equal
  // times keep the order of the list.
  for (const auto& server : servers) order.emplace_back(server->connect_time, order.size());
  std::ranges::sort(order);

  std::vector<Gbk> hosts;
  for (const auto& [time, index] : order) hosts.push_back(servers[index]->host);
  return hosts;
}

}  // namespace vexa
