#include "ui/style/tab_look.h"

#include "ui/style/smooth_line.h"

namespace vexa {
namespace {

constexpr Color kPageFrame = Rgb(145, 155, 156);
constexpr Color kEdge = Rgb(145, 167, 180);
constexpr Color kOrange = Rgb(230, 139, 44);
constexpr Color kGold = Rgb(255, 199, 60);
constexpr Color kPlainCorner = Rgb(227, 233, 236);
constexpr Color kGoldCorner = Rgb(249, 185, 56);

constexpr int kTabOffset = 2;
constexpr int kShadow = 2;
constexpr int kMinTabWidth = 42;
constexpr QSize kCaptionPadding(14, 8);

// Rounds the two top corners, whose outermost pixels are at `left` and `right` in row `top`.
void SoftenCorners(Canvas& canvas, int left, int right, int top, Color line, Color inner,
                   Color backdrop) {
  const Color by_distance[] = {backdrop, MixUpwards(backdrop, line, 2, 3),
                               MixUpwards(backdrop, line, 1, 3), inner};
  for (int x = 0; x <= 2; ++x) {
    for (int y = 0; y <= 2 && x + y <= 3; ++y) {
      canvas.Pixel({left + x, top + y}, by_distance[x + y]);
      canvas.Pixel({right - x, top + y}, by_distance[x + y]);
    }
  }
}

void PaintHighlight(Canvas& canvas, int left, int right, int top) {
  canvas.Line(left + 3, top, right - 2, top, kOrange);
  canvas.Line(left + 3, top + 1, right - 2, top + 1, kGold);
  canvas.Line(left + 2, top + 2, right - 1, top + 2, kGold);
}

}  // namespace

QSize TabSlotSize(QSize caption) {
  const QSize tab = caption + kCaptionPadding;
  return {std::max(tab.width(), kMinTabWidth), kTabOffset + tab.height() + 1};
}

Rect TabRectIn(const Rect& slot) { return slot.Adjusted(kTabOffset, kTabOffset, kTabOffset, -1); }

Rect ActiveTabRect(const Rect& tab) { return tab.Adjusted(-2, -1, 0, 0); }

void PaintTabPage(Canvas& canvas, const Rect& rect, Color backdrop) {
  const auto shadow = [&](int inset, Color color) {
    const Rect edge = rect.Adjusted(0, 0, -inset, -inset);
    canvas.Fill({edge.right - 1, edge.top, edge.right, edge.bottom}, color);
    canvas.Fill({edge.left, edge.bottom - 1, edge.right, edge.bottom}, color);
  };
  shadow(0, MixUpwards(backdrop, kPageFrame, 17, 20));
  shadow(1, MixUpwards(backdrop, kPageFrame, 2, 3));
  canvas.Box(TabPageInterior(rect).Inset(-1), Color::kWhite, kPageFrame);
}

Rect TabPageInterior(const Rect& rect) { return rect.Adjusted(0, 0, -kShadow, -kShadow).Inset(1); }

void PaintInactiveTab(Canvas& canvas, const Rect& tab, bool hot, Color fill, Color backdrop) {
  const int top = tab.top + 1;
  const int right = tab.right - 2;
  canvas.Fill({tab.left + 1, top + 1, right, tab.bottom}, fill);
  canvas.Polyline({{tab.left, tab.bottom - 1}, {tab.left, top}, {right, top}, {right, tab.bottom}},
                  kEdge);
  if (hot) PaintHighlight(canvas, tab.left, right, top);
  SoftenCorners(canvas, tab.left, right, top, hot ? kOrange : kEdge,
                hot ? kGoldCorner : kPlainCorner, backdrop);
}

void PaintActiveTab(Canvas& canvas, const Rect& tab, Color backdrop) {
  const Rect rect = ActiveTabRect(tab);
  canvas.Fill({rect.left + 1, rect.top + 3, rect.right, rect.bottom + 1}, Color::kWhite);
  canvas.Line(rect.left, rect.top + 3, rect.left, rect.bottom, kPageFrame);
  canvas.Line(rect.right, rect.top + 3, rect.right, rect.bottom, kPageFrame);
  PaintHighlight(canvas, rect.left, rect.right, rect.top);
  SoftenCorners(canvas, rect.left, rect.right, rect.top, kOrange, kGoldCorner, backdrop);
}

}  // namespace vexa
