// Writes the replies to history requests into their files, one fragment at a time, and tells the
// main frame.
#pragma once

#include <optional>

#include "net/info/info_request.h"

namespace vexa {

class HistoryRequester;
class RecordFile;

class HistoryReplies {
 public:
  // `server` is asked for what a reply leaves to be fetched.
  explicit HistoryReplies(HistoryRequester& server) : server_(server) {}

  // False for a frame of another type. One that is cut short or cannot be stored is lost.
  bool Handle(const PacketHead& head, ByteView body, const InfoRequest* request);

 private:
  void OnKLine(const PacketHead& head, ByteView body, const InfoRequest* request);
  void OnTicks(const PacketHead& head, ByteView body, const InfoRequest* request);
  void OnTrend(const PacketHead& head, ByteView body, const InfoRequest* request);
  // True, once, if the file no longer holds what comes before the reply's next record.
  bool AbandonIfDeleted(const RecordFile& file, const InfoRequest* request);
  void Advance(bool written, size_t count);

  HistoryRequester& server_;
  // Of the reply that is arriving.
  size_t new_bars_ = 0;
  // The place of its next tick or minute. None after a loss: the rest would land in wrong places.
  std::optional<size_t> next_record_;
};

}  // namespace vexa
