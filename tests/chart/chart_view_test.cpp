/*
 * Drives a chart view as a user and the rest of the program would: keys, menus, drops, notices and
 * rebuilt name tables. The fixture opens a ProbeChart on a test page, and the probe records loads
 * and renders for the tests to count. Events given to sendEvent act at once, while posted ones and
 * many consequences of a notice need DrainEvents before the result can be read. Note the
 * difference between attr().stock, which the view is set to, and loaded_stock(), whose data it
 * holds.
 */
#include <QKeyEvent>
#include <QMimeData>
#include <QScreen>

#include "chart/trade/trade_lines.h"
#include "core/settings/frame_options.h"
#include "support/calc/calc_scope.h"
#include "support/chart/probe_chart.h"
#include "support/gui/modal_script.h"
#include "support/marketdata/test_store.h"
#include "support/platform/waiting.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// Holds one lot of everything.
class OneLot : public ChartTrading {
 public:
  TradeMarks MarksOf(STKPTR) const override {
    // The same position for whatever instrument is asked for, so the quote is the only thing left
    // that can change a drawn profit.
    return {.positions = {{.volume = 1, .price = 70000, .multiple = 5}}, .tick = 10};
  }
  bool TakesOrders() const override { return true; }
  bool CheckNewPrice(int, double) override { return true; }
  void ModifyOrder(int, double) override {}
  std::unique_ptr<ChartOrderPanel> MakeEmbeddedPanel(QWidget&, Handle) override { return {}; }
};

class DrawView : public testing::Test {
 protected:
  StockList ListOf(std::initializer_list<GbkView> codes) {
    auto items = std::make_shared<std::vector<STKPTR>>();
    for (const GbkView code : codes) items->push_back(store_.Stock(code));
    return {items};
  }

  static void Key(QWidget& view, QEvent::Type type, Qt::Key key, bool repeated = false) {
    // The repeated flag marks the event as Qt's auto-repeat, which is how a held key arrives.
    QKeyEvent event(type, key, Qt::NoModifier, {}, repeated);
    QCoreApplication::sendEvent(&view, &event);
  }

  static void Choose(TDrawView& chart, const QStringList& path) {
    ModalScript script;
    // The script must be in place before the menu opens, since a modal menu does not return until
    // something is chosen.
    script.OnMenu(path);
    chart.ShowContextMenu(chart.mapToGlobal(QPoint()));
  }

  // The store comes first because the registries and the page built after it work on its markets;
  // they are also destroyed before it.
  TestStore store_{CoreHome::Content::kShipped};
  CalcScope registries_;
  OneLot trading_;
  TestPage page_{ProbeChart::Factory()};
};

TEST_F(DrawView, AHeldPagingKeyLoadsOnceAndLeavesNoAgentBehind) {
  ProbeChart& chart =
      ProbeChart::Open(page_, store_.Stock("010101"), ListOf({"010101", "040112", "600000"}));
  Key(chart, QEvent::KeyPress, Qt::Key_PageDown);
  Key(chart, QEvent::KeyRelease, Qt::Key_PageDown, true);
  Key(chart, QEvent::KeyPress, Qt::Key_PageDown, true);
  // The press moves to 040112 and the repeated press to 600000. The release in between is an
  // auto-repeat and does not end the paging, so the data is still that of 010101.
  EXPECT_EQ(chart.attr().stock, store_.Stock("600000"));
  EXPECT_EQ(chart.loaded_stock(), store_.Stock("010101"));

  Key(chart, QEvent::KeyRelease, Qt::Key_PageDown);
  // The real release loads once, for the last instrument; 040112 in the middle is never loaded.
  EXPECT_THAT(chart.loads, ElementsAre(ChartLoad::kInit, ChartLoad::kNewStock));
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), Each(store_.Stock("600000")));

  // Leaving for the quote table takes the chart away, and its agents have to go with it.
  page_.Run(Msg::kShowQuoteTable);
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), IsEmpty());
}

TEST_F(DrawView, RendersOnceForManyChangesAndNeverForWhatFloats) {
  ProbeChart& chart = ProbeChart::Open(page_, store_.Stock("010101"));
  // The first grab makes sure the chart is drawn, so that the count taken next is a firm base.
  chart.grab();
  const int before = chart.render_count();
  // Presenting shows the finished picture again, whereas RedrawChart asks for a new one; two
  // requests before a paint cost a single render.
  chart.PresentChart();
  chart.grab();
  EXPECT_EQ(chart.render_count(), before);

  chart.RedrawChart();
  chart.RedrawChart();
  chart.grab();
  EXPECT_EQ(chart.render_count(), before + 1);
}

