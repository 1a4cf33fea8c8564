// The bars around the page, and the status bar.
#include <gmock/gmock.h>

#include <QBackingStore>

#include "core/settings/theme.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/lookups.h"
#include "shell/chrome/frame_chrome.h"
#include "shell/chrome/page_bar.h"
#include "shell/chrome/tool_bar.h"
#include "shell/menus/frame_menus.h"
#include "shell/quote_board/quote_board.h"
#include "shell/status_bar/frame_status_bar.h"
#include "shell/status_bar/index_panel.h"
#include "shell/status_bar/news_ticker.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/shell/terminal.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/user.h"
#include "ui/skin/skin.h"
#include "ui/window/menu_bar.h"
#include "ui/window/tool_tip.h"

namespace vexa {
namespace {

using sim_stock::kShanghaiIndex;

// A choice is a layout and a number within that layout. kSilver and kGraphite share a layout, so
// changing between them alters the look alone, whereas kBlue also moves the bars.
constexpr SkinChoice kBlue{UiLayout::kToolBarLeft, 0};
constexpr SkinChoice kSilver{UiLayout::kToolBarTop, 0};
constexpr SkinChoice kGraphite{UiLayout::kToolBarTop, 1};

class Chrome : public testing::Test {
 protected:
  // A fatal failure here makes gtest skip the test body, so no test goes on with a terminal that
  // has not started.
  void SetUp() override { ASSERT_TRUE(terminal_.Start()); }

  TMFrame& frame() { return terminal_.frame(); }
  ToolBar& tools() { return frame().chrome().tool_bar(); }
  // The name must belong to a descendant of the frame, because the pointer from findChild is
  // dereferenced at once. The search covers nested children too.
  QWidget& Named(const char* name) { return *frame().findChild<QWidget*>(name); }
  // A maximised window would not keep a given size, and the frame's own minimum could refuse a
  // small one such as 500 by 450, so both are lifted first. The events are drained last so that
  // layout work already queued is done before geometry is read.
  void Resize(QSize size) {
    frame().showNormal();
    frame().setMinimumSize({1, 1});
    frame().resize(size);
    ASSERT_TRUE(WaitUntil([&] { return frame().size() == size; }));
    DrainEvents();
  }

  Terminal terminal_;
};

TEST_F(Chrome, EachSkinPlacesAndPaintsTheBars) {
  frame().quote_board().SetBlock(Blocks().FindBlockIdByIdentity("SYSBLK_MAIN"));
  frame().quote_board().Show(true);
  for (const SkinChoice skin : {kBlue, kSilver, kGraphite}) {
    frame().chrome().LoadSkin(skin);
    for (const QSize size : {QSize(1366, 768), QSize(1920, 1080)}) {
      Resize(size);
      // The picture is saved only once the last row has a price. The rows are asked for again at
      // each poll, as a new size may change which stock is last.
      ASSERT_TRUE(WaitUntil([&] {
        const STKPTR last = frame().quote_board().ShownItems().back();
        return GetQuoteRecord(last)->last != 0;
      }));
      frame().grab().save(ArtifactPath(QString("frame-%1-%2-%3.png")
                                           .arg(static_cast<int>(skin.layout))
                                           .arg(skin.skin)
                                           .arg(size.width())));
    }

    const bool side = skin.layout == UiLayout::kToolBarLeft;
    PageBar& pages = frame().chrome().page_bar();
    // The cast gives both branches the type QWidget, so the reference binds to the bar itself and
    // not to a converted temporary.
    const QWidget& upright = side ? static_cast<QWidget&>(tools()) : pages;
    const QWidget& flat = side ? static_cast<QWidget&>(pages) : tools();
    // QRect::right() is the last column inside the bar, hence the 1: a bar from x 0 that is 80
    // wide ends at 79, and the page must start at 80, with neither gap nor overlap.
    EXPECT_EQ(upright.geometry().right() + 1, terminal_.page().x());
    EXPECT_EQ(flat.geometry().bottom() + 1, terminal_.page().y());
    // The page bar lies flat when the tool bar is at the side and stands upright otherwise, so its
    // buttons swap their long side with the layout.
    EXPECT_EQ(Named("Page1").size(), side ? QSize(80, 26) : QSize(26, 82));
    EXPECT_EQ(tools().Button(Tool::kKLine).isVisible(), side);
    EXPECT_EQ(tools().PeriodButton(ChartCycle::kDay).isVisible(), !side);

    const Skin& look = CurrentSkin();
    // The samples are taken at the outermost pixels, the first of the tool bar and the last of the
    // page bar, where the top and bottom colours must appear unmixed.
    EXPECT_EQ(ColorAt(tools(), 0, 0), look.colors.tool_bar_top);
    EXPECT_EQ(ColorAt(pages, pages.width() - 1, pages.height() - 1), look.colors.page_bar_bottom);
    EXPECT_EQ(ColorAt(Named("Panel1"), 0, 0), look.colors.status_col);
    EXPECT_EQ(ColorAt(Named("Splitter1"), 0, 0), look.colors.splitter);
  }
}

TEST_F(Chrome, EveryPageButtonIsWithinReachOfTheMouse) {
  for (const SkinChoice skin : {kBlue, kSilver}) {
    frame().chrome().LoadSkin(skin);
    // The narrow size tests both directions: with kBlue the page bar is flat and has to fit into
    // 500 columns, with kSilver it is upright and has to fit into 450 rows.
    for (const QSize size : {QSize(1093, 614), QSize(500, 450)}) {
      Resize(size);
      const PageBar& pages = frame().chrome().page_bar();
      EXPECT_TRUE(pages.rect().contains(pages.other_pages().geometry())) << size.height();
      frame().grab().save(ArtifactPath(
          QString("pages-%1-%2.png").arg(static_cast<int>(skin.layout)).arg(size.width())));
    }
  }
}

// A grab paints afresh; the screen holds only what has been asked to repaint.
TEST_F(Chrome, NothingOnTheScreenKeepsItsOldLook) {
  Resize({1366, 768});
  frame().quote_board().SetBlock(Blocks().FindBlockIdByIdentity("SYSBLK_MAIN"));
  frame().quote_board().Show(true);
  // The cast holds for a raster backing store, whose paint device is a QImage. The formats are
  // made equal first, since images of different formats never compare equal.
  const auto screen_is_fresh = [&] {
    const QImage fresh = frame().grab().toImage();
    const auto& screen = *static_cast<QImage*>(frame().backingStore()->paintDevice());
    return screen.convertToFormat(fresh.format()) == fresh;
  };
  // The steps build on one another. The second name has to wipe out the first, and the last step
  // goes from a tool bar at the top to one at the side, so the bars change places.
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"page name", [&] { frame().status_bar().ShowPageName("甲"); }},
      {"next page name", [&] { frame().status_bar().ShowPageName("乙"); }},
      {"theme", [&] { tools().Button(Tool::kNextTheme).click(); }},
      {"skin", [&] { frame().chrome().LoadSkin(kSilver); }},
      {"layout", [&] { frame().chrome().LoadSkin(kBlue); }},
  };
  for (const auto& [what, change] : changes) {
    change();
    // Repaints are queued, so the screen may lag behind a change for a while. A step that never
    // catches up ends the test, as the next would start from a stale screen.
    ASSERT_TRUE(WaitUntil(screen_is_fresh)) << what;
  }
}

