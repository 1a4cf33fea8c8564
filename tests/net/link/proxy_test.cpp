/*
 * Checks connections made through a proxy in two ways. The fixture runs real proxy programs
 * between a client and the simulated server, and goes through a whole login, a quote and then a
 * failure. The other test plays the proxy itself, byte by byte, to give answers that those
 * programs do not produce, and checks that the client reads exactly to the end of each.
 */
#include "net/link/proxy.h"

#include <gtest/gtest.h>

#include "net/realtime/realtime_client.h"
#include "support/net/hand_peer.h"
#include "support/net/online_home.h"
#include "support/net/proxy_program.h"
#include "support/platform/waiting.h"
#include "support/sim/stored_quotes.h"

namespace vexa {
namespace {

using enum ConnectResult;

// Real proxy programs, between the client and the simulator.
class RealProxy : public testing::Test {
 protected:
  void ExpectFailure(ConnectResult result, const char* text) {
    ASSERT_FALSE(home_.LogIn());
    EXPECT_EQ(home_.failure()->result, result);
    EXPECT_EQ(home_.failure()->reason, text);
  }

  void ExpectLoginAndQuotes() {
    ASSERT_TRUE(home_.LogIn()) << ReadText("proxy.log").bytes();
    RealDataClient->UpdateSubscriptions({STKMS::FromStkPtr(StoredStock(sim_stock::kGold))}, false);
    EXPECT_TRUE(WaitUntil([&] { return !!StoreHasQuote(home_.simulator(), sim_stock::kGold); }));
    // The proxy still runs while the server behind it is gone, which must give a different text
    // from an unreachable proxy. Nothing can log in after this, so a test calls this function
    // last.
    home_.simulator().Stop();
    ExpectFailure(kFailed, "通过代理连接服务器失败。");
  }

  OnlineHome home_;
  ProxyProgram proxy_;
};

TEST_F(RealProxy, Socks5WithAPassword) {
  // No proxy program runs yet, so the password plays no part in the first failure; the same
  // settings fail on it once the program has started.
  proxy_.Use(ProxyKind::kSocks5, "wrong");
  ExpectFailure(kProxyUnreachable, "无法连接代理服务器。");
  ASSERT_TRUE(proxy_.Start(ProxyKind::kSocks5));
  ExpectFailure(kNotAuthorised, "代理服务器认证失败。");
  proxy_.Use(ProxyKind::kSocks5, "secret");
  ExpectLoginAndQuotes();
}

TEST_F(RealProxy, Socks4) {
  ASSERT_TRUE(proxy_.Start(ProxyKind::kSocks4));
  proxy_.Use(ProxyKind::kSocks4);
  ExpectLoginAndQuotes();
}

TEST_F(RealProxy, HttpConnectWithBasicAuthentication) {
  ASSERT_TRUE(proxy_.Start(ProxyKind::kHttp));
  proxy_.Use(ProxyKind::kHttp);
  ExpectFailure(kNotAuthorised, "代理服务器需要身份验证。");
  proxy_.Use(ProxyKind::kHttp, "secret");
  ExpectLoginAndQuotes();
}

TEST_F(RealProxy, IsNotAskedForAHostThatIsMoreThanAName) {
  proxy_.Use(ProxyKind::kHttp);
  TNormalClnt client;
  ASSERT_TRUE(client.Create());
  // The line break would add a header of the host's choosing to the CONNECT request. No proxy is
  // running here, and the result is kFailed and not kProxyUnreachable, so the host is refused
  // before the proxy is contacted.
  EXPECT_EQ(client.ConnectServer("ab HTTP/1.0\r\nX: y", kInfoPort), kFailed);
}

// What those programs cannot be made to do. The server's first byte follows each answer at once.
TEST(Proxy, TalksToANamedHostAndReadsAnswersToTheirEnd) {
  const auto text = [](const char* bytes) { return ByteView(Gbk(bytes)).ToBytes(); };
  // The greeting offers one method, 00. The request then carries address type 03, a length of 2,
  // "ab", and the port 0x35e0, which is the 13792 of the HTTP form.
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
      // This byte stands for the server's first one. If the client read too little of the proxy's
      // answer, or too much, the single byte received at the end would be a different one or would
      // not come.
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
