/*
 * Helpers for tests around a trading session: they tell which stages wait for a confirmation,
 * write a setting, collect log texts and save a position's stops.
 */
#include "support/tradesession/trade_aids.h"

#include <gtest/gtest.h>

#include "platform/os/files/folder.h"
#include "platform/os/files/profile_files.h"
#include "support/platform/temp_home.h"
#include "tradegw/account_folder.h"

namespace vexa {

bool WaitsForUser(TradeStage stage) {
  using enum TradeStage;
  return stage == kInvestorText || stage == kBrokerNote || stage == kNotices ||
         stage == kStatement || stage == kReview;
}

// A failed ASSERT only leaves this function. The test is marked as failed but runs on.
void PresetTradeSetting(GbkView section, GbkView key, GbkView value, const Gbk& account) {
  ASSERT_TRUE(TradeStartSession(account));
  ASSERT_TRUE(WriteProfileString(AccountFolder(account) / "Consign.ini", section, key, value));
}

QStringList TradeLogRecords(TradeLogCode code, const Gbk& account) {
  QStringList records;
  for (const FolderEntry& file : ListFolder(TradeLogFolder(account))) {
    const QString content = ReadText(TradeLogFolder(account) / file.name).ToQString();
    // The code is the third field, and the text is all that follows it, spaces included. From
    // "20260311 093500 7 not enough funds", code 7 gives "not enough funds".
    for (const QString& line : content.split("\r\n", Qt::SkipEmptyParts)) {
      // The date and the time come first.
      if (line.section(u' ', 2, 2).toInt() == CodeOf(code)) records.append(line.section(u' ', 3));
    }
  }
  return records;
}

void SetPositionStops(TradeAccount& account, const PositionKey& key,
                      std::vector<StopOrder> entries) {
  EXPECT_TRUE(StopEdit(account.stops(), key, {}).Save({std::move(entries)}));
}

}  // namespace vexa
