/*
 * Drives the grid controls and their scroll bar through real widget events and checks geometry,
 * painting, keyboard, mouse and editing. The fixture logs each cell the grid asks its owner to
 * draw, so a test can tell exactly what a repaint touched. Painting and invalidation take effect
 * when events are drained, so the log means something only after that. Most expected numbers
 * follow from the fixture's pixel sizes: changing a width, a height or the row count shifts them
 * throughout. The scroll bar and string grid tests stand apart and build their own controls.
 */
#include <gmock/gmock.h>

#include <QTest>

#include "platform/gui/paint/canvas.h"
#include "platform/gui/paint/image.h"
#include "support/gui/input.h"
#include "support/platform/waiting.h"
#include "ui/controls/scroll_bar.h"
#include "ui/grid/msg_draw_grid.h"
#include "ui/grid/string_grid.h"

namespace vexa {
namespace {

using testing::ElementsAre;

// A title row and 9 whole rows of 20 pixels show, and 3 whole columns of 80.
class QuoteGrid : public testing::Test {
 protected:
  QuoteGrid() {
    grid_.SetOptions({.lines = false,
                      .default_drawing = false,
                      .col_sizing = true,
                      .col_moving = true,
                      .scroll_bars = {}});
    grid_.SetFixedCols(0);
    grid_.SetColCount(9);
    grid_.SetRowCount(32768);
    grid_.SetDefaultColWidth(80);
    grid_.SetDefaultRowHeight(20);
    grid_.resize(300, 210);
    QObject::connect(&grid_, &TDrawGrid::OnDrawCell,
                     [this](Canvas&, int col, int row) { drawn_.push_back({col, row}); });
    ShowAndActivate(grid_);
    // The first show paints the whole grid; dropping those cells leaves each test with only the
    // painting it causes itself.
    drawn_.clear();
  }

