// Off-screen images and picture files. An image carries its device pixel ratio, and all sizes and
// points here are logical, so what is drawn off screen is as sharp as what is drawn on it.
#pragma once

#include <QImage>

#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"

class QWidget;

namespace vexa {

class Path;

// An opaque image to be shown on `widget`. Null when `size` is empty.
QImage MakeImage(const QWidget& widget, QSize size, Color fill = Color::kBlack);
QImage MakeImage(QSize size, Color fill, qreal pixel_ratio = 1);
// The same for a huge one, whose memory the system can take a second to hand over. Timers and
// sockets go on meanwhile, and input waits.
QImage AwaitImage(QSize size, Color fill, qreal pixel_ratio);

// Whether `image` is what MakeImage would make now; false after a resize or a change of screen.
bool ImageFits(const QImage& image, const QWidget& widget, QSize size);

// Null when the file is missing or no picture. On a dense screen "name@2x.png" beside "name.bmp"
// is taken in its place.
QImage ReadImage(const Path& path);

QSize ImageSize(const QImage& image);
Color PixelAt(const QImage& image, QPoint at);
QImage ImagePart(const QImage& image, const Rect& part);
// A copy in which the pixels of colour `mask` are transparent.
QImage Masked(const QImage& image, Color mask);

}  // namespace vexa
