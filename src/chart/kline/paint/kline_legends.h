// The line at the top of each pane: its formulas, and their values at one position.
#pragma once

#include "chart/kline/model/kline_model.h"
#include "chart/kline/paint/kline_texts.h"

namespace vexa {

// Without a position, each instrument's last values count.

// What is said of one indicator or overlay.
struct LegendEntry {
  std::vector<TextRun> runs;
  // Is told where it has been written, so that a click there can select its owner.
  Rect* title_rect = nullptr;
};

std::vector<LegendEntry> LegendOf(KLineModel& model, int pane, std::optional<int> position);

void DrawLegends(Canvas& canvas, KLineModel& model, std::optional<int> position);

// From `x` on, clipped to the band. Returns where the next text would begin.
int DrawTextRuns(Canvas& canvas, const Rect& band, int x, std::span<const TextRun> runs);

}  // namespace vexa
