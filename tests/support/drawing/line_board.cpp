/*
 * Gives drawn lines a chart of known geometry to work on. The bars are made once, while the
 * context is worked out from the public fields at each request, so a test may change them between
 * calls. Clicks and paints go straight to the lines, without window events.
 */
#include "support/drawing/line_board.h"

#include <QDate>

#include "core/settings/theme.h"
#include "drawing/control/line_tools.h"
#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/image.h"

namespace vexa {

// Slots below 0 hold bars older than those shown: 100 bars fill slots -63 to 36, with closes from
// 37 to 136. Sample needs at least 32 bars, as its first anchor is in slot 5.
LineBoard::LineBoard(int bar_count) {
  resize(400, 360);
  for (int slot = kSlots - bar_count; slot < kSlots; ++slot) {
    const QDate day = QDate(2026, 9, 1).addDays(slot);
    const int close = 100 + slot;
    times_.emplace_back(day.year(), day.month(), day.day());
    bars_.push_back({.time = times_.back(),
                     .close = close,
                     .high = slot == 8 ? 138 : close + 10,
                     .low = close - 10});
  }
}

TLine LineBoard::Sample(DrawingKind kind) const {
  TLine line = CreateLine(static_cast<int>(kind)).value();
  line.anchors = {Anchor(5, 50), Anchor(15, 100), Anchor(20, 60)};
  line.anchors.resize(line.info().anchor_count);
  if (kind == DrawingKind::kText) line.text = "顶部";
  return line;
}

CLineContext LineBoard::Context(int pane) const {
  const int top = 120 + 120 * pane;
  // With 100 bars and no scrolling first_bar is 63; scrolling by 10 makes it 53.
  return {.pane = pane,
          .formula = pane == 0 ? 0 : formula,
          .rect = pane == 0 ? Rect(0, 20, 400, 220) : Rect(0, top, 400, top + 100),
          .range = pane == 0 ? range : ScaleRange{-1, 1},
          .reversed = reversed,
          .bar_times = times_,
          .first_bar = static_cast<int>(times_.size()) - kSlots - scrolled,
          .shown_bars = static_cast<int>(400 / pitch),
          .bar_width = pitch * 0.7,
          .bar_gap = pitch * 0.3,
          .bars = bars_};
}

void LineBoard::Click(QPoint point) {
  lines.LineMouseMove(point);
  lines.LineMouseDown(point);
  lines.LineMouseUp(point);
}

void LineBoard::Draw(DrawingKind kind, std::initializer_list<QPoint> points) {
  LineTools::Current().SetTool(ToolFor(kind));
  for (const QPoint point : points) Click(point);
}

QImage LineBoard::Picture(qreal pixel_ratio) {
  QImage image = MakeImage(size(), ThemeColors[ThemeColor::kBackground], pixel_ratio);
  Canvas canvas(&image);
  lines.PaintLines(canvas);
  return image.copy();
}

// The context is filled even for a pane that does not exist, and the result alone tells.
bool LineBoard::BuildLineContext(CLineContext& context, int pane) const {
  context = Context(pane);
  return pane < pane_count;
}

void PrintTo(const LineAnchor& anchor, std::ostream* out) {
  PrintTo(anchor.stamp, out);
  *out << " at " << anchor.price;
}

}  // namespace vexa
