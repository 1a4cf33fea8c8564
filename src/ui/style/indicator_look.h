// Check boxes and radio buttons, pixel by pixel.
#pragma once

#include "platform/gui/paint/canvas.h"
#include "ui/style/look.h"

namespace vexa {

inline constexpr int kIndicatorSize = 13;
inline constexpr int kIndicatorCaptionLeft = 19;

// Where the box or the circle lies in a control of that height.
constexpr QPoint IndicatorCorner(int height) { return {1, (height - kIndicatorSize) >> 1}; }

// A check box has no focus frame; it glows instead.
constexpr Look CheckBoxLook(Look look, bool focused) {
  return look == Look::kNormal && focused ? Look::kHot : look;
}

// The tick alone, placed as in a box at `corner`.
void PaintCheckMark(Canvas& canvas, QPoint corner, Color color);
void PaintCheckBox(Canvas& canvas, QPoint corner, Look look, bool checked);
void PaintCheckBoxCaption(Canvas& canvas, QSize size, const QString& caption, Color color);

void PaintRadio(Canvas& canvas, QPoint corner, Look look, bool checked, Color backdrop);
void PaintRadioCaption(Canvas& canvas, QSize size, const QString& caption, Color color,
                       bool focused);

}  // namespace vexa
