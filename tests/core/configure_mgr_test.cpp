/*
 * Tests settings that live in two copies: a shipped file and a user file holding only the
 * differences. Reads try the user's value, then the shipped one, then the caller's fallback, and
 * writes erase whatever matches the shipped value. At each start SyncUserOverrides compares the
 * shipped file with a backup of the previous one, drops user values whose default has changed, and
 * renews the backup. The manager is a single instance, so its account and caches carry over from
 * call to call.
 */
#include "core/settings/configure_mgr.h"

#include <gmock/gmock.h>

#include <set>

#include <QFile>

#include "core/files.h"
#include "core/process_values.h"
#include "platform/os/files/profile_files.h"
#include "platform/os/format.h"
#include "support/core/core_home.h"
#include "support/platform/allocations.h"

namespace vexa {
namespace {

using testing::ElementsAre;
using Texts = std::vector<Gbk>;

constexpr ConfigFile kFile = ConfigFile::kUserSetting;
constexpr char kShipped[] = "..\\cfg\\usersetting.ini";
constexpr char kBackup[] = "..\\cfg\\backup\\usersetting.ini";
constexpr char kUser[] = "..\\..\\VexaUser\\usersetting.ini";

class ConfigureMgrTest : public testing::Test {
 protected:
  static Texts UserKeys() {
    const auto user = LoadProfile(kUser);
    Texts keys;
    for (const Profile::Entry& entry : user->Entries("S")) keys.push_back(entry.key);
    return keys;
  }

