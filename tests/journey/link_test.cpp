// Staying connected: the link's state, recovery, kicks, the connect command and offline browsing.
#include "core/settings/configure_mgr.h"
#include "journey/watch_view.h"
#include "marketdata/market/lookups.h"
#include "net/link/esock.h"
#include "net/link/server_list.h"
#include "net/wire/packet.h"
#include "platform/os/clock.h"
#include "shell/frame/frame_timer.h"
#include "shell/link/link_panel.h"
#include "shell/link/login_flow.h"
#include "support/gui/modal_script.h"
#include "support/net/hand_peer.h"
#include "support/shell/login_user.h"
#include "support/shell/trader.h"

namespace vexa {
namespace {

using sim_stock::kCopper;
using testing::ElementsAre;

// Runs a whole terminal against a simulated server with an information port and a real-time port,
// disturbs the connection in various ways and checks the state, prompts and requests that follow.
// The simulator stops, stalls, drops or kicks, while PassSeconds moves the terminal's own ticks
// on. Several tests stop the frame's timer, so that nothing happens between the steps they take by
// hand. Streams is the shared proof that quotes really arrive, and GetDataClientMask tells which
// of the two clients are in place.
class LinkJourney : public testing::Test {
 protected:
  LinkJourney() { terminal_.view_kinds().Register<WatchView>(WatchView::kType); }

  LinkSupervisor& links() { return terminal_.frame().links(); }

  // The subscription has to reach the server before it trades, or copper's quote would not be
  // sent. As many trades are asked for as there are subscriptions, so that copper has its turn
  // among them. Either wait running out gives false.
  static bool Streams(TestSimulator& simulator) {
    if (!WaitUntil([&] { return simulator.Subscriptions().contains(kCopper); })) return false;
    simulator.Trade(simulator.Subscriptions().size());
    return WaitUntil([&] { return StoreHasQuote(simulator, kCopper); });
  }

  Terminal terminal_;
  TestSimulator& simulator_ = terminal_.simulator();
};

TEST_F(LinkJourney, TheStateFollowsTheServersCongestion) {
  ASSERT_TRUE(terminal_.Start());
  WatchView::Show(terminal_, kCopper);
  terminal_.PassSeconds(1);
  EXPECT_EQ(links().StateText(), "已联机，网络正常");
  EXPECT_EQ(GetDataClientMask(), kBothClientBits);

  simulator_.SetSlowNetwork();
  // Congestion does not cut the quotes off, so they must still stream before the state is looked
  // at.
  ASSERT_TRUE(Streams(simulator_));
  simulator_.Trade(1);
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kCongested));
  EXPECT_EQ(links().StateText(), "已联机，行情堵塞");

  simulator_.SetSlowNetwork(false);
  // Another trade gives the terminal fresh traffic from which to learn that the congestion is
  // over.
  simulator_.Trade(1);
  EXPECT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
}

TEST_F(LinkJourney, ThePanelsHighlightWalksByCharacter) {
  // The title has two characters, so the highlight comes round after two steps: the looks go A, B,
  // A, which is what the comparisons below expect.
  ConfigureMgr::GetInstance().SetString(ConfigFile::kUserSetting, "AppTitle", "Title1", "期货"_gbk);
  ASSERT_TRUE(terminal_.Start());
  // A tick of the real timer between two looks would move the highlight once more and upset the
  // sequence.
  terminal_.frame().timer().Stop();
  // The frame is the panel's Qt parent and deletes it.
  LinkPanel& panel =
      *new LinkPanel(terminal_.frame().hooks(), terminal_.frame().links(), &terminal_.frame());
  const auto next_look = [&] {
    terminal_.PassSeconds(1);
    return panel.grab().toImage();
  };

  const QImage first = next_look();
  EXPECT_NE(next_look(), first);
  EXPECT_EQ(next_look(), first);
  EXPECT_EQ(panel.toolTip(), "已联机，网络正常");

  links().Disconnect();
  // Offline the highlight stands still, so two looks in a row are the same.
  EXPECT_EQ(next_look(), next_look());
  EXPECT_EQ(panel.toolTip(), "未联机");
}

