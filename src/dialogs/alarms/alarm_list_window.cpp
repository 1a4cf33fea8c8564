/*
 * Shows the engine's alarms in a grid, with menus and a tool bar to add, edit and delete them. The
 * window keeps no list of its own: its commands change the engine, whose Changed signal has
 * RefreshGrid rebuild the rows. Grid row n is alarm n - 1, on which both the selection and the
 * bells rely. Commands that open a box must allow for the list, or the window itself, having
 * changed by the time it closes.
 */
#include "dialogs/alarms/alarm_list_window.h"

#include <QMenuBar>
#include <QPointer>
#include <QToolBar>

#include "dialogs/alarms/alarm.h"
#include "dialogs/alarms/alarm_editor.h"
#include "dialogs/alarms/alarm_grid.h"
#include "dialogs/blocks/stock_picker.h"
#include "marketdata/market/lookups.h"
#include "marketdata/market/shown_facts.h"
#include "platform/gui/paint/canvas.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"

namespace vexa {
namespace {

// After the code, the name and the limits.
constexpr int kStatusColumn = 2 + std::size(kAlarmConditions);
constexpr int kHeight = 316;
constexpr Color kArmedColor = Rgb(46, 160, 67);
constexpr Color kFiredColor = Rgb(224, 49, 49);

// The points are offsets from the cell's centre: the body is 12 wide, from 6 above to 3 below, and
// the clapper is a small block under it.
void DrawBell(Canvas& canvas, const Rect& cell, Color color) {
  const QPoint at = cell.Center();
  canvas.Polygon({at + QPoint(-1, -6), at + QPoint(1, -6), at + QPoint(3, -3), at + QPoint(4, 1),
                  at + QPoint(6, 3), at + QPoint(-6, 3), at + QPoint(-4, 1), at + QPoint(-3, -3)},
                 color, Pen::Smooth(color));
  canvas.Fill({at + QPoint(-1, 5), QSize(3, 2)}, color);
}

QStringList RowOf(const AlarmData& alarm) {
  const IDS* record = GetNameRecord(alarm.stock);
  // Two blank cells stand in for an unknown instrument, so that the limits stay in their columns.
  // The status cell gets no text, as its bell is drawn.
  QStringList cells(2);
  if (record) cells = {DisplayCode(alarm.stock).ToQString(), record->name.ToQString()};
  for (const AlarmConditionInfo& info : kAlarmConditions) cells << alarm.LimitText(info.condition);
  return cells;
}

}  // namespace

TAlartfm::TAlartfm(QWidget* owner, TAlarm& engine)
    : Dialog(owner, "Alartfm", u"预警设置"),
      engine_(engine),
      grid_(Make<TXPStringGrid>("BaseGrid")),
      tool_bar_(Make<QToolBar>("ToolBar1")) {
  setWindowFlags(windowFlags() | Qt::WindowStaysOnTopHint | Qt::WindowMaximizeButtonHint);
  TXPCheckBox* sound = MakeCheckBox("CBSound", u"预警时播放声音", engine.sound_on());
  connect(sound, &TXPCheckBox::toggled, &engine, &TAlarm::set_sound_on);
  SetUpGrid();
  // Comes after SetUpGrid, whose minimum width enters the size hint used below, and before the
  // menus, which need the layout.
  SetContent(this, Column({Grow(grid_), sound, tool_bar_}));
  MakeMenusAndToolBar();
  resize(sizeHint().width(), kHeight);

  connect(&engine, &TAlarm::Changed, this, &TAlartfm::RefreshGrid);
  RefreshGrid();
}

void TAlartfm::SetUpGrid() {
  // The widths are those of these samples.
  SetUpAlarmGrid(*grid_, {{"代码", "m2703-C-2800 "},
                          {"名称", "商商商商商商"},
                          {kAlarmConditions[kUpperPrice].title, "商商商商"},
                          {kAlarmConditions[kLowerPrice].title, "商商商商"},
                          {kAlarmConditions[kTickVolume].title, "商商商商"},
                          {kAlarmConditions[kDayVolume].title, "商商商商商"},
                          {kAlarmConditions[kAmountOrInterest].title, "商商商商商商商商"},
                          {"状态", "商商"}});
  connect(grid_, &TDrawGrid::OnDblClick, this, &TAlartfm::Modify);
  connect(grid_, &TDrawGrid::OnDrawCell, this, [this](Canvas& canvas, int col, int row, Rect cell) {
    // Leaves out the title row and the blank row of an empty list, for which there is no alarm to
    // look up.
    if (col != kStatusColumn || row < 1 || row > std::ssize(engine_.alarms())) return;
    DrawBell(canvas, cell, engine_.alarms()[row - 1].IsArmed() ? kArmedColor : kFiredColor);
  });
}

void TAlartfm::MakeMenusAndToolBar() {
  tool_bar_->addAction("添加", this, &TAlartfm::Add);
  tool_bar_->addAction("修改", this, &TAlartfm::Modify);
  tool_bar_->addAction("删除", this, &TAlartfm::Delete);
  tool_bar_->addSeparator();
  tool_bar_->addAction("清空列表", this, &TAlartfm::Clear);
  tool_bar_->addAction("报警记录", this, &TAlartfm::FiredAlarmsWanted);

  auto* menus = new QMenuBar;
  layout()->setMenuBar(menus);
  QMenu* control = menus->addMenu("控制(&C)");
  control->addAction("报警记录(&W)", this, &TAlartfm::FiredAlarmsWanted);
  control->addSeparator();
  control->addAction("添加行(&A)", this, &TAlartfm::Add);
  control->addAction("删除行(&D)", this, &TAlartfm::Delete);
  control->addAction("清空列表(&E)", this, &TAlartfm::Clear);
  control->addSeparator();
  // Hides the window and does not destroy it, so it can be shown again as it was.
  control->addAction("关闭(&C)", this, &TAlartfm::hide);

  QAction* tool_bar = menus->addMenu("显示(&V)")->addAction("工具栏(&T)");
  tool_bar->setCheckable(true);
  tool_bar->setChecked(true);
  connect(tool_bar, &QAction::toggled, tool_bar_, &QToolBar::setVisible);
}

void TAlartfm::RefreshGrid() {
  std::vector<QStringList> rows;
  for (const AlarmData& alarm : engine_.alarms()) rows.push_back(RowOf(alarm));
  FillAlarmGrid(*grid_, rows);
}

std::optional<size_t> TAlartfm::SelectedAlarm() const {
  // Row 0, the titles, wraps round to a huge index and so fails the test below, as does the blank
  // row of an empty list.
  const size_t index = grid_->Row() - 1;
  return index < engine_.alarms().size() ? std::optional(index) : std::nullopt;
}

void TAlartfm::Add() {
  if (!HasRoomForAlarm(engine_)) return;
  // Two modal boxes follow, and the engine may be gone when they close.
  const QPointer<TAlarm> engine = &engine_;
  const auto picked = TSelStockDlg::Pick(*this, {.block = BlockId::kFirst});
  if (!picked) return;
  AlarmData alarm = AlarmData::On(picked->stock);
  if (TModifyAlert::Edit(*this, alarm) && engine) engine->AddAlarm(alarm);
}

void TAlartfm::Modify() {
  const auto index = SelectedAlarm();
  if (!index) return;
  const QPointer<TAlartfm> alive = this;
  AlarmData alarm = engine_.TakeForEdit(*index);
  // The result is not needed: after a cancel the alarm is unchanged and is put back as it was.
  TModifyAlert::Edit(*this, alarm);
  // The alarm returns at the end of the list, and the grid has been rebuilt by then, so the
  // selection follows it to the last row. If the alarm went to the waiting ones, the selection is
  // left alone.
  if (alive && engine_.PutBack(alarm)) grid_->SetRow(grid_->RowCount() - 1);
}

void TAlartfm::Delete() {
  const auto index = SelectedAlarm();
  if (!index) return;
  // The texts identify the alarm after the question, when the index alone might mean another one.
  const QStringList row = RowOf(engine_.alarms()[*index]);
  if (!Confirm(Format("删除 %s ？  ", row[1]))) return;
  // The list may have been loaded again behind the box.
  if (*index < engine_.alarms().size() && RowOf(engine_.alarms()[*index]) == row) {
    engine_.DeleteAlarm(*index);
  }
}

void TAlartfm::Clear() {
  // An empty list is left without a question.
  if (!engine_.alarms().empty() && Confirm("删除全部项目？  ")) engine_.Clear();
}

}  // namespace vexa
