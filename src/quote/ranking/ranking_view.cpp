/*
 * Shows the rankings of a block and lets the user move through them by keyboard and mouse. The
 * selection is a pane and a row, and FollowSelection derives the view's instrument, attr_.stock,
 * from it; whatever changes the selection or the rows under it has to end there. A timer pulse, a
 * new block, a rebuild or a large enough resize starts a refresh in the model. For each pane the
 * model then signals KeepPlaces before the rows change and OnPaneFilled after, so that a click can
 * still be matched to what stood there before.
 */
#include "quote/ranking/ranking_view.h"

#include <QKeyEvent>
#include <QMouseEvent>

#include "core/settings/theme.h"
#include "marketdata/block/block_group.h"
#include "platform/gui/keys.h"
#include "ui/window/menu_item.h"
#include "ui/window/press_note.h"
#include "views/panes/view_switching.h"
#include "views/view_host.h"
#include "views/view_menu_items.h"

namespace vexa {
namespace {

const BLOCK* FindRankableBlock(BlockId id) {
  const BLOCK* block = Blocks().FindBlockById(id);
  return block && !block->items.empty() ? block : nullptr;
}

}  // namespace

TInteSort::TInteSort(const ViewSetup& setup) : TChildView(setup) {
  // Qt no longer clears the background, so paintEvent has to fill the whole exposed area itself.
  setAttribute(Qt::WA_OpaquePaintEvent);
  // The stock is moved out of attr_, because OnPaneFilled takes an invalid attr_.stock as the sign
  // that nothing has been selected yet.
  left_at_ = std::exchange(attr_.stock, {});
  // In this view the attribute holds the selected pane, as MoveTo writes it; the clamp keeps a
  // stored value within the nine.
  selection_.pane = std::clamp(attr_.first_row_or_multiplier, 0, kRankingPaneCount - 1);
  AttachMenu();
  const BLOCK* block = FindRankableBlock(block_id());
  // Without a block there is no model, which is why later uses test model_ first. The menu is
  // already attached by then.
  if (!block) return;
  SetBlock(block->id);
  name_sample_ = block->identity.view() == kHotFuturesIdentity ? u"黄豆一号1501" : u"上证指数";
  model_.emplace(*block, mailbox_);
  connect(&*model_, &RankingModel::PaneFills, this, &TInteSort::KeepPlaces);
  connect(&*model_, &RankingModel::PaneFilled, this, &TInteSort::OnPaneFilled);
  // Posted once for the whole refresh rather than after each pane.
  connect(&*model_, &RankingModel::Refreshed,
          [] { Post(FrameHandle(), Msg::kRefreshSubscriptions); });
}

void TInteSort::Notify(const ViewNotice& notice) {
  if (notice.code == NoticeCode::kTimer && notice.pulse == TimerPulse::kSort) RequestRankings();
  if (notice.code == NoticeCode::kShowStock) SwitchBlock(notice.block);
}

void TInteSort::InitView() {
  // The layout comes first, since the request passes on the number of rows that fit.
  LayOutPanes();
  RequestRankings();
}

// Includes ranked rows below the visible ones. A stock that leads in several panes enters the set
// once.
void TInteSort::CollectStocks(std::set<STKMS>& stocks) const {
  for (int pane = 0; model_ && pane < kRankingPaneCount; ++pane) {
    for (const ISCI& row : model_->rows(pane)) stocks.insert(STKMS::FromStkPtr(row.stock));
  }
}

void TInteSort::BeforeBlocksRebuilt() {
  TChildView::BeforeBlocksRebuilt();
  // The identity is noted because AfterBlocksRebuilt finds the block's id anew from it.
  if (const BLOCK* block = Blocks().FindBlockById(block_id())) block_identity_ = block->identity;
}

void TInteSort::AfterBlocksRebuilt(uint8_t market_index) {
  TChildView::AfterBlocksRebuilt(market_index);
  SetBlock(Blocks().FindBlockIdByIdentity(block_identity_));
  // Rows go before FollowSelection, which then finds no instrument and empties attr_.stock. The
  // next fill of the selected pane therefore chooses afresh, as in a view just opened.
  if (model_) model_->DropRows();
  places_.Forget();
  FollowSelection();
  RequestRankings();
  update();
}

void TInteSort::paintEvent(QPaintEvent* event) {
  Canvas canvas(this);
  // Also covers the strips beside the panes, and the entire view when there is no model.
  canvas.Fill(event->rect(), ThemeColors[ThemeColor::kBackground]);
  for (int pane = 0; model_ && pane < kRankingPaneCount; ++pane) {
    const Rect place = look_.PaneRect(pane);
    if (!place.Intersects(event->rect())) continue;
    const bool is_chosen = IsStockChosen();
    // Without a chosen stock, the row is marked only while the view has the keyboard.
    const bool shows_row = pane == selection_.pane && (is_chosen || hasFocus());
    const auto selected_row = shows_row ? std::optional(selection_.row) : std::nullopt;
    InteSortChild{look_,        place,    model_->criterion(pane), model_->rows(pane),
                  selected_row, is_chosen}
        .Paint(canvas);
  }
}

void TInteSort::resizeEvent(QResizeEvent*) {
  if (!initialised()) return;
  const int rows_before = look_.rows_per_pane;
  LayOutPanes();
  // The model ranks at least 20 rows, so growing from 14 to 18 needs no request, while going from
  // 18 to 24 does.
  if (look_.rows_per_pane > kLeastRankedRows && look_.rows_per_pane != rows_before) {
    RequestRankings();
  }
}

void TInteSort::keyPressEvent(QKeyEvent* event) {
  switch (ToVirtualKey(*event)) {
    case VirtualKey::kEscape:
      return PostToPage(Msg::kGoBack);
    case VirtualKey::kReturn:
      return OpenChart();
    case VirtualKey::kLeft:
      return Select(StepAcross(-1));
    case VirtualKey::kRight:
      return Select(StepAcross(+1));
    case VirtualKey::kUp:
      return Select(StepDown(-1));
    case VirtualKey::kDown:
      return Select(StepDown(+1));
    default:
      return TChildView::keyPressEvent(event);
  }
}

void TInteSort::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return;
  Activate();
  const int pane = look_.PaneAt(event->pos());
  const int y = event->pos().y() - look_.PaneRect(pane).top;
  Selection place{pane, look_.RowAt(y)};
  has_missed_ = false;
  // A title click moves the selection to the pane's first row but leaves the order panels alone.
  if (look_.IsInTitle(y)) return MoveTo(place);
  const STKPTR now = StockAt(place);
  // If the rows moved just before the press, the stock aimed at may differ from the one now there.
  // When it went from row 3 to row 5, row 5 is selected; when it left the visible rows, the press
  // is refused.
  const STKPTR aimed = places_.Aimed(event->pos(), now);
  const std::optional<int> row = FindRow(pane, aimed);
  has_missed_ = !row && !aimed.SameInstrument(now);
  if (has_missed_) return TellHeldBack(*this, "列表已变动，操作未执行");
  if (row) place.row = *row;
  Select(place);
}

