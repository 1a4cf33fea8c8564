// The fonts of a quote table at one zoom step, and how its selected row stands out.
#pragma once

#include <algorithm>

#include "marketdata/column_id.h"
#include "platform/gui/paint/font.h"

namespace vexa {

inline constexpr int kSmallestFontStep = 1;
inline constexpr int kLargestFontStep = 10;

// One step further in that direction, unless it is the last.
constexpr int ZoomedFontStep(int step, int direction) {
  return std::clamp(step + (direction > 0) - (direction < 0), kSmallestFontStep, kLargestFontStep);
}

// The bits of the setting SelectedRowParam.
enum SelectedRowFlag { kSelectedRowFilled = 1, kSelectedRowFramed = 2, kLimitsMarked = 4 };

constexpr bool IsEnlargedColumn(ColumnId id) {
  using enum ColumnId;
  return id == kBid || id == kAsk || id == kBidVolume || id == kAskVolume;
}

struct TableStyle {
  // From the current theme and settings.
  static TableStyle ForFontStep(int step);

  int RowHeight() const;
  int SelectedRowHeight() const;
  const Font& FontOfCell(ColumnId id, bool selected) const;

  Font name_font;
  Font cell_font;
  Font title_font;
  // For the enlarged columns of the selected row.
  Font enlarged_font;
  int selected_row_param = kSelectedRowFilled;
  // By how many pixels their characters are larger; with 0 the row is like any other.
  int current_row_zoom = 0;
};

}  // namespace vexa
