/*
 * Tests what the gateway keeps in files: the folder of each account, the log, the list of trade
 * servers and the trader seats. Each test that touches the disk works in a temporary home of its
 * own, so nothing carries over. The folder tests start sessions and look at what has appeared, and
 * the seat tests go through the one shared TraderSeatMgr, which must be released after each test.
 */
#include <gmock/gmock.h>

#include <QFileInfo>

#include "core/process_values.h"
#include "platform/os/clock.h"
#include "platform/os/files/profile_files.h"
#include "support/core/core_home.h"
#include "support/sim/pack_list.h"
#include "tradegw/account_folder.h"
#include "tradegw/trade_servers.h"
#include "tradegw/trader_seat_mgr.h"
#include "tradegw/vxlogger.h"

namespace vexa {
namespace {

using testing::ElementsAre;

TEST(AccountFolder, StaysInsideTheUserFolder) {
  const CoreHome home;
  for (const char* account : {"..", "../../x", "a\\b", "/tmp/x", "C:"}) {
    ASSERT_TRUE(TradeStartSession(Gbk(account))) << account;
    // The folder must exist for its canonical path to be found, hence the session started before.
    // canonicalPath leaves out the last name, so this compares the folder's parent with the user
    // folder.
    EXPECT_EQ(QFileInfo(QFileInfo(AccountFolder(Gbk(account)).Resolve()).canonicalPath()),
              QFileInfo(UserFolder().Resolve()))
        << account;
  }
}

TEST(AccountFolder, IsItsFirstBrokersHoweverThatNameIsSpelled) {
  const CoreHome home;
  // The first host to use the number gets the plain name. Case in the host and the third argument
  // make no difference to it, but another host gets a folder of its own.
  EXPECT_EQ(AccountFolderName("8801", "Trade.example.com", ""), "8801");
  EXPECT_EQ(AccountFolderName("8801", "trade.example.com", "live"), "8801");
  EXPECT_EQ(AccountFolderName("8801", "other.example.com", ""), "8801@other.example.com@");
}

TEST(AccountFolder, ANewOneInheritsTheUsersFilesOnceWhicheverWriteFails) {
  const CoreHome home;
  WriteText(UserFolder() / "Consign.ini", "shared");
  WriteText(UserFolder() / "scriptorder.ini", "shared");
  // Each round takes a fresh account and makes a later file operation fail, until a round runs
  // through without reaching its fault. By then each step has failed once.
  for (int nth = 1;; ++nth) {
    const Gbk account(QString::number(nth));
    const Path folder = AccountFolder(account);
    WriteText(folder / "scriptorder.ini", "own");
    WriteText(UserFolder() / "stoporder\\rb260521.sto", "older");
    bool struck = false;
    {
      // The fault ends with this block, so the second start below works undisturbed and must
      // complete what the first left undone.
      const FileFault fault(nth);
      std::ignore = TradeStartSession(account);
      struck = fault.struck();
    }
    ASSERT_TRUE(TradeStartSession(account));
    EXPECT_EQ(ReadText(folder / "Consign.ini"), "shared") << nth;
    EXPECT_EQ(ReadText(folder / "scriptorder.ini"), "own");
    EXPECT_EQ(ReadText(StopOrderFolder(account) / "rb260521.sto"), "older");

    // An inherited file that the user has removed must not come back at the next start.
    RemoveFile(folder / "Consign.ini");
    ASSERT_TRUE(TradeStartSession(account));
    EXPECT_FALSE(PathExists(folder / "Consign.ini"));
    if (!struck) break;
  }
}

TEST(VxLogger, HandlesShareAPrivateFileInWriteOrder) {
  using namespace vxlogger;
  const TempHome home;
  // The time stands still, so the order of the lines in the file can come only from the order of
  // writing.
  const FakeClock clock(FromCalendar({2026, 3, 2, 9, 0, 1, 250}, kChinaZone));
  LogHandle first{};
  LogHandle second{};
  ASSERT_EQ(Open("day.phl", first), LogError::kNone);
  // A line break in the text becomes two spaces, which keeps each entry on one line.
  EXPECT_EQ(Log(first, 0, "0|two\r\nlines"), LogError::kNone);
  ASSERT_EQ(Open("day.phl", second), LogError::kNone);
  Logs(second, 3012, {"0|", "17"});
  Log(first, 3006, "");
  // Closing one handle leaves the other open on the same file.
  Close(first);
  EXPECT_EQ(Log(first, 1, "closed"), LogError::kBadHandle);
  EXPECT_EQ(Log(LogHandle::kNone, 1, "none"), LogError::kBadHandle);

  EXPECT_EQ(ReadText("day.phl"),
            "2026-03-02 09:00:01.250 0 0|two  lines\r\n2026-03-02 09:00:01.250 3012 0|17\r\n"
            "2026-03-02 09:00:01.250 3006 \r\n");
  EXPECT_FALSE(QFileInfo("day.phl").permissions() & (QFile::ReadGroup | QFile::ReadOther));
  Close(second);
  EXPECT_EQ(Open("missing\\day.phl", second), LogError::kCannotOpen);
  EXPECT_EQ(second, LogHandle::kNone);
}

TEST(TradeServers, OnlyGroupsWithASoundAddressAreListed) {
  // The first address belongs to no group. Of the entries for 电信, one without a port gets 13794,
  // and port 0, a second colon, a blank and an empty entry are passed over. 70000 is beyond the
  // port range, which leaves 空 without an address, so it is not listed.
  const Gbk text =
      "Address=nameless\r\n[电信]\r\nAddress=a.example, 10.0.0.1:443,b:0,c:1:2,d e,\r\n"
      "ServerName=evil\r\n[空]\r\nAddress=x:70000\r\n[联通]\r\naddress=f\r\n";
  const std::vector<TradeServerGroup> groups =
      ParseTradeServerList(PackList(ByteView(text).ToBytes()));
  ASSERT_EQ(groups.size(), 2);
  EXPECT_EQ(groups[0].name, "电信");
  EXPECT_THAT(groups[0].addresses, ElementsAre(TradeServerAddress{"a.example", 13794},
                                               TradeServerAddress{"10.0.0.1", 443}));
  EXPECT_EQ(groups[1].name, "联通");
  // The same text unpacked gives no groups.
  EXPECT_TRUE(ParseTradeServerList(ByteView(text)).empty());
}

class TraderSeats : public testing::Test {
 protected:
  // The manager is released while the home still exists, and the next test gets one that reads its
  // own home.
  ~TraderSeats() override { TraderSeatMgr::ReleaseInstance(); }

