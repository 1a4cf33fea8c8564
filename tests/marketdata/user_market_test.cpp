/*
 * Checks the tree of user markets: from an XML document, through nodes with rules, to blocks of
 * instruments and a menu. The helpers at the top put the document together as text, so a case
 * reads like the tree it describes. CUserMarketMgr parses the file first and Blocks() is reloaded
 * after it, since the leaves of the tree supply its blocks. Both are global, so each test loads
 * its own document over a fresh store.
 */
#include <gmock/gmock.h>

#include "marketdata/user_market/block_menu.h"
#include "marketdata/user_market/user_market_mgr.h"
#include "platform/os/files/file.h"
#include "platform/os/format.h"
#include "support/marketdata/test_store.h"
#include "support/platform/scripted_prompts.h"
#include "support/platform/waiting.h"

namespace vexa {
namespace {

using testing::ElementsAre;

constexpr char kFile[] = "..\\cfg\\UserMarket.xml";

QString Element(const char* name, const QString& attributes, const QString& content = {}) {
  // Attributes and content go in unescaped. This lets elements nest, but a text with markup
  // characters or an apostrophe in an attribute would break the document.
  return Format("<%s %s>%s</%s>", name, attributes, content, name);
}

QString Node(const char* category, const QString& caption, const QString& content = {}) {
  return Element("Node", Format("Category='%s'", category),
                 Element("MenuName", {}, caption) + content);
}

QString Nodes(const QString& nodes) { return Element("Nodes", {}, nodes); }
QString Rules(const QString& rules) { return Element("Rules", {}, rules); }

QString Block(const QString& identity, const QString& name, const QString& attributes = {}) {
  return Element("Block", Format("Identity='%s' %s", identity, attributes),
                 Element("Name", {}, name));
}

QString Whole(int market) {
  return Element("Rule", Format("Category='Market' MarketID='%d'", market));
}

QString Group(int market, const QString& group) {
  return Element("Rule",
                 Format("Category='MarketAndGroup' MarketID='%d' GroupCode='%s'", market, group));
}

QString Codes(int market, const QString& pattern, const char* category = "Wildcards") {
  return Element("Rule", Format("Category='MarketAndCode' MarketID='%d'", market),
                 Element("Code", Format("Category='%s'", category), pattern));
}

QString CodesOf(const BLOCK* block) {
  // Tells a missing block from one without instruments, which gives an empty string.
  if (!block) return "no block";
  QStringList codes;
  for (const BLKSTKPTR& item : block->items) {
    codes += GetNameRecord(item.ToStkPtr())->code.ToQString();
  }
  return codes.join(' ');
}

// Writes a menu on one line: a block as caption=identity, a submenu as caption(children), which
// recurses, and other entries by their caption alone.
QString Outline(const std::vector<BlockMenuEntry>& entries) {
  QStringList parts;
  for (const BlockMenuEntry& entry : entries) {
    parts += entry.caption;
    if (entry.kind == BlockMenuEntry::Kind::kBlock)
      parts.back() += '=' + entry.identity.ToQString();
    if (entry.kind == BlockMenuEntry::Kind::kSubmenu) {
      parts.back() += '(' + Outline(entry.children) + ')';
    }
  }
  return parts.join(' ');
}

// The position in this list is the type number that the name records below refer to: 0 for the
// index and 1 for the shares.
std::vector<StockTypeInfo> ShareTypes() {
  return {MakeStockType(StockKind::kStockIndex, "INDEX"), MakeStockType(StockKind{20}, "A")};
}

class UserMarkets : public testing::Test {
 protected:
  static void Write(const QString& document) {
    const QByteArray utf8 = document.toUtf8();
    WriteBytes(kFile, Bytes(utf8.begin(), utf8.end()));
  }

  static void Load(const QString& nodes) {
    // The FileInfo beside the nodes has a Name of its own, which must not be mistaken for part of
    // the tree.
    Write(Element("Root", {}, "<FileInfo><Name>无关</Name></FileInfo>" + Nodes(nodes)));
    // A failed ASSERT leaves this helper but not the test that called it.
    ASSERT_TRUE(CUserMarketMgr::GetInstance().LoadDefault());
    Blocks().ReloadAll();
  }

