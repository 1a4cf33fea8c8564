/*
 * Checks the HTTP download and the list updates built on it. HttpGetToFile runs on a second thread
 * against a socket that the test answers by hand, which shows the exact request and lets a reply
 * be cut at any byte. The last test puts Python's web server in that place and calls the two list
 * downloads in turn. What is left on disk counts as much as the returned result.
 */
#include <gtest/gtest.h>

#include <future>

#include <QProcess>

#include "net/http/http_get.h"
#include "net/http/list_downloads.h"
#include "net/http/packed_list.h"
#include "platform/os/files/file.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "platform/os/scoped_variable.h"
#include "support/net/hand_peer.h"
#include "support/platform/temp_home.h"
#include "support/sim/pack_list.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;

class HttpTest : public testing::Test {
 protected:
  static std::future<bool> Get(const Gbk& host, std::chrono::milliseconds timeout = 60s) {
    return std::async(std::launch::async,
                      [=] { return HttpGetToFile(host, "a/b.ini", "got.tmp", timeout); });
  }

  TempHome home_;
  // Replaces a proxy that the environment may name, which would otherwise draw requests away from
  // peer_.
  ScopedVariable no_proxy_{"http_proxy", ""};
  HandPeer peer_;
};

TEST_F(HttpTest, AsksTheProxyOnlyWhenItNamesAPort) {
  const Gbk agent = "User-Agent: Mozilla/4.0 (compatible; MSIE 6.0; Windows NT 5.0)\r\n";
  const Gbk accept = "Accept: */*\r\nAccept-Language: zh-cn\r\n";
  const Gbk proxied = FormatGbk(
      "GET http://update.invalid/a/b.ini HTTP/1.0\r\nHost: update.invalid\r\n%s%s"
      "Proxy-Connection: Keep-Alive\r\n\r\n",
      agent, accept);
  const Gbk peer = peer_.HostAndPort();
  // Names under .invalid never resolve, so the first two requests can reach the peer only by way
  // of the proxy. The third proxy has no port and is passed over: the host is asked directly, with
  // a path instead of a full address.
  const struct {
    Gbk proxy, host, request;
  } cases[] = {
      {peer, "update.invalid", proxied},
      {FormatGbk("http://%s/", peer), "update.invalid", proxied},
      {"http://127.0.0.1", peer,
       FormatGbk("GET /a/b.ini HTTP/1.0\r\n%s%sHost: %s\r\nConnection: Keep-Alive\r\n\r\n", accept,
                 agent, peer)},
  };
  for (const auto& test : cases) {
    const ScopedVariable proxy("http_proxy", test.proxy.bytes().c_str());
    // Longer than the answer, so that text left over from it would follow the "abc".
    WriteText("got.tmp", "a longer, older file");
    auto got = Get(test.host);
    EXPECT_EQ(peer_.ReadThrough("\r\n\r\n"), test.request);
    // The connection stays open, and what follows the declared length is not ours.
    peer_.Write(ByteView(GbkView("HTTP/1.1 200 OK\r\ncontent-length: 3\r\n\r\nabcdef")));
    EXPECT_TRUE(got.get());
    EXPECT_EQ(ReadText("got.tmp"), "abc");
    peer_.HangUp();
  }
}

TEST_F(HttpTest, AnythingShortOfAWholeSuccessFailsAndLeavesNoFile) {
  // The first two have a status or a length in the body, where it must not count. Lengths of 0 and
  // -1 are refused, and so is 16777217, one byte over 16 MiB, although the whole body is sent.
  std::vector<std::string> answers = {
      "HTTP/1.0 404 Not Found\r\nContent-Length: 7\r\n\r\n 200 OK",
      "HTTP/1.0 200 OK\r\n\r\nContent-Length: 1",
      "HTTP/1.0 200 OK\r\nContent-Length: 0\r\n\r\n",
      "HTTP/1.0 200 OK\r\nContent-Length: -1\r\n\r\nabc",
      "HTTP/1.0 200 OK\r\nContent-Length: 16777217\r\n\r\n" + std::string(16'777'217, 'x'),
      "HTTP/1.0 200 OK\r\nContent-Length: 1\r\nX: " + std::string(5000, 'x') + "\r\n\r\na",
  };
  const std::string whole = "HTTP/1.0 200 OK\r\nContent-Length: 3\r\n\r\nabc";
  // Cuts after 0 to 40 of the 41 bytes; the last of these lacks just the c of the body.
  for (size_t cut = 0; cut < whole.size(); ++cut) answers.push_back(whole.substr(0, cut));

  for (const std::string& answer : answers) {
    auto got = Get(peer_.HostAndPort());
    peer_.ReadThrough("\r\n\r\n");
    peer_.Write({answer.data(), answer.size()});
    peer_.HangUp();
    EXPECT_FALSE(got.get()) << answer;
    EXPECT_FALSE(PathExists("got.tmp")) << answer;
  }
  EXPECT_FALSE(Get(peer_.HostAndPort(), 20ms).get()) << "silent";
}

