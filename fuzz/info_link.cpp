// Plays the input as the information server, to the real client over a real store. The first byte
// chooses what the client is doing and its settings; the rest is what the server sends.
#include "core/process_values.h"
#include "core/settings/configure_mgr.h"
#include "marketdata/column_id.h"
#include "marketdata/history/data_agent.h"
#include "net/info/info_client.h"
#include "net/info/login_exchange.h"
#include "net/info/request_queue.h"
#include "platform/os/files/folder.h"
#include "support/home_image.h"
#include "support/marketdata/test_store.h"
#include "support/net/hand_peer.h"

namespace vexa {
namespace {

enum class Stage { kArmed, kLogin, kConfigFiles, kMarkets, kCount };

// More could fill the socket's buffers before the client reads.
constexpr size_t kMaxStreamSize = 32768;

// The usual room for bars is slow to allocate, and no input could fill it.
constexpr GbkView kSettings[] = {"[Parameter]\nMaxDataRecords=1500",
                                 "[Parameter]\nMaxDataRecords=4"};

// Each kind of history has a folder of its own.
bool HasHistory() {
  return std::ranges::any_of(ListFolder(GetMarket(kSampleShfe)->DataFolder()),
                             &FolderEntry::is_folder);
}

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

// Nothing is taken but the answers to these.
void PlayArmed(ByteView stream) {
  const uint16_t market = GetMarketCode(0);
  QueueInfoRequest(HistoryRequest<KLineRequest>{{8, market, GbkView("010101")}});
  QueueInfoRequest(HistoryRequest<TickHistoryRequest>{{market, GbkView("010101")}});
  QueueInfoRequest(HistoryRequest<WeightsRequest>{{market, 0, GbkView("010101")}});
  QueueInfoRequest(ReplyHeadNameTable{.market_code = market});
  QueueInfoRequest(ExtendedNamesHead{market});
  QueueInfoRequest(BondValuesHead{.market_code = market});
  QueueInfoRequest(BondInfoHead());
  QueueInfoRequest(MarketListRequest());
  QueueInfoRequest(MessagesHead());
  QueueInfoRequest(HistoryRequest<DayTrendRequest>{{market, GbkView("010101")}});
  QueueInfoRequest(RankingRequest{.column = ColumnId::kFastChange});
  QueueInfoRequest(HistoryRequest<TicksRequest>{{market, GbkView("010102"), 1}});
  QueueInfoRequest(HistoryRequest<TrendRequest>{{market, GbkView("010102"), 1}});
  TNormalClnt().Receive(stream);
  ResetRequestQueue();
  if (HasHistory()) ReadHistory();
}

// A real login would follow a redirect to any address, so only its answer is read.
void PlayLogin(ByteView stream) {
  if (const auto head = stream.Read<PacketHead>()) ReadLoginAnswer(head->type, stream);
}

void PlayDownloads(Stage stage, ByteView stream) {
  HandPeer server;
  TNormalClnt client;
  if (!client.Create() || !client.Connect(server.host(), server.port())) qFatal("Cannot connect.");
  server.Write(stream);
  server.EndOutput();
  if (stage == Stage::kConfigFiles) {
    client.CheckClientVersion();
    std::ignore = client.DownloadConfigFiles();
  }
  // Also loads whatever the downloads have left.
  const TDataIO markets(Handle::kNone, &client);
}

HomeImage Prepare(TestStore& store) {
  store.Unload();
  // One that is refused, as even a failed start of a program takes longer than all the rest.
  WriteText(UserFolder() / "Setting.ini", "[LiveUpdate]\nSilentUpdateCmd=elsewhere\\updater");
  return HomeImage(store.root());
}

void Play(ByteView input) {
  const auto choice = std::div(input.Read<uint8_t>().value_or(0), static_cast<int>(Stage::kCount));
  const Stage stage{choice.rem};
  const ByteView stream = input.TakeUpTo(kMaxStreamSize);
  if (stage == Stage::kLogin) return PlayLogin(stream);
  static TestStore store;
  static const HomeImage home = Prepare(store);
  static const PackedDateTime start = SystemNow();
  store.Unload();
  home.Restore();
  SetSystemNow(start);
  Overwrite(ConfigureMgr::SystemFilePath(ConfigFile::kSetting),
            ByteView(kSettings[choice.quot % std::size(kSettings)]));
  LoadMaxDataRecords();
  ConfigureMgr::GetInstance().ClearCaches();
  if (stage != Stage::kArmed) return PlayDownloads(stage, stream);
  store.Reload();
  PlayArmed(stream);
}

}  // namespace
}  // namespace vexa

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  vexa::Play({data, size});
  return 0;
}
