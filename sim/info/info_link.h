// A client of the information server: after its login, one answer to each request, in order.
#pragma once

#include "sim/info/info_content.h"
#include "sim/info/reply.h"
#include "sim/link/sim_link.h"

namespace vexa {

class SimInfoLink : public SimLink {
 public:
  SimInfoLink(std::unique_ptr<QTcpSocket> socket, const LinkConditions& conditions,
              InfoContent& content);

 private:
  void OnFrame(const PacketHead& head, ByteView body) override;
  void LogIn(const PacketHead& head, ByteView body);
  void Answer(const PacketHead& request, const Reply& reply);

  InfoContent& content_;
};

}  // namespace vexa
