/*
 * Puts the quote block, the order panel and one page at a time above a strip of tabs. Quotes and
 * history changes mark the block or the page as stale, and ShowChanges takes the marks and redraws
 * what they name; a history change that is not live is shown at once. A change of tab goes through
 * ShowTab, which sets what is visible, arranges the parts and then marks everything as stale.
 */
#include "chart/panel/info_panel.h"

#include <numeric>

#include <QCoreApplication>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "chart/panel/info_page.h"
#include "chart/panel/order_panel_box.h"
#include "chart/panel/panel_tabs.h"
#include "chart/panel/price_volume_page.h"
#include "chart/panel/quote_block.h"
#include "chart/panel/related_list.h"
#include "chart/panel/tick_list.h"
#include "core/settings/theme.h"
#include "ui/window/repaint.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

// With the header.
constexpr int kRowsKeptForList = 4;

}  // namespace

InfoPanel::InfoPanel(TDrawView& view, PriceDisplay& display)
    : QWidget(&view),
      view_(view),
      block_(new QuoteBlock(view, display, this)),
      order_box_(new OrderPanelBox(view, this)),
      ticks_(new TickList(view, this)),
      profile_(new PriceVolumePage(view, this)),
      info_(new InfoPage(view, this)),
      related_(new RelatedList(view, this)),
      tabs_(new PanelTabs(this)) {
  setObjectName("Panel1");
  setAttribute(Qt::WA_OpaquePaintEvent);
  connect(tabs_, &TVexaTabSet::OnLButtonDown, this, [this](int index) {
    view_.Activate();
    // A click on the current tab must not get to ShowTab, which would unfreeze the related list.
    if (tabs_->TabAt(index) != tab_) ShowTab(tabs_->TabAt(index));
  });
  // This touches each of the children, so it comes after they are all made. No tab is offered yet,
  // and Select passes on kNoItem until RefreshInfoGrids has built the strip.
  ShowTab(tab_);
}

int InfoPanel::WantedWidth() {
  const auto widths = TickList::ColumnWidths();
  // The sum starts at 1, for one pixel more than the columns take: widths of 60, 50 and 40 give
  // 151.
  return std::accumulate(widths.begin(), widths.end(), 1);
}

void InfoPanel::ApplyStyle() {
  ticks_->ApplyStyle();
  related_->ApplyStyle();
  ShowAll();
  UpdateWithChildren(*this);
}

void InfoPanel::ReloadOptions(uint32_t changed_properties) {
  if (changed_properties & kTicksUpwardProperty) ticks_->Follow();
  ShowAll();
}

void InfoPanel::RefreshInfoGrids() {
  ticks_->Load();
  profile_->Load();
  related_->Load();
  // The related list must be loaded by now, as its options decide whether their tab is offered.
  BuildInfoTabs();
  // The ticks are a sure fallback, as BuildInfoTabs offers them for every instrument.
  ShowTab(tabs_->Has(tab_) ? tab_ : PanelTab::kTicks);
}

void InfoPanel::CollectStocks(std::set<STKMS>& stocks) const {
  for (const STKPTR option : related_->options()) stocks.insert(STKMS::FromStkPtr(option));
  stocks.insert(STKMS::FromStkPtr(Underlying()));
}

void InfoPanel::OnQuoteChanged(STKPTR stock, QuoteChanges changes) {
  const bool own = stock.SameInstrument(view_.attr().stock);
  // The mark is added to, not replaced: a later quote of another instrument in the same batch must
  // not wipe it out.
  block_is_stale_ |= own;
  // Yesterday's figures, against which the ticks are read, may come after them.
  if (own && changes.testFlag(QuoteChange::kSettlement)) UpdateWithChildren(*this);
  // The underlying counts too, so an option's page is worked out again when only its underlying
  // has moved.
  if (tab_ == PanelTab::kInfo) page_is_stale_ |= own || stock.SameInstrument(Underlying());
  if (tab_ == PanelTab::kOptions) related_->InvalidateOption(stock);
}

void InfoPanel::OnHistoryChanged(const HistoryChanged& change) {
  const bool reloaded = change.code == history_code::kReloaded;
  if (!reloaded && change.code != history_code::kNewData) return;
  const bool of_ticks = change.agent == view_.agents().listed_ticks().id();
  block_is_stale_ |= change.agent == view_.agents().trend().id();
  page_is_stale_ |= of_ticks;
  if (!change.live) ShowChanges();
}

