/*
 * Writes the server's history answers into the files of the instrument they are about and tells
 * the main frame of the arrival. Handle passes each fragment by its type to one handler, which
 * reads the head, finds the market and code, and stores the records that follow. An answer can
 * span several fragments, so handlers start or check the file at the first and go on from its end
 * afterwards. Ticks and minute trends are also held against the pending request, because the file
 * may have changed since it was sent.
 */
#include "net/info/history_replies.h"

#include "core/files.h"
#include "core/util_data.h"
#include "marketdata/history/history_events.h"
#include "marketdata/history/kline_files.h"
#include "marketdata/market/market_table.h"
#include "net/info/history_conversion.h"
#include "net/info/info_events.h"
#include "net/info/local_files.h"
#include "net/info/request_queue.h"
#include "net/wire/history_replies.h"
#include "platform/os/messages.h"

namespace vexa {
namespace {

// Whom a fragment is about. A code that the market does not list still gets its file.
struct Subject {
  RecordFile File(HistoryFileKind kind) const { return HistoryFile(market, code, kind); }
  // Says nothing for a code that the market does not list, although its file is written.
  void Announce(AgentPeriod series, int progress) const {
    if (stock.IsValid()) Post(FrameHandle(), HistoryArrived{stock, series, progress});
  }

  const TMarketData& market;
  Gbk code;
  STKPTR stock;
};

// An unreadable head or an unknown market gives nothing, and the handlers then drop the fragment.
// An unlisted code still gives a subject, with an invalid stock.
template <typename Head>
std::optional<Subject> SubjectOf(const std::optional<Head>& head) {
  const TMarketData* market = head ? FindMarketByCode(head->market_code) : nullptr;
  if (!market) return std::nullopt;
  return Subject{*market, head->code.view(),
                 STKPTR::FromNameRecord(market->FindStockByCode(head->code))};
}

// Ticks and minutes come without their places: they go on from where the request said the file
// ended. It may have been deleted since, as when a market is reset.
InfoRequest* RequestBehind(RequestKind kind, const Subject& subject) {
  InfoRequest* request = FindPendingRequest(kind);
  // The search goes by kind alone, so the request found may be about another instrument.
  const bool matches = request && request->market == subject.market.index() &&
                       EqualsIgnoringCase(request->code, subject.code);
  return matches ? request : nullptr;
}

// A file that cannot be written is deleted, so that the next request starts afresh.
void WriteTicks(const RecordFile& file, const TickFileHeader& header, size_t first,
                std::span<const TickRecord> ticks) {
  const bool written = (file.HasHeader() || file.WriteHeader(ByteView::Of(header))) &&
                       file.WriteFrom(first, ByteView::OfAll(ticks));
  if (!written) RemoveFile(file.path());
}

// A total of zero counts as complete, which also avoids dividing by it. Otherwise the result is
// rounded down, so an unfinished count does not show as complete.
int PercentOf(size_t count, size_t total) {
  return count >= total ? kProgressComplete : static_cast<int>(count * kProgressComplete / total);
}

void OnTickHistory(const PacketHead& head, ByteView body) {
  const auto subject = SubjectOf(body.Read<TickHistoryReplyHead>());
  if (!subject) return;
  const RecordFile file = subject->File(HistoryFileKind::kRecentTicks);
  const auto ticks = body.ReadUpTo<TickRecord>();
  // This answer replaces the old file as a whole. The count is then zero for the first fragment,
  // and later ones append behind what is there.
  if (head.IsFirstFragment()) RemoveFile(file.path());
  if (!ticks.empty()) WriteTicks(file, {subject->market.clock()}, file.Count(), ticks);
  // An empty fragment brings no news, unless it is the last and has to report the end.
  if (ticks.empty() && !head.IsLastFragment()) return;
  const auto stock = LoadedStock::Of(subject->stock);
  if (stock && !ticks.empty() && head.IsLastFragment()) {
    stock->CatchUpQuote(ticks.back().volume, ticks.back().price);
  }
  subject->Announce({AgentKind::kRecentTicks}, head.Progress());
}

void OnDayTrend(const PacketHead& head, ByteView body) {
  const auto reply = body.Read<DayTrendReplyHead>();
  const auto subject = SubjectOf(reply);
  if (!subject || body.empty()) return;
  const DateTimeFields day = DateTimeFields::FromPacked(reply->day.Date());
  const RecordFile file = HisTrendFile(subject->market, subject->code, day);
  if (head.IsFirstFragment()) {
    const auto figures = body.Read<TrendDayFigures>();
    if (!figures) return;
    RemoveFile(file.path());
    // The result can be ignored, because the test for a header below catches a failed write.
    std::ignore = file.WriteHeader(ByteView::Of(TrendFileHeader{day, reply->form, *figures}));
  }
  // A day with minutes missing would look whole, and never be asked for again.
  if (!file.HasHeader() ||
      !file.WriteFrom(file.Count(), ByteView::OfAll(ReadPastMinutes(body, reply->form)))) {
    RemoveFile(file.path());
  }
  if (head.IsLastFragment() && subject->stock.IsValid()) {
    Send(FrameHandle(), DayTrendArrived{subject->stock, reply->day});
  }
}

// Unlike the others, its fragments need not end with a record.
void OnWeights(const PacketHead& head, ByteView body) {
  const auto subject = SubjectOf(body.Read<WeightsReplyHead>());
  if (!subject) return;
  const RecordFile file = subject->File(HistoryFileKind::kWeights);
  // Later fragments are appended as bare bytes, since one may begin inside a record. The file has
  // to exist for that, so after a failure the remaining fragments do not start a new one halfway
  // through.
  const bool written =
      (head.IsFirstFragment() ? file.WriteFrom(file.Count(), body)
                              : PathExists(file.path()) && AppendToFile(file.path(), body)) &&
      (!head.IsLastFragment() || SetModifiedTime(file.path(), FileTimeOf(SystemNow())));
  if (!written) RemoveFile(file.path());
  if (head.IsLastFragment() && subject->stock.IsValid()) {
    Post(FrameHandle(), WeightsArrived{subject->stock});
  }
}

// A reply names its period by a cycle's number.
KLineFileType FileOfReply(ChartCycle cycle) {
  if (cycle == ChartCycle::kDay) return KLineFileType::kDay;
  if (cycle == ChartCycle::kMinute60) return KLineFileType::kMinute60;
  // Relies on the order of the cycles: those from 5 to 30 minutes share the five-minute file.
  // Anything not matched here or above goes to the one-minute file.
  const bool by_fives = cycle >= ChartCycle::kMinute5 && cycle <= ChartCycle::kMinute30;
  return by_fives ? KLineFileType::kMinute5 : KLineFileType::kMinute1;
}

// Returns the number of bars that the file did not hold.
size_t MergeKLineReply(const Subject& subject, ChartCycle cycle, ByteView records) {
  return MergeIntoKLineFile(KLineFile(subject.market, subject.code, FileOfReply(cycle)),
                            ReadWireBars(records, BarCycle{cycle}.IsDayBased()), subject.market);
}

}  // namespace

// False means only that the type belongs to someone else. A fragment that is malformed or about an
// unknown market still counts as handled.
bool HistoryReplies::Handle(const PacketHead& head, ByteView body) {
  switch (head.type) {
    case FrameType::kKLine:
      OnKLine(head, body);
      break;
    case FrameType::kTicks:
      OnTicks(head, body);
      break;
    case FrameType::kTickHistory:
      OnTickHistory(head, body);
      break;
    case FrameType::kTrend:
      OnTrend(head, body);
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
  return true;
}

void HistoryReplies::OnKLine(const PacketHead& head, ByteView body) {
  // The count runs across all fragments of an answer, so it has to begin anew with each answer.
  if (head.IsFirstFragment()) new_bars_ = 0;
  const auto reply = body.Read<KLineReplyHead>();
  const auto subject = SubjectOf(reply);
  if (!subject) return;
  const ChartCycle cycle{reply->file_type};
  new_bars_ += MergeKLineReply(*subject, cycle, body);
  // The series announced is that of the file written, not of the cycle in the reply: a cycle kept
  // in the five-minute file is announced as that file's.
  const AgentPeriod series = MapCycleToAgentKind(CycleOf(FileOfReply(cycle)).cycle);
  subject->Announce(series, head.Progress());
  // Follows only an answer to a catch-up request that brought at least one bar the file lacked. If
  // the file already held them all, the usual notice is enough.
  if (head.IsLastFragment() && reply->bar_count == KLineRequest::kBarsToCatchUp && new_bars_ > 0) {
    subject->Announce(series, history_code::kMoreBarsWaiting);
  }
}

void HistoryReplies::OnTicks(const PacketHead& head, ByteView body) {
  const auto reply = body.Read<TicksReplyHead>();
  const auto subject = SubjectOf(reply);
  if (!subject) return;
  const auto ticks = body.ReadUpTo<TickRecord>();
  if (ticks.empty()) {
    if (head.IsLastFragment()) subject->Announce({AgentKind::kTicks}, head.Progress());
    return;
  }
  const RecordFile file = subject->File(HistoryFileKind::kTicks);
  size_t first = file.Count();
  if (InfoRequest* request = RequestBehind(RequestKind::kTicks, *subject)) {
    // The file must still reach the place where the request said it ended. If that was 500, the
    // first fragment needs 500 ticks held, and later ones at least 501, because the first has
    // added some.
    request->abandoned |= first < request->param_b + (head.IsFirstFragment() ? 0 : 1);
    // Only the first fragment asks again, for the same window; the later ones of an abandoned
    // answer are dropped below.
    if (request->abandoned && head.IsFirstFragment()) {
      return server_.RequestTicks(subject->stock, RequestId{request->window});
    }
    if (request->abandoned) return;
    // The answer begins where the request said, even if the file has grown since. With 520 held
    // and a request from 500, writing from 500 avoids storing ticks twice.
    if (head.IsFirstFragment()) first = request->param_b;
  }
  WriteTicks(file, {subject->market.clock(), reply->ticks_of_day}, first, ticks);

  const auto stock = LoadedStock::Of(subject->stock);
  if (stock && head.IsLastFragment()) {
    stock->CatchUpQuote(ticks.back().volume, ticks.back().price);
    // An answer may stop short of the day's ticks, and the next request then goes on from the new
    // end of the file.
    if (file.Count() < reply->ticks_of_day) server_.RequestTicks(stock->stock, RequestId::kNone);
  }
  // Progress is taken from the file and not from the fragments, because filling the day may need
  // several answers.
  subject->Announce({AgentKind::kTicks}, PercentOf(file.Count(), reply->ticks_of_day));
}

void HistoryReplies::OnTrend(const PacketHead& head, ByteView body) {
  const auto reply = body.Read<TrendReplyHead>();
  const auto subject = SubjectOf(reply);
  if (!subject || body.empty()) return;
  const RecordFile file = subject->File(HistoryFileKind::kTrend);
  InfoRequest* request = RequestBehind(RequestKind::kTrend, *subject);
  size_t first = file.Count();
  if (head.IsFirstFragment()) {
    const auto preface = body.Read<TrendReplyPreface>();
    if (!preface || body.empty()) return;
    // With 31 minutes held, the answer is written from index 30 and replaces the unfinished one.
    if (first > 0) --first;  // The last minute held was not over yet.
    // The file has become shorter than the request assumed, so writing would leave a gap. The test
    // comes before the header is rewritten, and the flag makes the later fragments of this answer
    // stop below.
    if (request && first < request->word_h) {
      request->abandoned = true;
      return server_.RequestTrend(subject->stock, RequestId{request->window});
    }
    // Written anew with each answer, as the day and the trade count come with it.
    std::ignore = file.WriteHeader(ByteView::Of(
        TrendFileHeader{subject->market.clock(), reply->form, preface->day, preface->trade_count}));
  }
  if (request && request->abandoned) return;
  const auto minutes = ReadTrendMinutes(body, reply->form);
  if (!minutes.empty() && file.HasHeader()) {
    std::ignore = file.WriteFrom(first, ByteView::OfAll(minutes));
  }
  if (!minutes.empty() || head.IsLastFragment()) {
    subject->Announce({AgentKind::kTrend}, head.Progress());
  }
}

}  // namespace vexa
