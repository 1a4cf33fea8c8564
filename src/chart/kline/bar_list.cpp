/*
 * Shows the bars of a chart in a grid, with titles in row 0 and bar n-1 in row n. Refresh fits the
 * grid to the data and then either goes to the newest bar or returns to the one noted in place_.
 * NotePlace sets that note on a click or a scroll, and an empty place_ means that the list follows
 * the newest. Cell contents are not stored: DrawBarCell asks CellAt for them at each paint.
 */
#include "chart/kline/bar_list.h"

#include "core/settings/theme.h"
#include "marketdata/history/loaded_stock.h"
#include "marketdata/market/shown_facts.h"
#include "platform/os/format.h"
#include "views/themed_scroll_bar.h"
#include "views/view_paint.h"

namespace vexa {
namespace {

// The four price columns must stay adjacent and in this order, since CellAt subtracts kOpenColumn
// to index its array of prices.
enum BarListColumn {
  kTimeColumn,
  kOpenColumn,
  kHighColumn,
  kLowColumn,
  kCloseColumn,
  kBarVolumeColumn,
  kLastBarColumn,
  kBarColumnCount
};

// There is no title here for kLastBarColumn, as it depends on the market; CellAt must branch
// before it indexes this array.
constexpr const char* kBarListTitles[] = {"时间", "开", "高", "低", "收", "成交量"};
constexpr int kBarColumnWidth = 82;
constexpr int kBarListFontSize = 12;
constexpr double kTenThousand = 10'000;

const char* LastBarColumnTitle(MarketKind kind) {
  if (IsFuturesKind(kind)) return "持仓量";
  return kind == MarketKind::kSpot ? "订货量" : "成交额(万)";
}

QString LastBarColumnText(const KLineBar& bar, const LoadedStock& stock) {
  // The amount is scaled to match the title: 1234567 is shown as 123.46.
  return KeepsOpenInterest(stock.market.kind()) ? QString::number(bar.open_interest)
                                                : Format("%.2f", bar.amount / kTenThousand);
}

QString BarTimeText(PackedDateTime time, bool day_based) {
  return day_based
             ? Format("%02d-%02d-%02d", time.year(), time.month(), time.day())
             : Format("%02d-%02d %02d:%02d", time.month(), time.day(), time.hour(), time.minute());
}

}  // namespace

KLineBarList::KLineBarList(const KLineData& data, QWidget& parent)
    : TDrawGrid(&parent), data_(data), scroll_bar_(new ThemedScrollBar(Qt::Vertical, this)) {
  setObjectName("DrawGrid1");
  setFrameShape(QFrame::NoFrame);
  SetOptions({.lines = false,
              .default_drawing = false,
              .row_select = true,
              .col_sizing = true,
              .scroll_bars = Qt::Horizontal});
  SetColCount(kBarColumnCount);
  SetFixedCols(0);
  SetDefaultColWidth(kBarColumnWidth);
  connect(this, &TDrawGrid::OnDrawCell, this, &KLineBarList::DrawBarCell);
  connect(scroll_bar_, &TScrollBar::OnScroll, this,
          [this](ScrollCode, int row) { SetTopRow(row); });
  connect(this, &TDrawGrid::OnClick, this, &KLineBarList::NotePlace);
  connect(this, &TDrawGrid::OnTopLeftChanged, this, &KLineBarList::NotePlace);
  ApplyStyle();
}

void KLineBarList::Show(bool shown) {
  // Visibility is set first because Refresh does nothing while the list is hidden.
  setVisible(shown);
  ShowNewest();
}

void KLineBarList::ShowNewest() {
  place_.reset();
  Refresh();
}

void KLineBarList::Refresh() {
  if (isHidden()) return;
  // Moving the row and the top row below would otherwise call NotePlace and overwrite the place
  // that is being restored.
  const QSignalBlocker not_the_user(this);
  const auto bars = data_.bars();
  // Measured before the row count changes, so that the current bar can be put back at the same
  // height in the window.
  const int rows_above = Row() - TopRow();
  // One row is kept under the titles even without bars, which gives 2 rows for none and 101 for
  // 100 bars.
  SetRowCount(std::max(static_cast<int>(bars.size()), 1) + 1);
  // The place is a time and not a row number, so it can be found again after bars were added in
  // front.
  SetRow(place_ ? static_cast<int>(FirstBarFrom(bars, *place_)) + 1 : RowCount() - 1);
  SetTopRow(place_ ? Row() - rows_above : FixedRows());
  // A page is as many rows as show from the first on.
  if (!place_) SetTopRow(RowCount() - VisibleRowCount());
  update();
}

void KLineBarList::ApplyStyle() { SetColor(ThemeColors[ThemeColor::kBackground]); }

KLineBarList::Cell KLineBarList::CellAt(int column, int row) const {
  const auto stock = LoadedStock::Of(data_.stock());
  const auto bars = data_.bars();
  // This also leaves the spare row of an empty list blank, as row 1 exceeds a bar count of 0.
  if (!stock || row > std::ssize(bars)) return {};
  if (row == 0) {
    return {column == kLastBarColumn ? LastBarColumnTitle(stock->market.kind())
                                     : kBarListTitles[column],
            ThemeColor::kHeaderText};
  }

  const KLineBar& bar = bars[row - 1];
  if (column == kTimeColumn)
    return {BarTimeText(data_.ShownTime(bar.time), data_.cycle().IsDayBased())};
  if (column == kBarVolumeColumn) return {Format("%.0f", double{bar.volume})};
  if (column == kLastBarColumn) return {LastBarColumnText(bar, *stock)};
  const int32_t prices[] = {bar.open, bar.high, bar.low, bar.close};
  const int32_t price = prices[column - kOpenColumn];
  // A price is coloured against the close of the bar before: row 5 shows bars[4] and compares with
  // bars[3]. The first bar has none and stays level.
  return {data_.prices().Text(stock->name, price),
          row == 1 ? ThemeColor::kLevel : PriceColorIndex(price, bars[row - 2].close)};
}

void KLineBarList::LayoutChanged() {
  const Rect client = ClientRect();
  scroll_bar_->setGeometry(Rect(client.right - scroll_bar_->sizeHint().width(), client.top,
                                client.right, client.bottom));
  scroll_bar_->setVisible(RowCount() - FixedRows() > VisibleRowCount());
  // The range is in grid rows, without the title row, so the scroll handler can pass its value
  // straight to SetTopRow.
  scroll_bar_->SetRange(FixedRows(), RowCount() - 1, VisibleRowCount());
  scroll_bar_->SetPosition(TopRow());
}

void KLineBarList::resizeEvent(QResizeEvent* event) {
  TDrawGrid::resizeEvent(event);
  // Another height changes how many rows fit, so the top row has to be worked out again.
  Refresh();
}

void KLineBarList::NotePlace() {
  const auto bars = data_.bars();
  // The result is unsigned, so a row above the first bar becomes a huge number and fails the range
  // check below.
  const size_t bar = Row() - FixedRows();
  // An empty rectangle means that the row is scrolled out of sight. The newest bar is then noted
  // like any other, and new bars don't pull the list away.
  const bool on_newest = bar + 1 == bars.size() && !RowRect(Row()).IsEmpty();
  place_.reset();
  if (bar < bars.size() && !on_newest) place_ = bars[bar].time;
}

void KLineBarList::DrawBarCell(Canvas& canvas, int column, int row, const Rect& rect) const {
  using enum ThemeColor;
  const ThemeColor stripe = row % 2 == 0 ? kEvenRowBackground : kTableBackground;
  canvas.Fill(rect, ThemeColors[row == 0       ? kHeaderBackground
                                : row == Row() ? kSelectedRowBackground
                                               : stripe]);
  const Cell cell = CellAt(column, row);
  canvas.SetFont(Font(u"Tahoma", -kBarListFontSize));
  DrawCellText(canvas, rect, cell.text, ThemeColors[cell.color],
               kTextVCenter | (column == kTimeColumn ? kTextLeft : kTextRight));
}

}  // namespace vexa
