/*
 * Runs the option board inside a page and checks it through clicks, keys, the wheel, quotes and
 * resizing. Three grids, for calls, strikes and puts, show the same rows and must scroll, sort and
 * select together, while the selected contract is kept in the view's attributes and handed to the
 * order entry. The column layout, sort order and left column live in OpTableDef(), which all
 * boards share, so tests that need a special layout change it before Show. Quotes are written into
 * the record first and then announced by a notice.
 */
#include "quote/option_board/option_board.h"

#include <gmock/gmock.h>

#include <QApplication>
#include <QKeyEvent>

#include "calc/data_center.h"
#include "calc/options/options_data_center.h"
#include "core/settings/configure_mgr.h"
#include "core/settings/theme.h"
#include "platform/gui/paint/image.h"
#include "quote/columns/column_editor.h"
#include "quote/grid/table_printing.h"
#include "quote/option_board/board_header.h"
#include "quote/option_board/board_painter.h"
#include "support/gui/modal_script.h"
#include "support/platform/waiting.h"
#include "support/quote/board_page.h"
#include "support/quote/table_page.h"
#include "support/quote/table_user.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "ui/controls/scroll_bar.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Series = SeriesStore;

constexpr BoardSide kCalls = BoardSide::kCall;
constexpr BoardSide kPuts = BoardSide::kPut;
constexpr BoardSide kStrikes = BoardSide::kStrike;

void ClickCell(TReportTStl& board, BoardPlace place) {
  Click(board.grids().Of(place.side), BoardCellRect(board, place).Center());
}

// Compares the bottom edges with those of the calls, title row included. The selected row is
// taller than the others, so one grid out of step would shift all rows below it.
void ExpectRowsLevel(const TReportTStl& board) {
  const TableGrid& calls = board.grids().Of(kCalls);
  for (const BoardSide side : {kStrikes, kPuts}) {
    for (int row = 0; row < calls.RowCount(); ++row) {
      EXPECT_EQ(board.grids().Of(side).RowRect(row).bottom, calls.RowRect(row).bottom) << row;
    }
  }
}

TEST(OptionBoard, OpensOnTheSeriesOfItsInstrumentAndTakesOnlyOptions) {
  BoardPage page;
  // An underlying is not itself a row, so the board selects the first contract of its series
  // instead.
  EXPECT_EQ(page.Show(Series::Future()).attr().stock, Series::Call(2900));
  TReportTStl& board = page.Show(Series::Put(3050));
  EXPECT_EQ(board.rows().selection(), (BoardPlace{3, kPuts}));
  EXPECT_EQ(page.TakeHandedOver().back(), Series::Put(3050));

  // A refused instrument leaves the board on the contract it had. An option of another series is
  // accepted and replaces rows and header alike.
  EXPECT_FALSE(board.TrySetContract(Series::Stock("cu2701")));
  EXPECT_EQ(board.attr().stock, Series::Put(3050));
  EXPECT_TRUE(board.TrySetContract(Series::Stock("50-put")));
  EXPECT_THAT(ShownStrikes(board.rows()), ElementsAre(2.8, 3.2));
  EXPECT_EQ(board.attr().stock, Series::Stock("50-put"));
  EXPECT_EQ(board.header().underlying(), Series::Stock("510050"));
}

TEST(OptionBoard, KeysWrapAndCrossAStrikeWithOneSide) {
  BoardPage page;
  TReportTStl& board = page.Show(Series::Call(2900));
  // Up from the first row wraps to the last and Down from the last to the first. Where a strike
  // has one contract, the selection takes it whatever side it came from: Up from the call of 3100
  // lands on the put of 3050. Left and Right stay put when the other side is empty.
  const std::pair<Qt::Key, STKPTR> steps[] = {
      {Qt::Key_Up, Series::Call(3100)},       {Qt::Key_Up, Series::Put(3050)},
      {Qt::Key_Left, Series::Put(3050)},      {Qt::Key_Up, Series::Put(3000)},
      {Qt::Key_Up, Series::Call(2950)},       {Qt::Key_Right, Series::Call(2950)},
      {Qt::Key_PageDown, Series::Call(3100)}, {Qt::Key_Right, Series::Put(3100)},
      {Qt::Key_Down, Series::Put(2900)},
  };
  for (const auto& [key, contract] : steps) {
    // Emptied before each key, so the check below proves exactly one hand-over per key, even when
    // the selection did not move.
    page.TakeHandedOver();
    PressKey(key);
    EXPECT_THAT(page.TakeHandedOver(), ElementsAre(contract));
    EXPECT_TRUE(board.grids().Of(board.rows().selection()->side).hasFocus());
  }
  // A click on a strike keeps the side that was selected, here the puts.
  ClickCell(board, {2, kStrikes});
  EXPECT_EQ(board.attr().stock, Series::Put(3000));
  // One notch moves the selection up a row, and 2950 has just a call, so the side changes although
  // the puts were selected.
  TurnWheel(board.grids().Of(kCalls), 120);
  EXPECT_EQ(board.attr().stock, Series::Call(2950));
}

