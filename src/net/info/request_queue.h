// Requests wait here so that equal ones merge and the server is never flooded. It answers in order.
// UI thread only.
#pragma once

#include <deque>
#include <functional>
#include <optional>

#include "net/info/info_request.h"

namespace vexa {

class RequestQueue {
 public:
  static constexpr size_t kCapacity = 256;
  static constexpr size_t kMaxPending = 15;
  static constexpr uint32_t kReplyLimitMs = 20'000;

  // False when the kind is not one to queue, or the queue is full.
  bool Add(InfoRequest request);
  // Gives up those that have waited too long for their replies.
  std::vector<InfoRequest> Expire();
  // Hands on unsent requests while few enough await their replies.
  void SendSome(const std::function<void(const InfoRequest&)>& send);
  // The oldest pending request, if a reply of this type answers it.
  std::optional<InfoRequest> Match(FrameType reply);

  // Whether the same data is asked for already, or has only just come.
  bool HoldsEqual(const InfoRequest& request) const;
  void ForgetAnswers(GbkView code, int market);
  void Abandon(const InfoRequest& request);
  InfoRequest* FindPending(RequestKind kind);

 private:
  void RetireOldestPending();
  bool MergeQueuedRequest(InfoRequest& request);
  bool SentEqual(const InfoRequest& request) const;

  // Oldest first.
  std::deque<InfoRequest> answered_;
  std::deque<InfoRequest> pending_;
  std::deque<InfoRequest> unsent_;
};

// The process has one queue, which sends through NormalClient.

bool QueueInfoRequest(InfoRequest request);
void SendQueuedRequests();
// Tells whoever waits for a reply that has not come in time. To be called every second.
void ExpireQueuedRequests();
// After the last fragment of every reply. Returns the request that it answers, if any.
std::optional<InfoRequest> MatchQueuedReply(const PacketHead& head);
// Any thread may ask for this.
void ResetRequestQueue();

// For an instrument whose files were deleted: what has only just come is needed again.
// An empty code stands for all of the market.
void ForgetAnswersAbout(GbkView code, int market);

// For a file of bars that was deleted: what is on its way went by the file's ends, and would leave
// a gap.
void AbandonKLineRequests(GbkView code, int market, uint32_t file_type);

bool IsKLineRequestQueued(GbkView code, int market, uint32_t file_type);
bool IsTrendRequestQueued(GbkView code, int market);
bool IsTickHistoryRequestQueued(GbkView code, int market);
bool IsTickRequestQueued(GbkView code, int market, uint32_t start_count);
bool IsWeightsRequestQueued(GbkView code, int market);
// The request that the reply now arriving answers; null if there is none.
InfoRequest* FindPendingRequest(RequestKind kind);
const InfoRequest* FindPendingSortRequest();

}  // namespace vexa
