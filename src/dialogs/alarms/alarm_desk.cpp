/*
 * Joins the alarm engine to its settings window and its window of fired alarms. Each window is
 * made at its first use and then kept, and its signals lead back here to open the other window or
 * a chart. A hit reaches the screen in two steps: the engine's signal posts a message, and the
 * mailbox shows the window when that message arrives.
 */
#include "dialogs/alarms/alarm_desk.h"

#include <QPointer>

#include "core/settings/frame_options.h"
#include "dialogs/alarms/alarm_editor.h"
#include "dialogs/alarms/alarm_list_window.h"
#include "dialogs/alarms/fired_alarms_window.h"
#include "platform/gui/unasked_window.h"
#include "platform/os/prompt.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/view_switching.h"

namespace vexa {
namespace {

void BringUp(QWidget& window) {
  // Only the minimized flag is removed, so a maximized window comes back maximized.
  window.setWindowState(window.windowState() & ~Qt::WindowMinimized);
  window.show();
  window.raise();
  window.activateWindow();
}

}  // namespace

void OfferToSwitchAlarmsOn() {
  // A reference, so the answer goes straight into the frame's options.
  bool& alarms_on = FrameOptions::Current().alarms_on;
  if (!alarms_on) alarms_on = Confirm("预警功能已禁用。要启用吗?  ");
}

AlarmDesk::AlarmDesk(TMultiViewMain& page) : page_(page) {
  QObject::connect(&engine_, &TAlarm::Fired, [this] { OnFired(); });
  mailbox_.On(Msg::kAlarmFired, [this] { ShowUnasked(FiredAlarms()); });
}

// Defined here because the header only declares the two window classes, and unique_ptr needs them
// complete to delete them.
AlarmDesk::~AlarmDesk() = default;

void AlarmDesk::ShowSettings() {
  // The window opens whatever the answer is.
  OfferToSwitchAlarmsOn();
  if (!settings_) {
    settings_ = std::make_unique<TAlartfm>(page_.window(), engine_);
    QObject::connect(settings_.get(), &TAlartfm::FiredAlarmsWanted, [this] { ShowFiredAlarms(); });
  }
  BringUp(*settings_);
}

void AlarmDesk::ShowFiredAlarms() { BringUp(FiredAlarms()); }

TAlarmWin& AlarmDesk::FiredAlarms() {
  if (!fired_) {
    fired_ = std::make_unique<TAlarmWin>(engine_);
    // Also if the user opens it first: the desktop learns of this only when it is made.
    fired_->setAttribute(Qt::WA_ShowWithoutActivating);
    QObject::connect(fired_.get(), &TAlarmWin::SettingsWanted, [this] { ShowSettings(); });
    QObject::connect(fired_.get(), &TAlarmWin::TrendWanted, [this](STKPTR s) { ShowTrend(s); });
  }
  // Done on each call, not just the first, since prices have moved on since the window was last
  // shown.
  fired_->RefreshGrid();
  return *fired_;
}

void AlarmDesk::HideWindows() {
  if (settings_) settings_->hide();
  if (fired_) fired_->hide();
}

void AlarmDesk::BeginDay() {
  // Must come before RearmAll, which wipes from each alarm the fact and the time of its firing.
  if (fired_) fired_->KeepForNextDay();
  engine_.RearmAll();
}

void AlarmDesk::AddAlarmFor(QWidget& owner, STKPTR stock) {
  if (!HasRoomForAlarm(engine_)) return;
  // The editor is modal and runs its own event loop, in which the engine may be destroyed; the
  // pointer is then null and the alarm is dropped.
  const QPointer<TAlarm> engine = &engine_;
  AlarmData alarm = AlarmData::On(stock);
  if (TModifyAlert::Edit(owner, alarm) && engine) engine->AddAlarm(alarm);
}

// The window comes up after the quotes, not in the middle of it. An open one may be covered.
void AlarmDesk::OnFired() {
  if (engine_.popup_on()) Post(mailbox_.handle(), Msg::kAlarmFired);
}

void AlarmDesk::ShowTrend(STKPTR stock) {
  VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kTrend);
  attr.stock = stock;
  ShowInViewOfItsType(page_, attr);
  if (TMultiViewChild* chart = page_.active_view()) FollowTickPreference(*chart);
  BringUp(*page_.window());
}

}  // namespace vexa
