// Feeds a byte stream to the real-time client, over a real store. The first byte says in how large
// chunks the rest arrives.
#include "core/process_values.h"
#include "marketdata/codes/virtual_contracts.h"
#include "marketdata/market/quote_notice.h"
#include "net/realtime/realtime_client.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

class Target {
 public:
  Target() {
    // Mirrors in the same market and in another, closed into a circle.
    WriteText("../cfg/vmap4clnt.ini",
              "[SHFE]\n010120=0,010101\n010101=2200,030105\n[CZCE]\n030105=2000,010120\n");
    BuildVirtualContractMaps();
    frame_.On<QuoteNotice>([](const QuoteNotice& notice) {
      if (!notice.stock.IsValid()) qFatal("A notice names no instrument.");
    });
    SetFrameHandle(frame_.handle());
  }

  void Run(ByteView input) {
    Forget();
    const size_t chunk_size = input.Read<uint8_t>().value_or(0);
    TRealDataClnt client;
    while (!input.empty() && client.Receive(input.TakeUpTo(chunk_size ? chunk_size : SIZE_MAX))) {
    }
  }

 private:
  // So that an input does the same whatever ran before it.
  void Forget() {
    RtDecoderChoice = RtCompression::kUndecided;
    SetSystemNow(start_);
    for (const auto& market : MarketTable()) {
      std::ranges::fill(market->quotes(), QuoteRecord());
      market->set_status(MarketStatus::kDormant);
      market->InitClock();
    }
  }

  TestStore store_;
  const PackedDateTime start_ = SystemNow();
  Mailbox frame_;
};

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static vexa::Target target;
  target.Run({data, size});
  return 0;
}
