// The order entry holds the contract that the user has chosen, whatever else goes on in the views.
#include <gtest/gtest.h>

#include <QApplication>
#include <QScopedValueRollback>
#include <QWindow>

#include "calc/calc_center.h"
#include "calc/options/options_calculator.h"
#include "chart/chart_view.h"
#include "chart/kline/kline_chart.h"
#include "core/settings/frame_options.h"
#include "marketdata/block/block_group.h"
#include "marketdata/market/shown_facts.h"
#include "quote/option_board/board_header.h"
#include "quote/option_board/option_board.h"
#include "quote/table/quote_table.h"
#include "shell/pages/page_commands.h"
#include "shell/trading/frame_order_panels.h"
#include "support/orderentry/panel_user.h"
#include "support/platform/waiting.h"
#include "support/quote/table_page.h"
#include "support/quote/table_user.h"
#include "support/shell/ranking_waits.h"
#include "support/shell/trade_user.h"
#include "support/sim/stored_quotes.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "views/pages/page_file.h"
#include "views/pages/page_list.h"
#include "views/pages/page_store.h"
#include "views/panes/view_switching.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

using sim_stock::kCopper;
using sim_stock::kRebar;

class ChosenContractJourney : public testing::Test {
 protected:
  // The user has clicked on 螺纹 in a table, and typed a volume.
  void SetUp() override {
    ASSERT_TRUE(terminal_.Start());
    ASSERT_TRUE(LogInThroughWindow(terminal_));
    ASSERT_TRUE(table().ShowBlock(Blocks().FindBlockByName("上期所"_gbk)->id));
    table().LocateStock(StoredStock(kRebar));
    ClickRow(table().grid().Row());
    TypeOver(panel(), kVolume, "7");
    ASSERT_TRUE(KeepsTheOrder());
  }

  TReport& table() { return dynamic_cast<TReport&>(terminal_.active_view()); }
  TOrderPanel& panel() { return *terminal_.frame().order_panels().manager().GetActivePanel(); }
  QString code() { return ControlText(panel(), "XPComboBox1"); }

  testing::AssertionResult KeepsTheOrder() {
    DrainEvents();
    const QString held = code() + " x" + ControlText(panel(), kVolume);
    if (held == "rb2605 x7") return testing::AssertionSuccess();
    return testing::AssertionFailure() << "the panel holds " << held.toStdString();
  }

  void ClickRow(int row) {
    Click(table().grid(), CellRectOf(table(), ColumnId::kLast, row).Center());
    DrainEvents();
  }
  void OpenPage(const Gbk& name) {
    terminal_.frame().pages().OpenPageAt(FindPageByName(name).value());
    DrainEvents();
  }
  void Pulse(TimerPulse pulse) {
    terminal_.page().NotifyViews({.code = NoticeCode::kTimer, .pulse = pulse});
    AwaitRankingsSoFar();
  }

  void Press(Qt::Key key) {
    PressKey(key);
    DrainEvents();
  }

  // The active view, what each shows or has chosen, and the order entry.
  QString Shown() {
    std::map<ViewType, QString> views;
    for (const TMultiViewChild* view : terminal_.page().views()) {
      const bool counts = IsChart(view->type()) || view->attr().stock_chosen;
      views[view->type()] = counts ? DisplayCode(view->attr().stock).ToQString() : "nothing";
    }
    QStringList parts{QString::number(static_cast<int>(terminal_.active_view().type()), 16)};
    for (const auto& [type, stock] : views) parts << stock;
    return parts.join(" ") + ", " + code();
  }

  static constexpr char kVolume[] = "XPEditVol";
  Terminal terminal_;
  TestSimulator& simulator_ = terminal_.simulator();
};

TEST_F(ChosenContractJourney, NeitherARankingNorATimerNorNewNamesChangeIt) {
  DoubleClickTitle(table(), ColumnId::kChangePercent);
  AwaitRankingsSoFar();
  EXPECT_EQ(table().selected_stock(), StoredStock(kRebar));
  EXPECT_EQ(table().grid().TopRow(), 1) << "the user wants to see who leads";
  EXPECT_TRUE(KeepsTheOrder());

  for (const TimerPulse pulse : {TimerPulse::kTurnPage, TimerPulse::kSort}) Pulse(pulse);
  EXPECT_TRUE(KeepsTheOrder());
  simulator_.AddInstrument(kCopper, "010199", "沪铜新约");
  FetchNewNames(terminal_.frame(), market_code::kShfe);
  EXPECT_TRUE(KeepsTheOrder());

  // A click says what is meant, also on the row that is selected already.
  table().LocateStock(StoredStock(kCopper));
  EXPECT_TRUE(KeepsTheOrder());
  ClickRow(table().grid().Row());
  EXPECT_EQ(code(), "cu2604");
}

