/*
 * Shows the instruments of a block in a grid and carries selection, scroll place and sort order in
 * attr_. LoadBlock fills the rows, shows them as they stand and emits SortWanted; the sorter
 * orders them and returns through ShowSortedRows. NotePlace copies the grid's place into attr_ and
 * ShowRows restores it, while sorted_ keeps the place of rows not yet sorted from being noted.
 * Quote changes are marked as they arrive and painted at the end of the batch.
 */
#include "quote/table/quote_table.h"

#include <algorithm>

#include <QScopedValueRollback>
#include <QTimer>

#include "calc/data_center.h"
#include "calc/options/options_data_center.h"
#include "core/keys/commands.h"
#include "core/saving.h"
#include "core/settings/theme.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/market_table.h"
#include "platform/os/prompt.h"
#include "quote/columns/columns.h"
#include "quote/columns/table_defs.h"
#include "quote/grid/table_grid.h"
#include "quote/grid/table_printing.h"
#include "quote/grid/table_scroller.h"
#include "quote/sorting/report_sorter.h"
#include "quote/table/report_input.h"
#include "quote/table/report_layout.h"
#include "quote/tabs/report_tabs.h"
#include "ui/controls/panels.h"
#include "ui/controls/scroll_bar.h"
#include "views/modal_scope.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/view_switching.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

void ReportNoRoomForTab() {
  ShowInformation("最多只能同时显示 64 个板块。要添加板块，请先移除一些不使用的板块。  ");
}

const IDS* UnderlyingOf(STKPTR stock) {
  const TMarketData* market = FindMarketByIndex(stock.market);
  if (!market || !market->IsOptionType(stock.type)) return nullptr;
  return DataCenter::Get<OptionsDataCenter>().FindUnderlyingRecord(stock);
}

}  // namespace

void TReport::Notify(const ViewNotice& notice) {
  switch (notice.code) {
    case NoticeCode::kQuoteChanged:
      return MarkQuote(notice.stock, notice.changes);
    case NoticeCode::kBatchEnd:
      return RepaintMarkedRows();
    case NoticeCode::kBlocksChanged:
      if (!telling_others_) tabs_->OnBlocksChanged(notice.block);
      return;
    case NoticeCode::kColumnsChanged:
      if (!telling_others_) FollowColumns();
      return;
    case NoticeCode::kShowStock:
      if (!ShowBlock(notice.block)) return;
      // Set after the block is shown, because ShowOtherBlock puts the order back to kRow. If there
      // was no room for the tab, the order stays untouched.
      SetSortOrder(static_cast<ColumnId>(notice.sort_column), descending());
      return SortWanted();
    case NoticeCode::kTimer:
      if (notice.pulse == TimerPulse::kTurnPage) input_->TurnPage();
      if (notice.pulse == TimerPulse::kSort) sorter_->SortAgain();
      if (notice.pulse == TimerPulse::kRefresh) sorter_->RefreshFastChanges();
      return;
    case NoticeCode::kFontZoom:
      return ZoomFont(notice.zoom_step);
    default:
      return;
  }
}

void TReport::Print() { PrintTablePicture(*this); }

void TReport::InitView() {
  tabs_->Restore();
  LoadBlock();
}

void TReport::ApplyStyle() {
  // Row heights and column layout are taken from the painter's style, so it is loaded first.
  painter_.LoadStyle();
  side_panel_->SetColor(ThemeColors[ThemeColor::kTableBackground]);
  grid_->SetColor(ThemeColors[ThemeColor::kTableBackground]);
  grid_->SetRowHeights(painter_.style().RowHeight(), painter_.style().SelectedRowHeight());
  ApplyLayout();
  // The strip around the lower one keeps its look.
  for (TScrollBar* bar : findChildren<TScrollBar*>()) bar->update();
  TChildView::ApplyStyle();
}

void TReport::CollectStocks(std::set<STKMS>& stocks) const {
  const auto [begin, end] = shown_rows();
  for (int index = begin; index < end; ++index) {
    stocks.insert(STKMS::FromStkPtr(rows_.Stock(index)));
  }
  // An option's figures need its underlying, and sorting needs them of the rows out of sight too.
  for (const ReportRow& row : rows_.items()) {
    if (const IDS* underlying = UnderlyingOf(row.ToStkPtr())) {
      stocks.insert(STKMS::FromStkPtr(STKPTR::FromNameRecord(underlying)));
    }
  }
}

void TReport::UpdateFrameCommands() { page().host().ReleasePeriodButtons(true); }

void TReport::ReloadViewOptions() {
  TChildView::ReloadViewOptions();
  ApplyStyle();
}