TEST_F(LinkJourney, RecoversByItselfAHundredTimesWithoutAVersionCheck) {
  ASSERT_TRUE(terminal_.Start());
  WatchView::Show(terminal_, kCopper);
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
  // Counted once the first login is over, so that any later check would show as a difference after
  // the hundred rounds.
  const size_t version_checks = simulator_.RequestCount(Port::kInfo, FrameType::kClientVersion);

  for (int round = 0; round < 100; ++round) {
    SCOPED_TRACE(round);
    simulator_.Stop();
    ASSERT_TRUE(terminal_.WaitForLink(LinkState::kOffline));
    simulator_.Return();
    ASSERT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
    // A normal state alone is not enough: each recovery must also have renewed the subscription to
    // copper.
    ASSERT_TRUE(Streams(simulator_));
  }
  EXPECT_EQ(simulator_.RequestCount(Port::kInfo, FrameType::kClientVersion), version_checks);
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre());
}

TEST_F(LinkJourney, ALostLinkGoesOnToTheNextServerAtOnce) {
  TestSimulator other;
  ASSERT_TRUE(terminal_.Start());
  WatchView::Show(terminal_, kCopper);
  // The second server joins the list only after the start, so the terminal is certain to be on the
  // first one when the link drops.
  InfoServerList.Assign({simulator_.host(), other.host()});
  // With the timer stopped no periodic retry can help, so the move has to follow from the loss
  // itself.
  terminal_.frame().timer().Stop();

  simulator_.Drop(Port::kRealtime);

  EXPECT_TRUE(Streams(other));
  // Only the real-time connection was dropped, yet the information client must leave the old
  // server too.
  EXPECT_TRUE(WaitUntil([&] { return simulator_.ClientCount(Port::kInfo) == 0; }));
}

TEST_F(LinkJourney, AKickShowsItsTextAndStaysOffline) {
  // A kick with a text shows that text, and one with an empty text shows the terminal's own
  // message.
  const std::tuple<Port, Gbk, QString> kicks[] = {
      {Port::kInfo, "您的账号已在别处登录", "您的账号已在别处登录"},
      {Port::kRealtime, "", "由于其他同名用户登录，您已被行情服务器断开。  "},
  };
  // The kick leaves the terminal offline for good, so each round starts it anew.
  for (const auto& [port, sent, shown] : kicks) {
    ASSERT_TRUE(terminal_.Start());
    ASSERT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
    simulator_.Kick(port, sent);
    ASSERT_TRUE(WaitUntil([&] { return links().state() == LinkState::kOffline; }));
    // A kick on either port must end the real-time connection, also when it came through the
    // information port.
    ASSERT_TRUE(WaitUntil([&] { return simulator_.ClientCount(Port::kRealtime) == 0; }));
    DrainEvents();

    EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre(shown));
    EXPECT_FALSE(links().reconnecting());
  }
}

TEST_F(LinkJourney, TheConnectCommandDisconnectsAndLogsInAgain) {
  ASSERT_TRUE(terminal_.Start());
  WatchView::Show(terminal_, kCopper);
  const size_t version_checks = simulator_.RequestCount(Port::kInfo, FrameType::kClientVersion);

  // The command asks before it disconnects, and a no must leave both clients in place.
  terminal_.prompts().WillAnswer(Answer::kNo);
  links().ConnectOrDisconnect();
  EXPECT_EQ(GetDataClientMask(), kBothClientBits);

  terminal_.prompts().WillAnswer(Answer::kYes);
  links().ConnectOrDisconnect();
  ASSERT_TRUE(WaitUntil([&] { return simulator_.Subscriptions().empty(); }));
  EXPECT_EQ(GetDataClientMask(), 0);
  EXPECT_FALSE(links().reconnecting());

  // Once offline, the same command opens the login window. The script must be ready beforehand,
  // because the call returns only when that window has closed.
  ModalScript script;
  script.OnDialog(Terminal::LogIn);
  links().ConnectOrDisconnect();
  EXPECT_TRUE(Streams(simulator_));
  // Logging in again within the same run must not ask for the version a second time.
  EXPECT_EQ(simulator_.RequestCount(Port::kInfo, FrameType::kClientVersion), version_checks);
}

