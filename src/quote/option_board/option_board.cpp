/*
 * Ties the board's rows, grids, header and sorter together and keeps attr_.stock equal to the
 * selected contract. A new instrument goes through ChooseSeriesOf, which sets the header's series,
 * and then ShowSeries, which fills the rows, lays out the grids and starts a sort.
 * RestoreSelection takes the result of a sort, which may arrive later, and settles order,
 * selection and repainting. Quotes take a separate path through MarkQuote and RepaintMarked.
 */
#include "quote/option_board/option_board.h"

#include <QScopedValueRollback>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "quote/grid/table_printing.h"
#include "quote/option_board/board_grids.h"
#include "quote/option_board/board_header.h"
#include "quote/option_board/board_painter.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/view_switching.h"

namespace vexa {

void TReportTStl::Notify(const ViewNotice& notice) {
  switch (notice.code) {
    case NoticeCode::kQuoteChanged:
      return MarkQuote(notice.stock, notice.changes);
    case NoticeCode::kBatchEnd:
      return RepaintMarked();
    case NoticeCode::kTimer:
      // Sorts again by the shown order, since the figures behind it change; kKeepStill keeps the
      // view from scrolling to the selection.
      if (notice.pulse == TimerPulse::kSort) sorter_.SortRows(order(), AfterBoardSort::kKeepStill);
      return;
    case NoticeCode::kFontZoom:
      return ZoomFont(notice.zoom_step);
    case NoticeCode::kColumnsChanged:
      return FollowColumns();
    default:
      return;
  }
}

// The painter reads selected_row_param through table_style() while it draws, so changing the flag
// in style_ is enough to reach the picture.
void TReportTStl::Print() {
  // A price at its limit would print as a black block.
  const QScopedValueRollback look(style_.selected_row_param,
                                  style_.selected_row_param & ~kLimitsMarked);
  PrintTablePicture(*this, {.own_backgrounds = BoardBackgrounds(), .copyright_note = false});
  RefreshAll();
}

void TReportTStl::InitView() {
  ChooseSeriesOf(attr_.stock);
  OpenSeries(AfterBoardSort::kRevealSelection);
  // The stored top row can be set only once OpenSeries has filled and laid out the grids. The
  // selection is shown again afterwards, as that row may have scrolled it out of sight.
  grids_->Of(BoardSide::kCall).SetTopRow(attr_.first_row_or_multiplier);
  ShowSelection(true);
}

void TReportTStl::CollectStocks(std::set<STKMS>& stocks) const {
  if (rows_.empty()) return;
  // Only contracts in sight are collected, so ShowSeries and RestoreSelection post
  // kRefreshSubscriptions when other contracts may have come into view.
  for (int row = grids_->first_shown_row(); row < grids_->end_of_shown_rows(); ++row) {
    for (const BoardSide side : kContractSides) {
      if (rows_.ContractAt({row, side})) stocks.insert(STKMS::FromStkPtr(rows_.Stock({row, side})));
    }
  }
  stocks.insert(STKMS::FromStkPtr(header_->underlying()));
}

void TReportTStl::UpdateFrameCommands() { page().host().ReleasePeriodButtons(true); }

void TReportTStl::ReloadViewOptions() {
  TChildView::ReloadViewOptions();
  ApplyStyle();
}

// The order panels keep what the trader is entering, even if the board's contract is gone.
void TReportTStl::AfterBlocksRebuilt(uint8_t market_index) {
  TChildView::AfterBlocksRebuilt(market_index);
  const std::vector<STKPTR> series = header_->SeriesOptions();
  // Without a valid instrument the board falls back on the first option of the header's series,
  // which does not count as the user's choice.
  if (!attr_.stock.IsValid()) {
    attr_.stock = series.empty() ? STKPTR() : series.front();
    attr_.stock_chosen = false;
  }
  ChooseSeriesOf(attr_.stock);
  ShowSeries(AfterBoardSort::kRevealSelection);
}

void TReportTStl::ResumeAfterReconnect() { RefreshAll(); }

void TReportTStl::StoreViewData() {
  // Before InitView has run, the grids do not yet stand on the stored row, and writing theirs
  // would lose it. The value is a grid row, as SetTopRow takes it.
  if (initialised()) {
    attr_.first_row_or_multiplier = TableGrid::kFirstRow + grids_->first_shown_row();
  }
  TChildView::StoreViewData();
}

bool TReportTStl::TrySetContract(STKPTR stock) {
  if (!CalcCenter::Get<OptionsCalculator>().IsOption(stock)) return false;
  // Set before ShowSeries, which selects attr_.stock. If the series turns out not to have the
  // option, ShowSelection moves on to another contract and clears stock_chosen. Before
  // initialisation it is enough to note the option, as InitView opens its series.
  attr_.stock = stock;
  attr_.stock_chosen = true;
  if (!initialised()) return true;
  ChooseSeriesOf(stock);
  ShowSeries(AfterBoardSort::kRevealSelection);
  return true;
}

// An option is taken over by TrySetContract. For anything else the selection stays where it is,
// without scrolling, but no longer counts as chosen.
void TReportTStl::ComeBackTo(STKPTR stock) {
  if (!initialised() || !stock.IsValid() || TrySetContract(stock)) return;
  attr_.stock_chosen = false;
  ShowSelection(false);
}

void TReportTStl::ChooseRow(BoardPlace wanted) {
  if (!rows_.Has(wanted.row)) return;
  MoveTo(wanted);
  places_.Forget();
  SyncOrderPanel();
}

std::optional<int> TReportTStl::AimedRow(int y_in_grid, int row) const {
  // Looks up what lay at this height when KeepPlaces last ran, with the contract now in `row` as
  // the fallback, and then finds where that contract stands today. The x of 0 falls into the
  // strips, one pixel wide, that KeepPlaces stores.
  const STKPTR aimed = places_.Aimed({0, y_in_grid}, rows_.AnyStock(row));
  const std::optional<BoardPlace> place = rows_.Find(aimed);
  return place ? std::optional(place->row) : std::nullopt;
}

// Has to run before the rows move, because it pairs each line on the screen with the contract that
// still shows there. The call, or else the put, stands for the whole row.
void TReportTStl::KeepPlaces() {
  std::vector<PlacesBefore::Place> places;
  const TableGrid& grid = grids_->Of(BoardSide::kCall);
  for (int row = grids_->first_shown_row(); row < grids_->end_of_shown_rows(); ++row) {
    const Rect line = grid.RowRect(TableGrid::kFirstRow + row);
    places.push_back({{0, line.top, 1, line.bottom}, rows_.AnyStock(row)});
  }
  places_.Keep(std::move(places));
}

void TReportTStl::SortByTitle(BoardSide side, int col) {
  BoardOrder wanted = order();
  wanted.side = side;
  if (side == BoardSide::kStrike) {
    // If the strikes are already sorted descending, true ^ true gives ascending; coming from a
    // side, true ^ false keeps descending. The column stays noted in the order.
    wanted.descending ^= order().side == BoardSide::kStrike;
  } else if (const std::optional<ColumnId> id = ColumnAt(col); id && SortsByTitle(*id)) {
    wanted.column = *id;
    wanted.descending ^= order().column == *id;
  } else {
    return;
  }
  // order() changes only when the result reaches RestoreSelection, so a second press before a
  // reply starts from the order still shown.
  sorter_.SortRows(wanted, AfterBoardSort::kSelectFirstRow);
}

void TReportTStl::OpenInChart(STKPTR stock) {
  if (rows_.empty() || !stock.IsValid()) return;
  const BlockId block = Blocks().FindBlockOfStock(stock);
  Post(FrameHandle(),
       OpenViewRequest{PreferredChartOf(stock, block, rows_.GetContractList(stock))});
}

void TReportTStl::ChooseSeriesOf(STKPTR stock) {
  // If the instrument has options written on it, the first of them names the series; otherwise the
  // instrument itself is taken as the option.
  const auto options = CalcCenter::Get<OptionsCalculator>().GetOptionsOfUnderlying(stock);
  header_->ChooseSeriesOf(options.empty() ? stock : options.front());
}

void TReportTStl::OpenSeries(AfterBoardSort then) {
  const std::vector<STKPTR> series = header_->SeriesOptions();
  // Comes before ShowSeries, which selects attr_.stock. The test turns down a traded contract from
  // outside the series.
  ChooseTradedStock([&](STKPTR stock) { return std::ranges::count(series, stock) > 0; });
  ShowSeries(then);
}

void TReportTStl::ShowSeries(AfterBoardSort then) {
  // Assign puts the rows back into ascending strikes, so the sort below has to follow; until a
  // reply comes, the board shows that order. The kept places name contracts of the old rows and
  // are forgotten.
  rows_.Assign(header_->SeriesOptions(), attr_.stock);
  places_.Forget();
  const IDS* underlying = GetNameRecord(header_->underlying());
  underlying_decimals_ = underlying ? underlying->decimals : 0;
  underlying_price_ = CommonCalculator::GetLastOrRefPrice(header_->underlying());
  LayoutGrids();
  ShowSelection(true);
  sorter_.SortRows(order(), then);
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
}

void TReportTStl::RestoreSelection(BoardOrder order, AfterBoardSort then, bool rows_moved) {
  const bool new_order = std::exchange(layout_.order, order) != order;
  if (new_order) OpTableDef().order = order;
  // A sort by title leads to the top row on the sorted side, with the call for the strikes. A
  // contract that the user has chosen is followed to its new row instead.
  if (then == AfterBoardSort::kSelectFirstRow && !attr_.stock_chosen) {
    MoveTo({0, order.side == BoardSide::kPut ? BoardSide::kPut : BoardSide::kCall});
  } else if (rows_moved) {
    ShowSelection(then != AfterBoardSort::kKeepStill);
  }
  // No quote carries the fast changes; they have come with the reply.
  if (rows_moved || new_order || order.column == ColumnId::kFastChange) RefreshAll();
  if (rows_moved) Post(FrameHandle(), Msg::kRefreshSubscriptions);
}

void TReportTStl::MoveTo(BoardPlace place) {
  rows_.Select(place);
  ShowSelection(true);
}

void TReportTStl::ShowSelection(bool reveal) {
  if (const std::optional<BoardPlace> place = rows_.selection()) {
    const STKPTR old = std::exchange(attr_.stock, rows_.Stock(*place));
    // Landing on another contract ends the user's choice, while selecting the same one again keeps
    // it. On an empty board attr_.stock stays untouched.
    if (!old.SameInstrument(attr_.stock)) attr_.stock_chosen = false;
    grids_->ShowSelection(*place, reveal);
  }
}

void TReportTStl::MarkQuote(STKPTR stock, QuoteChanges changes) {
  // The marks are added up with |=, so a later quote of the batch cannot clear what an earlier one
  // set.
  header_marked_ |= stock.SameInstrument(header_->underlying());
  const auto place = rows_.Find(stock, grids_->first_shown_row(), grids_->end_of_shown_rows());
  if (!place) return;
  rows_.contracts().Mark(*rows_.ContractAt(*place), changes);
  rows_marked_ = true;
  if (changes & QuoteChange::kTaggedValues) header_marked_ |= header_->ShowsOtherExpiryThan(stock);
}

void TReportTStl::RepaintContracts(bool (ReportRows::*wanted)(int)) {
  for (int row = grids_->first_shown_row(); row < grids_->end_of_shown_rows(); ++row) {
    for (const BoardSide side : kContractSides) {
      const std::optional<int> contract = rows_.ContractAt({row, side});
      if (contract && (rows_.contracts().*wanted)(*contract)) grids_->RepaintSideRow({row, side});
    }
  }
}

void TReportTStl::RepaintMarked() {
  if (std::exchange(rows_marked_, false)) RepaintContracts(&ReportRows::TakeRepaint);
  if (!std::exchange(header_marked_, false)) return;
  header_->update();
  const int32_t price = CommonCalculator::GetLastOrRefPrice(header_->underlying());
  // The underlying's price decides the moneyness colours of the rows. A quote that leaves the
  // price as it was redraws the header alone.
  if (std::exchange(underlying_price_, price) != price) grids_->RepaintAll();
}

void TReportTStl::RefreshAll() {
  // Noted here as well, so that the next batch does not repaint the grids again for the same
  // price.
  underlying_price_ = CommonCalculator::GetLastOrRefPrice(header_->underlying());
  grids_->RepaintAll();
  header_->update();
}

}  // namespace vexa
