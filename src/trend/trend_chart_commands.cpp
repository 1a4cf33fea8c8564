// What the user asks of the intraday chart: its modes, recall, overlays and its menu.
#include "chart/chart_menu.h"
#include "core/keys/hot_keys.h"
#include "platform/gui/modal.h"
#include "trend/trend_chart.h"
#include "ui/dialogs/date_picker_dialog.h"
#include "views/modal_scope.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

std::optional<DateTimeFields> AskForRecallDate(QWidget& owner) {
  const ModalScope modal;
  auto* dialog = new TDatePickerDlg(&owner);
  std::optional<DateTimeFields> chosen;
  QObject::connect(dialog, &QDialog::accepted, dialog, [&chosen, dialog] {
    chosen.emplace(dialog->date().year(), dialog->date().month(), dialog->date().day());
  });
  RunModal(dialog);
  return chosen;
}

int SlotCount(const CMultiTrend& days) {
  int count = 0;
  for (const TrendAxis& axis : days.Axes()) count += axis.point_count();
  return count;
}

}  // namespace

void TRendForm::SetTickMode(bool on) {
  if (on == attr_.InTickMode()) return;
  if (on) {
    EndOverlays();
    days_.Recall({});
    attr_.flags &= ~kRecalledTrendFlag;
    ticks_.Restart();
    agents().HoldDayTicks();
  }
  TDrawView::SetTickMode(on);
  input_.HideCursor();
  RecalcAndPaint();
  if (active()) UpdateFrameCommands();
}

void TRendForm::HistoryRecall(int tag) {
  if (tag != kRecallChosenDate) return Recall({.days = tag + 1});
  const std::optional<DateTimeFields> date = AskForRecallDate(*this);
  if (date && !closed()) RecallDay(*date);
}

void TRendForm::Recall(const RecallRange& range) {
  if (range.last && initialised()) StoreViewData();
  SetTickMode(false);
  const bool had_overlays = !days_.overlays().empty();
  const int slots = SlotCount(days_);
  days_.Recall(range);
  if (had_overlays) Post(FrameHandle(), Msg::kRefreshSubscriptions);
  RecalcAndPaint();
  input_.KeepMinute(SlotCount(days_) - slots);
}

void TRendForm::AskForOverlay() {
  if (days_.overlays().full()) return;
  const ModalScope modal;
  const std::optional<PickedStock> picked =
      page().host().PickStock(*this, {PickerMode::kTrendOverlay, attr_.current_block, attr_.stock});
  if (!picked || closed()) return;
  if (attr_.InTickMode() || days_.recalled()) Recall({});
  const OverlayAnswer answer = days_.AddOverlay(picked->stock);
  if (answer == OverlayAnswer::kAxisTooLong) Post(FrameHandle(), Msg::kOverlayRefused);
  if (answer != OverlayAnswer::kAdded) return;
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
  RecalcAndPaint();
}

void TRendForm::EndOverlays() {
  if (days_.overlays().empty()) return;
  days_.overlays().Clear();
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
  RecalcAndPaint();
}

void TRendForm::SetTickZoom(int level) {
  ticks_.SetZoom(level);
  if (attr_.InTickMode()) RecalcAndPaint();
}

void TRendForm::ScrollTicks(int trades) {
  ticks_.Scroll(trades, agents().day_ticks()->GetBuffer<TickRecord>().size(),
                GetChartRect().Width());
  RecalcAndPaint();
}

void TRendForm::HandleViewCommand(Command command) {
  switch (command) {
    case Command::kTickList:
    case Command::kTickListTyped:
      return ShowPanelTab(PanelTab::kTicks);
    case Command::kPriceVolume:
    case Command::kPriceVolumeTyped:
      return ShowPanelTab(PanelTab::kPriceVolume);
    case Command::kOverlay:
      return AskForOverlay();
    default:
      return;
  }
}

void TRendForm::ExtendMenu(ChartMenu& menu) {
  menu.InsertBefore("Nanaly", CaptionWithHotKey("商品叠加", Command::kOverlay),
                    [this] { AskForOverlay(); })
      .SetName("N13")
      .SetEnabled(!days_.overlays().full());
  for (const char* name : {"Nanaly", "N9", "N10"}) menu.Item(name).SetVisible(false);
  for (const char* name : {"N7", "N8"}) {
    const auto count = static_cast<int>(menu.Item(name).Tag());
    const auto choose = [this, count] {
      pane().data.chart.trend_window_count = count;
      RecalcAndPaint();
    };
    menu.Bind(name, choose).SetChecked(count == WindowCount());
  }
}

}  // namespace vexa
