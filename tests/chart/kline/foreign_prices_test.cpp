// A chart with foreign and domestic contracts shows all of them in one unit.
#include "chart/chart_lines.h"
#include "chart/kline/bar_list.h"
#include "chart/kline/kline_chart.h"
#include "chart/kline/model/ref_line_file.h"
#include "chart/kline/model/zone_statistics.h"
#include "chart/kline/paint/kline_floating.h"
#include "chart/kline/paint/kline_legends.h"
#include "chart/panel/info_panel.h"
#include "chart/panel/quote_block.h"
#include "support/calc/calc_scope.h"
#include "support/marketdata/history_aids.h"
#include "support/marketdata/test_store.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "support/views/test_page.h"

namespace vexa {
namespace {

constexpr GbkView kCopper = "010101";
constexpr GbkView kComexCopper = "HG05";
// Dollars per pound into yuan per ton, by forfur.ini and forex.ini.
constexpr double kPerTon = 2204.62 * 7.10;

std::vector<TestMarket> MarketsOfTwoUnits() {
  // The sample markets are joined by one whose contracts have four decimals, so a stored 48690 is
  // a price of 4.869.
  std::vector<TestMarket> markets = SampleMarkets();
  markets.push_back(
      MakeMarket(3000, "COMEX", MarketKind::kForeignFutures,
                 {MakeStockType(StockKind::kForeignFuture, "METAL")},
                 {{"HG03", "美铜03", "", 0, 4}, {Gbk(kComexCopper), "美铜05", "", 0, 4}}));
  return markets;
}

// Holds two day bars for each contract and opens a chart on one of them, in its own unit or
// converted. The page is declared after the store and the registries because its charts use both.
class ForeignPrices : public testing::Test {
 protected:
  ForeignPrices() {
    ZqCalc_Init();
    const struct {
      // Stored whole numbers, each in its contract's own decimals: 400000 is 4000.00 for 000300,
      // while 72825 is the price itself.
      GbkView code;
      int32_t close;
    } closes[] = {{kCopper, 72825}, {"000300", 400000}, {"HG03", 48000}, {kComexCopper, 48690}};
    for (const auto& [code, close] : closes) {
      WriteBars(store_.Stock(code), KLineFileType::kDay,
                {{{2026, 10, 9}, close, close, close, close, 100, 50},
                 {{2026, 10, 12}, close, close + 10, close - 10, close, 100, 50}});
    }
  }

  static ViewFactory Factory() {
    ViewFactory factory;
    factory.Register<TTechForm>(ViewType::kKLine);
    return factory;
  }

  TTechForm& chart() { return static_cast<TTechForm&>(page_.active()); }
  KLineModel& model() { return chart().model(); }

  // The chart opens unconverted, and the conversion is switched on by a click where a case wants
  // it. The last grab paints the chart, so that layout and scales are there to be read.
  void Open(GbkView code, bool converted) {
    VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kKLine);
    attr.stock = store_.Stock(code);
    page_.Show(attr).setFocus();
    if (converted) ClickConversion();
    chart().grab();
  }

  void ClickConversion() {
    // The zone's rectangle comes from what the block shows, so the chart must be open before this
    // is called.
    QuoteBlock& block = chart().panel().quote_block();
    Click(block, block.shown().zones[quote_zone::kConversion].rect.Center());
    chart().InitView();
  }

  void Pick(Command command, const PickedStock& picked) {
    // The command takes its stock from the page, so the pick has to be in place before it runs.
    page_.stock_to_pick = picked;
    chart().RunCommand(command);
    chart().grab();
  }

  std::string LastOfLegend() {
    // The spread is the last run of the last entry in the main pane's legend.
    return LegendOf(model(), 0, {}).back().runs.back().text.trimmed().toStdString();
  }

