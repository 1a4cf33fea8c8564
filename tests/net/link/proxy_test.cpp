#include "net/link/proxy.h"

#include <gtest/gtest.h>

#include <QProcess>
#include <QStandardPaths>

#include "core/settings/configure_mgr.h"
#include "net/realtime/real_data_clnt.h"
#include "platform/os/format.h"
#include "support/net/hand_peer.h"
#include "support/net/online_home.h"
#include "support/platform/waiting.h"
#include "support/sim/stored_quotes.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using enum ConnectResult;

// Real proxy programs, between the client and the simulator.
class RealProxy : public testing::Test {
 protected:
  RealProxy() {
    const HandPeer unused;
    host_ = unused.host().ToQString();
  }

  // The SOCKS4 server has children, which only it can end.
  ~RealProxy() override {
    process_.terminate();
    process_.waitForFinished();
  }

  void Start(const QString& program, const QStringList& arguments) {
    const QString file = QStandardPaths::findExecutable(program, {"/usr/bin", "/usr/sbin"});
    process_.setProcessChannelMode(QProcess::MergedChannels);
    process_.setStandardOutputFile("proxy.log");
    process_.start(file, arguments);
    ASSERT_TRUE(process_.waitForStarted()) << program.toStdString() << " is not installed";
    const Ipv4Address address = Ipv4Address::Parse(Gbk(host_)).value();
    ASSERT_TRUE(WaitUntil([&] { return Socket::Open()->Connect(address, kPort, 1s); }))
        << ReadText("proxy.log").bytes();
  }

  // No password: do not authenticate.
  void Use(ProxyKind kind, GbkView password = {}) {
    const auto set = [](GbkView key, GbkView value) {
      ConfigureMgr::GetInstance().SetString(ConfigFile::kServer, "ProxyServer", key, value,
                                            {.flush = false});
    };
    set("UseProxy", FormatGbk("%d", static_cast<int>(kind)));
    set("Address", Gbk(host_));
    set("Port", FormatGbk("%d", kPort));
    set("CertUser", FormatGbk("%d", !password.empty()));
    set("UserName", "trader");
    set("Password", password);
  }

  void ExpectFailure(ConnectResult result, const char* text) {
    ASSERT_FALSE(home_.LogIn());
    EXPECT_EQ(home_.failure()->result, result);
    EXPECT_EQ(home_.failure()->reason, text);
  }

  void ExpectLoginAndQuotes() {
    ASSERT_TRUE(home_.LogIn()) << ReadText("proxy.log").bytes();
    RealDataClient->UpdateSubscriptions({STKMS::FromStkPtr(StoredStock(sim_stock::kGold))}, false);
    EXPECT_TRUE(WaitUntil([&] { return !!StoreHasQuote(home_.simulator(), sim_stock::kGold); }));
    home_.simulator().Stop();
    ExpectFailure(kFailed, "通过代理连接服务器失败。");
  }

  static constexpr uint16_t kPort = 11080;
  OnlineHome home_;
  QString host_;
  QProcess process_;
};

TEST_F(RealProxy, Socks5WithAPassword) {
  Use(ProxyKind::kSocks5, "wrong");
  ExpectFailure(kProxyUnreachable, "无法连接代理服务器。");
  ASSERT_NO_FATAL_FAILURE(Start(
      "microsocks", {"-i", host_, "-p", QString::number(kPort), "-u", "trader", "-P", "secret"}));
  ExpectFailure(kNotAuthorised, "代理服务器认证失败。");
  Use(ProxyKind::kSocks5, "secret");
  ExpectLoginAndQuotes();
}

TEST_F(RealProxy, Socks4) {
  WriteText("danted.conf", FormatGbk("logoutput: stderr\ninternal: %s port = %d\n"
                                     "external: 127.0.0.1\nclientmethod: none\nsocksmethod: none\n"
                                     "client pass { from: 127.0.0.0/8 to: 127.0.0.0/8 }\n"
                                     "socks pass { from: 127.0.0.0/8 to: 127.0.0.0/8 }\n",
                                     host_, kPort));
  ASSERT_NO_FATAL_FAILURE(Start("danted", {"-f", "danted.conf", "-p", "danted.pid"}));
  Use(ProxyKind::kSocks4);
  ExpectLoginAndQuotes();
}

TEST_F(RealProxy, HttpConnectWithBasicAuthentication) {
  WriteText("tinyproxy.conf",
            FormatGbk("Listen %s\nPort %d\nBasicAuth trader secret\n", host_, kPort));
  ASSERT_NO_FATAL_FAILURE(Start("tinyproxy", {"-d", "-c", "tinyproxy.conf"}));
  Use(ProxyKind::kHttp);
  ExpectFailure(kNotAuthorised, "代理服务器需要身份验证。");
  Use(ProxyKind::kHttp, "secret");
  ExpectLoginAndQuotes();
}

// What those programs cannot be made to do. The server's first byte follows each answer at once.
TEST(Proxy, TalksToANamedHostAndReadsAnswersToTheirEnd) {
  const auto text = [](const char* bytes) { return ByteView(Gbk(bytes)).ToBytes(); };
  const Bytes socks5 = Hex("050100 05010003 02 6162 35e0");
  const Bytes http = text("CONNECT ab:13792 HTTP/1.0\r\n\r\n");
  const struct {
    ProxyKind kind;
    Bytes answer;
    Bytes request;
    ProxyOutcome outcome;
  } cases[] = {
      {ProxyKind::kSocks5, Hex("0500 05000003 03 78797a 0001"), socks5},
      {ProxyKind::kSocks5, Hex("0500 05000004 00000000000000000000000000000001 0001"), socks5},
      {ProxyKind::kSocks5, Hex("0502"), {}, {kNotAuthorised, "代理服务器需要身份验证。"}},
      {ProxyKind::kSocks4, {}, {}, {kFailed, "SOCKS4 代理不支持域名。"}},
      {ProxyKind{9}, text("http/1.1 200 ok\r\nVia: x\r\n\r\n"), http},
      {ProxyKind::kHttp, text("no\r\n\r\n"), {}, {kProxyUnreachable, "无法连接代理服务器。"}},
  };
  for (const auto& example : cases) {
    SCOPED_TRACE(&example - cases);
    HandPeer proxy;
    TNormalClnt socket;
    ASSERT_TRUE(socket.Create());
    std::jthread answering([&] {
      proxy.Write(example.answer);
      proxy.Write(text("&"));
    });
    const auto outcome =
        ConnectViaProxy(socket, {example.kind, proxy.host(), proxy.port()}, "ab", kInfoPort);
    answering.join();
    EXPECT_EQ(outcome.result, example.outcome.result);
    EXPECT_STREQ(outcome.error_text, example.outcome.error_text);
    ASSERT_EQ(socket.IsOpen(), outcome.result == kOk);
    if (!socket.IsOpen()) continue;
    EXPECT_EQ(proxy.Read(example.request.size()), example.request);
    Bytes next(1);
    EXPECT_TRUE(socket.RecvAll(next) && next == text("&"));
  }
}

}  // namespace
}  // namespace vexa
