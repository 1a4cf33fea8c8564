// A listening port and the links that it has accepted.
#pragma once

#include <QTcpServer>

#include "sim/link/sim_link.h"

namespace vexa {

class SimPort {
 public:
  using LinkFactory =
      std::function<std::unique_ptr<SimLink>(std::unique_ptr<QTcpSocket>, const LinkConditions&)>;

  SimPort(uint16_t number, LinkFactory make_link);

  [[nodiscard]] bool Listen(const QHostAddress& address);
  QString ErrorText() const { return server_.errorString(); }
  // Closes the links too.
  void StopListening();

  LinkConditions& conditions() { return conditions_; }
  // Those that are open and logged in.
  std::vector<SimLink*> Clients() const;
  // Connections so far, probes included.
  int accepted_count() const { return accepted_count_; }

  void SendToClients(FrameType type, ByteView body) const;
  // Tells each client that its user has logged in elsewhere.
  void Kick(GbkView text) const;
  void DropLinks() const;
  // Holds for the links that are accepted meanwhile too.
  void SetStalled(bool stalled);

 private:
  std::vector<SimLink*> Links() const;
  void Accept();

  uint16_t number_;
  LinkFactory make_link_;
  LinkConditions conditions_;
  QTcpServer server_;
  // The parent of the links, each of which goes when its socket has closed.
  QObject links_;
  bool stalled_ = false;
  int accepted_count_ = 0;
};

}  // namespace vexa