// The row that is marked in the active table is the one that is traded.
TEST_F(ChosenContractJourney, TheWheelBesideAHalfTypedOrderOnlyScrolls) {
  TReport& list = table();
  const int row = list.selected_index();
  const int top = list.grid().TopRow();
  for (QWidget* part :
       std::initializer_list<QWidget*>{&list.grid(), &Find<QWidget>(list, "ScrollBar2")}) {
    TurnWheelOver(*part, -120);
    EXPECT_EQ(list.selected_index(), row);
    EXPECT_TRUE(KeepsTheOrder());
    PressKey(Qt::Key_1);
    EXPECT_EQ(ControlText(panel(), kVolume), "71");
    PressKey(Qt::Key_Backspace);
  }
  EXPECT_GT(list.grid().TopRow(), top + 1);

  QWindow other_program;
  other_program.show();
  other_program.requestActivate();
  ASSERT_TRUE(WaitUntil([] { return !QApplication::activeWindow(); }));
  TurnWheelOver(list.grid(), -120);
  EXPECT_TRUE(KeepsTheOrder());
  ShowActive(terminal_.frame());

  ClickRow(row + 1);
  TurnWheelOver(list.grid(), -120);
  EXPECT_EQ(panel().GetContract()->stock, list.selected_stock());
}

TEST_F(ChosenContractJourney, TheWheelChoosesInTheViewUnderThePointer) {
  OpenPage("四所同屏"_gbk);
  for (TMultiViewChild* view : terminal_.page().views()) {
    auto& list = dynamic_cast<TReport&>(*view);
    // Also from a button of the panel, which a click leaves the keyboard on.
    Find<QWidget>(panel(), "XPButton2").setFocus();
    TurnWheelOver(list.grid(), -120);
    DrainEvents();
    EXPECT_TRUE(list.active());
    EXPECT_EQ(panel().GetContract()->stock, list.selected_stock());
  }

  OpenPage("看盘联动"_gbk);
  TReport& list = table();
  ClickRow(2);
  list.OpenChart();
  DrainEvents();
  const STKPTR listed = list.selected_stock();
  for (TMultiViewChild* view : terminal_.page().views()) {
    if (!IsChart(view->type())) continue;
    const STKPTR shown = view->attr().stock;
    TurnWheelOver(dynamic_cast<TDrawView&>(*view).surface(), -120);
    DrainEvents();
    EXPECT_TRUE(view->active());
    EXPECT_NE(view->attr().stock, shown);
    EXPECT_EQ(panel().GetContract()->stock, view->attr().stock);
  }
  EXPECT_EQ(list.selected_stock(), listed);
}

TEST_F(ChosenContractJourney, WhatOpensLooksForItAndHandsNothingOver) {
  ShowFoundStock(terminal_.page(), StoredStock(kCopper));
  DrainEvents();
  EXPECT_EQ(code(), "cu2604");
  const STKPTR shown = terminal_.active_view().attr().stock;
  Pulse(TimerPulse::kTurnPage);
  const STKPTR turned_to = terminal_.active_view().attr().stock;
  EXPECT_NE(turned_to, shown);
  EXPECT_EQ(code(), "cu2604");

  const ViewType type = terminal_.active_view().type();
  for (const char* key : {"F5", "F5 again"}) {
    PressKey(Qt::Key_F5);
    DrainEvents();
    EXPECT_EQ(terminal_.active_view().attr().stock, turned_to) << key;
    EXPECT_EQ(code(), "cu2604") << key;
  }
  EXPECT_EQ(terminal_.active_view().type(), type);

  terminal_.active_view().PostToPage(Msg::kShowOptionBoard);
  DrainEvents();
  auto& board = dynamic_cast<TReportTStl&>(terminal_.active_view());
  EXPECT_FALSE(board.IsStockChosen());
  EXPECT_EQ(code(), "cu2604");

  board.ChooseRow({1, BoardSide::kPut});
  const STKPTR option = board.attr().stock;
  Find<TXPComboBox>(board, "XPComboBox1").setFocus();
  PressKey(Qt::Key_Down);
  EXPECT_FALSE(board.IsStockChosen());
  PressKey(Qt::Key_Up);
  board.SortByTitle(BoardSide::kStrike, 0);
  EXPECT_TRUE(board.IsStockChosen());
  EXPECT_EQ(board.attr().stock, option);
  EXPECT_EQ(panel().GetContract()->stock, option);
}

TEST_F(ChosenContractJourney, ItsRowIsChosenInThePaneThatListsItAlready) {
  OpenPage("四所同屏");
  TReport& shanghai = table();
  auto& dalian = dynamic_cast<TReport&>(*terminal_.page().views().at(1));
  for (const char* contract : {"rb2605", "sc2605", "cu2604"}) {
    Click(dalian.grid(), dalian.grid().RowRect(1).Center());
    const std::vector<BlockId> blocks = dalian.attr().blocks;
    TypeOver(panel(), "XPComboBox1", contract);
    PressKey(Qt::Key_Return);
    DrainEvents();
    EXPECT_EQ(dalian.attr().blocks, blocks) << contract;
    EXPECT_TRUE(shanghai.active()) << contract;
    EXPECT_EQ(DisplayCode(shanghai.selected_stock()).ToQString(), contract);
    EXPECT_EQ(code(), contract);
  }
}

TEST_F(ChosenContractJourney, ItStaysAwayWhileGoingBackLeadsToAnotherIndex) {
  OpenPage("国内期货");
  table().LocateStock(StoredStock(kRebar));
  ClickRow(table().grid().Row());
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_F3, Qt::Key_F5, Qt::Key_F4}) Press(key);
  int steps = 0;
  for (; IsIndex(terminal_.active_view().attr().stock) && steps < 4; ++steps) {
    EXPECT_EQ(code(), "") << steps;
    Press(Qt::Key_Escape);
  }
  EXPECT_GT(steps, 1);
  EXPECT_EQ(code(), "rb2605");
}

