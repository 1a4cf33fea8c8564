/*
 * Moves the state of a K-line chart into a page record and back, and carries the part that no
 * record holds in a std::any. StoreKLineModel writes panes, ratios, levels, add-ons and overlays
 * into MVCDATA_17; RestoreKLineModel rebuilds the panes from it first and then adds the overlays
 * or the arbitrage partner. LookOf captures ex-rights, axis, zoom and scroll position. RestoreLook
 * puts back all but the position, which ScrollBack handles apart because a pinned time needs
 * loaded bars. BarCycleOf stands by itself and turns a view's attributes into a bar cycle.
 */
#include "chart/kline/model/kline_page_data.h"

#include <bit>

#include "views/records/stored_names.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

// A name table may have come since they were stored, so their codes count where there are any.
std::vector<STKPTR> StoredKLineOverlays(const MVCDATA_17& data) {
  std::vector<STKPTR> stocks;
  // The first slot without a market ends the list, so slots after a gap are not looked at.
  for (size_t i = 0; i < kMaxOverlays && data.chart.overlay_stocks[i].market != kNoMarket; ++i) {
    const StockText& text = data.overlay_texts[i];
    // A stored text wins over the stored handle. If the text finds no instrument, the empty handle
    // takes its place and the name check below drops it.
    const STKPTR stock =
        text.empty() ? data.chart.overlay_stocks[i] : FindStockByText(text).value_or(STKPTR());
    if (GetNameRecord(stock)) stocks.push_back(stock);
  }
  return stocks;
}

void StoreKLinePanes(const KLineModel& model, MVCDATA_17& data) {
  const PaneChains& panes = model.panes();
  ChartData& chart = data.chart;
  chart.windows.count = panes.count();
  WindowRatios ratios{};
  for (int pane = 0; pane < panes.count(); ++pane) {
    chart.windows.indicators[pane] = panes.NameOf(pane);
    if (pane < std::ssize(ratios)) {
      // Panes beyond the ratio array go without one, and ratios that no pane fills stay 0.
      ratios[pane] = static_cast<float>(model.layout().GetPaneRatio(pane));
    }
    size_t count = 0;
    for (const IndexRefLine& line : panes.Head(pane).ref_lines()) {
      chart.reference_lines[pane][count++] = {static_cast<uint32_t>(line.decimals), 0,
                                              std::bit_cast<uint64_t>(line.value)};
    }
    if (count < kMaxReferenceLines) {
      // The mark ends a list that is shorter than the array; a full list has none and ends with
      // the array.
      chart.reference_lines[pane][count].value_bits = CVxIndexRefLine::kEndMark;
    }
  }
  data.window_ratios = ratios;

  const std::vector<CVxIndex2*> chain = panes.Chain(0);
  for (size_t i = 0; i < kMaxOverlays; ++i) {
    // chain[0] is the main formula, so add-on i sits at i + 1. The slots left over are emptied,
    // because RestoreKLineModel takes the first empty name as the end.
    chart.overlay_indicators[i] = i + 1 < chain.size() ? chain[i + 1]->GetFormulaName() : GbkView();
  }
}

void StoreKLineOverlays(const KLineData& series, MVCDATA_17& data) {
  const auto overlays = series.overlays();
  ChartData& chart = data.chart;
  OverlayTexts texts;
  for (size_t i = 0; i < kMaxOverlays; ++i) {
    chart.overlay_stocks[i] = i < overlays.size() ? overlays[i].stock : STKPTR();
    if (i < overlays.size()) texts[i] = overlays[i].text;
  }
  // This must come before the assignment below, as it still needs the texts that the page held
  // until now.
  KeepWaitingTexts(texts, data.overlay_texts);
  data.overlay_texts = texts;
  const KLineOverlay* partner = series.partner();
  chart.single_overlay = partner != nullptr;
  chart.single_overlay_parameter = partner ? static_cast<int32_t>(partner->price_field) : 0;
  // One byte with two meanings: the partner's display mode when single_overlay is set, otherwise 1
  // for a relative axis and 0 for a plain one. Without overlays it is 1.
  chart.overlay_display = partner ? static_cast<uint8_t>(partner->display_mode)
                                  : overlays.empty() || overlays.front().relative_axis;
}

