/*
 * Checks what loading a TDataIO does with the tables on disk and a server that can supply newer
 * ones. The fixture first saves known quotes and finance figures and unloads them, so that a test
 * starts from files. LoadOnline then runs the load against a scripted server, whose log shows what
 * was asked, while a mailbox collects the progress and failure messages. Tests of offline
 * behaviour write their files and reload the store instead.
 */
#include "marketdata/loading/market_downloader.h"
#include "marketdata/market/served_tables.h"
#include "platform/os/files/file.h"
#include "platform/os/files/folder.h"
#include "platform/os/format.h"
#include "support/marketdata/test_store.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

using testing::ElementsAre;

// Says that the name tables of the `stale` markets have changed, and logs what it is asked.
struct ScriptedServer : MarketDownloader {
  void QueryMarketStates() override {
    for (const auto& market : MarketTable()) {
      // The flag is set for markets in `stale` and cleared for the rest, so nothing remains of an
      // earlier state.
      market->SetNeedNameDownload(stale.contains(market->index()));
    }
  }
  bool DownloadNameTable(uint8_t market, ServedTables& tables) override {
    log << Format("names %d", +market);
    // A failure returns false. A market in `lacks` gets a successful answer with empty tables,
    // which the loader has to tell apart from it.
    if (market == fails_at) return false;
    if (market != lacks) tables.names = {MakeNameRecord({"NEW"})};
    return true;
  }
  bool DownloadFinanceData(uint8_t market, ServedTables&) override {
    log << Format("finance %d", +market);
    return true;
  }
  void DownloadBondValues(uint16_t code) override { log << Format("bonds %d", code); }

  std::set<uint8_t> stale;
  uint8_t fails_at = kNoMarket;
  // It has no names for this market.
  uint8_t lacks = kNoMarket;
  QStringList log;
};

// The members' order matters: data_ holds pointers to the window and the server, and as the last
// one declared it is destroyed before them.
class Loader : public testing::Test {
 protected:
  Loader() {
    store_.Quote("600000").last = 7;
    GetFinanceRecord(store_.Stock("600000"))->figures.total_shares = 3;
    // Unloading writes both figures to disk and leaves the market table free for the TDataIO under
    // test.
    store_.Unload();
    window_.On<SyncingMarket>([this](const SyncingMarket& step) {
      posted_ << Format("%d/%d", step.market_index, step.market_count);
    });
    window_.On<LoginFailed>([this](const LoginFailed& failure) { posted_ << failure.reason; });
  }

  bool LoadOnline() {
    data_.emplace(window_.handle(), &server_);
    // The messages are posted during construction and reach the mailbox here; without this posted_
    // would still be empty.
    DrainEvents();
    return !data_->load_failed();
  }

  TestStore store_;
  Mailbox window_;
  QStringList posted_;
  ScriptedServer server_;
  std::optional<TDataIO> data_;
};

TEST_F(Loader, DownloadsTheNamesThatAreStaleOrMissing) {
  server_.stale = {kSampleShse};
  RemoveFile("..\\data\\CZCE\\nametbl.dat");
  ASSERT_TRUE(LoadOnline());
  // Markets are visited by index. CZCE, index 1, lost its file, and SHSE, index 3, is stale and as
  // a stock exchange also fetches finance data. Bond values are asked for market code 2300 though
  // its names are up to date.
  EXPECT_THAT(server_.log, ElementsAre("names 1", "bonds 2300", "names 3", "finance 3"));
  EXPECT_THAT(posted_, ElementsAre("0/5", "1/5", "2/5", "3/5", "4/5"));
  EXPECT_EQ(GetMarket(kSampleShfe)->stock_count(), 4);
  EXPECT_FALSE(GetMarket(kSampleShse)->NeedNameDownload());
}

// Without new names no finance data is asked for either, and the market stays flagged, which is
// what makes a later request possible.
TEST_F(Loader, AnAnswerWithoutNamesLeavesThoseOnDiskAndTheRunningTerminalAsksAgain) {
  server_.stale = {kSampleShse};
  server_.lacks = kSampleShse;
  ASSERT_TRUE(LoadOnline());
  EXPECT_THAT(server_.log, ElementsAre("bonds 2300", "names 3"));
  EXPECT_EQ(GetMarket(kSampleShse)->stock_count(), 4);
  EXPECT_EQ(GetFinanceRecord(store_.Stock("600000"))->figures.total_shares, 3);
  EXPECT_TRUE(GetMarket(kSampleShse)->NeedNameDownload());
  EXPECT_FALSE(GetMarket(kSampleShfe)->NeedNameDownload());
}

// DownEach=0 passes over the stock exchange altogether: no request goes out though it is stale,
// and its step 3/5 is not posted. The forex market is still served.
TEST_F(Loader, SettingsSpareTheStockExchangesAndTheBonds) {
  WriteText("..\\cfg\\Setting.ini", "[Parameter]\nDownEach=0\nEnableBonds=0\n");
  server_.stale = {kSampleShse, kSampleForex};
  ASSERT_TRUE(LoadOnline());
  EXPECT_THAT(server_.log, ElementsAre("names 4"));
  EXPECT_THAT(posted_, ElementsAre("0/5", "1/5", "2/5", "4/5"));
}

