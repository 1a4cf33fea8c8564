/*
 * Plays a user of the block dialogs: TEdtBlk, which lists, edits and picks blocks, and
 * TSelStockDlg, which picks an instrument. The dialogs are modal, so their scripts are queued
 * first and run inside the call that opens them. Changes to the user's blocks are reported through
 * a callback and collected in edits_, while the blocks themselves are read from Blocks(). Where a
 * test is about saving, it reloads the store and looks at what came back.
 */
#include <gmock/gmock.h>

#include "dialogs/blocks/block_list_dialog.h"
#include "dialogs/blocks/block_tree.h"
#include "dialogs/blocks/stock_list_box.h"
#include "dialogs/blocks/stock_picker.h"
#include "marketdata/block/server_blocks.h"
#include "marketdata/user_market/user_market_mgr.h"
#include "platform/os/files/file.h"
#include "support/gui/modal_script.h"
#include "support/marketdata/test_store.h"
#include "support/platform/scripted_prompts.h"
#include "support/ui/controls.h"
#include "support/ui/user.h"
#include "views/user_blocks.h"

namespace vexa {
namespace {

using testing::ElementsAre;

class BlockDialogs : public testing::Test {
 protected:
  BlockDialogs() { ShowActive(owner_); }

  static STKPTR Stock(GbkView code) { return TestStore::Stock(code); }
  static BlockId IdOf(GbkView identity) { return Blocks().FindBlockIdByIdentity(identity); }

  // Presses a button of the block list for its last row, and plays the editor that it opens.
  void Edit(const char* button, std::function<void(QDialog&)> editor = {}) {
    // Two scripts are queued: this one for the list, and the editor's for the dialog that the
    // press opens. An empty editor means that the button opens none.
    script_.OnDialog([button](QDialog& dialog) {
      auto* list = dialog.findChild<TXPListBox*>();
      list->setCurrentRow(list->count() - 1);
      Press(dialog, button);
      dialog.grab().save(ArtifactPath("block_list.png"));
    });
    if (editor) script_.OnDialog(editor);
    TEdtBlk::EditUserBlocks(owner_, [this](BlockEdit edit, BlockId) { edits_.push_back(edit); });
  }

  static void ShowBlock(QDialog& dialog, GbkView identity) {
    // The cast relies on the first tree in the dialog being a BlockTree.
    static_cast<BlockTree*>(dialog.findChild<TXPTreeView*>())->SelectBlock(IdOf(identity));
  }

  // Takes an instrument from the block shown before confirming, as a block without any is refused.
  // A refused name reports no edit.
  void Create(const QString& name) {
    Edit("Button3", [name](QDialog& dialog) {
      ShowBlock(dialog, "SYSBLK_SHFE");
      dialog.findChild<TXPEdit*>("Edit1")->setText(name);
      Press(dialog, "Button1");
      Press(dialog, "Button5");
    });
  }