TEST_F(Chrome, PeriodButtonsFollowTheActiveViewAndTheRoom) {
  Resize({1366, 768});
  const ToolButton& last = tools().PeriodButton(ChartCycle::kAnyDays);
  EXPECT_TRUE(tools().Button(Tool::kCycleReport).Down());
  EXPECT_TRUE(last.isVisible());
  // right() is one less than the width needed. A button at x 700 that is 40 wide has its right at
  // 739, and 739 columns end at 738, so its last column would be cut off.
  Resize({last.geometry().right(), 768});
  EXPECT_FALSE(last.isVisible()) << "no button shows in part";

  // The new pane comes last in the list of views. Activating it must change the buttons, although
  // the old pane is still on the page.
  terminal_.page().Split(terminal_.active_view(), Side::kRight);
  terminal_.page().views().back()->Activate();
  EXPECT_FALSE(tools().Button(Tool::kCycleReport).isVisible());
}

TEST_F(Chrome, HiddenBarsStayHiddenAfterARestart) {
  frame().menus().Item(MenuId::kStatusBar).Click();
  {
    // The menu runs inside the emit, so the answer has to be scripted beforehand. The scope ends
    // the script before the restart.
    ModalScript script;
    script.OnMenu({"工具栏"});
    Q_EMIT tools().customContextMenuRequested({});
  }
  EXPECT_FALSE(frame().menus().Item(MenuId::kToolBar).Checked());
  ASSERT_TRUE(terminal_.Restart());
  EXPECT_FALSE(tools().isVisible());
  EXPECT_FALSE(frame().status_bar().isVisible());
  // The page must take over the room of the hidden tool bar and begin on the row right after the
  // menu bar.
  EXPECT_EQ(terminal_.page().y(), frame().menu_bar().geometry().bottom() + 1);
}