TEST_F(Loader, OnlineKeepsTheFinanceDataButNotTheOldQuotes) {
  ASSERT_TRUE(LoadOnline());
  EXPECT_EQ(store_.Quote("600000").last, 0);
  EXPECT_EQ(GetFinanceRecord(store_.Stock("600000"))->figures.total_shares, 3);
}

// Loading stops at index 1, so no later step is posted. Closing the failed load must not write its
// emptied quotes over the saved ones.
TEST_F(Loader, AFailedDownloadIsReportedAndSparesTheSavedQuotes) {
  server_.stale = {kSampleCzce};
  server_.fails_at = kSampleCzce;
  EXPECT_FALSE(LoadOnline());
  EXPECT_THAT(posted_, ElementsAre("0/5", "1/5", "下载市场信息失败"));
  // The failed instance still owns the market table and has to go before the store loads again.
  data_.reset();
  EXPECT_EQ(GetMarket(0), nullptr);
  store_.Reload();
  EXPECT_EQ(store_.Quote("600000").last, 7);
}

TEST_F(Loader, FailsSilentlyWithoutAMarketList) {
  RemoveFile(kMarketListFile);
  EXPECT_FALSE(LoadOnline());
  EXPECT_EQ(MarketCount(), 0);
  EXPECT_TRUE(posted_.empty());
}

// An older version number and a file cut to three bytes both count as outdated. The folder is
// moved to the first free number, data_0 and then data_1, and the current version is written anew.
TEST_F(Loader, SetsOutdatedDataAside) {
  int backup = 0;
  for (const char* version : {"01000000", "020000"}) {
    // The previous turn moved the whole folder away, so the sample files are needed again.
    WriteMarkets(SampleMarkets());
    WriteBytes("..\\data\\ver.id", Hex(version));
    EXPECT_FALSE(TDataIO().load_failed());
    EXPECT_TRUE(PathExists(Format("..\\data_%d\\SHFE\\nametbl.dat", backup++)));
    EXPECT_FALSE(PathExists("..\\data\\SHFE\\nametbl.dat"));
    EXPECT_EQ(ReadBytes("..\\data\\ver.id"), Hex("02000000"));
  }
}

TEST_F(Loader, DeletesTickCachesButNotTrends) {
  WriteText("..\\data\\SHFE\\tick\\010101.tk1", "");
  WriteText("..\\data\\SHFE\\trend\\010101.tr4", "");
  store_.Reload();
  EXPECT_FALSE(PathExists("..\\data\\SHFE\\tick"));
  EXPECT_TRUE(PathExists("..\\data\\SHFE\\trend\\010101.tr4"));
}

// Entries that are no number, negative or without a market are dropped. 69536 is 65536 + 4000 and
// must be refused, not wrapped to 4000, and the user's own file has no say. SHSE and CZCE come
// first as listed, then the remaining futures markets.
TEST_F(Loader, PriorityMarketsAreTheShippedListAndThenTheFutures) {
  WriteText("..\\cfg\\Trading.ini", "[Option]\nContractMapPriority=1000,abc,-1,9999,2200,69536\n");
  WriteText("..\\..\\VexaUser\\Trading.ini", "[Option]\nContractMapPriority=4000\n");
  store_.Reload();
  EXPECT_TRUE(std::ranges::equal(PriorityMarkets(),
                                 std::array{kSampleShse, kSampleCzce, kSampleShfe, kSampleCffex}));
  // Extended names are at hand for priority markets, which the forex market is not.
  EXPECT_NE(GetExtNameRecord(store_.Stock("600000")), nullptr);
  EXPECT_EQ(GetExtNameRecord(store_.Stock("EURUSD")), nullptr);
}

// For 沪铜2701 the first entry would give 4 + 17 = 21 bytes, one more than a name holds, and the
// second changes nothing, so the third applies. For 沪铜2702 the second entry applies and the search
// ends there, leaving 沪铜 as it is.
TEST_F(Loader, ShortNamesTakeTheFirstReplacementThatChangesAndFits) {
  WriteText("..\\cfg\\ShortName.ini", "[SHFE]\n2701=0123456789abcdefg\n2702=B\n沪铜=铜\n");
  store_.Reload();
  EXPECT_EQ(store_.Record("010101").name.view(), "沪铜2701");

  WriteText("..\\cfg\\Setting.ini", "[Parameter]\nShowShortStockName=1\n");
  store_.Reload();
  EXPECT_EQ(store_.Record("010101").name.view(), "铜2701");
  EXPECT_EQ(store_.Record("010102").name.view(), "沪铜B");
  EXPECT_EQ(store_.Record("030101").name.view(), "白糖2701");
}

TEST(ShippedSettings, AverageFuturesByTurnover) {
  const TestStore store(TempHome::Content::kShipped);
  EXPECT_EQ(GetMarket(kSampleShfe)->GetAvgSet(), AverageMode::kByAmount);
  EXPECT_EQ(GetMarket(kSampleForex)->GetAvgSet(), AverageMode::kByTradeCount);
}

}  // namespace
}  // namespace vexa
