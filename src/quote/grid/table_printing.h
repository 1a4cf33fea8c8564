// Prints a table as it shows, in black and white, as large as fits on one page.
#pragma once

#include <vector>

#include "views/picture_printing.h"

namespace vexa {

struct TablePrintOptions {
  // Those that a quote table does not have.
  std::vector<Color> own_backgrounds;
  bool copyright_note = true;
};

// Asks for the printer, and tells the user of a failure.
void PrintTablePicture(QWidget& view, const TablePrintOptions& options = {});

// The table's backgrounds are the paper.
PaperPicture PictureOfTable(QWidget& view, QImage sheet, bool rotated,
                            const std::vector<Color>& own_backgrounds = {});

}  // namespace vexa