TEST_F(LinkJourney, TheConnectCommandStopsTheRetriesAndKeepsItsClientToItself) {
  ASSERT_TRUE(terminal_.Start());
  simulator_.Stop();
  ASSERT_TRUE(WaitUntil([&] { return links().reconnecting(); }));
  simulator_.Return();
  // The server is back but its information port does not answer, so a login can connect and then
  // hangs unfinished.
  simulator_.Stall(Port::kInfo);
  terminal_.frame().timer().Stop();

  ModalScript script;
  script.OnDialog([&](QDialog& window) {
    // Opening the window is enough to end the retries; nothing has been typed yet.
    EXPECT_FALSE(links().reconnecting());
    const int connections = simulator_.ConnectionCount(Port::kInfo);
    TypeLogin(window, "tester", "secret");
    // A new connection shows that the window's client is under way. The mask must still be 0,
    // since a client whose login is unfinished may not be seen by the rest of the terminal.
    ASSERT_TRUE(WaitUntil([&] { return simulator_.ConnectionCount(Port::kInfo) > connections; }));
    EXPECT_EQ(GetDataClientMask(), 0);
    window.reject();
  });
  links().ConnectOrDisconnect();

  EXPECT_EQ(GetDataClientMask(), 0);
  EXPECT_TRUE(terminal_.frame().isVisible());
}

TEST_F(LinkJourney, TheWindowAnswersWhileAProxyDoesNot) {
  ASSERT_TRUE(terminal_.Start());
  links().Disconnect();
  terminal_.frame().timer().Stop();
  // With an hour's limit a blocking call would not end by itself in the time of the test, so the
  // test gets through only if the window keeps handling events.
  BlockingIoLimit = std::chrono::hours(1);
  HandPeer proxy;
  ModalScript script;
  script.OnDialog([&](QDialog& window) {
    const size_t logins = simulator_.RequestCount(Port::kInfo, FrameType::kLogin);
    // The stall holds the login between its two links: the information server has the request but
    // does not answer until the proxy is set. Set earlier, the proxy would have caught the
    // information link as well.
    simulator_.Stall(Port::kInfo);
    TypeLogin(window, "tester", "secret");
    ASSERT_TRUE(WaitUntil(
        [&] { return simulator_.RequestCount(Port::kInfo, FrameType::kLogin) > logins; }));
    // Only the real-time link finds it.
    ConfigureMgr::GetInstance().SetInt(ConfigFile::kServer, "ProxyServer", "UseProxy", 3);
    ConfigureMgr::GetInstance().SetString(ConfigFile::kServer, "ProxyServer", "Address",
                                          proxy.host());
    ConfigureMgr::GetInstance().SetInt(ConfigFile::kServer, "ProxyServer", "Port", proxy.port());
    simulator_.Stall(Port::kInfo, false);
    // The blank line ends the header of a proxy request. Once it is read, the real-time link is
    // waiting for an answer that this peer does not give, and the window must still accept being
    // closed.
    EXPECT_FALSE(proxy.ReadThrough("\r\n\r\n").empty());
    window.reject();
  });
  links().ConnectOrDisconnect();
  EXPECT_EQ(GetDataClientMask(), 0);
}

