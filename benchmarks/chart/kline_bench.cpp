// A K-line chart is no slower for a long history.
#include "benchmarks/chart/share_chart.h"
#include "benchmarks/support/ratio.h"

namespace vexa {
namespace {

constexpr int kShortHistory = 500;

using ChartVariant = void (*)(ShareChart&);
// Each variant is applied to a fresh chart before timing. The first leaves it plain; the others
// bring in price adjustment, a second share on top, or a spread between two shares.
constexpr ChartVariant kChartVariants[] = {
    [](ShareChart&) {},
    [](ShareChart& share) {
      share.model().SetExRights(ExRights::kForward);
      // Without weights there is nothing to adjust, and this variant would measure the plain chart
      // again.
      if (share.model().data().weights().empty()) qFatal("Weights are missing");
    },
    [](ShareChart& share) { share.model().AddOverlay(share.other(), true); },
    [](ShareChart& share) {
      share.model().SetArbitrage(share.other(), ArbitrageField::kClose, ArbitrageMode::kSpread);
    },
};

Measurement ScrollingIn(int bar_count) {
  return Timed([bar_count](benchmark::State& state) {
    ShareChart(bar_count, ShareChart::kUsualZoom).ScrollAndPaint(state);
  });
}

Measurement QuoteAndPulse(int bar_count, ChartVariant vary) {
  return Timed([=](benchmark::State& state) {
    ShareChart share(bar_count, ShareChart::kUsualZoom);
    vary(share);
    // Keeps painting out of the figure, which is about data and notices.
    share.chart().setUpdatesEnabled(false);
    QuoteRecord& quote = *GetQuoteRecord(share.share());
    for (int step = 1; auto _ : state) {
      // The sign flips with each pass, so the price goes down 1 and up 1 and does not drift, yet
      // differs from the pass before.
      quote.last += step = -step;
      quote.volume += 1;
      CDataAgent::ApplyQuoteUpdate(share.share(), QuoteChange::kLast | QuoteChange::kVolume);
      CDataAgent::EndBatchAll();
      DrainEvents();
      // Shows that the quote has reached the newest bar, so that a pass cannot be fast by doing
      // nothing.
      if (share.model().data().bars().back().close != quote.last) qFatal("not live");
      share.chart().Notify({.code = NoticeCode::kTimer, .pulse = TimerPulse::kChartSecond});
    }
  });
}

double WorstQuoteRatio() {
  double worst = 0;
  for (const ChartVariant vary : kChartVariants) {
    // The same variant runs on 15,000 and on 500 bars, so a costly variant counts only by its
    // growth.
    worst = std::max(worst, QuoteAndPulse(ShareChart::kLongHistory, vary)() /
                                QuoteAndPulse(kShortHistory, vary)());
  }
  return worst;
}

const Ratio kKLineHistory("kline-history", 1.2, ScrollingIn(ShareChart::kLongHistory),
                          ScrollingIn(kShortHistory));
const Ratio kKLineTick("kline-tick", 2, WorstQuoteRatio);

}  // namespace
}  // namespace vexa
