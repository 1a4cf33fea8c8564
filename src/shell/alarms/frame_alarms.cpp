/*
 * Ties the alarm desk to the events of the frame. The desk exists only once the page window has
 * been made, so hooks that may run earlier test for it. From then on quotes go to the alarm
 * engine, armed alarms add their instruments to the subscriptions, and changes are saved by a
 * posted task and again at closing.
 */
#include "shell/alarms/frame_alarms.h"

#include "core/saving.h"
#include "core/settings/frame_options.h"
#include "platform/os/unasked.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "shell/quotes/subscription_planner.h"

namespace vexa {
namespace {

constexpr char kAlarmsNotSaved[] = "保存预警设置失败。  ";

}  // namespace

FrameAlarms::FrameAlarms(FrameHooks& hooks, FramePage& page) {
  hooks.page_window_made.Add([this, &page] {
    desk_.emplace(*page);
    QObject::connect(&desk_->engine(), &TAlarm::Changed, [this] { SaveSoon(); });
  });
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
    if (desk_) desk_->BeginDay();
  });
  hooks.after_blocks_rebuilt.Add([this](uint8_t) {
    if (desk_) desk_->engine().FindStocksAgain();
  });
  hooks.closing.Add(CloseStage::kAlarms, [this] { SaveAtClose(); });
}

// Not amid a quote or an edit. A full disk is told once, and not again with every alarm that fires.
void FrameAlarms::SaveSoon() {
  PostTask(FrameHandle(), [this] {
    // The desk needs no test here, as the signal that leads to this task comes from its own
    // engine.
    const bool failed = !desk_->engine().SaveAlarms();
    // The exchange stores the new result and yields the previous one. Two failures in a row are
    // told once; a success between them makes the second be told too.
    if (std::exchange(last_save_failed_, failed) || !failed) return;
    ShowUnasked(kAlarmsNotSaved, "错误", PromptIcon::kError);
  });
}

void FrameAlarms::SaveAtClose() {
  if (!desk_) return;
  desk_->HideWindows();
  SaveOrTell({kAlarmsNotSaved, [this] { return desk_->engine().SaveAlarms(); }});
}

}  // namespace vexa
