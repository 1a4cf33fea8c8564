/*
 * Ties the K-line model to its view: it loads and stores the chart, passes input to the mouse, key
 * and command handlers, and answers notices about new data. Data reaches the screen through
 * model_.Update or Load, followed by a redraw in which RenderChart rescales the model and draws
 * the image; title, legends and cross-hair are painted over it separately. After each render,
 * missing bars are requested in a posted task, and their arrival comes back through
 * OnHistoryChanged. A list of bars can take the chart's place, and many methods check for it
 * first.
 */
#include "chart/kline/kline_chart.h"

#include "chart/kline/bar_list.h"
#include "chart/kline/input/kline_menus.h"
#include "chart/kline/model/kline_page_data.h"
#include "chart/kline/paint/kline_floating.h"
#include "chart/kline/paint/kline_legends.h"
#include "chart/kline/zone_stat_dialog.h"
#include "chart/planet_table.h"
#include "drawing/control/drawn_lines.h"
#include "indicator/chart_math.h"
#include "indicator/dialogs/formula_dialogs.h"
#include "marketdata/history/files/history_files.h"
#include "net/info/request_queue.h"
#include "views/panes/command_box.h"
#include "views/panes/multi_view_main.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

// Besides the file, requests under way for the same code and type are given up. A handle with no
// loaded stock is ignored.
void DeleteBarFile(STKPTR handle, BarCycle cycle) {
  const auto stock = LoadedStock::Of(handle);
  if (!stock) return;
  const KLineFileType type = FileTypeOf(cycle);
  RemoveFile(KLineFile(stock->market, stock->name.code, type).path());
  AbandonKLineRequests(stock->name.code, handle.market, static_cast<uint32_t>(type));
}

}  // namespace

TTechForm::TTechForm(const ViewSetup& setup)
    : TDrawView(setup),
      model_(handle()),
      commands_(*this),
      mouse_(*this),
      keys_(*this),
      bar_list_(new KLineBarList(model_.data(), surface())) {
  attr_.period = static_cast<uint8_t>(BarCycleOf(attr_).cycle);
  // The usual formulas must be named before the model is restored from this data.
  if (pane().usual_formulas) pane().data.NameUsualFormulas();
  RestoreKLineModel(model_, pane().data);
  // Held until the first LoadChart, as scrolling back to the old place needs loaded bars.
  as_left_ = attr_.chart_look;
  RestoreLook(model_, as_left_);
  // Taken after the restore, so that StoreViewData can tell whether the user has since chosen
  // other formulas.
  opened_with_ = model_.panes().ChosenFormulas();
  // Brings the widgets and the focus into line with the stored flag.
  ShowBarList(bar_list_shown());
  connect(bar_list_, &TDrawGrid::OnMouseDown, this, &TTechForm::Activate);
  connect(&drawn_lines(), &DrawnLines::LinesChanged, this, &TTechForm::RequestMissingBars);
  mailbox_.On<PeriodMenuRequest>(
      [this](const auto& request) { PopupPeriodMenu(*this, request.at); });
  mailbox_.On<ZoneChosen>([this](const ZoneChosen& zone) { SetZone(zone.range); });
  ListenForFormulas();
}

void TTechForm::Notify(const ViewNotice& notice) {
  TDrawView::Notify(notice);
  if (notice.code == NoticeCode::kTimer && notice.pulse == TimerPulse::kChartSecond) {
    // The pulse also picks up live trades that left the price unchanged, which OnHistoryBatchEnd
    // passes over.
    if (model_.Update(KLineModel::Reach::kEverything)) ShowBars();
  } else if (notice.code == NoticeCode::kFontZoom) {
    // Posted as a key, so that zooming the font takes the same path as the Up and Down keys.
    PostKey(*this, notice.zoom_step > 0 ? VirtualKey::kUp : VirtualKey::kDown);
  } else if (notice.code == NoticeCode::kWeightsArrived && model_.data().Shows(notice.stock)) {
    model_.ReloadWeights();
    ShowBars();
  } else if (notice.code == NoticeCode::kReferenceLinesChanged &&
             notice.stock.SameInstrument(model_.data().stock())) {
    model_.LoadReferenceLines();
    RedrawChart();
  }
}

void TTechForm::ApplyStyle() {
  TDrawView::ApplyStyle();
  bar_list_->ApplyStyle();
}

void TTechForm::CollectStocks(std::set<STKMS>& stocks) const {
  TDrawView::CollectStocks(stocks);
  // Overlaid instruments are added to those that the base class reports.
  for (const KLineOverlay& overlay : model_.data().overlays()) {
    stocks.insert(STKMS::FromStkPtr(overlay.stock));
  }
}

