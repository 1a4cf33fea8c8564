// A configuration file on its way, which touches its target only when it is whole. There is one at
// a time.
#pragma once

#include "net/info/replies/whole_reply.h"
#include "net/wire/requests.h"
#include "platform/os/files/path.h"

namespace vexa {

class IncomingFile {
 public:
  static constexpr char kPartialFile[] = ".\\updt.tmp";

  enum class State { kIncomplete, kComplete, kNotOffered, kFailed };

  // Named by the request, with the broker whose it is.
  explicit IncomingFile(const CfgFileHead& request) : request_(request) {}
  IncomingFile(const IncomingFile&) = delete;
  IncomingFile& operator=(const IncomingFile&) = delete;
  ~IncomingFile();

  [[nodiscard]] bool Start();
  // For the first part of it, or the next.
  const CfgFileHead& request() const { return request_; }
  // The answer to that.
  State Add(const WholeReply& reply);
  // A damaged list would cost all that the old one tells of its markets.
  [[nodiscard]] bool CopyTo(const Path& target) const;

 private:
  State AddFragment(ByteView body);

  CfgFileHead request_;
};

}  // namespace vexa
