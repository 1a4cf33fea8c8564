// Colours, fonts and cell texts, as all views paint them.
#pragma once

#include "core/settings/theme.h"
#include "platform/gui/paint/canvas.h"

namespace vexa {

// `growth` is added to the height of its characters.
Font FontOf(ThemeFont role, int growth = 0);
// The same, but a scalable face takes the place of a bitmap one.
Font EnlargedFontOf(ThemeFont role, int growth);

// The rising, level or falling colour. A value that is 0 or not set is level.
Color UpDownColor(int32_t value, int32_t reference);

// What a cell shows when its text does not fit.
enum class Overflow { kClip, kStars };

// One line, a margin away from the cell's edges. `align` is made of TextFlags.
void DrawCellText(Canvas& canvas, const Rect& cell, QAnyStringView text, Color color, int align,
                  Overflow overflow = Overflow::kStars);

struct ColoredText {
  QAnyStringView text;
  Color color;
};

// "A / B", or stars when that does not fit.
void DrawCellTextPair(Canvas& canvas, const Rect& cell, ColoredText a, ColoredText b, int align);

}  // namespace vexa
