/*
 * Paints the tab strip from the skin's colours, or from the theme's while a TabStripsOnPaper
 * lives. DrawTab chooses the background and ink, then passes the content on as a scroll arrow or
 * as a caption, where a leading group mark becomes a triangle. The preview mark is painted over a
 * finished tab, so it has to come after DrawTab.
 */
#include "quote/tabs/tab_strip_look.h"

#include "core/settings/theme.h"
#include "platform/gui/paint/canvas.h"
#include "ui/skin/skin.h"

namespace vexa {
namespace {

constexpr int kUnderlineHeight = 2;
constexpr int kSeparatorInset = 6;
constexpr int kGroupMarkRoom = 6;
constexpr int kGroupMarkTop = 9;
constexpr int kGroupMarkRows = 3;
constexpr int kArrowColumns = 4;
constexpr int kArrowTipOffset = 2;
constexpr int kCaptionFlags = kTextCenter | kTextEllipsis;
constexpr Color kPreviewColor = Color::kTeal;

// One flag for all strips and not a count, so the end of any TabStripsOnPaper turns it off; their
// lifetimes must not overlap.
bool strips_on_paper = false;

// `direction` is -1 for one that points left, +1 for right.
void DrawArrow(Canvas& canvas, QPoint center, int direction, Color color) {
  for (int i = 0; i < kArrowColumns; ++i) {
    // Columns grow by two pixels from the tip. Pointing left around x = 50, they stand at 48 to 51
    // and are 1, 3, 5 and 7 pixels high.
    const int x = center.x() + direction * (kArrowTipOffset - i);
    canvas.Fill({x, center.y() - i, x + 1, center.y() + i + 1}, color);
  }
}

void DrawGroupMark(Canvas& canvas, QPoint tip, Color color) {
  for (int i = 0; i < kGroupMarkRows; ++i) {
    canvas.Fill({tip.x() - i, tip.y() + i, tip.x() + i + 1, tip.y() + i + 1}, color);
  }
}

void DrawCaption(Canvas& canvas, Rect rect, QStringView caption, Color color) {
  if (caption.startsWith(kGroupMark)) {
    caption = caption.sliced(1);
    // With the right edge at 100, the text area ends at 94 and the triangle's tip is at 88, its
    // base covering 86 to 90. That lies within kGroupMarkReach, which begins at 84.
    rect.right -= kGroupMarkRoom;
    DrawGroupMark(canvas, {rect.right - kGroupMarkRoom, rect.top + kGroupMarkTop}, color);
  }
  canvas.Text(rect, caption, color, kCaptionFlags);
}

}  // namespace

TabStripsOnPaper::TabStripsOnPaper() { strips_on_paper = true; }

TabStripsOnPaper::~TabStripsOnPaper() { strips_on_paper = false; }

void DrawTabStripBackground(Canvas& canvas, const Rect& rect) {
  if (strips_on_paper) return canvas.Fill(rect, ThemeColors[ThemeColor::kTableBackground]);
  const SkinColors& colors = CurrentSkin().colors;
  canvas.VerticalGradient(rect, colors.tab_set_light, colors.tab_set);
}

void DrawTab(Canvas& canvas, const Rect& rect, const QString& caption, bool lit) {
  const SkinColors& colors = CurrentSkin().colors;
  const bool arrow = caption == u'<' || caption == u'>';
  if (lit && strips_on_paper) {
    canvas.Frame(rect, ThemeColors[ThemeColor::kLevel]);
  } else if (lit) {
    // It covers its left neighbour's separator.
    canvas.VerticalGradient(rect.Adjusted(arrow ? 0 : -1, 0, 0, -kUnderlineHeight),
                            colors.tab_set_hot_light, colors.tab_set_hot);
  } else if (!arrow) {
    canvas.Line(rect.right - 1, rect.top + kSeparatorInset, rect.right - 1,
                rect.bottom - kSeparatorInset, colors.tab_set_col);
  }
  const Color on_screen = lit ? colors.tab_set_hot_caption : colors.tab_set_caption;
  const Color ink = strips_on_paper ? ThemeColors[ThemeColor::kLevel] : on_screen;
  arrow ? DrawArrow(canvas, rect.Center(), caption == u'<' ? -1 : +1, ink)
        : DrawCaption(canvas, rect, caption, ink);
}

void DrawTabPreviewMark(Canvas& canvas, const Rect& rect) {
  // On screen, the gradient of a lit tab ends above this strip, so the line does not cover it.
  canvas.Fill({rect.left, rect.bottom - kUnderlineHeight, rect.right, rect.bottom}, kPreviewColor);
}

}  // namespace vexa