TEST(OptionBoard, TheMenuIsForTheContractThatWasClicked) {
  BoardPage page;
  TReportTStl& board = page.Show(Series::Call(2900));
  ModalScript script;
  // The script must be in place before the right click, which opens the menu. The click is on
  // another contract than the selected one, and the alarm must be for the clicked one.
  script.OnMenu({"加入预警"});
  Click(board.grids().Of(kPuts), BoardCellRect(board, {4, kPuts}).Center(), Qt::RightButton);
  DrainEvents();
  EXPECT_EQ(page.page().alarm_asked_for, Series::Put(3100));
}

TEST(OptionBoard, TitlesSortAndLeaveTheOrderEntryAlone) {
  BoardPage page;
  // Changed before Show, so that the board has a code title to double-click.
  OpTableDef().table.columns[1].id = ColumnId::kCode;
  TReportTStl& board = page.Show(Series::Put(3000));
  // Drops what opening the board handed over; the check at the end is about the steps in between.
  page.TakeHandedOver();
  DoubleClickBoardTitle(board, kStrikes);
  EXPECT_THAT(ShownStrikes(board.rows()), ElementsAre(3100, 3050, 3000, 2950, 2900));
  DoubleClickBoardTitle(board, kPuts, ColumnId::kCode);
  // 2950 has no put and stays last although the order is descending.
  EXPECT_THAT(ShownStrikes(board.rows()), ElementsAre(3100, 3050, 3000, 2900, 2950));

  // Without a link, and so without a reply.
  DoubleClickBoardTitle(board, kCalls, ColumnId::kLast);
  // Sorting by last price waits for a reply, and until one comes the former order stays in force.
  EXPECT_EQ(board.order().column, ColumnId::kCode);

  // A sort pulse and a rebuild of the blocks may arrange the rows anew, but neither may hand a
  // contract over, since that would change what the user has in the order entry.
  page.page().NotifyViews({.code = NoticeCode::kTimer, .pulse = TimerPulse::kSort});
  board.BeforeBlocksRebuilt();
  board.AfterBlocksRebuilt(kOptionDce);
  EXPECT_THAT(page.TakeHandedOver(), IsEmpty());
  EXPECT_EQ(board.attr().stock, Series::Put(3000));
}

