// A K-line chart under random input and quotes must show what a freshly loaded one would.
// VEXA_KLINE_SEEDS=N runs so many seeds.
#include "chart/kline/input/kline_periods.h"
#include "chart/kline/model/kline_page_data.h"
#include "journey/faults/dice.h"
#include "journey/kline_journey.h"
#include "platform/os/format.h"
#include "sim/market/market.h"
#include "support/marketdata/history_aids.h"

namespace vexa {
namespace {

// Takes a K-line chart through 150 random steps per seed and checks that its incrementally kept
// state equals that of a second model loaded from nothing. Act makes one random change,
// ExpectPanesTile checks the layout after it, and ExpectAsIfLoadedAfresh compares lines, bars and
// overlays after steps 0, 5, 10 and so on. All choices come from one dice seeded by the test
// parameter, so adding, dropping or reordering a draw changes the rest of every seed's run.
constexpr int kRandomKLineSteps = 150;
const SimStock kChartedStocks[] = {sim_stock::kCopper, sim_stock::kGold, sim_stock::kIndexFuture,
                                   sim_stock::kPingAnBank};

// The sizes are asserted first because the loops index the kept indicator by the bounds of the
// fresh one.
void ExpectSameLines(const CVxIndex2& kept, const CVxIndex2& fresh) {
  ASSERT_EQ(kept.PointCount(), fresh.PointCount());
  ASSERT_EQ(kept.lines().size(), fresh.lines().size());
  for (size_t line = 0; line < fresh.lines().size(); ++line) {
    for (int point = 0; point < fresh.PointCount(); ++point) {
      const double wanted = fresh.lines()[line].GetValue(0, point);
      // The tolerance is absolute near zero and relative for large values: a wanted 60000 allows
      // about 0.06, a wanted 0 allows 0.000001.
      ASSERT_NEAR(kept.lines()[line].GetValue(0, point), wanted, 1e-6 * (1 + std::abs(wanted)))
          << fresh.GetFormulaName().ToQString().toStdString() << " at " << point;
    }
  }
}

class RandomKLine : public KLineJourney, public testing::WithParamInterface<int> {
 protected:
  void Act() {
    const SimStock stock = dice_.Pick(kChartedStocks);
    // Repeated entries are weights: three of the ten are trades and two are key presses. The stock
    // is drawn beforehand even if the chosen act does not use it.
    const std::function<void()> acts[] = {
        [&] { PressAnyKey(); },
        [&] { PressAnyKey(); },
        [&] { UseMouse(); },
        [&] { Trade(); },
        [&] { Trade(); },
        [&] { Trade(); },
        [&] { simulator_.AdvanceClock(std::chrono::seconds(dice_.Below(200)), Prices::kMove); },
        [&] { terminal_.frame().resize(400 + dice_.Below(700), 250 + dice_.Below(500)); },
        [&] { ChangeFormulas(); },
        [&] { ChangeSeries(stock); },
    };
    dice_.Pick(acts)();
    DrainEvents();
  }

  void PressAnyKey() {
    constexpr Qt::Key kKeys[] = {Qt::Key_Left, Qt::Key_Right, Qt::Key_Up, Qt::Key_Down,
                                 Qt::Key_Delete};
    constexpr Qt::KeyboardModifier kModifiers[] = {Qt::NoModifier, Qt::ShiftModifier,
                                                   Qt::ControlModifier};
    // The answer is set before the key is pressed, so that a question raised by the key does not
    // hold up the run.
    terminal_.prompts().WillAnswer(Answer::kYes);
    chart().setFocus();
    PressKey(dice_.Pick(kKeys), dice_.Pick(kModifiers));
  }

  // Straight up or down, so that no menu opens.
  void UseMouse() {
    QWidget& surface = chart().surface();
    // Each call draws a new height below the title, so press, move and release usually lie at
    // different heights while x stays the same.
    const auto any_y = [&] {
      return KLineLayout::kTitleHeight + dice_.Below(model().layout().Plots().Height());
    };
    const int x = dice_.Below(surface.width());
    // Half of the drags start exactly on the top edge of a pane, a row that a random height would
    // seldom hit. For pane 0 that is the top of the plots.
    const int divider = model().layout().Pane(dice_.Below(model().panes().count())).top;
    if (dice_.OneIn(3)) return DoubleClick(surface, QPoint(x, any_y()));
    PressMouse(surface, QPoint(x, dice_.OneIn(2) ? divider : any_y()));
    MoveMouse(surface, QPoint(x, any_y()));
    ReleaseMouse(surface, QPoint(x, any_y()));
  }

  void Trade() {
    const SimStock stock = dice_.Pick(kChartedStocks);
    // The price moves by -80 to 80 in steps of 20: a draw of 0 gives -80, 4 leaves it as it was
    // and 8 gives 80.
    simulator_.PushPrice(stock, simulator_.Quote(stock).last + (dice_.Below(9) - 4) * 20, 2);
    simulator_.Trade(3);
    if (dice_.OneIn(2)) terminal_.PassSeconds(1);
  }