// Also in a table that stood on another row.
TEST_F(ChosenContractJourney, BackFromAnIndexItIsThereAgain) {
  ASSERT_TRUE(AccountOf(terminal_).ChangeSetting(&TradeSettings::sync_contract, false));
  const std::tuple<Gbk, const char*, SimStock> cases[] = {
      {"国内期货", "rb2605", kRebar},
      {"国内期货", "cu2604", kCopper},
      {"看盘联动", "rb2605", kRebar},
      {"看盘联动", "cu2604", kCopper},
  };
  for (const auto& [page, typed, row] : cases) {
    SCOPED_TRACE(page.ToQString().toStdString() + typed);
    OpenPage(page);
    table().LocateStock(StoredStock(kRebar));
    ClickRow(table().grid().Row());
    TypeOver(panel(), "XPComboBox1", typed);
    terminal_.active_view().setFocus();
    for (const Qt::Key key : {Qt::Key_F3, Qt::Key_F4, Qt::Key_Escape}) {
      EXPECT_EQ(code(), key == Qt::Key_F3 ? typed : "");
      Press(key);
    }
    EXPECT_EQ(table().selected_stock(), StoredStock(row));
    EXPECT_EQ(code(), typed);
  }
}

TEST_F(ChosenContractJourney, BackFromAnIndexACodeThatWasOnlyTypedIsThereAgain) {
  Click(vexa::Shown(terminal_, "XPButtonCmdFloat"));
  TypeOver(Find<QWidget>(terminal_.frame(), "PanelQuickDeal"), "XPComboBox8", "cu2604");
  Press(Qt::Key_F4);
  EXPECT_EQ(code(), "");
  Press(Qt::Key_Escape);
  EXPECT_EQ(code(), "cu2604");
}

TEST_F(ChosenContractJourney, ALookAtWhatCannotBeTradedLeavesNoTrace) {
  const auto search = [this](const SimStock& stock) {
    ShowFoundStock(terminal_.page(), StoredStock(stock));
    DrainEvents();
  };
  const auto look = [&](const std::function<void()>& turn) {
    const QString before = Shown();
    turn();
    EXPECT_EQ(code(), "");
    Press(Qt::Key_Escape);
    EXPECT_EQ(Shown(), before);
  };
  const auto look_at_indices = [&] {
    look([&] { Press(Qt::Key_F3), Press(Qt::Key_F4); });
    look([&] { search(sim_stock::kShanghaiIndex); });
  };
  table().setFocus();
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_F5, Qt::Key_F5}) Press(key);
  search(kCopper);
  look_at_indices();
  look([&] { Press(Qt::Key_F3), Press(Qt::Key_F5), Press(Qt::Key_Escape); });
  Press(Qt::Key_Escape);
  EXPECT_EQ(Shown(), "1002 cu2604, cu2604");

  // A click on a row leaves the linked charts alone.
  OpenPage("看盘联动");
  table().LocateStock(StoredStock(kRebar));
  ClickRow(table().grid().Row());
  look_at_indices();
  look([&] { Press(Qt::Key_F3), Press(Qt::Key_F5); });
  Press(Qt::Key_Return);
  Click(*terminal_.page().FindViewOfType(ViewType::kKLine, TMultiViewMain::Among::kAll));
  look([&] { search(sim_stock::kShanghaiIndex); });
  // With no minutes left on the page, a look takes the place of the list.
  Click(*terminal_.page().FindViewOfType(ViewType::kTrend, TMultiViewMain::Among::kAll));
  Press(Qt::Key_Return);
  terminal_.page().FindViewOfType(ViewType::kReport, TMultiViewMain::Among::kAll)->Activate();
  look([&] { Press(Qt::Key_F3); });

  OpenPage("期权报价");
  dynamic_cast<TReportTStl&>(terminal_.active_view()).ChooseRow({1, BoardSide::kPut});
  look([&] { search({market_code::kShse, "510300"}); });
}

