/*
 * Checks how table layouts are read from the settings, written back and picked for a block of
 * instruments. Restart drops the layouts in memory and loads them again, so what a test sees
 * afterwards comes from the files or the defaults. For that reason the store has to exist, and any
 * file be written, before Restart is called.
 */
#include "quote/columns/table_defs.h"

#include <gtest/gtest.h>

#include "core/settings/configure_mgr.h"
#include "quote/columns/columns.h"
#include "support/marketdata/test_store.h"
#include "views/records/view_data.h"

namespace vexa {
namespace {

using enum TableLayout;

void Restart() {
  ForgetTableDefs();
  LoadTableDefs(MVCDATA_17::ForNewPane());
}

TEST(TableDefs, ADamagedFileStillGivesUsableLayouts) {
  TestStore store;
  // Both counts are cut to the limit. The empty entry in the list is skipped, so 9 becomes the
  // second column and 500 the third, and the places after the end of the list get -1. The width of
  // 2000000000 is held to 1000.
  WriteText("..\\cfg\\Setting.ini",
            "[TableDef1]\nCount=200\nFixedCol=999\nId=0,,9,500\nColWidth=3,2000000000\n"
            "[TableDef2]\nCount=0\nId=6\n");
  Restart();

  const TableDef& damaged = TableDefOf(kFutures);
  ASSERT_EQ(std::ssize(damaged.columns), kMaxTableColumns);
  EXPECT_EQ(damaged.fixed_columns, kMaxTableColumns);
  EXPECT_EQ(damaged.columns[1], (TableColumn{ColumnId::kCode, 1000}));
  EXPECT_EQ(damaged.columns[2], TableColumn{ColumnId{500}});
  EXPECT_EQ(damaged.columns[3], TableColumn{ColumnId{-1}});
  // A count of 0 gives the columns of a new pane and not an empty table.
  EXPECT_EQ(TableDefOf(kStocks).columns.size(), MVCDATA_17::ForNewPane().columns.Ids().size());
  EXPECT_EQ(TableDefOf(kForex).columns.size(), 16U);
}

TEST(TableDefs, OnlyWhatWasChangedIsSavedAndItComesBack) {
  TestStore store(TestStore::Content::kShipped);
  Restart();
  for (const TableDef& def : TableDefBlock()) {
    for (const TableColumn& column : def.columns) EXPECT_TRUE(IsKnownColumn(column.id));
  }
  const TableDef edited{{{ColumnId::kName, 12}, {ColumnId::kLast, 9}, {ColumnId::kTime, 8}}, 1};
  TableDefOf(kForex) = edited;
  ASSERT_TRUE(SaveTableDefs());

  Restart();
  EXPECT_EQ(TableDefOf(kForex), edited);
  const QString saved =
      ReadText(ConfigureMgr::GetInstance().UserFilePath(ConfigFile::kQuoteTables)).ToQString();
  EXPECT_TRUE(saved.contains("Id=1,6,31"));
  // One list of ids in the whole file: layouts that still equal the shipped ones are left out.
  EXPECT_EQ(saved.count("Id="), 1);
}

TEST(TableDefs, ABlockGetsTheLayoutOfItsInstruments) {
  using M = MarketKind;
  using S = StockKind;
  // Market and type decide together. A future on the domestic stock market gets the layout for
  // futures, but one on the Hong Kong market gets that market's own.
  const struct {
    M market;
    S type;
    TableLayout layout;
  } cases[] = {
      {M::kDomesticFutures, S::kFuture, kFutures},
      {M::kDomesticFutures, S::kFutureOption, kOptions},
      {M::kDomesticFutures, S::kBondFuture, kBondFutures},
      {M::kDomesticStocks, S{20}, kStocks},
      {M::kDomesticStocks, S::kBond, kBonds},
      {M::kDomesticStocks, S::kFuture, kFutures},
      {M::kDomesticStocks, S::kCurrency, kForex},
      {M::kSpot, S::kSpotContract, kSpot},
      {M::kBonds, S::kBondYield, kOtherBonds},
      {M::kHongKongStocks, S::kFuture, kHongKongStocks},
      {M::kGlobalIndices, S::kGlobalIndex, kGlobalIndices},
      {M::kForeignFutures, S::kForeignSpot, kForeignSpot},
      {M::kForeignFutures, S::kForeignFuture, kForeignFutures},
      {M::kSectorIndices, S::kStockIndex, kMixed},
  };
  TestStore store;
  for (const auto& [market, type, layout] : cases) {
    // Each pass adds one more market under the same number, so the block refers to it by the index
    // it was given.
    const TMarketData& added =
        AddMarket(MakeMarket(9000, "X", market, {MakeStockType(type, "X")}).info);
    EXPECT_EQ(TableLayoutOfBlock({.kind = BlockKind::kGroup, .items = {{.market = added.index()}}}),
              layout);
  }

  BLOCK block{
      .name = "沪深300"_gbk.view(), .kind = BlockKind::kServer, .items = {{.market = kSampleShse}}};
  EXPECT_EQ(TableLayoutOfBlock(block), kIndexMembers);
  // The name stays as it was, so the different layout comes from the items.
  block.items = {{.market = kSampleCffex}};
  EXPECT_EQ(TableLayoutOfBlock(block), kFinancialFutures);
  block.kind = BlockKind::kUser;
  EXPECT_EQ(TableLayoutOfBlock(block), kMixed);
  // A layout number set on the block outranks its kind and items: this is still the user block
  // that gave kMixed.
  block.layout = 3;
  EXPECT_EQ(TableLayoutOfBlock(block), kForex);
  block.layout = 99;
  EXPECT_EQ(TableLayoutOfBlock(block), kHotFutures);
}

}  // namespace
}  // namespace vexa
