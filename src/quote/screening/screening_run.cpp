/*
 * Carries out a screening in four phases, each of which asks the server for one column, chunk by
 * chunk, and skips the asking when no criterion needs it. The replies go into the quotes in
 * memory, where the filters read them. The first phase asks about the underlyings; after it the
 * candidates are collected, and the later phases ask about these and their underlyings. After the
 * last phase the candidates are filtered into the results. All of it runs on the event loop, and
 * request_seq_ tells current replies and tasks from outdated ones.
 */
#include "quote/screening/screening_run.h"

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "core/compare.h"
#include "net/info/info_client.h"
#include "net/info/info_events.h"
#include "platform/os/clock.h"
#include "quote/sorting/idle_quotes.h"

namespace vexa {
namespace {

constexpr int kReplyWatchMilliseconds = 10;

}  // namespace

struct ScreeningRun::PhaseRule {
  ColumnId column;
  int progress_at_start;
  int progress_at_end;
};

ScreeningRun::ScreeningRun() {
  mailbox_.On<RankingReply>([this](const RankingReply& reply) { OnReply(reply); });
  reply_watch_.setInterval(kReplyWatchMilliseconds);
  connect(&reply_watch_, &QTimer::timeout, this, [this] {
    // Each request sets requested_at_ anew, so the limit holds for one chunk and not for the whole
    // run.
    if (TicksElapsed(requested_at_, TickCount(), kReplyLimitMs)) Fail();
  });
}

void ScreeningRun::Start(std::vector<Gbk> varieties, const FilterCriteria& criteria) {
  Cancel();
  running_ = true;
  varieties_ = std::move(varieties);
  criteria_ = criteria;
  // A Cancel or another Start before the task runs raises request_seq_, and the task then does
  // nothing.
  PostTask(mailbox_.handle(), [this, seq = request_seq_] {
    if (seq == request_seq_) Begin();
  });
}

void ScreeningRun::Cancel() {
  running_ = false;
  // Makes a posted Begin and any reply still on its way outdated.
  ++request_seq_;
  reply_watch_.stop();
}

const ScreeningRun::PhaseRule& ScreeningRun::rule() const {
  // Indexed by Phase, so the rows must keep the order of the enum. The first two ask for the same
  // column, first of the underlyings and then of the candidates.
  static constexpr PhaseRule kPhases[] = {
      {ColumnId::kChange, 0, 250},
      {ColumnId::kChange, 250, 500},
      {ColumnId::kVolume, 600, 750},
      {ColumnId::kOpenInterest, 750, kFullProgress},
  };
  return kPhases[static_cast<size_t>(phase_)];
}

bool ScreeningRun::PhaseIsNeeded() const {
  switch (phase_) {
    case Phase::kUnderlyingPrices:
      return criteria_.NeedsUnderlyingPrices();
    case Phase::kOptionPrices:
      return criteria_.premium_limit.has_value();
    case Phase::kVolumes:
      return criteria_.volume_percent.has_value();
    default:
      return criteria_.open_interest_percent.has_value();
  }
}

void ScreeningRun::ForEachSeries(
    const std::function<void(STKPTR, std::vector<STKPTR>)>& visit) const {
  const auto& tables = CalcCenter::Get<OptionsCalculator>();
  for (const Gbk& variety : varieties_) {
    for (const Gbk& series : tables.ListSeriesOfVariety(variety)) {
      const IDS* underlying = tables.GetSeriesUnderlying(variety, series);
      if (!underlying) continue;
      visit(STKPTR::FromNameRecord(underlying), tables.GetSeriesOptions(variety, series));
    }
  }
}

void ScreeningRun::Begin() {
  candidates_.clear();
  results_.clear();
  asked_.clear();
  // All months of an index or a fund have the same one.
  ForEachSeries([this](STKPTR underlying, const auto&) {
    // Only neighbouring repeats are dropped, which suffices for series of one variety, as they
    // come one after another.
    if (asked_.empty() || asked_.back() != underlying) asked_.push_back(underlying);
  });
  EnterPhase(Phase::kUnderlyingPrices);
}

void ScreeningRun::EnterPhase(Phase phase) {
  phase_ = phase;
  chunk_ = 0;
  Q_EMIT Progressed(rule().progress_at_start);
  // With nothing to ask the phase is left at once, so a run without varieties still passes through
  // all phases and ends as done, with no results.
  PhaseIsNeeded() && !asked_.empty() ? RequestChunk() : LeavePhase();
}

void ScreeningRun::LeavePhase() {
  Q_EMIT Progressed(rule().progress_at_end);
  // Needed even when the prices were not asked for, since this is where the candidates come from.
  if (phase_ == Phase::kUnderlyingPrices) CollectCandidates();
  if (phase_ != Phase::kOpenInterests) return EnterPhase(Phase{static_cast<int>(phase_) + 1});
  FilterCandidates();
  Finish(ScreeningEnd::kDone);
}

void ScreeningRun::RequestChunk() {
  if (!NormalClient) return Finish(ScreeningEnd::kNoLink);
  // The offset cannot pass the end, because OnReply leaves the phase once all are asked. For 1200
  // instruments the chunks are 500, 500 and 200.
  const std::span rest = std::span(asked_).subspan(chunk_ * kChunkSize);
  const std::span chunk = rest.first(std::min(rest.size(), kChunkSize));
  requested_at_ = TickCount();
  reply_watch_.start();
  if (!NormalClient->RequestSortData(++request_seq_, rule().column, {chunk.begin(), chunk.end()},
                                     mailbox_.handle())) {
    Fail();
  }
}

void ScreeningRun::OnReply(const RankingReply& reply) {
  if (reply.caller_value != request_seq_) return;
  // Must come before the phase is left, as the filters read these quotes.
  FillIdleQuotes(reply.records, rule().column);
  ++chunk_;
  const size_t chunk_count = asked_.size() / kChunkSize + 1;
  // Counted from 0 and not from the start of the phase: the first of 3 chunks in the second phase
  // gives 500 / 3 = 166, after a start at 250.
  Q_EMIT Progressed(static_cast<int>(chunk_ * rule().progress_at_end / chunk_count));
  const bool all_asked = chunk_ * kChunkSize >= asked_.size();
  all_asked ? LeavePhase() : RequestChunk();
}

void ScreeningRun::CollectCandidates() {
  ForEachSeries([this](STKPTR underlying, std::vector<STKPTR> options) {
    for (const STKPTR option : FilterSeries(std::move(options), underlying, criteria_)) {
      // Series that share an underlying are joined here, after each was filtered by itself, so
      // steps are counted within a single series.
      candidates_[underlying].push_back(option);
    }
  });
  asked_.clear();
  for (const auto& [underlying, options] : candidates_) {
    // The underlying is asked about too, since the options' volume and open interest are measured
    // against its own.
    asked_.push_back(underlying);
    asked_.insert(asked_.end(), options.begin(), options.end());
  }
}

void ScreeningRun::FilterCandidates() {
  for (const auto& [underlying, options] : candidates_) {
    const std::vector<STKPTR> passed = FilterByActivityAndPremium(underlying, options, criteria_);
    results_.insert(results_.end(), passed.begin(), passed.end());
  }
}

void ScreeningRun::Finish(ScreeningEnd end) {
  if (!running_) return;
  // Comes before the signal, so a slot may start another run without having it cancelled here. As
  // running_ is then false, a later Fail does nothing.
  Cancel();
  Q_EMIT Finished(end);
}

}  // namespace vexa
