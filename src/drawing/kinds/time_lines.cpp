/*
 * Draws vertical lines at bars that are spaced evenly or by a growing series. Nothing is derived
 * beforehand: bars are turned into columns while drawing. The series loops end when DrawTimeLine
 * finds no place for a bar, so their steps have to lead out of the pane.
 */
#include "drawing/kinds/time_lines.h"

#include <utility>

namespace vexa {
namespace {

constexpr int kTimeLabelIndent = 2;

// False when the bar has no place in the pane.
bool DrawTimeLine(const LineShape& shape, LineFigure& figure, int bar, bool anchored) {
  const CLineContext& context = shape.context;
  const int x = context.XOf(bar);
  if (context.IsIntraday() && !context.IsShown(bar)) return false;
  if (x < context.rect.left || x >= context.rect.right) return false;
  figure.AddSegment({x, context.rect.top}, {x, context.rect.bottom},
                    anchored ? LineFigure::Dashes::kOwn : LineFigure::Dashes::kDotted);
  return true;
}

// At the first anchor and at two offsets from it; each later offset is the sum of the two before.
void DrawFibonacciSeries(const LineShape& shape, LineFigure& figure, int first, int second) {
  if (!shape.context.IsShown(shape.bars[0])) return;
  figure.small_labels = true;
  const auto draw = [&](int offset) {
    const int bar = shape.bars[0] + offset;
    // Lines up to the last anchor's bar get the line's own pen, later ones are dotted.
    if (!DrawTimeLine(shape, figure, bar, bar <= shape.bars.back())) return false;
    figure.labels.push_back(
        {{shape.context.XOf(bar) + kTimeLabelIndent, shape.rect().top}, QString::number(offset)});
    return true;
  };
  // Starting with 1 and 2, the offsets are 0, 1, 2, 3, 5, 8 and so on.
  if (!draw(0)) return;
  while (draw(first)) first = std::exchange(second, first + second);
}

}  // namespace

void DrawCycleLines(const LineShape& shape, LineFigure& figure) {
  const int first = shape.bars[0], step = shape.bars[1] - first;
  if (!shape.context.IsShown(first) || !shape.context.IsShown(first + step)) return;
  // A negative step runs to the left, and a step of 0 stops after one line.
  int bar = first;
  while (DrawTimeLine(shape, figure, bar, bar == first) && step != 0) bar += step;
}

void DrawFibonacciTimeLines(const LineShape& shape, LineFigure& figure) {
  DrawFibonacciSeries(shape, figure, 1, 2);
}

void DrawFibonacciExtension(const LineShape& shape, LineFigure& figure) {
  const std::vector<int>& bars = shape.bars;
  // Strictly rising bars make both offsets positive and the second larger. Bars 10, 15 and 18 give
  // offsets 5, 8, 13, 21.
  if (bars.size() < 3 || bars[0] >= bars[1] || bars[1] >= bars[2]) return;
  DrawFibonacciSeries(shape, figure, bars[1] - bars[0], bars[2] - bars[0]);
}

}  // namespace vexa
