// The intraday chart: a trading day's minutes or its trades, earlier days, and other instruments
// over today.
#pragma once

#include <optional>
#include <vector>

#include "chart/chart_view.h"
#include "trend/model/multi_trend.h"
#include "trend/model/tick_trend.h"
#include "trend/paint/trend_scene.h"
#include "trend/trend_input.h"

namespace vexa {

// A point of the last shown day. Its hours count on past 24 from that day's start.
struct TrendMinute {
  bool operator==(const TrendMinute&) const = default;

  int x = 0;
  int hour = 0;
  int minute = 0;
};

class TRendForm : public TDrawView {
  Q_OBJECT

 public:
  // For HistoryRecall, after 0 for today and 1 to 9 for the last 2 to 10 days.
  static constexpr int kRecallChosenDate = RecallRange::kMaxDays;

  explicit TRendForm(const ViewSetup& setup);

  void Notify(const ViewNotice& notice) override;
  void CollectStocks(std::set<STKMS>& stocks) const override;
  void UpdateFrameCommands() override;
  void OnChartSettingChanged(ChartSetting setting) override;
  void StoreViewData() override;
  void SetTickMode(bool on) override;
  void OnMarketReset(uint8_t market_index) override;
  void ResumeAfterReconnect() override;
  void HandleViewCommand(Command command) override;
  void HideDataWindow() override { input_.HideCursor(); }
  Rect GetChartRect() const override { return scene().layout().price; }
  std::optional<PricePane> GetPricePane() const override;
  bool TakesLines() const override { return !attr_.InTickMode() && HasTrendData(); }
  bool BuildLineContext(CLineContext& context, int pane) const override;

  // These three leave tick mode.
  void HistoryRecall(int tag);
  void RecallDay(const DateTimeFields& trading_date) { Recall({.last = trading_date}); }
  void Recall(const RecallRange& range);
  // Asks for an instrument, and turns to today's minutes to lay it over them.
  void AskForOverlay();
  void EndOverlays();
  void SetTickZoom(int level);
  // Back for a negative count.
  void ScrollTicks(int trades);
  // After anything that the scene is made of has changed.
  void RecalcAndPaint();

  const CMultiTrend& days() const { return days_; }
  const TickTrend& ticks() const { return ticks_; }
  const TrendInput& input() const { return input_; }
  // It lasts until control returns to the event loop, or the chart is changed.
  const TrendScene& scene() const;

  // For what lies over the chart. Prices are true ones here, neither stored nor converted.
  bool HasTrendData() const { return !scene().plot().empty(); }
  int PriceToY(double price) const;
  double YToPrice(int y) const;
  // Empty in tick mode.
  std::vector<TrendMinute> MinuteTable() const;
  // The entry's calendar time in the market's zone; nothing without a table.
  std::optional<PackedDateTime> GetChartStartTime(const TrendMinute& entry) const;

 protected:
  void LoadChart(ChartLoad why) override;
  void RenderChart(QImage& image) override;
  void PaintOverChart(Canvas& canvas) override { input_.Paint(canvas); }
  void OnChartResized() override { scene_.reset(); }
  void OnHistoryChanged(const HistoryChanged& change) override;
  void OnHistoryBatchEnd() override;
  void DeleteChartFiles() override;
  bool OnChartKey(VirtualKey key, Qt::KeyboardModifiers modifiers) override;
  void OnChartMouseMove(const QMouseEvent& event) override;
  void OnChartDoubleClick(const QMouseEvent& event) override;
  void OnChartLeave() override { input_.OnLeave(); }
  void ExtendMenu(ChartMenu& menu) override;
  void OnClose() override;

 private:
  void BringOverlaysBack();
  // The last shown day, and the slot of its first point.
  struct TableDay {
    TrendAxis axis;
    int first_slot = 0;
  };

  int WindowCount() const;
  void StartNewDay();
  TrendPlot MakePlot(int width) const;
  std::optional<TableDay> LastShownDay() const;

  CMultiTrend days_;
  // It keeps its sums up to date as it is plotted.
  mutable TickTrend ticks_;
  // Which reading of the ticks' file those sums are of.
  mutable uint32_t tick_load_ = 0;
  // Made when it is first needed.
  mutable std::optional<TrendScene> scene_;
  // The minute table as drawn lines take it. Made when they need it, and dropped with the scene.
  mutable std::vector<int> minute_xs_;
  mutable std::vector<PackedDateTime> minute_times_;
  TrendInput input_{*this};
  bool quotes_pending_ = false;
};

}  // namespace vexa
