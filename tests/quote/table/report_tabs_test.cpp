/*
 * Checks the strip of block tabs under the quote table: how tabs are captioned, chosen, previewed,
 * closed and grouped, and how they survive rebuilt or missing blocks. Blocks are made in the
 * shared store first, the table is shown with their ids, and the strip's captions are then
 * compared as one string. The contracts shown and the list of blocks in the table's attributes are
 * checked beside it, since caption, rows and attributes have to agree.
 */
#include <gmock/gmock.h>

#include "marketdata/block/server_blocks.h"
#include "platform/os/format.h"
#include "quote/tabs/block_tabs.h"
#include "support/gui/modal_script.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"
#include "support/quote/table_page.h"
#include "support/ui/user.h"
#include "ui/controls/tabs/tab_set.h"
#include "views/pages/page_file.h"

namespace vexa {
namespace {

class TableTabs : public testing::Test, public TablePage {
 protected:
  // Each holds ten contracts of its own.
  std::vector<BlockId> ThreeBlocks() {
    return {MakeBlock("甲", 0, 10), MakeBlock("乙市场", 10, 10), MakeBlock("丙", 20, 10)};
  }

  // The server's type 行业, with the blocks 金属市场 and 能源 and so many others.
  std::pair<BlockId, BlockId> ServerGroup(uint32_t others = 0) {
    // Copies the record's bytes as they lie in memory, so the structures must have the very layout
    // that the reader of these files expects.
    const auto append = [](Bytes& bytes, const auto& record) {
      const auto* begin = reinterpret_cast<const uint8_t*>(&record);
      bytes.insert(bytes.end(), begin, begin + sizeof record);
    };
    Bytes types(4), entries(5);
    append(types, ServerBlockType{3, "行业"_gbk.view()});
    // The number 3 of this type is also the one in the name Block3.idx, which ties the entries
    // below to it.
    append(entries, 2 + others);
    append(entries, ServerBlockEntry{7, "金属市场"_gbk.view()});
    append(entries, ServerBlockEntry{8, "能源"_gbk.view()});
    for (uint32_t i = 0; i < others; ++i) {
      append(entries, ServerBlockEntry{9 + i, FormatGbk("B%d", i).view()});
    }
    WriteBytes("..\\cfg\\Block\\BlockType.idx", types);
    WriteBytes("..\\cfg\\Block\\Block3.idx", entries);
    // The ids exist only after the files have been read, so the reload comes before the lookups by
    // name.
    Blocks().ReloadAll();
    return {Blocks().FindBlockByName("金属市场"_gbk)->id, Blocks().FindBlockByName("能源"_gbk)->id};
  }

  static TVexaTabSet& Strip(TReport& table) { return *table.findChild<TVexaTabSet*>(); }

  // The captions, with the selected one in brackets.
  static std::string Tabs(TReport& table) {
    QStringList captions = Strip(table).Tabs();
    // Without a selected tab the index is negative and no caption gets brackets.
    const int selected = Strip(table).TabIndex();
    if (selected >= 0) captions[selected] = '[' + captions[selected] + ']';
    return captions.join(' ').toStdString();
  }

