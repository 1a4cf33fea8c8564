#include "net/info/replies/reply_subject.h"

#include "net/wire/history_replies.h"

namespace vexa {
namespace {

template <typename Request>
struct ReplyTo;
template <>
struct ReplyTo<TrendRequest> : std::type_identity<TrendReplyHead> {};
template <>
struct ReplyTo<TicksRequest> : std::type_identity<TicksReplyHead> {};
template <>
struct ReplyTo<TickHistoryRequest> : std::type_identity<TickHistoryReplyHead> {};
template <>
struct ReplyTo<DayTrendRequest> : std::type_identity<DayTrendReplyHead> {};
template <>
struct ReplyTo<KLineRequest> : std::type_identity<KLineReplyHead> {};
template <>
struct ReplyTo<WeightsRequest> : std::type_identity<WeightsReplyHead> {};

// Where a server has several series of the kind.
bool IsSameSeries(const KLineReplyHead& head, const KLineRequest& asked) {
  return FileOfReply(ChartCycle{head.file_type}) == KLineFileType{asked.file_type};
}
bool IsSameSeries(const DayTrendReplyHead& head, const DayTrendRequest& asked) {
  return head.day.Date().value() == asked.day;
}
bool IsSameSeries(const auto&, const auto&) { return true; }

template <typename Layout>
bool IsAbout(ByteView body, const HistoryRequest<Layout>& asked) {
  const auto head = body.Read<typename ReplyTo<Layout>::type>();
  return head && head->market_code == asked.body.market_code &&
         EqualsIgnoringCase(head->code, asked.body.code) && IsSameSeries(*head, asked.body);
}

// A market's tables: their replies open with the request's own head.
template <Record Head>
  requires requires(Head head) { head.market_code; }
bool IsAbout(ByteView body, const Head& asked) {
  const auto head = body.Read<Head>();
  return head && head->market_code == asked.market_code;
}

// There is only one of the kind.
bool IsAbout(ByteView, const auto&) { return true; }

}  // namespace

KLineFileType FileOfReply(ChartCycle cycle) {
  if (cycle == ChartCycle::kDay) return KLineFileType::kDay;
  if (cycle == ChartCycle::kMinute60) return KLineFileType::kMinute60;
  const bool by_fives = cycle >= ChartCycle::kMinute5 && cycle <= ChartCycle::kMinute30;
  return by_fives ? KLineFileType::kMinute5 : KLineFileType::kMinute1;
}

bool NamesRequest(ByteView body, const InfoRequest& request) {
  const auto* ranking = std::get_if<RankingRequest>(&request);
  return !ranking || ByteView(ranking->body).Peek<RankingKey>() == body.Peek<RankingKey>();
}

bool Answers(FrameType type, ByteView body, const InfoRequest& request) {
  return type == TypeOf(request) &&
         std::visit([body](const auto& asked) { return IsAbout(body, asked); }, request);
}

}  // namespace vexa
