#include "dialogs/keys/cycle_order_dialog.h"

#include "platform/os/prompt.h"

namespace vexa {
namespace {

constexpr int kFewestPeriods = 2;

// By ChartCycle.
constexpr const char* kCycleNames[] = {"闪电图", "1分钟",  "3分钟",  "任意分",  "5分钟",
                                       "15分钟", "30分钟", "60分钟", "日线",    "周线",
                                       "月线",   "季线",   "任意天", "120分钟", "240分钟"};
static_assert(std::size(kCycleNames) == kChartCycleCount);

}  // namespace

TCycleOrder::TCycleOrder(QWidget* owner) : Dialog(owner, "CycleOrder", u"周期循环次序") {
  list_->SetMultiSelect(true);
  for (const auto& [cycle, visible] : ChartPeriodOrder()) {
    const int id = static_cast<int>(cycle);
    list_->SetChecked(list_->Add(kCycleNames[id], id), visible);
  }
  SetLayout(
      Column({
          MakeNote(u"按下 F8 键后，周期将按以下次序（由上至下）循环。其中未勾选的周期将被跳过。"),
          Grow(Row({
              list_,
              Column({
                  MakeButton("XPButton1", u"上移", this, [this] { list_->MoveSelected(-1); }),
                  MakeButton("XPButton2", u"下移", this, [this] { list_->MoveSelected(+1); }),
                  Stretch(),
                  MakeOkButton("XPButton3"),
                  MakeCancelButton("XPButton4"),
              }),
          })),
      }),
      {345, 252});
}

CycleOrder TCycleOrder::ListedOrder() const {
  CycleOrder order;
  for (int row = 0; row < std::ssize(order); ++row) {
    order[row] = {static_cast<ChartCycle>(list_->Data(row)), list_->Checked(row)};
  }
  return order;
}

bool TCycleOrder::Commit() {
  const CycleOrder order = ListedOrder();
  if (std::ranges::count_if(order, &ChartPeriod::visible) < kFewestPeriods) {
    ShowWarning("请至少勾选 2 种周期，以实现周期的循环。  ", "错误");
    return false;
  }
  const CycleOrder old_order = std::exchange(ChartPeriodOrder(), order);
  if (SaveCycleOrder()) return true;
  ChartPeriodOrder() = old_order;
  ShowError("保存周期循环次序失败。  ");
  return false;
}

}  // namespace vexa