// Of a table with linked charts.
TEST_F(ChosenContractJourney, AfterEscWhatIsMarkedShownAndTradedIsOneContract) {
  const auto chart = [this](ViewType type) -> TDrawView& {
    return dynamic_cast<TDrawView&>(
        *terminal_.page().FindViewOfType(type, TMultiViewMain::Among::kAll));
  };
  const auto click_chart = [&] { Click(chart(ViewType::kKLine).surface()), DrainEvents(); };
  const auto list = [this]() -> TReport& {
    return dynamic_cast<TReport&>(
        *terminal_.page().FindViewOfType(ViewType::kReport, TMultiViewMain::Among::kAll));
  };
  const auto click_row_beside = [&] {
    Click(list().grid(), CellRectOf(list(), ColumnId::kLast, list().grid().Row() + 1).Center());
    DrainEvents();
  };
  const auto search = [this](const SimStock& stock) {
    ShowFoundStock(terminal_.page(), StoredStock(stock));
    DrainEvents();
  };
  const std::tuple<const char*, bool, std::function<void()>> ways[] = {
      {"a page key in a chart", true, [&] { click_chart(), Press(Qt::Key_PageDown); }},
      {"the wheel over a chart", true,
       [&] { TurnWheelOver(chart(ViewType::kTrend).surface(), -120); }},
      {"a code for a chart", true, [&] { click_chart(), search(kCopper); }},
      {"a code for the table", true, [&] { search(kCopper); }},
      {"a look", false, [&] { Press(Qt::Key_F4); }},
      {"a look at a share", false, [&] { search({market_code::kShse, "510300"}); }},
      {"a look from a chart", false,
       [&] { click_chart(), Press(Qt::Key_F4), Press(Qt::Key_Escape); }},
      {"a look, and another row", true, [&] { Press(Qt::Key_F4), click_row_beside(); }},
      {"a look, and another row of the zoomed table", true,
       [&] { Press(Qt::Key_F4), click_row_beside(), Press(Qt::Key_F7); }},
      {"a look, and the table's title", false,
       [&] { Press(Qt::Key_F4), Click(list().grid(), QPoint(list().grid().width() / 2, 5)); }},
      {"a look, and another page in between", false,
       [&] { Press(Qt::Key_F3), OpenPage("四所同屏"), OpenPage("看盘联动"); }},
      {"a look, another row, and another look", true,
       [&] { click_chart(), Press(Qt::Key_F3), click_row_beside(), Press(Qt::Key_F3); }},
      {"a look, another row, and another page", true,
       [&] { Press(Qt::Key_F3), click_row_beside(), OpenPage("四所同屏"), OpenPage("看盘联动"); }},
      {"a look from the background page", false, [&] { Press(Qt::Key_F10), Press(Qt::Key_F3); }},
      {"a page key in a chart that is not linked", true,
       [&] { chart(ViewType::kKLine).set_linked(false), click_chart(), Press(Qt::Key_PageDown); }},
      {"the same beside a table that is not linked", true,
       [&] {
         for (TMultiViewChild* view : {static_cast<TMultiViewChild*>(&list()),
                                       static_cast<TMultiViewChild*>(&chart(ViewType::kKLine))}) {
           view->set_linked(false);
         }
         click_chart(), Press(Qt::Key_PageDown);
       }},
  };
  for (const auto& [name, turns, go] : ways) {
    SCOPED_TRACE(name);
    LoadPage(terminal_.page(), PageTable()[FindPageByName("看盘联动"_gbk).value()].path);
    DrainEvents();
    table().LocateStock(StoredStock(kRebar));
    ClickRow(table().grid().Row());
    Press(Qt::Key_Return);
    ASSERT_EQ(Shown(), "2001 rb2605 rb2605 rb2605, rb2605");
    go();
    DrainEvents();
    Press(Qt::Key_Escape);
    const QString held = code();
    EXPECT_EQ(held != "rb2605", turns) << held.toStdString();
    EXPECT_TRUE(Shown().endsWith(QString(" %1 %1 %1, %1").arg(held))) << Shown().toStdString();
  }
}

