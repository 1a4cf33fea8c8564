// The look of every popup menu: white and flat, with an outline and a strip in the skin's colours.
#pragma once

#include <QSize>

#include "platform/os/color.h"

class QStyleOptionMenuItem;

namespace vexa {

class Canvas;
struct Rect;

class CSkinMenu {
 public:
  static constexpr int kFrameWidth = 3;
  static constexpr int kStripWidth = 5;

  // For all menus that open from now on.
  static void SetColors(Color dark, Color light);

  static void PaintFrame(Canvas& canvas, const Rect& rect);
  static void PaintItem(Canvas& canvas, const QStyleOptionMenuItem& item);
  // Without the column of shortcuts, which the menu adds.
  static QSize ItemSize(const QStyleOptionMenuItem& item);

 private:
  static void FillMenuStrip(Canvas& canvas, const Rect& strip);

  static inline Color dark_ = Rgb(13, 96, 136);
  static inline Color light_ = Rgb(159, 192, 208);
};

}  // namespace vexa