void TInteSort::mouseDoubleClickEvent(QMouseEvent* event) {
  // Qt delivers the second press of a double click as this event, so has_missed_ still tells how
  // the first press ended.
  if (event->button() == Qt::LeftButton && !has_missed_) OpenChart();
}

void TInteSort::SetBlock(BlockId block) {
  attr_.blocks = {block};
  attr_.current_block = block;
}

void TInteSort::SwitchBlock(BlockId block) {
  // A missing or empty block is refused, and the current rankings stay.
  if (!model_ || block == block_id() || !FindRankableBlock(block)) return;
  SetBlock(block);
  RequestRankings();
}

void TInteSort::RequestRankings() {
  if (model_) model_->RequestRankings(block_id(), look_.rows_per_pane);
}

void TInteSort::AttachMenu() {
  auto* menu = new TPopupMenu(this);
  menu->SetName("PopupMenu1");
  menu->AttachTo(*this);
  connect(menu, &TPopupMenu::OnPopup, this, [this, menu] {
    // The menu is refilled at each popup; without clearing it, the items would pile up.
    menu->Clear();
    AddLinkItem(*menu, *this).SetName("NISS1");
  });
}

void TInteSort::LayOutPanes() {
  look_ = SortChildShared::ForView(size(), name_sample_);
  // With no room for rows, the inner result is -1 and the row becomes 0, which StockAt then finds
  // empty.
  selection_.row = std::max(std::min(selection_.row, look_.rows_per_pane - 1), 0);
  FollowSelection();
  update();
}

