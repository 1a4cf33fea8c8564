/*
 * Checks how the status bar's index slots are filled from the settings file. A setting holds a
 * label, a market, a code and a mode, and each round writes the file, reloads the centre and reads
 * slot 0 back. Before the first Load there are no slots, and asking for one gives null.
 */
#include "calc/status_bar/status_bar_indices.h"

#include <gtest/gtest.h>

#include "core/settings/configure_mgr.h"
#include "support/marketdata/test_store.h"

namespace vexa {
namespace {

TEST(StatusBarSlots, FollowTheirSettingsOrElseTheirDefaults) {
  TestStore store;
  SBStockDataCenter center;
  EXPECT_EQ(center.slot_count(), 0);
  EXPECT_FALSE(center.GetIndexRecord(SBStockDataCenter::kReferenceSlot));

  // An empty setting or a missing code brings back the whole default slot. An unknown market keeps
  // the label but has no record. The code is matched without regard to case, as eurusd shows. A
  // mode that is no number counts as 0, and -5 falls back to kAmount.
  const struct {
    Gbk setting, label;
    const IDS* record;
    ColumnId mode;
  } cases[] = {
      {"", "沪", &store.Record("000001"), ColumnId::kAmount},
      {"铜,2000,010101,1", "铜", &store.Record("010101"), ColumnId::kOpenInterest},
      {"欧,4000,eurusd,abc", "欧", &store.Record("EURUSD"), ColumnId::kVolume},
      {"铜,2000,010101,-5", "铜", &store.Record("010101"), ColumnId::kAmount},
      {"X,9999,010101,0", "X", nullptr, ColumnId::kVolume},
      {"铜,2000,,1", "沪", &store.Record("000001"), ColumnId::kAmount},
  };
  for (const auto& [setting, label, record, mode] : cases) {
    SCOPED_TRACE(testing::PrintToString(setting));
    WriteText(ConfigureMgr::SystemFilePath(ConfigFile::kSetting),
              "[StatusBar]\nStock1="_gbk + setting + "\nStock4=X,2000,010101,0\n");
    center.Load();
    EXPECT_EQ(center.GetSlotName(0), label);
    EXPECT_EQ(center.GetIndexRecord(0), record);
    EXPECT_EQ(center.GetSlotMode(0), mode);
    // Stock4 names another instrument in every round, yet the reference slot stays at 000300.
    EXPECT_EQ(center.GetIndexRecord(SBStockDataCenter::kReferenceSlot), &store.Record("000300"));
  }
}

}  // namespace
}  // namespace vexa
