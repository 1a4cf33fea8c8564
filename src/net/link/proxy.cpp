#include "net/link/proxy.h"

#include <climits>

#include <QByteArray>
#include <QDeadlineTimer>

#include "core/settings/configure_mgr.h"
#include "net/link/esock.h"
#include "platform/os/format.h"

namespace vexa {
namespace {

constexpr size_t kMaxHostSize = 253;
constexpr size_t kMaxCredentialSize = 31;

constexpr ProxyOutcome kConnected;
constexpr ProxyOutcome kUnreachable{ConnectResult::kProxyUnreachable, "无法连接代理服务器。"};
constexpr ProxyOutcome kRefused{ConnectResult::kFailed, "通过代理连接服务器失败。"};
constexpr ProxyOutcome kNoHostNames{ConnectResult::kFailed, "SOCKS4 代理不支持域名。"};
constexpr ProxyOutcome kNeedsUser{ConnectResult::kNotAuthorised, "代理服务器需要身份验证。"};
constexpr ProxyOutcome kWrongUser{ConnectResult::kNotAuthorised, "代理服务器认证失败。"};

// RFC 1928 and RFC 1929.
namespace socks {
constexpr uint8_t kVersion4 = 4;
constexpr uint8_t kVersion5 = 5;
constexpr uint8_t kPasswordVersion = 1;
constexpr uint8_t kConnect = 1;
constexpr uint8_t kSuccess = 0;
constexpr uint8_t kGranted4 = 90;
constexpr size_t kIpv6Size = 16;
enum Method : uint8_t { kNoAuthentication = 0, kPassword = 2 };
enum AddressType : uint8_t { kIpv4 = 1, kHostName = 3, kIpv6 = 4 };

// How every answer begins.
struct Answer {
  uint8_t version;
  uint8_t code;
};
}  // namespace socks

void AppendPort(Bytes& request, uint16_t port) {
  request.push_back(static_cast<uint8_t>(port >> CHAR_BIT));
  request.push_back(static_cast<uint8_t>(port));
}

void AppendCounted(Bytes& request, GbkView text) {
  request.push_back(static_cast<uint8_t>(text.size()));
  Append(request, ByteView(text));
}

Gbk Base64Encode(GbkView text) {
  return Gbk::FromBytes(QByteArray(text.bytes().data(), text.size()).toBase64().toStdString());
}

// Reads each answer to its end and no further, as the server's frames follow on the same stream.
class Negotiation {
 public:
  Negotiation(ESock& socket, const ProxySettings& proxy, GbkView host, uint16_t port)
      : socket_(socket), proxy_(proxy), host_(host.Left(kMaxHostSize)), port_(port) {}

  ProxyOutcome Run() {
    if (!socket_.Connect(proxy_.address, proxy_.port)) return kUnreachable;
    if (proxy_.kind == ProxyKind::kSocks4) return ConnectSocks4();
    if (proxy_.kind != ProxyKind::kSocks5) return ConnectHttp();
    const ProxyOutcome greeted = GreetSocks5();
    return greeted.result == ConnectResult::kOk ? ConnectSocks5() : greeted;
  }

 private:
  ProxyOutcome GreetSocks5() {
    const uint8_t offered = proxy_.authenticate ? socks::kPassword : socks::kNoAuthentication;
    if (!SendWhole(Bytes{socks::kVersion5, 1, offered})) return kUnreachable;
    const auto answer = Read<socks::Answer>();
    if (!answer || answer->version != socks::kVersion5) return kWrongUser;
    if (answer->code == socks::kNoAuthentication) return kConnected;
    if (answer->code != socks::kPassword) return kWrongUser;
    return proxy_.authenticate ? AuthenticateSocks5() : kNeedsUser;
  }

  ProxyOutcome AuthenticateSocks5() {
    Bytes request{socks::kPasswordVersion};
    AppendCounted(request, proxy_.user_name);
    AppendCounted(request, proxy_.password);
    if (!SendWhole(request)) return kUnreachable;
    const auto answer = Read<socks::Answer>();
    const bool accepted =
        answer && answer->version == socks::kPasswordVersion && answer->code == socks::kSuccess;
    return accepted ? kConnected : kWrongUser;
  }

  ProxyOutcome ConnectSocks5() {
    const auto address = Ipv4Address::Parse(host_);
    Bytes request{socks::kVersion5, socks::kConnect, 0, address ? socks::kIpv4 : socks::kHostName};
    if (address) {
      AppendRecord(request, *address);
    } else {
      AppendCounted(request, host_);
    }
    AppendPort(request, port_);
    if (!SendWhole(request)) return kUnreachable;
    const auto answer = Read<socks::Answer>();
    return answer && answer->code == socks::kSuccess && SkipBoundAddress() ? kConnected : kRefused;
  }

