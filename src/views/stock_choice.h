// What the instrument picker is asked, and what it answers.
#pragma once

#include "marketdata/block/block.h"

namespace vexa {

enum class PickerMode { kPlain = 0, kKLineOverlay = 1, kArbitrage = 2, kTrendOverlay = 3 };

struct PickerSetup {
  PickerMode mode = PickerMode::kPlain;
  // The block to show first, or else the first one that holds `stock`.
  BlockId block = BlockId::kNone;
  STKPTR stock;
};

struct PickedStock {
  enum class Price { kOpen, kHigh, kLow, kClose };
  enum class Comparison { kSpread, kRatio, kBoth };

  STKPTR stock;
  // For an overlay on a K-line chart.
  bool relative_axis = true;
  // For an arbitrage chart.
  Price price = Price::kClose;
  Comparison comparison = Comparison::kSpread;
};

}  // namespace vexa
