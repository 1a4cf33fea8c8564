/*
 * Turns figures given in logical coordinates into device pixels, clips them and writes them
 * straight into the image's memory. Rectangles, outlines and dots end in FillPixels, while Curve
 * cuts a polyline into pieces and hands each to Segment, which steps along the piece's longer
 * direction. They share the clip limits and strides that the constructor works out once. The
 * raster keeps a bare pointer to the pixels, so the image must outlive it and keep the same
 * buffer.
 */
#include "indicator/paint/plot_raster.h"

#include <algorithm>
#include <cmath>

namespace vexa {
namespace {

// Positions across a line are fixed-point numbers.
constexpr int kFixedBits = 24;
constexpr double kFixedOne = 1 << kFixedBits;
constexpr int kShareBits = 8;
constexpr uint32_t kWholeShare = 1 << kShareBits;

constexpr int kDotLength = 2;
constexpr int kDotPitch = 5;

QRgb RgbOf(Color color) { return qRgb(Red(color), Green(color), Blue(color)); }

// Rounds down, without the call that std::floor is.
int PixelOf(double coordinate) {
  const int truncated = static_cast<int>(coordinate);
  // The cast goes toward zero, so a negative fraction needs one less: -1.5 becomes -1 and then -2.
  return truncated - (coordinate < truncated);
}

// `share` of kWholeShare is `rgb`. Red and blue are mixed in one multiplication.
void BlendInto(QRgb& pixel, QRgb rgb, uint32_t share) {
  constexpr uint32_t kRedAndBlue = 0xFF00FF, kGreen = 0x00FF00, kOpaque = 0xFF000000;
  const auto mix = [&](uint32_t mask) {
    // The shares add up to 256, so even red at 0xFF0000 stays within 32 bits. The mask drops the
    // fractions that spill out of each channel: 200 over 100 with a share of 64 gives 125.
    return ((rgb & mask) * share + (pixel & mask) * (kWholeShare - share)) >> kShareBits & mask;
  };
  pixel = kOpaque | mix(kRedAndBlue) | mix(kGreen);
}

}  // namespace

PlotRaster::PlotRaster(QImage& image, const Rect& clip, bool smooth)
    : pixels_(reinterpret_cast<QRgb*>(image.bits())),
      ratio_(image.devicePixelRatio()),
      thickness_(std::max(1, static_cast<int>(ratio_))),
      smooth_(smooth) {
  const Rect edges = ToDevice(clip);
  // An image of another depth gets empty limits, so nothing is drawn, instead of 32-bit pixels
  // running past its rows.
  const QSize size = image.depth() == 32 ? image.size() : QSize(0, 0);
  x_ = {std::max(edges.left, 0), std::min(edges.right, size.width()), 1};
  y_ = {std::max(edges.top, 0), std::min(edges.bottom, size.height()),
        image.bytesPerLine() / static_cast<ptrdiff_t>(sizeof(QRgb))};
}

// Edges are rounded, not widths, so neighbours still meet: at a ratio of 1.5, columns 0 to 1 and 1
// to 2 become 0 to 2 and 2 to 3.
int PlotRaster::ToDevice(int logical) const { return qRound(logical * ratio_); }

Rect PlotRaster::ToDevice(const Rect& rect) const {
  if (ratio_ == 1) return rect;
  return {ToDevice(rect.left), ToDevice(rect.top), ToDevice(rect.right), ToDevice(rect.bottom)};
}

void PlotRaster::FillPixels(const Rect& pixels, QRgb rgb) {
  const int left = std::max(pixels.left, x_.begin), right = std::min(pixels.right, x_.end);
  const int top = std::max(pixels.top, y_.begin), bottom = std::min(pixels.bottom, y_.end);
  if (left >= right) return;
  const ptrdiff_t stride = y_.stride;
  if (right - left == 1) {
    for (int y = top; y < bottom; ++y) pixels_[y * stride + left] = rgb;
  } else {
    for (int y = top; y < bottom; ++y) std::fill_n(pixels_ + y * stride + left, right - left, rgb);
  }
}

void PlotRaster::Fill(const Rect& rect, Color color) { FillPixels(ToDevice(rect), RgbOf(color)); }

void PlotRaster::Outline(const Rect& rect, Color color) {
  Fill({rect.left, rect.top, rect.right, rect.top + 1}, color);
  Fill({rect.left, rect.bottom - 1, rect.right, rect.bottom}, color);
  Fill({rect.left, rect.top, rect.left + 1, rect.bottom}, color);
  Fill({rect.right - 1, rect.top, rect.right, rect.bottom}, color);
}

void PlotRaster::DottedRow(int y, Color color) {
  const int top = ToDevice(y);
  for (int x = x_.begin; x < x_.end; x += kDotPitch * thickness_) {
    FillPixels({x, top, x + kDotLength * thickness_, top + thickness_}, RgbOf(color));
  }
}

void PlotRaster::Curve(std::span<const QPointF> points, Color color) {
  // back() needs a point. A lone point leaves a dot.
  if (points.empty()) return;
  // A segment leaves out its last pixel, which is the first of the next.
  Fill({points.back().toPoint(), QSize(1, 1)}, color);
  const QRgb rgb = RgbOf(color);
  // Moves each point from its pixel's corner to its middle.
  const QPointF middle(0.5, 0.5);
  for (size_t i = 1; i < points.size(); ++i) {
    const QPointF from = (points[i - 1] + middle) * ratio_, to = (points[i] + middle) * ratio_;
    if (std::abs(to.x() - from.x()) >= std::abs(to.y() - from.y())) {
      Segment(from, to, x_, y_, rgb);
    } else {
      // Swapping both the coordinates and the directions lets Segment treat a steep line as a flat
      // one.
      Segment(from.transposed(), to.transposed(), y_, x_, rgb);
    }
  }
}

// Each step paints the line's cross-section: its first pixel in part, and the one past it with
// what that lacks.
void PlotRaster::Segment(QPointF from, QPointF to, Direction along, Direction across, QRgb rgb) {
  const int start = PixelOf(from.x()), stop = PixelOf(to.x());
  // This also keeps the slope from dividing by zero.
  if (start == stop) return;
  // Either way the start is painted and the stop is not: 3 to 7 paints 3 to 6, and 7 to 3 paints 7
  // to 4.
  const int begin = std::max(start < stop ? start : stop + 1, along.begin);
  const int end = std::min(start < stop ? stop : start + 1, along.end);
  const double slope = (to.y() - from.y()) / (to.x() - from.x());
  const int thickness = thickness_;
  // Measured at the middle of the first pixel left after clipping, so clipping does not shift the
  // line.
  const double top = from.y() + slope * (begin + 0.5 - from.x()) - thickness / 2.0;
  auto edge = static_cast<int64_t>((smooth_ ? top : top + 0.5) * kFixedOne);
  const auto step = static_cast<int64_t>(slope * kFixedOne);
  const uint32_t share_mask = smooth_ ? kWholeShare - 1 : 0;
  for (int i = begin; i < end; ++i, edge += step) {
    QRgb* const line = pixels_ + i * along.stride;
    const int64_t first = edge >> kFixedBits, past = first + thickness;
    // With a thickness of 1, an edge at 4.75 lacks 192 of 256, so pixel 4 gets 64 and pixel 5 gets
    // 192. Unsmoothed, the edge was rounded beforehand and nothing is lacking.
    const uint32_t lacking = edge >> (kFixedBits - kShareBits) & share_mask;
    if (across.Holds(first)) BlendInto(line[first * across.stride], rgb, kWholeShare - lacking);
    for (int64_t inner = first + 1; inner < past; ++inner) {
      if (across.Holds(inner)) line[inner * across.stride] = rgb;
    }
    if (across.Holds(past)) BlendInto(line[past * across.stride], rgb, lacking);
  }
}

}  // namespace vexa