TEST_F(DrawView, AProfitFollowsThePriceThatItGoesBy) {
  const STKPTR copper = store_.Stock("010101");
  ProbeChart& chart = ProbeChart::Open(page_, copper);
  // Set by hand so that the trade lines have a place to draw. y_of returns 150 for each price,
  // which keeps the line where it is, so a changed picture comes from the text on it and not from
  // its position.
  chart.price_pane = PricePane{
      .area = {50, 50, 500, 250}, .range = {60000, 80000}, .y_of = [](double) { return 150; }};
  chart.trade_lines().Attach(trading_);
  chart.trade_lines().Reload();
  // Takes the picture from the screen and cuts out the chart's surface, so that whatever floats
  // above the chart is included. Pending events are handled first, or the old picture would be
  // taken.
  const auto on_screen = [&] {
    DrainEvents();
    const QRect place(chart.surface().mapTo(&page_.window(), QPoint()), chart.surface().size());
    return page_.window().screen()->grabWindow(page_.window().winId()).copy(place).toImage();
  };
  QuoteRecord& quote = store_.Quote("010101");
  QImage before = on_screen();
  // The change's number is added to 72000, so the two rounds have different prices and the second
  // can't pass on the first one's text.
  for (const auto& [change, price] : {std::pair(QuoteChange::kSettlement, &quote.prev_settlement),
                                      {QuoteChange::kLast, &quote.last}}) {
    *price = 72000 + static_cast<int>(change);
    chart.Notify({NoticeCode::kQuoteChanged, copper, change});
    chart.Notify({.code = NoticeCode::kBatchEnd});
    QImage after = on_screen();
    // exchange returns the earlier picture and keeps the new one for the next round.
    EXPECT_NE(std::exchange(before, after), after) << *price;
  }
}

TEST_F(DrawView, WithoutAListItPagesThroughTheMarketAndALostFocusEndsThePaging) {
  ProbeChart& chart = ProbeChart::Open(page_, store_.Stock("030101"));
  Key(chart, QEvent::KeyPress, Qt::Key_PageUp);
  // The lost focus stands in for the key release that will not reach the chart any more; without
  // it the new instrument would stay unloaded.
  QFocusEvent lost(QEvent::FocusOut);
  QCoreApplication::sendEvent(&chart, &lost);
  DrainEvents();
  EXPECT_EQ(chart.loaded_stock(), store_.Stock("030105"));

  // The page-turning timer goes forward, which undoes the page up: from 030105 back to 030101.
  chart.Notify({.code = NoticeCode::kTimer, .pulse = TimerPulse::kTurnPage});
  DrainEvents();
  EXPECT_EQ(chart.loaded_stock(), store_.Stock("030101"));
}

TEST_F(DrawView, WhatTheUserPointsAtIsHisChoiceThoughATimerHadComeToItBefore) {
  ProbeChart& chart = ProbeChart::Open(page_, store_.Stock("010101"));
  const STKPTR next = store_.Stock("010102");
  // Shown by a timer, the instrument does not count as chosen. The call after it names the same
  // instrument, so the flag has to change even though the stock does not.
  chart.Notify({.code = NoticeCode::kShowStock, .stock = next, .by_timer = true});
  EXPECT_FALSE(chart.attr().stock_chosen);
  ShowFoundStock(page_.window(), next);
  EXPECT_TRUE(chart.attr().stock_chosen) << "or linked charts take it for the timer's";
}

TEST_F(DrawView, AfterANewNameTableItNeverShowsAnotherContract) {
  ProbeChart& chart =
      ProbeChart::Open(page_, store_.Stock("010102"), ListOf({"010102", "010101", "010902"}));
  // Dropping the first name moves each later instrument up by one place. The order matters: the
  // chart notes what it shows while the old table is still there, then names and blocks are
  // replaced, and only then does it look its instruments up again.
  const auto drop_first_name = [&] {
    TMarketData& market = *GetMarket(kSampleShfe);
    // A copy, because ReplaceNames puts new contents into the table that these records are read
    // from.
    const std::vector<IDS> names(market.instruments().begin() + 1, market.instruments().end());
    chart.BeforeBlocksRebuilt();
    market.ReplaceNames(names);
    Blocks().ReloadAll();
    chart.AfterBlocksRebuilt(kSampleShfe);
  };
  // This removes 010101, so the chart stays on 010102 and its list shrinks from three to two.
  drop_first_name();
  EXPECT_EQ(chart.loaded_stock(), store_.Stock("010102"));
  EXPECT_THAT(*chart.attr().stock_list.items,
              ElementsAre(store_.Stock("010102"), store_.Stock("010902")));

  // Now 010102 itself goes. The chart must hold no instrument instead of the one that moved into
  // its place, and must still paint, refresh and page on to 010902.
  drop_first_name();
  EXPECT_EQ(chart.loaded_stock(), STKPTR());
  EXPECT_THAT(CDataAgent::InstrumentsInUse(), IsEmpty());
  chart.grab();
  chart.RefreshData();
  PostKey(chart, VirtualKey::kPageDown);
  DrainEvents();
  EXPECT_EQ(chart.loaded_stock(), store_.Stock("010902"));
}

