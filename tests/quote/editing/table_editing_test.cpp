/*
 * Exercises hiding, deleting, dragging and dropping instruments in a quote table, by way of its
 * menus, keys and drops. A block keeps its instruments in an order of its own while the table
 * lists them by the sorted column, so many tests compare both. The delete key and a drop change
 * user blocks and leave others as they are; there, rows can be hidden instead. A scripted menu has
 * to be arranged before the click that opens it, as the script acts while the menu is up.
 */
#include <gmock/gmock.h>

#include "platform/os/files/file.h"
#include "support/gui/modal_script.h"
#include "support/platform/scripted_prompts.h"
#include "support/quote/table_page.h"
#include "support/quote/table_user.h"
#include "support/ui/user.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

using testing::ElementsAre;

// The contracts' indexes, from the top.
std::vector<int> Listed(std::span<const BLKSTKPTR> rows) {
  std::vector<int> indexes;
  for (const BLKSTKPTR& row : rows) indexes.push_back(int{row.index});
  return indexes;
}

class TableEditingTest : public testing::Test {
 protected:
  void Choose(QWidget& widget, const QStringList& path) {
    script.OnMenu(path);
    OpenContextMenu(widget);
  }

  QString MenuOf(QWidget& widget) {
    QString captions;
    // The callback runs while the menu is open, so captions is filled by the time OpenContextMenu
    // returns.
    script.InspectMenu([&](QMenu& menu) { captions = CaptionsOf(menu).join(u'|'); });
    OpenContextMenu(widget);
    return captions;
  }

  TablePage page;
  ScriptedPrompts prompts;
  ModalScript script;
};

TEST_F(TableEditingTest, TheMenuOpensAllOverTheTableAndFitsTheBlock) {
  TReport& table =
      page.Show({page.MakeBlock("甲", 0, 99), page.MakeBlock("乙", 0, 3, BlockKind::kUser)});
  for (const char* name : {"DrawGrid1", "Tabs", "ScrollBar1", "ScrollBar2"}) {
    EXPECT_THAT(MenuOf(*table.findChild<QWidget*>(name)).toStdString(),
                testing::ContainsRegex("添加板块.*CTRL\\+M.*隐藏.*取消隐藏"))
        << name;
  }
  // With the first block closed, the table goes on to the user block, whose menu offers deleting
  // in place of hiding.
  Choose(table, {"关闭板块"});
  EXPECT_TRUE(MenuOf(table).contains("删除"));
  EXPECT_FALSE(MenuOf(table).contains("隐藏"));
}

TEST_F(TableEditingTest, AHiddenInstrumentStaysAwayUntilAllAreShownAgain) {
  TReport& table = page.Show({page.MakeBlock("甲", 0, 4)}, page.Contract(1));
  // Hiding contract 1 moves the choice on to 2, so the same command then hides 2 and leaves 3
  // chosen.
  Choose(table, {"隐藏"});
  Choose(table, {"隐藏"});
  EXPECT_EQ(table.attr().stock, page.Contract(3));
  // The hidden rows must survive a reload, which fetches the block's items afresh.
  table.ReloadBlock();
  EXPECT_THAT(Listed(table.rows().items()), ElementsAre(0, 3));

  // Sorts by name in descending order while two rows are hidden; they have to come back in their
  // sorted places and not at the end.
  DoubleClickTitle(table, ColumnId::kName);
  Choose(table, {"取消隐藏"});
  EXPECT_THAT(Listed(table.rows().items()), ElementsAre(3, 2, 1, 0)) << "in the chosen order";
}

TEST_F(TableEditingTest, DeleteTakesInstrumentsOutOfAUserBlockOnly) {
  const BlockId own = page.MakeBlock("乙", 0, 3, BlockKind::kUser);
  TReport& table = page.Show({page.MakeBlock("甲", 0, 3), own}, page.Contract(2));
  PressKey(Qt::Key_Delete);
  EXPECT_EQ(table.rows().count(), 3);

  table.ShowBlock(own);
  PressKey(Qt::Key_Delete);
  // Contract 2 was the last row, so the choice falls back on the one above it.
  EXPECT_THAT(Listed(table.current_block()->items), ElementsAre(0, 1));
  EXPECT_EQ(table.attr().stock, page.Contract(1));

  // One save fails and is reported once, yet the rows go all the same. Two instruments are left,
  // so the third press meets an empty table and must do nothing.
  const FileFault full_disk(1);
  for (int i = 0; i < 3; ++i) PressKey(Qt::Key_Delete);
  EXPECT_TRUE(table.rows().empty());
  EXPECT_THAT(prompts.TakeTexts(), ElementsAre("保存板块失败。  "));
}

TEST_F(TableEditingTest, TheMenuActsOnTheClickedRowThoughTheTableMovesOnUnderIt) {
  TReport& table = page.Show({page.MakeBlock("乙", 0, 3, BlockKind::kUser)}, page.Contract(1));
  // The choice leaves contract 1 while the menu is open. Deleting must still hit contract 1, on
  // which the menu was opened, and not the row chosen by then.
  script.InspectMenu([&](QMenu& menu) {
    table.grid().SetRow(1);  // As a timer does.
    EXPECT_NE(table.attr().stock, page.Contract(1));
    ChooseMenuItem(menu, {"删除"});
  });
  OpenContextMenu(table);
  EXPECT_THAT(Listed(table.current_block()->items), ElementsAre(0, 2));
}

