// The chart on a page of its own, without a server.
#include "trend/trend_chart.h"

#include <gmock/gmock.h>

#include "core/keys/commands.h"
#include "core/settings/theme.h"
#include "drawing/model/line_context.h"
#include "marketdata/calendar/display_zone.h"
#include "marketdata/market/market_table.h"
#include "platform/gui/paint/image.h"
#include "support/calc/calc_scope.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"
#include "support/ui/user.h"
#include "support/views/test_page.h"
#include "trend/paint/trend_grid.h"
#include "trend/paint/trend_painter.h"
#include "trend/paint/trend_readout.h"

namespace vexa {
namespace {

// Stored prices are whole numbers. WriteDay uses this one as both the previous settlement and the
// previous close, so a minute priced at 70000 reads as no change.
constexpr int32_t kCopperReference = 70000;
// Monday 12 October at ten, as a night market's clock has it.
constexpr DateTimeFields kMondayAtTen(2026, 10, 9, 34, 0);

ViewFactory TrendFormFactory() {
  ViewFactory factory;
  factory.Register<TRendForm>(ViewType::kTrend);
  return factory;
}

// Opens a copper chart over a store of written prices. The members stand in this order because the
// page is built last and destroyed first, so its charts are gone before the store is.
class TrendFormTest : public testing::Test {
 protected:
  // One price a minute, from `reference` upwards.
  static void WriteDay(GbkView code, int32_t reference, int count, const DateTimeFields& clock) {
    SetMarketClock(TestStore::Stock(code), clock);
    QuoteRecord& quote = TestStore::Quote(code);
    quote.prev_settlement = quote.prev_close = reference;
    std::vector<TrendRecord> minutes;
    for (int i = 0; i < count; ++i) {
      // The volume is the day's total so far, so each minute adds ten. The average stays at the
      // reference while the price climbs: copper's 301 minutes run from 70000 to 70300.
      minutes.push_back({.price = reference + i, .volume = 10.0 * i, .average = reference});
    }
    WriteTrend(TestStore::Stock(code), minutes);
  }

  TRendForm& OpenCopper() {
    // The night takes slots 0 to 240 and 09:01 is slot 241, so the last of the 301 minutes, slot
    // 300, is 10:00, just where the clock stands.
    WriteDay("010101", kCopperReference, 301, kMondayAtTen);
    VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kTrend);
    attr.stock = store_.Stock("010101");
    return dynamic_cast<TRendForm&>(page_.Show(attr));
  }

  void Overlay(TRendForm& chart, GbkView code) {
    // This is the page's answer when the command asks for a stock, so it has to be set before the
    // command runs.
    page_.stock_to_pick = PickedStock{store_.Stock(code)};
    chart.RunCommand(Command::kOverlay);
  }

