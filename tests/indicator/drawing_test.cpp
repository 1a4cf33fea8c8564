/*
 * Checks what indicators paint, which points they report as hit, and the value ranges and axis
 * labels that go with them. The usual path is from TestBars to an indicator, then to an
 * IndicatorPlot that maps bars to slots and values to rows, and on to an image whose pixels are
 * compared with theme colours. Hit tests use the same plot as the painting, so the two can be held
 * against each other. Indicators may be chained through next, and ChainReach decides whether a
 * call covers the first one or its followers too.
 */
#include <gmock/gmock.h>

#include "core/settings/theme.h"
#include "indicator/paint/value_labels.h"
#include "indicator_fixture.h"
#include "marketdata/market/lookups.h"
#include "platform/gui/paint/image.h"
#include "support/marketdata/test_store.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

using testing::ElementsAre;

constexpr QSize kImageSize{300, 200};
// Smaller than the image on each side, so that painting outside the plot can be noticed. Right and
// bottom are exclusive: the last row is 176.
constexpr Rect kPlot{20, 20, 220, 177};
constexpr int kAxisRight = 280;

// A function and not a constant, because the colour depends on the theme selected at the time.
Color Background() { return ThemeColors[ThemeColor::kBackground]; }
Color Rising() { return ThemeColors[ThemeColor::kCandleUp]; }
Color Falling() { return ThemeColors[ThemeColor::kCandleDown]; }

QImage OutputsOf(const CVxIndex2& index, const IndicatorPlot& plot, qreal ratio = 1) {
  QImage image = MakeImage(kImageSize, Background(), ratio);
  PlotCanvas canvas(image);
  // Draws the followers in the chain as well.
  index.DrawOutputs(canvas, plot, ChainReach::kChain);
  return image;
}

bool IsBlank(const QImage& image) {
  // The device pixel ratio has to match, or the images would differ in size.
  return image == MakeImage(kImageSize, Background(), image.devicePixelRatio());
}

QStringList TextsOf(const std::vector<AxisLabel>& labels) {
  QStringList texts;
  for (const AxisLabel& label : labels) texts.append(label.text);
  return texts;
}

using IndicatorDrawing = IndicatorFixture;

TEST_F(IndicatorDrawing, APriceMapsToTheEndOfItsWick) {
  TestBars bars = TestBars::Walk(30);
  const CVxIndex2 candles = bars.Indicator("K");
  IndicatorPlot plot = bars.Plot(candles, kPlot);
  for (const bool reversed : {false, true}) {
    plot.reversed = reversed;
    // The high is the upper end of a wick, but the lower one on a reversed scale.
    const int outwards = reversed ? 1 : -1;
    // The legend band is kept free on either scale, so the values begin below it.
    const int top = kPlot.top + kPlotLegendBand, bottom = kPlot.bottom - 1;
    EXPECT_EQ(CVxIndex2::PriceToY(plot, plot.range.max), reversed ? bottom : top);
    EXPECT_EQ(CVxIndex2::PriceToY(plot, plot.range.min), reversed ? top : bottom);
    EXPECT_EQ(CVxIndex2::PriceToY(plot, plot.range.max + 1), std::nullopt);
    for (const qreal ratio : {1, 2}) {
      CVxIndex2 unmarked = bars.Indicator("K");
      // One colour for the whole candle, so that the tip's pixel does not depend on the bar's
      // direction.
      unmarked.SetLineColors(ThemeColor::kLine2);
      const QImage image = OutputsOf(unmarked, plot, ratio);
      for (int slot = 0; slot < std::ssize(bars.bars); ++slot) {
        const double high = bars.record.ToPrice(bars.bars[slot].high);
        const QPoint tip(plot.SlotCenter(slot), CVxIndex2::PriceToY(plot, high).value());
        EXPECT_EQ(PixelAt(image, tip), ThemeColors[ThemeColor::kLine2]);
        // One pixel further out must be empty, so the wick ends exactly at the row of its high.
        EXPECT_EQ(PixelAt(image, tip + QPoint(0, outwards)), Background());
        // A row stands for Span() / (bottom - top), so mapping back may miss by about one row.
        EXPECT_NEAR(plot.Scale().ValueAt(tip.y()), high, 1.01 * plot.range.Span() / (bottom - top));
      }
    }
  }
}

