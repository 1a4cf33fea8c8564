// Writes the replies to history requests into their files, one fragment at a time, and tells the
// main frame.
#pragma once

#include "net/wire/packet.h"

namespace vexa {

class HistoryRequester;

class HistoryReplies {
 public:
  // `server` is asked for what a reply leaves to be fetched.
  explicit HistoryReplies(HistoryRequester& server) : server_(server) {}

  // False for a frame of another type. One that is cut short or cannot be stored is lost.
  bool Handle(const PacketHead& head, ByteView body);

 private:
  void OnKLine(const PacketHead& head, ByteView body);
  void OnTicks(const PacketHead& head, ByteView body);
  void OnTrend(const PacketHead& head, ByteView body);

  HistoryRequester& server_;
  // Of the reply that is arriving.
  size_t new_bars_ = 0;
};

}  // namespace vexa