  bool SkipBoundAddress() {
    const auto type = Skip(1) ? Read<socks::AddressType>() : std::nullopt;
    if (!type) return false;
    std::optional<uint8_t> size = *type == socks::kIpv6 ? socks::kIpv6Size : sizeof(Ipv4Address);
    if (*type == socks::kHostName) size = Read<uint8_t>();
    return size && Skip(*size + sizeof port_);
  }

  ProxyOutcome ConnectSocks4() {
    const auto address = Ipv4Address::Parse(host_);
    if (!address) return kNoHostNames;
    Bytes request{socks::kVersion4, socks::kConnect};
    AppendPort(request, port_);
    AppendRecord(request, *address);
    request.push_back(0);  // An empty user id.
    if (!SendWhole(request)) return kUnreachable;
    const auto answer = Read<socks::Answer>();
    const bool granted = answer && answer->code == socks::kGranted4;
    return granted && Skip(sizeof port_ + sizeof(Ipv4Address)) ? kConnected : kRefused;
  }

  ProxyOutcome ConnectHttp() {
    Gbk request = FormatGbk("CONNECT %s:%u HTTP/1.0\r\n", host_, port_);
    if (proxy_.authenticate) {
      const Gbk credentials = FormatGbk("%s:%s", proxy_.user_name, proxy_.password);
      request += FormatGbk("Proxy-Authorization:Basic %s\r\n", Base64Encode(credentials));
    }
    request += "\r\n";
    if (!SendWhole(ByteView(request))) return kUnreachable;
    return JudgeHttpAnswer(ToUpper(ReadHttpHeader()));
  }

  ProxyOutcome JudgeHttpAnswer(GbkView answer) const {
    if (answer.size() < GbkView("HTTP/1.0 200").size()) return kUnreachable;
    if (answer.Contains("HTTP/1.0 407") || answer.Contains("HTTP/1.1 407")) {
      return proxy_.authenticate ? kWrongUser : kNeedsUser;
    }
    const bool granted = answer.Contains("HTTP/1.0 200") || answer.Contains("HTTP/1.1 200");
    return granted ? kConnected : kRefused;
  }

  Gbk ReadHttpHeader() {
    constexpr size_t kMaxHeaderSize = 8201;
    const QDeadlineTimer deadline(BlockingIoLimit.load());
    std::string header;
    while (!header.ends_with("\n\r\n") && !header.ends_with("\n\n")) {
      if (header.size() == kMaxHeaderSize || deadline.hasExpired()) break;
      const auto next = Read<char>();
      if (!next) break;
      header += *next;
    }
    return Gbk::FromBytes(header);
  }

  bool SendWhole(ByteView request) { return socket_.Send(request).size == request.size(); }

  template <Record T>
  std::optional<T> Read() {
    Bytes bytes(sizeof(T));
    return socket_.RecvAll(bytes) ? ByteView(bytes).Read<T>() : std::nullopt;
  }

  bool Skip(size_t size) {
    Bytes bytes(size);
    return socket_.RecvAll(bytes);
  }

  ESock& socket_;
  const ProxySettings& proxy_;
  const GbkView host_;
  const uint16_t port_;
};

}  // namespace

ProxySettings ProxySettings::Load() {
  const auto number = [](GbkView key) {
    return ConfigureMgr::GetInstance().GetInt(ConfigFile::kServer, "ProxyServer", key, 0);
  };
  const auto text = [](GbkView key, size_t max_size) {
    const Gbk value =
        ConfigureMgr::GetInstance().GetString(ConfigFile::kServer, "ProxyServer", key);
    return Gbk(value.view().Left(max_size));
  };
  return {.kind = static_cast<ProxyKind>(number("UseProxy")),
          .address = text("Address", kMaxHostSize),
          .port = static_cast<uint16_t>(number("Port")),
          .authenticate = number("CertUser") != 0,
          .user_name = text("UserName", kMaxCredentialSize),
          .password = text("Password", kMaxCredentialSize)};
}

ProxyOutcome ConnectViaProxy(ESock& socket, const ProxySettings& proxy, GbkView host,
                             uint16_t port) {
  const ProxyOutcome outcome = Negotiation(socket, proxy, host, port).Run();
  if (outcome.result != ConnectResult::kOk) socket.Close();
  return outcome;
}

}  // namespace vexa
