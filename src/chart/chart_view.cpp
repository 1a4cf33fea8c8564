#include "chart/chart_view.h"

#include "chart/chart_lines.h"
#include "chart/chart_surface.h"
#include "chart/panel/info_panel.h"
#include "chart/panel/order_panel_box.h"
#include "chart/stock_pager.h"
#include "chart/trade/trade_lines.h"
#include "core/compare.h"
#include "core/keys/commands.h"
#include "core/settings/theme.h"
#include "marketdata/market/detail_items.h"
#include "marketdata/market/lookups.h"
#include "net/link/clients.h"
#include "platform/os/clock.h"
#include "views/panes/command_box.h"
#include "views/view_host.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

// The panel gives way to a chart that would be no wider than this.
constexpr int kNarrowestChart = 100;
constexpr int kGapBetweenBoxes = 3;
constexpr uint32_t kRefreshPauseMs = 2000;

std::vector<CommandCell> ChartBoxCells(ViewType type) {
  using enum CommandCell;
  if (type == ViewType::kKLine) return {kPeriod, kGap, kStepLeft, kStepRight, kInfoPanel};
  return {kStepLeft, kStepRight, kInfoPanel};
}

// A held key must not flood the server.
bool WasJustRefreshed(STKPTR stock) {
  static STKPTR last_stock;
  static uint32_t last_time = 0;
  if (stock == last_stock && !TicksElapsed(last_time, TickCount(), kRefreshPauseMs)) return true;
  last_stock = stock;
  last_time = TickCount();
  return false;
}

}  // namespace

TDrawView::TDrawView(const ViewSetup& setup)
    : TChildView(setup),
      agents_(handle()),
      surface_(new ChartSurface(*this)),
      panel_(new InfoPanel(*this, price_display_)),
      chart_box_(new TMVCmdBox(*this, ChartBoxCells(type()))),
      lines_(new ChartLines(*this)),
      trade_lines_(new TradeLines(*this, *lines_)) {
  setAcceptDrops(true);
  SetStock(attr_.stock);
  mailbox_.On(Msg::kToggleInfoPanel, [this] { ToggleInfoPanel(); });
  mailbox_.On(Msg::kEmbeddedPanelWanted, [this] { panel_->Arrange(); });
  mailbox_.On<ChartOrderFilled>(
      [this](const ChartOrderFilled& fill) { trade_lines_->OnOrderFilled(fill.order_number); });
  mailbox_.On<HistoryChanged>([this](const HistoryChanged& change) {
    panel_->OnHistoryChanged(change);
    OnHistoryChanged(change);
  });
  mailbox_.On(Msg::kHistoryBatchEnd, [this] {
    panel_->ShowChanges();
    OnHistoryBatchEnd();
  });
}

void TDrawView::Notify(const ViewNotice& notice) {
  if (notice.code == NoticeCode::kShowStock) {
    ShowStock(notice);
  } else if (notice.code == NoticeCode::kTimer && notice.pulse == TimerPulse::kTurnPage) {
    TurnPage();
  } else if (notice.code == NoticeCode::kQuoteChanged) {
    panel_->OnQuoteChanged(notice.stock, notice.changes);
  } else if (notice.code == NoticeCode::kBatchEnd) {
    trade_lines_->ShowChanges();
    panel_->ShowChanges();
  }
}

void TDrawView::InitView() {
  Arrange();
  if (!surface_->live()) OnChartResized();
  BindDataAgents(ChartLoad::kInit);
}

void TDrawView::ApplyStyle() {
  TChildView::ApplyStyle();
  chart_box_->UpdateColors();
  panel_->ApplyStyle();
  trade_lines_->Reload();
  Arrange();
  RedrawChart();
}

void TDrawView::CollectStocks(std::set<STKMS>& stocks) const {
  stocks.insert(STKMS::FromStkPtr(attr_.stock));
  panel_->CollectStocks(stocks);
}

void TDrawView::ReloadViewOptions() {
  const uint32_t before = attr_.property_flags;
  TChildView::ReloadViewOptions();
  const uint32_t changed = before ^ attr_.property_flags;
  attr_.detail_items = LoadStockDetailItems(attr_.stock);
  panel_->ReloadOptions(changed);
  Arrange();
  if (surface_->live()) OnOptionsChanged();
  RedrawChart();
}

void TDrawView::OnChartSettingChanged(ChartSetting setting) {
  if (setting != ChartSetting::kPanelZoom) return;
  CreateViewFonts();
  panel_->ApplyStyle();
}

void TDrawView::RunCommand(Command command) {
  if (!surface_->live()) return;
  if (command == Command::kInfoPanel) return ToggleInfoPanel();
  if (command == Command::kRefreshData) return RefreshData();
  HandleViewCommand(command);
}

void TDrawView::OnMarketReset(uint8_t market_index) {
  // Yesterday's intraday lines are gone.
  if (type() == ViewType::kTrend && market_index == loaded_stock().market)
    drawn_lines().LoadLines();
  panel_->ShowAll();
  RedrawChart();
}

void TDrawView::AfterBlocksRebuilt(uint8_t market_index) {
  TChildView::AfterBlocksRebuilt(market_index);
  if (attr_.stock.IsValid()) SetStock(attr_.stock);
  if (surface_->live()) BindDataAgents(ChartLoad::kNewNames);
}

void TDrawView::ResumeAfterReconnect() {
  panel_->ShowAll();
  RedrawChart();
}

QWidget& TDrawView::surface() const { return *surface_; }

