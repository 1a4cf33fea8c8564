// Prints a table as it shows, in black and white, as large as fits on one page.
#pragma once

#include "views/picture_printing.h"

namespace vexa {

// Asks for the printer, and tells the user of a failure.
void PrintTablePicture(QWidget& view);

// The table's backgrounds become white, and all else black.
QImage TwoColorPicture(QWidget& view, bool rotated);

}  // namespace vexa
