/*
 * Holds the formulas in one table, where a formula's number is its position plus 1. ZqCalc_Init
 * fills in the built-in ones once; later calls cut off what AddFormula has appended since. Lookups
 * by name or number also find hidden formulas, while the menu lists and the search for a neighbour
 * pass over them.
 */
#include "formula/catalogue.h"

#include <algorithm>
#include <deque>

#include "formula/built_in_formulas.h"
#include "formula/formula_settings.h"

namespace vexa {
namespace {

// Indexed by the values of FormulaGroup, so both must keep the same order.
constexpr QStringView kGroupNames[] = {u"主图", u"趋向", u"摆动", u"量能"};

// Indicators point into it, so its entries never move.
std::deque<Formula> catalogue;
size_t built_in_count = 0;

bool IsListed(const Formula& formula) {
  return formula.type == FormulaType::kIndicator && !formula.hidden;
}

}  // namespace

void ZqCalc_Init() {
  if (catalogue.empty()) {
    for (Formula& formula : BuiltInFormulas()) AddFormula(std::move(formula));
    built_in_count = catalogue.size();
  }
  // The built-in entries stay the same objects, so pointers to them survive a reload. Pointers to
  // added formulas do not.
  catalogue.resize(built_in_count);
  ForgetFormulaSettings();
}

// The number is taken before the append: after the 11 built-in formulas, the first one added gets
// 12.
int AddFormula(Formula formula) {
  formula.number = ZqCalc_GetIndexCount() + 1;
  return catalogue.emplace_back(std::move(formula)).number;
}

int ZqCalc_GetIndexCount() { return static_cast<int>(catalogue.size()); }

const Formula* FormulaByNumber(int number) {
  return number >= 1 && number <= ZqCalc_GetIndexCount() ? &catalogue[number - 1] : nullptr;
}

const FormulaDescriptor* ZqCalc_GetIndexByNo(int number) { return FormulaByNumber(number); }

const FormulaDescriptor* ZqCalc_GetIndexByName(GbkView name) {
  return FormulaByNumber(ZqCalc_GetIndexNo(name));
}

int ZqCalc_GetIndexNo(GbkView name) {
  const auto found = std::ranges::find_if(
      catalogue, [name](const auto& formula) { return EqualsIgnoringCase(formula.name, name); });
  return found == catalogue.end() ? -1 : found->number;
}

int ZqCalc_GetGroupCount() { return std::ssize(kGroupNames); }

QString ZqCalc_GetGroupName(int group) {
  return group >= 0 && group < ZqCalc_GetGroupCount() ? kGroupNames[group].toString() : QString();
}

FormulaGroup ZqCalc_GetGroupID(int group) { return static_cast<FormulaGroup>(group); }

std::vector<const Formula*> ListedFormulasOf(FormulaGroup group) {
  std::vector<const Formula*> listed;
  for (const Formula& formula : catalogue) {
    if (formula.group == group && IsListed(formula)) listed.push_back(&formula);
  }
  return listed;
}

// From VOL, number 6, a step forward finds AMOUNT at 7. A step back passes the overlay MA and the
// main charts, reaches 0 and gives null.
const Formula* NeighbouringSubFormula(int number, int direction) {
  const int step = direction < 0 ? -1 : 1;
  while (const Formula* formula = FormulaByNumber(number += step)) {
    if (formula->pane == FormulaPane::kSubChart && IsListed(*formula)) return formula;
  }
  return nullptr;
}

// Tells how many columns a line takes up: VOL has 3 for its bars and 1 for each of its two
// averages, 5 in all.
int SeriesCountOf(DrawKind kind) {
  switch (kind) {
    case DrawKind::kVolume:
      return VolumeSeries::kCount;
    case DrawKind::kBars:
    case DrawKind::kCandles:
      return CandleSeries::kCount;
    case DrawKind::kTower:
      return TowerSeries::kCount;
    case DrawKind::kPointAndFigure:
      return FigureSeries::kCount;
    default:
      return 1;
  }
}

}  // namespace vexa
