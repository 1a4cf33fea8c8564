/*
 * Checks what constructing a TUtilData does at program start: it sets up the user's folder and
 * files, settles which folder is used, synchronises the settings and reads values from them. The
 * fixture gives each test its own home, and Start can be called again to play a restart on the
 * files the previous run left behind. Free functions such as UserFolder, LastPageFile and
 * MaxDataRecords then show the outcome, so they are read after Start.
 */
#include "core/process_values.h"

#include <gmock/gmock.h>

#include "platform/os/clock.h"
#include "platform/os/files/profile_files.h"
#include "support/core/core_home.h"
#include "support/platform/scripted_prompts.h"

namespace vexa {
namespace {

constexpr char kUserPathFile[] = "..\\CFG\\UserPath.INI";

class StartUpTest : public testing::Test {
 protected:
  void Start() {
    // The old object ends before the next one starts up, as between two runs of the program.
    data_.reset();
    data_.emplace(home_.root() / "Vexa/bin");
  }

  CoreHome home_;
  ScriptedPrompts prompts_;
  // Declared last and so destroyed first, while the home folder and the scripted prompts still
  // exist.
  std::optional<TUtilData> data_;
};

TEST_F(StartUpTest, TheFirstStartMakesTheUsersFolderAndFiles) {
  // 03:04 on New Year's Day in China is 19:04 UTC on the day before, so the time expected below
  // also crosses a year.
  const FakeClock clock(FromCalendar({2027, 1, 1, 3, 4, 5}, kChinaZone));
  ASSERT_TRUE(RemoveTree(UserFolder()));
  // Start is given the bin folder and has to change to it. Otherwise the relative path of
  // UserPath.INI, read next, would lead somewhere else.
  ASSERT_TRUE(SetWorkingFolder(home_.root()));
  Start();

  EXPECT_EQ(GetProfileString(kUserPathFile, "Path", "UserPath"), "..\\..\\VexaUser\\");
  EXPECT_EQ(ReadText(home_.root() / "VexaUser/blocks.ini"),
            "[FileInfo]\r\nVersion=1\r\n\r\n[我的板块]\r\n");
  Bytes page_record = ByteView(GbkView("..\\cfg\\vxpage0.vpg")).ToBytes();
  // The page name is stored in a record of fixed length, 260 bytes, and not as a bare string.
  page_record.resize(260);
  EXPECT_EQ(ReadBytes(home_.root() / "VexaUser/LP3.DAT"), page_record);
  EXPECT_EQ(prompts_.TakeTexts(), QStringList("文件 Vxpage0.vpg 不存在，页面无法正常显示。  "));
  EXPECT_EQ(SystemNow(), PackedDateTime(2026, 12, 31, 19, 4));
  EXPECT_EQ(OnlineSrvMode(), OnlineService::kNone);
  EXPECT_EQ(GetSharedBarBuffer().size(), 720100u);
  // Both calls must give the same storage; the buffer is not made anew for each caller.
  EXPECT_EQ(GetSharedBarBuffer().data(), GetSharedBarBuffer().data());
}

TEST_F(StartUpTest, KeepsTheUsersFilesButNotTheNameOfAPageThatIsGone) {
  // The default page has to exist here, or falling back to it would bring up the prompt about a
  // missing page.
  WriteText(kDefaultPageFile, "page");
  WriteText("..\\cfg\\vxpage7.vpg", "page");
  WriteText(UserFolder() / "blocks.ini", "mine");
  ASSERT_TRUE(SaveLastPageFile("..\\cfg\\vxpage7.vpg"));
  Start();
  EXPECT_EQ(ReadText(UserFolder() / "blocks.ini"), "mine");
  EXPECT_EQ(LastPageFile(), Path("..\\cfg\\vxpage7.vpg"));

  RemoveFile("..\\cfg\\vxpage7.vpg");
  Start();
  EXPECT_EQ(LastPageFile(), Path(kDefaultPageFile));
  EXPECT_EQ(prompts_.TakeTexts(), QStringList());
}

TEST_F(StartUpTest, OnlyTheUserSeesTheUserFolderUnlessItWasChosen) {
  for (const auto& [configured, is_private] :
       {std::pair<Gbk, bool>{"", true}, {"..\\行情", false}}) {
    ASSERT_TRUE(WriteProfileString(kUserPathFile, "Path", "UserPath", configured));
    Start();
    const QString folder = UserFolder().Resolve();
    // Read, write and execute for the owner, read and execute for group and others. The first
    // Start made the folder, and the second has to close it again if it is the default one.
    const auto open_to_all = QFile::Permissions(0x7755);
    ASSERT_TRUE(QFile::setPermissions(folder, open_to_all));
    Start();
    EXPECT_EQ((QFileInfo(folder).permissions() & (QFile::ReadGroup | QFile::ReadOther)) == 0,
              is_private);
  }
}

TEST_F(StartUpTest, AUserFolderThatCannotBeWrittenIsReplacedForThatRunOnly) {
  WriteText("plain", "a file, so that no folder can be made in it");
  const struct {
    Gbk configured, folder;
    const char* told;
  } cases[] = {
      {"..\\行情", "..\\行情\\", "已新建"},
      {"..\\行情", "..\\行情\\", nullptr},
      {"plain\\Quotes\\\\", "..\\..\\\\Quotes\\", "无法使用"},
      {"plain", "..\\..\\", "无法使用"},
  };
  for (const auto& [configured, folder, told] : cases) {
    ASSERT_TRUE(WriteProfileString(kUserPathFile, "Path", "UserPath", configured));
    Start();
    EXPECT_EQ(UserFolder().ToGbk(), folder);
    // The configured path stays in the file even when another folder was used, so the next run
    // tries it again.
    EXPECT_EQ(GetProfileString(kUserPathFile, "Path", "UserPath"), configured);
    // Other prompts, such as the one for a missing page, may appear as well and are not counted.
    const QStringList texts = prompts_.TakeTexts().filter("用户文件夹");
    EXPECT_EQ(texts.size(), told ? 1 : 0);
    EXPECT_TRUE(!told || texts[0].contains(told));
    EXPECT_TRUE(PathExists(folder + "blocks.ini"_gbk));
    EXPECT_FALSE(PathExists(folder + "___wt___.dat"_gbk));
  }
}

TEST_F(StartUpTest, ReadsItsValuesAfterTheSynchronisation) {
  // The program's value 200 differs from its backup, 100, and wins over the user's 150. Reading
  // the user's file before the synchronisation would give 150.
  WriteText("..\\cfg\\backup\\Setting.ini", "[Parameter]\nMaxDataRecords=100\n");
  WriteText("..\\cfg\\Setting.ini", "[Parameter]\nMaxDataRecords=200\n");
  WriteText("..\\cfg\\Trading.ini", "[Option]\nGrapPriceMode=1\n");
  WriteText(UserFolder() / "Setting.ini", "[Parameter]\nMaxDataRecords=150\n");
  WriteText(UserFolder() / "Trading.ini", "[Option]\nGrapPriceMode=0\n");
  WriteText(UserFolder() / "usersetting.ini", "[Parameter]\nOnlineSrvMode=1\n");
  Start();
  EXPECT_EQ(MaxDataRecords(), 200);
  EXPECT_EQ(GrapPriceMode(), PriceGrab::kSingleClick);
  EXPECT_EQ(OnlineSrvMode(), OnlineService::kSupport);

  WriteText(UserFolder() / "Setting.ini", "[Parameter]\nMaxDataRecords=-1\n");
  Start();
  // -1 is not accepted as a limit, and 15000 takes its place.
  EXPECT_EQ(MaxDataRecords(), 15000);
}

}  // namespace
}  // namespace vexa
