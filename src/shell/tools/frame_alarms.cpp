#include "shell/tools/frame_alarms.h"

#include <algorithm>

#include "core/frame_options.h"
#include "platform/os/prompt.h"
#include "shell/frame/main_frame.h"
#include "shell/quotes/subscription_planner.h"

namespace vexa {
namespace {

bool HasAlarmIn(const TAlarm& engine, uint8_t market_index) {
  return std::ranges::any_of(
      engine.alarms(), [=](const AlarmData& alarm) { return alarm.stock.market == market_index; });
}

}  // namespace

FrameAlarms::FrameAlarms(TMFrame& frame) {
  FrameHooks& hooks = frame.hooks();
  hooks.page_window_made.Add([this, &frame] { desk_.emplace(*frame.page()); });
  hooks.quote.Add(QuoteStage::kAlarms, [this](const QuoteUpdate& update) {
    if (desk_ && FrameOptions::Current().alarms_on) {
      desk_->engine().CheckQuote(update.stock, update.quote);
    }
  });
  hooks.subscription_sources.Add([this](WantedStocks& wanted) {
    if (!desk_) return;
    for (const AlarmData& alarm : desk_->engine().alarms()) {
      if (alarm.IsArmed()) wanted.AddSubscription(alarm.stock);
    }
  });
  hooks.new_day.Add([this] {
    if (desk_) desk_->engine().RearmAll();
  });
  hooks.after_blocks_rebuilt.Add([this](uint8_t market) {
    if (desk_ && HasAlarmIn(desk_->engine(), market)) desk_->engine().FindStocksAgain();
  });
  hooks.closing.Add(CloseStage::kAlarms, [this] { Save(); });
}

void FrameAlarms::Save() {
  if (!desk_) return;
  desk_->HideWindows();
  if (!desk_->engine().SaveAlarms()) ShowError("保存预警设置失败。  ");
}

}  // namespace vexa
