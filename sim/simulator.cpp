#include "sim/simulator.h"

#include <QTcpSocket>

#include "net/wire/replies.h"
#include "sim/info/info_link.h"
#include "sim/info/served_files.h"

namespace vexa {

Simulator::Simulator(const SimOptions& options)
    : world_(options.seed, options.start, options.instrument_count),
      content_{.world = world_, .started = options.start, .files = StandardFiles(world_)},
      info_port_(kInfoPort,
                 [this](auto socket, const LinkConditions& conditions) {
                   return std::make_unique<SimInfoLink>(std::move(socket), conditions, content_);
                 }),
      realtime_(world_),
      walk_(world_, realtime_, options.seed) {}

bool Simulator::Listen(const QHostAddress& address) {
  for (SimPort* port : {&info_port_, &realtime_.port()}) {
    if (port->Listen(address)) continue;
    error_text_ = port->ErrorText();
    StopListening();
    return false;
  }
  if (web_.Listen(address)) return true;
  error_text_ = web_.ErrorText();
  StopListening();
  return false;
}

void Simulator::StopListening() {
  info_port_.StopListening();
  realtime_.port().StopListening();
  web_.StopListening();
}

void Simulator::SetCompression(Compression method) {
  info_port_.conditions().compression = std::min(method, Compression::kLzw);
  realtime_.port().conditions().compression = method;
}

void Simulator::SendServerText(GbkView text) {
  const Reply reply = ServerText(ServerTextHead::kFirstShownCode, text);
  info_port_.SendToClients(FrameType::kServerText, reply.head);
}

void Simulator::SendPopup(GbkView page) {
  content_.popup_pages.emplace_back(page);
  realtime_.SendItem(RtItemType::kNewMessage);
}

}  // namespace vexa
