#include "shell/commands/view_router.h"

#include "chart/kline/kline_chart.h"
#include "dialogs/blocks/block_list_dialog.h"
#include "dialogs/blocks/stock_picker.h"
#include "indicator/dialogs/formula_dialogs.h"
#include "platform/os/prompt.h"
#include "shell/alarms/frame_alarms.h"
#include "shell/commands/block_editing.h"
#include "shell/commands/settings_commands.h"
#include "shell/frame/frame_hooks.h"
#include "shell/frame/frame_page.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/view_switching.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

template <Message T>
void RelayToViews(Mailbox& mailbox, FramePage& page) {
  mailbox.On<T>([&page](const T& message) {
    page.ForEachView([&](TMultiViewChild& view) { Send(view.handle(), message); });
  });
}

}  // namespace

ViewRouter::ViewRouter(QWidget& window, FrameHooks& hooks, Mailbox& mailbox, FramePage& page,
                       FrameAlarms& alarms, SettingsCommands& settings)
    : window_(window), hooks_(hooks), page_(page), alarms_(alarms), settings_(settings) {
  mailbox.On(Msg::kStyleChanged, [this] {
    page_.ReloadStyle();
    Send(FrameHandle(), Msg::kRefreshSubscriptions);
  });
  mailbox.On(Msg::kViewOptionsChanged,
             [this] { page_.ForEachView(&TMultiViewChild::ReloadViewOptions); });
  mailbox.On<ChartSettingChanged>([this](const ChartSettingChanged& changed) {
    page_.ForEachView([&](TMultiViewChild& view) { view.OnChartSettingChanged(changed.setting); });
  });
  mailbox.On<OpenViewRequest>([this](const OpenViewRequest& request) {
    if (page_) OpenView(*page_, request.attr);
  });
  mailbox.On<LinkedViewChanged>([this](const auto& changed) { ShowInLinkedCharts(changed.view); });
  mailbox.On(Msg::kReinitActiveChart, [this] {
    TMultiViewChild* view = page_.active_view();
    if (view && IsChart(view->type())) view->InitView();
  });
  mailbox.On(Msg::kOverlayRefused, [] { ShowError("叠加品种后时间轴大于1天，无法完成叠加。"); });
  RelayToViews<FormulaEdited>(mailbox, page);
  RelayToViews<FormulaParametersChanged>(mailbox, page);
  mailbox.On<BlockDeleted>([this](const BlockDeleted& deleted) {
    page_.ForEachView([&](TMultiViewChild& view) { view.OnBlockDeleted(deleted.block); });
  });
}

void ViewRouter::NotifyViews(const ViewNotice& notice) { page_.NotifyViews(notice); }

void ViewRouter::ShowViewCommands(ViewType type) { hooks_.show_view_commands.Run(type); }

void ViewRouter::ReleasePeriodButtons(bool press_report) {
  hooks_.release_period_buttons.Run(press_report);
}

void ViewRouter::PressPeriodButton(std::optional<ChartCycle> period) {
  hooks_.press_period_button.Run(period);
}

void ViewRouter::OnPageSavedAs(int position) { hooks_.page_saved_as.Run(position); }

std::optional<BlockId> ViewRouter::ChooseBlock(QWidget& owner) {
  return TEdtBlk::Pick(owner, BlockKind::kMarket, BlockKind::kMix);
}

std::optional<BlockId> ViewRouter::ChooseUserBlock(QWidget& owner) {
  return TEdtBlk::PickUserBlock(owner);
}

void ViewRouter::EditUserBlocks() { vexa::EditUserBlocks(window_, page_); }

std::optional<PickedStock> ViewRouter::PickStock(QWidget& owner, const PickerSetup& setup) {
  return TSelStockDlg::Pick(owner, setup);
}

void ViewRouter::AddAlarm(QWidget& owner, STKPTR stock) {
  alarms_.desk().AddAlarmFor(owner, stock);
}

void ViewRouter::EditOptions(TMultiViewChild& view) { settings_.EditViewOptions(view); }

void ViewRouter::ShowInLinkedCharts(const TMultiViewChild& leader) {
  if (!leader.linked()) return;
  page_.ForEachView([&](TMultiViewChild& view) {
    if (&view != &leader && view.linked() && IsChart(view.type())) view.ShowStockOf(leader.attr());
  });
}

}  // namespace vexa
