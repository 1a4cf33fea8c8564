/*
 * Writes bond files in the forms the program reads, loads them and checks what BondsDataCenter
 * then answers about terms, values, notional bonds and conversion factors. Each test must put its
 * files in place before it calls Load(), which does the reading. The deliverable-bond blocks take
 * one step more, as they are looked up after the block table has been reloaded. Securities are
 * named by code throughout, and the fixture's store turns a code into its STKPTR.
 */
#include "calc/bonds/bonds_data_center.h"

#include <gtest/gtest.h>

#include "calc/data_center.h"
#include "net/info/local_files.h"
#include "support/calc/bond_store.h"
#include "support/net/rt_frames.h"

namespace vexa {
namespace {

class BondsDataCenterTest : public testing::Test {
 protected:
  static const BondsDataCenter& Load() {
    DataCenter::GetInstance().LoadAll();
    return DataCenter::Get<BondsDataCenter>();
  }

  static STKPTR Stock(GbkView code) { return BondStore::Stock(code); }

  BondStore store_;
};

// Brings a text to the fixed width of a record's field; a longer one would be cut.
Bytes Field(GbkView text, size_t size) {
  Bytes field = ByteView(text).ToBytes();
  field.resize(size);
  return field;
}

TEST_F(BondsDataCenterTest, ReadsBothFilesAsTheyAreLaidOut) {
  WriteBytes(kBondInfoPath,
             Join({Hex("b036"), Field("240001", 21), Field("24附息国债01"_gbk, 64),
                   Hex("bad73401 bbd73401 2be93501 0000e040 0000c742 0000c842 00002040 02 02")}));
  const Bytes figures = Hex("ffffffff 0000803f 00000040 00004040 00008040");
  // The order differs from that of the terms file, so values must be matched by market and code
  // and not by position.
  WriteBytes(kBondValuePath, Join({Hex("b036"), Field("240002", 21), figures, Bytes(16),
                                   Hex("b036"), Field("240001", 21), figures, Bytes(16),
                                   Hex("fc08"), Field("040512", 21), figures, Bytes(16)}));
  const BondsDataCenter& center = Load();

  const BondData* bond = center.GetBondData(Stock("240001"));
  ASSERT_TRUE(bond);
  EXPECT_EQ(bond->name.view(), "24附息国债01");
  EXPECT_EQ(std::tie(bond->issue_date, bond->value_date, bond->maturity_date),
            std::tuple(20240314u, 20240315u, 20310315u));
  EXPECT_EQ(std::tie(bond->term_years, bond->issue_price, bond->par, bond->coupon_rate),
            std::tuple(7.0, 99.5, 100.0, 2.5));
  EXPECT_EQ(bond->prev_coupon_date, 20260915u);
  // Loading also fills the derived fields: 15 September to 13 October is 28 days.
  EXPECT_EQ(bond->accrued_days, 28);
  EXPECT_EQ(bond->bond_value, (std::array{1.0, 2.0, 3.0, 4.0}));
  // Values are attached to a future's notional bond as well.
  EXPECT_EQ(center.GetBondData(Stock("040512"))->bond_value, bond->bond_value);
  // A record in the value file alone does not make a bond.
  EXPECT_FALSE(center.GetBondData(Stock("240002")));
}

// Records 0 to 4 start as the same bond, so one accepted wrongly could overwrite its terms. Record
// 1 is sound but for a name without a terminator, and must win over record 0. The next three have
// an infinite par, an unknown market and a code without a terminator.
TEST_F(BondsDataCenterTest, KeepsTheSoundRecordsOfADamagedFile) {
  std::vector records(6, store_.Terms("240001"));
  records[1].coupon_rate = 4;
  std::memset(records[1].name.raw, 'x', sizeof(BondName));
  records[2].par = std::numeric_limits<float>::infinity();
  records[3].market_code = 9999;
  std::memset(records[4].code.raw, '2', sizeof(StockCode));
  records[5] = store_.Terms("019701");
  // Leaves off the last byte, so record 5 is incomplete and 019701 must not appear.
  WriteBytes(kBondInfoPath, ByteView::OfAll(records).TakeUpTo(6 * sizeof(BondsInfoRecord) - 1));
  const BondsDataCenter& center = Load();

  const BondData* bond = center.GetBondData(Stock("240001"));
  ASSERT_TRUE(bond);
  // Also shows that record 2 was dropped, as it would have brought back the original coupon.
  EXPECT_EQ(bond->coupon_rate, 4);
  EXPECT_EQ(bond->name.size(), sizeof(BondName) - 1);
  EXPECT_FALSE(center.GetBondData(Stock("019701")));
  EXPECT_FALSE(center.GetBondData(STKPTR()));
}

// The product must match as a whole: "T" finds neither TF nor TT, so T has no March contract here
// although TF has one. The last days are the second Fridays of their months, and the notional
// bond's maturity is set to them.
TEST_F(BondsDataCenterTest, GivesEachTreasuryFutureItsNotionalBond) {
  const BondsDataCenter& center = Load();
  EXPECT_EQ(center.ListTreasuryFutures(),
            (std::vector{Stock("040220"), Stock("040912"), Stock("040212"), Stock("040203"),
                         Stock("040512")}));
  const std::tuple<Gbk, Gbk, Gbk, double, uint32_t, int> cases[] = {
      {"TF", "12", "040212", 5, 20261211, 59},
      {"TF", "03", "040203", 5, 20270312, 150},
      {"T", "12", "040512", 10, 20261211, 59},
      {"TT", "12", "040912", 3, 20261211, 59}};
  for (const auto& [product, month, code, term, last_day, days] : cases) {
    EXPECT_EQ(center.FindFutureByMonth(product, month), Stock(code));
    const BondData* bond = center.GetBondData(Stock(code));
    ASSERT_TRUE(bond);
    EXPECT_EQ(std::tie(bond->term_years, bond->maturity_date, bond->days_to_maturity),
              std::tie(term, last_day, days));
  }
  EXPECT_FALSE(center.FindFutureByMonth("T", "03").IsValid());
  EXPECT_FALSE(center.FindFutureByMonth("IF", "12").IsValid());
}

// Columns are found by their headings, after a blank line and in any order. The quoted remark
// holds a comma that must not shift the cells behind it. The later TF2612 row changes the factor
// of 102201 alone, to 0.97, and leaves the others at 0.5. A contract may be given by name or by
// code, while an unknown contract or a factor that is no number gives nothing.
TEST_F(BondsDataCenterTest, GivesAFactorOnlyToTheBondsOfItsOwnRow) {
  WriteText(kConversionFactorPath,
            "\r\n备注,深圳,上海,合约代码,转换因子,银行间\r\n"
            "\"a, b\",102201,019701,TF2612,0.5,240001\r\n"
            "\r\n"
            ",102201,,TF2612,0.97,,surplus\r\n"
            ",,019702,040203,0.98\r\n"
            ",,019702,TF2699,0.99,240002\r\n"
            ",,,T2612,n/a,240002");
  const BondsDataCenter& center = Load();
  const std::tuple<Gbk, Gbk, double> cases[] = {
      {"240001", "040212", 0.5}, {"019701", "040212", 0.5},  {"102201", "040212", 0.97},
      {"019702", "040212", 0},   {"019702", "040203", 0.98}, {"240001", "040203", 0},
      {"240002", "040512", 0},   {"040212", "240001", 0}};
  for (const auto& [bond, future, factor] : cases) {
    EXPECT_EQ(center.GetConversionFactor(Stock(bond), Stock(future)), factor) << bond.bytes();
  }
}

TEST_F(BondsDataCenterTest, PublishesTheDeliverableBondsAtEveryReloadOfTheBlocks) {
  WriteText(kConversionFactorPath,
            "合约代码,转换因子,上海,银行间\n"
            "TF2612,0.97,019702,240001\nTF2612,0.98,019702\n"
            "040220,0.9,019701\n040512,0.9,019701\n");
  // Must come before the load. Under this name 040512 has to end up without a block, although it
  // has a factor row.
  FindMarketByCode(market_code::kCffex)->SetExtName("040512", "TOOLONG2612");
  Load();
  Blocks().ReloadAll();
  Blocks().ReloadAll();

  const BLOCK* block = Blocks().FindBlockByIdentity("BuildIn_Bond_TF12");
  ASSERT_TRUE(block);
  EXPECT_EQ(block->name.view(), "TF12可交割券");
  // 019702 stands in two rows but is listed once, and 240001 comes first although its column is
  // the last.
  ASSERT_EQ(block->items.size(), 2u);
  EXPECT_EQ(block->items[0].ToStkPtr(), Stock("240001"));
  EXPECT_EQ(block->items[1].ToStkPtr(), Stock("019702"));
  // One block after two reloads: the second neither repeats it nor adds one for the other two
  // futures.
  EXPECT_EQ(std::ranges::count(Blocks().BlockTable(), BlockKind::kMix, &BLOCK::kind), 1);
}

}  // namespace
}  // namespace vexa