  TestStore store_{TempHome::Content::kShipped};
  ScriptedPrompts prompts_;
  ModalScript script_;
  QWidget owner_;
  std::vector<BlockEdit> edits_;
};

TEST_F(BlockDialogs, ANewBlockIsFilledByTypingOrderedAndSaved) {
  Edit("Button3", [](QDialog& dialog) {
    ShowActive(dialog);
    ShowBlock(dialog, "SYSBLK_CZCE");
    // Four entries leave two instruments, since one that is already in the list is not added
    // again.
    for (const char* typed : {"bt2705", "bt", "SR2701", "SR2701"}) {
      TypeText(typed);
      PressKey(Qt::Key_Return);
    }
    dialog.findChild<TXPListBox*>("ListBox1")->setCurrentRow(1);
    Press(dialog, "Button7");
    // With two rows there is no room for a second move, so this press must leave the order as it
    // is.
    Press(dialog, "Button7");
    dialog.grab().save(ArtifactPath("block_content.png"));
    Press(dialog, "Button5");
  });
  EXPECT_THAT(edits_, ElementsAre(BlockEdit::kCreated));
  store_.Reload();
  // No name was typed, so the block is found under the default one. The reload before it makes
  // this a check of the saved file.
  EXPECT_THAT(StocksOf(Blocks().FindBlockByName("新板块"_gbk)),
              ElementsAre(Stock("030101"), Stock("030105")));
}

TEST_F(BlockDialogs, ABlockNeedsInstrumentsAndANameOfItsOwn) {
  Create("mine");
  // Names are compared without regard to case, so this one is taken.
  Create("MINE");
  Create(" ");
  Edit("Button4", [](QDialog& dialog) {
    Press(dialog, "Button4");
    Press(dialog, "Button5");
  });
  EXPECT_EQ(prompts_.TakeTexts(), QStringList({"板块“MINE”已存在，请使用其它的板块名称。  ",
                                               "请输入板块名称。  ", "请先选择商品。  "}));
  EXPECT_THAT(edits_, ElementsAre(BlockEdit::kCreated));
  // The edit that emptied the block was refused, so the block must still have its instruments.
  EXPECT_FALSE(Blocks().FindBlockByName("mine")->items.empty());
}

TEST_F(BlockDialogs, AGroupOfTheServersIsPickedByItsHeader) {
  const auto write = [](const char* name, size_t head_size, const auto&... records) {
    // The head is left as it is created, and the fold appends the records behind it in the order
    // given.
    Bytes file(head_size);
    (AppendRecord(file, records), ...);
    WriteBytes(Path("..\\cfg\\Block") / name, file);
  };
  write("BlockType.idx", 4, ServerBlockType{3, "行业"_gbk.view()});
  // The 3 in the file name is the number of the type written above.
  write("Block3.idx", 5, uint32_t{1}, ServerBlockEntry{7, "有色"_gbk.view()});
  // The store was loaded before these files existed.
  Blocks().ReloadAll();
  script_.OnDialog([](QDialog& dialog) {
    auto& list = *dialog.findChild<TXPListBox*>();
    list.setCurrentItem(list.findItems("行业板块", Qt::MatchExactly).value(0));
    dialog.accept();
  });
  const auto picked = TEdtBlk::Pick(owner_, BlockKind::kMarket, BlockKind::kMix);
  // Accepting on a group's header gives a block for the whole group, marked by the ^ before its
  // name.
  ASSERT_TRUE(picked);
  EXPECT_EQ(Blocks().FindBlockById(*picked)->name.ToQString(), "^行业板块");
}

TEST_F(BlockDialogs, AUserWithoutABlockGetsOneToPick) {
  while (!UserBlocks().empty()) Blocks().RemoveUserBlock(UserBlocks().front()->id);
  script_.OnDialog([](QDialog& dialog) { dialog.accept(); });
  const auto picked = TEdtBlk::PickUserBlock(owner_);
  ASSERT_TRUE(picked);
  EXPECT_EQ(Blocks().FindBlockById(*picked)->name.ToQString(), kFirstUserBlockName);
}

TEST_F(BlockDialogs, ItemsThatAreGoneDoNotShiftTheOneThatIsDeleted) {
  BLOCK& block = *Blocks().AddUserBlock("mine");
  // The first item has no instrument and gets no row, so row 1 is 010102 although index 1 of the
  // items is 010101. Taking the row for an index would delete the wrong one. Confirming also drops
  // the item that is gone.
  block.items = {BLKSTKPTR::FromStkPtr({0, 0, 999}), BLKSTKPTR::FromStkPtr(Stock("010101")),
                 BLKSTKPTR::FromStkPtr(Stock("010102"))};
  Edit("Button4", [](QDialog& dialog) {
    dialog.findChild<TXPListBox*>("ListBox1")->setCurrentRow(1);
    Press(dialog, "Button3");
    Press(dialog, "Button5");
  });
  EXPECT_THAT(block.items, ElementsAre(Stock("010101")));
}

TEST_F(BlockDialogs, LongNamesGetFewerColumnsAndAreNotCutShort) {
  StockListBox list("List", 4);
  list.resize(200, 100);
  list.SetStocks({Stock("010101")});
  ShowActive(list);
  QStyleOptionViewItem row;
  row.initFrom(&list);
  const int needed = QStyledItemDelegate().sizeHint(row, list.model()->index(0, 0)).width();
  // Four columns would be 50 pixels wide each. If the name fitted into that, the check below would
  // prove nothing.
  ASSERT_GT(needed, list.width() / 4);
  EXPECT_GE(list.visualItemRect(list.item(0)).width(), needed);
}

TEST_F(BlockDialogs, AnIdentityIsNotGivenTwiceAfterADeletion) {
  Create("one");
  Create("two");
  // One block is left now. An identity made from the count plus one would be that of "two" again.
  Blocks().RemoveUserBlock(Blocks().FindBlockByName("one")->id);
  Create("three");
  EXPECT_NE(Blocks().FindBlockByName("three")->identity.view(),
            Blocks().FindBlockByName("two")->identity.view());

  prompts_.WillAnswer(Answer::kYes);
  Edit("Button5");
  EXPECT_EQ(edits_.back(), BlockEdit::kDeleted);
  store_.Reload();
  // Unequal means that exactly one of the two is left, whichever was in the last row.
  EXPECT_NE(!Blocks().FindBlockByName("two"), !Blocks().FindBlockByName("three"));
}

TEST_F(BlockDialogs, ThePickerStaysOpenUntilAnInstrumentIsPickedOrTyped) {
  CUserMarketMgr::GetInstance().Clear();  // The tree then opens on a node without a block.
  for (const char* focused : {"ListBox1", "RadioButton1"}) {
    script_.OnDialog([focused](QDialog& dialog) {
      ShowActive(dialog);
      // Nothing is selected yet, so the button must not close the dialog. The typed letters then
      // have to find the instrument from either focus, the list or a radio button.
      Press(dialog, "Button1");
      EXPECT_TRUE(dialog.isVisible());
      dialog.findChild<QWidget*>(focused)->setFocus();
      TypeText("hj");
      PressKey(Qt::Key_Return);
    });
    const auto picked = TSelStockDlg::Pick(owner_, {PickerMode::kKLineOverlay});
    // An empty result becomes a default PickedStock, so a failure is reported and does not throw.
    EXPECT_EQ(picked.value_or(PickedStock()).stock, Stock("010902")) << focused;
  }
}

TEST_F(BlockDialogs, ThePickerOpensOnTheBlockOfTheChartsInstrument) {
  script_.OnDialog([](QDialog& dialog) {
    dialog.findChild<TXPRadioButton*>("RadioButton4")->click();
    dialog.grab().save(ArtifactPath("stock_picker.png"));
    // No instrument is chosen here, so the result is what the picker had selected on opening:
    // 030101, and not the chart's own 030105.
    Press(dialog, "Button1");
  });
  const PickedStock picked =
      TSelStockDlg::Pick(owner_, {PickerMode::kArbitrage, IdOf("SYSBLK_SHFE"), Stock("030105")})
          .value();
  EXPECT_EQ(picked.stock, Stock("030101"));
  EXPECT_EQ(picked.comparison, PickedStock::Comparison::kRatio);
  EXPECT_EQ(picked.price, PickedStock::Price::kClose);
}

}  // namespace
}  // namespace vexa