// However the user came to it: 买入 asks for what he sees.
TEST_F(ChosenContractJourney, TheChartsThatEscLeadsBackToShowWhatIsTraded) {
  const auto find = [this](ViewType type) -> TMultiViewChild& {
    return *terminal_.page().FindViewOfType(type, TMultiViewMain::Among::kAll);
  };
  const auto traded = [this] {
    return panel().GetContract() ? panel().GetContract()->stock : STKPTR();
  };
  const auto take_next_row = [&](TMultiViewChild& list, auto press) {
    TableGrid& grid = dynamic_cast<TReport&>(list).grid();
    press(grid, grid.RowRect(grid.Row() + 1).Center());
    DrainEvents();
    return traded();
  };
  const auto click_row = [&](TMultiViewChild& list) {
    return take_next_row(list, [](QWidget& grid, QPoint at) { Click(grid, at); });
  };
  const auto open_row = [&](TMultiViewChild& list) { return take_next_row(list, &DoubleClick); };
  const auto click_chart = [](TMultiViewChild& chart) {
    Click(dynamic_cast<TDrawView&>(chart).surface());
    DrainEvents();
  };
  const auto replace_k_lines = [&](Msg content) {
    open_row(table());
    click_chart(find(ViewType::kKLine));
    terminal_.active_view().PostToPage(content);
    DrainEvents();
  };
  const auto add_unlinked_chart = [&]() -> TMultiViewChild& {
    TMultiViewMain& page = terminal_.page();
    page.Split(find(ViewType::kReport), Side::kBottom);
    VIEW_ATTR_15 attr = DefaultViewAttr(ViewType::kTrend);
    attr.stock = StoredStock(kCopper);
    TMultiViewChild& chart = page.ReplaceView(*page.views().back(), attr);
    chart.set_linked(false);
    return chart;
  };
  const auto search = [this](const SimStock& stock) {
    ShowFoundStock(terminal_.page(), StoredStock(stock));
    DrainEvents();
  };
  // Each returns what comes back.
  const std::tuple<const char*, Gbk, std::function<STKPTR()>> ways[] = {
      {"a look, and a row in another pane", "四所同屏",
       [&] {
         TMultiViewChild& other = table();
         const STKPTR opened = open_row(*terminal_.page().views().at(1));
         Press(Qt::Key_F3);
         TMultiViewChild& index = terminal_.active_view();
         click_row(other);
         click_chart(index);
         return opened;
       }},
      {"a look, and a row beside it", "看盘联动",
       [&] {
         TMultiViewChild& list = table();
         const STKPTR opened = open_row(list);
         Press(Qt::Key_F3);
         click_row(list);
         click_chart(find(ViewType::kKLine));
         return opened;
       }},
      {"a look, and a chart that is not linked", "看盘联动",
       [&] {
         const STKPTR opened = open_row(table());
         TMultiViewChild& alone = add_unlinked_chart();
         click_chart(find(ViewType::kKLine));
         Press(Qt::Key_F3);
         click_chart(alone);
         EXPECT_EQ(code(), "cu2604");
         click_chart(find(ViewType::kKLine));
         return opened;
       }},
      {"a row beside it, and a look", "看盘联动",
       [&] {
         TMultiViewChild& list = table();
         const STKPTR opened = open_row(list);
         click_row(list);
         Press(Qt::Key_F3);
         click_chart(find(ViewType::kKLine));
         return opened;
       }},
      {"a chart that is not linked, beside a look that has begun here", "看盘联动",
       [&] {
         open_row(table());
         TMultiViewChild& alone = add_unlinked_chart();
         click_chart(find(ViewType::kTrend));
         Press(Qt::Key_F3);
         click_chart(alone);
         Press(Qt::Key_F4);
         return StoredStock(kCopper);
       }},
      {"a chart that is not linked, and a look", "看盘联动",
       [&] {
         const STKPTR opened = open_row(table());
         click_chart(add_unlinked_chart());
         Press(Qt::Key_F4);
         click_chart(find(ViewType::kKLine));
         return opened;
       }},
      {"a chart that is not linked, and a click on the look that a key has led to", "看盘联动",
       [&] {
         const STKPTR opened = open_row(table());
         click_chart(add_unlinked_chart());
         Press(Qt::Key_F4);
         click_chart(terminal_.active_view());
         return opened;
       }},
      {"a look from the row beside a background page", "看盘联动",
       [&] {
         TMultiViewChild& list = table();
         const STKPTR opened = open_row(list);
         click_chart(find(ViewType::kKLine));
         Press(Qt::Key_F10);
         click_row(list);
         Press(Qt::Key_F3);
         find(ViewType::kBackground).Activate();
         Press(Qt::Key_Escape);
         EXPECT_EQ(terminal_.active_view().type(), ViewType::kBackground);
         return opened;
       }},
      {"a look in place of the list", "看盘联动",
       [&] {
         TMultiViewChild& list = table();
         const STKPTR opened = open_row(list);
         click_chart(find(ViewType::kTrend));
         Press(Qt::Key_Return);
         click_row(list);
         Press(Qt::Key_F3);
         click_chart(find(ViewType::kKLine));
         return opened;
       }},
      {"two charts, and a look in each", "四所同屏",
       [&] {
         TMultiViewChild& first_list = table();
         open_row(*terminal_.page().views().at(1));
         TMultiViewChild& other = terminal_.active_view();
         const STKPTR opened = open_row(first_list);
         Press(Qt::Key_F3);
         TMultiViewChild& index = terminal_.active_view();
         click_chart(other);
         Press(Qt::Key_F3);
         click_chart(index);
         return opened;
       }},
      {"a page with another contract, and a look", "看盘联动",
       [&] {
         const STKPTR opened = open_row(table());
         OpenPage("国内期货"_gbk);
         click_row(table());
         OpenPage("看盘联动"_gbk);
         Press(Qt::Key_F3);
         click_chart(find(ViewType::kKLine));
         return opened;
       }},
      {"K-lines in place of the minutes, and a look", "看盘联动",
       [&] {
         const STKPTR opened = open_row(table());
         click_chart(find(ViewType::kTrend));
         for (const Qt::Key key : {Qt::Key_Return, Qt::Key_F4}) Press(key);
         click_chart(find(ViewType::kKLine));
         return opened;
       }},
      {"an option", "看盘联动",
       [&] {
         replace_k_lines(Msg::kShowOptionBoard);
         dynamic_cast<TReportTStl&>(terminal_.active_view()).ChooseRow({1, BoardSide::kPut});
         return traded();
       }},
      {"another row in place of the K-lines", "看盘联动",
       [&] {
         replace_k_lines(Msg::kShowQuoteTable);
         return click_row(terminal_.active_view());
       }},
      {"a code beside a row in place of the K-lines", "看盘联动",
       [&] {
         replace_k_lines(Msg::kShowQuoteTable);
         TMultiViewChild& list = terminal_.active_view();
         const STKPTR opened = list.attr().stock;
         click_chart(find(ViewType::kTrend));
         search(kCopper);
         TableGrid& grid = dynamic_cast<TReport&>(list).grid();
         Click(grid, grid.RowRect(grid.Row()).Center());
         return opened;
       }},
      {"a code beside the background page in place of the minutes", "看盘联动",
       [&] {
         const STKPTR opened = open_row(table());
         click_chart(find(ViewType::kTrend));
         Press(Qt::Key_F10);
         click_chart(find(ViewType::kKLine));
         search(kCopper);
         find(ViewType::kBackground).Activate();
         return opened;
       }},
  };
  for (const auto& [name, page, go] : ways) {
    SCOPED_TRACE(name);
    LoadPage(terminal_.page(), PageTable()[FindPageByName(page).value()].path);
    DrainEvents();
    table().LocateStock(StoredStock(kRebar));
    const STKPTR expected = go();
    Press(Qt::Key_Escape);
    EXPECT_TRUE(IsChart(terminal_.active_view().type()));
    EXPECT_EQ(traded(), expected);
    for (const TMultiViewChild* view : terminal_.page().views()) {
      const bool follows = view->linked() && terminal_.active_view().linked();
      if (!IsChart(view->type()) || !(follows || view->active())) continue;
      EXPECT_EQ(view->attr().stock, expected);
    }
  }
}

