/*
 * Lists the ticks under a header row, with the newest at the top or at the bottom as the view's
 * property says. An unfrozen list moves to the newest tick on each rebuild; a frozen one keeps the
 * user's place. RebuildTickGrid() is the common path: loading, filtering by big volume, freezing
 * and following all end in it. Where ticks must be held, that is done before the rebuild, because
 * it reads the agents' listed ticks.
 */
#include "chart/panel/tick_list.h"

#include "chart/panel/big_amount_dialog.h"
#include "core/settings/theme.h"
#include "marketdata/calendar/display_zone.h"
#include "platform/os/format.h"
#include "views/view_paint.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

constexpr int kSecondsFontHeight = -12;
constexpr int kSecondsMargin = 11;

QString TickZoneName(uint8_t market) {
  const CReferMgr& zones = CReferMgr::GetInstance();
  const GbkView chosen = zones.GetReferName(zones.GetSelected());
  // When the choice is the exchange's own time, the title names the zone of this market instead of
  // the choice itself.
  return chosen == kExchangeZoneName ? CReferMgr::GetMarketZoneName(market).ToQString()
                                     : chosen.ToQString();
}

// Some time zones have longer names than a column of times has room for.
Font TitleFont(const QString& title, int width) {
  constexpr int kMostReduction = 6;
  Font font = TChildView::Fonts().label;
  // The font shrinks one step at a time and stops as soon as the title fits. After the sixth step
  // it is used as it is, even if still too wide.
  for (int less = 1; less <= kMostReduction && font.Width(title) > width; ++less) {
    font = FontOf(ThemeFont::kPanelLabel, -less);
  }
  return font;
}

}  // namespace

TickList::TickList(TDrawView& view, QWidget* parent) : PanelList(view, parent) {
  setObjectName("StringGrid1");
  ApplyStyle();
  connect(this, &TDrawGrid::OnDblClick, this, &TickList::ToggleFrozen);
  connect(this, &TDrawGrid::OnMouseDown, this, [this](Qt::MouseButton button, QPoint at) {
    const auto stock = LoadedStock::Of(view_.loaded_stock());
    const bool has_volumes = stock && !stock->market.IsIndexType(stock->name.type);
    // Only the header cell of the volume column opens the dialog, and not for an index, whose
    // volume title is left blank.
    if (button == Qt::LeftButton && has_volumes && MouseToCell(at) == GridCell{kVolume, 0}) {
      EditBigVolume();
    }
  });
}

std::array<int, TickList::kColumnCount> TickList::ColumnWidths() {
  const int digit = TChildView::Fonts().figure.Width("0");
  const int character = TChildView::Fonts().label.Width("芝");
  const auto width = [=](int characters, int digits) {
    // A column fits its title or its figures, whichever is wider, plus one digit of space. With
    // characters of 12 and digits of 7, the time column is max(36, 35) + 7 = 43 and the price
    // max(24, 42) + 7 + 1 = 50.
    return std::max(characters * character, digits * digit) + digit;
  };
  return {width(3, 5), width(2, 6) + 1, width(2, 5), width(2, 5), width(2, 0)};
}

void TickList::Load() {
  // Unfreezing comes first, as FitColumns() scrolls to the newest tick only in a list that is not
  // frozen.
  SetFrozen(false);
  FitColumns();
  SetBigVolume(TBigAmount::LastingVolume());
}

void TickList::RebuildTickGrid() {
  // Taken before Update() changes the rows, as the difference tells how far a frozen list has to
  // shift.
  const int before = rows_.count();
  const bool same_ticks = rows_.Update(view_.agents().listed_ticks().id());
  const int added = rows_.count() - before;
  {
    // Keeps the grid's signals quiet while its row count is new but its top row is still the old
    // one.
    const QSignalBlocker quiet(this);
    SetRowCount(rows_.count() + 1);
  }
  if (!frozen() || (!same_ticks && added != 0)) {
    ShowNewest();
  } else if (NewestFirst()) {
    // New ticks push in above when the newest come first. If 3 are added, top row 10 becomes 13
    // and the same ticks stay in view. With the newest last they are added below, and nothing has
    // to move.
    ShowRows(TopRow() + added, Row() + added);
  }
  if (!same_ticks) update();
}

void TickList::Follow() {
  SetFrozen(false);
  RebuildTickGrid();
  update();
}

void TickList::EditBigVolume() {
  const std::optional<int> lots = TBigAmount::Ask(view_, rows_.big_volume());
  // The view may have closed by the time the dialog returns; its answer is then dropped.
  if (lots && !view_.closed()) SetBigVolume(*lots);
}

std::optional<TickRow> TickList::TickAt(int row) const {
  // Rows count from 1 and ticks from 0, oldest first. Of 100 ticks, row 1 shows number 99 when the
  // newest come first, and otherwise number 0.
  return rows_.At(NewestFirst() ? rows_.count() - row : row - 1, view_.price_display());
}

