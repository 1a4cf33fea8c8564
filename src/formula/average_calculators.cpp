// The formulas that are made of averages. Each begins by naming its columns.
#include <algorithm>

#include "formula/calculation.h"
#include "formula/calculators.h"
#include "formula/series.h"

namespace vexa {
namespace {

// Writes from first() on; the cells before it keep the results of the last run.
void Subtract(FormulaCalculation& c, int minuend, int subtrahend, int result, double factor = 1) {
  const auto a = c.Column(minuend), b = c.Column(subtrahend), difference = c.Column(result);
  for (size_t i = c.first(); i < difference.size(); ++i) difference[i] = factor * (a[i] - b[i]);
}

template <BarField kField>
void CalculateTurnover(FormulaCalculation& c) {
  // The first line takes three series, so the averages, which are the second and third lines, are
  // columns 3 and 4.
  enum { kShortMa = VolumeSeries::kCount, kLongMa };
  const auto size = c.Load(kField, VolumeSeries::kSize);
  c.Load(BarField::kOpen, VolumeSeries::kOpen);
  c.Load(BarField::kClose, VolumeSeries::kClose);
  MovingAverage(size, c.Parameter(0), c.first(), c.Column(kShortMa));
  MovingAverage(size, c.Parameter(1), c.first(), c.Column(kLongMa));
}

}  // namespace

void CalculateMa(FormulaCalculation& c) {
  // The lines are columns 0 to 3, and the closes go behind them into column 4.
  constexpr int kLines = 4, kClose = kLines;
  const auto close = c.Load(BarField::kClose, kClose);
  for (int line = 0; line < kLines; ++line) {
    MovingAverage(close, c.Parameter(line), c.first(), c.Column(line));
  }
}

void CalculateVolume(FormulaCalculation& c) { CalculateTurnover<BarField::kVolume>(c); }

void CalculateAmount(FormulaCalculation& c) { CalculateTurnover<BarField::kAmount>(c); }

// Columns 0 to 2 are the lines, 3 to 5 are working space. The order of the steps matters: DEA
// averages the finished DIFF, and the sticks need both.
void CalculateMacd(FormulaCalculation& c) {
  enum { kDiff, kDea, kMacd, kClose, kShortEma, kLongEma };
  const auto close = c.Load(BarField::kClose, kClose);
  ExponentialAverage(close, c.Parameter(0), c.first(), c.Column(kShortEma));
  ExponentialAverage(close, c.Parameter(1), c.first(), c.Column(kLongEma));
  Subtract(c, kShortEma, kLongEma, kDiff);
  ExponentialAverage(c.Column(kDiff), c.Parameter(2), c.first(), c.Column(kDea));
  Subtract(c, kDiff, kDea, kMacd, 2);
}

void CalculateRsi(FormulaCalculation& c) {
  constexpr int kLines = 3;
  // Closes, rises and moves are columns 3 to 5, the mean rises 6 to 8 and the mean moves 9 to 11,
  // one for each line.
  enum { kClose = kLines, kRise, kMove, kMeanRises, kMeanMoves = kMeanRises + kLines };
  const auto close = c.Load(BarField::kClose, kClose);
  const auto rise = c.Column(kRise), move = c.Column(kMove);
  // The first bar has no close before it to have moved from. Run does not call a formula without
  // bars, so cell 0 exists.
  rise[0] = move[0] = kEmptyCell;
  for (size_t i = std::max<size_t>(c.first(), 1); i < close.size(); ++i) {
    const double change = close[i] - close[i - 1];
    move[i] = std::abs(change);
    // Gives the rise, or 0 for a fall: a change of 3 gives (3 + 3) / 2 = 3, one of -3 gives (-3 +
    // 3) / 2 = 0.
    rise[i] = (change + move[i]) / 2;
  }
  for (int line = 0; line < kLines; ++line) {
    const auto mean_rise = c.Column(kMeanRises + line), mean_move = c.Column(kMeanMoves + line);
    SmoothedAverage(rise, c.Parameter(line), c.first(), mean_rise);
    SmoothedAverage(move, c.Parameter(line), c.first(), mean_move);
    const auto rsi = c.Column(line);
    for (size_t i = c.first(); i < rsi.size(); ++i) {
      // A mean rise of 1 in a mean move of 4 gives 25. Where the mean move is 0 there is nothing
      // to divide by, and the cell stays empty.
      rsi[i] = mean_move[i] > 0 ? 100 * mean_rise[i] / mean_move[i] : kEmptyCell;
    }
  }
}

void CalculateDma(FormulaCalculation& c) {
  enum { kDdd, kAma, kClose, kShortMa, kLongMa };
  const auto close = c.Load(BarField::kClose, kClose);
  MovingAverage(close, c.Parameter(0), c.first(), c.Column(kShortMa));
  MovingAverage(close, c.Parameter(1), c.first(), c.Column(kLongMa));
  Subtract(c, kShortMa, kLongMa, kDdd);
  // Averages the difference just written, so it has to come after Subtract.
  MovingAverage(c.Column(kDdd), c.Parameter(2), c.first(), c.Column(kAma));
}

}  // namespace vexa