struct KLineAsLeft {
  ExRights ex_rights = ExRights::kNone;
  bool reversed = false;
  bool percentage_axis = false;
  int zoom_level = 0;
  // The setting. Once that has changed, it holds.
  int usual_zoom = 0;
  // Where it was scrolled to.
  StockText stock = {};
  AgentPeriod period = {};
  std::optional<PackedDateTime> first = {};
};

}  // namespace

void RestoreKLineModel(KLineModel& model, const MVCDATA_17& data) {
  const ChartData& chart = data.chart;
  const std::vector<STKPTR> overlays = StoredKLineOverlays(data);
  const auto& add_ons = chart.overlay_indicators;
  // Add-ons come back only when no overlay does; otherwise the range is empty from the start.
  const auto add_ons_end =
      overlays.empty() ? std::ranges::find_if(add_ons, &FormulaName::empty) : add_ons.begin();
  // A stored count of 0 still gives one pane, and one that is too large stops at the array's end.
  const size_t pane_count = std::clamp<size_t>(chart.windows.count, 1, kMaxChartWindows);
  model.RestorePanes(std::span(chart.windows.indicators).first(pane_count),
                     WindowRatios(data.window_ratios), {add_ons.begin(), add_ons_end});

  if (chart.single_overlay && !overlays.empty()) {
    // Compared as unsigned, so a negative number also ends up as kClose: -1 becomes 4294967295,
    // which is above the limit.
    const auto field = std::min<uint32_t>(chart.single_overlay_parameter,
                                          static_cast<uint32_t>(ArbitrageField::kClose));
    model.SetArbitrage(overlays.front(), static_cast<ArbitrageField>(field),
                       std::min(ArbitrageMode{chart.overlay_display}, ArbitrageMode::kBoth));
  } else {
    for (const STKPTR stock : overlays) model.AddOverlay(stock, chart.overlay_display != 0);
  }
}

void StoreKLineModel(const KLineModel& model, MVCDATA_17& data) {
  StoreKLinePanes(model, data);
  StoreKLineOverlays(model.data(), data);
}

std::any LookOf(const KLineModel& model) {
  KLineAsLeft look{model.data().ex_rights(), model.reversed, model.percentage_axis,
                   model.viewport().zoom_level(), view_setting::kKLineZoom.Get()};
  // The place is kept as a time, not as an index, since indexes shift when other bars are loaded.
  // Nothing is kept while the chart follows the newest bar.
  look.first = model.PinnedTime();
  if (look.first) {
    look.stock = StockTextOf(model.data().stock());
    look.period = model.data().period();
  }
  return look;
}

void RestoreLook(KLineModel& model, const std::any& look) {
  const auto* left = std::any_cast<KLineAsLeft>(&look);
  if (!left) return;
  model.SetExRights(left->ex_rights);
  model.reversed = left->reversed;
  model.percentage_axis = left->percentage_axis;
  // The old zoom returns only if the setting is the same as when the look was taken; otherwise the
  // model keeps the zoom it has now.
  if (left->usual_zoom == view_setting::kKLineZoom.Get()) {
    model.viewport().SetZoomLevel(left->zoom_level);
  }
}

void ScrollBack(KLineModel& model, const std::any& look) {
  const auto* left = std::any_cast<KLineAsLeft>(&look);
  // A time from another instrument or period would point at unrelated bars, so both must match.
  const bool is_there = left && left->first && left->stock == StockTextOf(model.data().stock()) &&
                        left->period == model.data().period();
  if (is_there) model.PinAt(*left->first);
}

BarCycle BarCycleOf(const VIEW_ATTR_15& attr) {
  const auto is_known = [](size_t period) { return period > 0 && period < kChartCycleCount; };
  // The default is a setting and may itself be out of range, hence the second check, which ends at
  // kDay. Period 0 counts as unknown. A multiplier of 0 or -5 becomes 1.
  const size_t period = is_known(attr.period) ? attr.period : view_setting::kDefaultCycle.Get();
  return {is_known(period) ? static_cast<ChartCycle>(period) : ChartCycle::kDay,
          static_cast<uint32_t>(std::max(attr.first_row_or_multiplier, 1))};
}

}  // namespace vexa
