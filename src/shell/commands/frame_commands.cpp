#include "shell/commands/frame_commands.h"

#include "platform/gui/modal.h"
#include "platform/os/prompt.h"
#include "shell/chrome/page_commands.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/main_frame.h"
#include "shell/frame/view_pulses.h"
#include "shell/menus/frame_menus.h"
#include "ui/dialogs/input_text_dialog.h"
#include "views/modal_scope.h"
#include "views/pages/page_list.h"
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

void StepPeriod(TMFrame& frame, int step) {
  const TMultiViewChild* view = frame.navigator().active_view();
  if (!view || !IsChart(view->type())) return;
  if (std::ranges::any_of(ChartPeriodOrder(), &ChartPeriod::visible)) {
    return frame.navigator().SetActivePeriod(NeighbouringPeriod(view->attr(), step));
  }
  ShowInformation("请先设定周期循环次序。  ");
  frame.menus().Item(MenuId::kCycleOrder).Click();
}

void StepPage(TMFrame& frame, int step) {
  const int count = static_cast<int>(PageTable().size());
  if (count == 0) return;
  // A page that is not in the table comes before the first and after the last.
  const int current = FindPageByPath(frame.page()->path()).value_or(step > 0 ? -1 : count);
  frame.pages().OpenPageAt((current + step + count) % count);
}

void AskForQuotePaging(TMFrame& frame) {
  ViewPulses& pulses = frame.pulses();
  const std::optional<int> seconds = AskForPagingSeconds(frame, pulses.page_seconds());
  if (seconds) pulses.SavePageSeconds(*seconds);
  pulses.set_paging(seconds.value_or(0) != 0);
}

void ToggleFullScreen(TMFrame& frame) {
  frame.setWindowState(frame.windowState() ^ Qt::WindowFullScreen);
  frame.activateWindow();
}

}  // namespace vexa