  void ChangeFormulas() {
    // Pane counts and formula numbers both start at 1, hence the 1 added to each draw.
    if (dice_.OneIn(3)) return chart().commands().SetPaneCount(1 + dice_.Below(kMaxChartWindows));
    chart().SetPaneIndicator(FormulaByNumber(1 + dice_.Below(ZqCalc_GetIndexCount()))->name);
  }

  void ChangeSeries(const SimStock& stock) {
    constexpr ChartCycle kPeriods[] = {ChartCycle::kMinute1, ChartCycle::kMinute3, ChartCycle::kDay,
                                       ChartCycle::kWeek};
    const STKPTR stored = StoredStock(stock);
    const std::function<void()> changes[] = {
        [&] { chart().SwitchPeriod(dice_.Pick(kPeriods)); },
        [&] { chart().commands().ToggleOverlay(stored); },
        [&] {
          model().SetArbitrage(stored, ArbitrageField::kClose, ArbitrageMode(dice_.Below(3)));
        },
        [&] { model().SetExRights(ExRights(dice_.Below(3))); },
        [&] { chart().Notify({.code = NoticeCode::kShowStock, .stock = stored}); },
        [&] { ListNewContract(); },
    };
    dice_.Pick(changes)();
  }

  // Fetching the name table again while the chart is open makes the chart live through a change of
  // the table that its stocks come from. The counter gives each contract a new code: 019900, then
  // 019901.
  void ListNewContract() {
    const SimStock added{market_code::kShfe, FormatGbk("0199%02d", listed_++)};
    simulator_.AddInstrument(sim_stock::kCopper, added.code, added.code);
    ASSERT_TRUE(FetchNameTable());
  }

  void ExpectAsIfLoadedAfresh() {
    // The running model first catches up completely, so that only lasting differences count and
    // not work it has merely put off.
    model().Update(KLineModel::Reach::kEverything);
    // Declared before the fresh model, so that the window it is given outlives it.
    const Mailbox window;
    KLineModel fresh(window.handle());
    MVCDATA_17 page;
    // The fresh model gets its panes and formulas the way a saved page does. Ex-rights, stock and
    // cycle are set separately, and Load comes last.
    StoreKLineModel(model(), page);
    RestoreKLineModel(fresh, page);
    fresh.SetExRights(model().data().ex_rights());
    fresh.Load(model().data().stock(), model().data().cycle());
    // If just one of the two has weights, the comparison is left out, since they do not start from
    // the same data.
    if (fresh.data().weights().empty() != model().data().weights().empty()) return;

    ASSERT_EQ(Shown(bars()), Shown(fresh.data().bars()));
    ASSERT_TRUE(std::ranges::equal(model().data().time_axis(), fresh.data().time_axis()));
    for (int pane = 0; pane < fresh.panes().count(); ++pane) {
      const auto kept = model().panes().Chain(pane);
      const auto loaded = fresh.panes().Chain(pane);
      // The chains are compared as far as both of them reach.
      for (size_t i = 0; i < std::min(kept.size(), loaded.size()); ++i)
        ExpectSameLines(*kept[i], *loaded[i]);
    }
    for (size_t i = 0; fresh.data().HasOverlays() && i < fresh.overlays().size(); ++i) {
      ExpectSameLines(*model().overlays()[i].indicator, *fresh.overlays()[i].indicator);
    }
  }

  void ExpectPanesTile() {
    const KLineLayout& layout = model().layout();
    ASSERT_EQ(layout.chart(), Rect(chart().surface().rect()));
    ASSERT_EQ(layout.pane_count(), model().panes().count());
    // Each pane must begin where the one above ended, from the top of the plots to their bottom,
    // so there can be neither gap nor overlap. A pane of height 0 is allowed.
    int y = layout.Plots().top;
    for (int pane = 0; pane < layout.pane_count(); ++pane) {
      ASSERT_EQ(layout.Pane(pane).top, y);
      ASSERT_GE(layout.Pane(pane).Height(), 0);
      y = layout.Pane(pane).bottom;
    }
    ASSERT_EQ(y, layout.Plots().bottom);
  }

  Dice dice_{static_cast<uint32_t>(GetParam())};
  int listed_ = 0;
};

TEST_P(RandomKLine, IncrementsEqualAFreshLoad) {
  terminal_.frame().showNormal();
  ASSERT_TRUE(Open(dice_.Pick(kChartedStocks), ChartCycle::kMinute1));
  // An ASSERT inside a helper leaves only that helper, so the loop itself has to look for failures
  // and stop.
  for (int step = 0; step < kRandomKLineSteps && !HasFailure(); ++step) {
    SCOPED_TRACE(step);
    Act();
    ExpectPanesTile();
    if (step % 5 == 0) ExpectAsIfLoadedAfresh();
  }
  // Replacing the chart with an empty view must release every instrument it held, whatever the
  // random steps had opened.
  terminal_.page().ReplaceView(chart(), {});
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), testing::IsEmpty());
}

// Without the variable its value reads as 0 and the lower bound gives seeds 0 and 1. With 50,
// seeds 0 to 49 run.
INSTANTIATE_TEST_SUITE_P(
    Seed, RandomKLine,
    testing::Range(0, std::max(qEnvironmentVariableIntValue("VEXA_KLINE_SEEDS"), 2)));

}  // namespace
}  // namespace vexa
