/*
 * Answers plain HTTP requests. Read waits until a request is complete, records it and, unless the
 * server is stalled, writes the answer and closes the connection. Answer looks first for a page
 * set through ServePage, then for the clock folder, and last for a page made up from the world.
 * The action for OnClockSet must be in place before a valid clock request comes, as calling an
 * empty std::function throws.
 */
#include "sim/web/web_server.h"

#include <QTcpSocket>
#include <QTime>

#include "platform/os/clock.h"
#include "platform/os/format.h"
#include "sim/market/world.h"

namespace vexa {
namespace {

constexpr qint64 kMaxRequestSize = 65536;
constexpr QByteArrayView kHeadEnd = "\r\n\r\n";
constexpr char kClockFolder[] = "/clock/";

// The name must be in lower case and include the colon. Only the comparison ignores case, so the
// value keeps its own. Trimming also removes the carriage return that the split leaves.
QByteArray HeaderValue(const QByteArrayList& lines, const QByteArray& lower_name) {
  for (const QByteArray& line : lines) {
    if (line.toLower().startsWith(lower_name)) return line.mid(lower_name.size()).trimmed();
  }
  return {};
}

// Nothing until all of it has come.
std::optional<WebRequest> ParseRequest(const QByteArray& bytes) {
  const qsizetype head_size = bytes.indexOf(kHeadEnd);
  if (head_size < 0) return std::nullopt;
  const QByteArrayList lines = bytes.left(head_size).split('\n');
  const QByteArray body = bytes.mid(head_size + kHeadEnd.size());
  // A missing length reads as 0, so such a request is complete once its head has come.
  if (body.size() < HeaderValue(lines, "content-length:").toInt()) return std::nullopt;
  const QByteArrayList words = lines[0].split(' ');
  return WebRequest{words[0], words.value(1), HeaderValue(lines, "content-type:"), body,
                    HeaderValue(lines, "cookie:")};
}

QByteArray Response(const QByteArray& status, const WebPage& page) {
  return "HTTP/1.0 " + status + "\r\nContent-Type: " + page.content_type +
         "\r\nCache-Control: no-store\r\nContent-Length: " + QByteArray::number(page.body.size()) +
         "\r\n\r\n" + page.body;
}

}  // namespace

SimWebServer::SimWebServer(SimWorld& world) : world_(world) {
  QObject::connect(&server_, &QTcpServer::newConnection, &server_, [this] { Accept(); });
}

bool SimWebServer::Listen(const QHostAddress& address) { return server_.listen(address, kWebPort); }

void SimWebServer::Accept() {
  while (QTcpSocket* socket = server_.nextPendingConnection()) {
    // The same limit as for the peek in Read, so head and body together have to fit in it.
    socket->setReadBufferSize(kMaxRequestSize);
    QObject::connect(socket, &QTcpSocket::readyRead, &server_, [this, socket] { Read(*socket); });
    QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
  }
}

void SimWebServer::Read(QTcpSocket& socket) {
  // Peeking leaves the bytes in place, so an incomplete request is parsed again from its start
  // when more arrives.
  const std::optional<WebRequest> request = ParseRequest(socket.peek(kMaxRequestSize));
  if (!request) return;
  socket.readAll();
  requests_.push_back(*request);
  if (stalled_) return;
  socket.write(Answer(*request));
  socket.disconnectFromHost();
}

QByteArray SimWebServer::MoveClock(const QString& path) {
  // The quotes make Qt match the folder as plain text instead of reading its letters as a format.
  // A time of 20:28 is passed on as 1228 minutes.
  const QTime time = QTime::fromString(path, QString("'%1'H:mm").arg(kClockFolder));
  if (!time.isValid()) return Response("400 Bad Request", Typeset({"时间应如 20:28"}, charset_));
  set_clock_(std::chrono::hours(time.hour()) + std::chrono::minutes(time.minute()));
  const CalendarTime now = ToCalendar(world_.now(), kChinaZone);
  const QString text = Format("<p>现在是 %d-%02d-%02d %d:%02d。", now.year, now.month, now.day,
                              now.hour, now.minute);
  return Response("200 OK", Typeset({"时钟快进到 " + time.toString("H:mm"), text}, charset_));
}

QByteArray SimWebServer::Answer(const WebRequest& request) {
  const QByteArray path = request.target.split('?')[0];
  if (const auto page = pages_.find(path); page != pages_.end()) {
    const QByteArray& elsewhere = page->second.moved_to;
    // Response ends the status with a line break, so the Location header can ride along behind it.
    return Response(elsewhere.isEmpty() ? "200 OK" : "303 See Other\r\nLocation: " + elsewhere,
                    page->second);
  }
  if (path.startsWith(kClockFolder)) return MoveClock(QString::fromLatin1(path));
  const std::optional<Article> article = WriteArticle(world_, QString::fromLatin1(path));
  if (article) return Response("200 OK", Typeset(*article, charset_));
  return Response("404 Not Found", Typeset({"没有这个页面"}, charset_));
}

}  // namespace vexa
