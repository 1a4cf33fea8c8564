/*
 * Turns the mailbox's quote, batch and market messages into calls on the page's views and on the
 * frame's hooks. A quote passes straight through, while the end of a batch may be held back by a
 * single-shot timer that spaces out the repaints. A later calendar date runs the new-day hooks,
 * and a change of market status may reset that one market. Both of these end by asking the planner
 * for new subscriptions.
 */
#include "shell/quotes/quote_dispatcher.h"

#include <utility>

#include "core/settings/frame_options.h"
#include "core/time/date_time_fields.h"
#include "core/time/time_recorder.h"
#include "marketdata/market/lookups.h"
#include "platform/os/clock.h"
#include "platform/os/messages.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "shell/quotes/market_reloader.h"
#include "shell/quotes/subscription_planner.h"
#include "views/view_notice.h"

namespace vexa {
namespace {

// A quote's latency is stamped on its arrival, and then at the start of each of these.
constexpr uint32_t kArrivalNode = 1;
// The order here fixes the node numbers: arrival is 1, so kStops gets 2 and kLast gets 7. A stage
// put in between renumbers those after it.
constexpr QuoteStage kStampedStages[] = {QuoteStage::kStops,     QuoteStage::kOrderPrice,
                                         QuoteStage::kAlarms,    QuoteStage::kHistory,
                                         QuoteStage::kStatusBar, QuoteStage::kLast};

constexpr std::chrono::milliseconds kAntiBlockedPause{250};

void Stamp(uint32_t node) { TimeRecorder::GetInstance().Record(Pipeline::kQuote, false, node); }

}  // namespace

QuoteDispatcher::QuoteDispatcher(FrameHooks& hooks, Mailbox& mailbox, FramePage& page,
                                 SubscriptionPlanner& subscriptions, MarketReloader& reloader)
    : hooks_(hooks), page_(page), subscriptions_(subscriptions), reloader_(reloader) {
  // Both kinds of quote take the same path, and the flag travels on to the hooks' listeners.
  mailbox.On<QuoteNotice>([this](const auto& notice) { HandleQuoteUpdate(notice, false); });
  mailbox.On<StaticRecordNotice>([this](const auto& in) { HandleQuoteUpdate(in.notice, true); });
  mailbox.On<QuoteBatchEnd>([this](const auto&) { OnBatchEnd(); });
  mailbox.On<MarketTimeChanged>([this](const auto&) { OnMarketClock(); });
  mailbox.On<MarketStatusChanged>([this](const auto& change) { OnMarketStatus(change); });

  pause_.setSingleShot(true);
  // With nothing waiting the timer stays idle, so the next batch is shown at once.
  QObject::connect(&pause_, &QTimer::timeout, [this] {
    if (changes_wait_) ShowChanges();
  });

  uint32_t node = kArrivalNode;
  for (const QuoteStage stage : kStampedStages) {
    // The increment runs as each lambda is made, so every listener keeps its own number.
    hooks.quote.Add(stage, [node = ++node](const QuoteUpdate&) { Stamp(node); });
  }
}

void QuoteDispatcher::HandleQuoteUpdate(const QuoteNotice& notice, bool static_record) {
  Stamp(kArrivalNode);
  // A stock without a name record reaches neither the views nor the hooks, though its arrival is
  // stamped.
  const IDS* name = GetNameRecord(notice.stock);
  if (!name) return;
  page_.NotifyViews({NoticeCode::kQuoteChanged, notice.stock, notice.changes});
  hooks_.quote.Run(
      {notice.stock, notice.changes, *name, *GetQuoteRecord(notice.stock), static_record});
}

void QuoteDispatcher::OnBatchEnd() {
  changes_wait_ = true;
  // With the pause on, batches that end at 0, 100 and 200 ms give two repaints, at 0 and at 250
  // ms.
  if (!pause_.isActive()) ShowChanges();
}

void QuoteDispatcher::ShowChanges() {
  changes_wait_ = false;
  // The option is read at each repaint, so a change of it counts from the next one.
  if (FrameOptions::Current().anti_blocked) pause_.start(kAntiBlockedPause);
  page_.NotifyViews({NoticeCode::kBatchEnd});
  hooks_.batch_end.Run();
}

// Not every midnight is seen: the machine may sleep, and before a holiday no market is open. A
// market's own date may be wrong, so it does not count.
void QuoteDispatcher::OnMarketClock() {
  const uint32_t today = DateTimeFields::FromCalendarTime(ChinaNow()).ToYmd();
  const uint32_t before = std::exchange(beijing_date_, today);
  // The first report only stores the date. A clock set back lowers the stored date without running
  // the hooks.
  if (before == 0 || today <= before) return;
  hooks_.new_day.Run();
  subscriptions_.RefreshSubscriptions(true);
}

void QuoteDispatcher::OnMarketStatus(const MarketStatusChanged& change) {
  TMarketData* market = FindMarketByIndex(change.market);
  const bool starts =
      change.new_status == MarketStatus::kRunning && change.old_status != MarketStatus::kRunning;
  // A pending new day is enough by itself, whatever the new status. Clearing the flag keeps the
  // next status change from resetting the market again.
  if (!market || (!starts && !market->NewDayPending())) return;
  market->SetNewDayPending(false);
  reloader_.ResetMarket(change.market);
  subscriptions_.RefreshSubscriptions(false);
}

}  // namespace vexa