// And stands on the row that is traded.
TEST_F(ChosenContractJourney, TheListThatAKeyLeadsToKeepsItsBlock) {
  OpenPage("看盘联动");
  TReport& first = table();
  ASSERT_TRUE(first.ShowBlock(Blocks().FindBlockByName("上期所"_gbk)->id));
  terminal_.page().Split(first, Side::kBottom);
  auto& second = dynamic_cast<TReport&>(terminal_.page().ReplaceView(
      *terminal_.page().views().back(), DefaultViewAttr(ViewType::kReport)));
  DrainEvents();
  ASSERT_TRUE(second.ShowBlock(Blocks().FindBlockByName("大商所"_gbk)->id));
  const std::vector<BlockId> blocks = {first.attr().current_block, second.attr().current_block};
  second.LocateStock(second.rows().Stock(1));
  DoubleClick(second.grid(), second.grid().RowRect(second.grid().Row()).Center());
  DrainEvents();
  const QString traded = code();
  ASSERT_NE(traded, "rb2605");
  Click(dynamic_cast<TDrawView&>(
            *terminal_.page().FindViewOfType(ViewType::kKLine, TMultiViewMain::Among::kAll))
            .surface());
  Press(Qt::Key_Escape);
  EXPECT_TRUE(second.active());
  EXPECT_EQ(code(), traded);
  EXPECT_EQ(DisplayCode(second.selected_stock()).ToQString(), traded);
  EXPECT_EQ((std::vector{first.attr().current_block, second.attr().current_block}), blocks);
}

TEST_F(ChosenContractJourney, TheOwnBlockThatShowsAlreadyStandsOnIt) {
  OpenPage("看盘联动");
  Press(Qt::Key_F6);
  BLOCK& own = *Blocks().FindBlockById(table().attr().current_block);
  for (const SimStock& stock : {kRebar, kCopper}) {
    AddStockToBlock(terminal_.page().host(), own.id, StoredStock(stock));
  }
  DrainEvents();
  TReport& list = table();
  list.LocateStock(StoredStock(kRebar));
  ClickRow(list.grid().Row());
  Click(dynamic_cast<TDrawView&>(
            *terminal_.page().FindViewOfType(ViewType::kKLine, TMultiViewMain::Among::kAll))
            .surface());
  ShowFoundStock(terminal_.page(), StoredStock(kCopper));
  DrainEvents();
  Press(Qt::Key_F6);
  EXPECT_EQ(code(), "cu2604");
  EXPECT_EQ(DisplayCode(list.selected_stock()).ToQString(), code());
}

TEST_F(ChosenContractJourney, TheNextContractBringsTheKLinesBackFromTheMinutesOfAPastDay) {
  OpenPage("看盘联动");
  TReport& list = table();
  const auto k_lines = [this] {
    return dynamic_cast<TTechForm*>(
        terminal_.page().FindViewOfType(ViewType::kKLine, TMultiViewMain::Among::kAll));
  };
  const auto open_past_day = [&] {
    Click(k_lines()->surface());
    ASSERT_TRUE(WaitUntil([&] { return k_lines()->model().data().bars().size() > 2; }));
    for (const Qt::Key key : {Qt::Key_Left, Qt::Key_Left, Qt::Key_Return}) Press(key);
    ASSERT_EQ(terminal_.active_view().type(), ViewType::kTrend);
    ASSERT_FALSE(k_lines());
  };
  const auto search = [this] { ShowFoundStock(terminal_.page(), StoredStock(kCopper)); };
  const auto search_from_list = [&] {
    const QScopedValueRollback option(FrameOptions::Current().trend_chart_first, false);
    list.Activate();
    search();
  };
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"a row",
       [&] {
         const int next = list.grid().Row() + 1;
         DoubleClick(list.grid(), CellRectOf(list, ColumnId::kLast, next).Center());
       }},
      {"a page key", [&] { Press(Qt::Key_PageDown); }},
      {"a code", search},
      {"a code for the list, which opens K-lines", search_from_list},
  };
  for (const auto& [name, turn] : ways) {
    SCOPED_TRACE(name);
    list.Activate();
    list.LocateStock(StoredStock(kRebar));
    ClickRow(list.grid().Row());
    Press(Qt::Key_Return);
    open_past_day();
    turn();
    DrainEvents();
    EXPECT_NE(code(), "rb2605");
    EXPECT_TRUE(Shown().contains(QString(" %1 %1 ").arg(code()))) << Shown().toStdString();
    ASSERT_TRUE(k_lines() && !list.closed());
    open_past_day();
    Press(Qt::Key_Escape);
    ASSERT_FALSE(k_lines());
    Press(Qt::Key_PageDown);
    EXPECT_FALSE(k_lines()) << "the user has chosen today's minutes";
    Press(Qt::Key_Escape);
    ASSERT_TRUE(k_lines());
    open_past_day();
    for (const Qt::Key key : {Qt::Key_F3, Qt::Key_Escape}) Press(key);
    ASSERT_TRUE(k_lines()) << "after a look";
  }
}

