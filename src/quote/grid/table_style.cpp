/*
 * Builds a table's fonts from the theme and settings, and derives from them the row heights and
 * the font of each cell; a zoom of 0 makes the selected row like the others in both.
 */
#include "quote/grid/table_style.h"

#include <algorithm>

#include "views/view_paint.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

constexpr int kRowPadding = 6;
constexpr int kEnlargedRowPadding = 8;

}  // namespace

TableStyle TableStyle::ForFontStep(int step) {
  // Growth counts from the smallest step: step 1 gives 0, step 4 gives 3, and 12 is cut to 10 and
  // gives 9.
  const int growth = std::clamp(step, kSmallestFontStep, kLargestFontStep) - kSmallestFontStep;
  const int zoom = std::max(view_setting::kSelectedRowZoom.Get(), 0);
  return {.name_font = FontOf(ThemeFont::kTableName, growth),
          .cell_font = FontOf(ThemeFont::kTableCell, growth),
          .title_font = FontOf(ThemeFont::kTableHeader, growth),
          .enlarged_font = EnlargedFontOf(ThemeFont::kTableCell, growth + zoom),
          .selected_row_param = view_setting::kSelectedRowLook.Get(),
          .current_row_zoom = zoom};
}

int TableStyle::RowHeight() const {
  return std::max({name_font.Height(), cell_font.Height(), title_font.Height()}) + kRowPadding;
}

int TableStyle::SelectedRowHeight() const {
  if (current_row_zoom == 0) return RowHeight();
  // Never lower than a plain row, even if the enlarged font needs less.
  return std::max(RowHeight(), enlarged_font.Height() + kEnlargedRowPadding);
}

// The name keeps its own font even when selected. The reference is to a member, so the style must
// outlive its use.
const Font& TableStyle::FontOfCell(ColumnId id, bool selected) const {
  if (id == ColumnId::kName) return name_font;
  return selected && current_row_zoom > 0 && IsEnlargedColumn(id) ? enlarged_font : cell_font;
}

}  // namespace vexa
