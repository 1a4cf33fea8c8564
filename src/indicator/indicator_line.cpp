/*
 * Gives one output line its view of results that it shares with the indicator's other lines. It
 * finds its first column once, when it is made, and reaches its cells from there, with the series
 * and the point checked on the way. The line holds a pointer and no numbers, so the results and
 * the formula have to outlive it.
 */
#include "indicator/indicator_line.h"

#include "core/settings/theme.h"
#include "formula/formula_settings.h"
#include "formula/series.h"

namespace vexa {
namespace {

constexpr int kMostLineDecimals = 10;
constexpr int kFallbackLineDecimals = 4;

}  // namespace

CVxIndexLine::CVxIndexLine(const Formula& formula, int index, FormulaCalculation& results)
    : formula_(&formula), index_(index), results_(&results) {
  // Lines have different numbers of series: behind one of four series and one of a single series,
  // the third line starts at column 5.
  for (int line = 0; line < index; ++line) first_column_ += SeriesCountOf(formula.lines[line].kind);
}

int CVxIndexLine::GetDecimals() const {
  const int decimals = definition().decimals;
  const bool sound = decimals <= kMostLineDecimals || decimals == kDefaultDecimals;
  return sound ? decimals : kFallbackLineDecimals;
}

double* CVxIndexLine::Cell(int series, int point) const {
  // A series that the line lacks is an empty span, so this one test covers both a wrong series and
  // a wrong point.
  if (point < 0 || point >= std::ssize(Series(series))) return nullptr;
  return &results_->Column(first_column_ + series)[point];
}

bool CVxIndexLine::HasValue(int series, int point) const {
  const double* cell = Cell(series, point);
  return cell && !IsEmptyCell(*cell);
}

double CVxIndexLine::GetValue(int series, int point) const {
  // 0 can thus also mean that nothing is there; HasValue tells the two apart.
  return HasValue(series, point) ? *Cell(series, point) : 0;
}

void CVxIndexLine::SetValue(int series, int point, double value) {
  if (double* cell = Cell(series, point)) *cell = std::isfinite(value) ? value : kEmptyCell;
}

std::span<const double> CVxIndexLine::Series(int series) const {
  if (series < 0 || series >= SeriesCountOf(GetDrawKind())) return {};
  return results_->Column(first_column_ + series);
}

std::optional<Color> CVxIndexLine::GetColor() const {
  return entry_ ? ThemeColors[*entry_] : UserColor();
}

std::optional<Color> CVxIndexLine::UserColor() const {
  return SettingsOf(*formula_).colors[index_];
}

}  // namespace vexa