TEST_F(ChosenContractJourney, BackFromItsUnderlyingAnOptionIsChosenAgain) {
  OpenPage("期权报价");
  auto& board = dynamic_cast<TReportTStl&>(terminal_.active_view());
  const STKPTR option =
      CalcCenter::Get<OptionsCalculator>().GetOptionsOfUnderlying(StoredStock(kCopper)).at(1);
  ASSERT_TRUE(board.TrySetContract(option));
  board.SyncOrderPanel();
  const QString before = Shown();
  DoubleClick(board.header());
  DrainEvents();
  ASSERT_TRUE(IsChart(terminal_.active_view().type()));
  EXPECT_EQ(code(), "cu2604");
  Press(Qt::Key_Escape);
  EXPECT_EQ(Shown(), before);
}

TEST_F(ChosenContractJourney, AfterALookAZoomedChartIsBackAndTheHiddenOneFollowsIt) {
  for (const ViewType type : {ViewType::kTrend, ViewType::kKLine}) {
    SCOPED_TRACE(static_cast<int>(type));
    LoadPage(terminal_.page(), PageTable()[FindPageByName("看盘联动"_gbk).value()].path);
    DrainEvents();
    table().LocateStock(StoredStock(kRebar));
    ClickRow(table().grid().Row());
    Press(Qt::Key_Return);
    TMultiViewChild& chart = *terminal_.page().FindViewOfType(type, TMultiViewMain::Among::kAll);
    Click(dynamic_cast<TDrawView&>(chart).surface());
    Press(Qt::Key_F7);
    ASSERT_TRUE(chart.zoomed());
    for (const Qt::Key key : {Qt::Key_F3, Qt::Key_Escape}) {
      Press(key);
      EXPECT_EQ(terminal_.page().zoomed_view(), terminal_.page().active_view());
      EXPECT_EQ(IsIndex(terminal_.active_view().attr().stock), key == Qt::Key_F3);
    }
    EXPECT_EQ(terminal_.active_view().type(), type);
    Press(Qt::Key_PageDown);
    EXPECT_NE(code(), "rb2605");
    const bool first = type == ViewType::kTrend;
    simulator_.AddInstrument(kCopper, first ? "010199" : "010198", "沪铜新约");
    FetchNewNames(terminal_.frame(), market_code::kShfe);
    Press(Qt::Key_F7);
    EXPECT_FALSE(terminal_.page().zoomed_view());
    EXPECT_TRUE(Shown().contains(QString(" %1 %1 ").arg(code()))) << Shown().toStdString();
  }
}

TEST_F(ChosenContractJourney, EscInAListThatCoversNothingStaysInItsBlock) {
  ASSERT_TRUE(table().ShowBlock(Blocks().FindBlockByName("大商所"_gbk)->id));
  const BlockId block = table().attr().current_block;
  table().setFocus();
  Press(Qt::Key_Escape);
  EXPECT_EQ(table().attr().current_block, block);
  EXPECT_TRUE(KeepsTheOrder());
}

TEST_F(ChosenContractJourney, ALookEndsWithItsViewWhateverTakesItsPlace) {
  const auto post = [this](Msg command) {
    terminal_.active_view().PostToPage(command);
    DrainEvents();
  };
  const auto log_in_again = [this] {
    simulator_.RollDay();
    ASSERT_TRUE(WaitUntil([&] { return !terminal_.page().chosen().HasOrderEntry(); }));
    Press(Qt::Key_Escape);
    ASSERT_TRUE(LogInThroughWindow(terminal_));
    DrainEvents();
  };
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"another page", [&] { OpenPage("四所同屏"); }},
      {"a page that opens on an index", [&] { OpenPage("沪深证券"); }},
      {"the same page anew", [&] { OpenPage("国内期货"), OpenPage("看盘联动"); }},
      {"a closed pane", [&] { post(Msg::kSplitVertically), post(Msg::kClosePane); }},
      {"an option board", [&] { post(Msg::kShowOptionBoard); }},
      {"news", [&] { post(Msg::kShowNews); }},
      {"the own block", [&] { Press(Qt::Key_F6); }},
      {"a login", log_in_again},
  };
  for (const auto& [name, leave] : ways) {
    for (const Gbk& page : {"国内期货"_gbk, "看盘联动"_gbk}) {
      SCOPED_TRACE(page.ToQString().toStdString() + ": " + name);
      LoadPage(terminal_.page(), PageTable()[FindPageByName(page).value()].path);
      DrainEvents();
      table().LocateStock(StoredStock(kRebar));
      ClickRow(table().grid().Row());
      Press(Qt::Key_F4);
      EXPECT_EQ(code(), "");
      leave();
      EXPECT_EQ(code(), "rb2605") << Shown().toStdString();
    }
  }
}

