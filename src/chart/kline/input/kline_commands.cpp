/*
 * Carries out the user's commands on a K-line chart: it changes the model and then has the view
 * show the result. Keys are translated to a KLineAction where one exists, so they pass the same
 * availability check as the menus. Changes of bars or overlays end in ShowBars, while changes of
 * axes and indicators need just RedrawChart. Where formulas may leave the panes, their numbers are
 * taken before the change and given to the drawn lines afterwards. Dialogs and questions let
 * events run, so the view may have closed or turned to another instrument by the time they return.
 */
#include "chart/kline/input/kline_commands.h"

#include "chart/kline/kline_chart.h"
#include "chart/kline/model/ref_line_file.h"
#include "chart/kline/zone_stat_dialog.h"
#include "drawing/control/drawn_lines.h"
#include "drawing/windows/index_ref_line_dialog.h"
#include "indicator/chart_math.h"
#include "indicator/dialogs/formula_dialogs.h"
#include "platform/gui/modal.h"
#include "platform/os/format.h"
#include "platform/os/prompt.h"
#include "ui/dialogs/input_text_dialog.h"
#include "views/modal_scope.h"
#include "views/panes/multi_view_main.h"
#include "views/records/stored_names.h"

namespace vexa {
namespace {

// A command that is neither listed here nor handled at the start of Run(Command) has no effect.
constexpr std::pair<Command, KLineAction> kKeyedKLineActions[] = {
    {Command::kOverlay, KLineAction::kOverlay},
    {Command::kArbitrage, KLineAction::kArbitrage},
    {Command::kForwardAdjust, KLineAction::kForwardAdjust},
    {Command::kBackwardAdjust, KLineAction::kBackwardAdjust},
    {Command::kIndicatorManager, KLineAction::kManageFormulas},
    {Command::kReverseAxis, KLineAction::kReverseAxis},
};

// Each kind of free period remembers its own last answer, which is offered the next time.
struct FreePeriodQuestion {
  const char* caption;
  const char* prompt;
  IntSetting last_answer;
};
constexpr FreePeriodQuestion kAnyMinutesQuestion{
    "任意分钟技术分析", "请输入分钟数:", {ConfigFile::kSetting, "Parameter", "LastAnyMin", 1}};
constexpr FreePeriodQuestion kAnyDaysQuestion{
    "任意天技术分析", "请输入天数:", {ConfigFile::kSetting, "Parameter", "LastAnyDay", 1}};
constexpr int kMostPeriodDigits = 10;

// By PickedStock::Comparison.
constexpr ArbitrageMode kPickedArbitrageModes[] = {ArbitrageMode::kSpread, ArbitrageMode::kRatio,
                                                   ArbitrageMode::kBoth};

void ManageFormulas(QWidget& owner) {
  const ModalScope modal;
  ZqCalc_PopupManageDlg(&owner);
}

}  // namespace

KLineCommands::KLineCommands(TTechForm& view) : view_(view), model_(view.model()) {}

bool KLineCommands::IsChecked(KLineAction action) const {
  using enum KLineAction;
  const KLineData& data = model_.data();
  // The first overlay speaks for all of them; without overlays the axis counts as relative.
  const bool relative = data.overlays().empty() || data.overlays().front().relative_axis;
  const std::pair<KLineAction, bool> checks[] = {
      {kNoExRights, data.ex_rights() == ExRights::kNone},
      {kForwardAdjust, data.ex_rights() == ExRights::kForward},
      {kBackwardAdjust, data.ex_rights() == ExRights::kBackward},
      {kRelativeAxis, relative},
      {kAbsoluteAxis, !relative},
      {kValueAxis, !model_.percentage_axis},
      {kPercentageAxis, model_.percentage_axis},
      {kReverseAxis, model_.reversed},
      {kReverseSubCharts, kReverseSub.IsOn()},
  };
  // An action that is missing from the table matches no pair and is reported as unchecked.
  return std::ranges::count(checks, std::pair(action, true)) > 0;
}

bool KLineCommands::IsAvailable(KLineAction action) const {
  const KLineData& data = model_.data();
  switch (action) {
    case KLineAction::kRelativeAxis:
    case KLineAction::kAbsoluteAxis:
      return data.HasOverlays();
    case KLineAction::kPercentageAxis:
      return !data.partner();
    case KLineAction::kZoneStatistics:
      // Run reads the last entry of the time axis for these statistics, so a chart without
      // positions must be ruled out here.
      return data.overlays().empty() && data.position_count() > 0;
    case KLineAction::kDeleteIndicator: {
      const auto selected = model_.FindSelected();
      // The main chart itself can't be deleted. With an arbitrage partner it can be selected for
      // deletion, and DeleteSelected then removes the overlays instead.
      return selected && (!selected->IsMainChart() || data.partner());
    }
    default:
      return true;
  }
}

void KLineCommands::Run(KLineAction action) {
  using enum KLineAction;
  // DeleteSelected dereferences the selection without a test and relies on this check.
  if (view_.closed() || !IsAvailable(action)) return;
  const auto axis = model_.data().time_axis();
  switch (action) {
    case kNoExRights:
      return SetExRights(ExRights::kNone);
    case kForwardAdjust:
      return SetExRights(ExRights::kForward);
    case kBackwardAdjust:
      return SetExRights(ExRights::kBackward);
    case kOverlay:
      return PickOverlay(PickerMode::kKLineOverlay);
    case kArbitrage:
      return PickOverlay(PickerMode::kArbitrage);
    case kReverseSubCharts:
      return ToggleReverseSub();
    case kZoneStatistics:
      return ShowZoneStatistics(
          {axis[std::min<size_t>(model_.viewport().FirstVisibleBar(), axis.size() - 1)],
           axis.back()});
    case kDeleteIndicator:
      return DeleteSelected();
    case kParameters:
      return EditParameters();
    case kReferenceLines:
      return EditReferenceLines();
    case kEditFormula:
      return EditFormula();
    case kManageFormulas:
      return ManageFormulas(view_);
    case kRelativeAxis:
    case kAbsoluteAxis:
      model_.SetOverlayAxis(action == kRelativeAxis);
      break;
    case kValueAxis:
    case kPercentageAxis:
      model_.percentage_axis = action == kPercentageAxis;
      break;
    case kReverseAxis:
      model_.reversed = !model_.reversed;
      break;
  }
  // Reached only by the cases that break, which merely set state in the model. Those that return
  // see to their own display.
  view_.RedrawChart();
}

void KLineCommands::Run(Command command) {
  using enum Command;
  if (command == kTickList || command == kTickListTyped) return view_.ShowBarList(true);
  if (command == kPreviousIndicator || command == kPreviousIndicator2) return StepSubFormula(-1);
  if (command == kNextIndicator || command == kNextIndicator2) return StepSubFormula(+1);
  // The same key takes the adjustment away again.
  const bool adjusts = command == kForwardAdjust || command == kBackwardAdjust;
  for (const auto& [key, action] : kKeyedKLineActions) {
    // With forward adjustment on, its key runs kNoExRights; with backward adjustment on, the same
    // key goes straight to forward.
    if (key == command) Run(adjusts && IsChecked(action) ? KLineAction::kNoExRights : action);
  }
}

void KLineCommands::SetPaneIndicator(GbkView name) {
  const Formula* formula = FormulaByNumber(ZqCalc_GetIndexNo(name));
  // Taken before the model changes, as afterwards the replaced formula could no longer be found
  // among the panes.
  const std::vector<int> shown = model_.panes().FormulaNumbers();
  // The order matters: an unknown or hidden formula is turned away before the model is touched,
  // and a refusal by the model ends the call without a redraw.
  if (!formula || formula->hidden || !model_.SetPaneIndicator(*formula)) return;
  view_.RedrawChart();
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
  // Keeps the setting in step with the chart; DeleteSelected clears it when that indicator is
  // removed.
  if (model_.IsMaOnK(formula->name)) kMaOnK.SetOrTell(1);
  view_.drawn_lines().LeaveFormulas(shown);
}

void KLineCommands::SetPaneCount(int count) {
  const std::vector<int> shown = model_.panes().FormulaNumbers();
  model_.SetPaneCount(count);
  view_.RedrawChart();
  view_.drawn_lines().LeaveFormulas(shown);
}

void KLineCommands::ToggleOverlay(STKPTR stock) {
  // The false stands where PickOverlay passes relative_axis, so an overlay toggled on starts with
  // the absolute axis.
  model_.data().IsOverlaid(stock) ? model_.RemoveOverlay(stock) : model_.AddOverlay(stock, false);
  ShowOverlays();
}

void KLineCommands::RemoveOverlays() {
  model_.RemoveOverlays();
  ShowOverlays();
}

void KLineCommands::ShowZoneStatistics(TimeRange range) {
  // Callers can come here without passing through Run, so the check is made again.
  if (view_.closed() || !IsAvailable(KLineAction::kZoneStatistics)) return;
  const ModalScope modal;
  RunModal(new TZoneStatDlg(view_, view_.handle(), model_.data(), range));
  // The marked zone is cleared once the dialog has closed.
  view_.SetZone(std::nullopt);
}

void KLineCommands::SetExRights(ExRights mode) {
  // Choosing the mode that is already set must not load and show the bars anew.
  if (mode == model_.data().ex_rights()) return;
  model_.SetExRights(mode);
  view_.ShowBars();
}

void KLineCommands::PickOverlay(PickerMode mode) {
  const ModalScope modal;
  const auto picked =
      view_.page().host().PickStock(view_, {mode, view_.attr().current_block, view_.attr().stock});
  // The picker may be cancelled, or the chart may have closed while it was open; in either case
  // the model is left alone.
  if (!picked || view_.closed()) return;
  if (mode == PickerMode::kArbitrage) {
    model_.SetArbitrage(picked->stock, static_cast<ArbitrageField>(picked->price),
                        kPickedArbitrageModes[static_cast<size_t>(picked->comparison)]);
  } else {
    model_.AddOverlay(picked->stock, picked->relative_axis);
  }
  ShowOverlays();
}

void KLineCommands::ShowOverlays() {
  view_.ShowBars();
  // The overlays decide which instruments the chart needs, so the frame is asked to renew its
  // subscriptions.
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
}

void KLineCommands::ToggleReverseSub() {
  kReverseSub.SetOrTell(!kReverseSub.IsOn());
  // The setting is read back, not assumed to have changed. Reversed sub-charts go with a reversed
  // axis, so the user is offered that too; turning the setting off leaves the axis as it is.
  if (kReverseSub.IsOn() && !model_.reversed) {
    model_.reversed = Confirm("坐标反转尚未启用。是否现在启用？  ", "提示");
  }
  view_.RedrawChart();
}

void KLineCommands::StepSubFormula(int direction) {
  const PaneChains& panes = model_.panes();
  // Pane 0 is the main one, so with fewer than 2 panes there is no sub-chart to step through.
  if (panes.count() < 2) return;
  const int number = panes.Head(panes.selected_pane()).FormulaNumber();
  if (const Formula* next = NeighbouringSubFormula(number, direction)) SetPaneIndicator(next->name);
}

void KLineCommands::DeleteSelected() {
  const SelectedIndicator selected = *model_.FindSelected();
  // The tests go from the special to the general: an overlay, the main chart, a sub-pane, and last
  // an indicator added to the main pane.
  if (selected.overlay) return ToggleOverlay(*selected.overlay);
  if (selected.IsMainChart()) return RemoveOverlays();
  if (selected.pane > 0) return DeletePane(selected.pane);
  // Asked before the removal, because the name comes from the very index that RemoveAddOn takes
  // away.
  const bool was_ma_on_k = model_.IsMaOnK(selected.index->GetFormulaName());
  model_.RemoveAddOn(*selected.index);
  view_.RedrawChart();
  if (was_ma_on_k) kMaOnK.SetOrTell(0);
}

void KLineCommands::DeletePane(int pane) {
  if (!Confirm("删除副图？  ") || view_.closed()) return;
  const std::vector<int> shown = model_.panes().FormulaNumbers();
  model_.RemovePane(pane);
  view_.RedrawChart();
  view_.drawn_lines().LeaveFormulas(shown);
}

// That of the selected indicator. Null after the user has been told why there is none.
const Formula* KLineCommands::FormulaToChange(const QString& none_selected,
                                              const QString& is_arbitrage) const {
  const auto selected = model_.FindSelected();
  // The main chart of an arbitrage is drawn without a formula that could be changed, so it gets a
  // message of its own.
  if (selected && !(selected->IsMainChart() && model_.data().partner())) {
    return selected->index->formula();
  }
  ShowInformation(selected ? is_arbitrage : none_selected);
  return nullptr;
}

void KLineCommands::EditParameters() {
  // Opened before FormulaToChange, which may itself put up a message.
  const ModalScope modal;
  const Formula* formula =
      FormulaToChange("请先选中要修改参数的指标。  ", "套利分析无需设置参数。  ");
  const ChartCycle period = ToCalcPeriodCode(model_.data().period());
  if (!formula || !ZqCalc_PopupParamDlg(&view_, formula->number, period)) return;
  // The values must be recalculated before the redraw, or the chart would show those of the old
  // parameters. The frame is then told which chart and period changed.
  model_.RecalcIndicators();
  view_.RedrawChart();
  Post(FrameHandle(), FormulaParametersChanged{view_.handle(), period});
}

void KLineCommands::EditFormula() {
  const ModalScope modal;
  const Formula* formula =
      FormulaToChange("请先选中要修改的指标。  ", "套利分析的公式不可修改。  ");
  if (!formula) return;
  if (!formula->IsEditable()) {
    ShowWarning(Format("指标 %s 不可修改。  ", formula->display_name), "提示");
  } else if (ZqCalc_PopupEditDlg(&view_, formula->number)) {
    // Nothing is recalculated here; the frame gets the formula's name and acts on it.
    Post(FrameHandle(), FormulaEdited{formula->name});
  }
}

// They are the main pane's, whichever indicator is selected. The chart may turn its page meanwhile.
void KLineCommands::EditReferenceLines() {
  // The instrument is kept as text and looked up again after the dialog. The price display is also
  // taken now, so that the lines are saved with that of the instrument they were typed for.
  const StockText text = StockTextOf(model_.data().stock());
  const PriceDisplay prices = model_.data().prices();
  const auto typed = TIndexRefLineDlg::Execute(&view_, model_.panes().Head(0).ref_lines());
  const std::optional<STKPTR> stock = FindStockByText(text);
  if (!typed || !stock) return;
  // If the chart has turned to another instrument, the lines are gathered in this temporary index.
  // They still reach the file, but not the chart in view.
  CVxIndex2 elsewhere;
  CVxIndex2& index =
      stock->SameInstrument(model_.data().stock()) ? model_.panes().Head(0) : elsewhere;
  // The typed list replaces the old one, so an empty list removes all the lines.
  index.ClearRefLines();
  for (const IndexRefLine& line : *typed) index.AddRefLine(line.value, line.decimals);
  view_.RedrawChart();
  // Other views are notified only after the save has succeeded.
  if (!SaveRefLines(*stock, index.ref_lines(), prices)) return ShowError("保存参考线失败。  ");
  view_.page().host().NotifyViews({.code = NoticeCode::kReferenceLinesChanged, .stock = *stock});
}

std::optional<int> AskAnyPeriod(QWidget& owner, ChartCycle period) {
  const auto& question = period == ChartCycle::kAnyDays ? kAnyDaysQuestion : kAnyMinutesQuestion;
  auto* dialog = new TInputTextDlg(&owner);
  dialog->Prepare(question.caption, question.prompt, {}, TInputTextDlg::Mode::kText,
                  kMostPeriodDigits);
  dialog->edit().setText(QString::number(question.last_answer.Get()));
  dialog->edit().selectAll();
  // Stays 0 when the user cancels, so that a cancel and an answer below 1 end in the same test.
  int length = 0;
  QObject::connect(dialog, &QDialog::accepted,
                   [&] { length = Gbk(dialog->edit().text()).view().ToInt(); });
  const ModalScope modal;
  RunModal(dialog);
  if (length < 1) return std::nullopt;
  // Only a usable answer is remembered; a cancel keeps the former one.
  question.last_answer.SetOrTell(length);
  return length;
}

}  // namespace vexa
