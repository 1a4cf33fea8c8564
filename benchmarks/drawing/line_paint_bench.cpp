// Painting drawn lines costs the same however long the chart's history is.
#include "benchmarks/support/ratio.h"
#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/image.h"
#include "support/drawing/line_board.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

void PaintMixedLines(int bar_count, benchmark::State& state) {
  const TestStore store(TempHome::Content::kShipped);
  LineBoard board(bar_count);
  const bool stored = EditStoredLines(board.owner, [&](std::vector<TLine>& lines) {
    for (size_t i = 0; i < kMaxDrawnLines; ++i) {
      // Cycles through the kinds until the limit of lines is reached, so the kinds are mixed
      // evenly.
      lines.push_back(board.Sample(DrawingKinds()[i % DrawingKinds().size()].kind));
      // Moves each line up by a quarter more than the last, the fifth one by 1, so lines of one
      // kind do not coincide.
      for (LineAnchor& anchor : lines.back().anchors) anchor.price += i / 4.0F;
    }
  });
  if (!stored) qFatal("the lines were not saved");
  QImage image = MakeImage(board.size(), Color::kBlack);
  Canvas canvas(&image);
  // Loading happens once, before the clock starts; the loop measures painting alone.
  board.lines.LoadLines();
  for (auto _ : state) board.lines.PaintLines(canvas);
}

const Ratio kLinePaint("line-paint", 1.2, Timed(std::bind_front(PaintMixedLines, 15000)),
                       Timed(std::bind_front(PaintMixedLines, 500)));

}  // namespace
}  // namespace vexa