  // The distance from the right edge decides what is hit: 20 pixels lands on the caption, 10 on
  // the triangle of a group's tab.
  static void ClickTab(TReport& table, int index, int from_right = 20) {
    const Rect tab = Strip(table).GetItemRect(index);
    Click(Strip(table), QPoint(tab.right - from_right, tab.Center().y()));
  }
};

TEST_F(TableTabs, AClickShowsTheBlockAndClosingShowsTheTabBefore) {
  std::vector<BlockId> tabs = ThreeBlocks();
  // No block has this id, so the tab is dropped and three remain. The caption of 乙市场 is shortened
  // to 乙.
  tabs.insert(tabs.begin() + 1, BlockId{1000});
  TReport& table = Show(tabs);
  EXPECT_EQ(Tabs(table), "[甲] 乙 丙");
  EXPECT_EQ(table.attr().blocks.size(), 3u);

  ClickTab(table, 2);
  EXPECT_EQ(table.attr().stock, Contract(20));
  table.CloseBlockTab();
  EXPECT_EQ(Tabs(table), "甲 [乙]");
  ClickTab(table, 0);
  // The first tab has none before it, so the next one takes over. The second call finds a single
  // tab left and must keep it.
  table.CloseBlockTab();
  table.CloseBlockTab();
  EXPECT_EQ(Tabs(table), "[乙]");
  EXPECT_EQ(table.attr().stock, Contract(10));
}

TEST_F(TableTabs, TheArrowKeysOnlyPreviewUntilEnter) {
  TReport& table = Show(ThreeBlocks(), Contract(25));
  // Contract 25 opens the table on the third tab. Two presses reach the first, and the third one
  // stops there without wrapping.
  for (int i = 0; i < 3; ++i) PressKey(Qt::Key_Left);
  EXPECT_EQ(Tabs(table), "[甲] 乙 丙");
  EXPECT_EQ(table.rows().Stock(0), Contract(20));
  // Any move so far was a preview and the rows are still those of 丙. A key that is no arrow puts
  // the mark back on the tab whose rows show.
  PressKey(Qt::Key_A);
  EXPECT_EQ(Tabs(table), "甲 乙 [丙]");

  PressKey(Qt::Key_Left);
  PressKey(Qt::Key_Return);
  EXPECT_EQ(Tabs(table), "甲 [乙] 丙");
  EXPECT_EQ(table.rows().Stock(0), Contract(10));
}

TEST_F(TableTabs, AServerGroupHasOneTabWhoseTriangleOffersItsBlocks) {
  const auto [metals, energy] = ServerGroup();
  TReport& table = Show({MakeBlock("甲", 0, 10), metals});
  EXPECT_EQ(Tabs(table), "[甲] ^金属");
  // The new block belongs to the same group as the tab already there, so it takes over that tab
  // instead of adding one.
  table.AddBlockTab(energy);
  EXPECT_EQ(Tabs(table), "甲 [^能源]");

  ModalScript script;
  ClickTab(table, 0);
  ClickTab(table, 1);
  EXPECT_EQ(Tabs(table), "甲 [^能源]") << "a press on the caption asks nothing";

  ClickTab(table, 0);
  script.InspectMenu([](QMenu& menu) { EXPECT_EQ(CaptionsOf(menu).join(' '), "金属市场 能源"); });
  ClickTab(table, 1, 10);
  EXPECT_EQ(Tabs(table), "[甲] ^能源") << "the menu was dismissed";
  script.OnMenu({"金属"});
  ClickTab(table, 1, 10);
  EXPECT_EQ(Tabs(table), "甲 [^金属市场]");
  EXPECT_EQ(table.attr().current_block, metals);

  script.InspectMenu([](QMenu&) {});
  // A group's header holds no rows to show, so adding it asks for one of its blocks. Dismissing
  // the menu leaves the former block in place.
  table.AddBlockTab(GroupHeadOf(metals));
  EXPECT_EQ(Tabs(table), "甲 [^金属市场]") << "the header's menu was dismissed";
  EXPECT_EQ(table.attr().blocks.back(), metals);
}

TEST_F(TableTabs, TheMenuOfAGroupHasSixteenBlocksInAColumn) {
  const auto [metals, energy] = ServerGroup(38);
  TReport& table = Show({metals});
  ModalScript script;
  script.InspectMenu([&](QMenu& menu) {
    std::map<int, int> columns;
    // Entries with the same left edge form a column, and the map keeps the columns in order from
    // left to right. The 38 others and the 2 named blocks make 40, that is 16 + 16 + 8.
    for (QAction* action : menu.actions()) ++columns[menu.actionGeometry(action).x()];
    std::vector<int> lengths;
    for (const auto& [x, length] : columns) lengths.push_back(length);
    EXPECT_THAT(lengths, testing::ElementsAre(16, 16, 8));
    EXPECT_EQ(menu.geometry().bottom(), menu.screen()->availableGeometry().bottom())
        << "as near to the tab as there is room";
    QAction* last = menu.actions().back();
    for (const int x : {5, 9}) MoveMouse(menu, menu.actionGeometry(last).topLeft() + QPoint(x, 5));
    EXPECT_EQ(menu.activeAction(), last);
    ChooseMenuItem(menu, {"B37"});
  });
  ClickTab(table, 0, 10);
  EXPECT_EQ(Tabs(table), "[^B37]");
}

TEST_F(TableTabs, FollowBlocksThatMoveOrAreRenamed) {
  ThreeBlocks();
  const BlockId own = MakeBlock("自选", 40, 2, BlockKind::kUser);
  TReport& table = Show({Blocks().FindBlockByName("乙市场"_gbk)->id, own});
  Blocks().FindBlockById(own)->name = "我的"_gbk;
  page().NotifyViews({.code = NoticeCode::kBlocksChanged, .block = own});
  EXPECT_EQ(Tabs(table), "[乙] 我的") << "a shortened caption is not taken for another name";

  table.RemoveBlockTab(own);
  table.BeforeBlocksRebuilt();
  Blocks().ReloadAll();
  // Three other blocks are made first, so 乙市场 does not come back in its old position and has to be
  // found by its name.
  for (const char* name : {"丁", "戊", "己"}) MakeBlock(name, 0, 1);
  const BlockId moved = MakeBlock("乙市场", 10, 4);
  table.AfterBlocksRebuilt(kSampleShfe);
  EXPECT_EQ(table.attr().current_block, moved);
  EXPECT_EQ(table.rows().count(), 4);
}

TEST_F(TableTabs, APageKeepsThoseOfBlocksThatThisStartLacks) {
  const auto restart = [this](const Bytes& file) -> TReport& {
    page().window().ShowPage(DecodePage(file).value(), {});
    DrainEvents();
    return static_cast<TReport&>(page().active());
  };
  Show(ThreeBlocks());
  // The page is encoded while all three tabs exist, then shown again with just one of the blocks
  // present.
  const Bytes before = EncodePage({}, page().window().DescribePage());
  Blocks().ReloadAll();
  MakeBlock("乙市场", 10, 10);
  EXPECT_EQ(Tabs(restart(before)), "[乙]");

  // This page is encoded while 甲 and 丙 are missing. It must still carry them, or they would not
  // return once their blocks exist again.
  const Bytes after = EncodePage({}, page().window().DescribePage());
  Blocks().ReloadAll();
  ThreeBlocks();
  EXPECT_EQ(Tabs(restart(after)), "甲 [乙] 丙");
}

TEST_F(TableTabs, DeletingTheOnlyBlockShowsTheFirstSystemBlock) {
  const BlockId own = MakeBlock("自选", 40, 2, BlockKind::kUser);
  TReport& table = Show({own});
  // The block is already gone from the store when the table is told, so the table can't look it up
  // any more.
  Blocks().RemoveUserBlock(own);
  table.OnBlockDeleted(own);
  EXPECT_EQ(Tabs(table), "[主力合约]");
}

TEST_F(TableTabs, ASixtyFifthIsRefusedUnlessAnInstrumentIsLookedFor) {
  std::vector<BlockId> tabs;
  // Block i holds contract i alone, so a contract tells which tab it was found in.
  for (int i = 0; i < 64; ++i) tabs.push_back(MakeBlock(FormatGbk("B%d", i), i, 1));
  TReport& table = Show(tabs);
  ScriptedPrompts prompts;
  page().block_to_choose = MakeBlock("多余", 70, 1);
  // Choosing a tab and a notice to show a block are both refused at 64 tabs, which gives the two
  // messages counted below.
  table.ChooseBlockTab();
  table.Notify({.code = NoticeCode::kShowStock, .block = *page().block_to_choose});
  EXPECT_THAT(prompts.TakeTexts().filter("最多只能同时显示 64 个板块"), testing::SizeIs(2));
  EXPECT_EQ(table.attr().blocks, tabs);

  table.LocateStock(Contract(30));
  EXPECT_EQ(table.attr().current_block, tabs[30]);
  // No tab holds contract 300. Looking it up may not fail, so the last tab gives way to a block
  // that has it, and the other 63 stay.
  table.LocateStock(Contract(300));
  EXPECT_EQ(table.selected_stock(), Contract(300));
  tabs.back() = table.attr().current_block;
  EXPECT_EQ(table.attr().blocks, tabs);
}

}  // namespace
}  // namespace vexa