  CoreHome home_;
  ConfigureMgr& config_ = ConfigureMgr::GetInstance();
};

TEST_F(ConfigureMgrTest, ReadsTheUsersValueThenTheShippedOneThenTheFallback) {
  WriteText(kShipped, "[S]\nmine=1\nemptied=2\nword=3\nblank=\n");
  WriteText(kUser, "[s]\nMINE=-10\nemptied=\nword=abc\nstray=\n");
  // Names match without regard to case. An empty user value falls through to the shipped one, as
  // for "emptied". Text that is no number reads as 0, not as the fallback, while a blank shipped
  // value gives the fallback for a number but an empty string for text.
  const struct {
    GbkView key;
    int number;
    Gbk text;
  } cases[] = {{"mine", -10, "-10"},
               {"emptied", 2, "2"},
               {"word", 0, "abc"},
               {"blank", 99, ""},
               {"stray", 99, "none"}};
  for (const auto& [key, number, text] : cases) {
    EXPECT_EQ(config_.GetInt(kFile, "S", key, 99), number);
    EXPECT_EQ(config_.GetString(kFile, "S", key, "none"), text);
  }
  EXPECT_EQ(config_.GetInt(kFile, "S", "mine", 99, true), 1);
  EXPECT_EQ(config_.GetString(kFile, "S", "mine", "", true), "1");
}

TEST_F(ConfigureMgrTest, TheUserCopyHoldsOnlyWhatDiffers) {
  WriteText(kShipped, "[S]\nnumber=05\ntext=板块\nlist=1;2\n");
  config_.SetInt(kFile, "S", "number", 7);
  config_.SetString(kFile, "S", "text", "");
  config_.SetIntList(kFile, "S", "list", std::array{2, -1}, ";");
  config_.SetInt(kFile, "S", "new", 0);
  EXPECT_EQ(ReadText(kUser), "[S]\r\nnumber=7\r\ntext=\r\nlist=2;-1\r\nnew=0\r\n");

  // Numbers are compared by value, so 5 matches the shipped "05" and its key goes. An empty string
  // erases "new", which has no shipped value, whereas above it was stored for "text", which has
  // one.
  config_.SetInt(kFile, "S", "number", 5);
  config_.SetString(kFile, "S", "text", "板块"_gbk);
  config_.SetIntList(kFile, "S", "list", std::array{1, 2}, ";");
  config_.SetString(kFile, "S", "new", "");
  EXPECT_EQ(UserKeys(), Texts());
}

TEST_F(ConfigureMgrTest, IdsShareFilesAndServerSettingsLieBesideTheProgram) {
  config_.SetInt(ConfigFile::kQuoteTables, "S", "k", 1);
  config_.SetInt(ConfigFile::kTheme, "S", "k", 2);
  config_.SetInt(ConfigFile::kDetailItems, "S", "k", 3);
  WriteText("Server.ini", "[S]\nk=4\n");
  EXPECT_EQ(config_.GetInt(ConfigFile::kSetting, "S", "k", 0), 1);
  EXPECT_EQ(config_.GetInt(ConfigFile::kChart, "S", "k", 0), 2);
  EXPECT_EQ(config_.GetInt(ConfigFile::kDefUi, "S", "k", 0), 3);
  EXPECT_EQ(config_.GetInt(ConfigFile::kServer, "S", "k", 0), 4);

  // An id without a file refuses writes and answers reads with the fallback.
  const auto no_file = static_cast<ConfigFile>(17);
  EXPECT_FALSE(config_.SetInt(no_file, "S", "k", 1));
  EXPECT_EQ(config_.GetInt(no_file, "S", "k", 9), 9);
}

TEST_F(ConfigureMgrTest, OrderSettingsArePerAccount) {
  WriteText("..\\cfg\\Consign.ini", "[S]\nk=1\n");
  config_.SetInt(ConfigFile::kConsign, "S", "k", 2);
  config_.SetAccount("8801");
  // The 2 was written without an account, so this account sees the shipped value. Writing fails
  // until its folder exists, as SetInt does not create it.
  EXPECT_EQ(config_.GetInt(ConfigFile::kConsign, "S", "k", 0), 1);
  EXPECT_FALSE(config_.SetInt(ConfigFile::kConsign, "S", "k", 3));
  ASSERT_TRUE(MakeDirs(UserFolder() / "8801"));
  EXPECT_TRUE(config_.SetInt(ConfigFile::kConsign, "S", "k", 3));
  EXPECT_EQ(ReadText(UserFolder() / "8801/Consign.ini"), "[S]\r\nk=3\r\n");
  EXPECT_EQ(config_.UserFilePath(kFile), Path(kUser));

  // An account name containing a path must not lead writes out of the user's folder.
  config_.SetAccount("..\\Vexa\\cfg");
  EXPECT_FALSE(config_.SetInt(ConfigFile::kConsignSetting, "S", "k", 4));
  config_.ClearAccount();
  EXPECT_EQ(config_.GetInt(ConfigFile::kConsign, "S", "k", 0), 2);
}

TEST_F(ConfigureMgrTest, CachedReadsKeepTheirFirstAnswerUntilCleared) {
  // The first call stores the parsed fallback. Strings, number lists and string lists are cached
  // apart, so the same key can hold three different answers.
  const auto has_2390 = [&] { return config_.IntListContains(kFile, "S", "k", "2300,2390", 2390); };
  EXPECT_TRUE(has_2390());
  EXPECT_EQ(config_.GetStringCached(kFile, "S", "k", "first"), "first");
  EXPECT_FALSE(config_.StringListContains(kFile, "S", "k", "IF,IH", "if"));

  config_.SetString(kFile, "S", "k", "1,,x,");
  EXPECT_THAT(config_.GetIntListCached(kFile, "S", "k"), ElementsAre(2300, 2390));
  EXPECT_EQ(config_.GetStringCached(kFile, "S", "k"), "first");
  // The fallback is empty here, but the cached "IF,IH" still answers. The last argument turns off
  // case sensitivity.
  EXPECT_TRUE(config_.StringListContains(kFile, "S", "k", "", "if", ",", false));
  EXPECT_EQ(CountAllocations(has_2390), 0u);

  config_.ClearCaches();
  // Empty items are dropped and "x" reads as 0.
  EXPECT_THAT(config_.GetIntListCached(kFile, "S", "k"), ElementsAre(1, 0));
  EXPECT_EQ(config_.GetStringCached(kFile, "S", "k"), "1,,x,");
  EXPECT_EQ(config_.GetStringListCached(kFile, "S", "k"), (Texts{"1", "x"}));
}

TEST_F(ConfigureMgrTest, SectionsMergeTheTwoCopies) {
  WriteText(kShipped, "[A]\n[S]\nb=1\na=2\nc=3\nd=\n");
  WriteText(kUser, "[U]\n[S]\nb=10\na=\nC=30\n");
  EXPECT_EQ(config_.GetSectionNames(kFile), (Texts{"U", "S", "A"}));
  EXPECT_TRUE(config_.SectionExists(kFile, "U"));
  EXPECT_FALSE(config_.SectionExists(kFile, "U", true));
  // Merged keys are sorted with regard to case, so "C" and "c" both appear. The fallback list is
  // used only when the section has no keys, as in [A], and keeps its own order.
  EXPECT_EQ(config_.GetSectionKeys(kFile, "S", "x"), (Texts{"C", "a", "b", "c", "d"}));
  EXPECT_EQ(config_.GetSectionKeys(kFile, "A", "y,x"), (Texts{"y", "x"}));
  // An empty user value gives way to the shipped 2, and "d", which has no value in either copy, is
  // left out.
  const std::map<Gbk, Gbk> merged = {{"C", "30"}, {"a", "2"}, {"b", "10"}, {"c", "3"}};
  EXPECT_EQ(config_.ReadSection(kFile, "S"), merged);
}

TEST_F(ConfigureMgrTest, AChangedDefaultErasesTheUsersValue) {
  // Values are lost where the default went from 5 to 8, where a default is new, and where the
  // user's value equals the shipped one. "ABC" stays because it differs from "abc", and "lost"
  // stays because nothing is shipped for it any more.
  WriteText(kBackup, "[S]\nchanged=5\nsame=5\nkept=abc\nlost=1\n");
  WriteText(kShipped, "[S]\nchanged=8\nsame=5\nkept=abc\ngained=1\n");
  WriteText(kUser, "[S]\nchanged=7\nsame=5\nkept=ABC\ngained=2\nlost=2\n");
  config_.SyncUserOverrides();
  EXPECT_EQ(UserKeys(), (Texts{"kept", "lost"}));
  EXPECT_EQ(ReadText(kBackup), ReadText(kShipped));

  // The backup now holds 8 as well, so the same choice made again is no longer taken for an
  // outdated one.
  config_.SetInt(kFile, "S", "changed", 7);
  config_.SyncUserOverrides();
  EXPECT_EQ(config_.GetInt(kFile, "S", "changed", 0), 7);
}

// The first [TableDef1] is that of the first release, and the last one has a new column, too.
TEST_F(ConfigureMgrTest, NoUpdateTouchesColumnsOfWhichTheUserHasChangedAnything) {
  const Gbk before =
      "[TableDef1]\nCount=5\nFixedCol=2\nId=0,1,9,6,10\nColWidth=3,12,8,8,8\nName=国内期货\n"_gbk;
  const char* updates[] = {
      "[TableDef1]\nCount=5\nFixedCol=2\nId=0,1,9,6,10\nColWidth=3,14,8,8,7\nName=期货\n",
      "[TableDef1]\nCount=6\nFixedCol=1\nId=0,1,60,9,6,10\nColWidth=3,14,8,8,8,7\nName=期货\n"};
  const auto columns = [this] {
    Texts values;
    for (const Gbk& key : Texts{"Count", "FixedCol", "Id", "ColWidth"}) {
      values.push_back(config_.GetString(kFile, "TableDef1", key));
    }
    return values;
  };
  // The four column keys stand or fall together. A user who changed only ColWidth must still see
  // Count=5 when the shipped file says 6, so the old defaults have to outlive the update. Name is
  // outside the group and follows the new default.
  for (const char* changed : {"ColWidth=3,20,8,8,8", "Id=0,1,6,9,10", "FixedCol=0",
                              "Count=4\nId=0,1,9,6\nColWidth=3,12,8,8"}) {
    WriteText(kBackup, before);
    WriteText(kShipped, before);
    WriteText(kUser, FormatGbk("[TableDef1]\n%s\nName=x\n", changed));
    const Texts his = columns();
    for (const char* update : updates) {
      WriteText(kShipped, Gbk(QString(update)));
      // The second start finds the backup already renewed and must change nothing more.
      for (int start = 0; start < 2; ++start) config_.SyncUserOverrides();
      EXPECT_EQ(columns(), his) << changed;
      EXPECT_EQ(config_.GetString(kFile, "TableDef1", "Name"), "期货"_gbk);
    }
  }
}

TEST_F(ConfigureMgrTest, TheFirstStartOnlyMakesBackupsAndAccountsAreLeftAlone) {
  const Path account_copy = UserFolder() / "8801\\Consign.ini";
  for (const Path& file : {Path(kShipped), Path(kUser), Path("Server.ini"), account_copy,
                           Path("..\\cfg\\Consign.ini")}) {
    WriteText(file, "[S]\nk=1\n");
  }
  ConfigureMgr::EnsureFolders();
  config_.SyncUserOverrides();
  // Without a backup there is nothing to compare with, so even a value equal to the shipped one
  // stays. The next start removes it.
  EXPECT_EQ(UserKeys(), Texts{"k"});
  EXPECT_EQ(ReadText("..\\cfg\\backup\\Server.ini"), "[S]\nk=1\n");
  EXPECT_FALSE(PathExists(UserFolder() / "Server.ini"));

  config_.SyncUserOverrides();
  EXPECT_EQ(UserKeys(), Texts());
  EXPECT_EQ(ReadText(account_copy), "[S]\nk=1\n");
}

TEST_F(ConfigureMgrTest, NeitherARepeatedKeyNorAnUnreadableBackupPassesForAChangedDefault) {
  WriteText(kShipped, "[S]\nk=1\nk=2\n");
  WriteText(kUser, "[S]\nk=7\n");
  ConfigureMgr::EnsureFolders();
  ASSERT_TRUE(QFile::link(".", Path(kBackup).Resolve()));  // Not even root can read this.
  // The first start replaces the unreadable backup. The second compares two files that both repeat
  // "k"; matching the 1 of one with the 2 of the other would look like a new default and erase the
  // 7.
  config_.SyncUserOverrides();
  EXPECT_EQ(ReadText(kBackup), ReadText(kShipped));
  config_.SyncUserOverrides();
  EXPECT_EQ(config_.GetInt(kFile, "S", "k", 0), 7);
}

TEST_F(ConfigureMgrTest, ASynchronisationThatFailsAnywhereIsMadeGoodByTheNext) {
  // Each round makes a later file operation fail, until a run ends without reaching the fault. If
  // the backup were renewed before the user's file was saved, the next start would see no change
  // and keep the outdated 7.
  for (int nth = 1;; ++nth) {
    WriteText(kBackup, "[S]\nchanged=5\n");
    WriteText(kShipped, "[S]\nchanged=8\n");
    WriteText(kUser, "[S]\nchanged=7\nmine=1\n");
    {
      const FileFault fault(nth);
      config_.SyncUserOverrides();
      if (!fault.struck()) break;
    }
    config_.SyncUserOverrides();
    ASSERT_EQ(UserKeys(), Texts{"mine"}) << nth;
  }
}

// In time that grows with the square of the file, this would take hours.
TEST_F(ConfigureMgrTest, AHugeShippedFileHoldsUpNoStart) {
  Gbk keys = "[S]\nchanged=";
  Gbk sections;
  for (int i = 0; i < 300'000; ++i) {
    keys += FormatGbk("\nk%d=1", i);
    sections += "[]\n";
  }
  ConfigureMgr::EnsureFolders();
  WriteText(kBackup, "[S]\nchanged=5\n");
  WriteText(kUser, "[S]\nchanged=7\n");
  WriteText(kShipped, sections);
  config_.SyncUserOverrides();
  EXPECT_EQ(config_.GetInt(kFile, "S", "changed", 0), 7) << "a damaged file changes no default";

  WriteText(kShipped, keys);
  // The shipped value of "changed" is now empty, so the user's 7 has to go.
  config_.SyncUserOverrides();
  config_.SyncUserOverrides();
  EXPECT_EQ(UserKeys(), Texts());
}

// Only the first of equal names is read, so the settings under a second one would have no effect.
TEST(ShippedProfiles, RepeatNoSectionAndNoKey) {
  const TempHome home(TempHome::Content::kShipped);
  std::set<Gbk> seen;
  for (const Path folder : {"..\\cfg", "."}) {
    for (const FolderEntry& file : ListFolder(folder)) {
      if (!file.name.endsWith(".ini", Qt::CaseInsensitive)) continue;
      const auto profile = LoadProfile(folder / file.name);
      const auto expect_new = [&](GbkView section, GbkView key) {
        // Upper case makes names that differ only in case collide, as they do when read. The
        // folder is not part of the name, so files of the same name in both folders collide too.
        const Gbk name = FormatGbk("%s [%s] %s", file.name, section, key);
        EXPECT_TRUE(seen.insert(ToUpper(name)).second) << name.ToQString().toStdString();
      };
      for (const Profile::Listing& section : profile->ListSections()) {
        expect_new(section.name, {});
        for (const Profile::Entry& entry : section.entries) expect_new(section.name, entry.key);
      }
    }
  }
  // A known key proves that the loops really read the files.
  EXPECT_TRUE(seen.contains("FRIDAYEX.INI [SHFE] FLAG"));
}

}  // namespace
}  // namespace vexa
