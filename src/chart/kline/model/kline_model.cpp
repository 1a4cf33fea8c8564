/*
 * Turns the bars that the agents have received into calculated indicators, and keeps the viewport
 * and the panes matched to them. New bars come in through Update, which learns from LoadBars the
 * first one that changed and calculates the price chart from there; the add-ons and sub-charts may
 * wait, with their first stale bar kept in others_stale_from_. Another instrument, other weights
 * or other overlays go through Reload, which starts from bar 0. On both ways the viewport gets the
 * new position count before anything is calculated.
 */
#include "chart/kline/model/kline_model.h"

#include "chart/kline/model/ref_line_file.h"
#include "indicator/chart_math.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

// Overlays take the line colours from the second on, in turn.
constexpr int kOverlayColorCount = 7;
// Of the main pane, once a formula has opened a sub-chart below it.
constexpr float kShareAboveNewSubChart[] = {0.6F};

ThemeColor KLineOverlayColor(int overlay) {
  // The line colours must stay consecutive in ThemeColor. Overlay 6 gets the last of the seven,
  // and overlay 7 kLine2 again.
  return static_cast<ThemeColor>(static_cast<int>(ThemeColor::kLine2) +
                                 overlay % kOverlayColorCount);
}

}  // namespace

KLineModel::KLineModel(Handle window) : data_(window), viewport_(view_setting::kKLineZoom.Get()) {}

void KLineModel::Load(STKPTR stock, BarCycle cycle, const PriceDisplay& prices) {
  data_.FindOverlaysAgain();
  panes_.ShowArbitrage(data_.partner());
  data_.BindDataAgents(stock, cycle, prices);
  viewport_.FollowNewest();
  Reload();
  LoadReferenceLines();
}

void KLineModel::LoadReferenceLines() {
  CVxIndex2& main = panes_.Head(0);
  main.ClearRefLines();
  for (const IndexRefLine& line : LoadRefLines(data_.stock(), data_.prices())) {
    main.AddRefLine(line.value, line.decimals);
  }
}

void KLineModel::ReloadWeights() {
  data_.LoadWeights();
  Reload();
}

void KLineModel::SetExRights(ExRights mode) {
  data_.SetExRights(mode);
  Reload();
}

std::optional<PackedDateTime> KLineModel::PinnedTime() const {
  const std::optional<int> pinned = viewport_.pinned_bar();
  return pinned ? std::optional(data_.time_axis()[*pinned]) : std::nullopt;
}

void KLineModel::PinAt(PackedDateTime time) {
  if (data_.position_count() > 0) viewport_.PinAt(data_.PositionFrom(time));
}

bool KLineModel::Update(Reach reach) {
  const size_t old_count = data_.bars().size();
  // Kept as a time and taken before LoadBars, since bars added in front shift the positions on the
  // axis.
  const std::optional<PackedDateTime> pinned = PinnedTime();
  const BarChanges changes = data_.LoadBars();
  viewport_.SetPositionCount(data_.position_count());
  if (pinned) PinAt(*pinned);
  CalculatePriceChart(changes);
  if (changes.own)
    others_stale_from_ = std::min(others_stale_from_.value_or(SIZE_MAX), *changes.own);

  // Only a change within the existing bars may wait. A change from bar 0 on touches all figures,
  // even if the number of bars is the same.
  const bool same_bars = old_count == data_.bars().size() && changes.own != 0;
  // If the last bar, 240, changes twice under kPriceChart, others_stale_from_ stays 240. A new bar
  // 241 then makes the rest start from 240, not from 241.
  if (!others_stale_from_ || (reach == Reach::kPriceChart && same_bars)) return changes.any();
  CalculateOthers();
  return true;
}

void KLineModel::RequestMissingBars() const {
  if (data_.bars().empty()) return;
  if (viewport_.FirstVisibleBar() == 0) return data_.RequestOlderBars();
  data_.RequestBarsFrom(FirstShownTime(), panes_.HistoryIn(ToCalcPeriodCode(data_.period())));
}

