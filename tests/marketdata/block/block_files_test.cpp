/*
 * Checks how block lists are read from the server's, the system's and the user's files, and how
 * the user's are written back. Most tests write files into the home of a TestStore, call
 * ReloadAll() and compare Listing() or the file's text. Blocks() is shared by all of them, so the
 * store has to be made first and anything hooked into the reload has to be taken out again. Saving
 * is tested above all for what it must not lose: a file not read in full is left alone.
 */
#include <QFile>

#include "marketdata/market/data_limits.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

using testing::ElementsAre;

// Relative paths with backslashes, which Qt's own file calls can't take before Path has resolved
// them.
constexpr char kUserFile[] = "..\\..\\VexaUser\\blocks.ini";
constexpr char kSystemFile[] = "..\\cfg\\blocks.ini";

// Some bytes, then a text in a field of `width`.
struct Field {
  const char* hex;
  Gbk text;
  size_t width = 0;
};

void WriteServerFile(const char* name, std::initializer_list<Field> fields) {
  Bytes content;
  for (const Field& field : fields) {
    Append(content, Hex(field.hex));
    Append(content, ByteView(field.text.view()));
    // Fills the field up to its width: a code of 6 bytes in a field of 21 gets 15 more.
    content.resize(content.size() + field.width - field.text.size());
  }
  WriteBytes(Path("..\\cfg\\Block") / name, content);
}

// Type 3 has the blocks 1000 and 7, of which only the first has a file; type 4 has no index.
void WriteServerBlocks() {
  WriteServerFile("BlockType.idx", {{"ffffffff 04", "无", 36}, {"03", "很长很长的行业", 36}});
  WriteServerFile("Block3.idx", {{"ffffffffff 02000000 e8030000", "沪深300", 17},
                                 {"ffffffff 07000000", "0123456789abcdef", 17},
                                 {"ffffffff"}});
  WriteServerFile("1000.dat", {{"ffffffffff 0400 e803", "600519", 21},
                               {"3408", "600000", 21},
                               {"a00f", "eurusd", 21},
                               {"e803", "600000", 21}});
}

// Each block as "name identity code code ...".
QStringList Listing() {
  QStringList lines;
  for (const BLOCK& block : Blocks().BlockTable()) {
    QString line = Format("%s %s", block.name, block.identity);
    // Codes come from the instrument's name record and not from the file, so "eurusd" is listed as
    // EURUSD.
    for (const auto& item : block.items)
      line += Format(" %s", GetNameRecord(item.ToStkPtr())->code);
    lines << line;
  }
  return lines;
}

// 600000 stands twice in the file but is listed once, after EURUSD. The name of 16 characters is
// cut to 15, and type 4, having no index, is absent altogether.
TEST(ServerBlocks, LoadUnderAHeaderWithTheIndexWeights) {
  TestStore store;
  WriteServerBlocks();
  WriteText("..\\cfg\\hs300w.ini", "[WEIGHT]\n600519=5.5\n");
  // A weight set beforehand has to be back at 0 after the reload, since the weight file doesn't
  // name this stock. Weights in the file are percentages: 5.5 becomes 0.055.
  GetFinanceRecord(store.Stock("600000"))->index_weight = 1;
  Blocks().ReloadAll();

  EXPECT_THAT(Listing(), ElementsAre("^很长很长的行业 BlockGroup_3",
                                     "沪深300 Special_1000 600519 EURUSD 600000",
                                     "0123456789abcde Special_7"));
  EXPECT_EQ(Blocks().FindBlockTypeByCode(3)->name.view(), "很长很长的行业");
  EXPECT_EQ(Blocks().FindBlockTypeByCode(4), nullptr);
  EXPECT_EQ(Blocks().BlockTable()[0].kind, BlockKind::kSystem);
  EXPECT_EQ(Blocks().BlockTable()[1].kind, BlockKind::kServer);
  EXPECT_FLOAT_EQ(GetFinanceRecord(store.Stock("600519"))->index_weight, 0.055F);
  EXPECT_EQ(GetFinanceRecord(store.Stock("600000"))->index_weight, 0);
}

TEST(ServerBlocks, AFileCutAnywhereGivesNoMoreThanTheWholeOne) {
  const TestStore store;
  WriteServerBlocks();
  for (const char* name : {"BlockType.idx", "Block3.idx", "1000.dat"}) {
    const Path file = Path("..\\cfg\\Block") / name;
    const Bytes whole = ReadBytes(file);
    qsizetype shown = 0;
    // Tries every length from empty to whole; the listing may only grow with the file. The last
    // round writes the whole file back, so the next name starts from complete data.
    for (size_t size = 0; size <= whole.size(); ++size) {
      WriteBytes(file, {whole.data(), size});
      Blocks().ReloadAll();
      ASSERT_GE(Listing().join("").size(), shown) << name << " at " << size;
      shown = Listing().join("").size();
    }
  }
}

