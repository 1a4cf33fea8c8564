// The news and background server: plain HTTP, one request to a connection.
#pragma once

#include <chrono>
#include <functional>
#include <map>

#include <QTcpServer>

#include "sim/web/web_pages.h"

namespace vexa {

inline constexpr uint16_t kWebPort = 13790;

struct WebRequest {
  QByteArray method;
  // With the query.
  QByteArray target;
  QByteArray content_type;
  QByteArray body;
  QByteArray cookie;
};

class SimWebServer {
 public:
  explicit SimWebServer(SimWorld& world);

  [[nodiscard]] bool Listen(const QHostAddress& address);
  QString ErrorText() const { return server_.errorString(); }
  void StopListening() { server_.close(); }

  // Of the pages that it makes up. GBK at first.
  void SetCharset(Charset charset) { charset_ = charset; }
  // In place of whatever it would make up for that path.
  void ServePage(const QByteArray& path, WebPage page) { pages_[path] = std::move(page); }
  // A visit to /clock/20:28 asks for that time of day.
  void OnClockSet(std::function<void(std::chrono::minutes)> action) {
    set_clock_ = std::move(action);
  }
  // Meanwhile requests are taken, and never answered.
  void SetStalled(bool stalled) { stalled_ = stalled; }
  const std::vector<WebRequest>& requests() const { return requests_; }

 private:
  void Accept();
  void Read(QTcpSocket& socket);
  QByteArray Answer(const WebRequest& request);
  QByteArray MoveClock(const QString& path);

  SimWorld& world_;
  Charset charset_ = Charset::kGbk;
  std::map<QByteArray, WebPage> pages_;
  std::function<void(std::chrono::minutes)> set_clock_;
  bool stalled_ = false;
  std::vector<WebRequest> requests_;
  QTcpServer server_;
};

}  // namespace vexa
