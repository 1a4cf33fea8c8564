#include "net/info/replies/history_replies.h"

#include "core/files.h"
#include "core/process_values.h"
#include "marketdata/history/files/kline_files.h"
#include "marketdata/history/history_events.h"
#include "marketdata/market/data_limits.h"
#include "marketdata/market/market_table.h"
#include "net/info/info_events.h"
#include "net/info/local_files.h"
#include "net/info/replies/history_conversion.h"
#include "net/info/replies/reply_subject.h"
#include "net/info/request_queue.h"
#include "net/wire/history_replies.h"
#include "platform/os/messages.h"

namespace vexa {
namespace {

// Whom a fragment is about. A code that the market does not list still gets its file.
struct Subject {
  RecordFile File(HistoryFileKind kind) const { return HistoryFile(market, code, kind); }
  void Announce(AgentPeriod series, int progress, bool complete = false) const {
    if (stock.IsValid()) Post(FrameHandle(), HistoryArrived{stock, series, progress, complete});
  }

  const TMarketData& market;
  Gbk code;
  STKPTR stock;
};

template <typename Head>
std::optional<Subject> SubjectOf(const std::optional<Head>& head) {
  const TMarketData* market = head ? FindMarketByCode(head->market_code) : nullptr;
  if (!market) return std::nullopt;
  return Subject{*market, head->code.view(),
                 STKPTR::FromNameRecord(market->FindStockByCode(head->code))};
}

// Ticks and minutes come without their places: they go on from where the request said the file
// ended. It may have been deleted since, as when a market is reset.
template <typename Layout>
const HistoryRequest<Layout>* RequestAbout(const Subject& subject, const InfoRequest* request) {
  const auto* asked = std::get_if<HistoryRequest<Layout>>(request);
  const bool matches = asked && asked->body.market_code == subject.market.code() &&
                       EqualsIgnoringCase(asked->body.code, subject.code);
  return matches ? asked : nullptr;
}

// The queue takes requests without an asker for those of one, and keeps only the newest.
RequestId AskerOf(const auto* asked) { return asked ? asked->asker : RequestId::kNone; }

// A file that cannot be written is deleted, so that the next request starts afresh.
bool WriteTicks(const RecordFile& file, const TickFileHeader& header, size_t first,
                std::span<const TickRecord> ticks) {
  const bool written = first + ticks.size() <= kMostTicks &&
                       (file.HasHeader() || file.WriteHeader(ByteView::Of(header))) &&
                       file.WriteFrom(first, ByteView::OfAll(ticks));
  if (!written) RemoveFile(file.path());
  return written;
}

int PercentOf(size_t count, size_t total) {
  return count >= total ? kProgressComplete : static_cast<int>(count * kProgressComplete / total);
}

void OnTickHistory(const PacketHead& head, ByteView body) {
  const auto subject = SubjectOf(body.Read<TickHistoryReplyHead>());
  if (!subject) return;
  const RecordFile file = subject->File(HistoryFileKind::kRecentTicks);
  const auto ticks = body.ReadUpTo<TickRecord>();
  if (head.IsFirstFragment()) RemoveFile(file.path());
  if (!ticks.empty()) WriteTicks(file, {subject->market.clock()}, file.Count(), ticks);
  if (ticks.empty() && !head.IsLastFragment()) return;
  const auto stock = LoadedStock::Of(subject->stock);
  if (stock && !ticks.empty() && head.IsLastFragment()) {
    stock->CatchUpQuote(ticks.back().volume, ticks.back().price, ticks.back().time);
  }
  subject->Announce({AgentKind::kRecentTicks}, head.Progress());
}

// An empty day, or one with minutes missing, would look whole, and never be asked for again. So it
// gets its name only with its last fragment.
void OnDayTrend(const PacketHead& head, ByteView body) {
  const auto reply = body.Read<DayTrendReplyHead>();
  const auto subject = SubjectOf(reply);
  if (!subject) return;
  const DateTimeFields day = DateTimeFields::FromPacked(reply->day.Date());
  const Path whole = HisTrendFile(subject->market, subject->code, day).path();
  const RecordFile file(whole + ".tmp", sizeof(TrendFileHeader), sizeof(HisTrendRecord));
  if (head.IsFirstFragment()) {
    const auto figures = body.Read<TrendDayFigures>().value_or(TrendDayFigures());
    RemoveFile(file.path());
    std::ignore = file.WriteHeader(ByteView::Of(TrendFileHeader{day, reply->form, figures}));
  }
  const auto minutes = ReadPastMinutes(body, reply->form);
  if (!file.HasHeader() || file.Count() + minutes.size() > kMaxTrendRecords ||
      !file.WriteFrom(file.Count(), ByteView::OfAll(minutes))) {
    RemoveFile(file.path());
  }
  if (!head.IsLastFragment()) return;
  if (file.Count() == 0 || !RenameFile(file.path(), whole)) RemoveFile(file.path());
  if (subject->stock.IsValid()) Send(FrameHandle(), DayTrendArrived{subject->stock, reply->day});
}

// Unlike the others, its fragments need not end with a record.
void OnWeights(const PacketHead& head, ByteView body) {
  const auto subject = SubjectOf(body.Read<WeightsReplyHead>());
  if (!subject) return;
  const RecordFile file = subject->File(HistoryFileKind::kWeights);
  const bool written =
      (head.IsFirstFragment() ? file.WriteFrom(file.Count(), body)
                              : PathExists(file.path()) && AppendToFile(file.path(), body)) &&
      file.Count() <= kMostWeights &&
      (!head.IsLastFragment() || SetModifiedTime(file.path(), FileTimeOf(SystemNow())));
  if (!written) RemoveFile(file.path());
  if (head.IsLastFragment() && subject->stock.IsValid()) {
    Post(FrameHandle(), WeightsArrived{subject->stock});
  }
}

std::vector<KLineBar> BarsOf(const WholeReply& reply, bool dates_only) {
  std::vector<KLineBar> bars;
  for (ByteView part : reply.fragments()) {
    if (part.Skip(sizeof(KLineReplyHead))) bars = MergeBars(bars, ReadWireBars(part, dates_only));
  }
  return bars;
}

// Returns the number of bars that the file did not hold. When it catches up, the last page is the
// one that brings none.
size_t MergeKLineReply(const Subject& subject, const KLineReplyHead& head,
                       const WholeReply& reply) {
  const ChartCycle cycle{head.file_type};
  const RecordFile file = KLineFile(subject.market, subject.code, FileOfReply(cycle));
  const bool catching_up = head.bar_count == KLineRequest::kBarsToCatchUp;
  const size_t new_bars = MergeIntoKLineFile(file, BarsOf(reply, BarCycle{cycle}.IsDayBased()),
                                             subject.market, catching_up);
  if (catching_up && new_bars == 0) MarkKLineFileCurrent(file, subject.market);
  return new_bars;
}

}  // namespace

bool HistoryReplies::Handle(const PacketHead& head, ByteView body, const InfoRequest* request) {
  switch (head.type) {
    case FrameType::kKLine:
      OnKLine(head, body, request);
      break;
    case FrameType::kTicks:
      OnTicks(head, body, request);
      break;
    case FrameType::kTickHistory:
      OnTickHistory(head, body);
      break;
    case FrameType::kTrend:
      OnTrend(head, body, request);
      break;
    case FrameType::kDayTrend:
      OnDayTrend(head, body);
      break;
    case FrameType::kWeights:
      OnWeights(head, body);
      break;
    default:
      return false;
  }
  if (head.IsLastFragment()) next_record_.reset();
  return true;
}

void HistoryReplies::OnKLine(const PacketHead& head, ByteView body, const InfoRequest* request) {
  const auto whole = bars_.Add(head, body);
  const auto reply = body.Read<KLineReplyHead>();
  const auto subject = SubjectOf(reply);
  if (!subject) return;
  const AgentPeriod series =
      MapCycleToAgentKind(CycleOf(FileOfReply(ChartCycle{reply->file_type})).cycle);
  if (!whole || !whole->complete()) return subject->Announce(series, head.Progress());
  const size_t new_bars = MergeKLineReply(*subject, *reply, *whole);
  const auto* asked = RequestAbout<KLineRequest>(*subject, request);
  const bool nothing_older = new_bars == 0 && asked && ReachesBackToTheStart(asked->body);
  subject->Announce(series, head.Progress(), nothing_older);
  if (reply->bar_count == KLineRequest::kBarsToCatchUp && new_bars > 0) {
    subject->Announce(series, history_code::kMoreBarsWaiting);
  }
}

void HistoryReplies::OnNoData(const InfoRequest& request) {
  const auto* asked = std::get_if<HistoryRequest<KLineRequest>>(&request);
  if (!asked || asked->body.bar_count != KLineRequest::kBarsToCatchUp) return;
  const auto subject = SubjectOf(std::optional(asked->body));
  if (!subject) return;
  MarkKLineFileCurrent(
      KLineFile(subject->market, subject->code, KLineFileType{asked->body.file_type}),
      subject->market);
}

void HistoryReplies::OnTicks(const PacketHead& head, ByteView body, const InfoRequest* request) {
  const auto reply = body.Read<TicksReplyHead>();
  const auto subject = SubjectOf(reply);
  if (!subject) return;
  const RecordFile file = subject->File(HistoryFileKind::kTicks);
  const auto* asked = RequestAbout<TicksRequest>(*subject, request);
  const RequestId asker = AskerOf(asked);
  if (head.IsFirstFragment()) next_record_ = asked ? asked->body.ticks_held : file.Count();
  if (AbandonIfDeleted(file, asked ? request : nullptr)) {
    return server_.RequestTicks(subject->stock, asker);
  }

  const auto ticks = body.ReadUpTo<TickRecord>();
  if (ticks.empty()) {
    if (head.IsLastFragment()) subject->Announce({AgentKind::kTicks}, head.Progress());
    return;
  }
  const TickFileHeader header{subject->market.clock(), reply->ticks_of_day};
  Advance(next_record_ && WriteTicks(file, header, *next_record_, ticks), ticks.size());
  const auto stock = LoadedStock::Of(subject->stock);
  if (stock && head.IsLastFragment()) {
    stock->CatchUpQuote(ticks.back().volume, ticks.back().price, ticks.back().time);
    if (file.Count() < reply->ticks_of_day) server_.RequestTicks(stock->stock, asker);
  }
  subject->Announce({AgentKind::kTicks}, PercentOf(file.Count(), reply->ticks_of_day));
}

void HistoryReplies::OnTrend(const PacketHead& head, ByteView body, const InfoRequest* request) {
  const auto reply = body.Read<TrendReplyHead>();
  const auto subject = SubjectOf(reply);
  if (!subject) return;
  const RecordFile file = subject->File(HistoryFileKind::kTrend);
  const auto* asked = RequestAbout<TrendRequest>(*subject, request);
  const auto preface = head.IsFirstFragment() ? body.Read<TrendReplyPreface>() : std::nullopt;
  if (head.IsFirstFragment()) {
    // The last minute held was not over yet.
    next_record_ = asked ? asked->body.last_minute_held : std::max<size_t>(file.Count(), 1) - 1;
    if (!preface || body.empty()) return subject->Announce({AgentKind::kTrend}, head.Progress());
  }
  if (AbandonIfDeleted(file, asked ? request : nullptr)) {
    std::ignore = server_.RequestTrend(subject->stock, AskerOf(asked));
    return;
  }

  if (preface) {
    std::ignore = file.WriteHeader(ByteView::Of(
        TrendFileHeader{subject->market.clock(), reply->form, preface->day, preface->trade_count}));
  }
  const auto minutes = ReadTrendMinutes(body, reply->form);
  if (!minutes.empty()) {
    Advance(next_record_ && file.HasHeader() &&
                *next_record_ + minutes.size() <= kMaxTrendRecords &&
                file.WriteFrom(*next_record_, ByteView::OfAll(minutes)),
            minutes.size());
  }
  if (!minutes.empty() || head.IsLastFragment()) {
    subject->Announce({AgentKind::kTrend}, head.Progress());
  }
}

bool HistoryReplies::AbandonIfDeleted(const RecordFile& file, const InfoRequest* request) {
  if (!next_record_ || *next_record_ <= file.Count()) return false;
  next_record_.reset();
  if (request) AbandonRequest(*request);
  return true;
}

void HistoryReplies::Advance(bool written, size_t count) {
  next_record_ = written ? std::optional(*next_record_ + count) : std::nullopt;
}

}  // namespace vexa
