/*
 * Works list boxes, a list view, a tree, tab controls and menus with clicks, keys and the wheel,
 * and reads back signals and pixels. Several handlers answer the control through a reference
 * argument, to refuse a change or to take over drawing or scrolling; the tests then check both
 * what the handler recorded and what the control shows. Expected pixels follow from the row
 * heights and column widths set at the start of a test or in its fixture.
 */
#include <QHeaderView>
#include <QMenu>
#include <QScrollBar>

#include "control_fixture.h"
#include "ui/controls/lists/xp_list_box.h"
#include "ui/controls/lists/xp_list_view.h"
#include "ui/controls/lists/xp_tree_view.h"
#include "ui/controls/panels.h"
#include "ui/controls/tabs/xp_tab_control.h"
#include "ui/style/look.h"
#include "ui/style/menu_skin.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using XPListBox = ControlTest;
using XPTreeView = ControlTest;
using XPTabControl = ControlTest;
using MenuSkin = ControlTest;

// The lower arrow fills the end of the bar, so the click goes 8 pixels above the bottom.
void ClickDownArrow(QScrollBar& bar) { Click(bar, QPoint(8, bar.height() - 8)); }

TEST_F(XPListBox, ReportsTheUsersClicksAndScrollsAndLetsItsOwnerDraw) {
  auto& list = Place<TXPListBox>(120, 82);
  list.SetItemHeight(20);
  for (int i = 0; i < 10; ++i) list.Add(QString::number(i), 100 + i);
  const QSignalSpy clicks(&list, &TXPListBox::OnClick);
  const QSignalSpy double_clicks(&list, &TXPListBox::OnDblClick);
  list.setCurrentRow(0);
  // At y = 30 with rows of 20 this hits row 1. The double click counts as one click and one double
  // click; Down then adds the second click on row 2, whose data is 102.
  DoubleClick(*list.viewport(), QPoint(10, 30));
  PressKey(Qt::Key_Down);
  EXPECT_EQ(list.Data(list.currentRow()), 102);
  EXPECT_EQ(clicks.size(), 2);
  EXPECT_EQ(double_clicks.size(), 1);

  QObject::connect(&list, &TXPListBox::OnDrawItem2,
                   [](Canvas& canvas, int index, const Rect& rect, ItemState state) {
                     canvas.Fill(rect, state.selected ? Color::kRed : ImageColor(index));
                   });
  std::optional<std::pair<ScrollCode, int>> scrolled;
  QObject::connect(&list, &TXPListBox::OnVScroll,
                   [&](ScrollCode code, int position) { scrolled = {code, position}; });
  ClickDownArrow(*list.verticalScrollBar());
  EXPECT_EQ(scrolled, std::pair(ScrollCode::kLineDown, 1));
  // After one line of scrolling row 1 is on top. The border takes pixel 0, so row 1 covers 1 to 20
  // and the selected row 2 begins at 21.
  ExpectPixels(list, {{0, 0, kFieldBorder}, {50, 20, ImageColor(1)}, {50, 21, Color::kRed}});
}

TEST_F(XPListBox, TicksRowsInColumns) {
  auto& list = Place<TXPCheckListBox>(202, 50);
  list.SetColumns(2);
  list.SetItemHeight(20);
  list.addItems({"a", "b", "c", "d"});
  QSignalSpy ticks(&list, &TXPCheckListBox::OnClickCheck);
  list.SetChecked(3, true);
  DrainEvents();
  // Inside the border each of the two columns is 100 wide and holds two rows, so x = 108 is the
  // tick of item 2. Down and Space then clear item 3, which the program had checked without a
  // report.
  Click(*list.viewport(), QPoint(108, 10));
  PressKey(Qt::Key_Down);
  PressKey(Qt::Key_Space);
  EXPECT_THAT(ticks, ElementsAre(ElementsAre(2), ElementsAre(3)));
  EXPECT_TRUE(list.Checked(2));
  EXPECT_FALSE(list.Checked(3));
}

class XPListView : public ControlTest {
 protected:
  // The columns end at 60 and 110, which the pixel checks rely on, and 20 rows are more than a
  // height of 120 can show, so there is something to scroll.
  XPListView() {
    list_.AddColumn("合约", 60);
    list_.AddColumn("手数", 50, Qt::AlignRight);
    for (int i = 0; i < 20; ++i) list_.AddRow({"cu", QString::number(i)});
    DrainEvents();
  }

  TXPListView& list_ = Place<TXPListView>(200, 120);
};