  TMsgDrawGrid grid_;
  std::vector<GridCell> drawn_;
};

// The title row takes y 0 to 20, row 30000 ends at 40 and the tall row 30001 at 80, which leaves
// 130 pixels for 6 more whole rows: 8 in all. The fixed column takes 80 of the 300 pixels, so
// columns 4 and 5 fit whole and column 6 is cut.
TEST_F(QuoteGrid, LaysOutAroundFixedCellsAndATallRow) {
  EXPECT_EQ(grid_.VisibleRowCount(), 9);
  grid_.SetFixedCols(1);
  grid_.SetLeftCol(4);
  grid_.SetTopRow(30000);
  grid_.SetRowHeight(30001, 40);
  EXPECT_EQ(grid_.VisibleRowCount(), 8);
  EXPECT_EQ(grid_.VisibleColCount(), 2);
  EXPECT_EQ(grid_.CellRect(4, 30002), Rect(80, 80, 160, 100));
  // Right and bottom edges are exclusive: x 79 is still the fixed column and y 79 the tall row,
  // while x 80 starts column 4.
  EXPECT_EQ(grid_.MouseToCell({79, 79}), (GridCell{0, 30001}));
  EXPECT_EQ(grid_.MouseToCell({80, 19}), (GridCell{4, 0}));
  // Cells scrolled out of sight have an empty rectangle, whether they lie left of the first column
  // or above the first row.
  EXPECT_TRUE(grid_.CellRect(3, 30000).IsEmpty());
  EXPECT_TRUE(grid_.RowRect(29999).IsEmpty());

  // Shrinking below the current cell pulls both the current row and the top row back to the last
  // row, 2. That row then ends at y 40, so a point at y 60 hits no cell.
  grid_.SetRow(30002);
  grid_.SetRowCount(3);
  EXPECT_EQ(grid_.Row(), 2);
  EXPECT_EQ(grid_.TopRow(), 2);
  EXPECT_FALSE(grid_.MouseToCell({10, 60}).IsValid());
}

TEST_F(QuoteGrid, PaintsOnlyTheCellsThatNeedIt) {
  grid_.SetTopRow(20000);
  DrainEvents();
  // Rows and columns that are partly visible are painted too: the title and 10 rows, by 4 columns.
  // The exchange also empties the log for the next step.
  EXPECT_EQ(std::exchange(drawn_, {}).size(), 11U * 4U);

  grid_.InvalidateRow(20001);
  grid_.InvalidateCell(2, 20007);
  // Row 5 is scrolled out of sight, so invalidating it must add nothing to the log.
  grid_.InvalidateRow(5);
  DrainEvents();
  EXPECT_THAT(drawn_, ElementsAre(GridCell{0, 20001}, GridCell{1, 20001}, GridCell{2, 20001},
                                  GridCell{3, 20001}, GridCell{2, 20007}));
}

// Each step starts from the cell the previous one left. Page Down moves by the 9 whole rows, from
// 1 to 10. Down is then refused because the handler vetoes row 11, and neither the row nor the
// view moves. Control+End puts the last row at the bottom, 32767 - 8 = 32759, and the last of 9
// columns at the right, 9 - 3 = 6.
TEST_F(QuoteGrid, KeysMoveTheCurrentCellIntoViewUnlessVetoed) {
  int scrolls = 0;
  QObject::connect(&grid_, &TDrawGrid::OnTopLeftChanged, [&] { ++scrolls; });
  QObject::connect(&grid_, &TDrawGrid::OnSelectCell,
                   [](int, int row, bool& allowed) { allowed = row != 11; });
  const struct {
    Qt::Key key;
    Qt::KeyboardModifiers modifiers;
    int row, top_row, left_col;
  } steps[] = {
      {Qt::Key_Up, {}, 1, 1, 0},
      {Qt::Key_PageDown, {}, 10, 10, 0},
      {Qt::Key_Down, {}, 10, 10, 0},
      {Qt::Key_Up, {}, 9, 9, 0},
      {Qt::Key_End, Qt::ControlModifier, 32767, 32759, 6},
      {Qt::Key_PageDown, {}, 32767, 32759, 6},
  };
  for (const auto& step : steps) {
    QTest::keyClick(&grid_, step.key, step.modifiers);
    EXPECT_EQ(std::tuple(grid_.Row(), grid_.TopRow(), grid_.LeftCol()),
              std::tuple(step.row, step.top_row, step.left_col));
  }
  // Page Down, the second Up and Control+End scroll. The last one changes the top row and the left
  // column together but is reported once.
  EXPECT_EQ(scrolls, 3);
}

// With a handler connected, input counts as handled unless the handler says otherwise. In the
// first round the row therefore stays at 1. In the second the click at y 70 selects row 3, since
// (70 - 20) / 20 gives the third row below the title, and Down moves on to 4.
TEST_F(QuoteGrid, OwnerKeepsInputUnlessItClearsHandled) {
  bool pass_on = false;
  int presses = 0;
  int releases = 0;
  QObject::connect(&grid_, &TMsgDrawGrid::OnLButtonDown, [&](int, int, bool& handled) {
    ++presses;
    if (pass_on) handled = false;
  });
  QObject::connect(&grid_, &TMsgDrawGrid::OnKeyDown2, [&](VirtualKey, bool& handled) {
    if (pass_on) handled = false;
  });
  QObject::connect(&grid_, &TMsgDrawGrid::OnKeyUp2, [&] { ++releases; });
  for (const int expected_row : {1, 4}) {
    QTest::mouseClick(&grid_, Qt::LeftButton, {}, {10, 70});
    QTest::keyClick(&grid_, Qt::Key_Down);
    EXPECT_EQ(grid_.Row(), expected_row);
    pass_on = true;
  }
  // Neither the double click nor the auto-repeated release may reach the owner, so both counts
  // stay at the two from the loop.
  QTest::mouseDClick(&grid_, Qt::LeftButton, {}, {10, 70});
  QKeyEvent repeat(QEvent::KeyRelease, Qt::Key_Down, {}, {}, true);
  QCoreApplication::sendEvent(&grid_, &repeat);
  EXPECT_EQ(presses, 2);
  EXPECT_EQ(releases, 2);
}

TEST_F(QuoteGrid, DraggingTitlesSizesAndMovesColumns) {
  std::vector<int> sized;
  std::vector<std::pair<int, int>> moves;
  QObject::connect(&grid_, &TDrawGrid::OnColumnSized, [&](int col) { sized.push_back(col); });
  QObject::connect(&grid_, &TDrawGrid::OnColumnMoved,
                   [&](int from, int to) { moves.emplace_back(from, to); });

  // Grabbing the title's right border and moving it 30 pixels left narrows the column from 80 to
  // 50.
  DragMouse(grid_, {79, 10}, {49, 10});
  EXPECT_EQ(grid_.ColWidth(0), 50);
  // Five pixels are too short for a move, so this drag reports nothing.
  DragMouse(grid_, {20, 10}, {25, 10});
  // With column 0 now 50 wide, x 150 lies in column 2, which spans 130 to 210. The column takes
  // its width along to its new place.
  DragMouse(grid_, {20, 10}, {150, 10});
  EXPECT_EQ(grid_.ColWidth(2), 50);
  EXPECT_EQ(grid_.ColWidth(0), 80);
  // The drop point lies outside the 300 pixel grid, so the view scrolls by one column and the move
  // ends at column 4.
  DragMouse(grid_, {20, 10}, {400, 10});
  EXPECT_EQ(grid_.LeftCol(), 1);
  EXPECT_THAT(moves, ElementsAre(std::pair(0, 2), std::pair(0, 4)));
  EXPECT_THAT(sized, ElementsAre(0));
}

TEST_F(QuoteGrid, OwnScrollBarsAppearWhenNeededAndReachTheLastRow) {
  grid_.SetOptions({.lines = false, .scroll_bars = Qt::Vertical});
  TScrollBar* bar = grid_.findChildren<TScrollBar*>().back();
  ASSERT_TRUE(bar->isVisible());
  EXPECT_EQ(grid_.ClientRect().right, bar->x());
  bar->triggerAction(QScrollBar::SliderPageStepAdd);
  EXPECT_EQ(grid_.TopRow(), 10);
  bar->triggerAction(QScrollBar::SliderToMaximum);
  EXPECT_EQ(grid_.TopRow(), 32759);
  grid_.SetTopRow(1);
  // The title and 9 rows need 200 of the 210 pixels, so nothing is left to scroll and the bar
  // hides.
  grid_.SetRowCount(10);
  EXPECT_FALSE(bar->isVisible());
}

// The owner may rewrite the position before it is applied. A line down proposes 1 and the owner
// adds 19, giving 20; a page adds the large change of 50, not the page size of 200. At the end of
// a drag the owner rounds down to a multiple of 100.
TEST(ScrollBar, ReportsCodesAndGoesWhereItsOwnerSays) {
  TScrollBar bar(Qt::Vertical);
  bar.resize(17, 234);
  bar.SetRange(0, 999, 200);
  bar.SetLargeChange(50);
  ShowAndActivate(bar);
  std::vector<ScrollCode> codes;
  QObject::connect(&bar, &TScrollBar::OnScroll, [&](ScrollCode code, int& position) {
    codes.push_back(code);
    if (code == ScrollCode::kLineDown) position += 19;
    if (code == ScrollCode::kPosition) position -= position % 100;
  });
  using enum ScrollCode;
  QTest::mouseClick(&bar, Qt::LeftButton, {}, {8, 228});
  EXPECT_EQ(bar.Position(), 20);
  QTest::mouseClick(&bar, Qt::LeftButton, {}, {8, 200});
  EXPECT_EQ(bar.Position(), 70);
  DragMouse(bar, {8, 50}, {8, 100});
  EXPECT_EQ(bar.Position(), 300);
  EXPECT_THAT(codes, ElementsAre(kLineDown, kEndScroll, kPageDown, kEndScroll, kTrack, kPosition,
                                 kEndScroll));
  // The highest position leaves a full page in the range: 999 - 200 + 1 = 800.
  bar.SetPosition(5000);
  EXPECT_EQ(bar.Position(), 800);
}

TEST(StringGrid, PaintsFlatAndHighlightsTheCellOrTheRow) {
  TXPStringGrid grid;
  grid.resize(400, 200);
  grid.SetFixedColor(Color::kTeal);
  ShowAndActivate(grid);
  // Each call grabs the grid afresh, so a colour read after an option change shows the new state.
  const auto color_of = [&](int col, int row, QPoint offset = {}) {
    return PixelAt(grid.grab().toImage(), grid.CellRect(col, row).TopLeft() + offset);
  };
  EXPECT_EQ(color_of(0, 1), Color::kTeal);
  EXPECT_EQ(color_of(1, 1), Color::kHighlight);
  EXPECT_EQ(color_of(2, 1), Color::kWindow);
  // One pixel above the cell lies the grid line.
  EXPECT_EQ(color_of(2, 1, {5, -1}), Color::kSilver);
  EXPECT_EQ(color_of(4, 0, {70, 0}), Color::kWindow);
  grid.SetOptions({.row_select = true});
  EXPECT_EQ(color_of(2, 1), Color::kHighlight);
  EXPECT_EQ(color_of(0, 1), Color::kTeal);
}

// The first key typed replaces the cell's text and later ones append, and the cell shows the text
// while it is still being edited. Moving away keeps it, and Escape puts back what was there
// before.
TEST(StringGrid, EditsInPlace) {
  TXPStringGrid grid;
  grid.SetCell(1, 1, "20");
  grid.SetCell(1, 2, "80");
  ShowAndActivate(grid);
  // Keys go to whatever has the focus, since an open editor may take it from the grid.
  const auto type = [](auto keys) { QTest::keyClick(QApplication::focusWidget(), keys); };
  type('7');
  EXPECT_EQ(grid.Cell(1, 1), "20");

  grid.SetEditable(true);
  type('3');
  type('5');
  EXPECT_EQ(grid.Cell(1, 1), "35");
  type(Qt::Key_Down);
  EXPECT_FALSE(grid.EditorMode());
  type(Qt::Key_F2);
  type('9');
  EXPECT_EQ(grid.Cell(1, 2), "9");
  type(Qt::Key_Escape);
  EXPECT_EQ(grid.Cell(1, 2), "80");
  EXPECT_TRUE(grid.hasFocus());
}

}  // namespace
}  // namespace vexa
