// The intraday chart's minutes and ticks, from the simulator's trades to the screen.
#include <QDialog>

#include "core/settings/frame_options.h"
#include "core/settings/theme.h"
#include "journey/trend_journey.h"
#include "marketdata/block/block_group.h"
#include "marketdata/calendar/display_zone.h"
#include "quote/table/quote_table.h"
#include "shell/chrome/frame_chrome.h"
#include "shell/chrome/tool_bar.h"
#include "shell/menus/frame_menus.h"
#include "support/gui/modal_script.h"
#include "support/quote/table_user.h"
#include "support/shell/menu_user.h"
#include "ui/controls/edits/xp_edit.h"
#include "views/view_settings.h"

namespace vexa {
namespace {

using namespace std::chrono_literals;
using sim_stock::kCopper;
using sim_stock::kGold;

// Adds ways to tell a new render from a mere repaint and to read colours back from the painted
// chart.
class TrendChartJourney : public TrendJourney {
 protected:
  // Once it is painted.
  int Renders() {
    // Queued changes must be handled before the repaint, or the count would miss the render they
    // cause. A repaint without changes leaves the count as it was, which the tests rely on.
    DrainEvents();
    chart().surface().repaint();
    return chart().render_count();
  }

  // Replaces the whole set of flags and doesn't add to it, so 0 clears them all. The closing
  // Renders() brings the scene up to date before the caller reads it.
  void SetProperties(uint32_t flags) {
    ASSERT_TRUE(view_setting::kProperties.Set(static_cast<int>(flags)));
    Send(FrameHandle(), Msg::kViewOptionsChanged);
    Renders();
  }

  // Counts exact matches, so pixels blended at the edge of a line or text are left out. The tests
  // therefore compare with zero and not with a definite number.
  int CountPixels(const Rect& area, ThemeColor color) {
    const QImage image = chart().surface().grab(area).toImage();
    int count = 0;
    for (int y = 0; y < image.height(); ++y) {
      for (int x = 0; x < image.width(); ++x) {
        count += ToColor(image.pixelColor(x, y)) == ThemeColors[color];
      }
    }
    return count;
  }

  void ShowTicks(const SimStock& stock) {
    TypeText("0");
    Press(Qt::Key_Return);
    // The mode is awaited first, because the minute line already ends at the last price and
    // WaitForLine could succeed before the switch.
    ASSERT_TRUE(WaitUntil([&] { return chart().attr().InTickMode(); }));
    ASSERT_TRUE(WaitForLine(stock));
  }

