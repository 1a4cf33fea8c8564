// Where, and on what, an indicator is drawn.
#pragma once

#include <span>

#include <QImage>

#include "indicator/value_scale.h"
#include "marketdata/history/kline_bar.h"
#include "platform/gui/paint/canvas.h"

namespace vexa {

// A chart fills one in for each pane, and changes `bars`, `decimals` and `range` for an overlay.
struct IndicatorPlot {
  PlotScale Scale() const { return {rect, range, reversed}; }
  double Pitch() const { return bar_width + gap; }
  int SlotCenter(int slot) const {
    return rect.left + static_cast<int>(slot * Pitch() + gap + bar_width / 2);
  }

  // With the legend band, without the axis.
  Rect rect;
  // Position `first` of the time axis is in slot 0. There may be more slots than positions.
  int first = 0;
  int count = 0;
  std::span<const PackedDateTime> time_axis;
  // Those that the indicator was calculated on.
  std::span<const KLineBar> bars;
  // Of the prices that are written out.
  int decimals = 2;
  double bar_width = 1;
  double gap = 0;
  ScaleRange range;
  bool reversed = false;
  // The user's setting has to allow it too.
  bool smoothing_allowed = true;
};

// A canvas on an opaque 32-bit image, such as MakeImage gives. Bars and curves go straight into its
// pixels, past the painter's clipping and transformation.
class PlotCanvas : public Canvas {
 public:
  explicit PlotCanvas(QImage& image) : Canvas(&image), image_(image) {}

  QImage& image() const { return image_; }

 private:
  QImage& image_;
};

struct ValueAxisOptions {
  // Nothing is written into an empty one, but the grid is drawn.
  Rect rect;
  bool on_left = false;
  // With a value, the labels are percentages against it.
  std::optional<double> percentage_base;
};

enum class MessagePlace { kCenter, kLeft, kRight, kTop, kBottom };

}  // namespace vexa
