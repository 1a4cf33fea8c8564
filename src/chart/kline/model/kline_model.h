// All that a K-line chart shows, without a widget. It keeps bars, indicators, panes and the shown
// range in step with each other.
#pragma once

#include "chart/kline/model/arbitrage.h"
#include "chart/kline/model/kline_layout.h"
#include "chart/kline/model/kline_viewport.h"
#include "chart/kline/model/pane_chains.h"
#include "core/settings/int_setting.h"

namespace vexa {

// Whether candles come with their moving averages. It follows what the user last did to them.
inline constexpr IntSetting kMaOnK{ConfigFile::kChart, "Parameter", "MaOnK", 1};
// Whether a reversed axis is reversed in the sub-charts too.
inline constexpr IntSetting kReverseSub{ConfigFile::kChart, "Parameter", "ReverseSub", 1};

// The indicator that the user has clicked on. It lasts until the next change of the model.
struct SelectedIndicator {
  // The main pane's own kind of chart, which cannot be deleted.
  bool IsMainChart() const { return pane == 0 && is_head && !overlay; }

  CVxIndex2* index = nullptr;
  int pane = 0;
  bool is_head = true;
  std::optional<STKPTR> overlay;
};

class KLineModel {
 public:
  enum class Reach { kPriceChart, kEverything };

  // `window` gets the messages of the agents.
  explicit KLineModel(Handle window);

  const KLineData& data() const { return data_; }
  const PaneChains& panes() const { return panes_; }
  const ArbitrageLines& arbitrage() const { return arbitrage_; }
  const KLineLayout& layout() const { return layout_; }
  const KLineViewport& viewport() const { return viewport_; }
  KLineViewport& viewport() { return viewport_; }
  std::span<KLineOverlay> overlays() { return data_.overlays(); }

  // Shows the newest bars. With an unknown instrument the chart is empty, and holds no agent.
  // The overlays are sought by their codes, as a new name table may have moved them.
  void Load(STKPTR stock, BarCycle cycle, const PriceDisplay& prices = {});
  void ReloadWeights();
  // Those of the instrument, which all its charts show.
  void LoadReferenceLines();
  void SetExRights(ExRights mode);
  // Takes up what the agents have received, and tells whether anything has changed. The indicators
  // beyond `reach` wait for a later call, unless a bar was added.
  bool Update(Reach reach);
  // Where the user has scrolled to.
  std::optional<PackedDateTime> PinnedTime() const;
  void PinAt(PackedDateTime time);
  // Asks for older bars unless there are some before the first that shows: of each instrument, and
  // as many as the formulas need for their figures there.
  void RequestMissingBars() const;
  void RecalcIndicators();
  // After that formula's settings have changed. False when the chart does not use it.
  bool RecalcFormula(GbkView name);

  void Arrange(const Rect& chart, AxisSide side);
  // As a page has stored them.
  void RestorePanes(std::span<const FormulaName> names, std::span<const float> ratios,
                    std::span<const FormulaName> add_ons);
  void SetPaneCount(int count);
  void RemovePane(int pane);
  void SelectPane(int pane) { panes_.SelectPane(pane); }
  void ToggleEnlarged(int y) { layout_.ToggleEnlarged(y); }
  void MoveDivider(int divider, int y) { layout_.MoveDivider(divider, y); }
  // Puts it where its kind belongs. False when that changes nothing.
  bool SetPaneIndicator(const Formula& formula);
  void RemoveAddOn(const CVxIndex2& add_on);
  // Whether that add-on is the one of kMaOnK, on candles.
  bool IsMaOnK(GbkView add_on) const;

  // A chart that shows the newest bars goes on showing them; another one keeps the first date that
  // it shows. All overlays share one kind of axis.
  void AddOverlay(STKPTR stock, bool relative_axis);
  void SetArbitrage(STKPTR partner, ArbitrageField field, ArbitrageMode mode);
  void RemoveOverlay(STKPTR stock);
  // An arbitrage partner too.
  void RemoveOverlays();
  void SetOverlayAxis(bool relative);

  std::optional<SelectedIndicator> FindSelected() const;
  // Selects the one that is drawn or named at the point, or none. True when that needs a render.
  bool SelectIndicatorAt(int pane, QPoint point);

  // Fits the scales to what is shown. The plots below have those of the last call.
  void Rescale();
  // Its Scale() is the one mapping between the pane's values and y.
  IndicatorPlot PlotOf(int pane) const;
  // The same, with the main pane's prices as the contract has them, and so its orders and the drawn
  // lines.
  IndicatorPlot OwnPricePlot(int pane) const;
  IndicatorPlot PlotOf(const KLineOverlay& overlay) const;
  // With overlays or a partner, the main pane's add-ons are hidden.
  ChainReach ShownReach(int pane) const;
  int XOf(int position) const { return layout_.Plots().left + viewport_.CentreOf(position); }
  int PositionAt(int x) const { return viewport_.PositionAt(x - layout_.Plots().left); }

  bool reversed = false;
  bool percentage_axis = false;

 private:
  struct PaneScale {
    ScaleRange range;
    bool reversed = false;
  };

  void Reload();
  PackedDateTime FirstShownTime() const;
  void ChangeOverlays(const std::function<void()>& change);
  bool SetSubFormula(int number);
  bool SetMainFormula(int number);
  void AddMaOnK();
  void CalculatePriceChart(const BarChanges& changes);
  void CalculateOthers();
  void CalculateOverlay(KLineOverlay& overlay, size_t first) const;
  // With the main pane's prices in the unit that the chart shows.
  CVxDataReady BarsOf(int pane) const;
  bool ClearSelection();
  CVxIndex2* FindIndicatorAt(int pane, QPoint point) const;
  void RescaleMainPane();

  KLineData data_;
  PaneChains panes_;
  ArbitrageLines arbitrage_;
  KLineLayout layout_;
  KLineViewport viewport_;
  std::array<PaneScale, kMaxChartWindows> scales_;
  // The first bar that the add-ons and the sub-charts have yet to see changed.
  std::optional<size_t> others_stale_from_;
};

}  // namespace vexa
