// A view as a picture in black and white, as large as fits on one page.
#pragma once

#include <vector>

#include <QImage>

#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"

class QWidget;

namespace vexa {

// The soft edges of text print black too. At the screen's density they would clog the characters.
inline constexpr int kPictureDensity = 4;

struct PicturePlace {
  // By a quarter turn, clockwise.
  bool rotated = false;
  Rect rect;
  // Less for a large view, which would have more pixels than the page.
  int density = kPictureDensity;
};

PicturePlace PlacePicture(QSize page, QSize window);

// The view as it shows now. The rest can follow on another thread.
class PaperPicture {
 public:
  // On `sheet`, an image of the view's size. What lies in `left_out` stays white.
  PaperPicture(QWidget& view, QImage sheet, std::vector<Color> paper, bool rotated,
               const QRect& left_out = {});

  // The `paper` colours become white, and all else black. Null when there is no memory for it.
  QImage InBlackAndWhite() const;

 private:
  QImage picture_;
  std::vector<Color> paper_;
  bool rotated_;
};

}  // namespace vexa
