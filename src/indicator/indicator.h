// One indicator of a chart's pane: a formula, its results, and their picture.
//
//   CVxIndex2 index;
//   index.SetIndex(ZqCalc_GetIndexNo("MACD"));
//   index.Calculate(CVxDataReady(stock, record, period, bars), first_changed);
//   index.AssignLineColors(ThemeColor::kLine1);
//   plot.range = index.GetValueRange(plot, ChainReach::kChain);
//   index.DrawOutputs(canvas, plot, ChainReach::kChain);
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "formula/formula_settings.h"
#include "indicator/formula_bars.h"
#include "indicator/indicator_line.h"
#include "indicator/indicator_plot.h"

namespace vexa {

// Whether a call goes on to the indicators that are chained behind.
enum class ChainReach { kAlone, kChain };

struct IndexRefLine {
  bool operator==(const IndexRefLine&) const = default;

  double value = 0;
  // As many as the user typed.
  int decimals = 0;
};

class CVxIndex2 {
 public:
  static constexpr int kNoFormula = -1;
  static constexpr int kMaxRefLines = 16;

  // Drops the results and the lines' colours. An unknown number leaves it without a formula.
  bool SetIndex(int number);
  int FormulaNumber() const { return formula_ ? formula_->number : kNoFormula; }
  const Formula* formula() const { return formula_; }
  // Both are empty without a formula.
  GbkView GetFormulaName() const;
  GbkView GetDisplayName() const;
  bool SupportsPeriod(AgentPeriod period) const;
  bool ReferencesInstrument(STKPTR stock) const;

  int GetParamCount() const;
  const QString& GetParamName(int index) const { return formula_->parameters[index].name; }
  bool IsParamHidden(int index) const { return formula_->parameters[index].hidden; }
  int GetParamValue(int index, ChartCycle period) const;
  // How many bars before one its figures depend on.
  int HistoryIn(ChartCycle period) const { return formula_ ? HistoryOf(*formula_, period) : 0; }

  // The bars before `first_changed` are those of the last call. It starts afresh by itself when the
  // instrument, the period, the first bar's time or the parameters are others.
  void Calculate(const CVxDataReady& data, size_t first_changed = 0,
                 ChainReach reach = ChainReach::kAlone);
  int PointCount() const { return results_ ? static_cast<int>(results_->size()) : 0; }
  std::span<CVxIndexLine> lines() { return lines_; }
  std::span<const CVxIndexLine> lines() const { return lines_; }

  // Gives its own curves that have no user's colour kLine1 to kLine8 in turn. Returns the next.
  ThemeColor AssignLineColors(ThemeColor first);
  // One colour for all its lines, as an overlay has it.
  void SetLineColors(ThemeColor entry);

  // Reference lines outlast SetIndex. A value that is there already is ignored; false when full.
  bool AddRefLine(double value, int decimals);
  int RefLineCount() const { return static_cast<int>(ref_lines_.size()); }
  // Null past the count.
  const IndexRefLine* GetRefLine(int index) const;
  std::span<const IndexRefLine> ref_lines() const { return ref_lines_; }
  void ClearRefLines() { ref_lines_.clear(); }

  // Of what is shown, never flat; 0 to 1 when there is nothing. The plot's own range is not read.
  ScaleRange GetValueRange(const IndicatorPlot& plot, ChainReach reach) const;
  // Nothing when the price is off the plot's scale.
  static std::optional<int> PriceToY(const IndicatorPlot& plot, double price) {
    return plot.Scale().YWithin(price);
  }
  // Whether the point lies on one of its own lines.
  bool HitTest(QPoint point, const IndicatorPlot& plot) const;

  void DrawBackgrounds(PlotCanvas& canvas, const IndicatorPlot& plot, ChainReach reach) const;
  // Also the reference lines, and the handles of a selected indicator.
  void DrawOutputs(PlotCanvas& canvas, const IndicatorPlot& plot, ChainReach reach) const;
  // Of the whole chain. True when there was one.
  bool DrawInfoTexts(Canvas& canvas, const Rect& plot) const;
  // The labels, and the grid lines across the plot.
  static void DrawValueAxis(PlotCanvas& canvas, const IndicatorPlot& plot,
                            const ValueAxisOptions& axis);
  static void DrawPaneMessage(Canvas& canvas, const Rect& plot, QStringView text,
                              MessagePlace place = MessagePlace::kCenter);

  bool selected = false;
  // Where the legend has written it.
  Rect title_rect;
  std::unique_ptr<CVxIndex2> next;

 private:
  // What must stay the same for results to be kept.
  struct Origin {
    bool operator==(const Origin&) const = default;

    STKPTR stock;
    AgentPeriod period;
    PackedDateTime first_time;
    double price_unit = 0;
  };

  const CVxIndex2* Following(ChainReach reach) const {
    return reach == ChainReach::kChain ? next.get() : nullptr;
  }

  const Formula* formula_ = nullptr;
  std::unique_ptr<FormulaCalculation> results_;
  Origin origin_;
  std::vector<CVxIndexLine> lines_;
  std::vector<IndexRefLine> ref_lines_;
};

}  // namespace vexa
