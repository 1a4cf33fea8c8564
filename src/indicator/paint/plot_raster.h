// Writes figures straight into an image. A chart has thousands of tiny ones, for each of which
// QPainter would spend more on getting ready than on the pixels.
#pragma once

#include <QImage>

#include "indicator/paint/figure_sink.h"

namespace vexa {

class PlotRaster final : public FigureSink {
 public:
  // The image is opaque, with 32 bits to the pixel. Coordinates are logical.
  PlotRaster(QImage& image, const Rect& clip, bool smooth = false);

  void Fill(const Rect& rect, Color color) override;
  void Outline(const Rect& rect, Color color) override;
  void Curve(std::span<const QPointF> points, Color color) override;
  // Across the whole clip rectangle.
  void DottedRow(int y, Color color);

 private:
  // One of the image's two directions, in device pixels.
  struct Direction {
    bool Holds(int64_t at) const { return at >= begin && at < end; }

    int begin;
    int end;
    ptrdiff_t stride;
  };

  int ToDevice(int logical) const;
  Rect ToDevice(const Rect& rect) const;
  void FillPixels(const Rect& pixels, QRgb rgb);
  // The points' x is their coordinate `along`, the longer direction.
  void Segment(QPointF from, QPointF to, Direction along, Direction across, QRgb rgb);

  QRgb* pixels_;
  double ratio_;
  // Of a line, in device pixels.
  int thickness_;
  bool smooth_;
  Direction x_;
  Direction y_;
};

}  // namespace vexa
