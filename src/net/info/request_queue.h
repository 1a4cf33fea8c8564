// Requests wait here so that equal ones merge and the server is never flooded. It answers in order.
// UI thread only.
#pragma once

#include <deque>
#include <functional>
#include <optional>

#include "net/info/info_request.h"

namespace vexa {

// Whether requests of this type are queued, and replies of it come only to them.
bool IsQueuedKind(FrameType type);

struct SentRequest {
  static constexpr int kNoFragment = -1;
  // On a slow line, one that was given up may still be answered.
  enum class State { kPending, kGivenUp, kAnswered };

  bool IsPending() const { return state == State::kPending; }
  uint32_t AgeMs() const;

  InfoRequest request;
  // The tick count when it was sent, and then when it was answered.
  uint32_t at = 0;
  State state = State::kPending;
  // Its reply is of no use any more, so it does not stand in the way of asking anew.
  bool abandoned = false;
  // Of its reply: each counts once and in order, so that none goes on for ever.
  int next_fragment = 0;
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
  // The request that a reply's fragment answers. Null unless it is the next of one that was asked
  // for and is of use.
  const InfoRequest* Accept(const PacketHead& head, ByteView body);
  // Ends the request that a reply's last fragment answers, and returns it if the reply was of use.
  // A kServerText, unless it holds a text for the user, says that there is no data. It is of use
  // only to a request that has not been given up.
  std::optional<InfoRequest> Match(const PacketHead& head, ByteView body);

  // Whether the same data is asked for already, or has only just come.
  bool HoldsEqual(const InfoRequest& request) const;
  // Whether its answer is still to come.
  bool AwaitsEqual(const InfoRequest& request) const;
  void ForgetAnswers(GbkView code, uint16_t market_code);
  void Abandon(const InfoRequest& request);
  // Null when none awaits such a reply. Lasts until the request is answered or given up.
  const SentRequest* FindPending(FrameType reply) const;

 private:
  bool MergeQueuedRequest(InfoRequest& request);
  bool SentEqual(const InfoRequest& request) const;
  size_t PendingCount() const;
  // The oldest of those sent since the last answered one: the server answers in order.
  std::deque<SentRequest>::iterator FindNextToAnswer();
  SentRequest* Find(const PacketHead& head, ByteView body, int next_fragment);
  void StopWaitingFor(const InfoRequest& request);

  // Oldest first.
  std::deque<SentRequest> sent_;
  std::deque<InfoRequest> unsent_;
};

// The process has one queue, which sends through NormalClient.

bool QueueInfoRequest(InfoRequest request);
void SendQueuedRequests();
// Tells whoever waits for a reply that has not come in time. To be called every second.
void ExpireQueuedRequests();
// For every fragment. See RequestQueue::Accept.
const InfoRequest* AcceptReply(const PacketHead& head, ByteView body);
// After the last fragment of every reply. Returns the request that it answers, if any.
std::optional<InfoRequest> MatchQueuedReply(const PacketHead& head, ByteView body);
// Any thread may ask for this.
void ResetRequestQueue();

// For an instrument whose files were deleted: what has only just come is needed again.
// An empty code stands for all of the market.
void ForgetAnswersAbout(GbkView code, int market);

// For a file of bars that was deleted: what is on its way went by the file's ends, and would leave
// a gap.
void AbandonKLineRequests(GbkView code, int market, uint32_t file_type);

// Older bars wait for newer ones and are asked for again, but hold none back.
bool IsKLineRequestQueued(GbkView code, int market, uint32_t file_type, BarsWanted wanted);
bool IsTrendRequestQueued(GbkView code, int market);
bool IsTrendAwaited(GbkView code, int market);
bool IsTickHistoryRequestQueued(GbkView code, int market);
bool IsTickRequestQueued(GbkView code, int market, uint32_t start_count);
bool IsWeightsRequestQueued(GbkView code, int market);
// See RequestQueue.
const SentRequest* FindPendingRequest(FrameType reply);
void AbandonRequest(const InfoRequest& request);

}  // namespace vexa