void TReport::OnMarketReset(uint8_t) { grid_->update(); }

void TReport::BeforeBlocksRebuilt() {
  StoreViewData();
  TChildView::BeforeBlocksRebuilt();
}

void TReport::AfterBlocksRebuilt(uint8_t market_index) {
  TChildView::AfterBlocksRebuilt(market_index);
  // Their handles are stale.
  rows_.items().clear();
  // With the rows gone, the grid's place means nothing. Clearing the flag stops NotePlace from
  // overwriting the place that BeforeBlocksRebuilt has noted.
  sorted_ = false;
  places_.Forget();
  tabs_->OnBlocksChanged(attr_.current_block);
  grid_->update();
}

void TReport::RunCommand(Command command) {
  if (command == Command::kAddBlockTab) ChooseBlockTab();
  if (command == Command::kCloseBlockTab) CloseBlockTab();
}

void TReport::ResumeAfterReconnect() {
  grid_->update();
  sorter_->ResumeAfterReconnect();
}

void TReport::StoreViewData() {
  // Brings the place in attr_ up to date before the base class does its part.
  NotePlace();
  TChildView::StoreViewData();
}

StockList TReport::CurrentStockList() const {
  return rows_.empty() ? StockList() : StockListOf(rows_.items(), selected_index());
}

bool TReport::AddBlockTab(BlockId block, bool may_drop_last) {
  // A table that has only just been made has not read its tabs yet.
  if (tabs_->count() == 0) TReport::InitView();
  return tabs_->Add(block, may_drop_last);
}

bool TReport::ShowBlock(BlockId block) {
  const bool shown = AddBlockTab(block);
  if (!shown) ReportNoRoomForTab();
  return shown;
}

void TReport::ChooseBlockTab() {
  // Checked before the dialog opens, so that the user does not choose a block for which there is
  // no room.
  if (tabs_->full()) return ReportNoRoomForTab();
  const ModalScope modal;
  if (const std::optional<BlockId> block = page().host().ChooseBlock(*this)) ShowBlock(*block);
}

void TReport::CloseBlockTab() { tabs_->CloseShown(); }

void TReport::RemoveBlockTab(BlockId block) { tabs_->Remove(block); }

void TReport::OnRowChosen() {
  KeepRowChosen();
  if (active() && !rows_.empty()) SyncOrderPanel();
}

// Makes the selected row the user's own choice. From here ShowRows keeps this row in sight instead
// of holding the scroll place, and the places from before the last sort no longer decide what a
// click aims at.
void TReport::KeepRowChosen() {
  attr_.stock_chosen = follows_row_ = true;
  attr_.flags &= ~kStaysInPlaceFlag;
  places_.Forget();
  grid_->InvalidateRow(grid_->Row());
}

// Rows may have moved just before a click, so places_ gets both the point and the instrument now
// under it, and can answer with the one that stood there before.
STKPTR TReport::AimedStock(QPoint point) const {
  return places_.Aimed(point, rows_.Stock(grid_->MouseToCell(point).row - TableGrid::kFirstRow));
}

// Has to run before the rows change, as it pairs the rectangles on the screen with the instruments
// now in them.
void TReport::KeepPlaces() {
  std::vector<PlacesBefore::Place> places;
  const auto [begin, end] = shown_rows();
  for (int index = begin; index < end; ++index) {
    places.push_back({grid_->RowRect(TableGrid::kFirstRow + index), rows_.Stock(index)});
  }
  places_.Keep(std::move(places));
}

void TReport::LocateStock(STKPTR stock) {
  if (tabs_->count() == 0) return;
  if (!rows_.Find(stock)) tabs_->ShowBlockOfStock(stock);
  // Looked up again, since showing another block replaces the rows.
  const std::optional<int> index = rows_.Find(stock);
  if (!index) return;
  grid_->SetRow(TableGrid::kFirstRow + *index);
  KeepRowChosen();
}

void TReport::ComeBackTo(STKPTR stock) {
  if (!initialised() || !stock.IsValid()) return;
  const bool stands_on_it = attr_.stock_chosen && stock.SameInstrument(attr_.stock);
  if (!stands_on_it && attr_.Lists(stock)) LocateStock(stock);
  // If the instrument could not be reached, the row that stays selected must not pass for the
  // user's choice.
  attr_.stock_chosen = stock.SameInstrument(attr_.stock);
  grid_->InvalidateRow(grid_->Row());
}

