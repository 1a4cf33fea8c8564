#include "shell/quotes/quote_dispatcher.h"

#include <utility>

#include "core/time/time_recorder.h"
#include "marketdata/market/lookups.h"
#include "platform/os/clock.h"
#include "platform/os/prompt.h"
#include "shell/frame/main_frame.h"
#include "shell/quotes/market_reloader.h"
#include "shell/quotes/subscription_planner.h"
#include "views/view_notice.h"

namespace vexa {
namespace {

// A quote's latency is stamped on its arrival, and then at the start of each of these.
constexpr uint32_t kArrivalNode = 1;
constexpr QuoteStage kStampedStages[] = {QuoteStage::kStops,     QuoteStage::kOrderPrice,
                                         QuoteStage::kAlarms,    QuoteStage::kHistory,
                                         QuoteStage::kStatusBar, QuoteStage::kLast};

void Stamp(uint32_t node) { TimeRecorder::GetInstance().Record(Pipeline::kQuote, false, node); }

int BeijingHour(int utc_minute_of_day) {
  const auto time = std::chrono::minutes(utc_minute_of_day) + kChinaZone;
  return static_cast<int>(time / std::chrono::hours(1) % kHoursPerDay);
}

}  // namespace

QuoteDispatcher::QuoteDispatcher(TMFrame& frame) : frame_(frame) {
  Mailbox& mailbox = frame.mailbox();
  mailbox.On<QuoteNotice>([this](const auto& notice) { HandleQuoteUpdate(notice, false); });
  mailbox.On<StaticRecordNotice>([this](const auto& in) { HandleQuoteUpdate(in.notice, true); });
  mailbox.On<QuoteBatchEnd>([this](const auto&) { OnPacketEnd(); });
  mailbox.On<MarketTimeChanged>([this](const auto& now) { OnMarketClock(now.utc_minute_of_day); });
  mailbox.On<MarketStatusChanged>([this](const auto& change) { OnMarketStatus(change); });
  mailbox.On<RestartDemanded>([this](const auto&) { OnRestartDemanded(); });

  uint32_t node = kArrivalNode;
  for (const QuoteStage stage : kStampedStages) {
    frame.hooks().quote.Add(stage, [node = ++node](const QuoteUpdate&) { Stamp(node); });
  }
}

void QuoteDispatcher::HandleQuoteUpdate(const QuoteNotice& notice, bool static_record) {
  Stamp(kArrivalNode);
  const IDS* name = GetNameRecord(notice.stock);
  if (!name) return;
  frame_.NotifyViews({NoticeCode::kQuoteChanged, notice.stock, notice.changes});
  frame_.hooks().quote.Run(
      {notice.stock, notice.changes, *name, *GetQuoteRecord(notice.stock), static_record});
}

void QuoteDispatcher::OnPacketEnd() {
  frame_.NotifyViews({NoticeCode::kPacketEnd});
  frame_.hooks().packet_end.Run();
}

void QuoteDispatcher::OnMarketClock(int utc_minute_of_day) {
  const int before = std::exchange(last_market_clock_, utc_minute_of_day);
  if (BeijingHour(before) != kHoursPerDay - 1 || BeijingHour(utc_minute_of_day) != 0) return;
  frame_.hooks().new_day.Run();
  frame_.subscriptions().RefreshSubscriptions(true);
}

void QuoteDispatcher::OnMarketStatus(const MarketStatusChanged& change) {
  TMarketData* market = FindMarketByIndex(change.market);
  if (!market || (change.new_status != MarketStatus::kRunning && !market->NewDayPending())) return;
  market->SetNewDayPending(false);
  frame_.reloader().ResetMarket(change.market);
  frame_.subscriptions().RefreshSubscriptions(false);
}

void QuoteDispatcher::OnRestartDemanded() {
  if (std::exchange(restarting_, true)) return;
  ShowInformation("因系统重要数据升级，客户端必须立刻重启，点击确定完成重启。");
  frame_.CloseForRestart();
}

}  // namespace vexa
