// How the strip of tabs under a table is painted, in the colours of the skin.
#pragma once

#include <QString>

#include "platform/gui/paint/rect.h"

namespace vexa {

class Canvas;

// Before the caption of a tab that stands for a group of blocks. It shows as a small triangle.
inline constexpr char16_t kGroupMark = u'^';
// How far from the tab's right edge a press counts as one on that triangle.
inline constexpr int kGroupMarkReach = 16;

// While one lives, strips are painted for a two-colour print: no gradients, and a lit tab is
// framed.
class TabStripsOnPaper {
 public:
  TabStripsOnPaper();
  TabStripsOnPaper(const TabStripsOnPaper&) = delete;
  ~TabStripsOnPaper();
};

void DrawTabStripBackground(Canvas& canvas, const Rect& rect);
// "<" and ">" are the scroll buttons. A selected tab is lit, and so is the one under the pointer.
void DrawTab(Canvas& canvas, const Rect& rect, const QString& caption, bool lit);
// Underlines a tab that is selected but not yet shown.
void DrawTabPreviewMark(Canvas& canvas, const Rect& rect);

}  // namespace vexa
