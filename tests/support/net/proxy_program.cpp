/*
 * Runs a proxy as a child process and points the settings at it. Start builds the command line,
 * launches the program and waits until its port takes a connection. Use writes the address, port
 * and login that clients read. Both take host_ and kProxyPort, so the two sides agree on where the
 * proxy is.
 */
#include "support/net/proxy_program.h"

#include <QCoreApplication>
#include <QStandardPaths>

#include "core/settings/configure_mgr.h"
#include "platform/os/format.h"
#include "support/net/hand_peer.h"
#include "support/platform/temp_home.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

constexpr uint16_t kProxyPort = 11080;

}  // namespace

// The peer is a temporary that only lends its address, and it is gone before the proxy starts.
ProxyProgram::ProxyProgram() : host_(HandPeer().host()) {}

ProxyProgram::~ProxyProgram() {
  process_.terminate();
  // terminate() only asks the process to end, so this waits before the QProcess is destroyed.
  process_.waitForFinished();
}

QStringList ProxyProgram::CommandFor(ProxyKind kind) const {
  if (kind == ProxyKind::kSocks5) {
    // Start takes the first word as the program. Splitting at blanks works because no argument
    // holds one.
    return Format("microsocks -i %s -p %d -u trader -P secret", host_, kProxyPort).split(' ');
  }
  if (kind == ProxyKind::kSocks4) {
    return Format("socks4_proxy.py %s %d", host_, kProxyPort).split(' ');
  }
  // The child inherits the working folder, so the bare file name is enough.
  WriteText("tinyproxy.conf",
            FormatGbk("Listen %s\nPort %d\nBasicAuth trader secret\n", host_, kProxyPort));
  return {"tinyproxy", "-d", "-c", "tinyproxy.conf"};
}

testing::AssertionResult ProxyProgram::Start(ProxyKind kind) {
  QStringList arguments = CommandFor(kind);
  const QString program = arguments.takeFirst();
  process_.setProcessChannelMode(QProcess::MergedChannels);
  process_.setStandardOutputFile("proxy.log");
  const QStringList folders{"/usr/bin", QCoreApplication::applicationDirPath()};
  process_.start(QStandardPaths::findExecutable(program, folders), arguments);
  if (!process_.waitForStarted()) {
    return testing::AssertionFailure() << program.toStdString() << " is not installed";
  }
  const Ipv4Address address = Ipv4Address::Parse(host_).value();
  const auto listens = [&] {
    // A started process may not listen yet, so the connection is tried again until one succeeds.
    return Socket::Open()->Connect(address, kProxyPort, std::chrono::seconds(1));
  };
  if (WaitUntil(listens)) return testing::AssertionSuccess();
  return testing::AssertionFailure() << ReadText("proxy.log").bytes();
}

void ProxyProgram::Use(ProxyKind kind, GbkView password) const {
  const auto set = [](GbkView key, GbkView value) {
    ConfigureMgr::GetInstance().SetString(ConfigFile::kServer, "ProxyServer", key, value,
                                          {.flush = false});
  };
  set("UseProxy", FormatGbk("%d", static_cast<int>(kind)));
  set("Address", host_);
  set("Port", FormatGbk("%d", kProxyPort));
  set("CertUser", FormatGbk("%d", !password.empty()));
  set("UserName", "trader");
  set("Password", password);
}

}  // namespace vexa