  static const CUserMarketLeafNode& FirstLeaf() {
    // Throws if the first root node is missing or is no leaf, so a wrong tree ends the test here.
    return dynamic_cast<CUserMarketLeafNode&>(*CUserMarketMgr::GetInstance().root_nodes().at(0));
  }

  // LATE has types but no names, like a market whose names have not arrived.
  TestStore store_{
      {MakeMarket(1000, "SHSE", MarketKind::kDomesticStocks, ShareTypes(),
                  {{"000001", "上证指数", "", 0}, {"600000", "浦发", "", 1}, {"A1", "甲", "", 1}}),
       MakeMarket(1001, "SZSE", MarketKind::kDomesticStocks, ShareTypes(),
                  {{"000002", "乙", "", 1}}),
       MakeMarket(1002, "LATE", MarketKind::kDomesticStocks, ShareTypes())}};
};

// Instruments come in the order of the rules, without repeats: 6* before the whole of 1000 puts
// 600000 first and does not list it again. Rules of different kinds make a mix. Group codes ignore
// case, wildcards do not, so "a" finds group A but a* misses A1. Code rules of another category
// pick nothing; placed first they leave the kind to the next rule, placed last they make it a mix.
// A market number is cut to 16 bits, so 66537 means 1001.
TEST_F(UserMarkets, ALeafTakesTheUnionOfItsRulesAndItsKindFromThem) {
  const struct {
    QString rules, codes;
    BlockKind kind;
  } cases[] = {
      {Whole(1000), "000001 600000 A1", BlockKind::kMarket},
      {Group(1000, "a"), "600000 A1", BlockKind::kGroup},
      {Codes(1000, "6*"), "600000", BlockKind::kMix},
      {Whole(1000) + Codes(1000, "6*"), "000001 600000 A1", BlockKind::kMix},
      {Codes(1000, "6*") + Whole(1001) + Whole(1000), "600000 000002 000001 A1", BlockKind::kMix},
      {Codes(1000, ".*", "Regex") + Group(1001, "A"), "000002", BlockKind::kGroup},
      {Whole(1001) + Codes(1000, "*", "Regex"), "000002", BlockKind::kMix},
      {Whole(1001 + 65536), "000002", BlockKind::kMarket},
      {Codes(1000, "a*"), "no block", BlockKind::kMix},
      {Codes(1000, "*", "Unknown"), "no block", BlockKind::kUntyped},
      {Group(1000, "B"), "no block", BlockKind::kGroup},
      {Whole(9), "no block", BlockKind::kMarket},
      // Pages and the quote board go on naming the block of a market that lacks its names.
      {Whole(1002), "", BlockKind::kMarket},
  };
  for (const auto& [rules, codes, kind] : cases) {
    SCOPED_TRACE(rules.toStdString());
    Load(Node("Leaf", "", Block("id", "名") + Rules(rules)));
    EXPECT_EQ(CodesOf(Blocks().FindBlockByIdentity("id")), codes);
    EXPECT_EQ(FirstLeaf().type, kind);
    // A rule can also be asked about one stock, and the answers taken together must agree with the
    // block. No code here is part of another, so searching the joined text is exact.
    for (const char* code : {"000001", "600000", "A1", "000002"}) {
      const auto matches = [&](auto& rule) { return rule.Matches(store_.Stock(Gbk(code))); };
      EXPECT_EQ(std::ranges::any_of(FirstLeaf().rules, matches), codes.contains(code)) << code;
    }
  }
}

TEST_F(UserMarkets, ABlockGetsItsLeafsTextsCutToFit) {
  const QString identity(40, 'i');
  // The node is hidden from the menu but still makes its block. Its rule alone would give the kind
  // kMarket; the Type attribute overrides that.
  Load(Node("Hidden", "菜单名",
            Block(identity, "上海证券交易所A股", "Title='300' Type='Group'") +
                "<Alias><Name>沪市</Name><Name>SH</Name></Alias>" + Rules(Whole(1000))));

  // Of the 40 characters of the identity, 31 are kept.
  const BLOCK* block = Blocks().FindBlockByIdentity(Gbk(identity.left(31)));
  ASSERT_TRUE(block);
  // Twelve bytes from the end lies the middle of a character.
  EXPECT_EQ(block->name.view(), "券交易所A股");
  EXPECT_THAT(block->aliases, ElementsAre("沪市"_gbk, "SH"_gbk));
  EXPECT_EQ(block->description, "菜单名");
  // The layout is one byte wide, so 300 becomes 300 - 256 = 44.
  EXPECT_EQ(block->layout, 44);
  EXPECT_EQ(block->kind, BlockKind::kGroup);
}

TEST_F(UserMarkets, AReferenceRenamesABlockThatIsLoadedAfterTheLeaves) {
  // These blocks come from another file than the leaves, so references have to be applied once
  // both are loaded. An empty name leaves the block's own, and a reference to an unknown identity
  // creates nothing.
  WriteText("..\\cfg\\blocks.ini", "[FileInfo]\nVersion=1\n[旧]\nIdentity=a\n[不变]\nIdentity=b\n");
  Load(Node("Branch", "",
            Nodes(Node("BlockRef", "", Block("a", "新")) + Node("BlockRef", "", Block("b", "")) +
                  Node("BlockRef", "", Block("missing", "无")))));

  EXPECT_EQ(Blocks().FindBlockByIdentity("a")->name.view(), "新");
  EXPECT_EQ(Blocks().FindBlockByIdentity("b")->name.view(), "不变");
  EXPECT_FALSE(Blocks().FindBlockByIdentity("missing"));
}

TEST_F(UserMarkets, TheMenuMirrorsTheTreeWithoutWhatIsHiddenOrMisplaced) {
  // The same leaf is put in two places where it does not belong: under another leaf and under a
  // node of unknown category. In neither may it show in the menu or make a block.
  const QString stray = Node("Leaf", "stray", Block("stray", "") + Rules(Whole(1000)));
  Load(Node("Branch", "股票",
            Nodes(Node("Leaf", "沪", Nodes(stray) + Block("sh", "")) + Node("Splitter", "") +
                  Node("Folder", "", Nodes(stray)) + Node("Hidden", "hidden") +
                  Node("Branch", "空"))) +
       Node("BlockRef", "自选", "<Node Category='Leaf'/>" + Block("own", "")));

  // A splitter shows as "-". The branch 空 stays although it has no children, and the node inside
  // the reference is ignored.
  EXPECT_EQ(Outline(CBlockTreeMgr::FillTree()), "股票(沪=sh - 空()) 自选=own");
  EXPECT_FALSE(Blocks().FindBlockByIdentity("stray"));
}

TEST_F(UserMarkets, AMalformedFileLeavesNoTreeAndIsSetAside) {
  // Has to exist before the bad file is loaded, so that the message is caught here and not shown.
  ScriptedPrompts prompts;
  Load(Node("Leaf", "old"));
  // The new leaf is complete, but the elements around it are not closed. Neither it nor the old
  // tree may remain.
  Write("<Root><Nodes>" + Node("Leaf", "new"));

  EXPECT_FALSE(CUserMarketMgr::GetInstance().LoadDefault());
  EXPECT_TRUE(CBlockTreeMgr::FillTree().empty());
  // The message is posted, not shown at once, so it can be counted after the events have run.
  DrainEvents();
  EXPECT_EQ(prompts.TakeTexts().size(), 1);
  EXPECT_TRUE(PathExists(Path(kFile) + ".bad1") && !PathExists(kFile));
}

TEST(ShippedUserMarkets, MakeTheBlocksThatCommandsAndPagesLookFor) {
  const TestStore shipped({MakeMarket(1000, "SHSE", MarketKind::kDomesticStocks, ShareTypes(),
                                      {{"600000", "浦发", "", 1}}),
                           MakeMarket(2000, "SHFE", MarketKind::kDomesticFutures,
                                      {MakeStockType(StockKind::kFuture, "METAL")},
                                      {{"010101", "沪铜2701", ""}, {"010120", "沪铜主连", ""}})},
                          TestStore::Content::kShipped);

  EXPECT_EQ(CodesOf(Blocks().FindBlockByIdentity("SYSBLK_SHSE_上证A股"_gbk)), "600000");
  EXPECT_EQ(CodesOf(Blocks().FindBlockByIdentity("SYSBLK_SHFE")), "010101 010120");
  // Of the two contracts, the continuous one, 010120, is in this block, while SYSBLK_SHFE above
  // holds both.
  EXPECT_EQ(CodesOf(Blocks().FindBlockByIdentity("SYSBLK_MAIN")), "010120");
}

}  // namespace
}  // namespace vexa
