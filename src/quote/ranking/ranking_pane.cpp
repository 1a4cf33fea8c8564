/*
 * Measures and draws the panes of the ranking view. SortChildShared::ForView derives the font,
 * pane size and row count from the view's size, and its other methods convert between pixels and
 * panes or rows. InteSortChild::Paint draws one pane from the same measures, so hit testing and
 * drawing agree as long as both count the title as one row height.
 */
#include "quote/ranking/ranking_pane.h"

#include <cmath>

#include "core/settings/theme.h"
#include "quote/columns/cell.h"
#include "quote/sorting/row_sorts.h"

namespace vexa {
namespace {

constexpr int kPaneTextMargin = 4;
constexpr int kPaneRowInset = 2;
// A pane is about this many times as wide as its font is high.
constexpr double kPaneWidthInFontHeights = 14.2;
constexpr int kSmallestRankingFont = 15;
constexpr int kLargestRankingFont = 25;

// A figure that is too wide is replaced by a star, because cut digits could pass for another
// number.
void DrawRankedFigure(Canvas& canvas, const Rect& cell, const CellText& text, ThemeColor color) {
  const bool fits = canvas.TextWidth(text.view()) <= cell.Width();
  canvas.Text(cell, fits ? text.view() : u"*", ThemeColors[color], kTextRight);
}

void DrawRankedRow(Canvas& canvas, const Rect& line, int name_width, const ISCI& row,
                   RankingFormat format) {
  const int price_left = line.left + name_width;
  const int right = line.right - kPaneTextMargin;
  // Price and value halve what the name leaves. For a line from 0 to 300 and a name width of 100,
  // the price gets 100 to 198 and the value 198 to 296.
  const int value_left = price_left + (right - price_left) / 2;
  // A long name loses its end, not its beginning.
  const bool name_fits = canvas.TextWidth(row.name) <= name_width;
  canvas.Text({line.left + (name_fits ? 0 : kPaneRowInset), line.top, price_left, line.bottom},
              row.name, ThemeColors[ThemeColor::kInstrumentName],
              name_fits ? kTextRight : kTextLeft);

  CellText price;
  row.price == 0 ? price.Append(kNoValueText) : price.AppendNumber(row.price, 2);
  DrawRankedFigure(canvas, {price_left, line.top, value_left, line.bottom}, price, row.color);
  DrawRankedFigure(canvas, {value_left, line.top, right, line.bottom},
                   RankedValueText(row.value, format), row.color);
}

}  // namespace

SortChildShared SortChildShared::ForView(QSize view, QStringView name_sample) {
  const QSize pane(view.width() / kRankingPanesAcross, view.height() / kRankingPanesAcross);
  // A view 900 wide has panes of 300, and 296 / 14.2 gives font size 20. Widths of 600 and 1200
  // would give 13 and 27, which the clamp turns into 15 and 25.
  const auto wanted = static_cast<int>((pane.width() - kPaneTextMargin) / kPaneWidthInFontHeights);
  const Font font(u"Arial", std::clamp(wanted, kSmallestRankingFont, kLargestRankingFont));
  const int row_height = font.Height() + 1;
  return {.font = font,
          .pane_size = pane,
          .row_height = row_height,
          .rows_per_pane = std::max(pane.height() / row_height - 1, 0),
          .name_width = font.Width(name_sample) + kPaneTextMargin};
}

// Pane 5 lies in column 2 of row 1, counted from 0. Pixels left over by the division by three
// belong to no pane here, though PaneAt assigns them to the last.
Rect SortChildShared::PaneRect(int pane) const {
  return {QPoint(pane % kRankingPanesAcross * pane_size.width(),
                 pane / kRankingPanesAcross * pane_size.height()),
          pane_size};
}

// The first row takes in the title and the last reaches the pane's bottom. With rows 20 high, row
// 0 spans 0 to 40 and row 3 spans 80 to 100.
Rect SortChildShared::RowRect(int pane, int row) const {
  Rect rect = PaneRect(pane);
  const int top = rect.top;
  if (row > 0) rect.top = top + (row + 1) * row_height;
  if (row + 1 < rows_per_pane) rect.bottom = top + (row + 2) * row_height;
  return rect;
}

int SortChildShared::PaneAt(QPoint point) const {
  const auto place = [](int pixel, int size) {
    // The lower bound of 1 avoids dividing by zero in a view under three pixels wide or high.
    return std::clamp(pixel / std::max(size, 1), 0, kRankingPanesAcross - 1);
  };
  return place(point.y(), pane_size.height()) * kRankingPanesAcross +
         place(point.x(), pane_size.width());
}

int SortChildShared::RowAt(int y_in_pane) const {
  // With rows 20 high, y = 85 gives 4 - 1 = 3, and y = 10, in the title, is raised from -1 to 0.
  return std::max(std::min(y_in_pane / row_height, rows_per_pane) - 1, 0);
}

CellText RankedValueText(double value, RankingFormat format) {
  CellText text;
  // The absolute value lets one test catch the missing mark of either sort direction.
  if (std::abs(value) == MissingSortValue(false)) return text.Append(kNoValueText);
  if (format == RankingFormat::kAmount) return text.AppendLargeNumber(value, 2);
  return text.AppendNumber(value, format == RankingFormat::kThreePlaces ? 3 : 2);
}

void InteSortChild::Paint(Canvas& canvas) const {
  // Rows are drawn slightly lower than RowRect places them, so the last can overrun: in a pane 300
  // high with rows of 20, row 13 ends at 302.
  const Canvas::Clip clip(canvas, rect);
  const Color background = ThemeColors[ThemeColor::kTableBackground];
  // The exclusive or with white inverts the background, so the ink contrasts with a black or a
  // white theme.
  const Color ink = background ^ Color::kWhite;
  const int title_bottom = rect.top + look.row_height;
  canvas.SetFont(look.font);
  canvas.Box(rect, background, ink);
  canvas.Line(rect.left, title_bottom, rect.right, title_bottom, ink);
  canvas.Text({rect.left, rect.top + 1, rect.right, title_bottom}, criterion.title, ink,
              kTextCenter);

  const auto line_of = [&](int row) {
    const int top = title_bottom + row * look.row_height + kPaneRowInset;
    return Rect(rect.left, top, rect.right, top + look.row_height);
  };
  for (int row = 0; row < std::min<int>(look.rows_per_pane, std::ssize(rows)); ++row) {
    DrawRankedRow(canvas, line_of(row), look.name_width, rows[row], criterion.format);
  }
  // The test is against the rows that fit, not those filled, so the frame can stand on an empty
  // line.
  if (!selected_row || *selected_row >= look.rows_per_pane) return;
  const Rect frame = line_of(*selected_row).Adjusted(kPaneRowInset, 0, -kPaneRowInset, -1);
  is_chosen ? canvas.Frame(frame, ThemeColors[ThemeColor::kGridLine]) : canvas.FocusFrame(frame);
}

}  // namespace vexa