void KLineModel::RecalcIndicators() {
  // Marks the chart's own bars and those of each overlay as changed from the first on, so that the
  // calculation takes the same path as in Update.
  BarChanges all{0, {}};
  for (KLineOverlay& overlay : data_.overlays()) all.overlays.emplace_back(&overlay, 0);
  CalculatePriceChart(all);
  // CalculateOthers reads this without a test, so it must hold a bar.
  others_stale_from_ = 0;
  CalculateOthers();

  panes_.AssignLineColors();
  for (int number = 0; const KLineOverlay& overlay : data_.overlays()) {
    if (overlay.indicator) overlay.indicator->SetLineColors(KLineOverlayColor(number++));
  }
}

bool KLineModel::RecalcFormula(GbkView name) {
  const int number = ZqCalc_GetIndexNo(name);
  bool used = false;
  for (CVxIndex2* index : panes_.All()) {
    if (index->FormulaNumber() == number) used = index->SetIndex(number);
  }
  if (used) RecalcIndicators();
  return used;
}

void KLineModel::Arrange(const Rect& chart, AxisSide side) {
  layout_.Arrange(chart, side);
  viewport_.SetWidth(layout_.Plots().Width());
}

void KLineModel::RestorePanes(std::span<const FormulaName> names, std::span<const float> ratios,
                              std::span<const FormulaName> add_ons) {
  panes_.Reset(names);
  // Reset comes first, as its count decides how many shares are used. Unlike SetPaneCount, this
  // does not call RecalcIndicators.
  layout_.SetPanes(panes_.count(), ratios);
  for (const FormulaName& name : add_ons) panes_.AppendAddOn(ZqCalc_GetIndexNo(name));
  AddMaOnK();
}

void KLineModel::SetPaneCount(int count) {
  panes_.SetCount(count);
  layout_.SetPanes(count);
  RecalcIndicators();
}

void KLineModel::RemovePane(int pane) {
  // Both must drop the same number, or the heights would belong to other indicators.
  panes_.RemovePane(pane);
  layout_.RemovePane(pane);
}

bool KLineModel::SetPaneIndicator(const Formula& formula) {
  const bool changed = formula.pane == FormulaPane::kSubChart  ? SetSubFormula(formula.number)
                       : formula.pane == FormulaPane::kOverlay ? panes_.AppendAddOn(formula.number)
                                                               : SetMainFormula(formula.number);
  if (changed) RecalcIndicators();
  return changed;
}

void KLineModel::RemoveAddOn(const CVxIndex2& add_on) {
  panes_.RemoveAddOn(add_on);
  panes_.AssignLineColors();
}

bool KLineModel::IsMaOnK(GbkView add_on) const {
  return add_on == GbkView("MA") && panes_.Head(0).GetFormulaName() == GbkView("K");
}

void KLineModel::AddOverlay(STKPTR stock, bool relative_axis) {
  if (data_.IsOverlaid(stock)) return;
  ChangeOverlays([&] {
    // Overlays and a partner share one list, so a partner has to leave before an overlay comes.
    if (data_.partner()) data_.ClearOverlays();
    auto indicator = std::make_unique<CVxIndex2>();
    indicator->SetIndex(panes_.main_formula());
    data_.AddOverlay(stock).indicator = std::move(indicator);
    SetOverlayAxis(relative_axis);
  });
}

void KLineModel::SetArbitrage(STKPTR partner, ArbitrageField field, ArbitrageMode mode) {
  ChangeOverlays([&] {
    data_.ClearOverlays();
    // No indicator is made for a partner, as ComputeArbitrage gives the figures. Hence the null
    // tests in RecalcIndicators and in the scales.
    KLineOverlay& node = data_.AddOverlay(partner);
    node.price_field = field;
    node.display_mode = mode;
  });
  percentage_axis = false;
}

void KLineModel::RemoveOverlay(STKPTR stock) {
  ChangeOverlays([&] { data_.RemoveOverlay(stock); });
}

void KLineModel::RemoveOverlays() {
  ChangeOverlays([&] { data_.ClearOverlays(); });
}

void KLineModel::SetOverlayAxis(bool relative) {
  for (KLineOverlay& overlay : data_.overlays()) overlay.relative_axis = relative;
}

void KLineModel::Reload() {
  data_.LoadBars();
  viewport_.SetPositionCount(data_.position_count());
  RecalcIndicators();
}

PackedDateTime KLineModel::FirstShownTime() const {
  const auto axis = data_.time_axis();
  const size_t first = viewport_.FirstVisibleBar();
  return first < axis.size() ? axis[first] : PackedDateTime();
}

