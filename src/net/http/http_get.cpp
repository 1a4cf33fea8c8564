/*
 * Fetches one file over HTTP/1.0 with a blocking socket and streams it to disk through a fixed
 * buffer. HttpGetToFile picks the proxy or the host as its peer, sends the request and hands the
 * socket to StoreAnswer. There the header has to announce an acceptable length before the target
 * is opened, and the body is then copied until exactly that many bytes are stored.
 */
#include "net/http/http_get.h"

#include <QUrl>

#include "net/link/resolve.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "platform/os/network/socket.h"

namespace vexa {
namespace {

constexpr int kHttpPort = 80;
constexpr int kStatusOk = 200;
constexpr size_t kBufferSize = 4096;
constexpr int kLongestBody = 16 << 20;
constexpr GbkView kEndOfHeader = "\r\n\r\n";

constexpr char kDirectRequest[] =
    "GET /%s HTTP/1.0\r\n"
    "Accept: */*\r\n"
    "Accept-Language: zh-cn\r\n"
    "User-Agent: Mozilla/4.0 (compatible; MSIE 6.0; Windows NT 5.0)\r\n"
    "Host: %s\r\n"
    "Connection: Keep-Alive\r\n\r\n";
constexpr char kProxyRequest[] =
    "GET http://%s/%s HTTP/1.0\r\n"
    "Host: %s\r\n"
    "User-Agent: Mozilla/4.0 (compatible; MSIE 6.0; Windows NT 5.0)\r\n"
    "Accept: */*\r\n"
    "Accept-Language: zh-cn\r\n"
    "Proxy-Connection: Keep-Alive\r\n\r\n";

QUrl ToUrl(const QString& address) {
  return address.contains("://") ? address : "http://" + address;
}

std::optional<QUrl> ConfiguredProxy() {
  const QUrl proxy = ToUrl(qEnvironmentVariable("http_proxy"));
  return proxy.port() > 0 ? std::optional(proxy) : std::nullopt;
}

std::optional<Socket> ConnectTo(const QUrl& peer, std::chrono::milliseconds timeout) {
  const auto address = ResolveWithRetries(Gbk(peer.host()));
  auto socket = Socket::Open();
  if (!address || !socket || !socket->SetTimeout(timeout)) return std::nullopt;
  if (!socket->Connect(*address, peer.port(kHttpPort), timeout)) return std::nullopt;
  return socket;
}

// The body's length, if the header announces a success that has a body.
std::optional<size_t> AnnouncedLength(GbkView header) {
  const std::vector<GbkView> lines = header.Split('\n');
  const GbkView status = lines.front();
  if (!status.StartsWith("HTTP/") || status.Mid(status.Find(' ')).ToInt() != kStatusOk) return {};

  constexpr GbkView kField = "Content-Length:";
  // A length of zero, or one above the limit, is passed over like an unrelated field. An answer
  // without a usable length is refused, since CopyBody needs to know where to stop.
  for (const GbkView line : lines) {
    if (!EqualsIgnoringCase(line.Left(kField.size()), kField)) continue;
    const int length = line.Mid(kField.size()).ToInt();
    if (length > 0 && length <= kLongestBody) return length;
  }
  return std::nullopt;
}

class HttpAnswer {
 public:
  explicit HttpAnswer(Socket& socket) : socket_(socket) {}

  // Nothing for a header that does not fit the buffer.
  std::optional<GbkView> ReceiveHeader() {
    for (size_t held = 0; held < buffer_.size();) {
      const IoResult received = socket_.Receive(std::span(buffer_).subspan(held));
      if (!received.ok()) break;
      held += received.size;
      unread_ = {buffer_.data(), held};
      // The search covers everything held so far, so an end mark split between two receives is
      // still found.
      const size_t end = unread_.AsText().Find(kEndOfHeader);
      // Taking the header off leaves the first bytes of the body in unread_ for CopyBody. The
      // returned view points into buffer_, so it has to be used before CopyBody receives into that
      // buffer again.
      if (end != GbkView::npos) return unread_.TakeUpTo(end + kEndOfHeader.size()).AsText();
    }
    return std::nullopt;
  }

  // Writes what came along with the header first, then receives more. With a length of 5000 and
  // 1000 bytes left over, 4000 are still to come; bytes beyond the length are not written.
  bool CopyBody(size_t length, File& file) {
    while (true) {
      const ByteView chunk = unread_.TakeUpTo(length);
      if (!file.Write(chunk)) return false;
      length -= chunk.size();
      if (length == 0) return true;
      const IoResult received = socket_.Receive(buffer_);
      if (!received.ok()) return false;
      unread_ = {buffer_.data(), received.size};
    }
  }

 private:
  Socket& socket_;
  std::array<uint8_t, kBufferSize> buffer_;
  ByteView unread_;
};

bool StoreAnswer(Socket& socket, const Path& path) {
  HttpAnswer answer(socket);
  const auto header = answer.ReceiveHeader();
  const auto length = header ? AnnouncedLength(*header) : std::nullopt;
  if (!length) return false;
  auto file = File::Open(path, File::Access::kWrite);
  return file && file->Resize(0) && answer.CopyBody(*length, *file);
}

}  // namespace

bool HttpGetToFile(GbkView host, GbkView path, const Path& file,
                   std::chrono::milliseconds timeout) {
  const std::optional<QUrl> proxy = ConfiguredProxy();
  const Gbk request =
      proxy ? FormatGbk(kProxyRequest, host, path, host) : FormatGbk(kDirectRequest, path, host);
  // The same peer has to match the request chosen above: a proxy gets the host within the request
  // line, while the host itself gets only the path.
  auto socket = ConnectTo(proxy.value_or(ToUrl(host.ToQString())), timeout);
  if (!socket || socket->Send(ByteView(request)).size != request.size()) return false;

  if (StoreAnswer(*socket, file)) return true;
  // Only a failure from the answer onwards removes the file. If connecting or sending fails, the
  // function has returned before touching it.
  RemoveFile(file);
  return false;
}

}  // namespace vexa
