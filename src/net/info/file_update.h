// Fetches the files that a server may replace once more, while the armed link serves the user.
#pragma once

#include <deque>
#include <optional>

#include "net/info/incoming_file.h"
#include "net/info/info_request.h"

namespace vexa {

// ServedFileChanged tells of each whose content is another now.
class FileUpdate {
 public:
  // From the first one, even while it is under way.
  void Start();
  // `request` is the one that the fragment answers.
  void OnReply(const PacketHead& head, ByteView body, const InfoRequest* request);
  void OnNoData(const InfoRequest& request);

 private:
  void FetchNext();
  bool Awaits(const InfoRequest& request) const;
  void Keep();

  // Still to be asked for.
  std::deque<CfgFileHead> wanted_;
  std::optional<IncomingFile> file_;
  ReplyCollector replies_{FrameType::kCfgFile};
};

}  // namespace vexa
