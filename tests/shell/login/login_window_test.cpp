/*
 * Runs the login window against simulated servers and proxies and checks its status texts, its
 * result and the connections left behind. A test first publishes its servers and waits for the
 * probes, then opens the window, types a login and waits for a status or for the window to close.
 * The servers' behaviour can be changed between attempts in the same window.
 */
#include "shell/login/login_window.h"

#include <gmock/gmock.h>

#include "dialogs/settings/proxy_dialog.h"
#include "net/link/server_list.h"
#include "net/wire/packet.h"
#include "shell/login/public_servers.h"
#include "support/gui/modal_script.h"
#include "support/net/hand_peer.h"
#include "support/net/online_home.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/shell/login_user.h"
#include "support/ui/user.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr uint8_t kServerBusy = 1;
constexpr uint8_t kWrongPassword = 4;

class LoginWindow : public testing::Test {
 protected:
  // Waits for the probes, so that later connections are the window's.
  void List(std::initializer_list<TestSimulator*> servers) {
    std::vector<Gbk> hosts;
    for (const TestSimulator* server : servers) hosts.push_back(server->host());
    WritePublicServers(hosts);
    LoadPublicServers();
    for (TestSimulator* server : servers) {
      // The wait lets the probe of each server arrive first, or it might be mistaken for a
      // connection made by the login.
      ASSERT_TRUE(WaitUntil([&] { return server->ConnectionCount(Port::kInfo) > 0; }));
    }
  }
  // Opening again destroys the former window before the new one is built.
  void Open(bool reconnect = false) { ShowActive(window_.emplace(nullptr, home_, reconnect)); }
  bool Says(const QString& status) {
    return WaitUntil([&] { return LoginStatus(*window_) == status; });
  }
  LoginResult Outcome() {
    // The result counts only once the window has closed. If that takes too long, the status text
    // tells where it got stuck.
    EXPECT_TRUE(WaitUntil([this] { return !window_->isVisible(); }))
        << LoginStatus(*window_).toStdString();
    return static_cast<LoginResult>(window_->result());
  }

  OnlineHome home_{TempHome::Content::kShipped};
  TestSimulator& server_ = home_.simulator();
  ScriptedPrompts prompts_;
  // Declared last and so destroyed first, while the simulator and the prompts it may still use
  // exist.
  std::optional<TClientRight> window_;
};

TEST_F(LoginWindow, HintsAtWhatIsMissingShowsARefusalAndThenLogsIn) {
  List({&server_});
  Open();
  for (const auto& [account, password, hint] : {std::tuple("", "", "提示: 请输入账号和密码"),
                                                {"", "abc", "提示: 请输入账号"},
                                                {"li", "", "提示: 请输入密码"}}) {
    TypeLogin(*window_, account, password);
    EXPECT_EQ(LoginStatus(*window_), hint);
  }

  server_.Refuse(kWrongPassword, "登陆密码错误");
  TypeLogin(*window_, "li", "wrong");
  // The server's text is shown with 登录 in place of its 登陆.
  ASSERT_TRUE(Says("登录  出错: 登录密码错误"));
  window_->grab().save(ArtifactPath("login-window.png"));

  server_.AcceptLogins();
  ClickLoginButton(*window_, LoginButton::kLogIn);
  EXPECT_EQ(Outcome(), LoginResult::kOnline);
  // One connection must remain after the refusal and the second attempt, so the refused one was
  // closed.
  EXPECT_EQ(server_.ClientCount(Port::kInfo), 1U);
}

TEST_F(LoginWindow, TypingGoesOnAfterMinimising) {
  Open();
  ClickLoginButton(*window_, LoginButton::kMinimize);
  EXPECT_TRUE(window_->isMinimized());
  EXPECT_EQ(window_->focusWidget()->objectName(), "Edit1");
}

TEST_F(LoginWindow, TriesOtherServersOnlyWhenTheyMayDoBetter) {
  TestSimulator other;
  List({&server_, &other});
  const auto logins = [&] {
    return server_.RequestCount(Port::kInfo, FrameType::kLogin) +
           other.RequestCount(Port::kInfo, FrameType::kLogin);
  };
  Open();
  for (TestSimulator* server : {&server_, &other}) server->Refuse(kWrongPassword, "密码错误");
  TypeLogin(*window_, "li", "abc");
  ASSERT_TRUE(Says("登录  出错: 密码错误"));
  // Another server would give the same answer to a wrong password, so the second is not asked.
  EXPECT_EQ(logins(), 1U);

  for (TestSimulator* server : {&server_, &other}) server->Refuse(kServerBusy, "服务器忙");
  TypeLogin(*window_, "li", "abc");
  ASSERT_TRUE(Says("所有服务器的连接尝试均已失败"));
  // A busy server is worth passing over: both are asked this time, and 1 + 2 makes 3.
  EXPECT_EQ(logins(), 3U);
  EXPECT_THAT(prompts_.TakeTexts(),
              ElementsAre("无法连接服务器，请检查网络。如需使用交易系统，请点击“脱机浏览”。  "));

  // The first server can't be reached at all now. The login must move on and leave the other one
  // selected.
  server_.Stop();
  other.AcceptLogins();
  TypeLogin(*window_, "li", "abc");
  EXPECT_EQ(Outcome(), LoginResult::kOnline);
  EXPECT_EQ(InfoServerList.SelectedHost(), other.host());
}

