/*
 * Checks whom the client will talk to over TLS, how it tries addresses, proxies and lost links,
 * and how it logs out. Most tests share a fixture with a shipped home folder, a simulated broker
 * and one user. A test first sets the broker's certificate or Gateway.ini, then logs in and
 * compares the outline of the reply, where "9" is success and "9!" with a text is failure. Where
 * silence matters, the requests the broker counted or the bytes a hand-driven peer heard are
 * examined as well.
 */
#include <QElapsedTimer>

#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "sim/broker/broker.h"
#include "sim/broker/link/broker_port.h"
#include "support/core/core_home.h"
#include "support/net/hand_peer.h"
#include "support/net/proxy_program.h"
#include "support/sim/test_simulator.h"
#include "support/sim/trade_home.h"
#include "tls_user.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;

class TlsLink : public testing::Test {
 protected:
  // Replaces the broker's certificate first and publishes after, since publishing must concern the
  // new one. With published false the client's folder keeps what it had, so even good terms end in
  // an issuer that is not trusted.
  void UseCertificate(const CertificateTerms& terms, bool published) {
    simulator_.With([&](Simulator& simulator) {
      simulator.broker_port().ReplaceCertificate(terms);
      ASSERT_TRUE(!published || simulator.broker_port().PublishCertificate());
    });
  }
  static void Configure(GbkView key, GbkView value) {
    ASSERT_TRUE(WriteProfileString("Gateway.ini", "Gateway", key, value));
  }
  size_t RequestCount() {
    return simulator_.WithBroker([](SimBroker& broker) { return broker.requests().size(); });
  }

  // The order of these three matters: the user goes first at the end, while the broker and the
  // folder it works with still exist.
  CoreHome home_{TempHome::Content::kShipped};
  TestSimulator simulator_;
  TlsUser user_;
};

TEST_F(TlsLink, ABrokerThatIsNotVerifiedHearsNothing) {
  const std::string unverified = "9! 交易服务器的证书未能通过验证：";
  // The last address tells less, and must not have the last word.
  PointHomeAtBroker(FormatGbk("%s,%s:1", simulator_.host(), simulator_.host()));
  // The certificate itself is in order here; only its publishing is left out.
  UseCertificate({}, false);
  EXPECT_EQ(user_.LogIn(), unverified + "签发者不受信任。");
  UseCertificate({.name = "other"}, true);
  EXPECT_EQ(user_.LogIn(), unverified + "名称不符。");
  UseCertificate({.expired = true}, true);
  EXPECT_EQ(user_.LogIn(), unverified + "不在有效期内。");

  // From here on the broker is in order again, so each failure below comes from the one setting
  // just changed.
  UseCertificate({}, true);
  Configure("CAFile", "");
  EXPECT_EQ(user_.LogIn(), unverified + "签发者不受信任。");
  Configure("CAFile", "missing.crt");
  EXPECT_EQ(user_.LogIn(), "9! 无法验证交易服务器：不能读取证书文件 missing.crt。");
  // Puts the file back, so that ServerName alone is at fault in the next two logins.
  Configure("CAFile", "simulator.crt");
  Configure("ServerName", simulator_.host());
  EXPECT_EQ(user_.LogIn(), unverified + "名称不符。");
  Configure("ServerName", "");
  EXPECT_EQ(user_.LogIn(), "9! 无法验证交易服务器：Gateway.ini 中没有有效的 ServerName。");
  // Seven logins have failed by now, and none of them let a request through to the broker.
  EXPECT_EQ(RequestCount(), 0);
}

TEST_F(TlsLink, APlainTextPeerGetsNoPassword) {
  HandPeer peer;
  PointHomeAtBroker(peer.HostAndPort());
  user_.StartLogin();
  // The text starts with the broker's real greeting, so the client must refuse the peer for the
  // lack of TLS and not for a wrong greeting.
  peer.Write(ByteView(GbkView("VXTS and more in the clear")));
  const Bytes heard = peer.Read(1 << 16);
  EXPECT_EQ(Outline(user_.Take(1)), "9! 无法与交易服务器建立加密连接。");
  // Without this the search below would also pass if the client had sent nothing.
  EXPECT_FALSE(heard.empty());
  EXPECT_EQ(ByteView(heard).AsText().bytes().find(TlsUser::kPassword.bytes()), std::string::npos);
}

TEST_F(TlsLink, TriesTheAddressesUntilOneAnswers) {
  PointHomeAtBroker(FormatGbk("%s:1", simulator_.host()));
  EXPECT_EQ(user_.LogIn(), "9! 无法连接交易服务器。");
  // The first address fails by itself, as the login above has shown, so success here means that
  // the client went on to the second.
  PointHomeAtBroker(FormatGbk("%s:1,%s", simulator_.host(), simulator_.host()));
  EXPECT_EQ(user_.LogIn(), "9");
}

