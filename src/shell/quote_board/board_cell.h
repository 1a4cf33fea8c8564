// A cell of the quote board. Its four bands: the name, the time, the last price, the day's range.
#pragma once

#include <QSize>
#include <QString>

#include "marketdata/market/stk_ptr.h"

namespace vexa {

class Canvas;
struct Rect;

// With the fonts of the current theme.
QSize BoardCellSize();
void DrawBoardCell(Canvas& canvas, const Rect& cell, STKPTR stock);

// The digits that move most are set apart, in a larger font.
struct SplitPrice {
  static SplitPrice Of(double price, int decimals);

  QString head;
  QString tail;
};

}  // namespace vexa
