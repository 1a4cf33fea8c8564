// The information panel of a chart: a full repaint, and one trade however many came before it.
#include "benchmarks/shell/quote_table_bench.h"
#include "benchmarks/support/ratio.h"
#include "chart/panel/info_panel.h"
#include "chart/panel/price_volume_page.h"
#include "chart/panel/quote_block.h"
#include "chart/panel/tick_list.h"
#include "core/settings/setting_changes.h"
#include "support/calc/calc_scope.h"
#include "support/chart/live_ticks.h"
#include "support/chart/probe_chart.h"
#include "support/marketdata/test_store.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

constexpr int kShownTicks = 30;
constexpr int kFewTicks = 400;
constexpr int kManyTicks = 40'000;
constexpr int32_t kLowestPrice = 70'000;
constexpr int kPriceCount = 100;
constexpr int kBigLots = 10;
// Few enough that the list of big trades stays short of its limit.
constexpr int kTimedTrades = 300;
constexpr int kTimedRuns = 5;

enum class PanelShows { kTicks, kBigTicks, kProfile };

// The sample market gets the full depth, to match the levels that FillDay writes.
std::vector<TestMarket> DeepMarkets() {
  std::vector<TestMarket> markets = SampleMarkets();
  markets[kSampleShfe].info.types[0].depth_levels = kDepthLevels;
  return markets;
}

class PanelScene {
 public:
  // The day's ticks and the settings are in place before the chart is opened. The closing Trade()
  // has the panel painted once after its resize, so that this work isn't timed.
  PanelScene(int tick_count, PanelShows shows) {
    FillDay(tick_count);
    SettingChanges(ConfigFile::kDefUi, "UI")
        .SetInt("BVEnabled", shows == PanelShows::kBigTicks)
        .SetInt("BigVol", kBigLots)
        .SaveOrTell();
    chart_ = &ProbeChart::Open(page_, copper_);
    chart_->agents().HoldDayTicks();
    chart_->price_pane = PaneOfAllPrices();
    chart_->ShowPanelTab(shows == PanelShows::kProfile ? PanelTab::kPriceVolume : PanelTab::kTicks);
    const TickList& list = panel().tick_list();
    // The window is cut by the height the list has to spare beyond 31 rows, one more than the
    // ticks to be shown. A short and a long day then paint equally many rows.
    const int spare = list.height() - (kShownTicks + 1) * list.DefaultRowHeight();
    page_.window().resize(page_.window().size() - QSize(0, spare));
    Trade();
  }

  // The hundred prices are spread over the whole height of the chart, with the highest at the top.
  // `row` is the price step of one pixel: a span of 100 over 200 pixels gives 0.5, so a price 50
  // below the top lies 100 pixels down. The two functions undo each other up to rounding, and they
  // copy what they use, as they outlive this call.
  PricePane PaneOfAllPrices() const {
    const IDS& name = *GetNameRecord(copper_);
    const Rect area = chart_->GetChartRect();
    const ScaleRange range{name.ToPrice(kLowestPrice), name.ToPrice(kLowestPrice + kPriceCount)};
    const double row = (range.max - range.min) / area.Height();
    return {.area = area,
            .range = range,
            .y_of = [=](double price) { return area.top + int((range.max - price) / row); },
            .price_at = [=](int y) { return range.max - (y - area.top) * row; }};
  }

  InfoPanel& panel() { return chart_->panel(); }

  // Until it is painted.
  void Trade() {
    // The prices go round from 70,001 to 70,099 and back to 70,000. FillDay has used all of them
    // already, so live trades add no new price to the profile. The lots are enough for a big
    // trade.
    BuyLive(copper_, kLowestPrice + ++trades_ % kPriceCount, kBigLots);
    DrainEvents();
  }

 private:
  void FillDay(int tick_count) {
    SetMarketClock(copper_, {2026, 10, 12, 34, 0});
    QuoteRecord& quote = *GetQuoteRecord(copper_);
    quote = {
        .prev_settlement = kLowestPrice + 50, .prev_open_interest = 1000, .open = kLowestPrice};
    for (int level = 0; level < kDepthLevels; ++level) {
      quote.bids[level] = {kLowestPrice - level, 120};
      quote.asks[level] = {kLowestPrice + level, 85};
    }
    std::vector<TickRecord> ticks;
    for (int i = 0; i < tick_count; ++i) {
      // Both days get one hundred big trades, every 4th of 400 ticks or every 400th of 40,000, so
      // that list starts out equally long. A day needs at least a hundred ticks, or the divisor
      // would be zero.
      const bool big = i % (tick_count / kPriceCount) == 0;
      // The minutes run from 0 to 59 whatever the number of ticks, within the hour before the one
      // the market clock is set to.
      ticks.push_back({{10, 12, 33, i * kMinutesPerHour / tick_count, i % kSecondsPerMinute},
                       i % 3 == 0 ? TickSide::kBuyer : TickSide::kSeller,
                       kLowestPrice + i % kPriceCount,
                       big ? kBigLots : 2.0,
                       1000u + i % 3});
    }
    StoreTicks(copper_, HistoryFileKind::kTicks, std::move(ticks));
    WriteTrend(copper_, {{.price = kLowestPrice, .open = kLowestPrice}});
  }

  // The order of these members counts: the stock comes out of the store, and both must be there
  // before the page.
  TestStore store_{DeepMarkets(), CoreHome::Content::kShipped};
  CalcScope registries_;
  const STKPTR copper_ = store_.Stock("010101");
  TestPage page_{ProbeChart::Factory()};
  ProbeChart* chart_ = nullptr;
  int trades_ = 0;
};

void RepaintPanel(benchmark::State& state) {
  PanelScene scene(kFewTicks, PanelShows::kTicks);
  for (auto _ : state) {
    // The quote block is painted by a direct call. The other parts are marked with update() and
    // painted when the events are drained.
    scene.panel().quote_block().PaintQuoteBlock();
    for (QWidget* part : scene.panel().findChildren<QWidget*>()) part->update();
    DrainEvents();
  }
}

double TimeOfTrades(int tick_count, PanelShows shows) {
  using Clock = std::chrono::steady_clock;
  Clock::duration best = Clock::duration::max();
  for (int run = 0; run < kTimedRuns; ++run) {
    // Each run has a new scene, built before the clock starts, so trades don't pile up from run to
    // run. The best of the five is taken, since disturbances can only add time.
    PanelScene scene(tick_count, shows);
    const Clock::time_point start = Clock::now();
    for (int i = 0; i < kTimedTrades; ++i) scene.Trade();
    best = std::min(best, Clock::now() - start);
  }
  return static_cast<double>(best.count());
}

// A day with a hundred times as many ticks is set against a short one, for each of the three
// views. If a trade costs the same on both, the quotient is near 1; the worst view counts.
double WorstTradeRatio() {
  double worst = 0;
  for (const PanelShows shows : {PanelShows::kTicks, PanelShows::kBigTicks, PanelShows::kProfile}) {
    worst = std::max(worst, TimeOfTrades(kManyTicks, shows) / TimeOfTrades(kFewTicks, shows));
  }
  return worst;
}

const Ratio kPanelPaint("panel-paint", 0.1, Timed(RepaintPanel), TimeReferenceRepaint);
// This has no reference to be timed, because WorstTradeRatio already returns a quotient.
const Ratio kPanelTick("panel-tick", 2, WorstTradeRatio);

}  // namespace
}  // namespace vexa