TEST_F(TlsLink, ABadCertificateAfterADropIsOnlyAFailedTry) {
  ASSERT_EQ(user_.LogIn(), "9");
  const auto accepted = [&] {
    return simulator_.WithBroker([](SimBroker& broker) { return broker.links().accepted_count(); });
  };
  // This must come before the drop, or the client could be back on the old certificate at once.
  UseCertificate({}, false);
  simulator_.WithBroker([](SimBroker& broker) { broker.links().Drop(); });
  // The login made one connection, so a count of three means at least two tries against the
  // unpublished certificate.
  ASSERT_TRUE(WaitUntil([&] { return accepted() >= 3; }));
  // The one request is the first login's; the tries in between sent none.
  EXPECT_EQ(RequestCount(), 1);
  UseCertificate({}, true);
  // One reply for the loss and one for the return. A reply for a failed try would stand between
  // them and break the match.
  EXPECT_EQ(Outline(user_.Take(2)), "2 -1; 2 2");
}

TEST_F(TlsLink, WorksThroughEachRealProxy) {
  for (const ProxyKind kind : {ProxyKind::kSocks5, ProxyKind::kSocks4, ProxyKind::kHttp}) {
    ProxyProgram proxy;
    // SOCKS4 has no field for a password, so that kind gets an empty one.
    proxy.Use(kind, kind == ProxyKind::kSocks4 ? GbkView() : "secret");
    // The broker is up the whole time, so this failure shows that the client does not go round a
    // proxy that is not running.
    EXPECT_EQ(user_.LogIn(), "9! 无法连接交易服务器。无法连接代理服务器。");
    ASSERT_TRUE(proxy.Start(kind));
    EXPECT_EQ(user_.LogIn(), "9") << ReadText("proxy.log").bytes();
    user_->TradeLogout();
  }
}

TEST_F(TlsLink, LogsOutAtAnyMoment) {
  // The waits grow by about a third, in whole microseconds: 1, 21, 48, 84, 132 and so on below 100
  // ms. Short steps come first, and the odd counts also have the broker drop its links.
  for (auto lasting = 1us; lasting < 100ms; lasting += lasting / 3 + 20us) {
    user_.StartLogin();
    std::this_thread::sleep_for(lasting);
    user_->TradeQueryInstruments();
    if (lasting.count() % 2) simulator_.WithBroker([](SimBroker& b) { b.links().Drop(); });
    user_->TradeLogout();
    DrainEvents();
    // Nothing is taken from the replies in this loop, so a late reply of an earlier round would
    // show here too.
    ASSERT_EQ(Outline(user_.replies()), "");
  }
  // The broker learns of a hang-up a little later than the client, hence the wait.
  EXPECT_TRUE(WaitUntil([&] {
    return simulator_.WithBroker([](SimBroker& b) { return b.links().ClientCount() == 0; });
  }));
}

TEST_F(TlsLink, LogoutDoesNotWaitForASilentPeer) {
  HandPeer peer;
  PointHomeAtBroker(peer.HostAndPort());
  user_.StartLogin();
  // A byte heard proves that the client has connected and begun to speak, so the logout falls into
  // the handshake and not before it.
  ASSERT_EQ(peer.Read(1).size(), 1);
  QElapsedTimer timer;
  timer.start();
  user_->TradeLogout();
  peer.Read(1 << 16);
  EXPECT_LT(timer.elapsed(), 5'000);  // The handshake would wait for twice as long.
}

// Installed as ./run does it: the program beside the shipped files, and started in their folder.
TEST(InstalledBroker, IsTrustedAlsoAfterItsRestart) {
  const CoreHome home(TempHome::Content::kShipped);
  // The peer lives only for this statement; just its host is wanted.
  const Gbk host = HandPeer().host();
  PointHomeAtBroker(host);
  ASSERT_TRUE(QFile::copy(QCoreApplication::applicationDirPath() + "/vexa-sim", "vexa-sim"));
  TlsUser user;
  for (int run = 0; run < 2; ++run) {
    QProcess simulator;
    simulator.start("./vexa-sim", {"--address", host.ToQString()});
    // The first output serves as the sign that the program is up.
    ASSERT_TRUE(simulator.waitForReadyRead(120'000));
    // The earlier run's pushes are gone, which the client can only learn from a trusted broker.
    if (run == 1) {
      // The user never logged out of the first run, so its client finds the new broker by itself,
      // and the end of the old session arrives as a failed login.
      EXPECT_THAT(Outline(user.TakeThrough(ReplyCode::kLogin)), testing::HasSubstr("9!"));
    }
    EXPECT_EQ(user.LogIn(), "9");
    // Waiting for the end leaves the address free for the next run, which the client expects in
    // the same place.
    simulator.kill();
    simulator.waitForFinished();
  }
}

}  // namespace
}  // namespace vexa
