// The formulas that are a main chart by themselves.
#include <algorithm>

#include "formula/calculation.h"
#include "formula/calculators.h"
#include "formula/series.h"

namespace vexa {
namespace {

constexpr size_t kBarsThatSizeTheBox = 100;
// A close that lies on a box's level must not miss it by a rounding error.
constexpr double kLevelTolerance = 1e-9;

// The mean height of the first bars, 100 at most. The price unit is the lower limit, because flat
// bars would otherwise give a box of 0, by which closes are divided. Needs at least one bar.
double BoxSizeOf(const FormulaInput& input) {
  std::vector<double> high(std::min(input.BarCount(), kBarsThatSizeTheBox)), low(high.size());
  input.Read(BarField::kHigh, 0, high);
  input.Read(BarField::kLow, 0, low);
  double sum = 0;
  for (size_t i = 0; i < high.size(); ++i) sum += high[i] - low[i];
  return std::max(sum / static_cast<double>(high.size()), input.PriceUnit());
}

// The newest column of a point-and-figure chart; levels count boxes.
struct NewestColumn {
  // With a reversal of 3, a rising column whose top is 15 turns once the level is down to 12. The
  // new column falls from 14 to 12, as it starts one box below the old top.
  void Follow(double level, int reversal) {
    // Counts only boxes that are fully crossed: a level of 14.7 has risen to 14, but fallen only
    // to 15.
    const double risen_to = std::floor(level + kLevelTolerance);
    const double fallen_to = std::ceil(level - kLevelTolerance);
    // The very first mark has no direction until the price leaves it.
    if (number == 0 && top == bottom) trend = fallen_to < bottom ? -1 : 1;
    if (trend > 0) {
      top = std::max(top, risen_to);
      if (fallen_to <= top - reversal) *this = {top - 1, fallen_to, -1, number + 1};
    } else {
      bottom = std::min(bottom, fallen_to);
      if (risen_to >= bottom + reversal) *this = {risen_to, bottom + 1, 1, number + 1};
    }
  }

  // All are doubles because they are stored in the cells of columns, from which a later run
  // restores them.
  double top;
  double bottom;
  double trend;
  double number;
};

}  // namespace

void CalculateCandles(FormulaCalculation& c) {
  c.Load(BarField::kHigh, CandleSeries::kHigh);
  c.Load(BarField::kOpen, CandleSeries::kOpen);
  c.Load(BarField::kLow, CandleSeries::kLow);
  c.Load(BarField::kClose, CandleSeries::kClose);
}

void CalculateTower(FormulaCalculation& c) {
  const auto to = c.Load(BarField::kClose, TowerSeries::kTo);
  const auto from = c.Column(TowerSeries::kFrom), turn = c.Column(TowerSeries::kTurn);
  const auto inner = c.Column(TowerSeries::kInnerTrend);
  // The first bar has no body before it, so its own runs from its open to its close, with no inner
  // part.
  c.input().Read(BarField::kOpen, 0, from.first(1));
  turn[0] = from[0];
  inner[0] = to[0] < from[0] ? -1 : 1;
  for (size_t i = std::max<size_t>(c.first(), 1); i < to.size(); ++i) {
    const size_t before = i - 1;
    const auto [low, high] = std::minmax(from[before], to[before]);
    from[i] = to[before];
    // After a body from 10 to 14, a close of 8 gives a body from 14 to 8 that turns at 10. A close
    // of 12 stays inside, and the turn is 12 too.
    turn[i] = std::clamp(to[i], low, high);
    const double beyond = to[before] - turn[before];
    // If the body before went beyond its own turn, its direction is the colour. If it stayed
    // inside, it passes on the colour it had itself.
    inner[i] = beyond == 0 ? inner[before] : std::copysign(1.0, beyond);
  }
}

void CalculateFigures(FormulaCalculation& c) {
  const auto top = c.Column(FigureSeries::kTop), bottom = c.Column(FigureSeries::kBottom);
  const auto trend = c.Column(FigureSeries::kTrend), number = c.Column(FigureSeries::kColumn);
  const auto boxes = c.Column(FigureSeries::kBox);
  // While a changed bar is among those that size the box, the old box and all levels in it may no
  // longer hold. This has to precede Load, which reads from first() on.
  if (c.first() < kBarsThatSizeTheBox) c.StartOver();
  const auto close = c.Load(BarField::kClose, FigureSeries::kCount);
  const size_t first = c.first();
  const double box = first == 0 ? BoxSizeOf(c.input()) : boxes[0];
  const double start = std::round(close[0] / box);
  NewestColumn column{start, start, 1, 0};
  // Goes on from the column as it stood after the last unchanged bar.
  if (first > 0) column = {top[first - 1], bottom[first - 1], trend[first - 1], number[first - 1]};
  for (size_t i = first; i < close.size(); ++i) {
    column.Follow(close[i] / box, c.Parameter(0));
    top[i] = column.top;
    bottom[i] = column.bottom;
    trend[i] = column.trend;
    number[i] = column.number;
    // The next run takes the box from cell 0 instead of measuring it again.
    boxes[i] = box;
  }
}

// The chart writes the two lines itself.
void CalculateArbitrage(FormulaCalculation& c) {
  // Starts at first(), so that values written before it are kept.
  for (int line : {0, 1}) std::ranges::fill(c.Column(line).subspan(c.first()), kEmptyCell);
}

}  // namespace vexa
