// Requests wait here so that equal ones merge and the server is never flooded. It answers in order.
// UI thread only.
#pragma once

#include <deque>
#include <functional>
#include <optional>

#include "net/info/info_request.h"

namespace vexa {

struct SentRequest {
  uint32_t AgeMs() const;

  InfoRequest request;
  // The tick count when it was sent, and then when it was answered.
  uint32_t at = 0;
  // Its reply is of no use any more, so it does not stand in the way of asking anew.
  bool abandoned = false;
};

class RequestQueue {
 public:
  static constexpr size_t kCapacity = 256;
  static constexpr size_t kMaxPending = 15;
  static constexpr uint32_t kReplyLimitMs = 20'000;

  // False when the kind is not one to queue, or the queue is full.
  bool Add(InfoRequest request);
  // Gives up those that have waited too long for their replies. Returns those still of use.
  std::vector<InfoRequest> Expire();
  // Hands on unsent requests while few enough await their replies.
  void SendSome(const std::function<void(const InfoRequest&)>& send);
  // The oldest pending request, if a reply of this type answers it and is of use.
  std::optional<InfoRequest> Match(FrameType reply);

  // Whether the same data is asked for already, or has only just come.
  bool HoldsEqual(const InfoRequest& request) const;
  void ForgetAnswers(GbkView code, uint16_t market_code);
  void Abandon(const InfoRequest& request);
  // Null when none awaits such a reply. Lasts until the request is answered or given up.
  const SentRequest* FindPending(FrameType reply) const;

 private:
  bool MergeQueuedRequest(InfoRequest& request);
  bool SentEqual(const InfoRequest& request) const;

  // Oldest first.
  std::deque<SentRequest> answered_;
  std::deque<SentRequest> pending_;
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
// See RequestQueue.
const SentRequest* FindPendingRequest(FrameType reply);
void AbandonRequest(const InfoRequest& request);

}  // namespace vexa
