/*
 * A grid with a fixed header row that leaves the content of its rows and the widths of its columns
 * to derived classes. It remembers how far below the top row the selection lies, and moves the
 * selection along when the list scrolls. Painting goes through PaintRow for whole rows, and the
 * outline of a frozen list comes last, on top of them.
 */
#include "chart/panel/panel_list.h"

#include <QPaintEvent>

#include "core/settings/theme.h"

namespace vexa {
namespace {

constexpr int kListRowPadding = 6;
constexpr int kListLeftMargin = 5;
constexpr int kListRightMargin = 2;

}  // namespace

PanelList::PanelList(TDrawView& view, QWidget* parent) : TDrawGrid(parent), view_(view) {
  setFocusPolicy(Qt::NoFocus);
  setFrameShape(QFrame::NoFrame);
  SetOptions({.lines = false, .row_select = true, .scroll_bars = {}});
  SetFixedCols(0);
  SetRowCount(1);
  SetFixedRows(1);
  connect(this, &TDrawGrid::OnMouseDown, this, [this] { view_.Activate(); });
  // The clamp keeps the place within the page even if the selected row is outside it.
  connect(this, &TDrawGrid::OnSelectCell, this,
          [this](int, int row) { place_on_page_ = std::clamp(row - TopRow(), 0, PageRows() - 1); });
  // With row 13 selected and row 10 on top the place is 3, so scrolling to row 11 selects row 14.
  connect(this, &TDrawGrid::OnTopLeftChanged, this, [this] { SetRow(TopRow() + place_on_page_); });
}

void PanelList::SetFrozen(bool frozen) {
  if (std::exchange(frozen_, frozen) != frozen) update();
}

void PanelList::ApplyStyle() {
  const ViewFonts& fonts = TChildView::Fonts();
  SetDefaultRowHeight(std::max(fonts.label.Height(), fonts.figure.Height()) + kListRowPadding);
  FitColumns();
}

void PanelList::ShowRows(int top, int selected) {
  // With signals on, setting the top row would make the handler above move the selection away from
  // `selected`. The place is therefore worked out here, from the rows that the grid has taken.
  const QSignalBlocker quiet(this);
  SetRow(selected);
  SetTopRow(top);
  place_on_page_ = Row() - TopRow();
}

void PanelList::DrawCellTextAligned(Canvas& canvas, GridCell cell, QAnyStringView text,
                                    const Font& font, ThemeColor color) const {
  const Rect rect = CellRect(cell.col, cell.row);
  if (rect.IsEmpty() || text.isEmpty()) return;
  // A number cut short could be read as another number, so the whole text gives way to stars.
  if (font.Width(text) > rect.Width()) text = "***";
  const int spare = rect.Width() - font.Width(text);
  // The margin shrinks before the text does: with 3 pixels to spare, the text starts at 3 in the
  // first column and at 1 in the others.
  const int x =
      cell.col == 0 ? std::min(kListLeftMargin, spare) : std::max(spare - kListRightMargin, 0);
  canvas.SetFont(font);
  canvas.Text(rect.left + x, rect.top + (rect.Height() - font.Height()) / 2, text,
              ThemeColors[color]);
}

void PanelList::resizeEvent(QResizeEvent* event) {
  TDrawGrid::resizeEvent(event);
  FitColumns();
}

// Row by row, as a row's cells share their figures. A row that would be cut is left out.
void PanelList::paintEvent(QPaintEvent* event) {
  Canvas canvas(this);
  canvas.Fill(event->rect(), ThemeColors[ThemeColor::kBackground]);
  // The header is one of these: a height of 200 with rows of 22 holds 9, so at most 8 rows follow
  // from the top row.
  const int whole_rows = height() / DefaultRowHeight();
  if (whole_rows == 0) return;
  PaintRow(canvas, 0);
  for (int row = TopRow(); row < std::min(RowCount(), TopRow() + whole_rows - 1); ++row) {
    if (RowRect(row).Intersects(event->rect())) PaintRow(canvas, row);
  }
  if (!frozen_ || RowCount() < 2 || RowRect(Row()).IsEmpty()) return;
  const Rect last = CellRect(ColCount() - 1, Row());
  const Rect outline(1, last.top, last.right, last.bottom);
  canvas.Frame(outline, ThemeColors[ThemeColor::kFigure]);
  canvas.Frame(outline.Inset(1), ThemeColors[ThemeColor::kFigure]);
}

}  // namespace vexa
