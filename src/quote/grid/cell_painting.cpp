/*
 * Draws the parts of a table cell: title, contents, grid lines and the frame around a row. Colours
 * come from the current theme, except for the frame of a chosen row. Each function draws one
 * cell's share, so neighbouring calls have to meet without gaps.
 */
#include "quote/grid/cell_painting.h"

#include "core/settings/configure_mgr.h"

namespace vexa {

// Read from the settings at each call, and false where the key is absent.
bool FlashesInvert() {
  return ConfigureMgr::GetInstance().GetBool(ConfigFile::kSetting, "Parameter", "InvertDisplay",
                                             false);
}

// The arrow is part of the text, so it is aligned along with the title. Without a `descending`
// value there is no arrow, and the plain header colour is used.
void DrawTableTitle(Canvas& canvas, const Rect& rect, QStringView title,
                    std::optional<bool> descending, int align) {
  CellText text;
  text.Append(title);
  if (descending) text.Append(*descending ? u"↓" : u"↑");
  const ThemeColor color = descending ? ThemeColor::kSortedHeaderText : ThemeColor::kHeaderText;
  DrawCellText(canvas, rect, text.view(), ThemeColors[color], align);
}

void DrawTableCell(Canvas& canvas, const Rect& rect, const Cell& cell, Overflow overflow) {
  // The fill comes first, or it would cover the text. Without one, whatever is already painted
  // stays.
  if (cell.fill) canvas.Fill(rect, ThemeColors[*cell.fill]);
  // `overflow` applies to single texts only.
  if (cell.IsPair()) {
    DrawCellTextPair(canvas, rect, {cell.text.view(), ThemeColors[cell.color]},
                     {cell.second_text.view(), ThemeColors[cell.second_color]}, kCellAlignment);
  } else {
    DrawCellText(canvas, rect, cell.text.view(), ThemeColors[cell.color], kCellAlignment, overflow);
  }
}

// Each cell draws just its bottom and right edge, one pixel thick and inside its own rectangle. In
// one from 0 to 80 the right line covers pixel 79.
void DrawCellGridLines(Canvas& canvas, const Rect& rect) {
  const Color color = ThemeColors[ThemeColor::kGridLine];
  canvas.Fill({rect.left, rect.bottom - 1, rect.right, rect.bottom}, color);
  canvas.Fill({rect.right - 1, rect.top, rect.right, rect.bottom}, color);
}

void DrawRowFramePiece(Canvas& canvas, const Rect& rect, Qt::Edges ends, RowFrame frame) {
  const Pen pen = frame == RowFrame::kChosen
                      ? Pen(Color::kYellow)
                      : Pen(ThemeColors[ThemeColor::kHeaderText], 1, LineStyle::kDot);
  // The right and bottom of the rectangle lie one past its last pixels, hence the 1 taken off.
  const int right = rect.right - 1;
  const int bottom = rect.bottom - 1;
  canvas.Line(rect.left, rect.top, rect.right, rect.top, pen);
  canvas.Line(rect.left, bottom, rect.right, bottom, pen);
  // Inner cells leave out the upright lines, so that the pieces read as one frame.
  if (ends.testFlag(Qt::LeftEdge)) canvas.Line(rect.left, rect.top, rect.left, rect.bottom, pen);
  if (ends.testFlag(Qt::RightEdge)) canvas.Line(right, rect.top, right, rect.bottom, pen);
}

}  // namespace vexa
