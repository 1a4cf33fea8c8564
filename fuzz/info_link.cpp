// Plays the input as the information server, to the real client over a real store. The first byte
// chooses what the client is doing; the rest is what the server sends.
#include "marketdata/history/data_agent.h"
#include "net/info/login_exchange.h"
#include "net/info/normal_clnt.h"
#include "net/info/request_queue.h"
#include "support/marketdata/test_store.h"
#include "support/net/hand_peer.h"

namespace vexa {
namespace {

enum class Stage { kArmed, kLogin, kConfigFiles, kMarkets, kCount };

// More could fill the socket's buffers before the client reads.
constexpr size_t kMaxStreamSize = 32768;

// Whatever the replies have left in the files, the agents must be able to read and carry on.
void ReadHistory() {
  using enum AgentKind;
  constexpr AgentPeriod kSeries[] = {{kTicks},        {kRecentTicks}, {kMinutes, 3}, {kMinutes, 15},
                                     {kMinutes, 120}, {kDays, 2},     {kWeek, 1}};
  // The replies may also have replaced the name table.
  const STKPTR stock = STKPTR::FromIndex(kSampleShfe, 0);
  if (QuoteRecord* quote = GetQuoteRecord(stock)) *quote = {.last = 1, .volume = 1};
  for (const AgentPeriod series : kSeries) {
    const AgentId agent = CDataAgent::Acquire(stock, series, Handle::kNone);
    CDataAgent::ApplyQuoteUpdate(stock, QuoteChange::kNewTrade);
    CDataAgent::Release(agent, Handle::kNone);
  }
}

void PlayArmed(ByteView stream) {
  QueueInfoRequest({.kind = RequestKind::kDayTrend, .code = GbkView("010101")});
  QueueInfoRequest(
      {.kind = RequestKind::kSort, .market = static_cast<uint16_t>(SortDelivery::kFastChange)});
  QueueInfoRequest({.kind = RequestKind::kTicks, .code = GbkView("010102"), .param_b = 1});
  QueueInfoRequest({.kind = RequestKind::kTrend, .code = GbkView("010102"), .word_h = 1});
  TNormalClnt().Receive(stream);
  ResetRequestQueue();
  ReadHistory();
}

// A real login would follow a redirect to any address, so only its answer is read.
void PlayLogin(ByteView stream) {
  if (const auto head = stream.Read<PacketHead>()) ReadLoginAnswer(head->type, stream);
}

void PlayDownloads(Stage stage, ByteView stream, TestStore& store) {
  HandPeer server;
  TNormalClnt client;
  if (!client.Create() || !client.Connect(server.host(), server.port())) qFatal("Cannot connect.");
  server.Write(stream);
  server.EndOutput();
  store.Unload();
  if (stage == Stage::kConfigFiles) {
    client.CheckClientVersion();
    std::ignore = client.DownloadConfigFiles();
  }
  // Also loads whatever the downloads have left.
  const TDataIO markets(Handle::kNone, &client);
}

void Play(ByteView input) {
  const Stage stage{input.Read<uint8_t>().value_or(0) % static_cast<int>(Stage::kCount)};
  const ByteView stream = input.TakeUpTo(kMaxStreamSize);
  if (stage == Stage::kLogin) return PlayLogin(stream);
  TestStore store;
  if (stage == Stage::kArmed) return PlayArmed(stream);
  PlayDownloads(stage, stream, store);
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  vexa::Play({data, size});
  return 0;
}
