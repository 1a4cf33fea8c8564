/*
 * Runs whole logins, and the repeated logins after a lost link, against a simulated server in a
 * temporary home. A login downloads files and tables, fills the market store and leaves global
 * clients for information and quotes; the tests look at all three, and at the requests the
 * simulator has counted. Worker threads report by messages to windows, so a test has to drain or
 * wait for events before it looks at their effects. The fixtures build on one another: a bare
 * home, a server with one spoiled frame, and a session already logged in.
 */
#include <gmock/gmock.h>

#include <QFileInfo>

#include "core/settings/configure_mgr.h"
#include "marketdata/market/lookups.h"
#include "net/info/info_events.h"
#include "net/info/request_queue.h"
#include "net/link/server_list.h"
#include "net/link/session.h"
#include "net/login/relogin_thread.h"
#include "net/realtime/realtime_client.h"
#include "support/net/online_home.h"
#include "support/platform/waiting.h"
#include "support/sim/stored_quotes.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;

class Login : public testing::Test {
 protected:
  void ExpectSimulatorsInstruments() {
    size_t stored = 0;
    for (const auto& market : MarketTable()) stored += market->stock_count();
    const auto listed = simulator_.Instruments();
    // The equal totals rule out instruments that the server does not have; the loop then shows
    // that none of its own is missing.
    EXPECT_EQ(stored, listed.size());
    for (const SimStock& stock : listed)
      ASSERT_TRUE(StoredStock(stock).IsValid()) << stock.code.bytes();
  }

  void ExpectLiveQuotes() {
    const STKMS copper = STKMS::FromStkPtr(StoredStock(sim_stock::kCopper));
    ASSERT_TRUE(RealDataClient->UpdateSubscriptions({copper}, false));
    EXPECT_TRUE(WaitUntil([&] { return !!StoreHasQuote(simulator_, sim_stock::kCopper); }));
  }

  bool WaitForRequest(FrameType type, size_t count = 1) {
    return WaitUntil([&] { return simulator_.RequestCount(Port::kInfo, type) >= count; });
  }

  OnlineHome home_;
  TestSimulator& simulator_ = home_.simulator();
};

TEST_F(Login, FillsAnEmptyHomeFromCompressedAndSplitFrames) {
  simulator_.SetCompression(Compression::kLzw);
  simulator_.SplitFrames();
  simulator_.DenyMarket(market_code::kCzce);
  simulator_.ServeFile("SHFE_option.xml", ByteView("<Root/>"_gbk).ToBytes());
  ASSERT_TRUE(home_.LogIn());

  ExpectSimulatorsInstruments();
  const STKPTR copper = StoredStock(sim_stock::kCopper);
  EXPECT_EQ(GetExtNameRecord(copper)->view(), "cu2604");
  EXPECT_GT(GetFinanceRecord(StoredStock(sim_stock::kPingAnBank))->figures.total_shares, 0);
  EXPECT_TRUE(GetMarket(copper.market)->IsRunning());
  EXPECT_EQ(GetMarket(copper.market)->clock(), DateTimeFields(2026, 3, 10, 33, 35, 0));
  EXPECT_TRUE(IsMarketTypeOnline(copper.market, copper.type));
  EXPECT_FALSE(IsMarketTypeOnline(FindMarketIndexByCode(market_code::kCzce), 0));
  EXPECT_EQ(ReadText("..\\data\\SHFE\\option.xml"), "<Root/>");
  for (const char* leftover : {"..\\cfg\\SHFE_option.xml", "..\\cfg\\sysdnlst.ini", "updt.tmp"}) {
    EXPECT_FALSE(PathExists(leftover)) << leftover;
  }
  ExpectLiveQuotes();
}