TEST_F(XPListView, HasAFlatHeaderAndSelectsWholeRows) {
  const int bottom = list_.header()->height() - 1;
  ExpectPixels(*list_.header(), {{2, 1, Color::kWhite},
                                 {60, 1, kFieldBorder},
                                 {110, 1, kFieldBorder},
                                 {150, bottom, kFieldBorder}});
  std::vector<std::pair<int, bool>> selections;
  QObject::connect(&list_, &TXPListView::OnSelectItem,
                   [&](int row, bool selected) { selections.emplace_back(row, selected); });
  int double_clicked = -1;
  QObject::connect(&list_, &TXPListView::OnLButtonDblClk,
                   [&](int x, int y) { double_clicked = list_.RowAt({x, y}); });
  list_.SelectRow(0);
  DoubleClick(*list_.viewport(), list_.CellRect(2, 1).Center());
  // The row that loses the selection is reported before the one that gains it. The program's own
  // SelectRow is reported too, and the second half of the double click adds nothing.
  EXPECT_THAT(selections, ElementsAre(std::pair(0, true), std::pair(0, false), std::pair(2, true)));
  EXPECT_EQ(double_clicked, 2);
  EXPECT_EQ(list_.SelectedRow(), 2);
  EXPECT_EQ(ColorAt(*list_.viewport(), 50, list_.CellRect(2, 0).Center().y()), Color::kHighlight);
}

TEST_F(XPListView, OwnerMayDrawARowAndFreezeScrolling) {
  QObject::connect(&list_, &TXPListView::OnCustomDrawItem,
                   [](Canvas& canvas, int row, const Rect& rect, ItemState, bool& default_draw) {
                     canvas.Fill(rect, ImageColor(row));
                     default_draw = false;
                   });
  bool freeze = true;
  QObject::connect(&list_, &TXPListView::OnVScroll,
                   [&](ScrollCode, int, bool& handled) { handled = freeze; });
  list_.SelectRow(0);
  ClickDownArrow(*list_.verticalScrollBar());
  TurnWheel(*list_.viewport(), -120);
  // Row 0 is selected, yet the owner's color shows instead of the highlight. The owner's rectangle
  // ends with the last column, at 110.
  ExpectPixels(*list_.viewport(), {{109, 5, ImageColor(0)}, {110, 5, Color::kWhite}});
  freeze = false;
  ClickDownArrow(*list_.verticalScrollBar());
  ExpectPixels(*list_.viewport(), {{109, 5, ImageColor(1)}});
}

TEST_F(XPTreeView, ARefusedNodeIsAskedForOnceAndNeverSelected) {
  auto& tree = Place<TXPTreeView>(120, 100);
  QTreeWidgetItem* first = tree.Add("交易");
  QTreeWidgetItem* refused = tree.Add("参数设置");
  QTreeWidgetItem* last = tree.Add("帮助");
  tree.setCurrentItem(first);
  int refusals = 0;
  QObject::connect(&tree, &TXPTreeView::OnChanging, [&](QTreeWidgetItem* node, bool& allow) {
    allow = node != refused;
    refusals += !allow;
  });
  const QSignalSpy changes(&tree, &TXPTreeView::OnChange);
  const QPoint on_refused = tree.visualItemRect(refused).center();
  // Press, a small move and release must together ask only once; the second refusal comes from
  // Down, which leads from the first node to the refused one.
  PressMouse(*tree.viewport(), on_refused);
  MoveMouse(*tree.viewport(), on_refused + QPoint(9, 1));
  ReleaseMouse(*tree.viewport(), on_refused);
  PressKey(Qt::Key_Down);
  EXPECT_EQ(refusals, 2);
  EXPECT_EQ(changes.size(), 0);
  EXPECT_THAT(tree.selectedItems(), ElementsAre(first));
  Click(*tree.viewport(), tree.visualItemRect(last).center());
  EXPECT_EQ(changes.size(), 1);
  EXPECT_THAT(tree.selectedItems(), ElementsAre(last));
}

TEST_F(XPTabControl, AsksBeforeTheUserChangesTheTab) {
  auto& tabs = Place<TXPTabControl>(250, 100);
  const QSignalSpy changes(&tabs, &TXPTabControl::OnChange);
  int refused = 0;
  QObject::connect(&tabs, &TXPTabControl::OnChanging, [&refused](int index, bool& allow) {
    allow = index != 2;
    refused += !allow;
  });
  tabs.SetTabs({"委托", "成交", "+"});
  tabs.SetTabIndex(1);
  EXPECT_EQ(tabs.TabClicking(), -1);
  // Clicking the current tab changes nothing and tab 2 is refused, but TabClicking names the
  // clicked tab in both cases.
  for (const int index : {1, 2}) {
    Click(tabs, tabs.TabRect(index).Center());
    EXPECT_EQ(tabs.TabClicking(), index);
  }
  refused = 0;
  DoubleClick(tabs, tabs.TabRect(2).Center());
  EXPECT_EQ(refused, 1) << "what the tab opens instead came twice";
  tabs.setFocus();
  // Right asks for tab 2, is refused and stays on 1; Left goes to 0 and makes the only change
  // report.
  PressKey(Qt::Key_Right);
  EXPECT_EQ(tabs.TabIndex(), 1);
  EXPECT_EQ(changes.size(), 0);
  PressKey(Qt::Key_Left);
  EXPECT_EQ(tabs.TabIndex(), 0);
  EXPECT_EQ(changes.size(), 1);
}

