// Reads the input as a list of trade servers, as it is and packed.
#include "tradegw/trade_servers.h"

#include "support/sim/pack_list.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace vexa;
  const Bytes input(data, data + size);
  for (const Bytes& list : {input, PackList(input)}) {
    for (const TradeServerGroup& group : ParseTradeServerList(list)) {
      if (group.name.empty() || group.addresses.empty()) qFatal("A group is of no use.");
      for (const auto& [host, port] : group.addresses) {
        const bool breaks_a_request = host.bytes().find_first_of(" \r\n") != std::string::npos;
        if (breaks_a_request || port == 0) qFatal("An address is unsound.");
      }
    }
  }
  return 0;
}
