/*
 * Owns the indicators of the panes as linked chains, one head per pane, with each indicator owning
 * the next. Changes go to the heads or the links, while Chain and All hand out plain pointers for
 * walking them, which last only until the indicator is removed. main_formula_ remembers the chosen
 * main formula apart from the head of pane 0, so that the arbitrage formula can take that head for
 * a while and be replaced again. There must be at least one pane, since several methods use pane 0
 * without asking.
 */
#include "chart/kline/model/pane_chains.h"

namespace vexa {
namespace {

constexpr GbkView kUsualPaneFormulas[kMaxChartWindows] = {"K",      "VOL", "MACD",
                                                          "AMOUNT", "RSI", "DMA"};

}  // namespace

void PaneChains::Reset(std::span<const FormulaName> names) {
  heads_.clear();
  for (const FormulaName& name : names) {
    // count() is the index of the pane about to be added, so an unknown first name gives K and any
    // later one VOL.
    const GbkView fallback = kUsualPaneFormulas[std::min(count(), 1)];
    AddPane(ZqCalc_GetIndexNo(ZqCalc_GetIndexByName(name) ? name.view() : fallback));
  }
  // Adds the main pane when there were no names; the next line needs it.
  SetCount(std::max(count(), 1));
  main_formula_ = Head(0).FormulaNumber();
  selected_pane_ = count() - 1;
}

std::vector<CVxIndex2*> PaneChains::Chain(int pane) const {
  std::vector<CVxIndex2*> chain;
  for (CVxIndex2* index = &Head(pane); index; index = index->next.get()) chain.push_back(index);
  return chain;
}

std::vector<CVxIndex2*> PaneChains::All() const {
  std::vector<CVxIndex2*> all;
  for (int pane = 0; pane < count(); ++pane) std::ranges::copy(Chain(pane), back_inserter(all));
  return all;
}

FormulaName PaneChains::NameOf(int pane) const {
  // Pane 0 is named by main_formula_, not by its head, which may hold the arbitrage formula.
  const Formula* formula = pane == 0 ? FormulaByNumber(main_formula_) : Head(pane).formula();
  return formula ? formula->name : FormulaName();
}

std::vector<int> PaneChains::FormulaNumbers() const {
  std::vector<int> numbers;
  for (int pane = 0; pane < count(); ++pane) {
    numbers.push_back(Head(pane).formula() ? Head(pane).FormulaNumber() : 0);
  }
  return numbers;
}

int PaneChains::HistoryIn(ChartCycle period) const {
  int history = 0;
  for (const CVxIndex2* index : All()) history = std::max(history, index->HistoryIn(period));
  return history;
}

std::vector<int> PaneChains::ChosenFormulas() const {
  std::vector<int> numbers;
  for (const CVxIndex2* index : All()) numbers.push_back(index->FormulaNumber());
  numbers.front() = main_formula_;
  return numbers;
}

// new_count must lie between 1 and kMaxChartWindows, as the table of usual formulas ends there.
void PaneChains::SetCount(int new_count) {
  while (count() < new_count) AddPane(ZqCalc_GetIndexNo(kUsualPaneFormulas[count()]));
  heads_.resize(new_count);
  // A selected main pane gives way to the last one: going from 2 to 4 panes moves a selection of 0
  // to 3, but leaves 1 as it is.
  if (selected_pane_ == 0 || selected_pane_ >= new_count) selected_pane_ = new_count - 1;
}

void PaneChains::RemovePane(int pane) {
  // Later panes move up by one. main_formula_ is not touched, so the pane is meant to be a
  // sub-chart.
  heads_.erase(heads_.begin() + pane);
  selected_pane_ = std::min(selected_pane_, count() - 1);
}

void PaneChains::SetMainFormula(int number) {
  main_formula_ = number;
  Head(0).SetIndex(number);
}

void PaneChains::ShowArbitrage(bool shown) {
  // main_formula_ stays as it is, which is what makes the way back possible.
  Head(0).SetIndex(shown ? ZqCalc_GetIndexNo(Gbk(kArbitrageFormula)) : main_formula_);
}

bool PaneChains::AppendAddOn(int number) {
  const std::vector<CVxIndex2*> chain = Chain(0);
  auto add_on = std::make_unique<CVxIndex2>();
  // The duplicate check covers the head too. SetIndex fails for an unknown number, and the new
  // indicator is then discarded before it joins the chain.
  if (std::ranges::count(chain, number, &CVxIndex2::FormulaNumber) || !add_on->SetIndex(number)) {
    return false;
  }
  chain.back()->next = std::move(add_on);
  return true;
}

void PaneChains::RemoveAddOn(const CVxIndex2& add_on) {
  for (CVxIndex2* index : Chain(0)) {
    if (index->next.get() != &add_on) continue;
    // The tail is taken over before the removed indicator is destroyed. After that add_on is
    // dangling, as is its pointer in the chain being walked, so the method returns at once. The
    // head cannot be removed this way.
    index->next = std::move(index->next->next);
    return;
  }
}

void PaneChains::AssignLineColors() const {
  for (int pane = 0; pane < count(); ++pane) {
    ThemeColor color = ThemeColor::kLine1;
    // Colours run on through the add-ons of a pane and start again at kLine1 in the next.
    for (CVxIndex2* index : Chain(pane)) color = index->AssignLineColors(color);
  }
}

void PaneChains::AddPane(int number) {
  heads_.push_back(std::make_unique<CVxIndex2>());
  heads_.back()->SetIndex(number);
}

}  // namespace vexa
