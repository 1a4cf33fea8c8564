// The broker's connections, and what a test can do to all of them.
#pragma once

#include "sim/broker/account.h"

namespace vexa {

class BrokerConnection;

class BrokerLinks {
 public:
  // What has been sent still arrives, unless it was held back.
  void Drop();
  // While it is not, links are dropped as they come.
  void SetReachable(bool reachable);
  // Holds back all that is sent, heartbeats and later links' bytes too, or lets it go after all.
  void SetStalled(bool stalled);
  // Ends a BrokerMishap::kAnswerLate or kReportLate.
  void ReleaseAnswers();
  // Drops the link that sends the byte after so many more, be it in the middle of a frame. Once.
  void CutAfter(size_t bytes) { bytes_to_cut_ = bytes; }
  // Ends all of these.
  void Mend();

  bool reachable() const { return reachable_; }
  bool stalled() const { return stalled_; }
  // Connections so far.
  int accepted_count() const { return accepted_count_; }
  // Those that are open and logged in.
  size_t ClientCount() const;
  // After a clock has been set on, this takes a moment. Until then, the links seem dead.
  bool HeartbeatsAreSent() const;

  void Deliver(const BrokerAccount& account, const gateway::Push& push);
  // Whatever of its requests is still to be read is never served.
  void End(const BrokerAccount& account, int32_t session_id);

 private:
  friend class BrokerConnection;

  std::vector<BrokerConnection*> connections_;
  int accepted_count_ = 0;
  bool reachable_ = true;
  bool stalled_ = false;
  std::optional<size_t> bytes_to_cut_;
};

}  // namespace vexa