void TReport::OpenChart() {
  if (rows_.empty()) return;
  KeepRowChosen();
  const VIEW_ATTR_15 chart =
      PreferredChartOf(selected_stock(), attr_.current_block, CurrentStockList());
  Post(FrameHandle(), OpenViewRequest{chart});
}

void TReport::AddSelectedToBlock(BlockId block) {
  if (!rows_.empty()) AddStockToBlock(page().host(), block, selected_stock());
}

void TReport::ReloadBlock() {
  StoreViewData();
  LoadBlock();
}

void TReport::ShareBlock() {
  TellOthers({.code = NoticeCode::kBlocksChanged, .block = attr_.current_block});
}

void TReport::ShareColumns() {
  TellOthers({.code = NoticeCode::kColumnsChanged});
  SaveOrTell({kColumnsNotSaved, &SaveTableDefs});
}

void TReport::TellOthers(const ViewNotice& notice) {
  // Notify ignores block and column notices while this is set, so the table does not react to its
  // own. The old value comes back on leaving, even by an exception.
  const QScopedValueRollback telling(telling_others_, true);
  page().host().NotifyViews(notice);
}

void TReport::NotePlace() {
  // Until the first sort after a load the grid shows a provisional order, and attr_ still holds
  // the place to return to.
  if (!sorted_) return;
  // The scroll place is held when the row is not being followed, or when the user has scrolled it
  // out of sight.
  const bool stays = !follows_row_ || !SelectionShows();
  attr_.flags = stays ? attr_.flags | kStaysInPlaceFlag : attr_.flags & ~kStaysInPlaceFlag;
  attr_.first_row_or_multiplier = grid_->TopRow();
  // Counted without the fixed columns: a left column of 5 with 3 fixed gives 2, and LoadBlock adds
  // the fixed ones again.
  attr_.columns_scrolled = grid_->LeftCol() - grid_->FixedCols();
}

// Selects the instrument in attr_, or the row `otherwise` if it is not among the rows, and then
// restores the noted scroll place.
void TReport::ShowRows(int otherwise) {
  const int top = attr_.first_row_or_multiplier;
  const bool stays = attr_.flags & kStaysInPlaceFlag;
  ShowRowsAndSelect(rows_.Find(attr_.stock).value_or(otherwise));
  if (top == grid_->TopRow()) return;
  // A top above the data rows is no place to return to, so the selection is centred.
  if (top < TableGrid::kFirstRow) return grid_->CenterSelection();
  // The list may have become shorter: a noted top of 40 is cut to 25 if that is the last possible
  // one.
  stays ? grid_->SetTopRow(std::min(top, grid_->LastTopRow())) : grid_->KeepRowInSight(top);
}

void TReport::ShowSortedRows(bool from_top) {
  // Comes before sorted_ is set, so that the first sort after a load leaves the noted place alone
  // and ShowRows can return to it.
  NotePlace();
  sorted_ = true;
  if (!from_top) return ShowRows();
  // Later sorts then hold the table at its top instead of going after the selected row.
  follows_row_ = false;
  ShowRowsAndSelect(attr_.stock_chosen ? rows_.Find(attr_.stock).value_or(0) : 0);
  grid_->SetTopRow(TableGrid::kFirstRow);
}

void TReport::ShowRowsAndSelect(int index) {
  // The row count comes first, so that the row to be selected exists.
  grid_->SetDataRowCount(rows_.count());
  grid_->SetRow(TableGrid::kFirstRow + index);
  FollowSelection();
  scroller_->Update();
  grid_->update();
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
}

BLOCK* TReport::current_block() const { return Blocks().FindBlockById(attr_.current_block); }

int TReport::selected_index() const { return grid_->Row() - TableGrid::kFirstRow; }

bool TReport::SelectionShows() const {
  return grid_->Row() >= grid_->TopRow() && grid_->Row() <= grid_->LastShownRow();
}

TReport::IndexRange TReport::shown_rows() const {
  // Indices into rows_, with the end excluded. If kFirstRow is 1, grid rows 5 to 24 are indices 4
  // to 23, and the end 24 equals LastShownRow. It is cut to the number of rows, so that callers
  // can index rows_ directly.
  return {grid_->TopRow() - TableGrid::kFirstRow, std::min(grid_->LastShownRow(), rows_.count())};
}

std::optional<ColumnId> TReport::ColumnAt(int col) const {
  if (col < 0 || col >= std::ssize(attr_.columns)) return std::nullopt;
  return static_cast<ColumnId>(attr_.columns[col]);
}

bool TReport::HasColumn(ColumnId id) const {
  return IsKnownColumn(id) && std::ranges::count(attr_.columns, ToColumnByte(id)) > 0;
}