  TestStore store_{MarketsOfTwoUnits(), CoreHome::Content::kShipped};
  CalcScope registries_;
  ScriptedPrompts prompts_;
  TestPage page_{Factory()};
};

TEST_F(ForeignPrices, StandBesideDomesticOnesInTheChartsUnit) {
  // In yuan, 4.869 * 15652.802 is 76213.49, and less 72825 that leaves 3388. In dollars, 72825 /
  // 15652.802 is 4.6525, and the spread is 0.2165. The index 000300 has no weight to convert, so
  // its 4000 is taken as it stands.
  const struct {
    GbkView own;
    bool converted;
    GbkView other;
    // As the chart has them.
    double own_price, other_price;
    const char* spread;
  } cases[] = {
      {kComexCopper, true, kCopper, 4.869 * kPerTon, 72825, "3388"},
      {kComexCopper, false, kCopper, 4.869, 72825 / kPerTon, "0.2165"},
      {kCopper, false, kComexCopper, 72825, 4.869 * kPerTon, "-3388"},
      {kComexCopper, true, "HG03", 4.869 * kPerTon, 4.8 * kPerTon, "1080"},
      {kComexCopper, false, "HG03", 4.869, 4.8, "0.0690"},
      {kComexCopper, false, "000300", 4.869, 4000, "-3995.1310"},
  };
  for (const auto& [own, converted, other, own_price, other_price, spread] : cases) {
    SCOPED_TRACE(testing::Message() << own.bytes() << converted << other.bytes());
    Open(own, converted);
    Pick(Command::kOverlay, {.stock = store_.Stock(other), .relative_axis = false});
    EXPECT_EQ(LastOfLegend(), spread);
    const KLineOverlay& overlay = model().overlays()[0];
    const auto last = [](const CVxIndex2& index) {
      return index.lines()[0].GetValue(CandleSeries::kClose, index.PointCount() - 1);
    };
    EXPECT_DOUBLE_EQ(last(model().panes().Head(0)), own_price);
    EXPECT_DOUBLE_EQ(last(*overlay.indicator), other_price);
    // With the relative axis off, both contracts share one scale.
    EXPECT_EQ(model().PlotOf(overlay).range, model().PlotOf(0).range);

    Pick(Command::kArbitrage, {.stock = store_.Stock(other),
                               .price = PickedStock::Price::kClose,
                               .comparison = PickedStock::Comparison::kSpread});
    // Point 1 is the second and last day. The spread and the ratio are reckoned from the prices as
    // the chart has them, after conversion.
    EXPECT_NEAR(model().panes().Head(0).lines()[0].GetValue(0, 1), own_price - other_price, 1e-9);
    EXPECT_DOUBLE_EQ(model().arbitrage().RatioAt(1), own_price / other_price);
  }
}

TEST_F(ForeignPrices, AreWrittenInTheChartsUnitAndKeptInTheContracts) {
  Open(kComexCopper, true);
  const QString close = "76213";
  const PlotScale scale = model().PlotOf(0).Scale();
  // The row is a whole pixel, so a price read back from it may be a little off; hence the
  // tolerances below.
  const int row = scale.Y(4.869 * kPerTon);
  EXPECT_NEAR(CrossValueText(model(), row).toDouble(), close.toDouble(), 1);
  EXPECT_EQ(KLineBarList(model().data(), chart()).CellAt(4, 1).text, close);
  EXPECT_EQ(ZoneStatistics::Of(model().data().bars(), model().data().stock(), AgentKind::kDays,
                               model().data().prices())
                .close,
            close);

  // The price pane and the line context take prices in the contract's unit, 4.869 and not 76213,
  // yet must find the same row as the converted scale.
  EXPECT_EQ(chart().GetPricePane()->y_of(4.869), row);
  EXPECT_NEAR(chart().GetPricePane()->price_at(row), 4.869, 1e-4);
  CLineContext lines;
  ASSERT_TRUE(chart().BuildLineContext(lines, 0));
  EXPECT_EQ(lines.YOf(4.869), row);

  // The same level in both units: 4.5 with four places, and 70437.609 with none. Saving with the
  // chart's prices turns it back into the contract's unit, so that loading without them gives 4.5.
  const IndexRefLine level{4.5, 4}, shown{4.5 * kPerTon, 0};
  ASSERT_TRUE(SaveRefLines(model().data().stock(), {&shown, 1}, model().data().prices()));
  EXPECT_THAT(LoadRefLines(model().data().stock()), testing::ElementsAre(level));
  EXPECT_THAT(LoadRefLines(model().data().stock(), model().data().prices()),
              testing::ElementsAre(shown));
}

}  // namespace
}  // namespace vexa
