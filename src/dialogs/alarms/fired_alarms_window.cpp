/*
 * Alarms that have fired are shown newest first, with today's, read from the engine at each
 * refresh, above those kept from earlier days. A refresh rebuilds the rows and stocks_ together,
 * so that a row number leads to its stock, and then puts the selection back by stock. Because rows
 * may move under the pointer, their former places are kept for presses, and the way to the chart
 * is held back for a time after the selected alarm has gone.
 */
#include "dialogs/alarms/fired_alarms_window.h"

#include <QEvent>

#include "core/no_value.h"
#include "dialogs/alarms/alarm.h"
#include "dialogs/alarms/alarm_grid.h"
#include "marketdata/market/lookups.h"
#include "platform/os/format.h"
#include "ui/window/press_note.h"
#include "views/modal_scope.h"

namespace vexa {
namespace {

constexpr QSize kFiredAlarmsSize{341, 231};
constexpr int kFirstRow = 1;

QStringList RowOf(const AlarmData& alarm, const IDS& record) {
  const CalendarTime& at = alarm.fired_at;
  // Of several conditions reached, only the first in the order of kAlarmConditions gives the
  // reason.
  const auto* first_reached = std::ranges::find_if(
      kAlarmConditions,
      [&alarm](const AlarmConditionInfo& info) { return alarm.fired & info.bit; });
  // When the last price is zero, the price kept when the alarm fired is shown instead.
  const int32_t last = ValueOrZero(GetQuoteRecord(alarm.stock)->last);
  return {
      record.name.ToQString(),
      Format("%04d-%02d-%02d %02d:%02d", at.year, at.month, at.day, at.hour, at.minute),
      QString::number(record.ToPrice(last ? last : alarm.last_when_fired), 'f', record.decimals),
      first_reached->reason};
}

// The newest of the list first.
std::vector<AlarmData> FiredToday(const TAlarm& engine) {
  std::vector<AlarmData> fired(engine.alarms().rbegin(), engine.alarms().rend());
  std::erase_if(fired, &AlarmData::IsArmed);
  return fired;
}

}  // namespace

TAlarmWin::TAlarmWin(TAlarm& engine)
    : Dialog(nullptr, "AlarmWin", u"预警系统"),
      engine_(engine),
      grid_(Make<TXPStringGrid>("AlarmGrid")) {
  setWindowFlag(Qt::WindowStaysOnTopHint);
  // Qt may then end the program on closing its last other window even while this one is open.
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
  connect(grid_, &TDrawGrid::OnMouseDown, this,
          [this](Qt::MouseButton, QPoint point) { OnPress(point); });
  connect(&engine, &TAlarm::Changed, this, &TAlarmWin::RefreshGrid);
  RefreshGrid();
}

void TAlarmWin::RefreshGrid() {
  const bool in_sight = isVisible() && !isMinimized();
  // Read before stocks_ is cleared, since the row means nothing afterwards. Out of sight, the
  // selection is dropped, which puts it on the first row below.
  const STKPTR selected = in_sight ? StockInRow(grid_->Row()) : STKPTR();
  // Needs the old stocks_ and the old grid, so it comes before both are refilled.
  if (in_sight) KeepPlaces();
  std::vector<QStringList> rows;
  stocks_.clear();
  const auto add = [&](const AlarmData& alarm) {
    const IDS* record = GetNameRecord(alarm.stock);
    if (!record) return;
    rows.push_back(RowOf(alarm, *record));
    stocks_.push_back(alarm.stock);
  };
  std::ranges::for_each(FiredToday(engine_), add);
  for (AlarmData& alarm : of_earlier_days_) {
    // Looked up afresh at each refresh. An alarm whose stock has no name record gets no row but
    // stays in of_earlier_days_.
    alarm.stock = alarm.FindStock();
    add(alarm);
  }
  FillAlarmGrid(*grid_, rows);
  const std::optional<int> row = FindRow(selected);
  // The row is left alone in this case, so another alarm may now lie under the selection.
  // ShowTrend does nothing but tell the user while replaced_ runs.
  if (selected.IsValid() && !row) replaced_.Begin();
  if (row || !selected.IsValid()) grid_->SetRow(row.value_or(kFirstRow));
}

void TAlarmWin::KeepForNextDay() {
  // After the user has closed the window, today's alarms are not carried over. Hidden for a chart,
  // it still collects them.
  if (is_closed_) return;
  const std::vector<AlarmData> fired = FiredToday(engine_);
  of_earlier_days_.insert(of_earlier_days_.begin(), fired.begin(), fired.end());
}

void TAlarmWin::showEvent(QShowEvent* event) {
  is_closed_ = false;
  Dialog::showEvent(event);
}

void TAlarmWin::done(int result) {
  is_closed_ = true;
  // Earlier days' alarms fill the end of the table, so the rows below the visible part are counted
  // from their end. With 31 rows including the title, top row 11 and 10 visible, rows 21 to 30 are
  // unseen: of 15 earlier alarms the first 5 go and 10 stay.
  const int below = grid_->RowCount() - grid_->TopRow() - grid_->VisibleRowCount();
  const auto unseen = std::clamp<ptrdiff_t>(below, 0, std::ssize(of_earlier_days_));
  of_earlier_days_.erase(of_earlier_days_.begin(), of_earlier_days_.end() - unseen);
  Dialog::done(result);
}

std::optional<int> TAlarmWin::FindRow(STKPTR stock) const {
  const auto found = std::ranges::find(stocks_, stock);
  if (found == stocks_.end()) return std::nullopt;
  return kFirstRow + static_cast<int>(found - stocks_.begin());
}

STKPTR TAlarmWin::StockInRow(int row) const {
  const int index = row - kFirstRow;
  return index >= 0 && index < std::ssize(stocks_) ? stocks_[index] : STKPTR();
}

void TAlarmWin::KeepPlaces() {
  std::vector<PlacesBefore::Place> places;
  for (int row = kFirstRow; const STKPTR stock : stocks_) {
    places.push_back({grid_->RowRect(row++), stock});
  }
  places_.Keep(std::move(places));
}

void TAlarmWin::OnPress(QPoint point) {
  // The grid's own choice follows the rows as they lie now. The stock that places_ gives takes
  // precedence, if it still has a row.
  const STKPTR aimed = places_.Aimed(point, StockInRow(grid_->MouseToCell(point).row));
  if (const std::optional<int> row = FindRow(aimed)) grid_->SetRow(*row);
}

// What these two lead to would be blocked by a modal box. On Wayland this window is never active.
bool TAlarmWin::event(QEvent* event) {
  const QEvent::Type type = event->type();
  if (type == QEvent::Show || type == QEvent::WindowActivate || type == QEvent::Enter) {
    // The buttons are brought up to date only at these events, so ShowTrend asks again when
    // pressed.
    trend_button_->setDisabled(ModalDialogRunning());
    settings_button_->setDisabled(ModalDialogRunning());
  }
  return Dialog::event(event);
}

void TAlarmWin::ShowTrend() {
  const STKPTR stock = StockInRow(grid_->Row());
  if (!stock.IsValid() || ModalDialogRunning()) return;
  if (replaced_.IsRunning()) return TellHeldBack(*trend_button_, "列表已变动，操作未执行");
  // Before the chart has the keyboard: the desktop gives that to another program with this window.
  hide();
  Q_EMIT TrendWanted(stock);
}

void TAlarmWin::ShowSettings() {
  // Hiding does not pass through done, so is_closed_ stays false and the alarms of earlier days
  // are kept.
  hide();
  Q_EMIT SettingsWanted();
}

}  // namespace vexa