  QString FirstShownTime() { return plot().time_text(0); }
};

TEST_F(TrendChartJourney, EnterOnARowShowsTheDaySoFarWhichTradesCarryOnAndEscapeLeaves) {
  auto& table = dynamic_cast<TReport&>(terminal_.active_view());
  // Puts the table's selection on copper, the row that Enter then opens.
  table.ShowStockOf(
      PreferredChartOf(StoredStock(kCopper), Blocks().FindBlockOfStock(StoredStock(kCopper))));
  Press(Qt::Key_Return);
  ASSERT_TRUE(WaitForLine(kCopper));
  EXPECT_EQ(plot().caption, "分时图");
  EXPECT_EQ(plot().reference, simulator_.Quote(kCopper).prev_settlement);
  ExpectMinutes(plot().runs.at(0), DayOf(kCopper));
  ToolBar& tools = terminal_.frame().chrome().tool_bar();
  EXPECT_TRUE(tools.Button(Tool::kCycleTrend).Down());

  const int last_slot = plot().LastSlot();
  const TrendPoint before = LastPoint();
  // WaitForLine looks for the simulator's last price, so a pushed price has to differ from the one
  // before it. Within the same minute the slot stays and its volume grows by 7.
  simulator_.PushPrice(kCopper, before.price + 50, 7);
  ASSERT_TRUE(WaitForLine(kCopper));
  EXPECT_EQ(plot().LastSlot(), last_slot);
  EXPECT_EQ(LastPoint().volume, before.volume + 7);

  // A minute later the trade opens the next slot, whose volume starts afresh: 3, not the earlier
  // volume plus 3.
  simulator_.AdvanceClock(1min);
  simulator_.PushPrice(kCopper, before.price - 30, 3);
  ASSERT_TRUE(WaitForLine(kCopper));
  EXPECT_EQ(plot().LastSlot(), last_slot + 1);
  EXPECT_EQ(plot().time_text(last_slot + 1), "09:37");
  EXPECT_EQ(LastPoint().volume, 3);

  const int renders = Renders();
  // More than a minute passes without a trade, and the chart must not render again for it.
  terminal_.PassSeconds(70);
  EXPECT_EQ(Renders(), renders);

  Press(Qt::Key_Escape);
  EXPECT_EQ(terminal_.active_view().type(), ViewType::kReport);
  EXPECT_FALSE(tools.Button(Tool::kCycleTrend).Down());
}

TEST_F(TrendChartJourney, TheCrossHairReadsTheMinutesWithoutRenderingThem) {
  ASSERT_TRUE(Open(kCopper));
  const SimDay day = DayOf(kCopper);
  const IDS& name = *GetNameRecord(StoredStock(kCopper));
  // Takes an index into the simulator's minutes, whose raw integer prices ToPrice converts to
  // displayed ones. Row 2 is the change from the previous settlement, not from the previous
  // minute.
  const auto expect_minute = [&](size_t index, const QString& time) {
    const DataWindow window = chart().input().Readout().data_window().value();
    const SimBar& minute = day.minutes.at(index);
    EXPECT_EQ(window.heading, time);
    EXPECT_EQ(window.rows.at(0).value.toDouble(), name.ToPrice(minute.close));
    EXPECT_EQ(window.rows.at(2).value.toDouble(), name.ToPrice(minute.close - day.prev_settlement));
    EXPECT_EQ(window.rows.at(4).value.toDouble(), minute.volume);
    EXPECT_EQ(window.rows.at(5).value.toUInt(), minute.open_interest);
  };
  const int renders = Renders();

  // The first press lands on the last minute, 09:36, and the next two step back to 09:34, which is
  // size() - 3.
  for (int presses = 0; presses < 3; ++presses) Press(Qt::Key_Left);
  expect_minute(day.minutes.size() - 3, "09:34");
  const TrendReadout readout = chart().input().Readout();
  EXPECT_EQ(readout.tags().at(1).text, readout.data_window()->rows[0].value);
  EXPECT_EQ(readout.legend().at(0).text, "价格 " + readout.tags().at(1).text);

  QWidget& surface = chart().surface();
  // Slot 0 holds the auction, so slot 60 is minutes[59]: sixty minutes after 21:00, that is 22:00.
  const QPoint ten_at_night(chart().scene().XOf(60), 100);
  MoveMouse(surface, ten_at_night);
  expect_minute(59, "22:00");
  EXPECT_EQ(chart().input().Readout().cross(), ten_at_night);
  // Right of the line's end, it stays on the last minute.
  MoveMouse(surface, QPoint(chart().GetChartRect().right - 2, 100));
  expect_minute(day.minutes.size() - 1, "09:36");

  Press(Qt::Key_Escape);
  EXPECT_FALSE(chart().input().cursor());
  DoubleClick(surface, ten_at_night);
  expect_minute(59, "22:00");
  // Moving, hiding and showing the cross-hair has repainted the chart but not rendered it anew.
  EXPECT_EQ(Renders(), renders);

  ChooseFromMainMenu(terminal_.frame(), {"系统", "时区设定", "东京"});
  // Tokyo is an hour ahead of Beijing, so the same minute now reads 23:00.
  expect_minute(59, "23:00");
}

TEST_F(TrendChartJourney, TicksZoomAndScrollAndFollowTheNewestUnlessScrolledBack) {
  ASSERT_TRUE(Open(kGold));
  ShowTicks(kGold);
  EXPECT_EQ(plot().caption, "闪电图");
  EXPECT_TRUE(terminal_.frame().chrome().tool_bar().PeriodButton(ChartCycle::kTick).Down());
  EXPECT_THAT(chart().MinuteTable(), testing::IsEmpty());

  const size_t shown = plot().runs.at(0).points.size();
  for (int presses = 0; presses < 5; ++presses) Press(Qt::Key_Up);
  EXPECT_EQ(chart().ticks().zoom(), 6);
  // A copy, as the plot changes with the scrolling below. It must be shorter than before, since
  // fewer ticks fit at a higher zoom.
  const std::vector<TrendPoint> newest = plot().runs.at(0).points;
  ASSERT_LT(newest.size(), shown);

  Press(Qt::Key_Left, Qt::ShiftModifier);
  // Shift scrolls by half of what is shown. With 101 points the new last one is newest[101 - 1 -
  // 50], the point at index 50.
  EXPECT_EQ(LastPoint(), newest[newest.size() - 1 - newest.size() / 2]);
  Press(Qt::Key_Left, Qt::ControlModifier);
  const std::vector<TrendPoint> earlier = plot().runs.at(0).points;
  simulator_.PushPrice(kGold, newest.back().price + 2, 900);
  // Waits for the store and not for the line: a chart that is scrolled back doesn't end at the
  // last price, so WaitForLine would time out.
  ASSERT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator_, kGold); }));
  DrainEvents();
  EXPECT_EQ(plot().runs.at(0).points, earlier);

  // Back at the right end the chart follows again, and the tick of 900 that came in meanwhile is
  // its last point.
  for (int presses = 0; presses < 2; ++presses) Press(Qt::Key_Right, Qt::ControlModifier);
  EXPECT_TRUE(chart().ticks().following());
  EXPECT_EQ(LastPoint().volume, 900);
  EXPECT_NEAR(LastPoint().average, simulator_.Quote(kGold).average, 1);

  ASSERT_TRUE(view_setting::kTickZoom.Set(0));
  Send(FrameHandle(), ChartSettingChanged{ChartSetting::kTickZoom});
  EXPECT_EQ(plot().pitch, 1);
  SetProperties(kNoTickAverageProperty);
  EXPECT_EQ(LastPoint().average, 0);
}

