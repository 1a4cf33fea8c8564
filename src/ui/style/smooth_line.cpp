#include "ui/style/smooth_line.h"

#include <cmath>

#include <QImage>

#include "platform/gui/paint/canvas.h"
#include "ui/style/luminance.h"

namespace vexa {
namespace {

constexpr int kFullWeight = 255;
constexpr int kErrorBits = 16;
constexpr int kWeightBits = 8;

void Plot(QImage& image, QPoint at, Color color) {
  if (image.valid(at)) image.setPixelColor(at, ToQColor(color));
}

// `weight` is the share that the background keeps.
void Blend(QImage& image, QPoint at, Color color, int weight) {
  if (!image.valid(at)) return;
  const Color under = ToColor(image.pixelColor(at));
  const int lighter = Luminance(under) > Luminance(color) ? weight : kFullWeight - weight;
  Plot(image, at, MixUpwards(under, color, lighter, kFullWeight));
}

}  // namespace

Color MixUpwards(Color a, Color b, int numerator, int denominator) {
  const auto mix = [&](int x, int y) {
    return std::min(x, y) + std::abs(x - y) * numerator / denominator;
  };
  return Rgb(mix(Red(a), Red(b)), mix(Green(a), Green(b)), mix(Blue(a), Blue(b)));
}

void DrawSmoothLine(QImage& image, QPoint from, QPoint to, Color color) {
  if (from.y() > to.y()) std::swap(from, to);
  const int dx = std::abs(to.x() - from.x());
  const int dy = to.y() - from.y();
  const QPoint sideways(to.x() < from.x() ? -1 : 1, 0);
  const QPoint downwards(0, 1);
  const QPoint along = dy > dx ? downwards : sideways;
  const QPoint across = dy > dx ? sideways : downwards;
  const auto [drift, length] = std::minmax(dx, dy);

  Plot(image, from, color);
  for (int i = 1; i < length; ++i) {
    const int error = i * ((drift << kErrorBits) / length);
    const QPoint at = from + along * i + across * (error >> kErrorBits);
    if (drift == 0 || drift == length) {
      Plot(image, at, color);
      continue;
    }
    const int weight = (error >> kWeightBits) & kFullWeight;
    Blend(image, at, color, weight);
    Blend(image, at + across, color, kFullWeight - weight);
  }
  Plot(image, to, color);
}

void DrawRadioCircle(QImage& image, QPoint center, int radius, Color color) {
  const int far = static_cast<int>(std::lround(radius * 0.75));
  const int near = static_cast<int>(std::lround(radius * 0.433));
  const QPoint corners[] = {{radius, 0},   {far, -near}, {near, -far}, {0, -radius}, {-near, -far},
                            {-far, -near}, {-radius, 0}, {-far, near}, {-near, far}, {0, radius},
                            {near, far},   {far, near},  {radius, 0}};
  for (size_t i = 1; i < std::size(corners); ++i) {
    DrawSmoothLine(image, center + corners[i - 1], center + corners[i], color);
  }
}

}  // namespace vexa