// Of three entries for type 3 the first gives the name, and the short "a" is shown with 板块 added.
TEST(ServerBlocks, ATypeCountsOnceAndAllFilesTogetherHaveALimit) {
  const TestStore store;
  WriteServerBlocks();
  WriteServerFile("BlockType.idx", {{"ffffffff 03", "a", 36}, {"03", "b", 36}, {"03", "c", 36}});
  WriteServerFile("7.dat", {{"ffffffffff 0100 e803", "600000", 21}});
  const QStringList both = {"^a板块 BlockGroup_3", "沪深300 Special_1000 600519 EURUSD 600000",
                            "0123456789abcde Special_7 600000"};
  Blocks().ReloadAll();
  EXPECT_EQ(Listing(), both);
  auto larger = File::Open("..\\cfg\\Block\\1000.dat", File::Access::kWrite);
  // At this size the file loses its own codes, while the block read after it keeps its one.
  ASSERT_TRUE(larger && larger->Resize(kMostBlockData));
  Blocks().ReloadAll();
  EXPECT_THAT(Listing(), ElementsAre(both[0], "沪深300 Special_1000", both[2]));
}

// The names in table order show the order of loading. Renaming has to come last: [user] gets its
// identity CustomBlk_0 only when the user's file is read, and the XML finds it by that.
TEST(BlockReload, GoesBondsUserMarketsServerSystemUserAndThenRenames) {
  TestStore store;
  WriteServerBlocks();
  WriteText(kSystemFile, "[FileInfo]\nVersion=1\n[system]\n");
  WriteText(kUserFile, "[FileInfo]\nVersion=1\n[user]\n");
  WriteText("..\\cfg\\UserMarket.xml", R"(<Root><Nodes>
      <Node Category="BlockRef"><Block Identity="CustomBlk_0"><Name>renamed</Name></Block></Node>
      <Node Category="Leaf"><Block Identity="leaf"><Name>leaf</Name></Block>
        <Rules><Rule Category="Market" MarketID="2000"/></Rules></Node>
    </Nodes></Root>)");
  SetBondBlockBuilder([](TBlockGroup& group) { group.SetBlock({"bonds", "bonds"}); });
  store.Reload();
  // Taken out again so that later reloads in this process don't build the bonds block.
  SetBondBlockBuilder({});

  QStringList names;
  for (const BLOCK& block : Blocks().BlockTable()) names << block.name.ToQString();
  EXPECT_THAT(names, ElementsAre("bonds", "leaf", "^很长很长的行业", "沪深300", "0123456789abcde",
                                 "system", "renamed"));
}

// Items go by number and not by line, and the case of keys doesn't matter. I1 names no known stock
// and is passed over, but the missing I4 ends the list, so I5 is not read.
TEST(IniBlocks, ReadNumberedItemsAndRecordMissingIdentities) {
  const TestStore store;
  WriteText(kSystemFile, "[FileInfo]\nVersion=1\n[a]\nIdentity=own\n[b]\n");
  WriteText(kUserFile,
            "[fileinfo]\nVersion=1\n[我的]\ni2=CZCE 030101\nI1=SHFE gone\nI3=FOREX eurusd\n"
            "I5=SHFE 010101\n");
  Blocks().ReloadAll();
  EXPECT_THAT(Listing(), ElementsAre("a own", "b LocalSysBlk_1", "我的 CustomBlk_0 030101 EURUSD"));
  EXPECT_TRUE(ReadText(kSystemFile).view().Contains("[b]\nIdentity=LocalSysBlk_1"));
  EXPECT_TRUE(ReadText(kUserFile).view().Contains("I1=SHFE gone"));
}

// The default for [new] would be CustomBlk_0, but a block further down owns it, so the next number
// is taken.
TEST(IniBlocks, ADefaultIdentityIsNotThatOfALaterBlock) {
  const TestStore store;
  WriteText(kUserFile, "[FileInfo]\nVersion=1\n[new]\n[old]\nIdentity=CustomBlk_0\n");
  Blocks().ReloadAll();
  EXPECT_THAT(Listing(), ElementsAre("new CustomBlk_1", "old CustomBlk_0"));
}

TEST(IniBlocks, AFileThatCannotBeReadIsNotReplaced) {
  const TestStore store;
  ASSERT_TRUE(RemoveFile(kUserFile));
  ASSERT_TRUE(QFile::link(".", Path(kUserFile).Resolve()));  // Not even root can read this.
  Blocks().ReloadAll();
  // Saving has to refuse, as it would replace contents that were never read.
  EXPECT_FALSE(Blocks().SaveUserBlocks());
  EXPECT_FALSE(ReadWholeFile(kUserFile).has_value());
}