void TTechForm::OnChartSettingChanged(ChartSetting setting) {
  TDrawView::OnChartSettingChanged(setting);
  if (setting == ChartSetting::kKLineZoom) {
    model_.viewport().SetZoomLevel(view_setting::kKLineZoom.Get());
  }
  RedrawChart();
}

void TTechForm::UpdateFrameCommands() { page().host().PressPeriodButton(BarCycleOf(attr_).cycle); }

void TTechForm::StoreViewData() {
  TDrawView::StoreViewData();
  // The model goes into the pane's data first, because the window count and indicators below are
  // copied from there.
  StoreKLineModel(model_, pane().data);
  attr_.chart_look = LookOf(model_);
  // Once the formulas differ from those the view opened with, the pane no longer counts as one
  // with the usual set, and the constructor will not name that set again.
  if (model_.panes().ChosenFormulas() != opened_with_) pane().usual_formulas = false;
  attr_.window_count = pane().data.chart.windows.count;
  attr_.indicators = pane().data.chart.windows.indicators;
}

void TTechForm::SwitchPeriod(ChartCycle period) {
  // These two ask for a length even when they are already shown, since the length itself may
  // change. Any other period that is already shown ends here.
  if (period == ChartCycle::kAnyMinutes || period == ChartCycle::kAnyDays) {
    const std::optional<int> length = AskAnyPeriod(*this, period);
    // The view can be closed while the dialog is open. Either way out leaves the attributes
    // untouched.
    if (!length || closed()) return;
    attr_.first_row_or_multiplier = *length;
  } else if (period == BarCycleOf(attr_).cycle) {
    return;
  }
  attr_.period = static_cast<uint8_t>(period);
  // Before the view is initialised, the new period is just noted in the attributes.
  if (initialised()) {
    LoadChart(ChartLoad::kInit);
    drawn_lines().LoadLines();
  }
  if (active()) UpdateFrameCommands();
}

void TTechForm::SetPaneIndicator(GbkView name) { commands_.SetPaneIndicator(name); }

void TTechForm::ShowContextMenu(QPoint global) {
  // A selected indicator brings its own menu in place of the chart's.
  if (!bar_list_shown() && model_.FindSelected()) return PopupIndicatorMenu(*this, global);
  TDrawView::ShowContextMenu(global);
}

void TTechForm::HandleViewCommand(Command command) { commands_.Run(command); }

void TTechForm::HideDataWindow() {
  cursor_.cross_hair = false;
  PresentChart();
}

// They move the cross-hair, or lead through the list of bars.
bool TTechForm::KeepsKey(const QKeyEvent& key) const {
  return (cursor_.cross_hair || bar_list_shown()) &&
         (key.key() == Qt::Key_Home || key.key() == Qt::Key_End);
}

std::optional<PricePane> TTechForm::GetPricePane() const {
  const KLineData& data = model_.data();
  // A list, an arbitrage chart and an empty chart have no price scale to offer.
  if (bar_list_shown() || data.partner() || data.position_count() == 0) return std::nullopt;
  const PlotScale scale = model_.OwnPricePlot(0).Scale();
  if (scale.area().IsEmpty()) return std::nullopt;
  // Both functions carry a copy of the scale, so they keep to the one in force at this call even
  // if the chart is rescaled later.
  return PricePane{scale.area(), scale.range(), model_.layout().axis_side() == AxisSide::kRight,
                   [scale](double price) { return scale.Y(price); },
                   [scale](int y) { return scale.ValueAt(y); }};
}

bool TTechForm::BuildLineContext(CLineContext& context, int pane) const {
  if (bar_list_shown() || pane >= model_.panes().count()) return false;
  const IndicatorPlot plot = model_.OwnPricePlot(pane);
  // Pane 0 is left without a formula number.
  if (pane > 0) context.formula = model_.panes().FormulaNumbers()[pane];
  context.rect = plot.Scale().area();
  context.range = plot.range;
  context.reversed = plot.reversed;
  context.bar_times = plot.time_axis;
  context.first_bar = plot.first;
  context.shown_bars = plot.count;
  context.bar_width = plot.bar_width;
  context.bar_gap = plot.gap;
  // With ratios on the axis, values take the main pane's decimals and no price factor.
  if (pane == 0 && model_.data().ShowsRatio()) {
    context.decimals = model_.data().MainPaneDecimals();
    context.price_factor = 1;
  }
  // An arbitrage chart shows no prices to snap to.
  if (!model_.data().partner()) context.bars = plot.bars;
  return true;
}

