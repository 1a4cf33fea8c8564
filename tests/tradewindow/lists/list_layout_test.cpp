/*
 * Writes column layouts into ini files, logs in and compares the columns and widths that a list
 * then shows. HeaderOf flattens the shown columns into one string of captions and widths, which
 * both tests compare. The first test feeds the account's file with sound, short and malformed
 * values; the second sets a layout in the system file against one stored for an account. A file
 * has to be written before the login that is to pick it up.
 */
#include <gmock/gmock.h>

#include "core/settings/configure_mgr.h"
#include "platform/os/format.h"
#include "support/tradewindow/list_rig.h"
#include "tradegw/account_folder.h"

namespace vexa {
namespace {

constexpr TradeListId kFillList = TradeListId::kFills;

QString HeaderOf(TradeListView& list) {
  QStringList columns;
  for (int place = 0; const ShownColumn& column : list.rows().columns()) {
    columns.append(Format("%s %i", column.caption, list.columnWidth(place++)));
  }
  return columns.join(u',');
}

TEST(ListLayout, AnyStoredLayoutGivesAUsableList) {
  const QString designed =
      "合约 54,方向 40,属性 40,持仓 47,可用 47,开仓均价 90,浮动盈亏 90,止损/数量 75,止盈/数量 75,"
      "投保 0,名称 72";
  const QString shipped =
      "合约 100,方向 40,属性 40,持仓 47,可用 47,开仓均价 90,浮动盈亏 90,止损/数量 100,止盈/数量 "
      "100,"
      "投保 40,名称 140";
  // Flags and widths go by place in ColumnOrder, not by column id. With order 2,0,1, flags 1,0,1,1
  // and widths 41,70,55,9, column 2 gets 41, column 0 is hidden, column 1 gets 55 and the fourth
  // entries go unused. A missing flag means shown, a missing width means the designed one.
  const std::pair<Gbk, QString> cases[] = {
      {"", shipped},
      {"ColumnOrder=2,0,1\nColumnEnable=1,0,1,1\nColumnWidth=41,70,55,9", "属性 41,方向 55"},
      {"ColumnOrder=6,0,3\nColumnEnable=1\nColumnWidth=30", "持仓均价 30,合约 54,持仓 47"},
      {"ColumnOrder=0,99,-1,0\nColumnWidth=60,70,-5,2000000000",
       "合约 60,未知 70,未知 0,合约 9999"},
      {"ColumnOrder=0,1\nColumnEnable=0,x", designed},
      {"ColumnOrder=0,1\nColumnWidth=0,0", designed},
  };
  ListRig rig;
  rig.broker().Hold(kTraderAccount, {.code = "rb2605", .open_price = 3200});
  for (const auto& [keys, header] : cases) {
    WriteText(AccountFolder(kTraderAccount) / "ConsignSetting.ini", "[List_Pos]\n"_gbk + keys);
    ASSERT_TRUE(rig.LogIn());
    EXPECT_EQ(HeaderOf(rig.positions()), header);
    EXPECT_FALSE(rig.positions().grab().isNull());
    const ListLayout& layout = rig.window().lists().columns().Layout(TradeListId::kPositions);
    EXPECT_THAT(TradeListMgr::Completed(TradeListId::kPositions, layout), testing::SizeIs(13));
  }
}

TEST(ListLayout, AStoredLayoutIsTheAccountsAloneAndTheDefaultStaysTheShippedOne) {
  ListRig rig;
  WriteText(ConfigureMgr::SystemFilePath(ConfigFile::kConsignSetting),
            "[List_Trade]\nColumnOrder=1,5\nColumnEnable=1,1\nColumnWidth=80,80");
  ASSERT_TRUE(rig.LogIn());
  rig.Trade("rb2605", 3200);
  rig.Order("rb2605", TradeDirection::kBuy, OffsetFlag::kOpen, 2);
  TradeListMgr& columns = rig.window().lists().columns();
  const ListLayout shipped = columns.Layout(kFillList);

  ASSERT_TRUE(columns.StoreLayout(kFillList, {{5, true, 33}, {1, false, 80}, {4, true, 90}}));
  columns.LoadAndApply();
  EXPECT_EQ(HeaderOf(rig.fills()), "手数 33,成交价格 90");
  EXPECT_EQ(ListedRows(rig.fills()), QStringList{"2|3201"});
  EXPECT_EQ(TradeListMgr::DefaultLayout(kFillList), shipped);

  // This account has stored nothing, so it gets columns 1 and 5 from the system file, not the
  // layout stored above.
  ASSERT_TRUE(rig.LogIn(TradeStage::kTrading, "8802"));
  EXPECT_EQ(HeaderOf(rig.fills()), "合约 80,手数 80");
  EXPECT_THAT(ListedRows(rig.fills()), testing::IsEmpty());
}

}  // namespace
}  // namespace vexa
