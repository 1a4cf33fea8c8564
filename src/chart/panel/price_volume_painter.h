// Paints the page 价. The profile's rows are level with the prices of the chart beside it.
#pragma once

#include <optional>

#include "chart/figures/price_volume.h"
#include "chart/price_display.h"
#include "chart/trade/price_pane.h"
#include "platform/gui/paint/canvas.h"

namespace vexa {

// The chart's own mapping, for prices as they are stored.
class ProfilePrices {
 public:
  // The record must outlive it.
  ProfilePrices(PricePane pane, const IDS& name) : pane_(std::move(pane)), name_(name) {}

  bool Shows(int32_t price) const { return pane_.Shows(name_.ToPrice(price)); }
  int RowOf(int32_t price) const { return pane_.y_of(name_.ToPrice(price)); }
  // The price at a row, or at the nearer edge for one outside.
  int32_t PriceAt(int y) const { return Stored(pane_.price_at(pane_.ClampRow(y))); }
  int64_t Middle() const {
    return (int64_t{Stored(pane_.range.min)} + Stored(pane_.range.max)) / 2;
  }

 private:
  int32_t Stored(double price) const;

  PricePane pane_;
  const IDS& name_;
};

struct ProfileScene {
  const PriceVolumeFigures& figures;
  const LoadedStock& stock;
  const PriceDisplay& display;
  // Of the whole panel, which is as high as the chart.
  QSize size;
  // The lowest of the chart's price area.
  int bottom_row = 0;
  // Without them there is no profile.
  std::optional<ProfilePrices> prices;
  // The two sides against each other, rather than their sum.
  bool compare = true;
  // The traded price that the pointer has chosen.
  std::optional<int32_t> cursor;
};

// What can be clicked in the header.
Rect CompareSwitchRect();
Rect RangeLinkRect(int width);

void PriceVolumePaint(Canvas& canvas, const ProfileScene& scene);

}  // namespace vexa