// These orders do not depend on quotes, so neither a pulse nor a reconnection needs to sort again.
bool TReport::InSteadyOrder() const {
  const ColumnId column = sort_column();
  return column == ColumnId::kRow || column == ColumnId::kName || column == ColumnId::kCode;
}

// Sorts nothing by itself: it records the order and repaints the titles, and the caller starts the
// sort.
void TReport::SetSortOrder(ColumnId column, bool descending) {
  attr_.sort_column = static_cast<int>(column);
  attr_.descending = descending;
  grid_->InvalidateRow(0);
}

void TReport::OnClose() { fade_timer_->stop(); }

void TReport::LoadBlock() {
  const BLOCK* block = current_block();
  if (!block) return;
  sorted_ = false;
  rows_.Assign(*block);
  rows_.RemoveHidden(*block);
  ChooseTradedStock([this](STKPTR stock) { return rows_.Find(stock).has_value(); });
  ApplyLayout();
  if (!HasColumn(sort_column())) SetSortOrder(ColumnId::kRow, true);
  grid_->SetLeftCol(grid_->FixedCols() + attr_.columns_scrolled);
  // The rows are shown before the sort is asked for, because a ranking from the server may take a
  // while.
  ShowRows();
  Q_EMIT SortWanted();
  // Comes last, since the sort just asked for may itself have noted places, and those are of rows
  // that the user has hardly seen.
  places_.Forget();
}

void TReport::ShowOtherBlock() {
  SetSortOrder(ColumnId::kRow, true);
  // The place and the order are reset before LoadBlock, which reads them from attr_; otherwise the
  // new block would open at the old one's place.
  attr_.first_row_or_multiplier = kNoFirstRow;
  attr_.columns_scrolled = 0;
  LoadBlock();
  follows_row_ = attr_.stock_chosen;
}

void TReport::FollowBlock(const BLOCK& block) {
  KeepPlaces();
  NotePlace();
  // Taken before the rows change. If the selected instrument has left the block, the selection
  // moves up one row, from index 5 to 4, and from 0 stays at 0.
  const int row_above = std::max(selected_index() - 1, 0);
  rows_.Follow(block);
  rows_.RemoveHidden(block);
  ShowRows(row_above);
  sorter_->SortRowsAroundSelection();
}

void TReport::ApplyLayout() {
  const BLOCK* block = current_block();
  if (block) ApplyColumnLayout(*block, painter_.style(), attr_, *grid_);
  scroller_->Update();
}

void TReport::FollowColumns() {
  ApplyLayout();
  grid_->update();
  // The rows cannot stay sorted by a column that is gone; LoadBlock then falls back to kRow.
  if (sort_column() != ColumnId::kRow && !HasColumn(sort_column())) ReloadBlock();
}

void TReport::FollowSelection() {
  if (rows_.empty()) return;
  const STKPTR old = std::exchange(attr_.stock, selected_stock());
  // A choice belongs to the instrument, so it lapses when another one comes to be selected.
  if (!old.SameInstrument(attr_.stock)) attr_.stock_chosen = follows_row_ = false;
}

void TReport::ZoomFont(int step) {
  const int zoomed = ZoomedFontStep(attr_.font_step, step);
  if (zoomed == attr_.font_step) return;
  attr_.font_step = zoomed;
  ApplyStyle();
  // Another row height changes how many rows are in sight, and with them the instruments needed.
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
}

void TReport::MarkQuote(STKPTR stock, QuoteChanges changes) {
  const auto [begin, end] = shown_rows();
  // Searched among the rows in sight only, as the others have nothing to repaint.
  const std::optional<int> index = rows_.Find(stock, begin, end);
  if (!index) return;
  rows_.Mark(*index, changes);
  repaint_pending_ = true;
}

void TReport::RepaintMarkedRows() {
  // Several changes in one batch share this pass, and a batch that touched no row in sight costs
  // nothing.
  if (!std::exchange(repaint_pending_, false)) return;
  const auto [begin, end] = shown_rows();
  for (int index = begin; index < end; ++index) {
    if (rows_.TakeRepaint(index)) RepaintRow(index);
  }
}

void TReport::FadeHighlights() {
  // The tick moves on first, so that Expire judges the highlights by the new one.
  rows_.AdvanceTick();
  const auto [begin, end] = shown_rows();
  for (int index = begin; index < end; ++index) {
    if (rows_.Expire(index)) RepaintRow(index);
  }
}

void TReport::RepaintRow(int index) { grid_->InvalidateRow(TableGrid::kFirstRow + index); }

}  // namespace vexa