  CoreHome home_{TempHome::Content::kShipped};
  TraderSeatMgr& seats_ = TraderSeatMgr::GetInstance();
};

TEST_F(TraderSeats, TheShippedOneIsSelectedAndHasItsFiles) {
  EXPECT_THAT(seats_.ListSeatNames(), ElementsAre("模拟交易"_gbk));
  ASSERT_TRUE(seats_.SelectSeat(seats_.LoadSeats()));
  EXPECT_EQ(ReadText("../cfg/Clear.ini"), ReadText("../cfg/seats/SimClear.ini"));
  EXPECT_EQ(ReadText("../cfg/Consign.ini"), ReadText("../cfg/seats/SimConsign.ini"));
  seats_.DeleteActiveSeatFiles();
  EXPECT_FALSE(PathExists("../cfg/Clear.ini") || PathExists("../cfg/Consign.ini"));
}

TEST_F(TraderSeats, AChoiceLastsAndCopiesNothingFromOutside) {
  // One of the entry's files lies outside the seats folder, so selecting the seat fails and leaves
  // no Consign.ini.
  ASSERT_TRUE(WriteProfileString("../cfg/TraderSeat.ini", "SeatList", "Seat1",
                                 "other,..\\..\\bin\\Server.ini,SimClear.ini"));
  seats_.Reload();
  EXPECT_FALSE(seats_.SelectSeat(1));
  EXPECT_FALSE(PathExists("../cfg/Consign.ini"));
  EXPECT_FALSE(seats_.ApplySeat(2));
  // Applying stores the choice, which LoadSeats then finds, although the files of this seat could
  // not be copied.
  EXPECT_TRUE(seats_.ApplySeat(1));
  EXPECT_EQ(seats_.LoadSeats(), 1);

  // With no seats listed, none is active, so the deletion must leave a Consign.ini that did not
  // come from a seat.
  WriteText("../cfg/TraderSeat.ini", "");
  WriteText("../cfg/Consign.ini", "a distributor's");
  EXPECT_EQ(seats_.LoadSeats(), -1);
  seats_.DeleteActiveSeatFiles();
  EXPECT_TRUE(PathExists("../cfg/Consign.ini"));
}

}  // namespace
}  // namespace vexa
