// A view as a picture in black and white, as large as fits on one page.
#pragma once

#include <span>

#include <QImage>

#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"

class QWidget;

namespace vexa {

// The soft edges of text print black too. At the screen's density they would clog the characters.
inline constexpr int kPictureDensity = 4;

struct PicturePlace {
  // By a quarter turn, clockwise.
  bool rotated;
  Rect rect;
};

PicturePlace PlacePicture(QSize page, QSize window);

// The `paper` colours become white, and all else black. Null when there is no memory for it.
QImage PaperPicture(QWidget& view, std::span<const Color> paper, bool rotated);

}  // namespace vexa