TEST(PackedList, UnpacksOnlyAWholeFileOfAtMostAMebibyte) {
  const Bytes packed = Hex("03 00 00 00  4b 4c 4a 06 00  02 4d 01 27");
  EXPECT_EQ(UnpackList(packed), Hex("61 62 63"));
  for (size_t cut = 0; cut < packed.size(); ++cut) EXPECT_FALSE(UnpackList({packed.data(), cut}));
  EXPECT_TRUE(UnpackList(PackList(Bytes(1'048'576))));
  EXPECT_FALSE(UnpackList(PackList(Bytes(1'048'577))));
}

// Python's own web server, serving the folder "www".
class WebServer {
 public:
  WebServer() {
    // Port 0 lets the system choose a free one, and -u sends the line that names it without delay.
    // If Python fails to start, no line comes, toInt() gives 0 and the test stops at its check of
    // the port.
    process_.start("python3", {"-u", "-m", "http.server", "-b", "127.0.0.1", "-d", "www", "0"});
    while (!process_.canReadLine() && process_.waitForReadyRead(60'000)) continue;
    // "Serving HTTP on 127.0.0.1 port 43210 ..."
    port_ = QString(process_.readLine()).section(' ', 5, 5).toInt();
  }
  ~WebServer() {
    process_.kill();
    process_.waitForFinished();
  }

  int port() const { return port_; }

 private:
  QProcess process_;
  int port_;
};

TEST_F(HttpTest, ListsAreReplacedOnlyBySoundDownloadsFromARealWebServer) {
  Bytes content(300'000);
  // Repeatable noise that hardly shrinks when packed, so that there is a byte 1000 to damage.
  std::ranges::generate(content, [seed = 1u]() mutable { return (seed *= 69069) >> 24; });
  const Bytes packed = PackList(content);
  Bytes damaged = packed;
  damaged[1000] ^= 1;
  WriteBytes("www/toupdate/0/cfg/consign_ctp.ini", packed);
  WriteBytes("www/toupdate/7/cfg/consign_ctp.ini", packed);
  WriteBytes("www/toupdate/7/cfg/publiccrtds.xml", damaged);
  WriteBytes("www/toupdate/8/cfg/publiccrtds.xml", packed);
  const WebServer server;
  ASSERT_NE(server.port(), 0);

  const Bytes old = Hex("01 02");
  // Client 0 downloads nothing, though a list lies ready for it. Client 7 finds sound fronts and
  // damaged servers, client 8 no fronts and sound servers. What replaces the old file is the list
  // as served, still packed.
  const struct {
    int client;
    const Bytes &fronts, &servers;
  } cases[] = {{0, old, old}, {7, packed, old}, {8, old, packed}};
  for (const auto& test : cases) {
    SCOPED_TRACE(test.client);
    WriteBytes("../cfg/consign_ctp.ini", old);
    WriteBytes("../cfg/publiccrtds.xml", old);
    ASSERT_TRUE(EditProfile("cmsupdate.ini", [&](Profile& settings) {
      settings.Set("Options", "Host", FormatGbk("127.0.0.1:%d", server.port()));
      settings.Set("Options", "Client", FormatGbk("%d", test.client));
    }));
    DownloadTradeFrontListThread();
    DownloadPublicServerListThread();
    EXPECT_TRUE(ReadBytes("../cfg/consign_ctp.ini") == test.fronts);
    EXPECT_TRUE(ReadBytes("../cfg/publiccrtds.xml") == test.servers);
    EXPECT_FALSE(PathExists("http2.tmp") || PathExists("http3.tmp"));
  }
}

}  // namespace
}  // namespace vexa
