/*
 * Makes, reads and examines images whose sizes are given in logical pixels but stored in device
 * pixels. DeviceSize does that conversion for MakeImage, ImageFits and ImagePart alike, so an
 * image just made for a widget passes ImageFits until the size or the pixel ratio changes.
 */
#include "platform/gui/paint/image.h"

#include <algorithm>
#include <cmath>
#include <future>

#include <QEventLoop>
#include <QGuiApplication>
#include <QWidget>

#include "platform/gui/paint/canvas.h"
#include "platform/os/files/path.h"

namespace vexa {
namespace {

constexpr qreal kDenseRatio = 2;

// Rounds up so that a fractional ratio leaves no edge uncovered: 101 at 1.25 is 126.25 and becomes
// 127.
QSize DeviceSize(QSize size, qreal ratio) {
  return {static_cast<int>(std::ceil(size.width() * ratio)),
          static_cast<int>(std::ceil(size.height() * ratio))};
}

QImage ReadDenseTwin(const Path& path) {
  const QString stem = path.text().left(path.text().lastIndexOf(u'.'));
  QImage image(Path(stem + QStringLiteral("@2x.png")).Resolve());
  image.setDevicePixelRatio(kDenseRatio);
  return image;
}

}  // namespace

QImage MakeImage(const QWidget& widget, QSize size, Color fill) {
  return MakeImage(size, fill, widget.devicePixelRatio());
}

QImage MakeImage(QSize size, Color fill, qreal pixel_ratio) {
  QImage image(DeviceSize(size, pixel_ratio), QImage::Format_RGB32);
  image.setDevicePixelRatio(pixel_ratio);
  image.fill(ToQColor(fill));
  return image;
}

// Runs a nested event loop, so timers and other handlers may change the caller's state before this
// returns. The loop object is declared before the future, whose destructor waits for the worker,
// and so outlives the worker's use of it.
QImage AwaitImage(QSize size, Color fill, qreal pixel_ratio) {
  QEventLoop pause;
  std::future<QImage> image = std::async(std::launch::async, [&] {
    QImage made = MakeImage(size, fill, pixel_ratio);
    // Queued, because a direct quit that came before exec would be lost and the loop would not
    // end.
    QMetaObject::invokeMethod(&pause, &QEventLoop::quit, Qt::QueuedConnection);
    return made;
  });
  pause.exec(QEventLoop::ExcludeUserInputEvents);
  return image.get();
}

bool ImageFits(const QImage& image, const QWidget& widget, QSize size) {
  const qreal ratio = widget.devicePixelRatio();
  return image.devicePixelRatio() == ratio && image.size() == DeviceSize(size, ratio);
}

QImage ReadImage(const Path& path) {
  QImage plain(path.Resolve());
  if (plain.isNull() || qGuiApp->devicePixelRatio() <= 1) return plain;
  QImage dense = ReadDenseTwin(path);
  // A twin counts only if its logical size matches: 64 by 64 device pixels for a plain picture of
  // 32 by 32.
  return ImageSize(dense) == plain.size() ? dense : plain;
}

QSize ImageSize(const QImage& image) {
  const QSizeF size = image.deviceIndependentSize();
  // Cutting the fraction undoes the rounding up in DeviceSize: 127 at 1.25 is 101.6 and gives 101.
  return {static_cast<int>(size.width()), static_cast<int>(size.height())};
}

Color PixelAt(const QImage& image, QPoint at) {
  const QPoint device = at * image.devicePixelRatio();
  // Points outside the image read as black.
  return image.valid(device) ? ToColor(image.pixelColor(device)) : Color::kBlack;
}

QImage ImagePart(const QImage& image, const Rect& part) {
  const qreal ratio = image.devicePixelRatio();
  return image.copy(QRect(part.TopLeft() * ratio, DeviceSize(part.Size(), ratio)));
}

QImage Masked(const QImage& image, Color mask) {
  // With 32 bits a pixel, a row can be read as QRgb, and opaque colours keep their values when
  // premultiplied. Only exact, opaque matches are replaced.
  QImage result = image.convertToFormat(QImage::Format_ARGB32_Premultiplied);
  const QRgb transparent = ToQColor(mask).rgb();
  for (int y = 0; y < result.height(); ++y) {
    auto* row = reinterpret_cast<QRgb*>(result.scanLine(y));
    std::replace(row, row + result.width(), transparent, QRgb{0});
  }
  return result;
}

}  // namespace vexa