TEST_F(IndicatorDrawing, CandlesAndVolumesFollowTheDirectionAndTheHollowSetting) {
  TestBars bars = TestBars::OfCloses({10, 20, 10});
  // With volumes of 30, the value 15 lies inside the volume columns as well as inside the bodies
  // from 10 to 20, so the same probes serve both formulas.
  for (KLineBar& bar : bars.bars) bar.volume = 30;
  for (const GbkView formula : {GbkView("K"), GbkView("VOL")}) {
    for (const bool hollow : {false, true}) {
      ASSERT_TRUE(view_setting::kHollowCandles.Set(hollow));
      const CVxIndex2 index = bars.Indicator(formula);
      const IndicatorPlot plot = bars.Plot(index, kPlot, 25, 3);
      const QImage image = OutputsOf(index, plot);
      const auto color_at = [&](int slot, double value, int dx = 0) {
        return PixelAt(image, {plot.SlotCenter(slot) + dx, plot.Scale().Y(value)});
      };
      // A body 25 pixels wide reaches 12 to either side of its centre. The first bar did not move
      // and counts as rising.
      EXPECT_EQ(color_at(0, 10, -12), Rising());
      EXPECT_EQ(color_at(1, 15, 12), Rising());
      // Only the inside of a rising bar is left open; its edge above and the falling bar below are
      // painted either way.
      EXPECT_EQ(color_at(1, 15), hollow ? Background() : Rising());
      EXPECT_EQ(color_at(2, 15), Falling());
    }
  }
}

TEST_F(IndicatorDrawing, ATowerChangesColourWhereItLeavesTheBodyBefore) {
  ASSERT_TRUE(view_setting::kHollowCandles.Set(0));
  TestBars bars = TestBars::OfCloses({20, 30, 10});
  const CVxIndex2 tower = bars.Indicator("TWR");
  const IndicatorPlot plot = bars.Plot(tower, kPlot);
  const QImage image = OutputsOf(tower, plot);
  // The last body runs from 30 to 10 and the one before from 20 to 30. It keeps the rising colour
  // down to 20 and is falling below that.
  EXPECT_EQ(PixelAt(image, {plot.SlotCenter(2), plot.Scale().Y(21)}), Rising());
  EXPECT_EQ(PixelAt(image, {plot.SlotCenter(2), plot.Scale().Y(19)}), Falling());
}

TEST_F(IndicatorDrawing, PointAndFigureColumnsStandWhereTheirBarsAre) {
  TestBars bars = TestBars::OfCloses({100, 110, 120, 130, 140, 150, 160, 120});
  for (KLineBar& bar : bars.bars) bar.high = bar.low + 10;
  const CVxIndex2 figure = bars.Indicator("OX");
  IndicatorPlot plot = bars.Plot(figure, kPlot, 2, 0);
  const auto color_at = [&](int slot, double value) {
    return PixelAt(OutputsOf(figure, plot), {plot.SlotCenter(slot), plot.Scale().Y(value)});
  };
  // Bar 3 closed at 130 but shows the box at 110 too, since it belongs to the same rising column.
  EXPECT_EQ(color_at(3, 110), Rising());
  // 120 lies four boxes below the top at 160, so the last bar opens a falling column from 150
  // down.
  EXPECT_EQ(color_at(7, 130), Falling());

  // What it passed before the first bar that is shown is out of sight too.
  plot.first = 4;
  // Slot 1 is now bar 5, which reached 150. The box at 110 was filled by bar 1, which is no longer
  // shown.
  EXPECT_EQ(color_at(1, 150), Rising());
  EXPECT_EQ(color_at(1, 110), Background());
  // Boxes reach half their size past their price: 120 - 5 and 160 + 5.
  EXPECT_EQ(figure.GetValueRange(plot, ChainReach::kAlone), (ScaleRange{115, 165}));
}

