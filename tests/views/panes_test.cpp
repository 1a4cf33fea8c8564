/*
 * Tests the panes of a page window: their layout, splitting, dragging, zooming, menus, keyboard
 * focus, and what happens to views that are replaced. Commands go to the active view through the
 * test page, or to a chosen view through RunPaneCommand and PostToPage. Much of the work is
 * posted, so tests drain the event queue before they look at the result. Positions are compared as
 * whole panes including their borders, and the last test runs random commands and drags and checks
 * after each step that the panes still cover the page.
 */
#include <QRandomGenerator>
#include <QTest>

#include "core/keys/hot_keys.h"
#include "marketdata/market/lookups.h"
#include "support/gui/input.h"
#include "support/gui/modal_script.h"
#include "support/marketdata/served_names.h"
#include "support/platform/allocations.h"
#include "views/page_fixture.h"
#include "views/panes/command_box.h"

namespace vexa {
namespace {

using testing::Contains;
using testing::ElementsAre;

class Panes : public PageFixture {
 protected:
  // Of the page, around its panes.
  static constexpr int kMargin = 4;

  // With the border around it.
  static QRect PaneOf(const TMultiViewChild* view) {
    // A pane is 5 pixels wider and higher than its view: 2 at the left and top, 3 at the right and
    // bottom.
    return view->geometry().adjusted(-2, -2, 3, 3);
  }

  std::vector<int> Widths() {
    std::vector<int> widths;
    for (const TMultiViewChild* view : window().views()) widths.push_back(PaneOf(view).width());
    return widths;
  }

  void Drag(QPoint from, QPoint to) {
    DragMouse(window(), from, to);
    DrainEvents();
  }

  // Two panes may each round the pixel between them their own way.
  void ExpectTiled() {
    // A zoomed view fills the page without the margin.
    const int margin = window().zoomed_view() ? 0 : kMargin;
    const QRect page = window().rect().adjusted(margin, margin, 1 - margin, 1 - margin);
    QRegion uncovered(page);
    QRegion taken;
    for (const TMultiViewChild* view : window().views()) {
      // While some view is zoomed, all others must be hidden; otherwise none may be.
      ASSERT_EQ(view->isHidden(), window().zoomed_view() && !view->zoomed());
      if (view->isHidden()) continue;
      ASSERT_TRUE(view->initialised());
      ASSERT_TRUE(page.contains(PaneOf(view)));
      ASSERT_FALSE(taken.intersects(view->geometry()));
      taken += view->geometry();
      // Overlap is tested on the views without borders, and coverage with each pane grown by one
      // pixel, so a boundary rounded differently on its two sides counts neither as an overlap nor
      // as a gap.
      uncovered -= PaneOf(view).adjusted(-1, -1, 1, 1);
    }
    ASSERT_TRUE(uncovered.isEmpty());
  }
};

TEST_F(Panes, AViewIsInitialisedOnceWhenItHasItsRealSize) {
  window().hide();
  ProbeView& table = ShowTable();
  // A view that is not yet initialised must not receive notices.
  window().NotifyViews({.code = NoticeCode::kBatchEnd});
  EXPECT_TRUE(table.sizes_at_init.empty() && table.notices.empty());

  // A window manager sizes a window some time after it was shown.
  window().show();
  QCoreApplication::sendPostedEvents();
  window().resize(800, 500);
  DrainEvents();
  window().resize(900, 500);
  DrainEvents();
  // Only the 800 x 500 size counts: 800 + 1 - 2 * 4 = 793 for the pane, less 5 for the border,
  // gives 788. The later resize to 900 must not initialise the view again.
  EXPECT_THAT(table.sizes_at_init, ElementsAre(QSize(788, 488)));
  EXPECT_EQ(page_.subscription_refreshes, 1);
  EXPECT_EQ(table.command_box().geometry(), QRect(888 - 17, 1, 16, 14));
}

TEST_F(Panes, SplittingNeedsRoomForTwoPanes) {
  ProbeView& table = ShowTable();
  // One pixel short both ways: 206 + 1 - 8 = 199 is less than two panes of 100, and 106 + 1 - 8 =
  // 99 less than two of 50. At 207 x 107 both splits just fit.
  window().resize(206, 106);
  page_.Run(Msg::kSplitVertically);
  page_.Run(Msg::kSplitHorizontally);
  page_.Run(Msg::kClosePane);
  // Two messages for the two splits; closing the only pane does nothing and says nothing.
  EXPECT_EQ(prompts_.TakeTexts(), QStringList(2, "已有窗口太小，无法切分。  "));
  ASSERT_EQ(window().views().size(), 1u);

  window().resize(207, 107);
  page_.Run(Msg::kSplitVertically);
  page_.Run(Msg::kSplitHorizontally);
  ASSERT_EQ(window().views().size(), 3u);
  EXPECT_TRUE(table.active());
  EXPECT_EQ(PaneOf(window().views()[1]), QRect(104, 4, 100, 100));
  EXPECT_EQ(PaneOf(window().views()[2]), QRect(4, 54, 100, 50));
}

TEST_F(Panes, DraggingOpensAPaneAtThePagesEdgeAndStopsAtTheMinimum) {
  ShowTable();
  constexpr int kWhole = 1001 - 2 * kMargin;
  // Dragging outwards from the edge opens no pane.
  Drag({0, 300}, {-40, 300});
  EXPECT_THAT(Widths(), ElementsAre(kWhole));
  Drag({994, 300}, {844, 300});
  EXPECT_THAT(Widths(), ElementsAre(kWhole - 150, 150));
  // The border between the panes would end 7 pixels from the page's right side, but stops where
  // the right pane still has 100.
  Drag({kMargin + kWhole - 150, 300}, {990, 300});
  EXPECT_THAT(Widths(), ElementsAre(kWhole - 100, 100));
  // A drag of 30 pixels still opens a pane of the minimum 100. It stands at the left but is listed
  // last, and the other two share the remaining 893 in proportion: 893 becomes 803 and 100 becomes
  // 90.
  Drag({5, 300}, {35, 300});
  EXPECT_THAT(Widths(), ElementsAre(803, 90, 100));
  Drag({104, 300}, {990, 300});
  // Both panes to the right keep 100 each, so the dragged pane ends at 993 - 200 = 793.
  EXPECT_EQ(Widths()[2], kWhole - 2 * 100);
}

TEST_F(Panes, TheCommandBoxZoomsAndHiddenPanesSubscribeToNothing) {
  ProbeView& left = ShowTable();
  page_.Run(Msg::kSplitVertically);
  VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kReport);
  attr.stock = sugar_;
  TMultiViewChild& right = window().ReplaceView(*window().views()[1], attr);
  const auto subscribed = [this] {
    DrainEvents();
    std::set<STKMS> stocks;
    window().CollectStocks(stocks);
    return stocks.size();
  };
  // The two views carry different instruments; with equal ones the set could not tell one visible
  // view from two.
  EXPECT_EQ(subscribed(), 2u);

