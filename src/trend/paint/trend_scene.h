// A plot in its place on the screen: the chart's areas, its scales, and the one mapping between
// values and pixels that painting, the cross-hair and whatever lies over the chart all use.
#pragma once

#include <functional>

#include "chart/price_display.h"
#include "platform/gui/paint/rect.h"
#include "platform/os/color.h"
#include "trend/model/trend_plot.h"
#include "trend/model/trend_scale.h"

namespace vexa {

struct TrendLook {
  bool Has(uint32_t property) const { return properties & property; }

  QSize size;
  STKPTR stock;
  PriceDisplay prices;
  uint32_t properties = 0;
  bool ticks = false;
  bool with_volume = true;
  bool printing = false;
};

// The windows include their bottom row, which is that of their lowest value.
struct TrendLayout {
  static TrendLayout For(const TrendLook& look);

  // Both windows.
  Rect Plot() const { return {price.left, price.top, price.right, times.top}; }

  Rect title;
  Rect legend;
  Rect price;
  // Empty when the price is shown alone.
  Rect volume;
  Rect interest;
  Rect times;
};

class TrendScene {
 public:
  TrendScene() = default;
  // `make_plot` is told the width of the windows.
  TrendScene(TrendLook look, const std::function<TrendPlot(int width)>& make_plot);

  const TrendLook& look() const { return look_; }
  const TrendLayout& layout() const { return layout_; }
  const TrendPlot& plot() const { return plot_; }
  const TrendPriceScale& scale() const { return scale_; }
  const TrendVolumeScale& volume_scale() const { return volume_scale_; }
  // A copy of its record; an empty one when there is no instrument.
  const IDS& name() const { return name_; }
  // Whether the instrument's market knows open interest.
  bool with_interest() const { return with_interest_; }

  double ExactX(int slot) const { return layout_.price.left + slot * plot_.pitch; }
  int XOf(int slot) const;
  int SlotAt(int x) const;

  // Prices are in units of the divisor. One beyond the scale lies outside the window.
  double ExactY(double price) const;
  int YOf(double price) const;
  double PriceAt(int y) const;
  int YOfVolume(double volume) const;
  double VolumeAt(int y) const;
  double YOfInterest(double interest) const;
  double InterestAt(int y) const;

  QString PriceText(double price) const { return look_.prices.Text(name_, price); }
  // Against the axis's reference.
  QString PercentText(double price) const { return PercentText(price, plot_.reference); }
  Color Tint(double price) const { return Tint(price, plot_.reference); }
  // These are empty, or level, without a reference.
  QString ChangeText(double price, int32_t reference) const;
  QString PercentText(double price, int32_t reference) const;
  Color Tint(double price, int32_t reference) const;

 private:
  TrendLook look_;
  TrendLayout layout_;
  TrendPlot plot_;
  TrendPriceScale scale_;
  TrendVolumeScale volume_scale_;
  IDS name_;
  bool with_interest_ = false;
};

// Whole lots, or in large units where that would be long.
QString LotsText(double lots);
QString SignedPercentText(double ratio);
Color TrendOverlayColor(size_t position);

}  // namespace vexa
