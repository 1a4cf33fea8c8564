// Anti-aliased lines on a small image, the same to the bit whatever the screen.
#pragma once

#include <QPoint>

#include "platform/os/color.h"

class QImage;

namespace vexa {

// Per channel, a fraction of the way from the darker of the two values to the lighter.
Color MixUpwards(Color a, Color b, int numerator, int denominator);

// Both ends are drawn. Level, upright and diagonal lines are plain.
void DrawSmoothLine(QImage& image, QPoint from, QPoint to, Color color);
// A twelve-sided outline, which passes for a circle at the size of a radio button.
void DrawRadioCircle(QImage& image, QPoint center, int radius, Color color);

}  // namespace vexa