TEST_F(IndicatorDrawing, WhatIsDrawnIsHitAndNothingFarFromIt) {
  TestBars bars = TestBars::Walk(120);
  for (const char* name : {"K", "BAR", "TWR", "OX", "MA", "VOL", "MACD", "RSI"}) {
    SCOPED_TRACE(name);
    CVxIndex2 index = bars.Indicator(Gbk(name));
    index.SetLineColors(ThemeColor::kLine2);
    IndicatorPlot plot = bars.Plot(index, kPlot, 7, 2);
    // The names that begin with M, here MA and MACD, are tested on a reversed scale.
    plot.reversed = name[0] == 'M';
    const QImage image = OutputsOf(index, plot);
    int hits = 0;
    // 41 shares no factor with the width of 300, so the samples move to other columns from row to
    // row.
    for (int i = 0; i < kImageSize.width() * kImageSize.height(); i += 41) {
      const QPoint at(i % kImageSize.width(), i / kImageSize.width());
      const QSize reach(11, 11);
      if (PixelAt(image, at) != Background()) {
        ASSERT_TRUE(index.HitTest(at, plot)) << at.x() << "," << at.y();
        ++hits;
      } else if (ImagePart(image, {at - QPoint(5, 5), reach}) == MakeImage(reach, Background())) {
        ASSERT_FALSE(index.HitTest(at, plot)) << at.x() << "," << at.y();
      }
    }
    // Without enough painted samples the loop would prove nothing.
    EXPECT_GT(hits, 3);
  }
}

TEST_F(IndicatorDrawing, RangesCoverWhatIsShownOfTheTimeAxis) {
  TestBars bars = TestBars::OfCloses({90, 90, 20, 30, 40, 50, 70});
  for (KLineBar& bar : bars.bars) bar.volume = bar.close;
  CVxIndex2 candles = bars.Indicator("K");
  IndicatorPlot plot = bars.Plot(candles, kPlot);
  // An overlay's times lie before and between the bars'.
  const auto between = [](int n) { return TestBars::TimeOf(n).WithTime(12, 0); };
  const PackedDateTime axis[] = {between(0), between(2),          TestBars::TimeOf(3),
                                 between(3), TestBars::TimeOf(4), TestBars::TimeOf(5)};
  plot.time_axis = axis;
  // Axis entries 1 to 4 are shown, and only two of them, the times of bars 3 and 4, belong to
  // bars.
  plot.first = 1;
  plot.count = 4;
  candles.AddRefLine(500, 0);
  candles.next = std::make_unique<CVxIndex2>(bars.Indicator("MA"));
  // Bar 3 runs from 20 to 30 and bar 4 from 30 to 40. The reference line at 500 does not widen the
  // range.
  EXPECT_EQ(candles.GetValueRange(plot, ChainReach::kAlone), (ScaleRange{20, 40}));
  // The 5-bar average at bar 4 is (90 + 90 + 20 + 30 + 40) / 5 = 54. It counts bars that are not
  // shown themselves.
  EXPECT_EQ(candles.GetValueRange(plot, ChainReach::kChain), (ScaleRange{20, 54}));
  EXPECT_EQ(bars.Indicator("VOL").GetValueRange(plot, ChainReach::kAlone), (ScaleRange{0, 54}));
  // Too few bars for any figure give the range 0 to 1 rather than an empty one.
  EXPECT_EQ(bars.Indicator("DMA").GetValueRange(plot, ChainReach::kAlone), (ScaleRange{0, 1}));
  // Hiding the only average that has values here brings back the candles' own range.
  candles.next->lines()[0].SetHidden(true);
  EXPECT_EQ(candles.GetValueRange(plot, ChainReach::kChain), (ScaleRange{20, 40}));

  plot.range = {20, 40};
  // Slots count from plot.first, so slot 3 is axis entry 4, the time of bar 4. Slot 2 lies between
  // two bars and has nothing to hit.
  EXPECT_TRUE(candles.HitTest({plot.SlotCenter(3), plot.Scale().Y(35)}, plot));
  EXPECT_FALSE(candles.HitTest({plot.SlotCenter(2), plot.Scale().Y(35)}, plot));
}