// As the user has left it, with another contract than he has turned to since.
TEST_F(ChosenContractJourney, APageThatOpensLeavesItAlone) {
  const Path own = UserPagePath(0);
  terminal_.page().set_path(own);
  SavePage(terminal_.page());
  table().LocateStock(StoredStock(kCopper));
  ClickRow(table().grid().Row());
  ASSERT_EQ(code(), "cu2604");

  LoadPage(terminal_.page(), own);
  DrainEvents();
  EXPECT_EQ(code(), "cu2604");
  EXPECT_EQ(table().selected_stock(), StoredStock(kCopper)) << "the list shows what is traded";

  VIEW_ATTR_15 chart = DefaultViewAttr(ViewType::kKLine);
  chart.stock = StoredStock(kRebar);
  terminal_.page().ShowPage({.pane = PaneRecords{chart, MVCDATA_17::ForNewPane()}}, {});
  for (int turns = 0; turns < 3; ++turns, PressKey(Qt::Key_F5)) {
    DrainEvents();
    EXPECT_EQ(code(), "cu2604") << turns;
  }
  DrainEvents();
  ASSERT_EQ(terminal_.active_view().attr().stock, StoredStock(kRebar));
  Click(terminal_.active_view());
  DrainEvents();
  EXPECT_EQ(code(), "rb2605");

  terminal_.page().RunPaneCommand(Msg::kSplitVertically, terminal_.active_view());
  TMultiViewChild& pane = *terminal_.page().views().back();
  ASSERT_EQ(pane.type(), ViewType::kEmpty);
  Click(pane);
  pane.PostToPage(Msg::kShowTrendChart);
  DrainEvents();
  EXPECT_EQ(terminal_.active_view().type(), ViewType::kTrend);
  EXPECT_EQ(code(), "rb2605") << "nobody has chosen what a new pane begins with";
}

TEST_F(ChosenContractJourney, APageIsSavedWithoutALookUnlessTheUserSavesIt) {
  TMultiViewMain& page = terminal_.page();
  const QScopedValueRollback option(FrameOptions::Current().auto_save_page, true);
  const std::tuple<const char*, std::function<void()>, QString> ways[] = {
      {"the close", [&] { AutoSavePage(page); }, "rb2605"},
      {"a timer", [&] { PageKeeper().SaveChanges(page); }, "rb2605"},
      {"the user", [&] { SavePage(page); }, "000001"},
  };
  for (const auto& [name, save, shown] : ways) {
    SCOPED_TRACE(name);
    OpenPage("看盘联动");
    page.set_path(UserPagePath(0));
    SavePage(page);
    table().LocateStock(StoredStock(kRebar));
    ClickRow(table().grid().Row());
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_F3}) Press(key);
    save();
    LoadPage(page, UserPagePath(0));
    DrainEvents();
    EXPECT_TRUE(Shown().contains(QString(" %1 %1 ").arg(shown))) << Shown().toStdString();
  }
}

TEST_F(ChosenContractJourney, TheNextLoginBringsBackWhatWasTypedIntoTheOrderEntry) {
  for (const auto& [views_follow, typed] : {std::pair(true, "cu2604"), {false, "rb2605"}}) {
    ASSERT_TRUE(AccountOf(terminal_).ChangeSetting(&TradeSettings::sync_contract, views_follow));
    TypeOver(panel(), "XPComboBox1", typed);
    PressKey(Qt::Key_Return);
    simulator_.RollDay();
    ASSERT_TRUE(WaitUntil([&] { return code().isEmpty(); }));
    ASSERT_TRUE(LogInThroughWindow(terminal_));
    DrainEvents();
    EXPECT_EQ(code(), typed);
    EXPECT_EQ(table().selected_stock(), StoredStock(kCopper));
  }
}

// The user was quicker than the page.
// The keyboard leaves the code for a view that this replaces.
TEST_F(ChosenContractJourney, GoingBackBesideAHalfTypedCodeEndsInAViewThatIsThere) {
  TMultiViewMain& page = terminal_.page();
  terminal_.active_view().PostToPage(Msg::kShowOptionBoard);
  DrainEvents();
  page.RunPaneCommand(Msg::kSplitVertically, terminal_.active_view());
  TMultiViewChild& pane = *page.views().back();
  Click(pane);
  pane.PostToPage(Msg::kShowTrendChart);
  DrainEvents();
  Click(terminal_.active_view());
  TypeOver(panel(), "XPComboBox1", "cu2604");
  terminal_.active_view().PostToPage(Msg::kGoBack);
  DrainEvents();
  EXPECT_EQ(std::ranges::count(page.views(), page.active_view()), 1);
  PressKey(Qt::Key_F5);
  DrainEvents();
  EXPECT_EQ(std::ranges::count(page.views(), page.active_view()), 1);
}

TEST_F(ChosenContractJourney, AViewThatGetsReadyUnderAnOrderHandsNothingOver) {
  terminal_.page().ReplaceView(terminal_.active_view(), DefaultViewAttr(ViewType::kReport));
  TypeOver(panel(), kVolume, "7");
  EXPECT_TRUE(KeepsTheOrder());
}

}  // namespace
}  // namespace vexa
