// The K-line chart against a general plotting library that shows the same bars and curves.

// Its header uses the keywords that this project turns off.
#define signals Q_SIGNALS
#define foreach Q_FOREACH
#include <qcustomplot.h>

#include "benchmarks/chart/share_chart.h"
#include "benchmarks/support/ratio.h"

namespace vexa {
namespace {

// Its data and its value axes are ready, so a scroll only draws.
class ReferencePlot : public QCustomPlot {
 public:
  // Rebuilds the chart's panes as axis rectangles with the same proportions and lines. Value
  // ranges are copied once, so the model must be rescaled beforehand.
  explicit ReferencePlot(ShareChart& share) : share_(share) {
    const KLineModel& model = share.model();
    // Removes the axis rectangle that QCustomPlot starts with, which would otherwise take the
    // first row.
    plotLayout()->clear();
    setBackground(Qt::black);
    for (int pane = 0; pane < model.panes().count(); ++pane) {
      auto* area = new QCPAxisRect(this);
      plotLayout()->addElement(pane, 0, area);
      plotLayout()->setRowStretchFactor(pane, model.layout().GetPaneRatio(pane));
      QCPAxis* x = area->axis(QCPAxis::atBottom);
      QCPAxis* y = area->axis(QCPAxis::atLeft);
      // Only the lowest pane shows the axis below it.
      x->setVisible(pane + 1 == model.panes().count());
      x->grid()->setVisible(false);
      y->setRange(model.PlotOf(pane).range.min, model.PlotOf(pane).range.max);
      for (const CVxIndex2* index : model.panes().Chain(pane)) {
        for (const CVxIndexLine& line : index->lines()) AddLine(line, x, y);
      }
    }
    resize(ShareChart::kSize);
    show();
    DrainEvents();
  }

  void ScrollAndPaint(benchmark::State& state) {
    const int slot_count = share_.model().viewport().SlotCount();
    for (int step = 0; auto _ : state) {
      const int first = share_.FirstBarAt(++step);
      for (QCPAxisRect* area : axisRects()) {
        // The panes have separate key axes, so all of them must be moved to stay in step.
        area->axis(QCPAxis::atBottom)->setRange(first, first + slot_count);
      }
      // Replots at once but queues the widget's repaint, so the events have to be drained within
      // the pass.
      replot(rpQueuedRefresh);
      DrainEvents();
    }
  }

 private:
  static QVector<double> ValuesOf(const CVxIndexLine& line, int series = 0) {
    return {line.Series(series).begin(), line.Series(series).end()};
  }

  static void AddLine(const CVxIndexLine& line, QCPAxis* x, QCPAxis* y) {
    QVector<double> keys(std::ssize(line.Series(0)));
    // Bar i takes the span from i to i + 1, with its key in the middle. A range from 1000 to 1200
    // thus shows bars 1000 to 1199 whole.
    std::iota(keys.begin(), keys.end(), 0.5);
    QCPAbstractPlottable* figure = nullptr;
    if (line.GetDrawKind() == DrawKind::kCandles) {
      // The plot that owns the axes also takes over the new plottable, here and below, so nothing
      // deletes it by hand.
      auto* candles = new QCPFinancial(x, y);
      candles->setChartStyle(QCPFinancial::csCandlestick);
      candles->setWidth(0.8);
      // The final `true` says that the keys are already in order, which they are by construction,
      // and saves a sort.
      candles->setData(keys, ValuesOf(line, CandleSeries::kOpen),
                       ValuesOf(line, CandleSeries::kHigh), ValuesOf(line, CandleSeries::kLow),
                       ValuesOf(line, CandleSeries::kClose), true);
      figure = candles;
    } else if (line.GetDrawKind() == DrawKind::kCurve) {
      auto* curve = new QCPGraph(x, y);
      curve->setData(keys, ValuesOf(line), true);
      figure = curve;
    } else {
      auto* sticks = new QCPBars(x, y);
      // Volume gets bars as wide as the candles; the kinds left over become thin sticks of width
      // 0.
      sticks->setWidth(line.GetDrawKind() == DrawKind::kVolume ? 0.8 : 0);
      sticks->setBrush(Qt::NoBrush);
      sticks->setData(keys, ValuesOf(line), true);
      figure = sticks;
    }
    // Smooth edges are for curves only; candles and sticks are drawn without them.
    figure->setAntialiased(line.GetDrawKind() == DrawKind::kCurve);
  }

  ShareChart& share_;
};

Measurement OurScroll(int zoom) {
  return Timed([zoom](benchmark::State& state) {
    ShareChart(ShareChart::kLongHistory, zoom).ScrollAndPaint(state);
  });
}

Measurement ReferenceScroll(int zoom) {
  return Timed([zoom](benchmark::State& state) {
    ShareChart share(ShareChart::kLongHistory, zoom);
    share.model().Rescale();
    // Hides our own chart, so its painting does not add to the library's time. `share` must still
    // outlive the plot, which keeps a reference to it.
    share.chart().window()->hide();
    ReferencePlot plot(share);
    plot.ScrollAndPaint(state);
  });
}

double WorsePaintRatio() {
  // Both quotients compare equal zoom levels, and the larger one counts, so a gain at one zoom
  // cannot hide a loss at the other.
  return std::max(OurScroll(0)() / ReferenceScroll(0)(),
                  OurScroll(ShareChart::kUsualZoom)() / ReferenceScroll(ShareChart::kUsualZoom)());
}

void MoveCrossHairByBars(benchmark::State& state) {
  constexpr int kBarsPassed = 200;
  ShareChart share(ShareChart::kLongHistory, ShareChart::kUsualZoom);
  // Has to be on before the loop, as the moves are meant to carry the cross hair along.
  share.chart().chart_cursor().cross_hair = true;
  const int first = share.model().viewport().FirstVisibleBar();
  for (int step = 0; auto _ : state) {
    // Runs from 1 to 199 and then back to 0. The pointer goes one bar right and one pixel down at
    // a time, so no two moves in a row are alike.
    step = (step + 1) % kBarsPassed;
    const QPointF at(share.model().XOf(first + step), kBarsPassed + step);
    QMouseEvent move(QEvent::MouseMove, at, at, Qt::NoButton, {}, {});
    // Delivers the move straight to the surface; draining the events afterwards brings the repaint
    // into the measured time.
    QApplication::sendEvent(&share.chart().surface(), &move);
    DrainEvents();
  }
}

const Ratio kKLinePaint("kline-paint", 0.8, WorsePaintRatio);
const Ratio kKLineCursor("kline-cursor", 0.25, Timed(MoveCrossHairByBars),
                         ReferenceScroll(ShareChart::kUsualZoom));

}  // namespace
}  // namespace vexa