TEST_F(TrendChartJourney, PropertiesAndTheAverageMethodShowAtOnce) {
  ASSERT_TRUE(Open(kCopper));
  // Fetches the scene anew at each use, so a comparison reads the state after the latest render.
  // The values to compare with later are copied out.
  const auto scene = [this]() -> const TrendScene& { return chart().scene(); };
  const Rect volumes = scene().layout().volume;
  // In a centred scale the reference lies midway: with a reference of 100 and a top of 110, the
  // bottom is 90 and the sum 200.
  EXPECT_EQ(scene().scale().top + scene().scale().bottom, 2 * plot().reference);
  EXPECT_LT(scene().layout().interest.bottom, volumes.bottom);
  EXPECT_EQ(CountPixels(volumes, ThemeColor::kRising), 0);
  EXPECT_GT(CountPixels(chart().GetChartRect(), ThemeColor::kTrendFill), 0);

  const double centred_span = scene().scale().Span();
  SetProperties(kTrendNotCentredProperty | kTintedVolumeProperty | kInterestNotRaisedProperty |
                kEnterDoesNotCycleProperty);
  // Without centring, the scale needn't mirror the larger move on the other side of the reference,
  // so it covers less.
  EXPECT_LT(scene().scale().Span(), centred_span);
  EXPECT_EQ(scene().layout().interest, volumes);
  EXPECT_GT(CountPixels(volumes, ThemeColor::kRising), 0);
  EXPECT_GT(CountPixels(volumes, ThemeColor::kFalling), 0);
  // With this property set, Enter shows and hides the cross-hair instead of going on to the
  // K-lines.
  Press(Qt::Key_Return);
  EXPECT_TRUE(chart().input().cursor());
  Press(Qt::Key_Return);
  EXPECT_FALSE(chart().input().cursor());

  const double servers = LastPoint().average;
  FrameMenus& menus = terminal_.frame().menus();
  menus.Item(MenuId::kServerAverage).Click();
  Renders();
  EXPECT_NEAR(LastPoint().average, servers, 1);
  menus.Item(MenuId::kAverageByAccumulatedCount).Click();
  Renders();
  EXPECT_GT(std::abs(LastPoint().average - servers), 1);

  // With the flags cleared, Enter cycles to the K-lines again.
  SetProperties(0);
  Press(Qt::Key_Return);
  EXPECT_EQ(terminal_.active_view().type(), ViewType::kKLine);
}

