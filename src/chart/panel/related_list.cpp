/*
 * Lists the options related to the chart's instrument in a grid whose row 0 is the header, so that
 * row n shows options_[n - 1]. Load() takes a copy of the shared sort order, builds the list from
 * it and sizes the columns; painting then reads each cell's text and color as they are at that
 * moment. Double clicks sort, freeze or open, depending on the row and on whether the list is
 * frozen.
 */
#include "chart/panel/related_list.h"

#include "marketdata/block/block_group.h"
#include "views/panes/view_switching.h"
#include "views/themed_scroll_bar.h"
#include "views/view_host.h"

namespace vexa {
namespace {

constexpr int kRelatedNameCharacters = 5;
constexpr int kRelatedNameMargin = 6;
constexpr int kRelatedBarWidth = 15;
constexpr const char* kRelatedTitles[kRelatedColumnCount] = {"名称", "价格", "涨跌", "幅度"};

}  // namespace

RelatedList::RelatedList(TDrawView& view, QWidget* parent)
    : PanelList(view, parent), scroll_bar_(new ThemedScrollBar(Qt::Vertical, this)) {
  setObjectName("StringGrid2");
  SetColCount(kRelatedColumnCount);
  ApplyStyle();
  connect(scroll_bar_, &TScrollBar::OnScroll, this,
          [this](ScrollCode, int position) { SetTopRow(position); });
  connect(this, &TDrawGrid::OnDblClick, this,
          [this](QPoint at) { OnDoubleClick(MouseToCell(at)); });
  connect(this, &TDrawGrid::OnMouseDown, this, [this](Qt::MouseButton button, QPoint at) {
    // A single press on the header ends the freeze. The first press of a double click does so too,
    // so sorting also leaves the list unfrozen.
    if (button == Qt::LeftButton && MouseToCell(at).row == 0) SetFrozen(false);
  });
}

void RelatedList::Load() {
  order_ = RelatedOrder::Current();
  options_ = BuildRelatedOptions(view_.loaded_stock(), order_);
  SetRowCount(static_cast<int>(options_.size()) + 1);
  FitColumns();
  ShowRows(1, 1);
  update();
}

void RelatedList::InvalidateOption(STKPTR option) {
  // The page can be longer than the list. With 3 options RowCount() is 4, and a page of 10 from
  // row 1 has to stop at row 3 to stay inside options_.
  for (int row = TopRow(); row < std::min(RowCount(), TopRow() + PageRows()); ++row) {
    if (options_[row - 1].SameInstrument(option)) InvalidateRow(row);
  }
}

void RelatedList::PaintRow(Canvas& canvas, int row) {
  if (row == 0) return PaintHeader(canvas);
  const ViewFonts& fonts = TChildView::Fonts();
  for (int col = 0; col < kRelatedColumnCount; ++col) {
    const RelatedCell cell =
        RelatedOptionCell(options_[row - 1], RelatedColumn{col}, view_.price_display());
    DrawCellTextAligned(canvas, {col, row}, cell.text, col == 0 ? fonts.label : fonts.figure,
                        cell.color);
  }
}

void RelatedList::FitColumns() {
  // Short names leave the rest to the figures, which need it when they have four decimals.
  const Font& font = TChildView::Fonts().label;
  // Starting from the title with its arrow keeps room for the sort mark, even if all names are
  // short or there are no options.
  int longest = font.Width("名称↑");
  for (const STKPTR option : options_) {
    longest =
        std::max(longest, font.Width(RelatedOptionCell(option, RelatedColumn::kName, {}).text));
  }
  // Names get what the longest needs, up to five full characters. With characters of 14 the cap is
  // 70, so a longest name of 50 takes 56.
  const int names =
      std::min(longest + kRelatedNameMargin, kRelatedNameCharacters * font.Width("芝"));
  // The figures share the rest evenly: at a width of 271, names of 56 and the bar's 15 leave 200,
  // or 66 for each of three columns. A very narrow panel still gets columns of 1.
  SetDefaultColWidth(std::max((width() - names - kRelatedBarWidth) / (kRelatedColumnCount - 1), 1));
  SetColWidth(0, names);
}

void RelatedList::LayoutChanged() {
  scroll_bar_->setGeometry(width() - kRelatedBarWidth, 0, kRelatedBarWidth, height());
  // The bar also stays while the list is scrolled down, even if the page could now hold every row.
  // Otherwise it would offer no way back to the top.
  scroll_bar_->setVisible(RowCount() - 1 > PageRows() || TopRow() > 1);
  // The end covers the page that shows, even where it reaches past the last row. For 30 options
  // and a page of 10 it is 30 from the top, but 34 with row 25 on top.
  scroll_bar_->SetRange(1, std::max(RowCount(), TopRow() + PageRows()) - 1, PageRows());
  scroll_bar_->SetPosition(TopRow());
}

void RelatedList::OnDoubleClick(GridCell cell) {
  if (!cell.IsValid()) return;
  if (cell.row == 0) {
    // The shared order is first set back to the one this list shows, so that the click acts on the
    // arrow the user sees and not on what another chart has chosen. Load() then copies the result
    // into order_.
    RelatedOrder::Current() = order_;
    RelatedOrder::Current().SortBy(RelatedColumn{cell.col});
    Load();
  } else if (!frozen()) {
    SetFrozen(true);
  } else {
    // Only a frozen list opens an option, so the rows have been held still between the double
    // click that froze them and this one.
    const STKPTR option = options_[cell.row - 1];
    Post(FrameHandle(),
         OpenViewRequest{PreferredChartOf(option, Blocks().FindBlockOfStock(option))});
  }
}

void RelatedList::PaintHeader(Canvas& canvas) const {
  for (int col = 0; col < kRelatedColumnCount; ++col) {
    // The arrow comes from the list's own copy, which is the order that its rows were built in.
    const bool sorted = RelatedColumn{col} == order_.column;
    const QString arrow = !sorted ? "" : order_.ascending ? "↑" : "↓";
    DrawCellTextAligned(canvas, {col, 0}, kRelatedTitles[col] + arrow, TChildView::Fonts().label,
                        sorted ? ThemeColor::kSortedHeaderText : ThemeColor::kHeaderText);
  }
}

}  // namespace vexa