bool TTechForm::AllowsRegression() const {
  const GbkView style = model_.panes().Head(0).GetFormulaName();
  // A regression is allowed in the three price styles alone, and not with anything laid over the
  // chart.
  return model_.data().overlays().empty() && (style == "K" || style == "BAR" || style == "TWR");
}

void TTechForm::ShowPlanetTable(bool shown) {
  planet_table_ = shown;
  PresentChart();
}

void TTechForm::ShowBarList(bool shown) {
  attr_.flags = shown ? attr_.flags | kBarListFlag : attr_.flags & ~kBarListFlag;
  if (shown) HideDataWindow();
  // The proxy is set before setFocus, so that in an active view the focus lands on the list, or
  // comes back to the chart when the list goes.
  setFocusProxy(shown ? bar_list_ : nullptr);
  if (active()) setFocus();
  bar_list_->Show(shown);
  chart_box().setVisible(!shown);
}

void TTechForm::PresentCursor(std::optional<QPoint> before) {
  // The planet table depends on the bar under the cursor, so a moving cursor needs more than its
  // own region repainted.
  if (planet_table_) return PresentChart();
  for (const std::optional<QPoint>& at : {before, cursor_.point}) {
    if (at) surface().update(KLineCursorRegion(model_.layout(), *at));
  }
}

void TTechForm::ShowBars() {
  bar_list_->Refresh();
  RedrawChart();
}

void TTechForm::SetZone(std::optional<TimeRange> zone) {
  zone_ = zone;
  RedrawChart();
}

void TTechForm::LoadChart(ChartLoad why) {
  // A refresh reloads the overlaid instruments too.
  if (why == ChartLoad::kRefresh) {
    for (const KLineOverlay& overlay : model_.overlays())
      CDataAgent::ReloadInstrument(overlay.stock);
  }
  // Progress and zone belong to the chart that is being replaced.
  title_line_.load_progress.reset();
  zone_.reset();
  // New names change nothing for the user.
  const std::optional<PackedDateTime> place =
      why == ChartLoad::kNewNames ? model_.PinnedTime() : std::nullopt;
  // The pinned time is read before this call and restored after it, because Load replaces the bars
  // that it refers to.
  model_.Load(loaded_stock(), BarCycleOf(attr_), price_display());
  if (place) model_.PinAt(*place);
  // The exchange empties as_left_, so the stored place is applied on the first load and later ones
  // do not jump back to it.
  ScrollBack(model_, std::exchange(as_left_, {}));
  bar_list_->ShowNewest();
  RedrawChart();
}

void TTechForm::RenderChart(QImage& image) {
  // The scale must fit the bars in view before anything is drawn with it.
  model_.Rescale();
  RenderKLineChart(image, model_,
                   {.panel = PanelPlace(),
                    .day_separator = view_setting::kDaySplitter.IsOn(),
                    .smoothing_allowed = !printing() && !cursor_.Dragging<AxisDrag>(),
                    .zone = zone_});
  // What shows now may lack older bars. A link that fails when they are asked for must not do so
  // within a paint.
  PostTask(handle(), [this] { RequestMissingBars(); });
}

void TTechForm::PaintOverChart(Canvas& canvas) {
  if (!model_.data().record()) return;
  const std::optional<int> cursor_bar = cursor_.CursorBar(model_);
  // With no bar under the cursor, the planet table takes the newest one. An empty chart gives -1,
  // which the test below keeps from indexing the time axis. The legends get the optional itself
  // and can tell the two cases apart.
  const int position = cursor_bar.value_or(model_.data().position_count() - 1);
  title_line_.Paint(canvas, model_, PanelPlace(), cursor_.point);
  DrawLegends(canvas, model_, cursor_bar);
  DrawSelectedPaneFrame(canvas, model_);
  DrawKLineCursor(canvas, model_, cursor_);
  if (planet_table_ && position >= 0) {
    DrawPlanetCycleTable(canvas, GetChartRect().TopLeft(), model_.data().time_axis()[position]);
  }
}

void TTechForm::OnChartResized() {
  // The property for no axis wins over the one for the right side.
  const AxisSide side = HasProperty(kNoAxisProperty)        ? AxisSide::kNone
                        : HasProperty(kAxisAtRightProperty) ? AxisSide::kRight
                                                            : AxisSide::kLeft;
  model_.Arrange(surface().rect(), side);
  bar_list_->setGeometry(surface().rect());
}