TEST_F(TableEditingTest, ARowCanBeDraggedButNotATitle) {
  TReport& table = page.Show({page.MakeBlock("甲", 0, 3)});
  // Grid row 0 is the title and gives no text to drag; the instruments start at row 1.
  EXPECT_EQ(DragFromRow(table, 0), "");
  EXPECT_EQ(DragFromRow(table, 2), "SHFE,100003");

  // Nothing at all, a market alone, an unknown instrument and an unknown market: each drop is
  // refused.
  for (const char* text : {"", "SHFE", "SHFE,nothing", "..,100003"})
    EXPECT_FALSE(DropOnRow(table, 1, text));
  DropOnRow(table, 1, "SHFE,100101");
  EXPECT_EQ(table.rows().count(), 3) << "not a user block";
}

TEST_F(TableEditingTest, ADropInsertsOrMovesAsTheTableIsSorted) {
  constexpr char kNew[] = "SHFE,100101";    // 5
  constexpr char kFirst[] = "SHFE,100001";  // 0
  // Sorted by kRow, the block itself changes and the instrument takes the row it is dropped on, or
  // the end for row 9. In reverse order the bottom of the table is the front of the block, so {0,
  // 1, 2} becomes {5, 0, 1, 2}. Under another column a new instrument joins the block's end and a
  // known one leaves it unchanged. Sorted by kCode the row goes to its sorted place, but by kLast
  // it is listed where it was dropped.
  const struct {
    int count;
    ColumnId column;
    bool descending;
    const char* text;
    int grid_row;
    std::vector<int> block;
    std::vector<int> rows;
  } cases[] = {
      {0, ColumnId::kRow, true, kNew, 1, {5}, {5}},
      {3, ColumnId::kRow, true, kNew, 2, {0, 5, 1, 2}, {0, 5, 1, 2}},
      {3, ColumnId::kRow, true, kNew, 9, {0, 1, 2, 5}, {0, 1, 2, 5}},
      {3, ColumnId::kRow, false, kNew, 9, {5, 0, 1, 2}, {2, 1, 0, 5}},
      {3, ColumnId::kRow, true, kFirst, 2, {1, 0, 2}, {1, 0, 2}},
      {3, ColumnId::kRow, true, kFirst, 9, {1, 2, 0}, {1, 2, 0}},
      {3, ColumnId::kRow, false, kFirst, 1, {1, 2, 0}, {0, 2, 1}},
      {3, ColumnId::kCode, true, kNew, 3, {0, 1, 2, 5}, {5, 2, 1, 0}},
      {3, ColumnId::kCode, true, kFirst, 1, {0, 1, 2}, {2, 1, 0}},
      {3, ColumnId::kLast, true, kNew, 2, {0, 1, 2, 5}, {0, 5, 1, 2}},
  };
  for (const auto& drop : cases) {
    SCOPED_TRACE(&drop - cases);
    TReport& table = page.Show({page.MakeBlock("乙", 0, drop.count, BlockKind::kUser)});
    table.SetSortOrder(drop.column, drop.descending);
    // Setting the order does not sort the rows yet; the signal asks for that, and the drop depends
    // on it.
    Q_EMIT table.SortWanted();

    ASSERT_TRUE(DropOnRow(table, drop.grid_row, drop.text));
    EXPECT_EQ(Listed(table.current_block()->items), drop.block);
    EXPECT_EQ(Listed(table.rows().items()), drop.rows);
    EXPECT_EQ(table.grid().LastRow(), std::ssize(drop.rows));
    // Compares addresses and not characters, which works because the cases point at the very
    // arrays kNew and kFirst.
    EXPECT_EQ(table.attr().stock, page.Contract(drop.text == kNew ? 5 : 0));
    // However the rows are sorted, order must name the row's position in the block.
    for (const ReportRow& row : table.rows().items())
      EXPECT_EQ(drop.block[row.order], int{row.index});
    Blocks().RemoveUserBlock(table.attr().current_block);
  }
}

TEST_F(TableEditingTest, EveryTableOfTheBlockFollowsAChangeAndKeepsItsOrder) {
  const BlockId own = page.MakeBlock("乙", 0, 4, BlockKind::kUser);
  TReport& first = page.Show({own}, page.Contract(1));
  // The split adds a second view, which is then replaced by a table with the first one's
  // attributes. Both tables now show the same block.
  page.page().window().Split(first, Side::kRight);
  auto& second = dynamic_cast<TReport&>(
      page.page().window().ReplaceView(*page.page().window().views().back(), first.attr()));
  second.ShowBlock(own);
  first.SetSortOrder(ColumnId::kCode, true);
  Q_EMIT first.SortWanted();
  // The key goes to the active table, so the first has to be made active again after the second
  // was set up.
  first.Activate();
  PressKey(Qt::Key_Delete);
  EXPECT_THAT(Listed(first.rows().items()), ElementsAre(3, 2, 0));
  EXPECT_THAT(Listed(second.rows().items()), ElementsAre(0, 2, 3));
  EXPECT_FALSE(first.attr().stock_chosen) << "no row is chosen in its place";

  // The instrument joins the end of the block, but the first table is sorted by descending code
  // and lists it on top.
  AddStockToBlock(page.page(), own, page.Contract(7));
  EXPECT_THAT(Listed(first.rows().items()), ElementsAre(7, 3, 2, 0));
}

TEST_F(TableEditingTest, AFullBlockRefusesADrop) {
  TReport& table = page.Show({page.MakeBlock("乙", 0, 1, BlockKind::kUser)});
  // Fills the block up to its limit with blank items, as their number is all that matters here.
  table.current_block()->items.resize(kMaxBlockItems);
  DropOnRow(table, 1, "SHFE,100101");
  EXPECT_THAT(prompts.TakeTexts(), ElementsAre("自选品种数量太多，请加至其它自选板块。  "));
  EXPECT_EQ(table.current_block()->items.size(), kMaxBlockItems);
}

}  // namespace
}  // namespace vexa
