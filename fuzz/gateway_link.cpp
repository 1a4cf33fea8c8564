// Feeds decrypted bytes to the gateway client, from the greeting on, with queries out once it has
// logged in. The first byte says in how large chunks the rest arrives.
#include <cmath>

#include <QCoreApplication>

#include "core/process_values.h"
#include "support/core/core_home.h"
#include "support/tradegw/hand_broker.h"

namespace vexa {
namespace {

// Amounts may be negative but must be finite; volumes may be zero but not negative.
bool AreSound(std::initializer_list<double> amounts, std::initializer_list<int32_t> volumes) {
  return std::ranges::all_of(amounts, [](double amount) { return std::isfinite(amount); }) &&
         std::ranges::all_of(volumes, [](int32_t volume) { return volume >= 0; });
}

bool IsSound(const CVexaOrderField& r) {
  return AreSound({r.limit_price}, {r.volume, r.traded_volume});
}
bool IsSound(const ServerConditionOrder& r) {
  return AreSound({r.limit_price, r.trigger_price}, {r.volume});
}
bool IsSound(const BrokerInstrument& r) {
  return AreSound({r.price_tick, r.strike_price, r.underlying_multiple},
                  {r.max_limit_volume, r.max_market_volume, r.volume_multiple});
}
bool IsSound(const PostedPositionRecord& r) {
  return AreSound({r.open_cost, r.position_cost}, {r.volume});
}
bool IsSound(const Trade_Lite& r) { return AreSound({r.price}, {r.volume}); }
bool IsSound(const CurrencyFunds& r) { return AreSound({r.equity, r.available}, {}); }
bool IsSound(const MaxVolumeReply& r) { return AreSound({}, {r.volume}); }
// Takes every reply type without an overload of its own. A new type that carries figures passes
// unchecked until it gets one.
bool IsSound(const auto& /*without_figures*/) { return true; }

// Leaves one request of each kind open, so that later input can be taken as answers to them.
void AskForAll(TradeGateway& client) {
  client.TradeQueryOrders({});
  client.TradeCancelOrder({}, "");
  client.TradeQueryTrades("", "", {});
  client.TradeQueryPositions({});
  client.TradeQueryAccount("", {});
  client.TradeQueryInstruments();
  client.TradeQueryMaxOrderVolume({});
  client.TradeQuerySettlement({}, {});
  client.TradeQueryBankList();
}

void Run(ByteView input) {
  // Zero, or an empty input, means that the rest arrives in one piece; 3 means three bytes at a
  // time.
  const size_t chunk_size = input.Read<uint8_t>().value_or(0);
  HandBroker broker;
  broker.silent = true;
  broker.StartLogin();
  broker.Accept();
  bool asked = false;
  // Ends when the input is used up or the link is down, whichever comes first.
  while (!input.empty() && broker.connected()) {
    broker.SayBytes(input.TakeUpTo(chunk_size ? chunk_size : SIZE_MAX));
    // A user id shows that the login went through. `asked` is changed only after that, so the
    // queries go out once, and the bytes still to come meet them open.
    if (!broker.client().TradeGetSessionInfo().user_id.empty() && !std::exchange(asked, true)) {
      AskForAll(broker.client());
    }
    broker.Pass(std::chrono::milliseconds(50));
  }
  for (const TradeReply& reply : broker.TakeReplies()) {
    // Picks the check by the type the reply holds.
    const bool sound = std::visit([](const auto& data) { return IsSound(data); }, reply.data);
    if (!sound) qFatal("A reply holds a figure that cannot be.");
  }
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // Static because QCoreApplication keeps a reference to the count for as long as it lives.
  static int argument_count = 0;
  static const QCoreApplication application(argument_count, nullptr);
  static const vexa::CoreHome home(vexa::TempHome::Content::kShipped);
  vexa::Run({data, size});
  vexa::RemoveTree(vexa::UserFolder());  // Each user id would leave a folder.
  return 0;
}
