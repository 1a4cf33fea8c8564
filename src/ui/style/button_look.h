// The push button, pixel by pixel. Everything is drawn from (0, 0).
#pragma once

#include "platform/gui/paint/canvas.h"
#include "ui/style/look.h"

namespace vexa {

// A `face` other than Color::kButtonFace flattens the shading to that one colour.
void PaintButton(Canvas& canvas, QSize size, Look look, Color backdrop,
                 Color face = Color::kButtonFace);
void PaintButtonFocus(Canvas& canvas, QSize size);

// Empty on a button of eight pixels or less.
Rect ButtonCaptionRect(QSize size);
void PaintButtonCaption(Canvas& canvas, QSize size, const QString& caption, Color color);

}  // namespace vexa
