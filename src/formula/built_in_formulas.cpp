/*
 * Keeps the shipped formulas as a constant table and turns its rows into Formula objects on
 * request. The rows hold plain pointers and numbers, which FormulaOfRow copies into strings and
 * vectors. The order of the rows is kept, and ZqCalc_Init passes the results on to AddFormula,
 * which numbers them from 1. A row's position thus decides its formula's number, so inserting or
 * moving a row renumbers those behind it.
 */
#include "formula/built_in_formulas.h"

#include "formula/calculators.h"
#include "formula/series.h"

namespace vexa {
namespace {

// The rows are filled in by position, so the order of these members is the order of the values in
// the table.
struct BuiltInRow {
  struct Parameter {
    const char* name;
    const char* meaning;
    int value;
  };
  struct Line {
    // Null marks an unused entry. An empty name is a real line that has no name, as in the candle
    // chart.
    const char* name;
    DrawKind kind = DrawKind::kCurve;
    uint8_t decimals = kDefaultDecimals;
  };

  const char* name;
  const char* initials;
  const char* display_name;
  FormulaPane pane;
  FormulaGroup group;
  // Writes its results by column number, so it has to agree with the order and the kinds of
  // `lines`, and with the order of `parameters`.
  void (*calculate)(FormulaCalculation& calculation);
  // Both lists end at the first entry without a name.
  Parameter parameters[kMaxParameters];
  // Goes with the kind of average that the formula uses, and is 0 where there is none: the N of OX
  // is a count of boxes, not a length.
  int reach;
  Line lines[4];
  const char* definition = "";
  bool hidden = false;
};

// clang-format off
constexpr BuiltInRow kBuiltInRows[] = {
    {"K", "KX", "K线", FormulaPane::kMainChart, FormulaGroup::kMainChart, CalculateCandles,
     {}, 0, {{"", DrawKind::kCandles}}},
    {"BAR", "MGX", "美国线", FormulaPane::kMainChart, FormulaGroup::kMainChart, CalculateCandles,
     {}, 0, {{"", DrawKind::kBars}}},
    {"TWR", "BTX", "宝塔线", FormulaPane::kMainChart, FormulaGroup::kMainChart, CalculateTower,
     {}, 0, {{"", DrawKind::kTower}}},
    {"OX", "QCT", "圈叉图", FormulaPane::kMainChart, FormulaGroup::kMainChart, CalculateFigures,
     {{"N", "转向格数", 3}}, 0, {{"", DrawKind::kPointAndFigure}}},

    {"MA", "YDPJX", "移动平均线", FormulaPane::kOverlay, FormulaGroup::kTrend, CalculateMa,
     {{"N1", "第一条均线", 5}, {"N2", "第二条均线", 10}, {"N3", "第三条均线", 20},
      {"N4", "第四条均线", 60}}, kMovingReach,
     {{"MA_N1_"}, {"MA_N2_"}, {"MA_N3_"}, {"MA_N4_"}},
     "MA1 = MA(收盘价, N1)\n"
     "MA2 = MA(收盘价, N2)\n"
     "MA3 = MA(收盘价, N3)\n"
     "MA4 = MA(收盘价, N4)\n\n"
     "MA(X, N) 是最近 N 个 X 的平均值。"},

    {"VOL", "CJL", "成交量", FormulaPane::kSubChart, FormulaGroup::kVolume, CalculateVolume,
     {{"N1", "短期均线", 5}, {"N2", "长期均线", 10}}, kMovingReach,
     {{"VOL", DrawKind::kVolume, 0}, {"MA_N1_", DrawKind::kCurve, 0},
      {"MA_N2_", DrawKind::kCurve, 0}},
     "VOL = 成交量\n"
     "MA1 = MA(VOL, N1)\n"
     "MA2 = MA(VOL, N2)\n\n"
     "MA(X, N) 是最近 N 个 X 的平均值。"},

    {"AMOUNT", "CJE", "成交额", FormulaPane::kSubChart, FormulaGroup::kVolume, CalculateAmount,
     {{"N1", "短期均线", 5}, {"N2", "长期均线", 10}}, kMovingReach,
     {{"AMOUNT", DrawKind::kVolume, 0}, {"MA_N1_", DrawKind::kCurve, 0},
      {"MA_N2_", DrawKind::kCurve, 0}},
     "AMOUNT = 成交额\n"
     "MA1 = MA(AMOUNT, N1)\n"
     "MA2 = MA(AMOUNT, N2)\n\n"
     "MA(X, N) 是最近 N 个 X 的平均值。"},

    {"MACD", "PHYTPJ", "平滑异同平均", FormulaPane::kSubChart, FormulaGroup::kTrend,
     CalculateMacd,
     {{"SHORT", "快线", 12}, {"LONG", "慢线", 26}, {"M", "信号线", 9}}, kExponentialReach,
     {{"DIFF"}, {"DEA"}, {"MACD", DrawKind::kSticks}},
     "DIFF = EMA(收盘价, SHORT) - EMA(收盘价, LONG)\n"
     "DEA = EMA(DIFF, M)\n"
     "MACD = 2 × (DIFF - DEA)\n\n"
     "EMA(X, N) = (2X + (N - 1) × 前值) / (N + 1)，从第一个 X 起算。"},

    {"RSI", "XDQR", "相对强弱", FormulaPane::kSubChart, FormulaGroup::kOscillator, CalculateRsi,
     {{"N1", "短期", 6}, {"N2", "中期", 12}, {"N3", "长期", 24}}, kSmoothedReach,
     {{"RSI1"}, {"RSI2"}, {"RSI3"}},
     "涨跌 = 收盘价 - 前收盘价\n"
     "RSI1 = 100 × SMA(MAX(涨跌, 0), N1) / SMA(ABS(涨跌), N1)\n"
     "RSI2 = 100 × SMA(MAX(涨跌, 0), N2) / SMA(ABS(涨跌), N2)\n"
     "RSI3 = 100 × SMA(MAX(涨跌, 0), N3) / SMA(ABS(涨跌), N3)\n\n"
     "SMA(X, N) = (X + (N - 1) × 前值) / N，从第一个 X 起算。"},

    {"DMA", "PJXC", "平均线差", FormulaPane::kSubChart, FormulaGroup::kTrend, CalculateDma,
     {{"SHORT", "短期均线", 10}, {"LONG", "长期均线", 50}, {"M", "差值均线", 10}}, kMovingReach,
     {{"DDD"}, {"AMA"}},
     "DDD = MA(收盘价, SHORT) - MA(收盘价, LONG)\n"
     "AMA = MA(DDD, M)\n\n"
     "MA(X, N) 是最近 N 个 X 的平均值。"},

    {"套利分析", "TLFX", "套利分析", FormulaPane::kMainChart, FormulaGroup::kMainChart,
     CalculateArbitrage, {}, 0, {{"差价"}, {"比价"}}, "", true},
};
// clang-format on

Formula FormulaOfRow(const BuiltInRow& row) {
  // The number 0 holds the place until AddFormula sets the real one.
  Formula formula{{0, Gbk(row.name).view(), row.initials, row.display_name, row.pane}};
  formula.hidden = row.hidden;
  formula.group = row.group;
  formula.calculate = row.calculate;
  formula.reach = row.reach;
  formula.definition = row.definition;
  for (const auto& [name, meaning, value] : row.parameters) {
    // MACD fills three of the four entries; the fourth has a null name and is skipped. The
    // position in this list is the index that the calculation passes to Parameter().
    if (name) formula.parameters.push_back({name, meaning, value});
  }
  for (const auto& [name, kind, decimals] : row.lines) {
    // Tests the pointer and not the text. The nameless line of K passes, and has to, because the
    // columns of a FormulaCalculation are counted from these lines.
    if (name) formula.lines.push_back({name, kind, decimals});
  }
  return formula;
}

}  // namespace

std::vector<Formula> BuiltInFormulas() {
  std::vector<Formula> formulas;
  for (const BuiltInRow& row : kBuiltInRows) formulas.push_back(FormulaOfRow(row));
  return formulas;
}

}  // namespace vexa