void TTechForm::OnHistoryChanged(const HistoryChanged& change) {
  const bool arrived =
      change.code == history_code::kNewData || change.code == history_code::kReloaded;
  // Any code other than the two for arrived data is taken as loading progress; arrival clears it.
  const std::optional<int> progress = arrived ? std::nullopt : std::optional(change.code);
  const bool quote_shown = PanelPlace() == KLineTitleLine::PanelPlace::kHidden;
  // The exchange stands first in the condition, so the progress is stored even when quote_shown
  // alone would call for the repaint.
  if (std::exchange(title_line_.load_progress, progress) != progress || quote_shown) {
    surface().update(KLineTitleLine::RectOf(model_.layout()));
  }
  if (!arrived || !model_.data().Holds(change.agent)) return;
  // Live changes are gathered in a flag until OnHistoryBatchEnd, so a batch of trades costs one
  // update.
  if (change.live) {
    price_changed_ |= change.price_changed;
    return;
  }
  if (model_.Update(KLineModel::Reach::kEverything)) ShowBars();
  // A reply may be too short for a wide chart. The agent knows when there are no more.
  RequestMissingBars();
}

// Trades that leave the price as it is wait for the next second's pulse.
void TTechForm::OnHistoryBatchEnd() {
  // The flag is cleared as it is read. Only the price chart is brought up to date here; the rest
  // waits for the timer pulse.
  if (!std::exchange(price_changed_, false)) return;
  if (model_.Update(KLineModel::Reach::kPriceChart)) ShowBars();
}

void TTechForm::DeleteChartFiles() {
  const BarCycle cycle = model_.data().cycle();
  DeleteBarFile(loaded_stock(), cycle);
  for (const KLineOverlay& overlay : model_.overlays()) {
    DeleteBarFile(overlay.stock, cycle);
    // An overlay on a chart of minutes loses its day files as well.
    if (!cycle.IsDayBased()) DeleteDayFiles(overlay.stock);
  }
}

void TTechForm::OnOptionsChanged() {
  OnChartResized();
  const bool today_only = setting::kTodayMinutesOnly.IsOn();
  // The chart goes back to the newest bars only when this switch has changed, so other options
  // leave the scroll place alone.
  if (std::exchange(today_minutes_only_, today_only) != today_only) {
    model_.viewport().FollowNewest();
  }
}

// The list has had its turn at the keys by the time that they come here.
bool TTechForm::OnChartKey(VirtualKey key, Qt::KeyboardModifiers modifiers) {
  if (!bar_list_shown()) return keys_.Press(key, modifiers);
  if (key == VirtualKey::kEscape) ShowBarList(false);
  // While the list shows, every key counts as handled, so the chart base does not act on it.
  return true;
}

void TTechForm::ExtendMenu(ChartMenu& menu) { AddKLineMenuItems(*this, menu); }

void TTechForm::OnClose() {
  TDrawView::OnClose();
  model_.Load(STKPTR(), BarCycleOf(attr_));
}

// The button's release will go elsewhere.
void TTechForm::focusOutEvent(QFocusEvent* event) {
  TDrawView::focusOutEvent(event);
  // The zone menu takes the focus while the band must stay in sight, so a popup does not end the
  // drag.
  if (event->reason() != Qt::PopupFocusReason) mouse_.CancelDrag();
}

void TTechForm::ListenForFormulas() {
  mailbox_.On<FormulaEdited>([this](const FormulaEdited& edited) {
    if (model_.RecalcFormula(edited.name)) RedrawChart();
  });
  mailbox_.On<FormulaParametersChanged>([this](const FormulaParametersChanged& changed) {
    const KLineData& data = model_.data();
    // The sender's own message is skipped, and so is an arbitrage chart. The next line limits the
    // change to charts of the same period.
    if (changed.sender == handle() || data.partner()) return;
    if (changed.period != ToCalcPeriodCode(data.period())) return;
    model_.RecalcIndicators();
    RedrawChart();
  });
}

// For what shows, and as far back as the drawn lines go.
void TTechForm::RequestMissingBars() {
  model_.RequestMissingBars();
  // Drawn lines can begin before the oldest bar in view, so they may ask for more history than the
  // chart itself.
  if (const auto first = drawn_lines().FirstNeededBar()) model_.data().RequestBarsFrom(*first);
}

KLineTitleLine::PanelPlace TTechForm::PanelPlace() const {
  using enum KLineTitleLine::PanelPlace;
  // A surface as wide as the whole view leaves no room for a panel.
  if (surface().width() == width()) return kHidden;
  return HasProperty(kPanelAtLeftProperty) ? kLeft : kRight;
}

}  // namespace vexa