TEST_F(TrendChartJourney, ASavedPageComesBackWithItsModeAndItsWindows) {
  ASSERT_TRUE(Open(kGold));
  ShowTicks(kGold);
  {
    // The script has to be in place before the menu opens, and the braces end it before the main
    // menu is used.
    ModalScript script;
    script.OnMenu({"视图组合", "一图组合"});
    OpenContextMenu(chart());
  }
  EXPECT_EQ(chart().GetChartRect().bottom, chart().height() - 17);
  ChooseFromMainMenu(terminal_.frame(), {"系统", "另存页面"}, [](QDialog& dialog) {
    dialog.findChild<TXPEdit*>("Edit1")->setText("闪电");
    dialog.accept();
  });

  ASSERT_TRUE(terminal_.Restart());
  // The calls to chart() below look up the active view again, so they reach the one created after
  // the restart.
  ASSERT_TRUE(WaitForLine(kGold));
  EXPECT_TRUE(chart().attr().InTickMode());
  EXPECT_TRUE(chart().scene().layout().volume.IsEmpty());
}

TEST_F(TrendChartJourney, ALinkedChartFollowsTheTable) {
  TMultiViewMain& page = terminal_.page();
  auto& table = dynamic_cast<TReport&>(terminal_.active_view());
  page.RunPaneCommand(Msg::kSplitVertically, table);
  // The split adds its pane at the end of the list, and gold's chart replaces the view there.
  auto& linked = dynamic_cast<TRendForm&>(page.ReplaceView(
      *page.views().back(), PreferredChartOf(StoredStock(kGold), BlockId::kFirst)));
  linked.set_linked(true);
  table.set_linked(true);
  // The keys must go to the table and not to the chart beside it.
  table.Activate();
  DrainEvents();

  Press(Qt::Key_Down);
  Press(Qt::Key_Return);
  // If the table had moved to gold, the chart would match from the start and the wait below would
  // prove nothing.
  ASSERT_NE(table.attr().stock, StoredStock(kGold));
  EXPECT_TRUE(WaitUntil(
      [&] { return linked.scene().plot().stock == table.attr().stock && linked.HasTrendData(); }));
}

TEST_F(TrendChartJourney, ANewTradingDayClearsTheChart) {
  ASSERT_TRUE(Open(kCopper));
  simulator_.RollDay();
  // Waits for the new date on the axis and also for the new day's quote, since the reference
  // checked below comes with it.
  ASSERT_TRUE(WaitUntil([&] {
    return chart().days().Axes().at(0).trading_date() == DateTimeFields(2026, 3, 12) &&
           StoreHasQuote(simulator_, kCopper);
  }));
  DrainEvents();
  EXPECT_FALSE(chart().HasTrendData());
  EXPECT_EQ(plot().reference, simulator_.Quote(kCopper).prev_settlement);
  // The empty chart still draws its grid, on the new reference.
  EXPECT_GT(CountPixels(chart().GetChartRect(), ThemeColor::kChartGrid), 0);

  simulator_.PushPrice(kCopper, plot().reference + 100, 2);
  EXPECT_TRUE(WaitForLine(kCopper));
}

}  // namespace
}  // namespace vexa
