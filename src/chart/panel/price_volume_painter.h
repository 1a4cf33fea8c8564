// Paints the page 价. The profile's rows are level with the prices of the chart beside it.
#pragma once

#include <optional>

#include "chart/figures/price_volume.h"
#include "chart/price_display.h"
#include "platform/gui/paint/canvas.h"

namespace vexa {

// Where the chart has its prices. Without a range there is no profile.
struct ProfileScale {
  static constexpr int kTopRow = 36;

  bool operator==(const ProfileScale&) const = default;

  bool HasRange() const { return top != bottom; }
  int BottomRow(int panel_height) const;
  int RowOf(int32_t price, int panel_height) const;
  // The price at a row, or at the nearer edge for one outside.
  int32_t PriceAt(int y, int panel_height) const;

  int32_t top = 0;
  int32_t bottom = 0;
  // The chart's share for them of the height that its title and dates leave.
  float ratio = 0;
};

struct ProfileScene {
  const PriceVolumeFigures& figures;
  const LoadedStock& stock;
  const PriceDisplay& display;
  // Of the whole panel, which is as high as the chart.
  QSize size;
  ProfileScale scale;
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