// The reload itself converts the file. Items that name no known stock are dropped, and the rest
// are numbered without gaps.
TEST(IniBlocks, ALegacyFileIsRewritten) {
  const TestStore store;
  WriteText(
      kUserFile,
      "[旧]\r\nSHFE 010102\r\nSHFE gone\r\n01  030105\r\nDCE 010101\r\n[b]\r\nIdentity=own\r\n");
  Blocks().ReloadAll();
  EXPECT_EQ(ReadText(kUserFile),
            "[FileInfo]\r\nVersion=1\r\n[旧]\r\nIdentity=CustomBlk_0\r\nI1=SHFE 010102\r\n"
            "I2=CZCE 030105\r\n[b]\r\nIdentity=own\r\n");
}

TEST(IniBlocks, ASaveKeepsWhatWaitsForItsMarket) {
  std::vector<TestMarket> markets = SampleMarkets();
  // With this market empty its items can't be resolved. They are missing from the listing, yet the
  // save has to write them back under their old numbers.
  markets[kSampleCzce].instruments.clear();
  TestStore store(markets);
  const Gbk text =
      "[FileInfo]\r\nVersion=1\r\n[我的]\r\nIdentity=own\r\nI1=DCE 020101\r\nI2=SHFE 010101\r\n"
      "I3=CZCE 030101\r\nI4=CZCE 030105\r\nI5=SHFE 010102\r\n"_gbk;
  WriteText(kUserFile, text);
  Blocks().ReloadAll();
  EXPECT_THAT(Listing(), ElementsAre("我的 own 010101 010102"));
  ASSERT_TRUE(Blocks().SaveUserBlocks());
  EXPECT_EQ(ReadText(kUserFile), text);
}

TEST(IniBlocks, EveryUserBlockSurvivesASave) {
  TestStore store;
  // Names that could get lost as section titles: two that differ only in case, one equal to the
  // header's, one with brackets.
  for (const Gbk name : {"abc", "ABC", "FileInfo", "自选[1]"}) {
    Blocks().AddUserBlock(name)->Append(store.Stock(name == "abc" ? "010101"_gbk : "030101"_gbk));
  }
  for (int i = 0; i < 400; ++i) Blocks().AddUserBlock(FormatGbk("很长的板块名%03d", i));
  const QStringList before = Listing();
  // Adds an item that stands for no stock after the listing was taken, so the save has to drop it
  // for the two listings to agree.
  Blocks().BlockTable()[0].SetItems({{STKPTR{kSampleShfe, 0, 99}, store.Stock("010101")}});
  ASSERT_TRUE(Blocks().SaveUserBlocks());
  store.Reload();
  EXPECT_EQ(Listing(), before);
}

TEST(IniBlocks, AFailedSaveLeavesTheOldFile) {
  const TestStore store;
  const Gbk old_text = ReadText(kUserFile);
  Blocks().AddUserBlock("new");
  // The fault moves on by one until a save gets through, and after each failed save the old text
  // has to be intact.
  for (int nth = 1;; ++nth) {
    const FileFault fault(nth);
    if (Blocks().SaveUserBlocks()) break;
    ASSERT_EQ(ReadText(kUserFile), old_text) << nth;
  }
  EXPECT_TRUE(ReadText(kUserFile).view().Contains("[new]"));
}

TEST(IniBlocks, WhatWasNotReadInFullIsNeverSaved) {
  TestStore store;
  store.Unload();
  const Gbk legacy = "[mine]\nSHFE 010101\n";
  WriteText(kUserFile, legacy);
  {
    // A group that has read nothing yet, with no markets loaded, must refuse to save.
    TBlockGroup before_the_markets;
    const TDataIO markets;
    EXPECT_FALSE(before_the_markets.SaveUserBlocks());
  }
  Gbk crowd = "[FileInfo]\nVersion=1\n";
  // Fills the table from the system's file, leaving no room for the user's block. Neither the save
  // nor the usual conversion of a legacy file may then touch the user's file.
  for (size_t i = 0; i < kMaxBlocks; ++i) crowd += FormatGbk("[%d]\nIdentity=%d\n", i, i);
  WriteText(kSystemFile, crowd);
  store.Reload();
  EXPECT_FALSE(Blocks().SaveUserBlocks());
  EXPECT_EQ(ReadText(kUserFile), legacy);
}

TEST(ShippedBlocks, LoadWithoutBeingRewritten) {
  const TestStore store(TempHome::Content::kShipped);
  EXPECT_TRUE(Blocks().FindBlockByName("重要指数"_gbk)->Contains(store.Stock("000300")));
  // The comment line at the top is still there, so loading did not write the file anew.
  EXPECT_TRUE(ReadText(kSystemFile).view().StartsWith(";"));
}

}  // namespace
}  // namespace vexa