void KLineModel::ChangeOverlays(const std::function<void()>& change) {
  // This and the first time are read before the change, while the positions still fit the axis.
  // With 200 positions, a last visible bar of 199 counts as showing the newest.
  const bool shows_newest = viewport_.LastVisibleBar() + 1 >= data_.position_count();
  const PackedDateTime first_time = FirstShownTime();
  change();
  ClearSelection();
  panes_.ShowArbitrage(data_.partner());
  viewport_.FollowNewest();
  Reload();
  const int position = FindTimeInArray(data_.time_axis(), first_time);
  // Scrolling waits for Reload, which sets the position count. If the first date is no longer on
  // the axis, the newest bars stay in view.
  if (position >= 0 && !shows_newest) viewport_.ScrollTo(position);
}

bool KLineModel::SetSubFormula(int number) {
  if (panes_.selected_pane() == 0) {
    panes_.SetCount(2);
    // The one share given leaves 1 - 0.6 = 0.4 for the new pane, more than the usual 0.3.
    layout_.SetPanes(2, kShareAboveNewSubChart);
  } else if (panes_.Head(panes_.selected_pane()).FormulaNumber() == number) {
    return false;
  }
  return panes_.Head(panes_.selected_pane()).SetIndex(number);
}

bool KLineModel::SetMainFormula(int number) {
  if (data_.partner() || number == panes_.main_formula()) return false;
  panes_.SetMainFormula(number);
  AddMaOnK();
  // No null test is needed here: a partner, which has no indicator, has ended the call above.
  for (const KLineOverlay& overlay : data_.overlays()) overlay.indicator->SetIndex(number);
  return true;
}

void KLineModel::AddMaOnK() {
  // Asking about MA itself leaves just the question whether the main chart is K.
  if (IsMaOnK("MA") && kMaOnK.IsOn()) panes_.AppendAddOn(ZqCalc_GetIndexNo("MA"));
}

void KLineModel::CalculatePriceChart(const BarChanges& changes) {
  if (const KLineOverlay* partner = data_.partner()) {
    if (!changes.any()) return;
    size_t first = changes.overlays.empty() ? SIZE_MAX : changes.overlays.front().second;
    if (changes.own) {
      const PackedDateTime from = TimeOfChange(data_.bars(), *changes.own);
      // The start is counted in the partner's bars, so the chart's own index is translated by
      // time. If own bar 120 has the time of partner bar 95, and the partner has changed from 98
      // on, the start is 95.
      first = std::min(first, FirstBarFrom(partner->bars(), from));
    }
    return arbitrage_.ComputeArbitrage(data_, panes_.Head(0), first);
  }
  if (changes.own) panes_.Head(0).Calculate(BarsOf(0), *changes.own);
  for (const auto& [overlay, first] : changes.overlays) CalculateOverlay(*overlay, first);
}

void KLineModel::CalculateOthers() {
  const size_t first = *std::exchange(others_stale_from_, std::nullopt);
  // Starts after the head, which CalculatePriceChart has done.
  if (const auto& add_ons = panes_.Head(0).next)
    add_ons->Calculate(BarsOf(0), first, ChainReach::kChain);
  for (int pane = 1; pane < panes_.count(); ++pane) {
    panes_.Head(pane).Calculate(BarsOf(pane), first, ChainReach::kChain);
  }
}

// Nobody knows at which of the chart's bars a formula that reads the overlay is touched.
void KLineModel::CalculateOverlay(KLineOverlay& overlay, size_t first) const {
  const IDS* record = GetNameRecord(overlay.stock);
  overlay.indicator->Calculate(
      CVxDataReady(overlay.stock, record, data_.period(), overlay.bars(), overlay.price_factor),
      first);
  for (int pane = 0; pane < panes_.count(); ++pane) {
    for (CVxIndex2* index : panes_.Chain(pane)) {
      // `first` counts the overlay's bars, not the chart's, so it is not passed on.
      if (index->ReferencesInstrument(overlay.stock)) index->Calculate(BarsOf(pane));
    }
  }
}

// Sub-charts get a factor of 1, and so the prices as the contract has them.
CVxDataReady KLineModel::BarsOf(int pane) const {
  return {data_.stock(), data_.record(), data_.period(), data_.bars(),
          pane == 0 ? data_.prices().factor() : 1};
}

}  // namespace vexa