TEST_F(LinkJourney, AFailedRealTimeLoginLeavesTheInformationLink) {
  // Once the information server is connected, the host of the other link leads nowhere.
  const auto bar_real_time = [&](QDialog& window) {
    // The stall keeps the login waiting while the server list is changed beneath it, so that the
    // information link succeeds and only the real-time one fails.
    simulator_.Stall(Port::kInfo);
    TypeLogin(window, "tester", "secret");
    EXPECT_TRUE(
        WaitUntil([&] { return simulator_.RequestCount(Port::kInfo, FrameType::kLogin) > 0; }));
    InfoServerList.Assign({"127.255.255.254"});
    simulator_.Stall(Port::kInfo, false);
    // The window must close by itself, as a login with the information link alone still counts as
    // one.
    EXPECT_TRUE(WaitUntil([&] { return !window.isVisible(); }));
  };
  ASSERT_TRUE(terminal_.Start(bar_real_time));

  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre("连接服务器失败，无法取得即时数据。  "));
  EXPECT_EQ(GetDataClientMask(), kInformationClientBit);
  terminal_.PassSeconds(1);
  // The state is that of the real-time link: it reads offline although the information client is
  // connected.
  EXPECT_EQ(links().state(), LinkState::kOffline);
}

TEST_F(LinkJourney, HeartbeatsGoOutWhenTheLinksAreIdle) {
  // Set up before the start, so that the links take their first times from this clock too.
  FakeClock clock(UtcNow());
  ASSERT_TRUE(terminal_.Start());
  const auto heartbeats = [&](Port port) {
    return simulator_.RequestCount(port, FrameType::kHeartbeat);
  };

  // Ten seconds of silence by the clock and a single tick are enough for the real-time link's
  // heartbeat.
  clock.Advance(std::chrono::seconds(10));
  terminal_.PassSeconds(1);
  EXPECT_TRUE(WaitUntil([&] { return heartbeats(Port::kRealtime) > 0; }));

  // Here only ticks pass and the clock is not advanced by hand, so the information link's
  // heartbeat must come from the ticks.
  terminal_.PassSeconds(57);
  EXPECT_TRUE(WaitUntil([&] { return heartbeats(Port::kInfo) > 0; }));
}

// The far end of a proxy may be gone, and the connection still stand.
TEST_F(LinkJourney, AServerThatStopsAnsweringIsLostButOneThatNeverAnswersIsNot) {
  FakeClock clock(UtcNow());
  ASSERT_TRUE(terminal_.Start());
  terminal_.frame().timer().Stop();
  // Gives the number of seconds until either client is gone, or 200 if both are still there by
  // then.
  const auto seconds_until_lost = [&] {
    constexpr int kPatience = 200;
    int seconds = 0;
    while (GetDataClientMask() == kBothClientBits && seconds < kPatience) {
      // The clock and the ticks move together, since the heartbeats of the two links depend on
      // different ones.
      clock.Advance(std::chrono::seconds(1));
      terminal_.PassSeconds(1);
      DrainEvents();
      ++seconds;
    }
    return seconds;
  };
  const auto omit_heartbeats = [](OutgoingFrame& frame) {
    if (frame.head.type == FrameType::kHeartbeat) frame.fate = OutgoingFrame::Fate::kOmit;
  };
  for (const Port port : {Port::kInfo, Port::kRealtime}) simulator_.Tamper(port, omit_heartbeats);
  // 200 is the limit of the helper, so this means that the link was not lost at all: a server that
  // has answered no heartbeat is not judged by their absence.
  EXPECT_EQ(seconds_until_lost(), 200);

  for (const Port port : {Port::kInfo, Port::kRealtime}) {
    ASSERT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
    simulator_.Tamper(port, {});
    const size_t asked = simulator_.RequestCount(port, FrameType::kHeartbeat);
    terminal_.PassSeconds(57);
    // One heartbeat must be asked for and answered first, for only then does later silence count
    // as a loss.
    ASSERT_TRUE(
        WaitUntil([&] { return simulator_.RequestCount(port, FrameType::kHeartbeat) > asked; }));
    DrainEvents();
    simulator_.Stall(port);
    // A loss takes at least 30 seconds of silence. At most, 57 seconds pass until the next
    // heartbeat and 31 more until its answer is missed, 88 in all.
    EXPECT_THAT(seconds_until_lost(), testing::AllOf(testing::Ge(30), testing::Le(57 + 31)))
        << static_cast<int>(port);
    EXPECT_TRUE(links().reconnecting());
    // The next port's round begins by waiting for a normal link, which a stalled port would
    // prevent.
    simulator_.Stall(port, false);
  }
}