void TickList::PaintRow(Canvas& canvas, int row) {
  if (const auto stock = LoadedStock::Of(view_.loaded_stock()); stock && row == 0) {
    return PaintHeader(canvas, *stock);
  }
  const std::optional<TickRow> tick = TickAt(row);
  if (!tick) return;
  const ViewFonts& fonts = TChildView::Fonts();
  PaintTime(canvas, row, *tick);
  DrawCellTextAligned(canvas, {kPrice, row}, tick->price, fonts.figure, tick->price_color);
  DrawCellTextAligned(canvas, {kVolume, row}, tick->volume, fonts.figure, tick->side_color);
  DrawCellTextAligned(canvas, {kInterest, row}, tick->interest_change, fonts.figure,
                      ThemeColor::kFigure);
  DrawCellTextAligned(canvas, {kNature, row}, tick->nature, fonts.label, tick->side_color);
}

void TickList::FitColumns() {
  const auto stock = LoadedStock::Of(view_.loaded_stock());
  const bool with_nature = stock && ListsTickNature(*stock);
  auto widths = ColumnWidths();
  if (!with_nature) {
    // Price and volume share what the time column leaves: at a width of 200 and a time column of
    // 43 each gets (200 - 43 - 2) / 2 = 77. The two columns after them are cut off below.
    widths[kPrice] = widths[kVolume] = std::max((width() - widths[kTime] - 2) / 2, 0);
  } else if (stock->market.kind() == MarketKind::kSpot) {
    widths[kInterest] = 0;
  }
  // The loop below runs to ColCount(), so the count has to be set first.
  SetColCount(with_nature ? kColumnCount : kVolume + 1);
  for (int col = 0; col < ColCount(); ++col) SetColWidth(col, widths[col]);
  if (!frozen()) ShowNewest();
}

bool TickList::NewestFirst() const { return view_.HasProperty(kTicksUpwardProperty); }

void TickList::SetBigVolume(int lots) {
  rows_.SetFilter(lots);
  if (rows_.filtered()) view_.agents().HoldDayTicks();
  RebuildTickGrid();
  // Said outright, because the rebuild leaves a frozen list where it is if the ticks are the same.
  // The repaint is needed as well, for the header's filter mark.
  ShowNewest();
  update();
}

void TickList::ToggleFrozen() {
  if (frozen()) return Follow();
  // Held before the rebuild, so that the frozen list is filled from what listed_ticks() gives
  // afterwards.
  view_.agents().HoldDayTicks();
  SetFrozen(true);
  RebuildTickGrid();
}

void TickList::ShowNewest() {
  // With the newest last, the page ends at the last row: of 101 rows and a page of 20, the top is
  // 81 and row 100 the lowest.
  NewestFirst() ? ShowRows(1, 1) : ShowRows(RowCount() - PageRows(), RowCount() - 1);
}

void TickList::PaintHeader(Canvas& canvas, const LoadedStock& stock) const {
  const bool spot = stock.market.kind() == MarketKind::kSpot;
  // The titles stand in the order of the columns. The filter mark takes precedence over the
  // wording for spot markets.
  QString titles[] = {TickZoneName(stock.stock.market), "价格",
                      rows_.filtered() ? "√大单"
                      : spot           ? "现量"
                                       : "现手",
                      spot ? "订差" : "仓差", "性质"};
  if (stock.market.IsIndexType(stock.name.type)) titles[kVolume].clear();
  for (int col = 0; col < ColCount(); ++col) {
    DrawCellTextAligned(canvas, {col, 0}, titles[col], TitleFont(titles[col], ColWidth(col)),
                        ThemeColor::kTickHeaderText);
  }
}

// The oldest row that shows has no row before it from which to read its minute.
void TickList::PaintTime(Canvas& canvas, int row, const TickRow& tick) const {
  // The oldest visible row is the lowest one when the newest come first. From top row 1 with a
  // page of 20 that is row 20, or row 5 if the grid has only 6 rows. It gets hour and minute even
  // without a new minute.
  const int edge_row = NewestFirst() ? std::min(TopRow() + PageRows(), RowCount()) - 1 : TopRow();
  if (tick.new_minute || row == edge_row) {
    return DrawCellTextAligned(canvas, {kTime, row}, Format("%02d:%02d", tick.hour, tick.minute),
                               TChildView::Fonts().figure, ThemeColor::kLabel);
  }
  static const Font font(u"宋体", kSecondsFontHeight);
  canvas.SetFont(font);
  canvas.Text(CellRect(kTime, row).Adjusted(0, 0, -kSecondsMargin, 0), Format(":%02d", tick.second),
              ThemeColors[ThemeColor::kLabel], kTextRight | kTextVCenter | kTextNoClip);
}

}  // namespace vexa
