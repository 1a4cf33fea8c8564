/*
 * Times the trend chart on one gold contract with made-up data, as three ratios. GoldChart fills a
 * test store with either ten days of minutes or a day of ticks, shows the chart at a fixed size
 * and hands it to the benchmarks. They weigh a full recalculation and painting against bare
 * painting of finished shapes, a new trade after many ticks against one after few, and a cross
 * hair move against a full redraw. The data comes from a seeded random walk, so the order of the
 * calls that draw from it decides what is shown.
 */
#include <random>

#include <QApplication>
#include <QMouseEvent>
#include <QPainter>

#include "benchmarks/support/ratio.h"
#include "core/settings/theme.h"
#include "marketdata/history/files/history_files.h"
#include "marketdata/market/market_table.h"
#include "platform/gui/paint/image.h"
#include "support/calc/calc_scope.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"
#include "support/platform/waiting.h"
#include "support/views/test_page.h"
#include "trend/paint/trend_painter.h"
#include "trend/trend_chart.h"

namespace vexa {
namespace {

constexpr QSize kChartSize(1600, 900);
constexpr int32_t kGoldPrice = 83'000;
constexpr int kGoldPoints = 556;
// The last minute of Friday 30 October.
constexpr DateTimeFields kLastMinute(2026, 10, 29, 38, 59);

// Knows the trend view alone, so the page can show no other kind.
ViewFactory OnlyTrendCharts() {
  ViewFactory factory;
  factory.Register<TRendForm>(ViewType::kTrend);
  return factory;
}

// 沪金 without the information panel.
class GoldChart {
 public:
  GoldChart() {
    // The clock and the quote are set before any view exists, so the chart opens on a market at
    // its last minute.
    SetMarketClock(gold_, kLastMinute);
    quote().prev_settlement = quote().last = kGoldPrice;
  }

  TRendForm& ShowTenDays() {
    WriteTrend(gold_, WalkedDay<TrendRecord>());
    // Steps back before writing, so the 29th itself gets no file, and ends once a day of the 10th
    // or earlier is written.
    for (DateTimeFields evening = kLastMinute; evening.day > 10;) {
      evening.PrevDay();
      const RecordFile file = HisTrendFile(*GetMarket(gold_.market), "010902", evening);
      // Read before the minutes are drawn, so each past day starts its walk from its own
      // settlement price.
      const TrendFileHeader header{.day = {.prev_settlement = price_}};
      const std::vector<HisTrendRecord> minutes = WalkedDay<HisTrendRecord>();
      if (!file.WriteHeader(ByteView::Of(header)) || !file.WriteFrom(0, ByteView::OfAll(minutes))) {
        qFatal("Cannot write a past day");
      }
    }
    TRendForm& chart = Show(0);
    chart.Recall({.days = RecallRange::kMaxDays});
    DrainEvents();
    // A file that was not found would make the chart cheaper to draw, so the number of days is
    // checked.
    if (chart.scene().plot().runs.size() != RecallRange::kMaxDays) qFatal("Days are missing");
    return chart;
  }

  // The last few thousand are the same whatever the count.
  TRendForm& ShowTicks(int count) {
    std::vector<TickRecord> ticks(count);
    // Walks from the newest tick back. The newest always takes the first draw of the seeded
    // generator, so 2000 and 40'000 ticks end in the same prices.
    for (int i = count - 1; i >= 0; --i) {
      ticks[i] = {kLastMinute.ToTickTime(), TickSide::kBuyer, Step(), 3.0 * (i + 1), 1000};
    }
    // Matches the newest tick, 3 * count, so that the next trade adds its lots to a total that
    // fits. `count` must be at least 1.
    quote().volume = ticks.back().volume;
    WriteTicks(gold_, HistoryFileKind::kTicks, ticks);
    WriteTrend(gold_, std::vector<TrendRecord>(kGoldPoints, {.price = kGoldPrice}));
    return Show(kTickModeFlag);
  }

  void Trade() {
    // An even price from 83'000 to 83'014.
    quote().last = kGoldPrice + 2 * static_cast<int32_t>(random_() % 8);
    // The right side comes first: the last volume becomes 3, and then the total grows by it.
    quote().volume += quote().last_volume = 3;
    quote().open_interest = 1000;
    CDataAgent::ApplyQuoteUpdate(gold_, QuoteChange::kNewTrade);
    CDataAgent::EndBatchAll();
  }

 private:
  QuoteRecord& quote() { return *GetQuoteRecord(gold_); }
  // Moves the price by an even amount from -10 to 10 and keeps it for the next call. The cast
  // comes before the subtraction, since the generator's unsigned numbers would wrap below zero.
  int32_t Step() { return price_ += 2 * (static_cast<int32_t>(random_() % 11) - 5); }

  template <typename Minute>
  std::vector<Minute> WalkedDay() {
    // Volume adds up over the day, open interest drifts by up to 100 a minute, and the average is
    // that of all prices so far: 83'000 and 83'010 give 83'005.
    std::vector<Minute> minutes(kGoldPoints);
    Minute last;
    last.open_interest = 200'000;
    for (double sum = 0, count = 0; Minute & minute : minutes) {
      last.price = Step();
      last.average = static_cast<int32_t>((sum += last.price) / ++count);
      last.volume += static_cast<double>(random_() % 900);
      last.open_interest += static_cast<int>(random_() % 201) - 100;
      minute = last;
    }
    return minutes;
  }