TEST(OptionBoard, TheGridsScrollAsOneAndSubscribeWhatShows) {
  BoardPage page({700, 300}, 40);
  TablePage::SetUi("BSZoom2", 8);
  TReportTStl& board = page.Show(Series::Put(4500));
  const TableGrid& calls = board.grids().Of(kCalls);
  const TableGrid& puts = board.grids().Of(kPuts);
  // The selected row is taller than the default, and it must still fit completely when the board
  // scrolls to it.
  EXPECT_GT(BoardCellRect(board, *board.rows().selection()).Height(), calls.DefaultRowHeight());
  EXPECT_LE(BoardCellRect(board, *board.rows().selection()).bottom, puts.height());
  ExpectRowsLevel(board);
  std::set<STKMS> stocks;
  board.CollectStocks(stocks);
  // Contracts on screen and the underlying are subscribed; those scrolled out of view are not.
  EXPECT_TRUE(stocks.contains(STKMS::FromStkPtr(Series::Call(4500))));
  EXPECT_TRUE(stocks.contains(STKMS::FromStkPtr(Series::Future())));
  EXPECT_FALSE(stocks.contains(STKMS::FromStkPtr(Series::Call(2900))));

  page.page().subscription_refreshes = 0;
  for (int repeat = 0; repeat < 20; ++repeat) {
    // Built by hand to set the auto-repeat flag. While a key is held the subscription is not
    // renewed for every row passed; after the separate press at the end one refresh covers all the
    // moves.
    QKeyEvent held(QEvent::KeyPress, Qt::Key_Up, {}, {}, true);
    QApplication::sendEvent(board.focusWidget(), &held);
  }
  PressKey(Qt::Key_Up);
  DrainEvents();
  EXPECT_EQ(page.page().subscription_refreshes, 1);
  ExpectRowsLevel(board);

  // Read before scrolling, since a page step moves by the number of columns that fit. The new left
  // column is stored in the shared definition as well.
  const int columns_shown = calls.VisibleColCount();
  Find<TScrollBar>(board, "ScrollBar1").triggerAction(QScrollBar::SliderPageStepAdd);
  Find<TScrollBar>(board, "ScrollBar2").triggerAction(QScrollBar::SliderToMaximum);
  EXPECT_EQ(puts.LeftCol(), columns_shown);
  EXPECT_EQ(OpTableDef().left_col, columns_shown);
  EXPECT_EQ(calls.TopRow(), calls.LastTopRow());
  ExpectRowsLevel(board);

  page.page().window().resize(1820, 1220);
  // The larger window has room for everything, so both offsets must return to their start: column
  // 0, and row 1 because grid row 0 holds the titles.
  ASSERT_TRUE(WaitUntil([&] { return puts.LeftCol() == 0 && puts.TopRow() == 1; }));
  EXPECT_EQ(puts.VisibleColCount(), puts.ColCount());
  EXPECT_FALSE(Find<TScrollBar>(board, "ScrollBar1").isVisible());

  // The last row is chosen while all rows fit. Shrinking the window must scroll it back into view.
  board.ChooseRow({board.rows().count() - 1, kCalls});
  page.page().window().resize(700, 300);
  DrainEvents();
  EXPECT_FALSE(BoardCellRect(board, *board.rows().selection()).IsEmpty());
  ExpectRowsLevel(board);
}

TEST(OptionBoard, ComesBackWithTheRowsThatShowed) {
  BoardPage page({700, 300}, 40);
  TReportTStl& board = page.Show(Series::Put(2900));
  // Board row 14 is grid row 15, already visible below top row 12, so choosing it does not scroll.
  // The contract and the top row must both survive the way to the chart and back.
  board.grids().Of(kPuts).SetTopRow(12);
  board.ChooseRow({14, kPuts});
  const STKPTR chosen = board.attr().stock;
  page.page().Run(Msg::kShowKLineChart);
  const auto& again = static_cast<TReportTStl&>(page.page().Run(Msg::kGoBack));
  EXPECT_EQ(std::pair(again.attr().stock, again.grids().Of(kCalls).TopRow()),
            std::pair(chosen, 12));
}

TEST(OptionBoard, TheUnderlyingsPriceRecoloursTheRows) {
  using enum ThemeColor;
  BoardPage page;
  TReportTStl& board = page.Show(Series::Call(2900));
  // The selected contract has a colour of its own and the rest of its row another. The put of 2950
  // does not exist and shows the plain background. The put of 3000 is at the money because the
  // underlying stands at 3000.
  EXPECT_EQ(BoardCellColor(board, {0, kCalls}), CurrentContractColor());
  EXPECT_EQ(BoardCellColor(board, {0, kPuts}), ThemeColors[kSelectedRowBackground]);
  EXPECT_EQ(BoardCellColor(board, {1, kPuts}), ThemeColors[kTableBackground]);
  EXPECT_EQ(BoardCellColor(board, {2, kPuts}), ThemeColors[kAtTheMoney]);

  // At 3010 the strike of 3000 is below the price, which puts the call in the money and the put
  // out of it.
  GetQuoteRecord(Series::Future())->last = 3010;
  page.Notify(Series::Future(), QuoteChange::kLast);
  EXPECT_EQ(BoardCellColor(board, {2, kCalls}), ThemeColors[kInTheMoney]);
  EXPECT_EQ(BoardCellColor(board, {2, kPuts}), ThemeColors[kOutOfTheMoney]);
}

