// Prints a table as it shows, in black and white, as large as fits on one page.
#pragma once

#include <QImage>

#include "platform/gui/paint/rect.h"

class QWidget;

namespace vexa {

// Asks for the printer, and tells the user of a failure.
void PrintTablePicture(QWidget& view);

struct PicturePlace {
  // By a quarter turn, clockwise.
  bool rotated;
  Rect rect;
};

PicturePlace PlacePicture(QSize page, QSize window);

// The table's backgrounds become white, and all else black.
QImage TwoColorPicture(QWidget& view, bool rotated);

}  // namespace vexa
