// Writes the replies to history requests into their files, and tells the main frame. All but bars
// are written one fragment at a time.
#pragma once

#include <optional>

#include "net/info/info_request.h"
#include "net/info/replies/whole_reply.h"

namespace vexa {

class HistoryRequester;
class RecordFile;

class HistoryReplies {
 public:
  // `server` is asked for what a reply leaves to be fetched.
  explicit HistoryReplies(HistoryRequester& server) : server_(server) {}

  // False for a frame of another type. One that is cut short or cannot be stored is lost.
  bool Handle(const PacketHead& head, ByteView body, const InfoRequest* request);
  // The server has nothing of what was asked for.
  void OnNoData(const InfoRequest& request);

 private:
  void OnKLine(const PacketHead& head, ByteView body, const InfoRequest* request);
  void OnTicks(const PacketHead& head, ByteView body, const InfoRequest* request);
  void OnTrend(const PacketHead& head, ByteView body, const InfoRequest* request);
  // True, once, if the file no longer holds what comes before the reply's next record.
  bool AbandonIfDeleted(const RecordFile& file, const InfoRequest* request);
  void Advance(bool written, size_t count);

  HistoryRequester& server_;
  // A file with only a part of a reply would look up to date, and keep the hole.
  ReplyCollector bars_{FrameType::kKLine};
  // The place of the arriving reply's next tick or minute. None after a loss: the rest would land
  // in wrong places.
  std::optional<size_t> next_record_;
};

}  // namespace vexa