TEST(OptionBoard, OnlyWhatAQuoteChangesIsRepainted) {
  BoardPage page;
  TReportTStl& board = page.Show(Series::Call(2900));
  std::set<std::pair<BoardSide, int>> painted;
  // Declared after the set that the handlers write to, so it is destroyed first and its
  // connections end before the set is gone.
  QObject watcher;
  for (const BoardSide side : kBoardSides) {
    // Grid row 0 is the title row, hence the -1 to get the board's row.
    QObject::connect(&board.grids().Of(side), &TableGrid::OnDrawCell, &watcher,
                     [&, side](Canvas&, int, int row) { painted.emplace(side, row - 1); });
  }
  // The pulse, a bid volume of the underlying and a quote of a contract not on the board must
  // cause no painting. The put of 3100 is the one cell row that may show up.
  page.page().NotifyViews({.code = NoticeCode::kTimer, .pulse = TimerPulse::kSort});
  page.Notify(Series::Future(), QuoteChange::kBidVolume);
  page.Notify(Series::Stock("m-far"), QuoteChange::kLast);
  page.Notify(Series::Put(3100), QuoteChange::kLast);
  ASSERT_TRUE(WaitUntil([&] { return !painted.empty(); }));
  EXPECT_THAT(painted, ElementsAre(std::pair(kPuts, 4)));

  // A new price of the underlying repaints contracts that had no quote themselves, since their
  // colour depends on it.
  GetQuoteRecord(Series::Future())->last = 3010;
  page.Notify(Series::Future(), QuoteChange::kLast);
  EXPECT_TRUE(WaitUntil([&] { return painted.contains({kCalls, 2}); }));
}

TEST(OptionBoard, TheHeaderShowsWhatTheUnderlyingHas) {
  BoardPage page;
  TReportTStl& board = page.Show(Series::Future());
  const auto shown = [&] {
    QStringList items;
    for (const auto& [label, value] : board.header().Items()) {
      items << label.toString() + u' ' + value.text.view().toString();
    }
    // The first item is left out of the comparison.
    return items.sliced(1).join(u'|');
  };
  // The percentage is the change over the price before it: 5 / 2995 is 0.17%.
  EXPECT_EQ(shown(), "代码 m2701|最新 3000|涨跌 5|幅度% 0.17|成交量 4000|持仓量 18000");
  // The record holds 2950 for a price shown as 2.950, and an amount of 2.5e8 is shown in units of
  // 亿, a hundred million.
  Series::Quote("510050").prev_close = 2950;
  Series::Quote("510050").amount = 2.5e8;
  board.TrySetContract(Series::Stock("50-call"));
  EXPECT_EQ(shown(), "代码 510050|昨收 2.950|涨跌 ---|幅度% ---|成交金额 2.50亿");
}

TEST(OptionBoard, DoubleClicksOpenTheContractOrTheUnderlying) {
  BoardPage page;
  // A pointer, because the double click replaces the board by a chart and Show has to give a board
  // again for the second half.
  TReportTStl* board = &page.Show(Series::Future());
  DoubleClick(board->grids().Of(kPuts), BoardCellRect(*board, {2, kPuts}).Center());
  DrainEvents();
  const VIEW_ATTR_15 chart = page.page().active().attr();
  EXPECT_TRUE(IsChart(chart.type));
  // The chart receives the board's contracts as its list, with the clicked one as the current
  // entry.
  EXPECT_EQ(chart.stock_list.items->at(chart.stock_list.current), Series::Put(3000));

  board = &page.Show(Series::Future());
  DoubleClick(board->header());
  DrainEvents();
  EXPECT_EQ(page.page().active().attr().stock, Series::Future());
}

