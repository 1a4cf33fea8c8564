/*
 * Sends key events and redraw requests to a probe chart on a test page, and checks when it loads,
 * which instruments keep data agents and how often it renders. The page is declared last in the
 * fixture, so it is destroyed before the registries and the store beneath it.
 */
#include <QKeyEvent>

#include "chart/probe_chart.h"
#include "support/calc/calc_scope.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

class DrawView : public testing::Test {
 protected:
  StockList ListOf(std::initializer_list<GbkView> codes) {
    auto items = std::make_shared<std::vector<STKPTR>>();
    for (const GbkView code : codes) items->push_back(store_.Stock(code));
    return {items};
  }

  static void Key(QWidget& view, QEvent::Type type, Qt::Key key, bool repeated = false) {
    QKeyEvent event(type, key, Qt::NoModifier, {}, repeated);
    QCoreApplication::sendEvent(&view, &event);
  }

  TestStore store_{CoreHome::Content::kShipped};
  CalcScope registries_;
  TestPage page_{ProbeChart::Factory()};
};

TEST_F(DrawView, AHeldPagingKeyLoadsOnceAndLeavesNoAgentBehind) {
  ProbeChart& chart =
      ProbeChart::Open(page_, store_.Stock("010101"), ListOf({"010101", "040112", "600000"}));
  Key(chart, QEvent::KeyPress, Qt::Key_PageDown);
  // A held key produces repeated releases too. This one must not end the hold, so the next press
  // steps on from 040112 to 600000 while 010101 stays loaded.
  Key(chart, QEvent::KeyRelease, Qt::Key_PageDown, true);
  Key(chart, QEvent::KeyPress, Qt::Key_PageDown, true);
  EXPECT_EQ(chart.attr().stock, store_.Stock("600000"));
  EXPECT_EQ(chart.loaded_stock(), store_.Stock("010101"));

  // The real release loads the last stock reached, and 040112 is passed over without a load.
  Key(chart, QEvent::KeyRelease, Qt::Key_PageDown);
  EXPECT_THAT(chart.loads, ElementsAre(ChartLoad::kInit, ChartLoad::kNewStock));
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), Each(store_.Stock("600000")));

  page_.Run(Msg::kShowQuoteTable);
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), IsEmpty());
}

TEST_F(DrawView, RendersOnceForManyChangesAndNeverForWhatFloats) {
  ProbeChart& chart = ProbeChart::Open(page_, store_.Stock("010101"));
  chart.grab();
  const int before = chart.render_count();
  chart.PresentChart();
  chart.grab();
  EXPECT_EQ(chart.render_count(), before);

  // Both requests fall before one grab, so they share a render.
  chart.RedrawChart();
  chart.RedrawChart();
  chart.grab();
  EXPECT_EQ(chart.render_count(), before + 1);
}

}  // namespace
}  // namespace vexa
