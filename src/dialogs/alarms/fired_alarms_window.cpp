#include "dialogs/alarms/fired_alarms_window.h"

#include <QEvent>

#include "dialogs/alarms/alarm.h"
#include "dialogs/alarms/alarm_grid.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr QSize kFiredAlarmsSize{341, 231};

QStringList RowOf(const AlarmData& alarm, const IDS& record) {
  const CalendarTime& at = alarm.fired_at;
  const auto* first_reached = std::ranges::find_if(
      kAlarmConditions,
      [&alarm](const AlarmConditionInfo& info) { return alarm.fired & info.bit; });
  return {record.name.ToQString(),
          Format("%04d-%02d-%02d %02d:%02d", at.year, at.month, at.day, at.hour, at.minute),
          QString::number(record.ToPrice(GetQuoteRecord(alarm.stock)->last), 'f', record.decimals),
          first_reached->reason};
}

}  // namespace

TAlarmWin::TAlarmWin(TAlarm& engine)
    : Dialog(nullptr, "AlarmWin", u"预警系统"),
      engine_(engine),
      grid_(Make<TXPStringGrid>("AlarmGrid")) {
  setWindowFlag(Qt::WindowStaysOnTopHint);
  setAttribute(Qt::WA_QuitOnClose, false);
  SetUpAlarmGrid(*grid_, {{"商品名称", "商品名称商品"},
                          {"报警时间", "0000-00-00 00:00 "},
                          {"当前价格", "00000.00  "},
                          {"报警原因", "金额/持仓上限"}});
  SetLayout(Column({
                Grow(grid_),
                MakeLabel(u"提示: 已经报警过的项目，不会继续报警。\n除非再次对其进行设置。"),
                Row({MakeButton("XPButton4", u"中止声音", &engine, &TAlarm::StopSounds), Stretch(),
                     trend_button_, settings_button_, MakeCancelButton("XPButton3", u"关闭")}),
            }),
            kFiredAlarmsSize);
  connect(&engine, &TAlarm::Changed, this, &TAlarmWin::RefreshGrid);
  RefreshGrid();
}

void TAlarmWin::RefreshGrid() {
  std::vector<QStringList> rows;
  stocks_.clear();
  for (auto alarm = engine_.alarms().rbegin(); alarm != engine_.alarms().rend(); ++alarm) {
    const IDS* record = GetNameRecord(alarm->stock);
    if (alarm->IsArmed() || !record) continue;
    rows.push_back(RowOf(*alarm, *record));
    stocks_.push_back(alarm->stock);
  }
  FillAlarmGrid(*grid_, rows);
}

// What these two lead to would be blocked by a modal box. On Wayland this window is never active.
bool TAlarmWin::event(QEvent* event) {
  const QEvent::Type type = event->type();
  if (type == QEvent::Show || type == QEvent::WindowActivate || type == QEvent::Enter) {
    trend_button_->setDisabled(ModalDialogRunning());
    settings_button_->setDisabled(ModalDialogRunning());
  }
  return Dialog::event(event);
}

void TAlarmWin::ShowTrend() {
  const size_t index = grid_->Row() - 1;
  if (index >= stocks_.size() || ModalDialogRunning()) return;
  Q_EMIT TrendWanted(stocks_[index]);
  hide();
}

void TAlarmWin::ShowSettings() {
  hide();
  Q_EMIT SettingsWanted();
}

}  // namespace vexa