TEST_F(Login, LeavesTheSettingsWhatTheyAreWhoeverIsOnTheWay) {
  const char* const settings[] = {"VXMsgBoxEx.xml", "seats\\SimConsign.ini", "publiccrtds.xml",
                                  "Setting.ini"};
  for (const char* name : settings) {
    WriteText(Path("..\\cfg") / name, "ours");
    simulator_.ServeFile(name, ByteView("theirs"_gbk).ToBytes());
  }
  // This file is not among the protected ones. That it does arrive shows that the others were kept
  // on purpose and not because nothing was served.
  simulator_.ServeFile("holiday.ini", ByteView("theirs"_gbk).ToBytes());
  ASSERT_TRUE(home_.LogIn());
  for (const char* name : settings) EXPECT_EQ(ReadText(Path("..\\cfg") / name), "ours") << name;
  EXPECT_EQ(ReadText("..\\cfg\\holiday.ini"), "theirs");
}

TEST_F(Login, ASecondOneFetchesOnlyTheTablesThatChanged) {
  ASSERT_TRUE(home_.LogIn());
  home_.LogOut();
  const size_t first_time = simulator_.RequestCount(Port::kInfo, FrameType::kNameTable);
  simulator_.AddInstrument(sim_stock::kCopper, "010199", "沪铜新");
  ASSERT_TRUE(home_.LogIn());
  // One instrument was added to one market, so a single table is fetched again; the other markets
  // are read from what the first login stored.
  EXPECT_EQ(simulator_.RequestCount(Port::kInfo, FrameType::kNameTable), first_time + 1);
  ExpectSimulatorsInstruments();
}