  TestStore store_{TempHome::Content::kShipped};
  CalcScope calculators_;
  TestPage page_{TrendFormFactory()};
};

TEST_F(TrendFormTest, TheMinuteTableIsOfTheLastDayAndCountsItsHoursOn) {
  constexpr int kTokyo = 2;
  // Another display zone is chosen to show that the table keeps to the market's own hours: the
  // first minute is still 21:00.
  CReferMgr::GetInstance().SelectReference(kTokyo);
  TRendForm& chart = OpenCopper();
  chart.HistoryRecall(1);
  const std::vector<TrendMinute> table = chart.MinuteTable();
  ASSERT_EQ(table.size(), 466U);
  // With one day recalled there are two side by side, so the last one starts at the middle.
  // `right` lies just outside the chart, hence the `- 1` for the last minute.
  EXPECT_NEAR(table.front().x, chart.GetChartRect().Center().x(), 1);
  EXPECT_EQ(table.back().x, chart.GetChartRect().right - 1);
  // Hours count on past midnight: 33 is 24 + 9. The x is compared with itself, so just the hour
  // and the minute are tested.
  EXPECT_EQ(table[241], (TrendMinute{table[241].x, 33, 1}));

  EXPECT_EQ(chart.GetChartStartTime(table.front()), PackedDateTime(2026, 10, 9, 21, 0));
  // Hour 33 of Friday's session falls on Monday the 12th, not on Saturday, because the morning
  // part belongs to the next trading day.
  EXPECT_EQ(chart.GetChartStartTime(table[241]), PackedDateTime(2026, 10, 12, 9, 1));
}

TEST_F(TrendFormTest, PricesFillTheRowsOfTheirWindow) {
  TRendForm& chart = OpenCopper();
  const IDS& name = store_.Record("010101");
  const auto [top, bottom] = chart.scene().scale();
  // Prices get two thirds of what is left of the height after 52 pixels, below an offset of 35. A
  // chart 352 high would end them on row 300 * 2 / 3 + 35 = 235.
  const int area_bottom = static_cast<int>((chart.height() - 52) * (2.0F / 3) + 35);
  EXPECT_EQ(chart.PriceToY(name.ToPrice(top)), 36);
  EXPECT_EQ(chart.PriceToY(name.ToPrice(bottom)), area_bottom);
  for (int y = 36; y <= area_bottom; ++y) ASSERT_NEAR(chart.PriceToY(chart.YToPrice(y)), y, 1);
}

TEST_F(TrendFormTest, ADrawnLineLiesOnTheRowWhereTheCurveHasItsPrice) {
  TRendForm& chart = OpenCopper();
  CLineContext context{.divisor = 1};
  ASSERT_TRUE(chart.BuildLineContext(context, 0));
  for (const TrendPoint& point : chart.scene().plot().runs[0].points) {
    // Exact equality is asked for, as even one row of difference would part a drawn line from the
    // curve it was laid on.
    ASSERT_EQ(context.YOf(point.price), chart.scene().YOf(point.price));
  }
}

TEST_F(TrendFormTest, AMinuteOfAnEarlierDayHasItsOwnReferenceAndItsCalendarDate) {
  const STKPTR copper = store_.Stock("010101");
  TRendForm& chart = OpenCopper();
  const RecordFile file = HisTrendFile(*GetMarket(copper.market), "010101", {2026, 10, 8});
  // The file carries its own settlement: 60600 against 60000 is +1.00%. The last day's prices
  // start at 70000 and stay measured against 70000; against 60000 they would show about +16.67%.
  const TrendFileHeader header{.day = {.prev_settlement = 60000}};
  const std::vector<HisTrendRecord> minutes(300, {.price = 60600, .volume = 1});
  ASSERT_TRUE(file.WriteHeader(ByteView::Of(header)) &&
              file.WriteFrom(0, ByteView::OfAll(minutes)));
  chart.HistoryRecall(1);
  const auto percent_at = [&](int slot) {
    return TrendReadout(chart.scene(), TrendCursor{slot}).data_window()->rows[3].value;
  };
  EXPECT_EQ(percent_at(5), "+1.00%");
  EXPECT_EQ(percent_at(465 + 1), "0.00%") << "not against the earlier day's";
  EXPECT_EQ(chart.scene().plot().time_text(3), "10-08 21:03");
  EXPECT_EQ(chart.scene().plot().time_text(250), "10-09 09:10");
}

TEST_F(TrendFormTest, AskingForAnOverlayLeavesTheChartUntilOneIsChosen) {
  TRendForm& chart = OpenCopper();
  chart.HistoryRecall(1);
  // With nothing to pick, the question ends without a choice, and the recalled day must survive
  // it.
  page_.stock_to_pick.reset();
  chart.RunCommand(Command::kOverlay);
  EXPECT_TRUE(chart.days().recalled());
  Overlay(chart, "010102");
  EXPECT_FALSE(chart.days().recalled());
  EXPECT_EQ(chart.scene().plot().overlays.size(), 1U);
}

TEST_F(TrendFormTest, MoreDaysMoveNeitherTheCrossHairNorAnOverlay) {
  TRendForm& chart = OpenCopper();
  const auto minute = [&chart] {
    return chart.scene().plot().time_text(chart.input().cursor()->slot);
  };
  chart.setFocus();
  PressKey(Qt::Key_Right);
  const QString before = minute();
  PressKey(Qt::Key_Down);
  EXPECT_EQ(chart.days().range().days, 2);
  // An earlier day in front may shift the slot numbers, so the time of day is compared instead.
  // The last section drops a date: "10-09 09:10" gives "09:10".
  EXPECT_EQ(minute().section(' ', -1), before);

  Overlay(chart, "010102");
  EXPECT_EQ(minute().section(' ', -1), before);
  PressKey(Qt::Key_Down);
  EXPECT_EQ(chart.scene().plot().overlays.size(), 1U);
}

TEST_F(TrendFormTest, TimeLabelsNeverOverlapAndTheWeightierOnesStay) {
  TRendForm& chart = OpenCopper();
  for (const int tag : {0, 2, 9}) {
    chart.HistoryRecall(tag);
    for (int width = 0; width < 2000; width += 57) {
      const TrendScene scene({.size = {width, 400}, .stock = chart.loaded_stock()},
                             [&](int inner) { return chart.days().Plot({}, inner, {}); });
      std::vector<TimeLabel> labels = PlaceTimeLabels(scene);
      // Once the labels are sorted by their left edges, comparing neighbours is enough to show
      // that no two overlap.
      std::ranges::sort(labels, {}, [](const TimeLabel& label) { return label.rect.left; });
      for (size_t i = 1; i < labels.size(); ++i) {
        ASSERT_LT(labels[i - 1].rect.right, labels[i].rect.left);
      }
      const auto is_date = [](const auto& label) {
        return label.mark->kind == TimeMark::Kind::kDay;
      };
      // Dates are counted only where several days are shown and there is room for them. The first
      // width tested is then 1026, and tag 9 must still show ten dates.
      if (tag == 0 || width < 1000) continue;
      ASSERT_EQ(std::ranges::count_if(labels, is_date), tag + 1);
    }
  }
}

TEST_F(TrendFormTest, SixOthersLieOverItEachOnceAndOneOfAnotherDayDrawsNothing) {
  TRendForm& chart = OpenCopper();
  WriteDay("040112", 4000, 31, {2026, 10, 12, 10, 0});
  WriteDay("000300", 4000, 241, {2026, 10, 9, 15, 0});
  // The chart's own stock and the second 040112 add nothing. Six others follow in order up to
  // 030105, so 600000 finds no place left.
  for (const char* code :
       {"010101", "040112", "040112", "000300", "010102", "010902", "030101", "030105", "600000"}) {
    Overlay(chart, Gbk(code));
  }
  const TrendPlot& plot = chart.scene().plot();
  ASSERT_EQ(plot.overlays.size(), 6U);
  EXPECT_EQ(plot.overlays.back().stock, store_.Stock("030105"));
  // This overlay has 31 minutes ending at 10:00, so it starts at 09:30 and ends in the same slot
  // as copper. The next one's clock stands on the 9th, so it keeps its place but has no points.
  EXPECT_EQ(plot.time_text(plot.overlays[0].run.first), "09:30");
  EXPECT_EQ(plot.overlays[0].run.end(), plot.runs[0].end());
  EXPECT_THAT(plot.overlays[1].run.points, testing::IsEmpty());

  chart.HistoryRecall(1);
  // Recalling a day must also let go of the overlays' stocks, leaving none but copper in use.
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), testing::Each(store_.Stock("010101")));
}

TEST_F(TrendFormTest, ThePrintLookHasNoFill) {
  TRendForm& chart = OpenCopper();
  for (const bool printing : {false, true}) {
    TrendLook look = chart.scene().look();
    look.printing = printing;
    const TrendScene scene(look, [&](int) { return chart.scene().plot(); });
    QImage image = MakeImage(look.size, ThemeColors[ThemeColor::kBackground]);
    {
      Canvas canvas(&image);
      PaintTrend(canvas, scene);
    }
    // The pixel is just above the bottom of the price area, under the curve at slot 10. The image
    // starts out in the background colour, so in print it must be left unpainted.
    EXPECT_EQ(PixelAt(image, {scene.XOf(10), scene.layout().price.bottom - 2}),
              ThemeColors[printing ? ThemeColor::kBackground : ThemeColor::kTrendFill]);
  }
}

}  // namespace
}  // namespace vexa