TEST_F(DrawView, TheTableBehindItKeepsItsTabsWhenTheBlocksAreRenumbered) {
  // Made first, so that removing it later gives the block after it another number.
  const BlockId gap = Blocks().AddUserBlock("旧的"_gbk)->id;
  VIEW_ATTR_15 table = DefaultViewAttr(ViewType::kReport);
  table.current_block = Blocks().AddUserBlock("金属"_gbk)->id;
  table.blocks = {gap, table.current_block};
  ProbeChart& chart = ProbeChart::Open(page_, store_.Stock("010101"));
  chart.pane().history.Remember(table);

  chart.BeforeBlocksRebuilt();
  Blocks().RemoveUserBlock(gap);
  // Saved before the reload, which reads the user blocks back and would otherwise bring the
  // removed one in again.
  ASSERT_TRUE(Blocks().SaveUserBlocks());
  Blocks().ReloadAll();
  chart.AfterBlocksRebuilt(kSampleShfe);

  const BlockId metals = Blocks().FindBlockByName("金属"_gbk)->id;
  // If the number had stayed the same, the check below would prove nothing.
  ASSERT_NE(metals, table.current_block);
  const VIEW_ATTR_15& back = page_.Run(Msg::kGoBack).attr();
  // The removed block has left the tabs, and the other is there under its new number.
  EXPECT_THAT(back.blocks, ElementsAre(metals));
}

TEST_F(DrawView, TakesADroppedInstrumentAndNothingElse) {
  ProbeChart& chart = ProbeChart::Open(page_, store_.Stock("010101"));
  // The first text moves the chart to 030105. The others name no known instrument and must leave
  // it there, which is why the expected stock is the same in each round.
  for (const char* text : {"CZCE,030105", "CZCE,nothing", "some text", ""}) {
    QMimeData data;
    data.setText(text);
    QDragEnterEvent enter({5, 5}, Qt::CopyAction, &data, Qt::LeftButton, {});
    QDropEvent drop({5, 5}, Qt::CopyAction, &data, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&chart.surface(), &enter);
    QCoreApplication::sendEvent(&chart.surface(), &drop);
    EXPECT_EQ(chart.loaded_stock(), store_.Stock("030105")) << text;
  }
}

TEST_F(DrawView, TheMenuPicksAddsAndUnlinks) {
  const BlockId own = Blocks().AddUserBlock("金属"_gbk)->id;
  Blocks().FindBlockById(own)->Append(store_.Stock("010902"));
  ProbeChart& chart = ProbeChart::Open(page_, store_.Stock("010101"));
  const BlockId before = chart.attr().current_block;
  page_.stock_to_pick = PickedStock{store_.Stock("010902")};
  Choose(chart, {"变更商品"});
  // The picker is opened on the block the chart had before the change, so that value is saved
  // ahead of the menu.
  EXPECT_EQ(page_.picker_setup->block, before);
  EXPECT_EQ(chart.loaded_stock(), store_.Stock("010902"));
  EXPECT_TRUE(Blocks().FindBlockById(chart.attr().current_block)->Contains(chart.loaded_stock()));

  ShowFoundStock(page_.window(), store_.Stock("010102"));
  // Chosen twice on purpose: the block holds 010902 and gets 010102 once, which makes two items,
  // not three.
  for (int i = 0; i < 2; ++i) Choose(chart, {"加入自选", "金属"});
  EXPECT_EQ(Blocks().FindBlockById(own)->items.size(), 2);
  Choose(chart, {"加入预警"});
  EXPECT_EQ(page_.alarm_asked_for, store_.Stock("010102"));

  FrameOptions::Current().link_views = true;
  chart.set_linked(true);
  Choose(chart, {"联动"});
  // The menu entry clears both the chart's own flag and the option for the whole frame.
  EXPECT_FALSE(chart.linked() || FrameOptions::Current().link_views);

  // An index has no such menu entry, so the caption must be missing here.
  ShowFoundStock(page_.window(), store_.Stock("000001"));
  ModalScript script;
  script.InspectMenu(
      [](QMenu& menu) { EXPECT_THAT(CaptionsOf(menu), Not(Contains("大单提取(&F)"))); });
  chart.ShowContextMenu({});
}

}  // namespace
}  // namespace vexa