TInteSort::Selection TInteSort::StepAcross(int step) const {
  const int column = selection_.pane % kRankingPanesAcross;
  // Adding 3 keeps the remainder from going negative: from pane 3 a step of -1 gives column 2, so
  // pane 5, in the same row of panes.
  const int next_column = (column + step + kRankingPanesAcross) % kRankingPanesAcross;
  return {selection_.pane - column + next_column, selection_.row};
}

TInteSort::Selection TInteSort::StepDown(int step) const {
  const int row = selection_.row + step;
  if (row >= 0 && row < look_.rows_per_pane) return {selection_.pane, row};
  // Down from the last row of pane 7 gives (7 + 3 + 9) % 9 = 1, the top of the next column; up
  // from the first row of pane 1 leads back to the last row of pane 7.
  return {(selection_.pane + step * kRankingPanesAcross + kRankingPaneCount) % kRankingPaneCount,
          step > 0 ? 0 : std::max(look_.rows_per_pane - 1, 0)};
}

void TInteSort::Select(Selection selection) {
  MoveTo(selection);
  // A deliberate selection ends the matching against earlier places.
  places_.Forget();
  if (attr_.stock.IsValid()) SyncOrderPanel();
}

void TInteSort::MoveTo(Selection selection) {
  // exchange hands back the old selection, so the pane that loses the frame is repainted as well
  // as the one that gains it.
  update(look_.PaneRect(std::exchange(selection_, selection).pane));
  update(look_.PaneRect(selection.pane));
  attr_.first_row_or_multiplier = selection.pane;
  FollowSelection();
}

// In a view that is too small for any row, nothing is selected.
void TInteSort::FollowSelection() {
  const STKPTR old = std::exchange(attr_.stock, StockAt(selection_));
  // The chosen mark belongs to the instrument, not to the row, so it lapses when another one takes
  // the row.
  if (!old.SameInstrument(attr_.stock)) attr_.stock_chosen = false;
}

void TInteSort::OnPaneFilled(int pane) {
  update(look_.PaneRect(pane));
  if (pane != selection_.pane) return;
  // The view has only just opened.
  if (!attr_.stock.IsValid()) {
    // left_at_ is used up here, found or not; if it is not among the visible rows, the row stays
    // as it was.
    selection_.row = FindRow(pane, std::exchange(left_at_, {})).value_or(selection_.row);
    ChooseTradedStock([=, this](STKPTR stock) { return FindRow(pane, stock).has_value(); });
  }
  // A chosen stock that moved from row 2 to row 5 takes the selection along. If it dropped out,
  // the row stays and FollowSelection adopts its new occupant.
  if (attr_.stock_chosen) selection_.row = FindRow(pane, attr_.stock).value_or(selection_.row);
  FollowSelection();
}

// Whoever sees the first rows has aimed at none.
void TInteSort::KeepPlaces(int pane) {
  if (model_->rows(pane).empty()) return;
  std::vector<PlacesBefore::Place> places;
  // Places are recorded for all nine panes, though just one is about to change, so Keep receives a
  // full picture of the view.
  for (int each = 0; each < kRankingPaneCount; ++each) {
    for (int row = 0; row < look_.rows_per_pane; ++row) {
      places.push_back({look_.RowRect(each, row), StockAt({each, row})});
    }
  }
  places_.Keep(std::move(places));
}

STKPTR TInteSort::StockAt(Selection place) const {
  if (!model_) return {};
  const std::vector<ISCI>& rows = model_->rows(place.pane);
  // Ranked rows that do not fit count as absent, so a hidden stock cannot be selected.
  const bool holds_one = place.row < std::min<int>(std::ssize(rows), look_.rows_per_pane);
  return holds_one ? rows[place.row].stock : STKPTR();
}

std::optional<int> TInteSort::FindRow(int pane, STKPTR stock) const {
  // An invalid stock ends the search at once, so it cannot be matched with an empty row.
  for (int row = 0; stock.IsValid() && row < look_.rows_per_pane; ++row) {
    if (StockAt({pane, row}).SameInstrument(stock)) return row;
  }
  return std::nullopt;
}

void TInteSort::OpenChart() {
  if (!attr_.stock.IsValid()) return;
  Post(FrameHandle(), OpenViewRequest{PreferredChartOf(attr_.stock, block_id())});
}

}  // namespace vexa
