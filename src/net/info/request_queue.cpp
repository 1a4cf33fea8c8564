#include "net/info/request_queue.h"

#include <algorithm>
#include <ranges>

#include "marketdata/history/history_events.h"
#include "marketdata/market/lookups.h"
#include "net/info/info_client.h"
#include "net/info/info_events.h"
#include "platform/os/clock.h"

namespace vexa {
namespace {

// What makes two requests of one kind ask for the same data.
enum class SameWhen { kNever, kStock, kStockAndParamA, kStockAndParamB };

constexpr uint32_t kJustNowMs = 1000;
constexpr uint32_t kForeverMs = UINT32_MAX;

struct QueueRule {
  RequestKind kind;
  FrameType reply;
  SameWhen same = SameWhen::kNever;
  // A caller's new request takes the place of its unsent one.
  bool replaces = false;
  // How long an answer makes an equal request needless.
  uint32_t fresh_ms = 0;
};

constexpr QueueRule kRules[] = {
    {RequestKind::kKLine, FrameType::kKLine, SameWhen::kStockAndParamA, true},
    {RequestKind::kTicks, FrameType::kTicks, SameWhen::kStockAndParamB, true, kJustNowMs},
    {RequestKind::kTrend, FrameType::kTrend, SameWhen::kStock, true, kJustNowMs},
    {RequestKind::kTickHistory, FrameType::kTickHistory, SameWhen::kStock, true},
    {RequestKind::kWeights, FrameType::kWeights, SameWhen::kStock, true, kForeverMs},
    {RequestKind::kDayTrend, FrameType::kDayTrend, SameWhen::kStockAndParamB, true},
    {RequestKind::kSort, FrameType::kSort, SameWhen::kNever, true},
    {RequestKind::kMarketList, FrameType::kMarketList},
    {RequestKind::kNameTable, FrameType::kNameTable},
    {RequestKind::kMessages, FrameType::kMessages},
    {RequestKind::kChangePassword, FrameType::kPasswordChanged},
    {RequestKind::kResetPassword, FrameType::kPasswordReset},
    {RequestKind::kExtendedNames, FrameType::kExtendedNames},
    {RequestKind::kBondInfo, FrameType::kBondInfo},
    {RequestKind::kBondValues, FrameType::kBondValues},
};

const QueueRule* RuleOf(RequestKind kind) {
  const auto* rule = std::ranges::find(kRules, kind, &QueueRule::kind);
  return rule == std::end(kRules) ? nullptr : rule;
}

bool AskTheSame(const InfoRequest& queued, const InfoRequest& request) {
  if (queued.abandoned || queued.kind != request.kind || queued.market != request.market ||
      queued.code.view() != request.code.view()) {
    return false;
  }
  const SameWhen same = RuleOf(queued.kind)->same;
  if (same == SameWhen::kStockAndParamA) return queued.param_a == request.param_a;
  if (same == SameWhen::kStockAndParamB) return queued.param_b == request.param_b;
  return same == SameWhen::kStock;
}

uint32_t AgeMs(const InfoRequest& request) { return TickCount() - request.sent_at; }

RequestQueue& TheQueue() {
  static RequestQueue queue;
  return queue;
}

InfoRequest About(GbkView code, int market, InfoRequest request) {
  request.code = code;
  request.market = static_cast<uint16_t>(market);
  return request;
}

bool IsQueued(InfoRequest request, GbkView code, int market) {
  return TheQueue().HoldsEqual(About(code, market, std::move(request)));
}

std::optional<AgentPeriod> SeriesOf(const InfoRequest& request) {
  switch (request.kind) {
    case RequestKind::kKLine:
      return MapCycleToAgentKind(
          CycleOf(KLineFileType{static_cast<uint8_t>(request.param_a)}).cycle);
    case RequestKind::kTicks:
      return AgentPeriod{AgentKind::kTicks};
    case RequestKind::kTickHistory:
      return AgentPeriod{AgentKind::kRecentTicks};
    case RequestKind::kTrend:
      return AgentPeriod{AgentKind::kTrend};
    default:
      return std::nullopt;
  }
}

// A chart asks for one thing after the other, and would otherwise wait for ever.
void ReportNoData(const InfoRequest& request, bool answered) {
  if (request.abandoned) return;
  const IDS* name = FindStockByCode(request.code, request.market);
  if (!name) return;
  const STKPTR stock = STKPTR::FromNameRecord(name);
  if (request.kind == RequestKind::kDayTrend) {
    const DayTrendArrived news{stock, PackedDateTime(request.param_b)};
    answered ? Send(FrameHandle(), news) : Post(FrameHandle(), news);
  } else if (const auto series = SeriesOf(request)) {
    const bool complete = answered && ReachesBackToTheStart(request);
    Post(FrameHandle(), HistoryArrived{stock, *series, history_code::kReloaded, complete});
  }
}

}  // namespace

bool RequestQueue::Add(InfoRequest request) {
  if (!RuleOf(request.kind)) return false;
  if (pending_.size() + unsent_.size() == kCapacity) return false;
  if (MergeQueuedRequest(request)) return true;
  unsent_.push_back(std::move(request));
  if (answered_.size() + pending_.size() + unsent_.size() > kCapacity) answered_.pop_front();
  return true;
}

std::vector<InfoRequest> RequestQueue::Expire() {
  std::vector<InfoRequest> expired;
  while (!pending_.empty() && AgeMs(pending_.front()) >= kReplyLimitMs) {
    expired.push_back(std::move(pending_.front()));
    pending_.pop_front();
  }
  return expired;
}

void RequestQueue::RetireOldestPending() {
  answered_.push_back(std::move(pending_.front()));
  pending_.pop_front();
}

// True when the request needs no entry of its own.
bool RequestQueue::MergeQueuedRequest(InfoRequest& request) {
  for (InfoRequest& queued : std::views::reverse(unsent_)) {
    if (AskTheSame(queued, request)) return true;
    if (queued.kind == request.kind && queued.window == request.window &&
        RuleOf(request.kind)->replaces) {
      queued = std::move(request);
      return true;
    }
  }
  return SentEqual(request);
}

bool RequestQueue::SentEqual(const InfoRequest& request) const {
  const auto same = [&](const InfoRequest& queued) { return AskTheSame(queued, request); };
  const auto same_and_fresh = [&](const InfoRequest& done) {
    return same(done) && AgeMs(done) < RuleOf(done.kind)->fresh_ms;
  };
  return std::ranges::any_of(pending_, same) || std::ranges::any_of(answered_, same_and_fresh);
}

bool RequestQueue::HoldsEqual(const InfoRequest& request) const {
  const auto same = [&](const InfoRequest& queued) { return AskTheSame(queued, request); };
  return std::ranges::any_of(unsent_, same) || SentEqual(request);
}

void RequestQueue::SendSome(const std::function<void(const InfoRequest&)>& send) {
  while (pending_.size() < kMaxPending && !unsent_.empty()) {
    pending_.push_back(std::move(unsent_.front()));
    unsent_.pop_front();
    pending_.back().sent_at = TickCount();
    send(pending_.back());
  }
}

std::optional<InfoRequest> RequestQueue::Match(FrameType reply) {
  if (pending_.empty()) return std::nullopt;
  if (reply != FrameType::kServerText && reply != RuleOf(pending_.front().kind)->reply) return {};
  pending_.front().sent_at = TickCount();
  RetireOldestPending();
  return answered_.back();
}

void RequestQueue::ForgetAnswers(GbkView code, int market) {
  std::erase_if(answered_, [&](const InfoRequest& done) {
    return done.market == market && (code.empty() || done.code.view() == code);
  });
}

void RequestQueue::Abandon(const InfoRequest& request) {
  const auto same = [&](const InfoRequest& queued) { return AskTheSame(queued, request); };
  std::erase_if(unsent_, same);
  for (InfoRequest& sent : pending_) sent.abandoned = sent.abandoned || same(sent);
}

InfoRequest* RequestQueue::FindPending(RequestKind kind) {
  const auto found = std::ranges::find(pending_, kind, &InfoRequest::kind);
  return found == pending_.end() ? nullptr : &*found;
}

bool QueueInfoRequest(InfoRequest request) {
  ExpireQueuedRequests();
  const bool taken = TheQueue().Add(std::move(request));
  SendQueuedRequests();
  return taken;
}

void SendQueuedRequests() {
  TNormalClnt* client = NormalClient.get();
  if (client && !client->IsArmed()) return;  // A login thread has it; arming sends what waits.
  TheQueue().SendSome([client](const InfoRequest& request) {
    if (client && !client->SendRequest(request)) client->OnClose();
  });
}

void ExpireQueuedRequests() {
  const std::vector<InfoRequest> expired = TheQueue().Expire();
  for (const InfoRequest& request : expired) ReportNoData(request, false);
  if (!expired.empty()) SendQueuedRequests();
}

std::optional<InfoRequest> MatchQueuedReply(const PacketHead& head) {
  auto answered = TheQueue().Match(head.type);
  if (answered && head.type == FrameType::kServerText) ReportNoData(*answered, true);
  SendQueuedRequests();
  return answered;
}

void ResetRequestQueue() {
  if (!IsUiThread()) return PostTask(ResetRequestQueue);
  TheQueue() = {};
}

void ForgetAnswersAbout(GbkView code, int market) { TheQueue().ForgetAnswers(code, market); }

void AbandonKLineRequests(GbkView code, int market, uint32_t file_type) {
  TheQueue().Abandon(About(code, market, {.kind = RequestKind::kKLine, .param_a = file_type}));
}

bool IsKLineRequestQueued(GbkView code, int market, uint32_t file_type) {
  return IsQueued({.kind = RequestKind::kKLine, .param_a = file_type}, code, market);
}

bool IsTrendRequestQueued(GbkView code, int market) {
  return IsQueued({.kind = RequestKind::kTrend}, code, market);
}

bool IsTickHistoryRequestQueued(GbkView code, int market) {
  return IsQueued({.kind = RequestKind::kTickHistory}, code, market);
}

bool IsTickRequestQueued(GbkView code, int market, uint32_t start_count) {
  return IsQueued({.kind = RequestKind::kTicks, .param_b = start_count}, code, market);
}

bool IsWeightsRequestQueued(GbkView code, int market) {
  return IsQueued({.kind = RequestKind::kWeights}, code, market);
}

InfoRequest* FindPendingRequest(RequestKind kind) { return TheQueue().FindPending(kind); }

const InfoRequest* FindPendingSortRequest() { return FindPendingRequest(RequestKind::kSort); }

}  // namespace vexa