// What the stops go by.
struct QuoteLinkWatch : TradeObserver {
  void OnQuoteLinkChanged(bool is_up) override { up = is_up; }
  // Starts as true because the observer joins a terminal that is already connected and hears only
  // of changes.
  bool up = true;
};

TEST_F(LinkJourney, ARealTimeLinkThatIsRebuiltAndBringsNothingIsNotUp) {
  FakeClock clock(UtcNow());
  QuoteLinkWatch quotes;
  ASSERT_TRUE(terminal_.Start());
  SessionOf(terminal_).AddObserver(quotes);
  WatchView::Show(terminal_, kCopper);
  terminal_.frame().timer().Stop();
  const auto pass_second = [&] {
    clock.Advance(std::chrono::seconds(1));
    terminal_.PassSeconds(1);
    DrainEvents();
  };
  ASSERT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
  EXPECT_TRUE(quotes.up);
  const auto heartbeats = [&] {
    return simulator_.RequestCount(Port::kRealtime, FrameType::kHeartbeat);
  };
  const auto pass_seconds_until = [&](const std::function<bool()>& condition) {
    return WaitUntil([&] {
      pass_second();
      return condition();
    });
  };
  // The server must have had a heartbeat to answer before the stall, or its silence would not
  // count as a loss.
  ASSERT_TRUE(pass_seconds_until([&] { return heartbeats() > 0; }));
  ASSERT_TRUE(Streams(simulator_));

  simulator_.Stall(Port::kRealtime);
  ASSERT_TRUE(pass_seconds_until([&] { return links().state() == LinkState::kOffline; }));
  const int connections = simulator_.ConnectionCount(Port::kRealtime);
  bool seemed_up = false;
  // A stalled port still accepts connections, so the terminal keeps rebuilding the link. Over
  // three such rebuilds, neither the state nor the observer may report it as up even for one
  // second.
  ASSERT_TRUE(pass_seconds_until([&] {
    // Gathered over all the seconds, so that a brief flicker is not hidden by a later look.
    seemed_up |= links().state() != LinkState::kOffline || quotes.up;
    return simulator_.ConnectionCount(Port::kRealtime) >= connections + 3;
  }));
  EXPECT_FALSE(seemed_up);

  simulator_.Stall(Port::kRealtime, false);
  EXPECT_TRUE(terminal_.WaitForLink(LinkState::kNormal));
  EXPECT_TRUE(quotes.up);
  EXPECT_TRUE(Streams(simulator_));
  // The observer is local and goes before the fixture's terminal does, so it has to be taken out
  // here.
  SessionOf(terminal_).RemoveObserver(quotes);
}

TEST_F(LinkJourney, BrowsingOfflineNeedsOneLoginAndShowsItsLastQuotes) {
  const QString warning = "脱机浏览时不会显示即时数据。  ";
  // Nothing has been stored by a login yet, so there is no data to browse and the start fails
  // after the warning.
  EXPECT_FALSE(terminal_.Start(Terminal::BrowseOffline));
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre(warning, "初始化数据失败。  "));

  ASSERT_TRUE(terminal_.Start());
  WatchView::Show(terminal_, kCopper);
  ASSERT_TRUE(Streams(simulator_));

  // The restart keeps what the online run stored, and that is where the quote of copper comes from
  // now.
  ASSERT_TRUE(terminal_.Restart(Terminal::BrowseOffline));
  EXPECT_THAT(terminal_.prompts().TakeTexts(), ElementsAre(warning));
  EXPECT_TRUE(StoreHasQuote(simulator_, kCopper));
  EXPECT_EQ(GetDataClientMask(), 0);
  EXPECT_FALSE(links().reconnecting());
}

}  // namespace
}  // namespace vexa
