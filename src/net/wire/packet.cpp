/*
 * Joins a head and a body into one frame, and reads a kick notice out of a received body.
 */
#include "net/wire/packet.h"

namespace vexa {

Bytes BuildFrame(PacketHead head, ByteView body) {
  // Replaces whatever length the caller had set; 16 bits hold it up to 65,535 bytes.
  head.length = static_cast<uint16_t>(body.size());
  Bytes frame;
  frame.reserve(sizeof head + body.size());
  AppendRecord(frame, head);
  Append(frame, body);
  return frame;
}

std::optional<RtKickNotice> ReadKickNotice(ByteView body) {
  if (body.size() < sizeof(RtKickNotice::session_id)) return std::nullopt;
  Bytes padded = body.ToBytes();
  // Pads a short body with zeros and cuts a longer one to the notice's 148 bytes.
  padded.resize(sizeof(RtKickNotice));
  return ByteView(padded).Read<RtKickNotice>();
}

}  // namespace vexa
