#include "trend/trend_chart.h"

#include <QMouseEvent>

#include "core/settings/cycle_order.h"
#include "marketdata/history/files/history_files.h"
#include "trend/paint/trend_painter.h"
#include "views/panes/going_back.h"
#include "views/panes/multi_view_main.h"
#include "views/panes/view_switching.h"
#include "views/records/stored_names.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

// The history agents count their requests' ids up from 1.
constexpr uint64_t kFirstViewRequestId = uint64_t{1} << 62;

struct TrendAsLeft {
  int days = 1;
  std::vector<StockText> overlays;
};

// After the minutes of one of their days, they come back with what the user turns to next. Today's
// stay.
void GiveWayToKLines(TRendForm& minutes) {
  const bool shows_their_day =
      minutes.attr().flags & kRecalledTrendFlag && !minutes.days().ShowsToday();
  if (!shows_their_day || !minutes.attr().stock_chosen) return;
  PostTask(minutes.handle(), [&minutes] { BringKLinesBack(minutes); });
}

}  // namespace

TRendForm::TRendForm(const ViewSetup& setup)
    : TDrawView(setup), days_(handle(), RequestId{kFirstViewRequestId + number()}) {
  attr_.flags &= ~kRecalledTrendFlag;
  if (const auto* left = std::any_cast<TrendAsLeft>(&attr_.chart_look))
    days_.Recall({.days = left->days});
  ticks_.SetZoom(view_setting::kTickZoom.Get());
  mailbox_.On<TrendDayWanted>([this](const TrendDayWanted& wanted) {
    RecallDay(DateTimeFields::FromPacked(wanted.trading_date));
    attr_.flags |= kRecalledTrendFlag;
  });
}

void TRendForm::Notify(const ViewNotice& notice) {
  TDrawView::Notify(notice);
  if (notice.code == NoticeCode::kShowStock && !notice.by_timer) {
    GiveWayToKLines(*this);
    if (!days_.ShowsToday()) Recall({.days = days_.usual_days()});
  } else if (notice.code == NoticeCode::kPastTrendArrived) {
    if (days_.past_days().OnArrived(notice.stock, notice.day)) RecalcAndPaint();
  } else if (notice.code == NoticeCode::kTimer && days_.IsOutdated()) {
    StartNewDay();
  }
}

void TRendForm::CollectStocks(std::set<STKMS>& stocks) const {
  TDrawView::CollectStocks(stocks);
  for (const STKPTR stock : days_.overlays().Stocks()) stocks.insert(STKMS::FromStkPtr(stock));
}

void TRendForm::UpdateFrameCommands() {
  page().host().PressPeriodButton(attr_.InTickMode() ? std::optional(ChartCycle::kTick)
                                                     : std::nullopt);
}

void TRendForm::OnChartSettingChanged(ChartSetting setting) {
  TDrawView::OnChartSettingChanged(setting);
  if (setting == ChartSetting::kTickZoom) SetTickZoom(view_setting::kTickZoom.Get());
}

void TRendForm::StoreViewData() {
  TDrawView::StoreViewData();
  attr_.window_count = pane().data.chart.trend_window_count = WindowCount();
  if (!days_.ShowsToday()) return;  // The look at a past day changes nothing of how he left it.
  TrendAsLeft look{days_.usual_days()};
  std::ranges::transform(days_.overlays().Stocks(), std::back_inserter(look.overlays), StockTextOf);
  attr_.chart_look = std::move(look);
}

int TRendForm::WindowCount() const { return pane().data.chart.trend_window_count == 1 ? 1 : 2; }

void TRendForm::OnMarketReset(uint8_t market_index) {
  TDrawView::OnMarketReset(market_index);
  if (market_index == loaded_stock().market) StartNewDay();
}

void TRendForm::StartNewDay() {
  days_.Load(loaded_stock());
  ticks_.Restart();
  input_.HideCursor();
  RecalcAndPaint();
}

void TRendForm::ResumeAfterReconnect() {
  days_.past_days().AskAgain();
  RecalcAndPaint();
  TDrawView::ResumeAfterReconnect();
}

void TRendForm::LoadChart(ChartLoad why) {
  if (why == ChartLoad::kNewStock) {
    ticks_.Restart();
    GiveWayToKLines(*this);
    days_.EndWithToday();
  }
  if (why == ChartLoad::kNewNames) days_.overlays().FindAgain();
  if (why == ChartLoad::kRefresh) days_.past_days().Forget();
  days_.Load(loaded_stock());
  if (why == ChartLoad::kInit) BringOverlaysBack();
  ticks_.Recount();
  if (attr_.InTickMode()) agents().HoldDayTicks();
  scene_.reset();
}

void TRendForm::BringOverlaysBack() {
  const auto* left = std::any_cast<TrendAsLeft>(&attr_.chart_look);
  const bool shows_them = !days_.recalled() && !attr_.InTickMode();
  if (!left || !shows_them) return;
  for (const StockText& overlay : left->overlays) {
    if (const auto stock = FindStockByText(overlay)) std::ignore = days_.AddOverlay(*stock);
  }
}

void TRendForm::DeleteChartFiles() { DeleteHisTrendFolder(loaded_stock()); }

void TRendForm::OnHistoryChanged(const HistoryChanged& change) {
  if (days_.past_days().OnHistoryChanged(change)) return RecalcAndPaint();
  if (!days_.ShowsToday()) return;
  if (change.live) {
    quotes_pending_ = true;
  } else if (change.code == history_code::kReloaded) {
    RecalcAndPaint();
  }
}

void TRendForm::OnHistoryBatchEnd() {
  if (std::exchange(quotes_pending_, false)) RecalcAndPaint();
}

void TRendForm::RecalcAndPaint() {
  scene_.reset();
  RedrawChart();
}

const TrendScene& TRendForm::scene() const {
  if (!scene_) {
    minute_xs_.clear();
    minute_times_.clear();
    scene_.emplace(TrendLook{.size = surface().size(),
                             .stock = loaded_stock(),
                             .prices = price_display(),
                             .properties = attr_.property_flags,
                             .ticks = attr_.InTickMode(),
                             .with_volume = WindowCount() > 1,
                             .printing = printing()},
                   [this](int width) { return MakePlot(width); });
  }
  return *scene_;
}

TrendPlot TRendForm::MakePlot(int width) const {
  if (!attr_.InTickMode()) {
    return days_.Plot(agents().trend()->KnownMinutes(), width, ChosenAverageRule());
  }
  const HeldAgent& agent = agents().day_ticks();
  const uint32_t load = agent->ticks() ? agent->ticks()->load_count() : 0;
  if (std::exchange(tick_load_, load) != load) ticks_.Recount();
  return ticks_.Plot(loaded_stock(), agent->GetBuffer<TickRecord>(), width,
                     !HasProperty(kNoTickAverageProperty));
}

// The base asks for this too, after changes of which the scene knows nothing.
void TRendForm::RenderChart(QImage& image) {
  scene_.reset();
  Canvas canvas(&image);
  PaintTrend(canvas, scene());
}

bool TRendForm::OnChartKey(VirtualKey key, Qt::KeyboardModifiers modifiers) {
  return input_.OnKey(key, modifiers);
}

void TRendForm::OnChartMouseMove(const QMouseEvent& event) { input_.OnMouseMove(event.pos()); }

void TRendForm::OnChartDoubleClick(const QMouseEvent& event) {
  if (event.button() == Qt::LeftButton) input_.OnDoubleClick(event.pos());
}

void TRendForm::OnClose() {
  days_.overlays().Clear();
  TDrawView::OnClose();
}

}  // namespace vexa