  TRendForm& Show(uint32_t flags) {
    VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kTrend);
    attr.stock = gold_;
    attr.flags = flags;
    // Throws if the page shows another kind of view.
    auto& chart = dynamic_cast<TRendForm&>(page_.Show(attr));
    if (chart.panel_wanted()) chart.ToggleInfoPanel();
    // Adds what surrounds the surface to the wanted size. A window of 1700 by 1000 with a surface
    // of 1600 by 880 becomes 1700 by 1020, which leaves the surface 1600 by 900.
    page_.window().resize(kChartSize + page_.window().size() - chart.surface().size());
    DrainEvents();
    return chart;
  }

  // Must come before `gold_`, which is looked up in it.
  TestStore store_{TempHome::Content::kShipped};
  CalcScope calculators_;
  TestPage page_{OnlyTrendCharts(), kChartSize};
  STKPTR gold_ = store_.Stock("010902");
  std::mt19937 random_{1};
  int32_t price_ = kGoldPrice;
};

void RenderTenDays(benchmark::State& state) {
  GoldChart gold;
  TRendForm& chart = gold.ShowTenDays();
  QImage image = MakeImage(kChartSize, Color::kBlack);
  for (auto _ : state) {
    // The scene is worked out again each time, so the figure includes the calculation as well as
    // the painting.
    chart.RecalcAndPaint();
    image.fill(ToQColor(ThemeColors[ThemeColor::kBackground]));
    Canvas canvas(&image);
    PaintTrend(canvas, chart.scene());
  }
}

// Turns a scene into plain Qt shapes ahead of time, so that painting them costs only what QPainter
// itself needs.
struct ReadyFigures {
  explicit ReadyFigures(const TrendScene& scene) {
    // One past the last row: a stick from 700 with the bottom at 799 is 100 high.
    const int floor = scene.layout().volume.bottom + 1;
    for (const TrendRun& run : scene.plot().runs) {
      QPolygonF price, average, interest;
      for (int slot = run.first; const TrendPoint& point : run.points) {
        const double x = scene.ExactX(slot) + 0.5;
        price << QPointF(x, scene.YOf(point.price) + 0.5);
        average << QPointF(x, scene.ExactY(point.average) + 0.5);
        interest << QPointF(x, scene.YOfInterest(point.open_interest) + 0.5);
        const int top = scene.YOfVolume(point.volume);
        // The slot moves on here, after its last use for this point.
        sticks.emplace_back(scene.XOf(slot++), top, 1, floor - top);
      }
      lines.insert(lines.end(), {price, average, interest});
      const int bottom = scene.layout().price.bottom + 1;
      fills.push_back(price);
      // Two corners below the last and first point turn the price line into an area; the polygon
      // closes itself.
      fills.back() << QPointF(price.last().x(), bottom) << QPointF(price.first().x(), bottom);
    }
  }

  std::vector<QPolygonF> fills;
  std::vector<QPolygonF> lines;
  std::vector<QRect> sticks;
};

void PaintReadyFigures(benchmark::State& state) {
  GoldChart gold;
  const ReadyFigures figures(gold.ShowTenDays().scene());
  QImage image = MakeImage(kChartSize, Color::kBlack);
  for (auto _ : state) {
    image.fill(Qt::black);
    QPainter painter(&image);
    // Without a pen the areas get no outline. Smoothing is switched on later, for the lines alone,
    // and each round's new painter starts without it.
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::darkBlue);
    for (const QPolygonF& fill : figures.fills) painter.drawPolygon(fill);
    for (const QRect& stick : figures.sticks) painter.fillRect(stick, Qt::yellow);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::white);
    for (const QPolygonF& line : figures.lines) painter.drawPolyline(line);
  }
}

Measurement OneTradeAfter(int tick_count) {
  return Timed([tick_count](benchmark::State& state) {
    GoldChart gold;
    const TRendForm& chart = gold.ShowTicks(tick_count);
    for (auto _ : state) {
      // Read before the trade, so that both a missed painting and a second one stop the run.
      const int renders = chart.render_count();
      gold.Trade();
      DrainEvents();
      if (chart.render_count() != renders + 1) qFatal("not painted once");
    }
  });
}

void MoveCrossHair(benchmark::State& state) {
  GoldChart gold;
  QWidget& surface = gold.ShowTenDays().surface();
  const auto send = [&](QEvent::Type type, QPointF at) {
    QMouseEvent event(type, at, at, Qt::LeftButton, {}, {});
    QApplication::sendEvent(&surface, &event);
    // Handles whatever the event set off, so that the time of a move includes the painting it
    // causes.
    DrainEvents();
  };
  send(QEvent::MouseButtonDblClick, {500, 300});
  for (int step = 0; auto _ : state) {
    // Goes 3, 6 up to 399 and then on from 2, so the pointer moves every time and stays between
    // (500, 100) and (899, 499), inside the chart.
    step = (step + 3) % 400;
    send(QEvent::MouseMove, QPoint(500 + step, 100 + step));
  }
}

void RedrawTenDays(benchmark::State& state) {
  GoldChart gold;
  TRendForm& chart = gold.ShowTenDays();
  for (auto _ : state) {
    chart.RecalcAndPaint();
    // Handles pending events as a cross hair move does, so that both sides of the ratio bear the
    // same.
    DrainEvents();
  }
}

const Ratio kTrendPaint("trend-paint", 2, Timed(RenderTenDays), Timed(PaintReadyFigures));
const Ratio kTrendTick("trend-tick", 1.5, OneTradeAfter(40'000), OneTradeAfter(2'000));
const Ratio kTrendCursor("trend-cursor", 0.25, Timed(MoveCrossHair), Timed(RedrawTenDays));

}  // namespace
}  // namespace vexa
