// Tabs and the page that they open into, pixel by pixel.
#pragma once

#include "platform/gui/paint/canvas.h"

namespace vexa {

// A tab bar gives each tab a slot. The tab lies a little lower and further right, which leaves
// room for the active one to grow; the slot's last row is the top line of the page.
QSize TabSlotSize(QSize caption);
Rect TabRectIn(const Rect& slot);
Rect ActiveTabRect(const Rect& tab);

// `rect` includes the shadow at the right and the bottom.
void PaintTabPage(Canvas& canvas, const Rect& rect, Color backdrop);
Rect TabPageInterior(const Rect& rect);

void PaintInactiveTab(Canvas& canvas, const Rect& tab, bool hot, Color fill, Color backdrop);
void PaintActiveTab(Canvas& canvas, const Rect& tab, Color backdrop);

}  // namespace vexa
