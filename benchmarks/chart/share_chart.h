// A day chart of a share with K, MA, VOL and MACD, alone on a full screen.
#pragma once

#include <benchmark/benchmark.h>

#include <random>

#include "chart/kline/kline_chart.h"
#include "marketdata/history/files/history_files.h"
#include "support/calc/calc_scope.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"
#include "support/platform/waiting.h"
#include "support/views/test_page.h"

namespace vexa {

// Builds a whole environment for one benchmark: a store, files of history for two shares, and a
// page with the chart. The constructor returns with the chart sized, zoomed and loaded.
class ShareChart {
 public:
  static constexpr QSize kSize{1920, 1080};
  static constexpr int kLongHistory = 15'000;
  static constexpr int kUsualZoom = 16;

  // The newest bars are the same whatever the count.
  ShareChart(int bar_count, int zoom) {
    ZqCalc_Init();
    SetMarketClock(share_, kNow);
    // The files have to exist before page_.Show below, which opens the chart on them.
    WriteHistory(share_, bar_count);
    WriteHistory(other_, bar_count);
    VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kKLine);
    attr.stock = share_;
    page_.Show(attr);
    if (chart().panel_wanted()) chart().ToggleInfoPanel();
    // Adds what surrounds the surface to the wanted size. If a window of 1940x1130 holds a surface
    // of 1900x1050, it becomes 1960x1160 and the surface can reach 1920x1080.
    page_.window().resize(kSize + page_.window().size() - chart().surface().size());
    model().viewport().SetZoomLevel(zoom);
    DrainEvents();
    // A full series leaves room for one more day's bars.
    if (model().data().position_count() < bar_count * 0.98) qFatal("Bars are missing");
  }

  // The cast holds because Factory registers only TTechForm and the page shows that one view.
  TTechForm& chart() { return static_cast<TTechForm&>(page_.active()); }
  KLineModel& model() { return chart().model(); }
  STKPTR share() const { return share_; }
  STKPTR other() const { return other_; }

  // Where the bars fill the plot; one further with each odd step.
  int FirstBarAt(int step) {
    // With 15,000 positions and 200 slots this is 14,798 for even steps and 14,799 for odd ones.
    return model().data().position_count() - model().viewport().SlotCount() - 2 + step % 2;
  }

  void ScrollAndPaint(benchmark::State& state) {
    for (int step = 0; auto _ : state) {
      const int renders = chart().render_count();
      // Successive steps differ by one bar, so there is something new to paint in each pass.
      model().viewport().PinAt(FirstBarAt(++step));
      chart().RedrawChart();
      DrainEvents();
      // Two renders would double the figure and none would empty it, so exactly one is required.
      if (chart().render_count() != renders + 1) qFatal("not painted once");
    }
  }

 private:
  static constexpr DateTimeFields kNow{2026, 10, 13, 10, 0};
  static constexpr int32_t kLastClose = 50'000;
  static constexpr int kDaysBetweenDividends = 365;

  static ViewFactory Factory() {
    ViewFactory factory;
    factory.Register<TTechForm>(ViewType::kKLine);
    return factory;
  }

  static void WriteHistory(STKPTR stock, int count) {
    // Seeded by the stock's index, so a share gets the same walk in every run.
    std::mt19937 random(stock.index);
    const auto up_to = [&](int bound) { return static_cast<int32_t>(random() % bound); };
    std::vector<ShownBar> bars(count);
    std::vector<WeightRecord> events;
    DateTimeFields day = kNow;
    // Walks from the newest bar back, which is why a longer history only adds older bars. A bar
    // closes where the next one opens, and its open lies within 100 of its close.
    for (int32_t close = kLastClose, i = count - 1; i >= 0; --i) {
      day.PrevDay();
      const int32_t open = close + up_to(201) - 100;
      bars[i] = {day.ToPacked().Date(),
                 open,
                 std::max(open, close) + up_to(80),
                 std::min(open, close) - up_to(80),
                 close,
                 1000.0 + up_to(9000)};
      // The newest bar counts as 1, so the first dividend falls on the 365th bar back: 500 bars
      // have one and 15,000 have 41.
      if ((count - i) % kDaysBetweenDividends == 0) {
        // Inserting at the front leaves the events oldest first, although the walk goes backwards.
        events.insert(events.begin(), {.date = bars[i].time, .dividend = 500});
      }
      close = open;
    }
    WriteBars(stock, KLineFileType::kDay, bars);
    if (!FileOf(stock, HistoryFileKind::kWeights).WriteFrom(0, ByteView::OfAll(events))) {
      qFatal("Cannot write the weights");
    }
    GetQuoteRecord(stock)->last = kLastClose;
    GetQuoteRecord(stock)->volume = 1000;
  }

  // The order of the members counts: the store comes first, since the shares are taken from it,
  // and goes last, after the page.
  TestStore store_{TempHome::Content::kShipped};
  CalcScope calculators_;
  TestPage page_{Factory(), kSize};
  STKPTR share_ = store_.Stock("600000");
  STKPTR other_ = store_.Stock("600519");
};

}  // namespace vexa
