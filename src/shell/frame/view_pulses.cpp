/*
 * Turns the count of seconds into timer notices for the views. Three beats, each with its own
 * interval and last firing, decide when a notice to all views is due, while charts get one every
 * second. The intervals are read from the settings at construction and again after the page
 * interval is saved.
 */
#include "shell/frame/view_pulses.h"

#include "core/compare.h"
#include "core/settings/configure_mgr.h"
#include "core/settings/int_setting.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

constexpr IntSetting kSortSeconds{ConfigFile::kSetting, "Parameter", "SortTime", 30};
constexpr IntSetting kPageSeconds{ConfigFile::kSetting, "Parameter", "PageTime", 15};
constexpr IntSetting kRefreshSeconds{ConfigFile::kSetting, "Parameter", "RefreshTime", 30};

}  // namespace

ViewPulses::ViewPulses(FrameHooks& hooks, FramePage& page) : page_(page) {
  LoadRefreshTiming();
  hooks.each_second.Add(SecondStage::kViews, [this](uint32_t second) { OnSecond(second); });
}

void ViewPulses::LoadRefreshTiming() {
  sort_.interval = kSortSeconds.Get();
  turn_page_.interval = kPageSeconds.Get();
  refresh_.interval = kRefreshSeconds.Get();
}

void ViewPulses::SavePageSeconds(int seconds) {
  kPageSeconds.SetOrTell(seconds);
  // Read back rather than assigned, so the beats follow what the settings hold.
  LoadRefreshTiming();
}

// Asking changes the state: a true answer starts the next interval, so ask only when the notice
// will really be sent.
bool ViewPulses::Beat::IsDue(uint32_t second) {
  if (!TicksElapsed(last, second, static_cast<uint32_t>(interval))) return false;
  last = second;
  return true;
}

void ViewPulses::OnSecond(uint32_t second) {
  if (sort_.IsDue(second)) Notify(TimerPulse::kSort);
  // While paging is off the beat is not asked and its start stays put, so the idle time counts
  // towards the first turn after paging is switched on.
  if (paging_ && turn_page_.IsDue(second)) Notify(TimerPulse::kTurnPage);
  if (refresh_.IsDue(second)) Notify(TimerPulse::kRefresh);
  page_.ForEachView([](TMultiViewChild& view) {
    if (!IsChart(view.type())) return;
    // Sent straight to the view, so the before_views_notified listeners are not run every second
    // for it.
    view.Notify({.code = NoticeCode::kTimer, .pulse = TimerPulse::kChartSecond});
  });
}

void ViewPulses::Notify(TimerPulse pulse) {
  page_.NotifyViews({.code = NoticeCode::kTimer, .pulse = pulse});
}

}  // namespace vexa