TEST_F(LoginWindow, QuittingEndsALoginThatHangsAtAnyStep) {
  // The steps grow with the count, 0, 1, 2, 3, 4, 6, 8, 11, which keeps the number of rounds low
  // while the early answers are tried one by one.
  List({&server_});
  // The server falls silent at the first answer, then at the second, and so on.
  for (int answered = 0;; answered += 1 + answered / 4) {
    // The counter is shared with the callback, which keeps it alive after this round, and it is
    // atomic because frames may be sent from another thread.
    const auto left = std::make_shared<std::atomic<int>>(answered);
    server_.Tamper(Port::kInfo, [left](OutgoingFrame& frame) {
      if (--*left < 0) frame.fate = OutgoingFrame::Fate::kOmit;
    });
    Open();
    TypeLogin(*window_, "li", "abc");
    ASSERT_TRUE(WaitUntil([&] { return *left < 0 || !window_->isVisible(); }));
    // The login got through before the silence began, so every step has been covered.
    if (!window_->isVisible()) break;

    ClickLoginButton(*window_, LoginButton::kOffline);
    ASSERT_TRUE(window_->isVisible()) << "only quitting is possible while it is busy";
    ClickLoginButton(*window_, LoginButton::kQuit);
    ASSERT_EQ(Outcome(), LoginResult::kCancelled);
    // Quitting must leave no client behind that still waits for an answer.
    EXPECT_FALSE(NormalClient || RealDataClient);
  }
  EXPECT_THAT(prompts_.shown(), IsEmpty());
}

TEST_F(LoginWindow, OfflineBrowsingIsForTheStartOnly) {
  for (const bool reconnect : {false, true}) {
    Open(reconnect);
    ClickLoginButton(*window_, LoginButton::kOffline);
    // When the window is opened to reconnect, offline browsing has no meaning and the same button
    // counts as cancelling.
    EXPECT_EQ(Outcome(), reconnect ? LoginResult::kCancelled : LoginResult::kOffline);
  }
}

TEST_F(LoginWindow, GoesThroughTheProxyOfTheNetworkDialog) {
  List({&server_});
  HandPeer proxy;
  Open();
  {
    // The script ends with this block, so it covers the network dialog and not the login that
    // follows.
    ModalScript script;
    script.OnDialog<TSvrMgrDlg>([&](TSvrMgrDlg& dialog) {
      dialog.findChild<TXPCheckBox*>("CheckBoxUseProxy")->click();
      dialog.findChild<TXPEdit*>("EditProxyAddr")->setText(proxy.host().ToQString());
      dialog.findChild<TXPEdit*>("EditProxyPort")->setText(QString::number(proxy.port()));
      dialog.accept();
    });
    ClickLoginButton(*window_, LoginButton::kNetwork);
  }
  TypeLogin(*window_, "li", "abc");
  EXPECT_EQ(proxy.ReadThrough("\r\n\r\n"),
            "CONNECT "_gbk + server_.host() + ":13792 HTTP/1.0\r\n\r\n");
  // Status 407 asks for authentication. The window shows its own text for it and not the phrase
  // sent by the proxy.
  proxy.Write(ByteView(GbkView("HTTP/1.0 407 Who are you?\r\n\r\n")));
  EXPECT_TRUE(Says("登录  出错: 代理服务器需要身份验证。"));
}

TEST_F(LoginWindow, ShowsABrokersPicturesInPlaceOfOurs) {
  const auto paint = [](const Path& file, QSize size, Color color) {
    WriteBytes(file, {});
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(ToQColor(color));
    picture.save(file.Resolve());
  };
  paint(".\\logo.bmp", {730, 410}, Rgb(1, 2, 3));
  paint(".\\images\\login\\ImgList1_0.bmp", {166, 44}, Rgb(4, 5, 6));
  // An empty picture file must not keep the other two pictures from being used.
  WriteBytes(".\\images\\login\\Img1.bmp", {});
  Open();
  EXPECT_EQ(ColorAt(*window_, 100, 100), Rgb(1, 2, 3));
  EXPECT_EQ(ColorAt(*window_, 560, 300), Rgb(4, 5, 6));
}

TEST(PublicServers, ThoseThatAnswerComeFirstAndAnEmptyFieldEndsTheList) {
  const TempHome home(TempHome::Content::kShipped);
  const HandPeer deaf;
  const HandPeer listening(kInfoPort);
  // Blanks around a host are trimmed, and a field of blanks ends the list, so the last host is not
  // expected below.
  WritePublicServers({deaf.host(), " "_gbk + listening.host() + "\t", " ", "127.0.0.9"});
  ASSERT_TRUE(LoadPublicServers());
  const std::vector expected{listening.host(), deaf.host()};
  // The order changes when the probes return: the peer listening on the right port moves ahead of
  // the one listed first.
  EXPECT_TRUE(WaitUntil([&] { return PublicServersFastestFirst() == expected; }));

  WriteBytes("..\\cfg\\publiccrtds.xml", Hex("09 00 00 00"));
  EXPECT_FALSE(LoadPublicServers());
  // A file that can't be read also clears the servers loaded before, so no old list stays in use.
  EXPECT_THAT(PublicServersFastestFirst(), IsEmpty());
}

}  // namespace
}  // namespace vexa
