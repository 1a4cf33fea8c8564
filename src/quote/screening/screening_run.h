// One screening after another. Options that nobody watches have no current figures, so a run
// fetches what its criteria need from the server, a column and a few hundred instruments at a time,
// and narrows the options down in between.
#pragma once

#include <map>

#include <QObject>
#include <QTimer>

#include "platform/os/gbk.h"
#include "platform/os/messages.h"
#include "quote/screening/screening_filters.h"

namespace vexa {

struct RankingReply;

enum class ScreeningEnd { kDone, kNoLink, kRequestFailed };

class ScreeningRun : public QObject {
  Q_OBJECT

 public:
  static constexpr int kFullProgress = 1000;
  static constexpr size_t kChunkSize = 500;
  static constexpr uint32_t kReplyLimitMs = 10'000;

  ScreeningRun();

  // Screens all series of these varieties. Nothing happens before the event loop runs.
  void Start(std::vector<Gbk> varieties, const FilterCriteria& criteria);
  // Both do nothing unless a run is under way. Only the second reports an end.
  void Cancel();
  void Fail() { Finish(ScreeningEnd::kRequestFailed); }

  // Once a run is done.
  const std::vector<STKPTR>& results() const { return results_; }

 Q_SIGNALS:
  // It may step back.
  void Progressed(int position);
  void Finished(vexa::ScreeningEnd end);

 private:
  // In their order.
  enum class Phase { kUnderlyingPrices, kOptionPrices, kVolumes, kOpenInterests };
  struct PhaseRule;

  const PhaseRule& rule() const;
  bool PhaseIsNeeded() const;
  void ForEachSeries(const std::function<void(STKPTR, std::vector<STKPTR>)>& visit) const;

  void Begin();
  void EnterPhase(Phase phase);
  void LeavePhase();
  void RequestChunk();
  void OnReply(const RankingReply& reply);
  void CollectCandidates();
  void FilterCandidates();
  void Finish(ScreeningEnd end);

  Mailbox mailbox_;
  QTimer reply_watch_;
  bool running_ = false;
  std::vector<Gbk> varieties_;
  FilterCriteria criteria_;

  Phase phase_ = Phase::kUnderlyingPrices;
  // What the phase asks about, and how many chunks of that have been answered.
  std::vector<STKPTR> asked_;
  size_t chunk_ = 0;
  uint32_t request_seq_ = 0;
  uint32_t requested_at_ = 0;

  // By underlying.
  std::map<STKPTR, std::vector<STKPTR>> candidates_;
  std::vector<STKPTR> results_;
};

}  // namespace vexa