DrawnLines& TDrawView::drawn_lines() const { return lines_->lines(); }

void TDrawView::SetChartCursor(const QCursor& cursor) { lines_->SetChartCursor(cursor); }

void TDrawView::AttachTrading(ChartTrading& trading) {
  trade_lines_->Attach(trading);
  panel_->order_panel_box().Attach(trading);
}

// After a login the panel has yet to be given its contract.
void TDrawView::ReloadOrderLines() {
  trade_lines_->Reload();
  panel_->order_panel_box().FollowChart();
}

void TDrawView::RedrawChart() { surface_->Invalidate(); }

void TDrawView::PresentChart() { surface_->update(); }

int TDrawView::render_count() const { return surface_->render_count(); }

void TDrawView::ToggleInfoPanel() {
  pane().data.chart.info_visible = !panel_wanted();
  Arrange();
}

void TDrawView::ShowPanelTab(PanelTab tab) {
  if (!panel_wanted()) ToggleInfoPanel();
  panel_->SelectTab(tab);
}

void TDrawView::RefreshData() {
  const STKPTR stock = loaded_stock();
  if (WasJustRefreshed(stock) || !NormalClient || !stock.IsValid()) return;
  DeleteDayFiles(stock);
  DeleteChartFiles();
  CDataAgent::ReloadInstrument(stock);
  LoadChart(ChartLoad::kRefresh);
  RedrawChart();
  Post(FrameHandle(), ResendSubscriptions{});
}

void TDrawView::OnClose() {
  HideToolTip();
  surface_->set_live(false);
  agents_.Bind(STKPTR());
  trade_lines_->Reload();
  panel_->order_panel_box().Close();
}

void TDrawView::resizeEvent(QResizeEvent*) { Arrange(); }

void TDrawView::Arrange() {
  const int full_width = InfoPanel::WantedWidth();
  const int panel_width = panel_wanted() && full_width + kNarrowestChart < width() ? full_width : 0;
  const bool at_left = HasProperty(kPanelAtLeftProperty);
  const Rect chart({at_left ? panel_width : 0, 0}, QSize(width() - panel_width, height()));
  panel_->setGeometry(at_left ? 0 : chart.right, 0, full_width, height());
  panel_->setVisible(panel_width > 0);

  const int corner = width() - command_box().width() - kGapBetweenBoxes;
  chart_box_->MoveTo(std::min(chart.right - 1, corner) - chart_box_->width(), 1);
  command_box().raise();

  const bool resized = surface_->size() != chart.Size();
  surface_->setGeometry(chart);
  if (resized && surface_->live()) OnChartResized();
  if (resized) RedrawChart();
}

void TDrawView::ShowStock(const ViewNotice& notice) {
  if (notice.by_timer && TradesBeside()) return;
  const bool is_new = !notice.stock.SameInstrument(attr_.stock);
  const StockList list = notice.source ? notice.source->stock_list : StockList();
  RememberBeforeLook(notice);
  // A linked chart may have heard of the instrument from another, before its list arrives.
  if (is_new || notice.source) {
    attr_.stock_list = list;
    attr_.current_block = notice.block;
  }
  if (is_new || !notice.by_timer) attr_.stock_chosen = !notice.by_timer;
  if (!is_new) return;
  SetStock(notice.stock);
  paging_ = true;
  FinishPaging();
}

void TDrawView::SetStock(STKPTR stock) {
  attr_.stock = stock;
  attr_.detail_items = LoadStockDetailItems(stock);
  price_display_.Load(stock);
  panel_->ShowAll();
}

// Nothing is loaded yet, so a held key steps quickly.
void TDrawView::StepStock(int step) {
  const std::optional<STKPTR> next = StepThroughStocks(attr_, step);
  if (!next) return;
  SetStock(*next);
  attr_.stock_chosen = true;
  panel_->order_panel_box().FollowChart();
  paging_ = true;
}

// Then no timer turns to another instrument, neither here nor in a chart that leads this one.
bool TDrawView::TradesBeside() const { return panel_->order_panel_box().isVisible(); }

void TDrawView::TurnPage() {
  if (TradesBeside() || TakeKey(VirtualKey::kPageDown)) return;
  StepStock(+1);
  attr_.stock_chosen = false;
  FinishPaging();
}

void TDrawView::FinishPaging() {
  if (!std::exchange(paging_, false) || !surface_->live()) return;
  BindDataAgents(ChartLoad::kNewStock);
  Send(FrameHandle(), LinkedViewChanged{*this});
  Post(FrameHandle(), Msg::kRefreshSubscriptions);
}

void TDrawView::BindDataAgents(ChartLoad why) {
  HideToolTip();
  agents_.Bind(attr_.stock);
  panel_->RefreshInfoGrids();
  surface_->set_live(true);
  LoadChart(why);
  drawn_lines().LoadLines();
  // The trading session still knows its contracts by their old places, and says when it no longer
  // does. Until then this instrument would pass for another.
  if (why != ChartLoad::kNewNames) ReloadOrderLines();
  RedrawChart();
}

void DrawCrossCursor(Canvas& canvas, const Rect& area, QPoint at) {
  if (!area.Adjusted(0, 0, 1, 1).Contains(at)) return;
  const Pen pen = Pen::Xor(ThemeColors[ThemeColor::kCrossHairMask]);
  canvas.Line(area.left, at.y(), area.right, at.y(), pen);
  canvas.Line(at.x(), area.top, at.x(), area.bottom, pen);
}

}  // namespace vexa
