#include "shell/commands/frame_commands.h"

#include "core/configure_mgr.h"
#include "platform/gui/modal.h"
#include "platform/os/prompt.h"
#include "shell/chrome/page_commands.h"
#include "shell/commands/view_navigator.h"
#include "shell/frame/main_frame.h"
#include "shell/frame/view_pulses.h"
#include "shell/menus/frame_menus.h"
#include "ui/layout/dialog.h"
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

class QuotePagingDialog : public Dialog {
 public:
  QuotePagingDialog(QWidget& owner, int& seconds)
      : Dialog(&owner, "InputTextDlg", u"循环报价时间设定"), seconds_(seconds) {
    TXPButton* stop = MakeButton("Button2", u"停止循环");
    connect(stop, &TXPButton::clicked, this, &QDialog::reject);
    SetLayout(Column({MakeNote(u"请输入秒数:"), edit_, Stretch(),
                      Row({Stretch(), MakeOkButton("Button1", u"开始循环"), stop, Stretch()})}),
              {353, 102});
    edit_->setText(QString::number(seconds));
    edit_->selectAll();
    edit_->setFocus();
  }

 private:
  static constexpr int kMaxDigits = 10;

  bool Commit() override {
    if (!edit_->text().isEmpty()) seconds_ = std::max(Gbk(edit_->text()).view().ToInt(), 0);
    return true;
  }

  int& seconds_;
  TXPEdit* edit_ = MakeEdit("Edit1", kMaxDigits);
};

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
  int seconds = pulses.page_seconds();
  const ModalScope modal;
  const bool start = RunModal(new QuotePagingDialog(frame, seconds)) == QDialog::Accepted;
  if (start) {
    ConfigureMgr::GetInstance().SetInt(ConfigFile::kSetting, "Parameter", "PageTime", seconds);
    pulses.LoadRefreshTiming();
  }
  pulses.set_paging(start && seconds != 0);
}

void ToggleFullScreen(TMFrame& frame) {
  frame.setWindowState(frame.windowState() ^ Qt::WindowFullScreen);
  frame.activateWindow();
}

}  // namespace vexa