void InfoPanel::ShowChanges() {
  // Leaving before the marks are taken keeps them for later; showEvent also redraws everything.
  if (isHidden()) return;
  // The exchange stands first, so the mark is cleared even on the price tab, where the block is
  // hidden. ShowTab sets it again when the user leaves that tab.
  if (std::exchange(block_is_stale_, false) && tab_ != PanelTab::kPriceVolume) {
    const int height = block_->height();
    block_->PaintQuoteBlock();
    // Painting can change the block's height, and the order panel and the page below it then have
    // to move.
    if (block_->height() != height) Arrange();
  }
  if (!std::exchange(page_is_stale_, false)) return;
  if (tab_ == PanelTab::kTicks) ticks_->RebuildTickGrid();
  if (tab_ == PanelTab::kPriceVolume) profile_->update();
  if (tab_ == PanelTab::kInfo) info_->Refresh();
}

void InfoPanel::ShowAll() {
  block_is_stale_ = page_is_stale_ = true;
  ShowChanges();
  ticks_->update();
  related_->update();
}

void InfoPanel::SelectTab(PanelTab tab) {
  if (tab != tab_ && tabs_->Has(tab)) ShowTab(tab);
}

void InfoPanel::OnChartRendered() {
  if (tab_ == PanelTab::kPriceVolume) profile_->FollowChart();
}

void InfoPanel::EditBigVolume() {
  if (!isHidden()) ticks_->EditBigVolume();
}

bool InfoPanel::MoveTickSelection(VirtualKey key) {
  // False tells the caller that the key was not used: no list is frozen, or it is neither Up nor
  // Down.
  PanelList* list = FrozenList();
  if (!list || (key != VirtualKey::kUp && key != VirtualKey::kDown)) return false;
  list->SetRow(list->Row() + (key == VirtualKey::kUp ? -1 : +1));
  return true;
}

bool InfoPanel::TakeWheel(QEvent& wheel) {
  return FrozenList() && QCoreApplication::sendEvent(FrozenList(), &wheel);
}

void InfoPanel::paintEvent(QPaintEvent*) {
  Canvas(this).Fill(rect(), ThemeColors[ThemeColor::kBackground]);
}

void InfoPanel::BuildInfoTabs() {
  std::vector<PanelTab> tabs = {PanelTab::kTicks};
  if (view_.type() == ViewType::kTrend) tabs.push_back(PanelTab::kPriceVolume);
  if (HasInfoPage(view_.attr().stock)) tabs.push_back(PanelTab::kInfo);
  if (!related_->options().empty()) tabs.push_back(PanelTab::kOptions);
  tabs_->Offer(std::move(tabs));
}

void InfoPanel::ShowTab(PanelTab tab) {
  tab_ = tab;
  tabs_->Select(tab);
  if (tab == PanelTab::kPriceVolume) view_.agents().HoldDayTicks();
  ticks_->Follow();
  // A frozen related list does not outlast ShowTab, even when RefreshInfoGrids shows the same tab
  // again.
  related_->SetFrozen(false);
  block_->setVisible(tab != PanelTab::kPriceVolume);
  ticks_->setVisible(tab == PanelTab::kTicks);
  profile_->setVisible(tab == PanelTab::kPriceVolume);
  info_->setVisible(tab == PanelTab::kInfo);
  related_->setVisible(tab == PanelTab::kOptions);
  Arrange();
  ShowAll();
}

void InfoPanel::Arrange() {
  const int bottom = height() - tabs_->height();
  // Orders come before the deeper levels of the quotes, and before the list.
  const int kept =
      std::max(kRowsKeptForList * ticks_->DefaultRowHeight(), order_box_->WantedHeight());
  block_->FitInto({width(), std::max(bottom, 0)}, bottom - kept);
  // A block that reaches past the bottom leaves an empty rectangle here, not one of negative
  // height.
  const Rect below_block(0, block_->height(), width(), std::max(block_->height(), bottom));
  const QRect page = order_box_->PlaceIn(below_block, tab_ != PanelTab::kPriceVolume);
  // These share one place, as ShowTab makes at most one of them visible.
  for (QWidget* widget : std::initializer_list<QWidget*>{ticks_, info_, related_}) {
    widget->setGeometry(page);
  }
  // The price page starts at the very top, because its tab hides the block and does not allow the
  // order panel.
  profile_->setGeometry(0, 0, width(), bottom);
  tabs_->setGeometry(0, bottom, width(), tabs_->height());
}

PanelList* InfoPanel::FrozenList() const {
  PanelList* list = ticks_;
  if (tab_ == PanelTab::kOptions) list = related_;
  return list->frozen() && !isHidden() ? list : nullptr;
}

STKPTR InfoPanel::Underlying() const {
  return STKPTR::FromNameRecord(
      CalcCenter::Get<OptionsCalculator>().GetUnderlyingRecord(view_.attr().stock));
}

}  // namespace vexa
