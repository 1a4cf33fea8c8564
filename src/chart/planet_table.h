// The planetary-cycle table: the dates that lie four astronomical periods after a bar's date, each
// stretched by the square roots of the Fibonacci numbers.
#pragma once

#include "core/time/packed_time.h"
#include "platform/gui/paint/canvas.h"

namespace vexa {

// As "yy-mm-dd". Rows go by the Fibonacci number, columns by the period.
QString PlanetCycleDate(PackedDateTime base, size_t row, size_t column);

// Returns the area that it takes.
Rect DrawPlanetCycleTable(Canvas& canvas, QPoint top_left, PackedDateTime base);

}  // namespace vexa