TEST_F(IndicatorDrawing, ANarrowColumnShowsTheExtremesOfAllItsBars) {
  // With a length of 1 an average equals the close, so the extremes of the curve are known.
  SetDayParameters("MA", {1, 1, 1, 1});
  TestBars bars = TestBars::OfCloses({50, 50, 90, 40, 10, 50, 50, 70});
  for (KLineBar& bar : bars.bars) bar.volume = bar.close;
  const struct {
    GbkView formula;
    int column;
    double value;
  } kExtremes[] = {{"K", 1, 90},  {"K", 2, 10},   {"MA", 1, 89},
                   {"MA", 2, 11}, {"VOL", 1, 90}, {"VOL", 3, 70}};
  for (const auto& [formula, column, value] : kExtremes) {
    const CVxIndex2 index = bars.Indicator(formula);
    // At half a pixel per bar two bars share a column: bars 2 and 3 with 90 and 40 fall into
    // column 1, bars 4 and 5 with 10 and 50 into column 2. Painting just one of the two could lose
    // the extreme.
    const IndicatorPlot plot = bars.Plot(index, kPlot, 0.5, 0);
    const QPoint at(kPlot.left + column, plot.Scale().Y(value));
    EXPECT_NE(PixelAt(OutputsOf(index, plot), at), Background()) << formula.bytes() << column;
  }
}

TEST_F(IndicatorDrawing, OddBarsAndPlotsStayInsideThePlotAndItsAxis) {
  TestBars damaged = TestBars::Walk(70);
  // Infinity, NaN and a zero divisor stand for damaged records.
  damaged.bars[5].volume = HUGE_VAL;
  damaged.bars[6].amount = NAN;
  damaged.record.divisor = 0;
  TestBars cases[] = {TestBars::OfCloses({}),
                      TestBars::OfCloses({7}),
                      TestBars::OfCloses({7, 7, 7, 7, 7, 7}),
                      TestBars::OfCloses({0, 0, -5, 3, -40, 0}),
                      TestBars::OfCloses({INT32_MAX, INT32_MIN, 1, INT32_MAX, 0, 1}),
                      damaged};
  // After the usual plot come one without height, one only 18 rows high and one without width.
  const Rect plots[] = {kPlot, {20, 20, 220, 20}, {20, 20, 220, 38}, {20, 20, 20, 177}};
  for (int number = 1; number <= ZqCalc_GetIndexCount(); ++number) {
    for (TestBars& bars : cases) {
      CVxIndex2 index = bars.Indicator(FormulaByNumber(number)->name);
      // Selecting it brings the handles into the test as well.
      index.selected = true;
      index.AddRefLine(7, 1000);
      for (const Rect& rect : plots) {
        IndicatorPlot plot = bars.Plot(index, rect);
        // isnormal excludes zero, NaN and infinity, which would make the scale useless for
        // dividing.
        ASSERT_TRUE(std::isnormal(plot.range.Span()) && plot.range.Span() > 0);
        QImage image = MakeImage(kImageSize, Background());
        DrawWholePane(image, index, plot, kAxisRight);
        // As an overlay on a scale that is not its own, against a base of 0.
        plot.range = {6.999, 7.001};
        // Painted over the first picture, so that the single check below covers both.
        DrawWholePane(image, index, plot, kAxisRight, 0);
        // Wipes the plot and its axis. Whatever is still visible was painted outside them.
        Canvas(&image).Fill({rect.left, rect.top, kAxisRight, rect.bottom}, Background());
        ASSERT_TRUE(IsBlank(image)) << number << ", bars " << &bars - cases;
      }
    }
  }
}