TEST(LoginAtScale, LoadsTwentyThousandInstruments) {
  OnlineHome home(TempHome::Content::kShipped, {.instrument_count = 20'000});
  ASSERT_TRUE(home.LogIn());
  for (const SimStock& stock : home.simulator().Instruments()) {
    ASSERT_TRUE(StoredStock(stock).IsValid()) << stock.code.bytes();
  }
}

TEST_F(Login, ARefusalGivesItsTextAndAResultByItsCode) {
  using enum ConnectResult;
  // Codes 5 and 4 have results of their own, and 9 shows what becomes of any other that is not
  // known: a plain failure, still with the server's text.
  for (const auto& [code, result] :
       {std::pair{5, kServerRefused}, {4, kNotAuthorised}, {9, kFailed}}) {
    simulator_.Refuse(code, "不能登录");
    ASSERT_FALSE(home_.LogIn());
    EXPECT_EQ(home_.failure()->result, result) << code;
    EXPECT_EQ(home_.failure()->reason, "不能登录");
    EXPECT_FALSE(NormalClient);
  }
}

TEST_F(Login, FollowsThreeRedirectsButNotFour) {
  std::array<TestSimulator, 4> hops;
  simulator_.RedirectTo(hops[0].host());
  hops[0].RedirectTo(hops[1].host());
  hops[1].RedirectTo(hops[2].host());
  // A reference to a running count: it grows while events are drained, so it has to be read after
  // DrainEvents.
  const int& redirects = Count(home_.login_window(), Msg::kLoginHandshake);
  EXPECT_EQ(TNormalClnt().ConnectAndLogin(home_.login_window().handle()), ConnectResult::kOk);
  DrainEvents();
  EXPECT_EQ(redirects, 3);

  // The fourth redirect ends the attempt as soon as it is read, so the last simulator sees no
  // connection at all.
  hops[2].RedirectTo(hops[3].host());
  EXPECT_EQ(TNormalClnt().ConnectAndLogin(), ConnectResult::kFailed);
  EXPECT_EQ(hops[3].ConnectionCount(Port::kInfo), 0);
}

TEST_F(Login, KeepsItsSecretsFromOtherUsers) {
  const QFileInfo file(ConfigureMgr::GetInstance().UserFilePath(ConfigFile::kServer).Resolve());
  ASSERT_TRUE(file.exists());
  EXPECT_FALSE(file.permissions() & (QFile::ReadGroup | QFile::ReadOther));
}

TEST_F(Login, AbortEndsOneThatWaitsForASilentServer) {
  // With an hour to wait the time limit cannot end the login, so only Abort can.
  BlockingIoLimit = 1h;
  simulator_.Spoil(Port::kInfo, FrameType::kNameTable, Mishap::kSilence);
  const int& done = Count(home_.login_window(), Msg::kLoginDone);
  LoginThread thread(home_, home_.login_window().handle(), false);
  ASSERT_TRUE(thread.Start());
  // Once the server has counted this request the thread is waiting for a reply that will not come,
  // which is the state that Abort has to break.
  EXPECT_TRUE(WaitForRequest(FrameType::kNameTable));
  thread.Abort();
  DrainEvents();
  EXPECT_EQ(done, 0);
  EXPECT_FALSE(NormalClient);
}

// The test's parameter is what happens to one frame of a login.
class FailingServer : public Login, public testing::WithParamInterface<Mishap> {
 protected:
  static constexpr char kOld[] = "as it was";

  // The client logs in before anything is spoiled, so that the mishap meets the download under
  // test and not the login before it.
  void SetUp() override { ASSERT_EQ(client_.ConnectAndLogin(), ConnectResult::kOk); }

  void Spoil(FrameType type, int spared = 0) {
    // Silence is the one mishap that nothing but the time limit ends; the others keep the normal
    // limit so that a slow machine does not look like a failure.
    if (GetParam() == Mishap::kSilence) BlockingIoLimit = 300ms;
    simulator_.Spoil(Port::kInfo, type, GetParam(), spared);
  }

  TNormalClnt client_;
};

TEST_P(FailingServer, FailsTheLogin) {
  Spoil(FrameType::kLoginAnswer);
  ASSERT_FALSE(home_.LogIn());
  EXPECT_EQ(home_.failure()->result, ConnectResult::kFailed);
  EXPECT_THAT(home_.failure()->reason, testing::AnyOf("接收登录请求回应失败。", "未知错误"));
}

TEST_P(FailingServer, LeavesTheMarketList) {
  WriteText(kMarketListFile, kOld);
  Spoil(FrameType::kMarketList);
  const ConnectResult result = client_.DownloadConfigFiles();
  EXPECT_TRUE(ReadText(kMarketListFile) == kOld);
  // A whole reply without markets only says that there is no newer list.
  const bool no_news = GetParam() == Mishap::kForeignType || GetParam() == Mishap::kShortBody;
  EXPECT_EQ(result, no_news ? ConnectResult::kOk : ConnectResult::kFailed);
  EXPECT_EQ(client_.error_text(), no_news ? "" : "市场信息下载失败");
}

TEST_P(FailingServer, LeavesAConfigurationFile) {
  WriteText("..\\cfg\\big.ini", kOld);
  simulator_.ServeFile("big.ini", Bytes(100'000, 'x'));
  // The mishap comes after six frames, when part of the file has already arrived. That part must
  // reach neither the old file nor stay behind in the temporary one.
  Spoil(FrameType::kCfgFile, 6);
  EXPECT_FALSE(client_.DownloadCfgFile("big.ini", true));
  EXPECT_EQ(ReadText("..\\cfg\\big.ini"), kOld);
  EXPECT_FALSE(PathExists("updt.tmp"));
}

TEST_P(FailingServer, LeavesTheNameTable) {
  const Path names = "..\\data\\SHFE\\nametbl.vx";
  ASSERT_EQ(client_.DownloadConfigFiles(), ConnectResult::kOk);
  WriteText(names, kOld);
  Spoil(FrameType::kNameTable);
  const bool load_failed = TDataIO(Handle::kNone, &client_).load_failed();
  // A short body spoils one table but leaves the stream in step, so loading continues with the
  // rest. After the other mishaps it is given up. The old table stays in either case.
  EXPECT_EQ(load_failed, GetParam() != Mishap::kShortBody) << "only a sound link goes on";
  EXPECT_EQ(ReadText(names), kOld);
  EXPECT_FALSE(PathExists("..\\data\\SHFE\\ntblhead.vx"));
}

// Each test above runs once for each of these seven mishaps.
INSTANTIATE_TEST_SUITE_P(, FailingServer,
                         testing::Values(Mishap::kSilence, Mishap::kClose, Mishap::kCloseHalfway,
                                         Mishap::kBadHead, Mishap::kBadCompression,
                                         Mishap::kForeignType, Mishap::kShortBody));

class LoggedIn : public Login {
 protected:
  void SetUp() override { ASSERT_TRUE(home_.LogIn()); }

  void DropClients() {
    NormalClient.Reset();
    RealDataClient.Reset();
  }

  // The collectors are set up with the members, before SetUp logs in, so events of that login
  // would show up here too. They are references and keep growing as events are delivered.
  const std::deque<LinkLost>& lost_ = Collect<LinkLost>(home_.frame());
  const std::deque<ConnectFailed>& failed_ = Collect<ConnectFailed>(home_.frame());
  const int& connected_ = Count(home_.frame(), Msg::kLoginConnected);
};

TEST_F(LoggedIn, AKickEndsTheSessionAndThenTheLink) {
  const auto& ended = Collect<SessionEnded>(home_.frame());
  simulator_.Kick(Port::kInfo, "已在别处登录");
  ASSERT_TRUE(WaitUntil([&] { return !lost_.empty(); }));
  // The wait was for the lost link alone. That the end of the session is already here shows that
  // it was reported first.
  ASSERT_EQ(ended.size(), 1u);
  EXPECT_EQ(ended[0].text, "已在别处登录");
  EXPECT_EQ(lost_[0].link, LinkKind::kInformation);
}

TEST_F(LoggedIn, ACodeUpdateBringsANewContractAndThenItsExtendedName) {
  // The handlers play the part of the main window: each event asks the client for the next step,
  // first for more names and then for the extended ones. Without them the update would stop
  // halfway and no tables would arrive.
  home_.frame().On<MoreNamesWanted>(
      [](const auto& more) { NormalClient->RequestCodeUpdate(more.market_index, more.last_head); });
  home_.frame().On<ExtendedNamesWanted>(
      [](const auto& wanted) { NormalClient->RequestNameTableEx(wanted.market_index); });
  const auto& arrived = Collect<MarketTablesArrived>(home_.frame());
  simulator_.AddInstrument(sim_stock::kCopper, "010199", "沪铜新");
  NormalClient->RequestCodeUpdate(FindMarketIndexByCode(market_code::kShfe));
  ASSERT_TRUE(WaitUntil([&] { return !arrived.empty(); }));
  // The arrived tables change nothing in the store until they are adopted here, on the thread that
  // owns it.
  AdoptTables(*GetMarket(arrived[0].market_index), arrived[0].tables);
  ExpectSimulatorsInstruments();
  EXPECT_EQ(GetExtNameRecord(StoredStock(sim_stock::kGold))->view(), "au2604");
}

TEST_F(LoggedIn, TheFilesAreFetchedAgainWhileTheLinkServesAndOnlyChangesAreTold) {
  const auto& changed = Collect<ServedFileChanged>(home_.frame());
  const auto update = [&] {
    const size_t asked = simulator_.RequestCount(Port::kInfo, FrameType::kCfgFile);
    NormalClient->UpdateConfigFiles();
    // Both conditions are needed: before the first request goes out nothing is pending either, and
    // the wait would end at once.
    ASSERT_TRUE(WaitUntil([&] {
      return simulator_.RequestCount(Port::kInfo, FrameType::kCfgFile) > asked &&
             !FindPendingRequest(FrameType::kCfgFile);
    }));
    DrainEvents();
  };
  update();
  EXPECT_TRUE(changed.empty());

  const Bytes large(100'000, 'x');
  simulator_.ServeFile("holiday.ini", large);
  simulator_.ServeFile("Setting.ini", large);
  simulator_.ServeFile("forex.ini", large, 0);
  NormalClient->UpdateConfigFiles();  // Begins anew with the next.
  update();
  // Three files have new contents, but Setting.ini is one of the user's own settings and is
  // neither replaced nor reported.
  ASSERT_EQ(changed.size(), 2U);
  EXPECT_EQ(changed[0].name, "holiday.ini");
  EXPECT_EQ(changed[1].name, "forex.ini");
  EXPECT_EQ(ReadBytes("..\\cfg\\holiday.ini"), large);
  EXPECT_FALSE(PathExists("updt.tmp"));

  simulator_.ServeFile("exwkday.ini", {1});
  simulator_.ServeFile("spconfig.ini", large);
  simulator_.Tamper(Port::kInfo, [](OutgoingFrame& frame) {
    const auto file = ByteView(frame.body).Peek<CfgFileHead>();
    // The type is tested first, since the body of another frame need not hold a file head and
    // `file` could then be empty.
    if (frame.head.type != FrameType::kCfgFile || file->file_name.view() != "exwkday.ini") return;
    frame = {.head = {.type = FrameType::kServerText},
             .body = ByteView::Of(ServerTextHead{}).ToBytes()};
  });
  update();
  // A file that is answered with a text is passed over, and the ones after it are still fetched.
  EXPECT_EQ(changed.back().name, "spconfig.ini");
  EXPECT_EQ(changed.size(), 3U) << "what the server withholds";
}

TEST_F(LoggedIn, AReLoginReplacesBothLinksAndSetsClocksOnTheUiThread) {
  simulator_.Drop(Port::kInfo);
  ASSERT_TRUE(WaitUntil([&] { return !lost_.empty(); }));
  DropClients();
  const TMarketData& market = *FindMarketByCode(market_code::kShfe);
  const uint16_t minute = market.clock_minute();
  simulator_.AdvanceClock(10min);

  ReLoginThread thread(OnlineHome::kUserName);
  ASSERT_TRUE(thread.Start());
  thread.Stop();
  // The thread has done its work, but its results wait in the event queue. The clock and the
  // global client belong to the UI thread and change only when that drains its events, so readers
  // there need no lock.
  EXPECT_EQ(market.clock_minute(), minute);
  EXPECT_FALSE(NormalClient);

  DrainEvents();
  ASSERT_EQ(connected_, 1);
  EXPECT_EQ(market.clock_minute(), minute + 10);
  EXPECT_TRUE(NormalClient->IsArmed());
  ExpectLiveQuotes();
}

TEST_F(LoggedIn, AFailedReLoginLeavesNoClient) {
  DropClients();
  // After the information link has connected, the real-time one finds nobody listening.
  simulator_.Tamper(Port::kInfo, [](OutgoingFrame&) { InfoServerList.Assign({"127.0.0.255"}); });
  ReLoginThread thread(OnlineHome::kUserName);
  ASSERT_TRUE(thread.Start());
  ASSERT_TRUE(WaitUntil([&] { return !failed_.empty(); }));
  EXPECT_FALSE(NormalClient || RealDataClient);
  // One request is from the login in SetUp and the second from the new attempt, which shows that
  // the information link had come up before the other one failed.
  EXPECT_EQ(simulator_.RequestCount(Port::kInfo, FrameType::kMarketStates), 2u);
  // The link that did connect must be closed as well; the simulator notices that a little later,
  // hence the wait.
  EXPECT_TRUE(WaitUntil([&] { return simulator_.ClientCount(Port::kInfo) == 0; }));
}

TEST_F(LoggedIn, AnAbortedReLoginReportsNothing) {
  DropClients();
  BlockingIoLimit = 1h;
  simulator_.Spoil(Port::kInfo, FrameType::kMarketStates, Mishap::kSilence);
  ReLoginThread thread(OnlineHome::kUserName);
  ASSERT_TRUE(thread.Start());
  // SetUp's login has already made one such request, so it takes a second to know that the thread
  // is now blocked on the silent server.
  EXPECT_TRUE(WaitForRequest(FrameType::kMarketStates, 2));
  thread.Abort();
  DrainEvents();
  EXPECT_TRUE(failed_.empty() && lost_.empty() && connected_ == 0);
}

}  // namespace
}  // namespace vexa
