#include "shell/alarms/frame_alarms.h"

#include "core/saving.h"
#include "core/settings/frame_options.h"
#include "marketdata/market/market_table.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "shell/quotes/subscription_planner.h"

namespace vexa {

FrameAlarms::FrameAlarms(FrameHooks& hooks, FramePage& page) {
  hooks.page_window_made.Add([this, &page] { desk_.emplace(*page); });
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
    if (!desk_ || GetMarketCode(market) != market_code::kShfe) return;
    std::ignore = desk_->engine().SaveAlarms();  // They are written again at the close.
    desk_->engine().FindStocksAgain();
  });
  hooks.closing.Add(CloseStage::kAlarms, [this] { Save(); });
}

void FrameAlarms::Save() {
  if (!desk_) return;
  desk_->HideWindows();
  SaveOrTell({"保存预警设置失败。  ", [this] { return desk_->engine().SaveAlarms(); }});
}

}  // namespace vexa
