/*
 * Accepts connections on one port and makes each into a link owned by links_. The links are listed
 * from that object's children on demand, so one that has deleted itself drops out without any
 * bookkeeping. Messages go to the clients that are logged in, while stalling and dropping reach
 * the other links too.
 */
#include "sim/link/sim_port.h"

#include <QNetworkProxy>
#include <QTcpSocket>

namespace vexa {

SimPort::SimPort(uint16_t number, LinkFactory make_link)
    : number_(number), make_link_(std::move(make_link)) {
  server_.setProxy(QNetworkProxy::NoProxy);
  QObject::connect(&server_, &QTcpServer::newConnection, [this] { Accept(); });
}

bool SimPort::Listen(const QHostAddress& address) { return server_.listen(address, number_); }

void SimPort::StopListening() {
  // Closing the server only ends listening; accepted sockets stay connected until DropLinks.
  server_.close();
  DropLinks();
}

std::vector<SimLink*> SimPort::Clients() const {
  std::vector<SimLink*> clients = Links();
  std::erase_if(clients, [](SimLink* link) { return !link->IsOpen() || link->session_id() == 0; });
  return clients;
}

void SimPort::SendToClients(FrameType type, ByteView body) const {
  for (SimLink* link : Clients()) link->Send(type, body);
}

void SimPort::Kick(GbkView text) const {
  for (SimLink* link : Clients()) {
    const RtKickNotice notice{.session_id = link->session_id(), .text = text};
    link->Send(FrameType::kKick, ByteView::Of(notice));
  }
}

void SimPort::DropLinks() const {
  for (SimLink* link : Links()) link->Close();
}

void SimPort::SetStalled(bool stalled) {
  stalled_ = stalled;
  for (SimLink* link : Links()) link->SetStalled(stalled);
}

std::vector<SimLink*> SimPort::Links() const {
  std::vector<SimLink*> links;
  for (QObject* child : links_.children()) links.push_back(static_cast<SimLink*>(child));
  return links;
}

void SimPort::Accept() {
  while (std::unique_ptr<QTcpSocket> socket{server_.nextPendingConnection()}) {
    ++accepted_count_;
    // The server is the parent of a pending socket and would delete it as well, so the tie is cut
    // before the link takes ownership.
    socket->setParent(nullptr);
    SimLink* link = make_link_(std::move(socket), conditions_).release();
    link->setParent(&links_);
    link->SetStalled(stalled_);
  }
}

}  // namespace vexa
