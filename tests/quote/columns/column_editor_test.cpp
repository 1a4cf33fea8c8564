/*
 * Drives the dialog that edits table columns by clicks and keys on controls found by name. Edits
 * gather in the dialog and reach the TableDef once Button5 is clicked, so the tests compare the
 * layout before and after that click. The layouts outlive a single test, which is why the fixture
 * forgets and reloads them each time.
 */
#include "quote/columns/column_editor.h"

#include <gtest/gtest.h>

#include "support/marketdata/test_store.h"
#include "support/ui/user.h"
#include "views/records/view_data.h"

namespace vexa {
namespace {

class ColumnEditorTest : public testing::Test {
 protected:
  ColumnEditorTest() {
    ForgetTableDefs();
    LoadTableDefs(MVCDATA_17::ForNewPane());
  }

  static TableDef DefOf(std::initializer_list<int> ids) {
    TableDef def;
    for (int id : ids) def.columns.push_back({ColumnId{id}});
    return def;
  }

  // The name must exist with this widget type, since the found child is dereferenced at once.
  template <typename Widget = QWidget>
  Widget& Control(const char* name) {
    return *editor.findChild<Widget*>(name);
  }

  void Select(const char* name, std::initializer_list<int> rows) {
    Control<TXPListBox>(name).clearSelection();
    for (int row : rows) Control<TXPListBox>(name).setCurrentRow(row, QItemSelectionModel::Select);
  }

  // Returns what the field holds afterwards, which can be a corrected value and not the typed one.
  QString Type(const char* name, const QString& text) {
    Control(name).setFocus();
    Control<TXPEdit>(name).selectAll();
    TypeText(text);
    return Control<TXPEdit>(name).text();
  }

  TestStore store{TestStore::Content::kShipped};
  TAdjTitle editor{nullptr};
};

TEST_F(ColumnEditorTest, EditsReachTheLayoutOnlyThroughOk) {
  // def refers to the live layout, so the checks below see whatever the dialog writes.
  TableDef& def = TableDefOf(TableLayout::kForex) = DefOf({0, 3, 5, 7, 9});
  editor.Setup(TableLayout::kForex);
  ShowActive(editor);

  Select("ListBox1", {1, 2});
  Click(Control("Button4"));
  const auto& offered = Control<TXPListBox>("ListBox2");
  EXPECT_EQ(offered.Text(offered.count() - 1), "最低");
  Select("ListBox2", {0, 3});
  Click(Control("Button3"));  // 0 7 9 1 6
  EXPECT_EQ(Type("Edit1", "x"), "9");
  // Picks 0, 1 and 6. Two moves up carry 1 and 6 past 7 and 9, while 0 is at the top already and
  // stays.
  Select("ListBox1", {0, 3, 4});
  Click(Control("Button7"));
  Click(Control("Button7"));  // 0 1 6 7 9
  Select("ListBox1", {3});
  Click(Control("Button8"));
  // A width of 0 is raised to 1, and 9 fixed columns are cut to the 5 there are.
  EXPECT_EQ(Type("Edit1", "0"), "1");
  EXPECT_EQ(Type("Edit2", "9"), "5");
  Type("Edit4", "汇率");
  EXPECT_EQ(def, DefOf({0, 3, 5, 7, 9}));

  Click(Control("Button5"));
  TableDef expected = DefOf({0, 1, 6, 9, 7});
  expected.columns[2].width = 9;
  expected.columns[4].width = 1;
  expected.fixed_columns = 5;
  EXPECT_EQ(def, expected);
  TAdjTitle again(nullptr);
  again.Setup(TableLayout::kFutures);
  EXPECT_EQ(again.findChild<TXPTabControl*>()->TabText(2), "汇率");
}

TEST_F(ColumnEditorTest, RestoresOnlyTheTabThatShows) {
  const TableDef shipped = TableDefOf(TableLayout::kSpot);
  TableDefOf(TableLayout::kStocks) = {};
  TableDefOf(TableLayout::kSpot) = DefOf({59});
  // The altered layouts are saved first, so reading the user's own file again would not bring the
  // shipped columns back.
  ASSERT_TRUE(SaveTableDefs());
  editor.Setup(TableLayout::kSpot);
  ShowActive(editor);
  EXPECT_EQ(Control<TXPListBox>("ListBox1").Text(0), "订货量");

  Click(Control("XPButton5"));
  Click(Control("Button5"));
  EXPECT_EQ(TableDefOf(TableLayout::kSpot), shipped);
  EXPECT_EQ(TableDefOf(TableLayout::kStocks), TableDef());
}

TEST_F(ColumnEditorTest, TheOptionBoardIsOfferedItsOwnColumnsUpToTheLimit) {
  // One place is left, so of the three columns picked below just the first is taken, and the 43 on
  // offer become 42.
  TableDef board{std::vector<TableColumn>(kMaxTableColumns - 1)};
  editor.Setup(board);
  ShowActive(editor);
  EXPECT_FALSE(Control("Edit4").isVisible());
  EXPECT_EQ(Control<TXPListBox>("ListBox2").count(), 43);

  Select("ListBox2", {0, 1, 2});
  Click(Control("Button3"));
  Click(Control("Button5"));
  EXPECT_EQ(Control<TXPListBox>("ListBox2").count(), 42);
  EXPECT_EQ(board.columns.back().id, ColumnId::kName);
}

}  // namespace
}  // namespace vexa
