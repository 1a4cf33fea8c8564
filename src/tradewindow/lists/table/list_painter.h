// How a row of a trade list looks.
#pragma once

#include "platform/gui/paint/canvas.h"
#include "tradewindow/lists/table/list_model.h"

namespace vexa {

// A selection is pale while the keyboard is elsewhere.
enum class RowLook { kPlain, kSelected, kSelectedIdle };

struct ListLook {
  // Cells that read as numbers are set larger.
  bool number_font = true;
  bool tints_first_cell = false;
};

Color RowBackground(int row, RowLook look);
// Draws no background.
void PaintListCell(Canvas& canvas, const Rect& rect, const ListModel& rows, int row, int place,
                   RowLook look, ListLook list);

// Whether it begins with a number other than 0, or is a plain 0. A time counts.
bool ReadsAsNumber(QStringView text);

}  // namespace vexa