TEST_F(XPTabControl, FadesIntoItsParent) {
  constexpr Color kOrange = Rgb(230, 139, 44);
  constexpr Color kFrame = Rgb(145, 155, 156);
  auto& tabs = Place<TXPTabControl>(250, 100);
  ExpectPixels(tabs, {{0, 50, Color::kButtonFace}});
  tabs.SetTabs({"委托", "成交"});
  const Rect active = tabs.TabRect(0);
  const Rect next = tabs.TabRect(1);
  // The row at active.bottom is white where the open tab runs into its page, while the frame
  // passes below the other tab.
  ExpectPixels(tabs, {{0, 50, kFrame},
                      {249, 50, Rgb(225, 227, 227)},
                      {248, 50, Rgb(208, 211, 212)},
                      {200, 5, Color::kButtonFace},
                      {20, 1, kOrange},
                      {20, 3, Rgb(255, 199, 60)},
                      {1, 1, Rgb(236, 206, 174)},
                      {2, 1, Rgb(233, 172, 109)},
                      {20, active.bottom, Color::kWhite},
                      {next.left + 9, next.bottom, kFrame},
                      {next.left + 3, 10, Rgb(235, 235, 235)},
                      {next.left + 9, next.top + 1, Rgb(145, 167, 180)}});
  MoveMouse(tabs, next.Center());
  ExpectPixels(tabs, {{next.left + 9, next.top + 1, kOrange},
                      {next.right - 4, next.top + 2, Rgb(249, 185, 56)}});
  auto& dark = Place<TPanel>(250, 100);
  dark.SetColor(Color::kBlack);
  // Qt hides a widget that gets a new parent, hence the call to show. On black the pixel at the
  // right edge goes from 225 to 123 in red, because the edge is mixed with the parent's color.
  tabs.setParent(&dark);
  tabs.move(0, 0);
  tabs.show();
  ExpectPixels(tabs, {{249, 50, Rgb(123, 131, 132)}});

  auto& pages = Place<TXPPageControl>(250, 100, 120);
  pages.addTab(new QWidget, "甲");
  pages.addTab(new QWidget, "乙");
  DrainEvents();
  ExpectPixels(pages, {{20, 1, kOrange},
                       {next.left + 3, 10, Color::kWhite},
                       {0, 50, kFrame},
                       {20, active.bottom, Color::kWhite},
                       {200, active.bottom, kFrame}});
}

TEST_F(MenuSkin, FramesEveryMenuInTheSkinsColorsAndLetsSubmenusAbut) {
  QMenu menu;
  QMenu* submenu = menu.addMenu("画线");
  submenu->addAction("直线");
  menu.addAction("退出");
  menu.popup({50, 50});
  PressKey(Qt::Key_Down);
  PressKey(Qt::Key_Right);
  const int bottom = menu.height() - 1;
  ExpectPixels(menu, {{0, 0, Rgb(13, 96, 136)},
                      {2, 9, Color::kWhite},
                      {3, 3, Rgb(13, 96, 136)},
                      {7, bottom - 3, Rgb(159, 192, 208)},
                      {8, bottom - 3, Color::kWhite},
                      {12, 5, Color::kHighlight}});
  // The position below means nothing unless the submenu is open, so the test stops here if it is
  // not.
  ASSERT_TRUE(submenu->isVisible());
  // Some versions of Qt move it one pixel further.
  EXPECT_NEAR(submenu->x(), menu.x() + menu.width() - CSkinMenu::kFrameWidth, 1);
  // The colors are static and not tied to one menu, so the last line puts the earlier ones back
  // for whatever runs next. The menu that is already open must show the new ones too.
  CSkinMenu::SetColors(Color::kRed, Color::kRed);
  ExpectPixels(menu, {{20, bottom, Color::kRed}, {5, bottom / 2, Color::kRed}});
  CSkinMenu::SetColors(Rgb(13, 96, 136), Rgb(159, 192, 208));
}

}  // namespace
}  // namespace vexa