TEST_F(Chrome, ToolButtonsActAndTheirHintsStayInsideTheFrame) {
  const int theme = CurrentTheme();
  Click(tools().Button(Tool::kNextTheme));
  EXPECT_NE(CurrentTheme(), theme);
  const int font_step = terminal_.active_view().attr().font_step;
  Click(tools().Button(Tool::kZoomIn));
  EXPECT_GT(terminal_.active_view().attr().font_step, font_step);
  Click(tools().Button(Tool::kZoomOut));
  EXPECT_EQ(terminal_.active_view().attr().font_step, font_step);

  const auto* tip = frame().findChild<EToolTip*>({}, Qt::FindDirectChildrenOnly);
  // The help event is sent directly, so no hover delay has to pass. It comes from the widget's
  // bottom right corner, and the tip must still lie wholly inside the frame.
  const auto hint_of = [&](QWidget& widget) {
    QHelpEvent rest(QEvent::ToolTip, widget.rect().bottomRight(), {});
    QCoreApplication::sendEvent(&widget, &rest);
    EXPECT_TRUE(tip->isVisible() && frame().rect().contains(tip->geometry()));
    return tip->lines().join(u' ');
  };
  EXPECT_EQ(hint_of(tools().Button(Tool::kBackgroundInfo)), "背景资料 F10");
  EXPECT_EQ(hint_of(Named("Panel5")), frame().links().StateText());
  // The tip of Panel5 is still open here. Its text has to change in place when the server goes,
  // without another hover.
  terminal_.simulator().Stop();
  EXPECT_TRUE(WaitUntil([&] { return tip->lines() == QStringList{"未联机"}; }));
}

TEST_F(Chrome, TheIndicesFollowTheServerAndOpenAsCharts) {
  TestSimulator& simulator = terminal_.simulator();
  ASSERT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator, kShanghaiIndex); }));
  const IDS& index = *GetNameRecord(StoredStock(kShanghaiIndex));
  // Prices are whole numbers scaled by the divisor: with 100, 12 points add 1200. The signed type
  // keeps the product for -3 points negative.
  const auto divisor = static_cast<int32_t>(index.divisor);
  for (const auto& [points, change, color] :
       {std::tuple(12, "+12.00", CurrentSkin().colors.status_text_red),
        {0, "+0.00", CurrentSkin().colors.status_text},
        {-3, "-3.00", CurrentSkin().colors.status_text_green}}) {
    // Each price is counted from the reference price and not from the one before, so 12 followed
    // by -3 shows -3.00 and not +9.00.
    simulator.PushPrice(kShanghaiIndex, GetRefPrice(&index) + points * divisor);
    ASSERT_TRUE(WaitUntil([&] { return StoreHasQuote(simulator, kShanghaiIndex); }));
    EXPECT_EQ(IndexFigures::OfSlot(0)->change, change);
    EXPECT_EQ(IndexFigures::OfSlot(0)->color, color);
  }

  // 219 and 220 are the two sides of the border between the first index and the second; 448 falls
  // on the third.
  for (const auto& [x, code] : {std::pair(219, "000001"), {220, "399001"}, {448, "000300"}}) {
    terminal_.active_view().set_linked(false);
    DoubleClick(Named("Panel2"), QPoint(x, 5));
    EXPECT_EQ(terminal_.active_view().type(), ViewType::kTrend);
    EXPECT_EQ(GetNameRecord(terminal_.active_view().attr().stock)->code, code);
  }
  Click(tools().Button(Tool::kCycleReport));
  EXPECT_TRUE(WaitUntil([&] { return terminal_.active_view().type() == ViewType::kReport; }));
}

TEST(StatusBarFigures, LargeQuantitiesAreAbbreviated) {
  // The units begin at 1e4, 1e8 and 1e12. 1e8 sits exactly on its limit and already takes the
  // larger unit, -25000 is judged by its size without the sign, and 9999 stays as it is, without
  // decimals.
  for (const auto& [value, text] : {std::pair(123456789012345.0, "123.46万亿"),
                                    {1e8, "1.00亿"},
                                    {-25000.0, "-2.50万"},
                                    {9999.0, "9999"}}) {
    EXPECT_EQ(AbbreviatedQuantity(value), text);
  }
}

TEST(Ticker, LinesPassWithoutAJumpAndTheLastComesRound) {
  NewsTicker ticker(nullptr);
  ticker.resize(200, 20);
  ticker.AddLine("第一条");
  ticker.AddLine("第二条");
  const auto advance = [&](int pixels) {
    for (int i = 0; i < pixels; ++i) ticker.Advance();
  };
  // Each is 36 pixels wide, and 30 lie between them.
  advance(100);
  EXPECT_EQ(ticker.LineAt(84), "");
  EXPECT_EQ(ticker.LineAt(85), "第一条");
  EXPECT_EQ(ticker.LineAt(150), "第一条");
  EXPECT_EQ(ticker.LineAt(151), "第二条");
  // After 236 steps the first text starts at -36 and is just out of sight, so it no longer
  // answers, not even in its half of the gap up to 14. The second starts at 30 and answers from
  // 15.
  advance(136);
  EXPECT_EQ(ticker.LineAt(14), "");
  EXPECT_EQ(ticker.LineAt(15), "第二条");
  // 66 steps take the second text from 30 to -36, out of sight. It enters again at 200, and 10
  // more steps bring it to 190.
  advance(66 + 10);
  EXPECT_EQ(ticker.LineAt(15), "");
  EXPECT_EQ(ticker.LineAt(190), "第二条");
}

}  // namespace
}  // namespace vexa
