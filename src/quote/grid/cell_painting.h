// How the cells of the quote table and of the option board look, but for their backgrounds.
#pragma once

#include <optional>

#include "quote/columns/cell.h"
#include "views/view_paint.h"

namespace vexa {

inline constexpr int kCellAlignment = kTextRight | kTextVCenter;

// The setting behind CellContext::invert_display.
bool FlashesInvert();

// These two use the canvas's font. `descending` is given for the column that is sorted by.
void DrawTableTitle(Canvas& canvas, const Rect& rect, QStringView title,
                    std::optional<bool> descending, int align = kCellAlignment);
void DrawTableCell(Canvas& canvas, const Rect& rect, const Cell& cell, Overflow overflow);

void DrawCellGridLines(Canvas& canvas, const Rect& rect);
// The keyboard's shows where it is while the user has chosen no row.
enum class RowFrame { kChosen, kKeyboard };
// The cells' pieces join into one frame around the row, closed at its two `ends`.
void DrawRowFramePiece(Canvas& canvas, const Rect& rect, Qt::Edges ends, RowFrame frame);

}  // namespace vexa