TEST_F(IndicatorDrawing, AxisLabelsAreRoundAndKeepApart) {
  const struct {
    ScaleRange range;
    QStringList texts;
    // With a base the labels are percentages of it: from 198 to 205 on 200 is -1% to 2.5%. A base
    // of 0 cannot be divided by and gives no labels.
    std::optional<double> base = {};
  } kCases[] = {
      {{71'230, 71'590}, {"71300", "71400", "71500"}},
      {{-0.013, 0.021}, {"-0.01", "0.00", "0.01", "0.02"}},
      {{0, 1.7e6}, {"0", "50万", "100万", "150万"}},
      {{0, 3.2e10}, {"0", "100亿", "200亿", "300亿"}},
      {{2e6, 2e6 + 30}, {"2000000", "2000010", "2000020", "2000030"}},
      {{500, 500}, {"495", "500", "505"}},
      {{198, 205}, {"-1%", "0%", "1%", "2%"}, 200},
      {{198, 205}, {}, 0},
  };
  for (const auto& [range, texts, base] : kCases) {
    const IndicatorPlot plot{.rect = kPlot, .range = range};
    // The third argument is the wanted distance in pixels.
    const std::vector<AxisLabel> labels = AxisLabelsOf(plot, base, 30);
    EXPECT_EQ(TextsOf(labels), texts);
    // Larger values have smaller y. Rounding to rows may cost one of the 30 pixels.
    for (size_t i = 1; i < labels.size(); ++i) EXPECT_GE(labels[i - 1].y - labels[i].y, 29);
  }
}

TEST_F(IndicatorDrawing, CurvesTakeTheLineColoursInTurnButForTheUsersOwn) {
  FormulaSettings settings = SettingsOf(FormulaNamed("MA"));
  settings.colors[1] = Color::kTeal;
  ASSERT_TRUE(SaveFormulaSettings(FormulaNamed("MA"), settings));
  const TestBars bars;
  // Candles use up no line colour, so the next one to hand out is unchanged.
  EXPECT_EQ(bars.Indicator("K").AssignLineColors(ThemeColor::kLine1), ThemeColor::kLine1);
  CVxIndex2 averages = bars.Indicator("MA");
  // Of the four averages the second has the user's colour and takes none. The others get kLine7,
  // kLine8 and, starting over, kLine1, which leaves kLine2 for the next indicator.
  EXPECT_EQ(averages.AssignLineColors(ThemeColor::kLine7), ThemeColor::kLine2);
  // Switched after the assignment, to show that the lines follow the theme while the user's teal
  // stays.
  SelectTheme(1);
  std::vector<std::optional<Color>> colors;
  for (const CVxIndexLine& line : averages.lines()) colors.push_back(line.GetColor());
  EXPECT_THAT(colors,
              ElementsAre(ThemeColors[ThemeColor::kLine7], Color::kTeal,
                          ThemeColors[ThemeColor::kLine8], ThemeColors[ThemeColor::kLine1]));
}

TEST_F(IndicatorDrawing, ReferenceLinesAndHandlesAppear) {
  TestBars bars = TestBars::OfCloses({10, 20, 30});
  CVxIndex2 index = bars.Indicator("K");
  // Bars one pixel wide, so a mark two pixels from the centre can only come from a handle.
  const IndicatorPlot plot = bars.Plot(index, kPlot, 1, 20);
  index.AddRefLine(25, 0);
  index.selected = true;
  const QImage image = OutputsOf(index, plot);
  const Color mark = ThemeColors[ThemeColor::kAxisText];
  EXPECT_EQ(PixelAt(image, {kPlot.right - 5, plot.Scale().Y(25)}), mark);
  // The reference line leaves the last column of the plot free.
  EXPECT_EQ(PixelAt(image, {kPlot.right - 1, plot.Scale().Y(25)}), Background());
  EXPECT_EQ(PixelAt(image, {plot.SlotCenter(0) - 2, plot.Scale().Y(10) - 2}), mark);
}