TEST(OptionBoard, RemovingTheSortColumnFallsBackOnTheStrikes) {
  BoardPage page;
  OpTableDef().table.columns[0].id = ColumnId::kRow;
  OpTableDef().order = {ColumnId::kRow, kCalls, false};
  TReportTStl& board = page.Show(Series::Future());
  // Sorted by a column of the calls, 3050 comes last because it has no call. That tells this order
  // from the one by strikes, which ends with 3100.
  ASSERT_EQ(ShownStrikes(board.rows()).back(), 3050);
  TMultiViewMain& panes = page.page().window();
  panes.Split(board, Side::kRight);
  auto& other = dynamic_cast<TReportTStl&>(panes.ReplaceView(*panes.views().back(), board.attr()));
  DrainEvents();
  ModalScript script;
  script.OnMenu({"编辑栏目"});
  // The editor opens from the menu of one board and removes the column the order depends on. Both
  // boards share the definition, so both must lose the column and return to the order of the
  // strikes.
  script.OnDialog<TAdjTitle>([](TAdjTitle& editor) {
    Press(editor, "Button4");
    editor.accept();
  });
  OpenContextMenu(board.grids().Of(kPuts));
  for (const TReportTStl* shown : {&board, &other}) {
    EXPECT_EQ(shown->grids().Of(kPuts).ColCount(), 10);
    EXPECT_EQ(ShownStrikes(shown->rows()).back(), 3100);
  }

  const TableDef edited = OpTableDef().table;
  // Dropping the cached definition forces a new read from the settings, which shows that the edit
  // was written and not just kept in memory.
  ForgetOpTableDef();
  EXPECT_EQ(OpTableDef().table, edited) << "stored at once";
}

TEST(OptionBoard, EveryBackgroundPrintsWhite) {
  BoardPage page({900, 220});
  TReportTStl& board = page.Show(Series::Call(2900));
  QImage sheet = MakeImage(board.size(), Color::kWhite, kPictureDensity);
  const QImage picture =
      PictureOfTable(board, std::move(sheet), false, BoardBackgrounds()).InBlackAndWhite();
  EXPECT_EQ(PixelAt(picture, QPoint(2, 2)), Color::kWhite);
  for (const BoardSide side : kBoardSides) {
    // Row -1 is the title row. The point tested lies one pixel inside the cell's corner, which
    // keeps it on the background and off the lines and the text.
    for (int row = -1; row < board.rows().count(); ++row) {
      const QPoint corner = BoardCellRect(board, {row, side}).TopLeft() + QPoint(1, 1);
      const QPoint at = board.grids().Of(side).pos() + corner;
      // Positions are in widget units, and the picture has kPictureDensity pixels to each.
      EXPECT_EQ(PixelAt(picture, at * kPictureDensity), Color::kWhite) << row;
    }
  }
}

TEST(OptionBoard, WithoutOptionsRoomOrSoundColumnsItTakesEveryKeyAndClick) {
  BoardPage page;
  // Written before the first Show, since the definition is cached once it has been read. The
  // values are deliberately unfit: column ids that need not exist and far more fixed columns than
  // there are columns.
  ConfigureMgr::GetInstance().SetString(ConfigFile::kSetting, "OpCTableDef", "Id", "6,250,-7,99");
  ConfigureMgr::GetInstance().SetInt(ConfigFile::kSetting, "OpCTableDef", "FixedCol", 200);
  for (const bool has_options : {true, false}) {
    // Cleared for the second half, so every size is tried with options and then with none.
    if (!has_options) DataCenter::Get<OptionsDataCenter>().Clear();
    for (const QSize size : {QSize(900, 300), QSize(120, 62), QSize(30, 50)}) {
      page.page().window().resize(size);
      // Shown anew for each size, as Return at the end of a round may have opened another view.
      TReportTStl& board = page.Show(Series::Future());
      for (const Qt::Key key : {Qt::Key_Up, Qt::Key_Down, Qt::Key_Left, Qt::Key_Right, Qt::Key_End,
                                Qt::Key_PageDown, Qt::Key_Home, Qt::Key_Tab, Qt::Key_Down}) {
        PressKey(key);
      }
      for (const BoardSide side : kBoardSides) {
        Click(board.grids().Of(side));
        TurnWheel(board.grids().Of(side), -360);
        board.SortByTitle(side, 1);
      }
      // Forces a complete paint at this size, even where there is hardly room for a cell.
      board.grab();
      EXPECT_EQ(board.rows().empty(), !has_options);
      PressKey(Qt::Key_Return);
      DrainEvents();
    }
  }
  // The last round had no options, so Return left the board in place.
  EXPECT_EQ(page.page().active().type(), ViewType::kOptionBoard);
}

}  // namespace
}  // namespace vexa
