#include "shell/commands/frame_commands.h"

#include "dialogs/keys/cycle_order_dialog.h"
#include "platform/gui/modal.h"
#include "platform/os/prompt.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/view_pulses.h"
#include "ui/dialogs/input_text_dialog.h"
#include "views/modal_scope.h"
#include "views/panes/multi_view_main.h"

namespace vexa {
namespace {

constexpr int kPeriodCount = kChartCycleCount;

// Some period must be visible.
ChartCycle VisiblePeriodAfter(int position, int step) {
  const CycleOrder& order = ChartPeriodOrder();
  do {
    position = (position + step + kPeriodCount) % kPeriodCount;
  } while (!order[position].visible);
  return order[position].cycle;
}

ChartCycle NeighbouringPeriod(const VIEW_ATTR_15& chart, int step) {
  if (chart.type == ViewType::kTrend && !chart.InTickMode()) return VisiblePeriodAfter(-1, +1);
  const CycleOrder& order = ChartPeriodOrder();
  const ChartCycle current = chart.InTickMode() ? ChartCycle::kTick : ChartCycle{chart.period};
  const auto place = std::ranges::find(order, current, &ChartPeriod::cycle);
  return VisiblePeriodAfter(static_cast<int>(place - order.begin()), step);
}

// Nothing when the user stops the paging.
std::optional<int> AskForPagingSeconds(QWidget& owner, int seconds) {
  constexpr int kMaxDigits = 10;
  auto* dialog = new TInputTextDlg(&owner);
  dialog->Prepare("循环报价时间设定", "请输入秒数:", {}, TInputTextDlg::Mode::kText, kMaxDigits);
  dialog->OfferChoice("开始循环", "停止循环");
  TXPEdit& edit = dialog->edit();
  edit.setText(QString::number(seconds));
  edit.selectAll();
  QObject::connect(dialog, &QDialog::accepted, [&] {
    if (!edit.text().isEmpty()) seconds = std::max(Gbk(edit.text()).view().ToInt(), 0);
  });
  const ModalScope modal;
  return RunModal(dialog) == QDialog::Accepted ? std::optional(seconds) : std::nullopt;
}

}  // namespace

void StepPeriod(QWidget& window, ViewNavigator& navigator, int step) {
  const TMultiViewChild* view = navigator.active_view();
  if (!view || !IsChart(view->type())) return;
  if (std::ranges::any_of(ChartPeriodOrder(), &ChartPeriod::visible)) {
    return navigator.SetActivePeriod(NeighbouringPeriod(view->attr(), step));
  }
  ShowInformation("请先设定周期循环次序。  ");
  EditCycleOrder(window);
}

void EditCycleOrder(QWidget& window) {
  const ModalScope modal;
  RunModal(new TCycleOrder(&window));
}

void AskForQuotePaging(QWidget& window, ViewPulses& pulses) {
  const std::optional<int> seconds = AskForPagingSeconds(window, pulses.page_seconds());
  if (seconds) pulses.SavePageSeconds(*seconds);
  pulses.set_paging(seconds.value_or(0) != 0);
}

void ToggleFullScreen(QWidget& window) {
  window.setWindowState(window.windowState() ^ Qt::WindowFullScreen);
  window.activateWindow();
}

}  // namespace vexa
