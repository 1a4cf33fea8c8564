#include "shell/commands/view_navigator.h"

#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "platform/gui/keys.h"
#include "quote/table/quote_table.h"
#include "shell/frame/frame_page.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/view_switching.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

using Among = TMultiViewMain::Among;

VIEW_ATTR_15 AttrOfBlock(ViewType type, BlockId block) {
  VIEW_ATTR_15 attr = DefaultViewAttr(type);
  attr.blocks = {block};
  attr.current_block = block;
  return attr;
}

}  // namespace

TMultiViewChild* ViewNavigator::active_view() const { return page_.active_view(); }

TReport* ViewNavigator::ActiveQuoteTable() const { return qobject_cast<TReport*>(active_view()); }

bool ViewNavigator::HasPage() const { return static_cast<bool>(page_); }

void ViewNavigator::PostToPage(Msg command) {
  if (TMultiViewChild* view = active_view()) view->PostToPage(command);
}

void ViewNavigator::TogglePaneZoom() {
  const TMultiViewChild* view = active_view();
  PostToPage(view && view->zoomed() ? Msg::kRestorePane : Msg::kZoomPane);
}

void ViewNavigator::GoBack() {
  TMultiViewChild* view = active_view();
  if (!view) return;
  if (view->type() == ViewType::kBackground) return view->PostToPage(Msg::kGoBack);
  // A field of a chart's order panel would keep the key.
  const bool has_parts = view->focusWidget() && !IsChart(view->type());
  PostKey(has_parts ? *view->focusWidget() : *view, VirtualKey::kEscape);
}

void ViewNavigator::Zoom(int step) {
  TMultiViewChild* view = active_view();
  if (!view) return;
  if (view->type() == ViewType::kTrend) {
    return PostKey(*view, step > 0 ? VirtualKey::kUp : VirtualKey::kDown);
  }
  view->Notify({.code = NoticeCode::kFontZoom, .zoom_step = step});
}

TReport* ViewNavigator::OpenBlockInQuoteView(BlockId block) {
  if (!active_view()) return nullptr;
  TMultiViewChild* found = page_->FindViewOfType(ViewType::kReport, Among::kAll);
  if (found) {
    TurnTo(*found);
  } else {
    page_->ReplaceView(*active_view(), DefaultViewAttr(ViewType::kReport));
  }
  TReport* table = ActiveQuoteTable();
  if (!table || block == BlockId::kNone) return table;
  if (found && block == table->attr().current_block) table->ReloadBlock();
  const bool shown = found ? table->ShowBlock(block) : table->AddBlockTab(block, true);
  return shown ? table : nullptr;
}

void ViewNavigator::ShowBlock(BlockId block) {
  if (active_view() && !page_->FindViewOfType(ViewType::kReport, Among::kAll)) {
    VIEW_ATTR_15 attr = AttrOfBlock(ViewType::kReport, block);
    attr.stock = {};  // Or the table would open on a block that holds the default one.
    active_view()->pane().data.StoreReport(attr);
    page_->ReplaceView(*active_view(), attr);
  } else {
    OpenBlockInQuoteView(block);
  }
}

void ViewNavigator::ShowOwnBlock() {
  if (!active_view()) return;
  const bool is_new = UserBlocks().empty();
  const BlockId block = FindOrCreateUserBlock();
  if (is_new) SaveUserBlocksOrTell();
  OpenBlockInQuoteView(block);
}

void ViewNavigator::ShowRanking(BlockId block) {
  if (!active_view() || block == BlockId::kNone) return;
  ShowInLinkedView(*page_, AttrOfBlock(ViewType::kRanking, block));
}

void ViewNavigator::ShowChart(ViewType type) {
  if (!HasInstrument()) return;
  TMultiViewChild& view = *active_view();
  if (view.type() == type) return EnsureTickMode(view, false);
  if (!FollowsStockList(view.type()) && !IsQuoteList(view.type())) return;
  FollowTickPreference(ShowInLinkedView(*page_, ForActiveInstrument(type)));
}

void ViewNavigator::SwitchChart() {
  if (!HasInstrument()) return;
  const TMultiViewChild& view = *active_view();
  if (!FollowsStockList(view.type()) && view.type() != ViewType::kReport) return;
  const ViewType type = view.type() == ViewType::kTrend ? ViewType::kKLine : ViewType::kTrend;
  ShowInLinkedView(*page_, NextAttr(view, type));
}

void ViewNavigator::SetActivePeriod(ChartCycle period) {
  if (period == ChartCycle::kTick) return PostToPage(Msg::kShowTickChart);
  TMultiViewChild* view = active_view();
  if (view && view->type() == ViewType::kKLine) return view->SwitchPeriod(period);
  if (!HasInstrument()) return;

  const bool asks_for_length = period == ChartCycle::kAnyMinutes || period == ChartCycle::kAnyDays;
  VIEW_ATTR_15 attr = ForActiveInstrument(ViewType::kKLine);
  if (!asks_for_length) attr.period = static_cast<uint8_t>(period);
  ShowInLinkedView(*page_, attr).SwitchPeriod(period);
}

void ViewNavigator::ShowBackground() {
  if (!HasInstrument()) return;
  const ViewType type = active_view()->type();
  if (!IsChart(type) && !IsQuoteList(type) && type != ViewType::kRanking) return;
  ShowInLinkedView(*page_, ForActiveInstrument(ViewType::kBackground));
}

void ViewNavigator::ShowTrendOf(STKPTR stock) {
  if (!active_view()) return;
  VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kTrend);
  attr.stock = stock;
  attr.current_block = Blocks().FindBlockOfStock(stock);
  ShowInViewOfItsType(*page_, attr);
}

bool ViewNavigator::HasInstrument() const {
  const TMultiViewChild* view = active_view();
  return view && GetNameRecord(view->CurrentStock());
}

VIEW_ATTR_15 ViewNavigator::ForActiveInstrument(ViewType type) const {
  const VIEW_ATTR_15* other = active_view()->attr().other_chart.get();
  VIEW_ATTR_15 attr = other && other->type == type ? *other : DefaultViewAttr(type);
  active_view()->PassOnTo(attr);
  return attr;
}

TMultiViewChild* ViewNavigator::TurnToAnyView(const VIEW_ATTR_15& attr) {
  if (!active_view()) return nullptr;
  TMultiViewChild* view = page_->FindViewOfType(attr.type, Among::kAll);
  if (!view) return &page_->ReplaceView(*active_view(), attr);
  TurnTo(*view);
  return view;
}

}  // namespace vexa