// On the bars that have a volume.
int AddSignalFormula() {
  Formula formula{{0, GbkView("SIGNAL")}};
  formula.lines = {{.kind = DrawKind::kBackdrop},
                   {.kind = DrawKind::kPicture, .text = "flag.png"},
                   {.kind = DrawKind::kFixedText, .text = "放量"}};
  formula.calculate = [](FormulaCalculation& c) {
    // The volume itself serves as the condition of the backdrop, the picture and the text.
    for (int line : {0, 1, 2}) c.Load(BarField::kVolume, line);
  };
  return AddFormula(formula);
}

TEST_F(IndicatorDrawing, BackgroundsAndTextsFollowTheirCondition) {
  AddSignalFormula();
  // The formula names its picture by a relative path, so it has to exist before anything is drawn.
  ASSERT_TRUE(MakeImage({4, 4}, Color::kTeal).save("flag.png"));
  TestBars bars = TestBars::OfCloses({1, 2, 3});
  bars.bars[1].volume = 1;
  CVxIndex2 candles = bars.Indicator("K");
  candles.next = std::make_unique<CVxIndex2>(bars.Indicator("SIGNAL"));
  const IndicatorPlot plot = bars.Plot(candles, kPlot);
  // The signal's cells are conditions and not prices, so the range remains that of the candles.
  EXPECT_EQ(plot.range, (ScaleRange{1, 3}));

  QImage image = MakeImage(kImageSize, Background());
  PlotCanvas canvas(image);
  candles.DrawBackgrounds(canvas, plot, ChainReach::kAlone);
  // The signal is not the first in the chain, but the text stays away for another reason: the last
  // bar has no volume yet.
  EXPECT_FALSE(candles.DrawInfoTexts(canvas, kPlot));
  EXPECT_TRUE(IsBlank(image));
  candles.DrawBackgrounds(canvas, plot, ChainReach::kChain);
  // The backdrop fills the slot down to the last row, while the picture sits at the bar's price.
  EXPECT_NE(PixelAt(image, {plot.SlotCenter(1), kPlot.bottom - 1}), Background());
  EXPECT_EQ(PixelAt(image, {plot.SlotCenter(1), plot.Scale().Y(2)}), Color::kTeal);
  EXPECT_EQ(PixelAt(image, {plot.SlotCenter(2), plot.Scale().Y(2)}), Background());

  bars.bars[2].volume = 1;
  // Only bar 2 changed, and the signal has to be calculated along with the candles it hangs on.
  candles.Calculate(bars.Data(), 2, ChainReach::kChain);
  // Cleared, so that the text alone makes the image differ from a blank one.
  image.fill(ToQColor(Background()));
  EXPECT_TRUE(candles.DrawInfoTexts(canvas, kPlot));
  EXPECT_FALSE(IsBlank(image));
}

TEST(IndicatorInstruments, AFormulaNamesThoseItReadsAndASourceItsOwn) {
  const TestStore store;
  ZqCalc_Init();
  const STKPTR first = STKPTR::FromIndex(0, 0), second = STKPTR::FromIndex(0, 1);
  Formula formula = *FormulaByNumber(1);
  // An instrument is named by its market's folder and its code, and must be found again from
  // these.
  formula.references = {{GetMarket(0)->folder(), GetNameRecord(second)->code.view()}};
  CVxIndex2 index;
  index.SetIndex(AddFormula(formula));
  EXPECT_TRUE(index.ReferencesInstrument(second));
  EXPECT_FALSE(index.ReferencesInstrument(first));
  // An unset instrument matches no reference.
  EXPECT_FALSE(index.ReferencesInstrument({}));
  {
    // Only a source with an instrument is listed, and only as long as it exists: the block's end
    // takes it off the list.
    const CVxDataReady unset({}, nullptr, kDayBars, {}), set(second, nullptr, kDayBars, {});
    EXPECT_THAT(CVxDataReady::InstrumentsInUse(), ElementsAre(second));
  }
  EXPECT_THAT(CVxDataReady::InstrumentsInUse(), ElementsAre());
}

}  // namespace
}  // namespace vexa
