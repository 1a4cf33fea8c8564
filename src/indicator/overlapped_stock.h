// An instrument that a K-line chart shows beside its own: an overlay, or the arbitrage partner.
#pragma once

#include "indicator/indicator.h"

namespace vexa {

// The numbers of both are stored in pages.
enum class ArbitrageMode : uint8_t { kRatio, kSpread, kBoth };
enum class ArbitrageField : int32_t { kOpen, kHigh, kLow, kClose };

struct COverlappedStock2 {
  bool IsArbitragePartner() const { return !indicator; }

  STKPTR stock;
  // The main pane's formula on this instrument; null for the arbitrage partner.
  std::unique_ptr<CVxIndex2> indicator;
  // An overlay has a scale of its own, or else shares the chart's.
  bool relative_axis = true;
  ArbitrageMode display_mode = ArbitrageMode::kSpread;
  ArbitrageField price_field = ArbitrageField::kOpen;
  // Both as last rendered.
  ScaleRange range;
  Rect title_rect;
};

}  // namespace vexa
