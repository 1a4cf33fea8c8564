/*
 * Holds the built-in formulas in a catalogue that ZqCalc_Init fills from a fixed table and that is
 * searched by number or by name. Until then the count is 0 and both searches return null. The
 * pointers they return lead into the vector, so they rely on its not growing after it has been
 * filled.
 */
#include "formula/zq_calc.h"

#include <algorithm>
#include <vector>

namespace vexa {
namespace {

using enum FormulaPane;

constexpr struct {
  GbkView name;
  const char* initials;
  const char* display_name;
  FormulaPane pane;
} kBuiltInFormulas[] = {
    {"K", "KX", "K线", kMainChart},          {"BAR", "MGX", "美国线", kMainChart},
    {"TWR", "BTX", "宝塔线", kMainChart},    {"OX", "QCT", "圈叉图", kMainChart},
    {"MA", "YDPJX", "移动平均线", kOverlay}, {"VOL", "CJL", "成交量", kSubChart},
    {"AMOUNT", "CJE", "成交额", kSubChart},  {"MACD", "PHYTPJ", "平滑异同平均", kSubChart},
    {"RSI", "XDQR", "相对强弱", kSubChart},  {"DMA", "PJXC", "平均线差", kSubChart},
};

std::vector<FormulaDescriptor> catalogue;

}  // namespace

void ZqCalc_Init() {
  // A second call must not append the formulas again under new numbers.
  if (!catalogue.empty()) return;
  for (const auto& [name, initials, display_name, pane] : kBuiltInFormulas) {
    // The count is taken before the append, so numbers run from 1 in table order: "K" is 1 and
    // "MACD" is 8. Moving a row renumbers formulas.
    catalogue.push_back({ZqCalc_GetIndexCount() + 1, name, initials, display_name, pane});
  }
}

int ZqCalc_GetIndexCount() { return static_cast<int>(catalogue.size()); }

const FormulaDescriptor* ZqCalc_GetIndexByNo(int number) {
  return number >= 1 && number <= ZqCalc_GetIndexCount() ? &catalogue[number - 1] : nullptr;
}

const FormulaDescriptor* ZqCalc_GetIndexByName(GbkView name) {
  const auto found = std::ranges::find_if(
      catalogue, [name](const auto& formula) { return EqualsIgnoringCase(formula.name, name); });
  return found == catalogue.end() ? nullptr : &*found;
}

}  // namespace vexa
