/*
 * Holds requests back until the link can take them, folds needless ones into those already queued,
 * and pairs replies with the requests they answer. A request enters through QueueInfoRequest,
 * moves from unsent_ to sent_ in SendSome, and stays there after its answer or timeout as a record
 * of order and freshness. A reply goes through AcceptReply for each fragment and then through
 * MatchQueuedReply, in that order, since Match pairs data with an entry whose last fragment Accept
 * has seen. The overload sets at the top settle, by request type, what counts as equal and who is
 * told when no data comes.
 */
#include "net/info/request_queue.h"

#include <algorithm>
#include <ranges>

#include "marketdata/history/history_events.h"
#include "marketdata/market/lookups.h"
#include "net/info/info_client.h"
#include "net/info/info_events.h"
#include "net/info/replies/reply_subject.h"
#include "net/wire/replies.h"
#include "platform/os/clock.h"

namespace vexa {
namespace {

using State = SentRequest::State;

constexpr uint32_t kJustNowMs = 1000;
constexpr uint32_t kForeverMs = UINT32_MAX;

struct QueueRule {
  FrameType type;
  // How long an answer makes an equal request needless.
  uint32_t fresh_ms = 0;
};

// The table is also the list of kinds that are queued at all. Where fresh_ms stays 0 an answer is
// never fresh, as no unsigned age is below 0.
constexpr QueueRule kRules[] = {
    {FrameType::kKLine},       {FrameType::kTicks, kJustNowMs},   {FrameType::kTrend, kJustNowMs},
    {FrameType::kTickHistory}, {FrameType::kWeights, kForeverMs}, {FrameType::kDayTrend},
    {FrameType::kSort},        {FrameType::kMarketList},          {FrameType::kNameTable},
    {FrameType::kMessages},    {FrameType::kExtendedNames},       {FrameType::kCfgFile},
    {FrameType::kBondInfo},    {FrameType::kBondValues}};

const QueueRule* RuleOf(FrameType type) {
  const auto* rule = std::ranges::find(kRules, type, &QueueRule::type);
  return rule == std::end(kRules) ? nullptr : rule;
}

// Which part of an instrument's series is wanted, where there are several.
uint32_t PartOf(const KLineRequest& request) {
  // Bit 8 keeps the two directions apart: file type 5 gives 5 while `to` is unset and 261 once it
  // is set.
  constexpr uint32_t kOlderBars = 1 << 8;
  return request.file_type | (request.to == PackedMsDateTime() ? 0 : kOlderBars);
}
// Requests that start from different counts want different data, so one with 150 ticks held does
// not merge with one that has 200.
uint32_t PartOf(const TicksRequest& request) { return request.ticks_held; }
uint32_t PartOf(const DayTrendRequest& request) { return request.day; }
uint32_t PartOf(const auto&) { return 0; }

// The asker is not compared, so two callers that want the same series share one request and one
// reply.
template <typename Layout>
bool WantTheSame(const HistoryRequest<Layout>& a, const HistoryRequest<Layout>& b) {
  return a.body.market_code == b.body.market_code && a.body.code.view() == b.body.code.view() &&
         PartOf(a.body) == PartOf(b.body);
}
bool WantTheSame(const MarketListRequest&, const MarketListRequest&) { return true; }
// Kinds without an overload above are never equal, so HoldsEqual and Abandon find none of them.
bool WantTheSame(const auto&, const auto&) { return false; }

// A caller's new request takes the place of its unsent one.
template <typename Layout>
bool Replaces(const HistoryRequest<Layout>& request, const HistoryRequest<Layout>& unsent) {
  return request.asker == unsent.asker;
}
bool Replaces(const RankingRequest& request, const RankingRequest& unsent) {
  return request.target == unsent.target;
}
bool Replaces(const auto&, const auto&) { return false; }

// A view asks again while the last ranking is under way.
bool Repeats(const RankingRequest& request, const RankingRequest& sent) {
  return request.target == sent.target && request.body == sent.body;
}
bool Repeats(const auto&, const auto&) { return false; }

// Whether both are of one kind and pass its test.
bool Compare(const InfoRequest& a, const InfoRequest& b, auto test) {
  // The index test in the return statement runs first, so std::get does not throw over a request
  // of another kind.
  const auto compare = [&]<typename Request>(const Request& request) {
    return test(request, std::get<Request>(b));
  };
  return a.index() == b.index() && std::visit(compare, a);
}

bool AskTheSame(const InfoRequest& a, const InfoRequest& b) {
  return Compare(a, b, [](const auto& x, const auto& y) { return WantTheSame(x, y); });
}

RequestQueue& TheQueue() {
  static RequestQueue queue;
  return queue;
}

// The asker keeps its default, which makes no difference, as WantTheSame ignores it.
template <typename Layout>
InfoRequest About(GbkView code, int market, Layout body) {
  body.market_code = GetMarketCode(static_cast<uint8_t>(market));
  body.code = code;
  return HistoryRequest<Layout>{body};
}

// One that counts as the same as any for those bars.
KLineRequest SampleRequest(uint32_t file_type, BarsWanted wanted) {
  KLineRequest request{.file_type = static_cast<uint8_t>(file_type)};
  // PartOf looks at whether `to` is set and not at its value, so any date will do.
  if (wanted == BarsWanted::kOlder) request.to = PackedMsDateTime::FromInt({1, 1, 1});
  return request;
}

template <typename Layout>
bool IsQueued(Layout body, GbkView code, int market) {
  return TheQueue().HoldsEqual(About(code, market, body));
}

// A chart asks for one thing after the other, and would otherwise wait for ever.
void Announce(STKPTR stock, AgentPeriod series, bool complete = false) {
  if (!stock.IsValid()) return;
  Post(FrameHandle(), HistoryArrived{stock, series, history_code::kReloaded, complete});
}

STKPTR StockOf(const auto& request) {
  return STKPTR::FromNameRecord(
      FindStockByCode(request.body.code, FindMarketIndexByCode(request.body.market_code)));
}

void ReportNoData(const HistoryRequest<KLineRequest>& request, bool answered) {
  const BarCycle cycle = CycleOf(KLineFileType{request.body.file_type});
  // A timeout says nothing about how far back the server's data goes, so it must not mark the
  // series as complete.
  Announce(StockOf(request), MapCycleToAgentKind(cycle.cycle),
           answered && ReachesBackToTheStart(request.body));
}
void ReportNoData(const HistoryRequest<TicksRequest>& request, bool) {
  Announce(StockOf(request), {AgentKind::kTicks});
}
void ReportNoData(const HistoryRequest<TickHistoryRequest>& request, bool) {
  Announce(StockOf(request), {AgentKind::kRecentTicks});
}
void ReportNoData(const HistoryRequest<TrendRequest>& request, bool) {
  Announce(StockOf(request), {AgentKind::kTrend});
}
void ReportNoData(const HistoryRequest<DayTrendRequest>& request, bool answered) {
  const DayTrendArrived news{StockOf(request), PackedDateTime(request.body.day)};
  if (!news.stock.IsValid()) return;
  answered ? Send(FrameHandle(), news) : Post(FrameHandle(), news);
}
// The step of a market's update that has not been answered: the update begins anew after a while.
template <typename Head>
  requires requires(Head head) { head.market_code; }
void ReportNoData(const Head& request, bool answered) {
  TMarketData* market = answered ? nullptr : FindMarketByCode(request.market_code);
  if (market) market->SetNeedNameDownload(true);
}
void ReportNoData(const MarketListRequest&, bool answered) {
  if (!answered) Post(FrameHandle(), MarketListUnanswered{});
}
// The files that come after it wait for it.
void ReportNoData(const CfgFileHead& request, bool answered) {
  // This runs inside the loop of ExpireQueuedRequests and enters that function again. It works
  // because Expire has already marked the request as given up, and the loop walks a vector of its
  // own.
  if (!answered) QueueInfoRequest(request);
}
void ReportNoData(const auto&, bool) {}

void TellOfNoData(const InfoRequest& request, bool answered) {
  std::visit([=](const auto& asked) { ReportNoData(asked, answered); }, request);
}

// A text for the user answers nothing: it may come at any time.
bool SaysNoData(const PacketHead& head, ByteView body) {
  if (head.type != FrameType::kServerText) return false;
  const auto text = body.Read<ServerTextHead>();
  // A body too short for its head counts as no data as well.
  return !text || text->code < ServerTextHead::kFirstShownCode;
}

}  // namespace

bool IsQueuedKind(FrameType type) { return RuleOf(type) != nullptr; }

uint32_t SentRequest::AgeMs() const { return TickCount() - at; }

bool RequestQueue::Add(InfoRequest request) {
  if (!IsQueuedKind(TypeOf(request))) return false;
  // Finished requests do not count here, since their entries can be dropped below.
  if (PendingCount() + unsent_.size() == kCapacity) return false;
  if (MergeQueuedRequest(request)) return true;
  unsent_.push_back(std::move(request));
  if (sent_.size() + unsent_.size() > kCapacity) {
    // There is always one to erase: pending and unsent requests together are at most kCapacity, so
    // a larger total means that sent_ holds a finished entry. The oldest goes, and its freshness
    // with it.
    sent_.erase(std::ranges::find_if_not(sent_, &SentRequest::IsPending));
  }
  return true;
}

// A request is given up once its age reaches 20,000 ms. Its entry stays for a late reply but no
// longer counts towards kMaxPending, so another can go out. An abandoned one ends in silence.
std::vector<InfoRequest> RequestQueue::Expire() {
  std::vector<InfoRequest> expired;
  for (SentRequest& sent : sent_) {
    if (!sent.IsPending() || sent.AgeMs() < kReplyLimitMs) continue;
    sent.state = State::kGivenUp;
    if (!sent.abandoned) expired.push_back(sent.request);
  }
  return expired;
}

// True when the request needs no entry of its own.
bool RequestQueue::MergeQueuedRequest(InfoRequest& request) {
  const auto replaces = [](const auto& x, const auto& y) { return Replaces(x, y); };
  for (InfoRequest& queued : std::views::reverse(unsent_)) {
    if (AskTheSame(queued, request)) return true;
    if (Compare(request, queued, replaces)) {
      // The new request inherits the old one's place in the line instead of going to the back.
      queued = std::move(request);
      return true;
    }
  }
  return SentEqual(request);
}

// RuleOf is used without a null check, so the request must be of a queued kind; Add tests that
// before it merges. Since Match resets `at`, freshness runs from the answer and not from the
// sending: an equal ticks request is needless for the next 1000 ms.
bool RequestQueue::SentEqual(const InfoRequest& request) const {
  const auto is_fresh = [&](const SentRequest& sent) {
    return sent.state == State::kAnswered && sent.AgeMs() < RuleOf(TypeOf(request))->fresh_ms;
  };
  return std::ranges::any_of(sent_, [&](const SentRequest& sent) {
    return !sent.abandoned && (sent.IsPending() || is_fresh(sent)) &&
           AskTheSame(sent.request, request);
  });
}

bool RequestQueue::HoldsEqual(const InfoRequest& request) const {
  const auto same = [&](const InfoRequest& queued) { return AskTheSame(queued, request); };
  return std::ranges::any_of(unsent_, same) || SentEqual(request);
}

// Unlike HoldsEqual, this leaves fresh answers out: 400 ms after a trend has come, HoldsEqual is
// still true and this is false.
bool RequestQueue::AwaitsEqual(const InfoRequest& request) const {
  const auto same = [&](const InfoRequest& queued) { return AskTheSame(queued, request); };
  return std::ranges::any_of(unsent_, same) || std::ranges::any_of(sent_, [&](const auto& sent) {
           return !sent.abandoned && sent.IsPending() && same(sent.request);
         });
}

void RequestQueue::SendSome(const std::function<void(const InfoRequest&)>& send) {
  while (PendingCount() < kMaxPending && !unsent_.empty()) {
    // The entry is made before the send and remains if that fails, so Expire reports it like any
    // reply that did not come.
    sent_.push_back({std::move(unsent_.front()), TickCount()});
    unsent_.pop_front();
    InfoRequest& newest = sent_.back().request;
    send(newest);
    // The next answer serves the latest question, as there may not be another.
    const auto repeats = [](const auto& x, const auto& y) { return Repeats(x, y); };
    // The swaps shift equal rankings back by one place. If R2 and R1 are waiting and R3 is sent,
    // the order becomes R3, R2, R1, so the first answer goes to R3. An entry that has had a
    // fragment keeps its request, as its reply is already under way.
    for (SentRequest& sent : std::ranges::subrange(FindNextToAnswer(), sent_.end())) {
      const bool is_next = sent.next_fragment == 0 && Compare(newest, sent.request, repeats);
      if (is_next) std::swap(newest, sent.request);
    }
  }
}

// Abandoned requests count too while they are pending, because their replies are still to come.
size_t RequestQueue::PendingCount() const {
  return std::ranges::count_if(sent_, &SentRequest::IsPending);
}

std::deque<SentRequest>::iterator RequestQueue::FindNextToAnswer() {
  const auto is_answered = [](const SentRequest& sent) { return sent.state == State::kAnswered; };
  // The base of a reverse iterator is the element after the one found. States of answered, given
  // up, answered, pending yield the fourth entry; with none answered it is the first.
  return std::find_if(sent_.rbegin(), sent_.rend(), is_answered).base();
}

SentRequest* RequestQueue::Find(const PacketHead& head, ByteView body, int next_fragment) {
  SentRequest* next = nullptr;
  // Entries since the last answer are tried first, then the older ones that were passed over. A
  // reply that names its request beats this order; otherwise the first entry that fits is taken.
  // Given-up entries take part, so that a late reply can find its own request.
  const auto expected = FindNextToAnswer();
  for (const auto& [first, last] :
       {std::pair(expected, sent_.end()), std::pair(sent_.begin(), expected)}) {
    for (SentRequest& sent : std::ranges::subrange(first, last)) {
      if (sent.state == State::kAnswered || sent.next_fragment != next_fragment) continue;
      if (!Answers(head.type, body, sent.request)) continue;
      if (NamesRequest(body, sent.request)) return &sent;
      if (!next) next = &sent;
    }
  }
  return next;
}

const InfoRequest* RequestQueue::Accept(const PacketHead& head, ByteView body) {
  SentRequest* sent = Find(head, body, head.fragment_index);
  if (!sent) return nullptr;
  // For a reply of three fragments the value goes 0, 1, 2, kNoFragment, so a repeated or skipped
  // fragment does not fit this entry. An abandoned request moves on as well, since Match must
  // still find it.
  sent->next_fragment = head.IsLastFragment() ? SentRequest::kNoFragment : head.fragment_index + 1;
  return sent->abandoned ? nullptr : &sent->request;
}

std::optional<InfoRequest> RequestQueue::Match(const PacketHead& head, ByteView body) {
  const bool no_data = SaysNoData(head, body);
  const auto next = FindNextToAnswer();
  if (no_data && next == sent_.end()) return std::nullopt;
  // A text without data is put down to the next request in order, whatever fragment that one
  // expects.
  SentRequest* sent = no_data ? &*next : Find(head, body, SentRequest::kNoFragment);
  if (!sent) return std::nullopt;
  const bool late = sent->state == State::kGivenUp;
  sent->state = State::kAnswered;
  sent->at = TickCount();
  // The entry is marked as answered even when nothing is returned, because FindNextToAnswer counts
  // from it.
  if (sent->abandoned || (late && no_data)) return std::nullopt;
  if (late) StopWaitingFor(sent->request);
  return sent->request;
}

// It has come with the late reply to an equal one.
void RequestQueue::StopWaitingFor(const InfoRequest& request) {
  for (SentRequest& sent : sent_) {
    // It is given up and not answered, as its own reply may still come and kAnswered would move
    // the order past it. Expire then skips it, so no timeout is reported for data that has
    // arrived.
    if (sent.IsPending() && AskTheSame(sent.request, request)) sent.state = State::kGivenUp;
  }
}

void RequestQueue::ForgetAnswers(GbkView code, uint16_t market_code) {
  const auto about = [&]<typename Request>(const Request& request) {
    if constexpr (requires { request.body.market_code; }) {
      return request.body.market_code == market_code &&
             (code.empty() || request.body.code.view() == code);
    }
    return false;
  };
  for (SentRequest& sent : sent_) {
    // The state must stay kAnswered for FindNextToAnswer; the flag alone stops the entry from
    // counting as fresh. Requests still on their way are left as they are.
    sent.abandoned |= sent.state == State::kAnswered && std::visit(about, sent.request);
  }
}

void RequestQueue::Abandon(const InfoRequest& request) {
  const auto same = [&](const InfoRequest& queued) { return AskTheSame(queued, request); };
  std::erase_if(unsent_, same);
  // A sent request cannot be called back, so its entry stays to absorb the reply, while an equal
  // new request no longer merges into it.
  for (SentRequest& sent : sent_) sent.abandoned |= same(sent.request);
}

const SentRequest* RequestQueue::FindPending(FrameType reply) const {
  const auto is_meant = [=](const SentRequest& sent) {
    return sent.IsPending() && TypeOf(sent.request) == reply;
  };
  const auto found = std::ranges::find_if(sent_, is_meant);
  return found == sent_.end() ? nullptr : &*found;
}

bool QueueInfoRequest(InfoRequest request) {
  // Timeouts come first: a request sent 21 s ago would otherwise still be pending and swallow an
  // equal new one.
  ExpireQueuedRequests();
  const bool taken = TheQueue().Add(std::move(request));
  SendQueuedRequests();
  return taken;
}

void SendQueuedRequests() {
  TNormalClnt* client = NormalClient.get();
  if (client && !client->IsArmed()) return;  // A login thread has it; arming sends what waits.
  // Without a client the requests move to sent_ all the same and time out there, so whoever waits
  // for them is told.
  TheQueue().SendSome([client](const InfoRequest& request) {
    if (client && !client->SendRequest(request)) client->OnClose();
  });
}

void ExpireQueuedRequests() {
  for (const InfoRequest& request : TheQueue().Expire()) TellOfNoData(request, false);
  SendQueuedRequests();
}

const InfoRequest* AcceptReply(const PacketHead& head, ByteView body) {
  return TheQueue().Accept(head, body);
}

std::optional<InfoRequest> MatchQueuedReply(const PacketHead& head, ByteView body) {
  auto answered = TheQueue().Match(head, body);
  // Replies with data are left to the caller. A matched text means there is none, so the waiting
  // side is told here.
  if (answered && head.type == FrameType::kServerText) TellOfNoData(*answered, true);
  SendQueuedRequests();
  return answered;
}

void ResetRequestQueue() {
  if (!IsUiThread()) return PostTask(ResetRequestQueue);
  // The record of order goes along with the requests, and nobody is told of those dropped.
  TheQueue() = {};
}

void ForgetAnswersAbout(GbkView code, int market) {
  TheQueue().ForgetAnswers(code, GetMarketCode(static_cast<uint8_t>(market)));
}

void AbandonKLineRequests(GbkView code, int market, uint32_t file_type) {
  // Newer and older bars differ in PartOf, so a single call would leave the other request in
  // place.
  for (const BarsWanted wanted : {BarsWanted::kNewer, BarsWanted::kOlder}) {
    TheQueue().Abandon(About(code, market, SampleRequest(file_type, wanted)));
  }
}

bool IsKLineRequestQueued(GbkView code, int market, uint32_t file_type, BarsWanted wanted) {
  return IsQueued(SampleRequest(file_type, BarsWanted::kNewer), code, market) ||
         (wanted == BarsWanted::kOlder &&
          IsQueued(SampleRequest(file_type, BarsWanted::kOlder), code, market));
}

bool IsTrendRequestQueued(GbkView code, int market) {
  return IsQueued(TrendRequest(), code, market);
}

bool IsTrendAwaited(GbkView code, int market) {
  return TheQueue().AwaitsEqual(About(code, market, TrendRequest()));
}

bool IsTickHistoryRequestQueued(GbkView code, int market) {
  return IsQueued(TickHistoryRequest(), code, market);
}

bool IsTickRequestQueued(GbkView code, int market, uint32_t start_count) {
  return IsQueued(TicksRequest{.ticks_held = start_count}, code, market);
}

bool IsWeightsRequestQueued(GbkView code, int market) {
  return IsQueued(WeightsRequest(), code, market);
}

const SentRequest* FindPendingRequest(FrameType reply) { return TheQueue().FindPending(reply); }

void AbandonRequest(const InfoRequest& request) { TheQueue().Abandon(request); }

}  // namespace vexa
