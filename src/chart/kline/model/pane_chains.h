// The indicators of a K-line chart's panes. Each pane has a chain of them: the main pane its kind
// of chart with the add-ons behind it, a sub-chart its one formula.
#pragma once

#include "indicator/indicator.h"
#include "views/records/view_attr.h"

namespace vexa {

class PaneChains {
 public:
  PaneChains() { Reset({}); }

  // A pane for each name, and at least one. An unknown formula gives candles or volumes.
  void Reset(std::span<const FormulaName> names);

  int count() const { return static_cast<int>(heads_.size()); }
  CVxIndex2& Head(int pane) const { return *heads_[pane]; }
  std::vector<CVxIndex2*> Chain(int pane) const;
  // Of all panes, in order.
  std::vector<CVxIndex2*> All() const;
  // The main pane keeps its name while the arbitrage formula stands in.
  FormulaName NameOf(int pane) const;
  // Of the heads, by pane. 0 for none.
  std::vector<int> FormulaNumbers() const;
  int main_formula() const { return main_formula_; }
  // How many bars before one all their figures depend on.
  int HistoryIn(ChartCycle period) const;
  // The numbers of all, whatever stands in for the main one.
  std::vector<int> ChosenFormulas() const;

  // The one that a chosen sub-chart formula goes to.
  int selected_pane() const { return selected_pane_; }
  void SelectPane(int pane) { selected_pane_ = pane; }

  // New panes get the usual formula of their place.
  void SetCount(int count);
  void RemovePane(int pane);

  void SetMainFormula(int number);
  void ShowArbitrage(bool shown);
  // False when the main pane has it already, or there is no such formula.
  bool AppendAddOn(int number);
  void RemoveAddOn(const CVxIndex2& add_on);

  void AssignLineColors() const;

 private:
  void AddPane(int number);

  std::vector<std::unique_ptr<CVxIndex2>> heads_;
  int main_formula_ = CVxIndex2::kNoFormula;
  int selected_pane_ = 0;
};

}  // namespace vexa
