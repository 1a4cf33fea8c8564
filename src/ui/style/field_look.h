// The flat blue furniture of fields and lists, pixel by pixel.
#pragma once

#include "platform/gui/paint/canvas.h"
#include "ui/style/look.h"

namespace vexa {

void PaintXPBorder(Canvas& canvas, const Rect& rect);

// The button of a combo box, with the line that parts it from the text.
void PaintDropButton(Canvas& canvas, const Rect& rect, Look look);

// Drawn from (0, 0). It has no left edge, as it leans on an edit.
void PaintUpDown(Canvas& canvas, QSize size, Look upper, Look lower);

// The line between two columns is the first pixel column of the second.
void PaintHeaderSection(Canvas& canvas, const Rect& rect, bool first);
void PaintHeaderText(Canvas& canvas, const Rect& rect, const QString& text, Color color,
                     Qt::Alignment alignment);

void PaintScrollTrack(Canvas& canvas, const Rect& rect);
void PaintScrollButton(Canvas& canvas, const Rect& rect, Qt::ArrowType arrow, Look look);
void PaintScrollThumb(Canvas& canvas, const Rect& rect, Qt::Orientation orientation, Look look);

// The plus or minus before a tree item.
void PaintExpander(Canvas& canvas, QPoint center, bool open);

}  // namespace vexa