  QTest::mouseClick(&right.command_box(), Qt::LeftButton);
  EXPECT_EQ(subscribed(), 1u);
  EXPECT_TRUE(right.active() && left.isHidden());
  page_.Run(Msg::kClosePane);
  page_.Run(Msg::kSplitVertically);
  TMultiViewChild& chart = page_.Run(Msg::kShowKLineChart);
  // Zoom belongs to the pane, so the chart that replaced the zoomed view is zoomed as well.
  EXPECT_TRUE(chart.zoomed());
  EXPECT_EQ(window().views().size(), 2u);

  QTest::mouseClick(&chart.command_box(), Qt::LeftButton);
  EXPECT_EQ(subscribed(), 2u);
  EXPECT_EQ(window().zoomed_view(), nullptr);
}

TEST_F(Panes, AnEmptyPaneGetsItsContentFromItsMenu) {
  TMultiViewChild& empty = page_.Show({});
  // The key is set before the menu opens, because the caption is expected to show the current
  // assignment.
  std::ranges::find(HotKeyTable(), Command::kClosePane, &HotKeyEntry::command)->key =
      ParseHotKeyText(u"ALT+W");
  ModalScript script;
  script.InspectMenu([](QMenu& menu) {
    EXPECT_THAT(CaptionsOf(menu), Contains("关闭窗口\tALT+W"));
    ChooseMenuItem(menu, {"变换画面", "报价画面"});
  });
  QContextMenuEvent click(QContextMenuEvent::Mouse, {9, 9}, empty.mapToGlobal(QPoint(9, 9)));
  QApplication::sendEvent(&empty, &click);
  DrainEvents();
  EXPECT_EQ(page_.active().type(), ViewType::kReport);
  EXPECT_EQ(page_.commands_shown_for, ViewType::kReport);
}

TEST_F(Panes, ANewPaneTakesTheKeyboardOnceItShowsSomethingButNews) {
  ProbeView& table = ShowTable();
  page_.Run(Msg::kSplitVertically);
  // A split leaves the old view active, so the command has to name the new pane's view explicitly.
  window().RunPaneCommand(Msg::kShowNews, *window().views().back());
  EXPECT_TRUE(table.active());
  for (const auto& [command, type] : {std::pair(Msg::kShowQuoteTable, ViewType::kReport),
                                      {Msg::kShowKLineChart, ViewType::kKLine}}) {
    page_.Run(Msg::kSplitHorizontally);
    window().RunPaneCommand(command, *window().views().back());
    EXPECT_EQ(&page_.active(), window().views().back());
    EXPECT_EQ(page_.active().type(), type);
  }
}

// The first contract of the market expires, and all others move up.
TEST_F(Panes, AViewAndItsWayBackFollowTheirInstrumentsIntoANewNameTable) {
  // The current position is 1, which is gold. It must become 0 once copper has dropped out of the
  // list.
  const StockList list{std::make_shared<std::vector<STKPTR>>(std::vector{copper_, gold_}), 1};
  ShowTable().edit().stock = gold_;
  for (const auto& [type, stock] :
       {std::pair(ViewType::kKLine, copper_), {ViewType::kNews, gold_}}) {
    VIEW_ATTR_15 attr = DefaultViewAttr(type);
    attr.stock = stock;
    attr.stock_list = list;
    window().ReplaceView(page_.active(), attr);
    DrainEvents();
  }
  TMultiViewChild& news = page_.active();
  // The table of gold and the K-line chart of copper, both replaced in the loop, are the way back
  // from the news view.
  ASSERT_EQ(news.pane().history.records().size(), 2U);

  TMarketData& market = *FindMarketByIndex(copper_.market);
  ServedTables tables = TablesOf(market);
  tables.names.erase(tables.names.begin());
  // The order is fixed: the first call needs the old name table to tell what the handles mean, the
  // second needs the new one to look them up again.
  news.BeforeBlocksRebuilt();
  AdoptTables(market, tables);
  news.AfterBlocksRebuilt(market.index());

  const STKPTR gold = TestStore::Stock("010902");
  // If the handle had stayed the same, the checks below would pass without any translation.
  ASSERT_NE(gold, gold_);
  EXPECT_EQ(news.attr().stock, gold);
  EXPECT_THAT(*news.attr().stock_list.items, ElementsAre(gold));
  EXPECT_EQ(news.attr().stock_list.current, 0);
  // The record for the expired copper is gone, and the one for gold carries the new handle.
  EXPECT_THAT(news.pane().history.records(),
              ElementsAre(testing::Field(&VIEW_ATTR_15::stock, gold)));
}

TEST_F(Panes, AViewReplacedUnderItsOwnDialogOutlivesThatDialog) {
  const QPointer<ProbeView> table = &ShowTable();
  ModalScript script;
  script.OnDialog([&](QDialog& dialog) {
    page_.Run(Msg::kShowNews);
    // The view is closed at once but must not be destroyed while the dialog's event loop is still
    // running above it; the QPointer turns null when that finally happens.
    EXPECT_TRUE(table && table->closed());
    dialog.accept();
  });
  QDialog(&window()).exec();
  EXPECT_TRUE(WaitUntil([&] { return table.isNull(); }));
}

TEST_F(Panes, NotifyingAllocatesNothing) {
  // Room for one notice is reserved up front, so the probe's own push_back does not count as an
  // allocation.
  ShowTable().notices.reserve(1);
  page_.Run(Msg::kSplitVertically);
  const ViewNotice notice{.code = NoticeCode::kQuoteChanged, .stock = copper_};
  EXPECT_EQ(CountAllocations([&] { window().NotifyViews(notice); }), 0u);
  // Shows that the notice really arrived, since sending nothing would allocate nothing either.
  EXPECT_EQ(Probe(page_.active()).notices.size(), 1u);
}

TEST_F(Panes, StayTiledWhateverTheUserDoes) {
  constexpr Msg kCommands[] = {
      Msg::kSplitHorizontally, Msg::kSplitVertically, Msg::kClosePane,      Msg::kZoomPane,
      Msg::kRestorePane,       Msg::kRestorePane,     Msg::kShowQuoteTable, Msg::kShowKLineChart,
      Msg::kShowTickChart,     Msg::kGoBack};
  // Fixed seeds make a failure repeatable, and the trace names the seed and step.
  for (quint32 seed = 1; seed <= 5; ++seed) {
    SCOPED_TRACE(testing::Message() << "seed " << seed);
    QRandomGenerator random(seed);
    ShowTable();
    for (int step = 0; step < 60; ++step) {
      TMultiViewChild* view = window().views()[random.bounded(int(window().views().size()))];
      if (view->isHidden()) continue;
      // About one step in four drags the pane's left edge by -120 to 119 pixels; the rest post a
      // command from the view, as its own controls would.
      if (random.bounded(4) == 0) {
        const QPoint edge(PaneOf(view).left(), PaneOf(view).center().y());
        Drag(edge, edge + QPoint(random.bounded(-120, 120), 0));
      } else {
        view->PostToPage(kCommands[random.bounded(int(std::size(kCommands)))]);
        DrainEvents();
      }
      // A fatal assertion only returns from ExpectTiled itself, so the test has to check for it
      // here in order to stop.
      ASSERT_NO_FATAL_FAILURE(ExpectTiled()) << "step " << step;
      ASSERT_THAT(window().views(), testing::Contains(window().active_view()));
    }
  }
}

}  // namespace
}  // namespace vexa
