/*
 * Tests the block table behind Blocks(): creating and updating blocks by identity, finding them by
 * name, alias, id or stock, and reusing the slot of a removed one. Tests fill the table mostly
 * through Set, which passes one text as both identity and name. A second call with a known
 * identity updates that block in place and returns the same id.
 */
#include "platform/os/format.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using testing::ElementsAre;

class BlockGroup : public testing::Test {
 protected:
  BlockId Set(GbkView identity, BlockKind kind, const std::vector<STKPTR>& items = {}) {
    return Blocks().SetBlock(
        {.identity = identity, .name = identity, .items = items, .kind = kind});
  }

  TestStore store_;
  const STKPTR copper_ = store_.Stock("010101");
  const STKPTR bond_ = store_.Stock("040512");
};

TEST_F(BlockGroup, SetBlockUpdatesTheBlockOfThatIdentity) {
  const BlockId id = Set("A", BlockKind::kMarket, {copper_});
  BLOCK& block = *Blocks().FindBlockById(id);
  block.name = "kept"_gbk;
  // The flag holds for one update only: the next Set leaves "kept" in place, and the one after it
  // writes "A" again.
  block.keep_name = true;
  EXPECT_EQ(Set("A", BlockKind::kMix, {bond_, copper_}), id);
  EXPECT_THAT(block.items, ElementsAre(bond_, copper_));
  EXPECT_EQ(block.items[1].order, 1);
  EXPECT_EQ(block.name.view(), "kept");
  Set("A", BlockKind::kMix);
  EXPECT_EQ(block.name.view(), "A");
  EXPECT_THAT(Blocks().BlockTypeTable()[block.type_index].blocks, ElementsAre(id));
}

TEST_F(BlockGroup, TextsAndItemsAreCutToFit) {
  // The identity of 40 digits is found again in full and by its first 31 characters. Of the eight
  // two-byte characters in the new name seven stay, so the cut falls between characters.
  const Gbk identity = FormatGbk("%040d", 1);
  const BlockId id = Set(identity, BlockKind::kMix, std::vector(40'000, copper_));
  EXPECT_EQ(Blocks().FindBlockById(id)->items.size(), 32768u);
  EXPECT_EQ(Set(identity, BlockKind::kMix), id);
  EXPECT_EQ(Blocks().RenameBlock(identity.view().Left(31), "一二三四五六七八"_gbk), id);
  EXPECT_EQ(Blocks().FindBlockById(id)->name.view(), "一二三四五六七");
}

TEST_F(BlockGroup, NamesAndAliasesMatchExactly) {
  const std::vector<Gbk> aliases = {"Cu"};
  const BlockId id = Blocks().SetBlock({.identity = "id", .name = "Metal", .aliases = aliases});
  EXPECT_EQ(Blocks().FindBlockByName("Metal")->id, id);
  EXPECT_EQ(Blocks().FindBlockByName("Cu")->id, id);
  EXPECT_EQ(Blocks().FindBlockByName("metal"), nullptr);
  EXPECT_EQ(Blocks().FindBlockIdByIdentity("ID"), BlockId::kNone);
  EXPECT_EQ(Blocks().FindBlockById(BlockId::kNone), nullptr);
}

TEST_F(BlockGroup, AnInstrumentsBlockIsChosenByKind) {
  const BlockId first = Set("empty", BlockKind::kMix);
  EXPECT_EQ(Blocks().FindBlockOfStock(copper_), first);
  // Blocks of earlier turns stay in the table, so the new one must win over them: user over the
  // empty block, market over user, and mix over market.
  for (const BlockKind kind : {BlockKind::kUser, BlockKind::kMarket, BlockKind::kMix}) {
    const BlockId id = Set(FormatGbk("%d", static_cast<int>(kind)), kind, {copper_});
    EXPECT_EQ(Blocks().FindBlockOfStock(copper_), id);
  }
}

TEST_F(BlockGroup, ARemovedBlocksSlotIsReusedButNoLiveIdentity) {
  const BlockId removed = Blocks().AddUserBlock("a")->id;
  const BLOCK& kept = *Blocks().AddUserBlock("b");
  // Counting starts at 2 because the user blocks "a" and "b" already take two of the kMaxBlocks
  // places.
  for (size_t i = 2; i < kMaxBlocks; ++i) Set(FormatGbk("%d", i), BlockKind::kMix);
  EXPECT_EQ(Set("one too many", BlockKind::kMix), BlockId::kNone);

  Blocks().RemoveUserBlock(removed);
  EXPECT_EQ(Blocks().FindBlockByName("a"), nullptr);
  const BLOCK& added = *Blocks().AddUserBlock("c");
  // Block "c" takes over the freed id, but its generated identity must not repeat that of "b",
  // which is still in use.
  EXPECT_NE(added.identity.view(), kept.identity.view());
  EXPECT_THAT(Blocks().GetUserBlockType()->blocks, ElementsAre(kept.id, removed));
}

}  // namespace
}  // namespace vexa
